#pragma once

#include "Core/Types/Composite.h"
#include "Core/Types/String.h"

#include <functional>

namespace Core::Windows {

class DpiFont;
using Types::String;
using Types::Composite::Rect;
using Types::Composite::Vector2f;
using Types::Composite::Vector2i;

enum class CursorShape { Arrow, Wait, Cross, Hand, Move, SizeHorizontal, SizeVertical, Text, Hidden };

/// Names a window or a control and is copied freely. It may outlive its window: whatever is then asked of it is
/// answered as for no window at all. Positions are pixels in the client area, which menus, status and scroll bars are
/// no part of. Main thread only, except where it says otherwise.
class WindowHandle {
  public:
    WindowHandle() = default;
    friend bool operator==(const WindowHandle&, const WindowHandle&) = default;

    // From any thread.
    explicit operator bool() const;
    bool IsVisible() const;
    uint32_t GetDpi() const;
    float GetDpiScale() const { return float(GetDpi()) / 96; }
    /// Runs the call later on the main thread, in the order of posting; it is dropped when the window is gone by then.
    /// While a modal dialog runs, calls to windows outside it wait for its end.
    void PostCallback(std::function<void()> call) const;
    /// Destroys the window with its children and the windows it owns, and then its object, which lives on as long as
    /// one of its own handlers still runs.
    void Destroy() const;

    /// Null for a top-level window; see GetOwner.
    WindowHandle GetParent() const;
    WindowHandle GetOwner() const;
    WindowHandle GetTopLevel() const;
    /// True for the window itself, what stands in it and what those windows own.
    bool Contains(WindowHandle other) const;
    static WindowHandle FromPoint(Vector2i screenPosition);

    /// The title of a window, the text of a control.
    void SetText(const String& text) const;
    String GetText() const;
    const DpiFont& GetFont(bool bold = false) const;

    /// A child moves within its parent's client area, a top-level window on the screen.
    void Move(int32_t x, int32_t y, int32_t width, int32_t height) const;
    Vector2i GetClientSize() const;
    Vector2i ClientToScreen(Vector2i position) const;
    Vector2i ScreenToClient(Vector2i position) const;
    void Show(bool visible = true) const;
    void BringToTop() const;
    void SetEnabled(bool enabled) const;
    bool IsEnabled() const;
    void Invalidate() const;

    void SetFocus() const;
    /// Also when the focus is further inside.
    bool HasFocus() const;
    static WindowHandle GetFocus();
    /// All mouse events come here until the capture is released.
    void SetCapture() const;
    void ReleaseCapture() const;
    void SetCursor(CursorShape shape) const;

  protected:
    uint64_t id_ = 0; // never used twice

  private:
    friend class Native;
    explicit WindowHandle(uint64_t id)
        : id_(id) {}
};

} // namespace Core::Windows
