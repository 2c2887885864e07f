#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"
#include "UI/Support/Widgets/HiddenCursorDrag.h"

#include <optional>

namespace UI::Support {

class GxUiSlider;

struct GxUiRange {
    float low = 0, high = 0;
    friend bool operator==(const GxUiRange&, const GxUiRange&) = default;
};

/// Only called for what the user does. The first change of a drag is told apart, so that a drag can be one undo step.
class GxUiSliderHandler {
  public:
    virtual void ValueChanged(GxUiSlider& slider, float value, bool isFirst) = 0;
    /// Control makes a range of a value. The handler may change it; false keeps the value.
    virtual bool RangeRequested(GxUiSlider& slider, GxUiRange& range, bool towardsLow, bool isFirst) { return false; }
    virtual void RangeChanged(GxUiSlider& slider, GxUiRange range, bool isFirst) {}

  protected:
    ~GxUiSliderHandler() = default;
};

/// Shows a value from 0 to 1, a range within, or nothing. Dragging across its length changes the value by a half, with
/// Shift by a twentieth. In a range, Control moves both ends against each other, and Alt moves them together.
class GxUiSlider : public GxUiWindow {
  public:
    enum class Style : uint8_t { Plain, Custom, Gradient, Hues };
    GxUiSlider(GxUiWindow& parent, GxUiSliderHandler& handler, Style style = Style::Plain)
        : GxUiWindow(parent, 0)
        , handler_(handler)
        , style_(style) {}

    void SetEnabled(bool enabled) { isEnabled_ = enabled; }
    void SetValue(float value);
    void SetRange(GxUiRange range);
    void Clear();
    std::optional<float> GetValue() const;
    std::optional<GxUiRange> GetRange() const;
    bool IsDragged() const { return drag_ != Drag::None; }
    void SetGradient(Color from, Color to) { gradient_[0] = from, gradient_[1] = to; }

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  protected:
    // For the custom style. Each may leave the state on a higher layer.
    virtual void DrawBackground(Buffer& buffer, DrawState& state, const Rect& slider, bool isHot) {}
    virtual void DrawTrack(Buffer& buffer, DrawState& state, const Rect& track) {}
    virtual void DrawHandle(Buffer& buffer, DrawState& state, const Rect& handle) {}

    Rect GetTrack() const;
    Rect GetHandle(float value) const;

  private:
    enum class Content : uint8_t { None, Value, Range };
    enum class Drag : uint8_t { None, Value, Low, High };

    void Press(Vector2i position);
    void Grab(Drag drag, const Rect& handle, Vector2i position);
    void Move(Vector2i position, uint32_t modifiers);
    void MoveValue(float distance, bool makesRange);
    void MoveRange(float distance, uint32_t modifiers);
    void Release();
    std::vector<Rect> GetHandles() const;
    void DrawStandardTrack(Buffer& buffer, DrawState& state, float brightness);

    GxUiSliderHandler& handler_;
    Style style_;
    bool isEnabled_ = true;
    Content content_ = Content::None;
    float value_ = 0;
    GxUiRange range_;
    Color gradient_[2];

    Drag drag_ = Drag::None;
    std::optional<HiddenCursorDrag> hiddenCursor_;
    Vector2i grip_; // from the handle's middle
    Vector2i lastPosition_;
    bool isFirstChange_ = false;
};

} // namespace UI::Support
