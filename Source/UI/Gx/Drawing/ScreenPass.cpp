/*
 * Records a full-screen draw described by a ScreenPass. GetOutput works out the textures to draw
 * into, and RunPass opens an encoder on them, sets what holds for the list, fills the state and
 * draws a single triangle.
 */
#include "UI/Gx/Drawing/ScreenPass.h"

namespace UI::Gx {

namespace {

OutputDescriptor GetOutput(const ScreenPass& pass) {
    OutputDescriptor output = pass.output;
    // Bodies replace the depth of the given output; a depth target below would replace it in turn.
    // A colour target takes only colour place 0.
    if (pass.bodies) output.depth = {.texture = pass.bodies, .load = LoadAction::Keep};
    if (!pass.target) return output;
    if (pass.target->HasDepth()) {
        output.depth = {.texture = pass.target, .load = pass.load};
    } else {
        output.color[0] = {.texture = pass.target, .slice = pass.slice, .load = pass.load};
    }
    return output;
}

} // namespace

void RunPass(CommandBuffer& commandBuffer, const GlobalResources& resources, const ScreenPass& pass) {
    const OutputDescriptor output = GetOutput(pass);
    RenderCommandEncoder encoder(commandBuffer, output);
    if (pass.size.width) encoder.SetViewport(0, 0, float(pass.size.width), float(pass.size.height));
    encoder.SetTransforms(pass.view, pass.projection);
    encoder.EmptyDrawList().lights = pass.lights;

    DrawState& state = encoder.state;
    state.vertexProgram = resources.partialScreenspace;
    state.fragmentProgram = pass.program;
    std::ranges::copy(pass.inputs, state.textures);
    auto copy = [&](const ParameterView& parameters) {
        // An empty view gives an empty block, and nothing is copied.
        return parameters.size ? commandBuffer.CopyParameters(parameters.data, parameters.size) : ParameterBlock();
    };
    state.GetParameters(ParameterSlot::Fragment0) = copy(pass.parameters);
    state.GetParameters(ParameterSlot::Fragment1) = copy(pass.moreParameters);
    state.GetParameters(ParameterSlot::Global) = copy(pass.globalParameters);
    state.scissor = pass.scissor;
    // With bodies, the depth test picks the pixels and writing stays off, as the program may read
    // that texture. Otherwise every pixel passes, and depth is written if there is a texture for
    // it.
    state.depthCompare = pass.bodies ? Compare::Greater : Compare::Always;
    state.depthWrite = output.depth.texture && !pass.bodies;
    state.stencil = pass.stencil;
    encoder.SetBlendState(pass.blending);
    encoder.Draw(PrimitiveKind::TriangleList, 3);
}

} // namespace UI::Gx
