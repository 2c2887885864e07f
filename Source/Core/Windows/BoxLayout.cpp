/*
 * Lays out items one after another in a row or a column. Measure adds up the visible items' sizes
 * along the orientation and takes the largest across it. Arrange measures the items again, lets
 * Distribute turn preferred sizes and weights into lengths, and then places the items, which may
 * be layouts themselves. Hidden items take neither room nor spacing.
 */
#include "Core/Windows/BoxLayout.h"

#include "Core/Windows/TableLayout.h"

namespace Core::Windows {

BoxLayout::BoxLayout(Orientation orientation, int32_t margin)
    : LayoutItem({}, {1, 1})
    , orientation_(orientation)
    , margin_(margin)
    , spacing_(orientation == Orientation::Vertical ? 7 : 6) {}

LayoutItem* BoxLayout::AddWindow(WindowHandle window, Vector2i preferredSize, Vector2i weights, uint32_t flags) {
    auto* item = new LayoutWindowItem(window, preferredSize, weights, flags);
    items_.Append(item);
    return item;
}

LayoutItem* BoxLayout::AddSpace(Vector2i preferredSize, Vector2i weights) {
    return AddWindow(WindowHandle(), preferredSize, weights);
}

// Nested layouts get no margin, so their items line up with the neighbours in this one.
BoxLayout* BoxLayout::AddBoxLayout(Orientation orientation) {
    auto* layout = new BoxLayout(orientation, 0);
    items_.Append(layout);
    return layout;
}

TableLayout* BoxLayout::AddTableLayout(uint32_t columns, uint32_t rows) {
    auto* layout = new TableLayout(columns, rows, 0);
    items_.Append(layout);
    return layout;
}

// Overwrites the state of each item: showing the layout also shows items that were hidden one by
// one before.
void BoxLayout::SetHidden(bool hidden) {
    LayoutItem::SetHidden(hidden);
    for (LayoutItem* item : items_) item->SetHidden(hidden);
}

// Two items of 50 x 20 and 30 x 40 in a row with spacing 6 and margin 10 give 106 x 60 when
// nothing is scaled: 50 + 30 + 6 + 20 by 40 + 20.
Vector2i BoxLayout::Measure(WindowHandle window) const {
    if (IsHidden()) return {};
    int32_t along = 0, across = 0, visible = 0;
    for (const LayoutItem* item : items_) {
        if (item->IsHidden()) continue;
        Vector2i size = item->Measure(window);
        along += Along(size);
        across = std::max(across, Across(size));
        ++visible;
    }
    // Arranging scales the spacing, measuring doesn't.
    if (visible > 1) along += (visible - 1) * spacing_;
    Vector2i size = orientation_ == Orientation::Horizontal ? Vector2i{along, across} : Vector2i{across, along};
    return size + Scale(Vector2i{2 * margin_, 2 * margin_}, window);
}

void BoxLayout::Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) {
    Types::Collections::ValBuffer<LayoutItemSize> sizes;
    for (const LayoutItem* item : items_) {
        // One entry for each visible item, in order. The loop that places them must skip the same
        // items, or `size` would get out of step.
        if (!item->IsHidden()) sizes.Append({Along(item->Measure(window)), Along(item->GetWeights()), 0});
    }
    int32_t margin = Scale(margin_, window);
    int32_t spacing = Scale(spacing_, window);
    // The count is made signed before 1 is taken off, because an unsigned 0 would wrap round when
    // no item is visible.
    int32_t fixed = 2 * margin + std::max(int32_t(sizes.GetCount()) - 1, 0) * spacing;
    Distribute(sizes, std::max(Along({width, height}) - fixed, 0));

    int32_t across = std::max(Across({width, height}) - 2 * margin, 0);
    x += margin;
    y += margin;
    const LayoutItemSize* size = sizes.begin();
    for (LayoutItem* item : items_) {
        if (item->IsHidden()) continue;
        if (orientation_ == Orientation::Horizontal) {
            item->Arrange(window, x, y, size->length, across);
            x += size->length + spacing;
        } else {
            item->Arrange(window, x, y, across, size->length);
            y += size->length + spacing;
        }
        ++size;
    }
}

// Reads `preferred` and `weight` of each entry and sets `length`.
void BoxLayout::Distribute(Types::Collections::ValBuffer<LayoutItemSize>& sizes, int32_t available) {
    int32_t preferred = 0, fixed = 0, weight = 0;
    for (const LayoutItemSize& size : sizes) {
        preferred += size.preferred;
        if (size.weight == 0) fixed += size.preferred;
        weight += size.weight;
    }
    auto share = [](int32_t part, int32_t length, int32_t whole) {
        // Multiplied as floats, since the product of two lengths could overflow an int32_t. Adding
        // 0.5 rounds to the nearest unit.
        return int32_t(float(part) * float(length) / float(whole) + 0.5f);
    };
    // Too little room: all items shrink in proportion and weights don't matter. Preferred lengths
    // of 100 and 50 in 90 become 60 and 30.
    if (preferred > available) {
        for (LayoutItemSize& size : sizes) size.length = share(size.preferred, available, preferred);
        return;
    }

    // Weighted items share everything that fixed ones leave. Those that would get less than they need get what they
    // need, and the others pay for it.
    int32_t debt = 0, remainingWeight = weight;
    // Take 340 units for a fixed item of 40 and two of weight 1 that prefer 200 and 20. Each
    // weighted one is due 150; the first is raised to 200, which leaves a debt of 50 and a
    // remaining weight of 1. The second pays it and ends at 100, so the sum is 340 again.
    for (LayoutItemSize& size : sizes) {
        size.length = size.weight == 0 ? size.preferred : share(size.weight, available - fixed, weight);
        if (size.length >= size.preferred) continue;
        debt += size.preferred - size.length;
        remainingWeight -= size.weight;
        size.length = size.preferred;
    }
    if (debt == 0) return;
    for (LayoutItemSize& size : sizes) {
        // Fixed items and those just raised are exactly at their preferred length and so don't
        // pay. The minimum keeps a length from becoming negative.
        if (size.length > size.preferred)
            size.length -= std::min(share(size.weight, debt, remainingWeight), size.length);
    }
}

} // namespace Core::Windows
