/*
 * Makes shaders from packed texts and keeps each variant under a hash of its name and defines. A
 * missing text gives null without a word, while a text that the device refuses is logged with the
 * reason.
 */
#include "UI/Gx/ShaderVariantCache.h"

#include "Core/Log.h"
#include "UI/Gx/ShaderPack.h"

namespace UI::Gx {

using Core::operator""_s;
using Core::Types::Ref;
using Core::Types::String;

Ref<Shader> Renderer::CreateShader(const ShaderDescription& description) {
    std::optional<std::string> text =
        LoadShaderText(GetShaderResourceName(description.name, description.defines, description.defineCount));
    if (!text) return nullptr;
    std::string error;
    Ref<Shader> shader = Shader::Create(*device_, description.kind, *text, &error);
    if (!shader) {
        Core::Log(Core::LogLevel::Error, u"UI::Gx::D3D11Renderer::CreateShader"_s,
                  String(u"Failed to create shader for '{0}' : {1}."_s).Arg(description.name).Arg(error.c_str()));
    }
    return shader;
}

Ref<Shader> ShaderVariantCache::GetVariant(const ShaderDescription& description) {
    uint32_t key = HashDefines({description.defines, description.defineCount}, HashDefines({&description.name, 1}));
    auto [entry, isNew] = variants_.try_emplace(key);
    // A failure is kept as null too, so a broken variant is tried and logged once, not with every
    // request.
    if (isNew) entry->second = renderer_.CreateShader(description);
    return entry->second;
}

} // namespace UI::Gx
