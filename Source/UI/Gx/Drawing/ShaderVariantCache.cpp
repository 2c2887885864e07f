/*
 * Hands out shaders from a map whose key chains the program's name and then its defines, and asks
 * the renderer only for a key that is new.
 */
#include "UI/Gx/Drawing/ShaderVariantCache.h"

#include "UI/Gx/Drawing/ShaderPack.h"

namespace UI::Gx {

using Core::Types::Ref;

Ref<Shader> ShaderVariantCache::GetVariant(const ShaderDescription& description) {
    uint32_t key = HashDefines({description.defines, description.defineCount}, HashDefines({&description.name, 1}));
    auto [entry, isNew] = variants_.try_emplace(key);
    if (isNew) entry->second = renderer_.CreateShader(description);
    return entry->second;
}

} // namespace UI::Gx
