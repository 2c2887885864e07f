#pragma once

#include "Core/Windows/LayoutItem.h"

namespace Core::Windows {

class TableLayout;

enum class Orientation : uint8_t { Horizontal, Vertical };

/// A row or a column of items. Made on its own it is the root layout of a window, with a margin around it.
class BoxLayout final : public LayoutItem {
  public:
    explicit BoxLayout(Orientation orientation = Orientation::Vertical, int32_t margin = 12);

    // The layout owns what these return.
    LayoutItem* AddWindow(WindowHandle window, Vector2i preferredSize, Vector2i weights = {}, uint32_t flags = 0);
    LayoutItem* AddSpace(Vector2i preferredSize, Vector2i weights = {});
    BoxLayout* AddBoxLayout(Orientation orientation);
    TableLayout* AddTableLayout(uint32_t columns, uint32_t rows);

    void SetMargin(int32_t margin) { margin_ = margin; }
    void SetSpacing(int32_t spacing) { spacing_ = spacing; }

    /// Passed to all items.
    void SetHidden(bool hidden) override;
    Vector2i Measure(WindowHandle window) const override;
    void Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) override;

  private:
    struct LayoutItemSize {
        int32_t preferred;
        int32_t weight;
        int32_t length;
    };
    static void Distribute(Types::Collections::ValBuffer<LayoutItemSize>& sizes, int32_t available);

    // The axis along which the items stand, and the one across it.
    int32_t Along(Vector2i v) const { return orientation_ == Orientation::Horizontal ? v.x : v.y; }
    int32_t Across(Vector2i v) const { return orientation_ == Orientation::Horizontal ? v.y : v.x; }

    Types::Collections::PtrArrayList<LayoutItem> items_;
    Orientation orientation_;
    int32_t margin_;
    int32_t spacing_;
};

} // namespace Core::Windows
