/*
 * Fits passes to the picture being drawn: fills in the size and transforms they share and, when
 * the picture is that of a mirror, confines them to it by its mark in the stencil. RunPass does
 * this for passes over the screen, DrawBodies for those over the scene's bodies.
 */
#include "UI/Gx/Frame.h"

#include "UI/Gx/BodyPass.h"

namespace UI::Gx {

// With 960 x 540 drawn in textures of 1920 x 1080 this is 0.5, 0.5.
Core::Types::Composite::Vector2f Frame::GetUsedPart() const {
    const PictureSize whole = textures.GetSize();
    return {float(size.width) / float(whole.width), float(size.height) / float(whole.height)};
}

// Mark 0 stands for no mirror and turns the test off. The write mask of 0 keeps the marks intact
// for the passes that follow.
StencilState Frame::GetMirrorTest() const {
    const StencilFace equal{.compare = Compare::Equal};
    const uint8_t mark = context.mirror.mark;
    return {.enabled = mark != 0, .front = equal, .back = equal, .writeMask = 0, .reference = mark};
}

OutputDescriptor::Stencil Frame::GetMirrorMarks() const {
    if (context.mirror.mark == 0) return {};
    // Keep, because clearing would wipe out the marks that the test compares with.
    return {.texture = textures[LiveTexture::Depth], .load = LoadAction::Keep};
}

void RunPass(Frame& frame, ScreenPass pass) {
    if (pass.size.width == 0) pass.size = frame.size;
    pass.view = frame.context.viewMatrix;
    pass.projection = frame.context.projectionMatrix;
    if (pass.target == frame.textures[LiveTexture::Light]) {
        pass.output.stencil = frame.GetMirrorMarks();
        pass.stencil = frame.GetMirrorTest();
    }
    RunPass(frame.commandBuffer, frame.resources, pass);
}

void DrawBodies(Frame& frame, PassType type, OutputDescriptor output) {
    const RenderingContext::Mirror& mirror = frame.context.mirror;
    output.stencil = frame.GetMirrorMarks();
    RenderCommandEncoder encoder(frame.commandBuffer, output);
    encoder.SetViewport(0, 0, float(frame.size.width), float(frame.size.height));
    encoder.SetTransforms(frame.context.viewMatrix, frame.context.projectionMatrix);
    encoder.defaultStencil = frame.GetMirrorTest();
    // Sent without a mirror too, with isEnabled at 0, so that no draw meets the values of another
    // picture.
    const struct {
        Core::Types::Composite::Plane plane;
        uint32_t isEnabled;
    } filter = {mirror.plane, mirror.mark != 0};
    encoder.SetParameters(ParameterSlot::Global, filter);
    // Set before BodyPass gets the context. It stays set afterwards, so each call has to set its
    // own.
    frame.context.pass = type;
    BodyPass(encoder, frame.context, frame.scene).Draw();
}

} // namespace UI::Gx
