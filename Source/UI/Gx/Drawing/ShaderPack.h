#pragma once

#include "Core/Types/Hash.h"

#include <optional>
#include <span>
#include <string>

namespace UI::Gx {

/// Chains the names' bytes, without their terminators. Another order gives another key.
inline uint32_t HashDefines(std::span<const char* const> defines, uint32_t seed = Core::Types::Hash::Seed) {
    for (const char* define : defines) {
        Core::Types::Hash::AddBytes(seed, define, int64_t(std::char_traits<char>::length(define)));
    }
    return seed;
}

/// What a program, whose name ends in VS or FS, is called in the embedded pack. These names are older than what they
/// stand for, which is GLSL. An empty list of defines has a key too, a null one has none.
inline std::string GetShaderResourceName(const std::string& program, const char* const* defines, size_t defineCount) {
    std::string name = "Gx/Shaders/" + program + (program.ends_with("VS") ? "_VSMain_vs_5_0" : "_FSMain_ps_5_0");
    if (defines) {
        char key[16];
        snprintf(key, sizeof key, "_0x%08x", HashDefines({defines, defineCount}));
        name += key;
    }
    return name + ".cso";
}

/// The program's complete GLSL text. Logs when the pack doesn't have it.
std::optional<std::string> LoadShaderText(const std::string& resourceName);

} // namespace UI::Gx
