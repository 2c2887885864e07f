#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Core::Windows {

class DragAndDrop;

/// A target's answer to a drag. Where it depends on the position, the target is asked again at every move and key.
enum class DropEffect : int32_t {
    Refused = 0,
    NotAsked = 1,
    AcceptedA = 2,
    AcceptedB = 3,
    AcceptedAHere = 4,
    AcceptedBHere = 5,
};

/// The part of every window and control that takes drops. Positions are in the window's client area, modifiers are
/// those of Window::OnKey.
class DragAndDropWindow : public Destructable {
  public:
    virtual WindowHandle GetWindowHandle() const = 0;
    virtual DropEffect QueryDrop(DragAndDrop* drag, Vector2i position, uint32_t modifiers) {
        return DropEffect::Refused;
    }
    virtual void Drop(DragAndDrop* drag, Vector2i position, uint32_t modifiers) {}
    virtual void DragLeave() {}

    /// To be called while the left button is held. From now on mouse and keys drive the drag, until the button is
    /// released or Escape is pressed. False, and the drag is deleted, while another one is in progress.
    bool StartDrag(std::unique_ptr<DragAndDrop> drag);
};

/// Something dragged from one window of the program to another; derived classes carry the payload.
class DragAndDrop : public Destructable {
  public:
    class DropHandler {
      public:
        /// The target has taken the drop.
        virtual void OnDropped(DragAndDrop*) {}
        /// Every drag ends with this, dropped or not.
        virtual void OnDragEnded(DragAndDrop*) {}

      protected:
        ~DropHandler() = default;
    };

    /// The kind is a four-character code that tells targets what they are offered.
    explicit DragAndDrop(uint32_t kind)
        : kind_(kind) {}

    uint32_t GetKind() const { return kind_; }
    WindowHandle GetSource() const { return source_; }
    void SetHandler(DropHandler* handler) { handler_ = handler; }

    static bool IsInProgress();
    /// Ends the drag in progress, if any, as refused.
    static void Cancel();

  private:
    friend class DragAndDropWindow;
    friend class Native;
    void Update();
    void Finish(bool released);
    void LeaveTarget();
    void SetEffect(DropEffect effect);

    uint32_t kind_;
    DropHandler* handler_ = nullptr;
    WindowHandle source_;
    WindowHandle target_;
    /// Where the last event found the mouse. In a busy program the cursor is elsewhere by now.
    Vector2i position_;
    DropEffect effect_ = DropEffect::NotAsked;
};

} // namespace Core::Windows
