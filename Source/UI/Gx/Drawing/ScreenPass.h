#pragma once

#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Drawing/PictureSize.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"

namespace UI::Gx {

/// Any uniform block, where it stands; for as long as a call lasts.
struct ParameterView {
    ParameterView() = default;
    template<class T>
    ParameterView(const T& block)
        : data(&block)
        , size(sizeof block) {}

    const void* data = nullptr;
    uint32_t size = 0;
};

/// One draw that covers a whole texture, or the upper left part of it. The program's texture coordinates run from 0 to
/// 1 over the whole texture in any case.
struct ScreenPass {
    using Matrix4f = Core::Types::Composite::Matrix4f;

    Core::Types::Ref<Shader> program;
    Core::Types::Ref<Texture> inputs[ItemTextureCount] = {};
    ParameterView parameters = {}, moreParameters = {}; ///< the fragment program's two blocks
    ParameterView globalParameters = {};

    /// A depth texture takes what the program writes as depth.
    Core::Types::Ref<Texture> target = {};
    uint32_t slice = 0;
    LoadAction load = LoadAction::Keep;
    /// In place of the target: several, or with a stencil. A depth texture among them is there to be written.
    OutputDescriptor output = {};
    /// A depth texture, which the program may read too: only what bodies cover there is drawn.
    Core::Types::Ref<Texture> bodies = {};
    StencilState stencil = {};
    PictureSize size = {}; ///< of the part; 0 for the whole
    Scissor scissor = {};
    Blending blending = Blending::Off;

    Core::Types::Ref<LightResources> lights = {};
    Matrix4f view = {}, projection = {}; ///< for programs that find places in the scene
};
void RunPass(CommandBuffer& commandBuffer, const GlobalResources& resources, const ScreenPass& pass);

} // namespace UI::Gx
