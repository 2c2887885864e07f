/*
 * Runs screen passes and draws bodies for a Frame, so that callers needn't care about the view's
 * transforms or about mirrors. In the picture of a mirror, whose mark isn't 0, three things limit
 * the drawing: a scissor around its region, a stencil test for its mark in Depth, and its plane in
 * the global parameters. With mark 0 the same path draws a plain view, with that scissor and test
 * disabled.
 */
#include "UI/Gx/Live/Frame.h"

#include "UI/Gx/Lights/Lenses.h"
#include "UI/Gx/Scene/BodyPass.h"

namespace UI::Gx {

Core::Types::Composite::Vector2f Frame::GetUsedPart() const {
    const PictureSize whole = textures.GetSize();
    return {float(size.width) / float(whole.width), float(size.height) / float(whole.height)};
}

// Mark 0 gives a disabled test. The write mask of 0 keeps draws from changing the marks, which
// later passes compare with as well.
StencilState Frame::GetMarkTest(uint8_t mark) {
    const StencilFace equal{.compare = Compare::Equal};
    return {.enabled = mark != 0, .front = equal, .back = equal, .writeMask = 0, .reference = mark};
}

// The stencil is loaded and not cleared, since the test needs the marks that are already in it.
OutputDescriptor::Stencil Frame::GetMarks() const {
    return {.texture = textures[LiveTexture::Depth], .load = LoadAction::Keep};
}

namespace {

using MirrorFilter = RenderingContext::Mirror;

/// What programs leave out in the picture of a mirror.
struct ReflectionParameters {
    explicit ReflectionParameters(const MirrorFilter& mirror)
        : plane(mirror.plane)
        , isEnabled(mirror.mark != 0) {}

    Core::Types::Composite::Plane plane;
    // Plain views pass the block too, with 0 here, so that programs can tell that the plane
    // doesn't count.
    uint32_t isEnabled;
};

/// With some pixels around it, which passes at a coarser size and filters look at.
Scissor GetScissor(const MirrorFilter& mirror, PictureSize size) {
    if (mirror.mark == 0) return {};
    constexpr float Margin = 8;
    // Clamping comes before the cast, because a region may reach beyond the picture, and a float
    // outside the range of int32_t must not be converted.
    auto clamp = [](float value, uint32_t limit) { return int32_t(std::clamp(value, 0.0f, float(limit))); };
    // A region from 0.5 to 0.6 of 1000 pixels runs from 492 to 608, so the scissor is 116 wide.
    const int32_t left = clamp(mirror.region.left * float(size.width) - Margin, size.width);
    const int32_t top = clamp(mirror.region.top * float(size.height) - Margin, size.height);
    const int32_t right = clamp(mirror.region.right * float(size.width) + Margin, size.width);
    const int32_t bottom = clamp(mirror.region.bottom * float(size.height) + Margin, size.height);
    return {.enabled = true, .x = left, .y = top, .width = right - left, .height = bottom - top};
}

// A disabled scissor means no limit, so the other one wins. Rectangles that don't meet give a size
// of 0, still enabled, so nothing is drawn: 0 to 10 and 20 to 30 would give 10 - 20 = -10, which
// becomes 0.
Scissor Intersect(const Scissor& a, const Scissor& b) {
    if (!a.enabled) return b;
    if (!b.enabled) return a;
    const int32_t x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {.enabled = true,
            .x = x,
            .y = y,
            .width = std::max(std::min(a.x + a.width, b.x + b.width) - x, 0),
            .height = std::max(std::min(a.y + a.height, b.y + b.height) - y, 0)};
}

} // namespace

void RunPass(Frame& frame, ScreenPass pass) {
    const MirrorFilter& mirror = frame.context.mirror;
    const ReflectionParameters filter(mirror);
    // This has to precede the scissor, which is computed in pixels of the pass's own size; a pass
    // at half the size gets half the rectangle, plus the margin.
    if (pass.size.width == 0) pass.size = frame.size;
    pass.view = frame.context.viewMatrix;
    pass.projection = frame.context.projectionMatrix;
    pass.globalParameters = filter;
    pass.scissor = Intersect(pass.scissor, GetScissor(mirror, pass.size));
    const bool isLight =
        pass.target == frame.textures[LiveTexture::Light] || pass.target == frame.textures[LiveTexture::Reflections];
    // Other targets get only the scissor, so that filters find drawn pixels beyond the mirror's
    // edge. A test that the pass brings along stays, but it also runs on the marks of Depth.
    if (isLight && !pass.stencil.enabled) pass.stencil = frame.GetMirrorTest();
    if (pass.stencil.enabled) pass.output.stencil = frame.GetMarks();
    RunPass(frame.commandBuffer, frame.resources, pass);
}

void DrawBodies(Frame& frame, PassType type, OutputDescriptor output) {
    // Lenses share the encoder with the bodies, and so their output and the limits of a mirror.
    DrawBodies(frame, type, output, [&](BodyPass& pass, RenderCommandEncoder& encoder) {
        pass.Draw();
        DrawLenses(frame, encoder);
    });
}

void DrawBodies(Frame& frame, PassType type, OutputDescriptor output,
                const std::function<void(BodyPass&, RenderCommandEncoder&)>& draw) {
    const MirrorFilter& mirror = frame.context.mirror;
    // The marks are in the stencil of Depth, so draws with another depth texture can't be tested
    // and have only the scissor.
    const bool isLimited = mirror.mark && output.depth.texture == frame.textures[LiveTexture::Depth];
    if (isLimited) output.stencil = frame.GetMarks();
    RenderCommandEncoder encoder(frame.commandBuffer, output);
    encoder.SetViewport(0, 0, float(frame.size.width), float(frame.size.height));
    encoder.SetTransforms(frame.context.viewMatrix, frame.context.projectionMatrix);
    if (isLimited) encoder.defaultStencil = frame.GetMirrorTest();
    encoder.defaultScissor = GetScissor(mirror, frame.size);
    encoder.SetParameters(ParameterSlot::Global, ReflectionParameters(mirror));
    // BodyPass is given the context, so the type must be in it before the pass is made. It stays
    // there afterwards.
    frame.context.pass = type;
    BodyPass pass(encoder, frame.context, frame.scene);
    draw(pass, encoder);
}

} // namespace UI::Gx
