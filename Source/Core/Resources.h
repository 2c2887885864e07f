#pragma once

#include "Core/Types/String.h"

#include <span>

namespace Core {

/// The table of named blocks built into the program: shaders, icons, models, fonts, texts.
class Resources {
  public:
    struct Entry {
        const char* name;
        uint64_t size;
        const unsigned char* data;

        std::span<const std::byte> AsBytes() const { return {reinterpret_cast<const std::byte*>(data), size_t(size)}; }
    };

    /// Ends with an entry without a name. Lives as long as the program.
    static void SetTable(const Entry* table);
    /// Names are relative paths with "/", compared exactly; null when there is none.
    static const Entry* Find(const char* name);
    static const Entry* FindByName(const Types::String& name);
};

} // namespace Core
