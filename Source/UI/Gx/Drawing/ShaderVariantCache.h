#pragma once

#include "UI/Gx/Drawing/Renderer.h"

#include <unordered_map>

namespace UI::Gx {

/// Programs that are asked for by name and defines, each made once; one that can't be made isn't tried again.
/// Used under the render lock.
class ShaderVariantCache final {
  public:
    explicit ShaderVariantCache(Renderer& renderer)
        : renderer_(renderer) {}

    /// Null when there is no such program. Only the name and the defines tell two requests apart.
    Core::Types::Ref<Shader> GetVariant(const ShaderDescription& description);
    void Clear() { variants_.clear(); }

  private:
    Renderer& renderer_;
    std::unordered_map<uint32_t, Core::Types::Ref<Shader>> variants_;
};

} // namespace UI::Gx
