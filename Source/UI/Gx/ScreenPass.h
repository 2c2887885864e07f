#pragma once

#include "UI/Gx/GlobalResources.h"
#include "UI/Gx/RenderCommandEncoder.h"

namespace UI::Gx {

/// A pass whose draws cover a whole texture, or the upper left part of it. Places run from 0 to 1 over the texture.
class ScreenPass final {
  public:
    /// In a depth texture, what the draws write as depth replaces what is there.
    ScreenPass(CommandBuffer& commandBuffer, const GlobalResources& resources, const Core::Types::Ref<Texture>& target,
               LoadAction load = LoadAction::Keep, uint32_t slice = 0)
        : encoder(commandBuffer, ToOutput(target, load, slice)) {
        encoder.state.vertexProgram = resources.screenspace;
        encoder.state.depthCompare = Compare::Always;
        encoder.state.depthWrite = true;
    }

    /// Leaves alone what lies outside.
    void LimitTo(uint32_t width, uint32_t height) {
        encoder.state.scissor = {.enabled = true, .width = int32_t(width), .height = int32_t(height)};
    }
    template<class T>
    void SetParameters(const T& block) {
        encoder.SetParameters(ParameterSlot::Fragment0, block);
    }
    void Add() { encoder.SetBlendState(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One); }

    void Draw(const Core::Types::Ref<Shader>& program, std::initializer_list<Core::Types::Ref<Texture>> inputs) {
        encoder.state.fragmentProgram = program;
        std::ranges::copy(inputs, encoder.state.textures);
        encoder.Draw(PrimitiveKind::TriangleList, 3);
    }

    RenderCommandEncoder encoder;

  private:
    static OutputDescriptor ToOutput(const Core::Types::Ref<Texture>& target, LoadAction load, uint32_t slice) {
        OutputDescriptor output;
        if (target && target->GetFormat() == TextureFormat::Depth32Float) {
            output.depth = {.texture = target, .load = load};
        } else {
            output.color[0] = {.texture = target, .slice = slice, .load = load};
        }
        return output;
    }
};

} // namespace UI::Gx
