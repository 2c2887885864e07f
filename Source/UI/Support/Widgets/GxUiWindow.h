#pragma once

#include "Core/Windows/Window.h"
#include "UI/Gx/Overlays/PrimitiveBuffer.h"

namespace UI::Support {

class GxUiLayout;
class GxUiSpace;

/// Base of everything that is operated within a 3-D view. Always held by a Ref, a layout's for example; parents only
/// know their children. Bounds count from the parent's upper left corner, and whatever changes shows in the next frame.
/// Handlers may delete any window, this one too.
class GxUiWindow : public Core::ReferenceCounted {
  public:
    using MouseEvent = Core::Windows::MouseEvent;
    using Color = Core::Types::Color;
    using String = Core::Types::String;
    using Rect = Core::Types::Composite::Rect;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Buffer = Gx::PrimitiveBuffer;
    using DrawState = Gx::PrimitiveBuffer::DrawState;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    enum Flags : uint32_t {
        ClipToBounds = 1, // with all that stands in it
        TracksMouse = 2,  // gets the moves over it and its children, without a button down
    };

    /// Stands above all earlier windows of the space.
    explicit GxUiWindow(GxUiSpace& space, uint32_t flags = 0);
    GxUiWindow(GxUiWindow& parent, uint32_t flags);
    ~GxUiWindow() override;

    GxUiSpace& GetSpace() const { return space_; }
    GxUiWindow* GetParent() const { return parent_; }
    const std::vector<GxUiWindow*>& GetChildren() const { return children_; }

    bool IsVisible() const { return isVisible_; }
    void SetVisible(bool visible) { isVisible_ = visible; }

    void SetLayout(Ref<GxUiLayout> layout);
    GxUiLayout* GetLayout() const { return layout_.Get(); }
    const Rect& GetBounds() const { return bounds_; }
    int32_t GetWidth() const { return bounds_.GetWidth(); }
    int32_t GetHeight() const { return bounds_.GetHeight(); }
    /// In pixels of the host.
    Vector2i GetAbsolutePosition() const;
    /// Where the mouse was at the last press or the last move without a button, counted from this window.
    Vector2i GetMousePoint() const;
    bool IsCursorInside() const;
    bool HasFocus() const;

    /// What it is for, which the status line says while the mouse is over it.
    virtual String GetHint() const { return {}; }
    virtual Vector2i GetPreferredSize() const;
    /// Arranges the layout. A window without valid bounds isn't shown.
    virtual void SetBounds(const Rect& bounds);

    // Positions count from this window. True when the event was used. The window under the cursor gets the presses and
    // then everything until the release; the rest goes up the parents.
    virtual bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) { return false; }
    virtual bool OnKey(uint32_t key, bool down, uint32_t modifiers) { return false; }
    virtual bool OnCharacter(char16_t character) { return false; }
    virtual void OnFocusGained() {}
    virtual void OnFocusLost() {}
    /// The state's transform leads from here to the host. Children are drawn one layer higher.
    virtual void OnDraw(Buffer& buffer, DrawState state) {}

  protected:
    /// Moves the cursor itself, to a position in this window.
    void SetCursorPosition(Vector2i position);
    /// Pixels for a size in 1/96 inch.
    int32_t ToPixels(uint32_t size) const;

  private:
    friend class GxUiSpace;
    void DrawTree(Buffer& buffer, DrawState state);

    GxUiSpace& space_;
    GxUiWindow* parent_ = nullptr;
    uint32_t flags_;
    bool isVisible_ = true;
    Rect bounds_;
    Ref<GxUiLayout> layout_;
    std::vector<GxUiWindow*> children_;
};

} // namespace UI::Support
