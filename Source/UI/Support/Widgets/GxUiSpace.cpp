/*
 * Connects a host window to a tree of widgets: it sends mouse and key input to them, keeps focus
 * and mouse grab, and paints them. A press finds the deepest window under the pointer and grabs
 * it, so moves and the release go there until the button is up. Without a grab, moves and the
 * wheel climb from the window found to its parents. Keys start at the focus. Handlers may delete
 * windows, so references are held around the calls, and Forget clears the plain pointers to a
 * window.
 */
#include "UI/Support/Widgets/GxUiSpace.h"

#include "Platform/Clock.h"

namespace UI::Support {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Windows::Window;

namespace {

constexpr uint32_t RampLength = 256;

template<class F>
Ref<Core::Imaging::Image> CreateRamp(F&& getColor) {
    Ref<Core::Imaging::Image> ramp = Core::Imaging::Image::CreateWithNewId(RampLength, 1, true);
    for (uint32_t i = 0; i < RampLength; ++i) ramp->GetPixels()[i] = getColor(i);
    return ramp;
}

// For values from 0 to 1, rounded: 0.5 becomes 128.
uint8_t ToByte(float value) {
    return uint8_t(value * 255 + 0.5f);
}

} // namespace

GxUiSpace::GxUiSpace(Window& host)
    : host_(host) {
    alphaRamp_ = CreateRamp([](uint32_t i) { return Color(255, 255, 255, uint8_t(i)); });
    hueRamp_ = CreateRamp([](uint32_t i) {
        // Dividing by 255 makes the last pixel reach 360 degrees, so the ramp begins and ends in
        // red.
        auto [red, green, blue] = Core::Types::Colour::HsvToRgb(float(i) / (RampLength - 1) * 360, 1, 1);
        return Color(ToByte(red), ToByte(green), ToByte(blue));
    });
}

GxUiSpace::~GxUiSpace() {
    // Windows have to be gone before their space.
    assert(windows_.empty());
}

Gx::PrimitiveFont* GxUiSpace::GetFont(bool isBold) {
    uint32_t height = uint32_t(ToPixels(theme.textHeight));
    auto& font = isBold ? boldFont_ : font_;
    // Made anew when the text height in pixels changes, so ask for the font at each use instead of
    // keeping the pointer.
    if (!font || font->GetHeight() != height) font = Gx::PrimitiveFont::Create(height, isBold);
    return font.Get();
}

// grabButton_ stays set: the button is still down, and its release must still give back the
// capture, though no window hears of it.
void GxUiSpace::Forget(GxUiWindow* window) {
    if (grab_ == window) grab_ = nullptr;
    if (focus_ == window) focus_ = nullptr;
}

// Also true for every parent of the window grabbed.
bool GxUiSpace::IsPressed(const GxUiWindow& window) const {
    const GxUiWindow* pressed = grab_;
    while (pressed && pressed != &window) pressed = pressed->GetParent();
    return pressed;
}

GxUiWindow* GxUiSpace::FindWindow(Vector2i position) const {
    GxUiWindow* found = nullptr;
    // From the last to the first, as Paint puts later windows on top.
    for (auto window = windows_.rbegin(); window != windows_.rend() && !found; ++window) {
        if ((*window)->isVisible_ && (*window)->bounds_.Contains(position)) found = *window;
    }
    for (GxUiWindow* next = found; next;) {
        found = next;
        next = nullptr;
        // Bounds are relative to the parent. For a window at (100, 50), the point (130, 70)
        // becomes (30, 20) before its children are tested.
        position = position - Vector2i{found->bounds_.left, found->bounds_.top};
        for (GxUiWindow* child : found->children_) {
            if (child->isVisible_ && child->bounds_.Contains(position)) {
                next = child;
                break;
            }
        }
    }
    return found;
}

void GxUiSpace::SetFocus(GxUiWindow* window) {
    if (focus_ == window) return;
    // The new focus is stored before anyone is told, and both windows are kept alive through the
    // calls.
    Ref<GxUiWindow> old = std::exchange(focus_, window), now = window;
    if (old) old->OnFocusLost();
    // OnFocusLost may have moved the focus elsewhere; then this window never gained it.
    if (now && focus_ == now.Get()) now->OnFocusGained();
}

// --- mouse ---

GxUiSpace::Button GxUiSpace::GetButton(MouseEvent kind) {
    switch (kind) {
    case MouseEvent::LeftDown:
    case MouseEvent::LeftDoubleClick:
    case MouseEvent::LeftUp:
        return Button::Left;
    case MouseEvent::MiddleDown:
    case MouseEvent::MiddleUp:
        return Button::Middle;
    case MouseEvent::RightDown:
    case MouseEvent::RightUp:
        return Button::Right;
    default:
        return Button::None;
    }
}

/// Calls for the window and its parents until one answers true. A window that only this call still holds was deleted
/// by a handler before.
template<class F>
bool GxUiSpace::OfferUpwards(GxUiWindow* window, F&& offer) {
    // Collected before the first call, since a handler may change the tree.
    std::vector<Ref<GxUiWindow>> path;
    for (; window; window = window->parent_) path.push_back(window);
    for (const Ref<GxUiWindow>& next : path) {
        if (next->GetReferenceCount() > 1 && offer(*next)) return true;
    }
    return false;
}

bool GxUiSpace::Press(Button button, MouseEvent kind, Vector2i position, uint32_t modifiers) {
    // A second press of the held button means that its release never arrived, so that is made up
    // for first. Any other button is refused while one is held.
    if (grabButton_ == button) LoseGrab();
    if (grabButton_ != Button::None) return false;
    mousePoint_ = position;
    Ref<GxUiWindow> target = FindWindow(position);
    if (!target) return false;
    // Before the press is delivered, so that the target can take the focus in its handler.
    if (focus_ != target.Get()) SetFocus(nullptr);
    grabButton_ = button;
    grab_ = target.Get();
    ++pressCount_;
    // Before the handler, which may open a dialog that takes the release.
    host_.SetCapture();
    int32_t dialogs = Window::GetEndedModalCount();
    target->OnMouse(kind, position - target->GetAbsolutePosition(), {}, modifiers);
    // A dialog that ran inside the handler may have swallowed the release. If the button still
    // counts as held, the window gets its release now instead of staying grabbed.
    if (grabButton_ == button && Window::GetEndedModalCount() != dialogs) LoseGrab();
    return true;
}

void GxUiSpace::Release(MouseEvent kind, Vector2i position, uint32_t modifiers) {
    host_.ReleaseCapture();
    mousePoint_ = position;
    // Cleared before the call, so the handler finds no grab and may start something new.
    grabButton_ = Button::None;
    Ref<GxUiWindow> target = std::exchange(grab_, nullptr);
    if (target) target->OnMouse(kind, position - target->GetAbsolutePosition(), {}, modifiers);
}

void GxUiSpace::LoseGrab() {
    MouseEvent kind = grabButton_ == Button::Left     ? MouseEvent::LeftUp
                      : grabButton_ == Button::Middle ? MouseEvent::MiddleUp
                                                      : MouseEvent::RightUp;
    // A point outside, so that nothing seems to be under the pointer afterwards.
    Release(kind, {-1, -1}, 0);
}

bool GxUiSpace::OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) {
    auto handle = [&](GxUiWindow& window) {
        return window.OnMouse(kind, position - window.GetAbsolutePosition(), wheel, modifiers);
    };
    switch (kind) {
    case MouseEvent::LeftDown:
    case MouseEvent::LeftDoubleClick:
    case MouseEvent::MiddleDown:
    case MouseEvent::RightDown:
        return Press(GetButton(kind), kind, position, modifiers);
    case MouseEvent::LeftUp:
    case MouseEvent::MiddleUp:
    case MouseEvent::RightUp:
        if (grabButton_ != GetButton(kind)) return false;
        Release(kind, position, modifiers);
        return true;
    case MouseEvent::Move:
        // While a button is held, the point stays where the press was.
        if (grabButton_ == Button::None) mousePoint_ = position;
        if (grab_) {
            Ref<GxUiWindow> target = grab_;
            handle(*target);
            // A grabbed window gets moves from anywhere, and its answer doesn't matter.
            return true;
        }
        return OfferUpwards(FindWindow(position), [&](GxUiWindow& window) {
            return (window.flags_ & GxUiWindow::TracksMouse) && handle(window);
        });
    case MouseEvent::Wheel:
        return OfferUpwards(FindWindow(position), handle);
    }
    return false;
}

// --- keys ---

/// Every visible window that stands directly in the space, until one answers true.
template<class F>
bool GxUiSpace::OfferToAll(F&& offer) {
    // By index, with the size read each time, because a handler may add or remove windows.
    for (size_t i = 0; i < windows_.size(); ++i) {
        Ref<GxUiWindow> window = windows_[i];
        if (window->isVisible_ && offer(*window)) return true;
    }
    return false;
}

bool GxUiSpace::OnKey(uint32_t key, bool down, uint32_t modifiers) {
    auto handle = [&](GxUiWindow& window) { return window.OnKey(key, down, modifiers); };
    Ref<GxUiWindow> focus = focus_;
    // Keys the focus doesn't want go on to the others, which allows shortcuts.
    return (focus && handle(*focus)) || OfferToAll(handle);
}

bool GxUiSpace::OnCharacter(char16_t character) {
    using namespace Core::Windows;
    // These come as keys.
    if (character == Key::Backspace || character == Key::Tab || character == Key::Return || character == Key::Escape) {
        return false;
    }
    auto handle = [&](GxUiWindow& window) { return window.OnCharacter(character); };
    // Unlike keys, characters stay with the focus even if it refuses them.
    if (Ref<GxUiWindow> focus = focus_) return handle(*focus);
    return OfferToAll(handle);
}

// --- drawing ---

bool GxUiSpace::HasBlinked() const {
    // Only a focus needs repainting for its caret; Paint restarts the time.
    return focus_ && Platform::GetMilliseconds() - lastPaint_ >= CaretBlinkTime;
}

void GxUiSpace::Paint(Gx::PrimitiveBuffer& buffer, uint32_t width, uint32_t height) {
    lastPaint_ = Platform::GetMilliseconds();
    GxUiWindow::DrawState state;
    // Pixels from the upper left corner, in the middle of the depths.
    state.projection = Matrix4f::Scaling(2 / float(std::max(width, 1u)), -2 / float(std::max(height, 1u)), -0.5f) *
                       Matrix4f::Translation(-1, 1, 0.5f);
    for (GxUiWindow* window : windows_) {
        // Above all that is in the buffer so far: after layer 7, the next window starts at 8 and
        // covers the earlier ones.
        state.layer = buffer.GetMaximumLayer() + 1;
        window->DrawTree(buffer, state);
    }
}

} // namespace UI::Support
