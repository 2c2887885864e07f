#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

/// Puts windows side by side or below each other. What is left over is shared out by weight; what is missing is taken
/// from all. Sizes are in 1/96 inch.
class GxUiLayout final : public Core::ReferenceCounted {
  public:
    using Rect = Core::Types::Composite::Rect;
    using Vector2i = Core::Types::Composite::Vector2i;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    enum class Direction : uint8_t { Horizontal, Vertical };
    GxUiLayout(GxUiSpace& space, Direction direction)
        : space_(space)
        , direction_(direction) {}

    uint32_t margin = 0;  // on every side
    uint32_t spacing = 0; // between items
    uint32_t minimumWidth = 0, minimumHeight = 0;

    /// Hidden windows take no room. The layout keeps the window.
    void Add(Ref<GxUiWindow> window, uint32_t weight = 0) { items_.push_back({.window = window, .weight = weight}); }
    void Add(Ref<GxUiLayout> layout, uint32_t weight = 0) { items_.push_back({.layout = layout, .weight = weight}); }
    void AddSpacer(uint32_t extent, uint32_t weight = 0) { items_.push_back({.spacer = extent, .weight = weight}); }
    void Remove(GxUiWindow* window);

    Vector2i GetPreferredSize() const;
    void Arrange(const Rect& area);

  private:
    struct Item {
        Ref<GxUiWindow> window = {};
        Ref<GxUiLayout> layout = {};
        uint32_t spacer = 0;
        uint32_t weight = 0;
        bool IsVisible() const { return !window || window->IsVisible(); }
    };
    /// Lengths run along the direction, breadths across it.
    struct Size {
        int32_t length, breadth;
    };
    Size Turn(Vector2i size) const {
        return direction_ == Direction::Horizontal ? Size{size.x, size.y} : Size{size.y, size.x};
    }
    Size GetPreferredSize(const Item& item) const;

    GxUiSpace& space_;
    Direction direction_;
    std::vector<Item> items_;
};

} // namespace UI::Support
