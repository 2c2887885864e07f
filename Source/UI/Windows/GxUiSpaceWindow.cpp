/*
 * Draws a 3-D view with its widgets into textures, reads the picture back and hands it to Present.
 * Input goes to the widgets in space_ first and requests a frame, as it may change what they show.
 * The real-time manager is given this window as a renderer, and Refresh decides whether a frame is
 * due: when the picture is outdated, or when a caret may have to blink.
 */
#include "UI/Windows/GxUiSpaceWindow.h"

#include "Core/Types/ColourScience.h"
#include "Platform/Clock.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"

namespace UI::Windows {

using namespace Core::Windows;
using Core::Types::Ref;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t SampleCount = 4;
// The same as GxUiSpace::CaretBlinkTime; change both together.
constexpr uint32_t CaretBlinkTime = 500; // ms

} // namespace

GxUiSpaceWindow::GxUiSpaceWindow(const Environment& environment, Color background)
    : GxWindow(DepthBuffer)
    , environment_(environment)
    , background_(background)
    , space_(*this)
    , renderer_(environment.resources)
    , surface_(environment.resources.GetRenderer()) {
    // Registered last, when all members exist, and removed first in the destructor, while they
    // still do.
    environment_.realTime.AddRenderer(this);
}

GxUiSpaceWindow::~GxUiSpaceWindow() {
    environment_.realTime.RemoveRenderer(this);
}

// --- drawing ---

void GxUiSpaceWindow::Refresh(bool) {
    if (!IsVisible()) return;
    // Any frame starts the wait anew, since Render sets lastFrame_. With the last frame at 10000
    // ms, a focused widget brings the next one at 10500 ms.
    bool blinks = space_.GetFocus() && Platform::GetMilliseconds() - lastFrame_ >= CaretBlinkTime;
    // The flag is cleared before drawing, so if it is set again meanwhile, another frame follows.
    // A hidden window returns above and keeps it.
    if (isOutdated_.exchange(false) || blinks) RenderFrame();
}

// The targets are kept from frame to frame and made anew only when the size differs, as they must
// match the texture they are resolved into.
bool GxUiSpaceWindow::UpdateTargets(uint32_t width, uint32_t height) {
    if (!color_ || color_->GetWidth() != width || color_->GetHeight() != height) {
        color_ = depth_ = nullptr; // makes room first
        auto create = [&](const char* name, Gx::TextureFormat format) {
            return environment_.resources.GetRenderer().CreateTexture(
                {.name = name, .format = format, .width = width, .height = height, .sampleCount = SampleCount});
        };
        color_ = create("MSAA Color", Gx::TextureFormat::Bgra8Srgb);
        depth_ = create("MSAA Depth", Gx::TextureFormat::Depth32Float);
    }
    return color_ && depth_;
}

void GxUiSpaceWindow::Render() {
    lastFrame_ = Platform::GetMilliseconds();
    Gx::Renderer& gpu = environment_.resources.GetRenderer();
    Gx::Device::Scope rendering(gpu.GetDevice());
    Ref<Gx::Texture> target = surface_.BeginFrame();
    if (!target) return;
    picture_.width = target->GetWidth();
    picture_.height = target->GetHeight();
    if (!UpdateTargets(picture_.width, picture_.height)) return RequestFrame();

    // The target has an sRGB format and encodes what is written, so the clear colour has to be
    // linear: a grey of 188 becomes about 0.5.
    Vector3f clear = Core::Types::ColourScience::SrgbDecode(
        Vector3f{float(background_.red), float(background_.green), float(background_.blue)} / 255);
    Gx::OutputDescriptor output;
    output.color[0] = {.texture = color_, .resolveTarget = target, .clear = {clear.x, clear.y, clear.z, 1}};
    output.depth.texture = depth_;
    Gx::CommandBuffer& commandBuffer = gpu.AcquireCommandBuffer();
    Gx::RenderCommandEncoder encoder(commandBuffer, output);
    OnRenderBegin(renderer_, encoder);
    // Comes after OnRenderBegin, so that the widgets go above what that has put into the buffer.
    space_.Paint(buffer_, picture_.width, picture_.height);
    renderer_.Render(encoder, buffer_);
    OnRenderEnd();
    commandBuffer.Submit();

    picture_.pixels.resize(size_t(picture_.width) * picture_.height * 4);
    // Reading has to wait until the commands are submitted, as they make the picture. If it fails,
    // nothing is presented.
    if (target->Read(std::as_writable_bytes(std::span(picture_.pixels)), 0, 0, picture_.width, picture_.height)) {
        Present(picture_);
    }
}

// --- input ---

void GxUiSpaceWindow::OnMouse(Event& event, MouseEvent kind, const Vector2i& position, const Vector2f& wheel,
                              uint32_t modifiers) {
    bool isPress = kind == MouseEvent::LeftDown || kind == MouseEvent::MiddleDown || kind == MouseEvent::RightDown;
    if (isPress && !HasFocus()) SetFocus();
    if (dragHover_) {
        event.handled = false;
        return;
    }
    RequestFrame();
    // OnMouseNotHandled is only asked when no widget used the event.
    event.handled =
        space_.OnMouse(kind, position, wheel, modifiers) || OnMouseNotHandled(kind, position, wheel, modifiers);
}

void GxUiSpaceWindow::OnKey(Event& event, uint32_t key, bool down, uint32_t modifiers) {
    RequestFrame();
    event.handled = space_.OnKey(key, down, modifiers);
}

void GxUiSpaceWindow::OnChar(Event& event, char16_t character) {
    RequestFrame();
    event.handled = space_.OnCharacter(character);
}

void GxUiSpaceWindow::OnSize(Event& event, uint16_t width, uint16_t height) {
    GxWindow::OnSize(event, width, height);
    // The multisampled targets follow in the next Render, where UpdateTargets notices the new
    // size.
    surface_.Resize(width, height);
    RequestFrame();
}

} // namespace UI::Windows
