#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Core::Windows {

/// Something that takes a place in a window. Sizes are in 1/96 inch and follow the DPI of the window given when
/// measuring and arranging. A weight is the share of spare room; 0 keeps the preferred size.
class LayoutItem : public Destructable {
  public:
    LayoutItem(Vector2i preferredSize, Vector2i weights)
        : preferredSize_(preferredSize)
        , weights_(weights) {}

    virtual void SetHidden(bool hidden) { hidden_ = hidden; }
    bool IsHidden() const { return hidden_; }
    /// Nothing when hidden.
    virtual Vector2i Measure(WindowHandle window) const;
    virtual void Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) = 0;

    void SetWeights(Vector2i weights) { weights_ = weights; }
    Vector2i GetWeights() const { return weights_; }

  protected:
    static int32_t Scale(int32_t length, WindowHandle window);
    static Vector2i Scale(Vector2i size, WindowHandle window) { return {Scale(size.x, window), Scale(size.y, window)}; }

  private:
    Vector2i preferredSize_;
    Vector2i weights_;
    bool hidden_ = false;
};

/// The place of one control, or of nothing.
class LayoutWindowItem final : public LayoutItem {
  public:
    enum Flags : uint32_t { CentreVertically = 1 };

    LayoutWindowItem(WindowHandle window, Vector2i preferredSize, Vector2i weights, uint32_t flags = 0)
        : LayoutItem(preferredSize, weights)
        , window_(window)
        , flags_(flags) {}

    /// Hides or shows the control as well.
    void SetHidden(bool hidden) override;
    void Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) override;
    /// Where Arrange last put it.
    const Rect& GetBounds() const { return bounds_; }

  private:
    WindowHandle window_;
    uint32_t flags_;
    Rect bounds_;
};

} // namespace Core::Windows
