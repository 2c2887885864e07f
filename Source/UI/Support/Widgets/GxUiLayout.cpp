/*
 * Places windows, nested layouts and spacers one after another in a row or column. Sizes are
 * handled as length along the direction and breadth across it, so the same code serves both.
 * Arrange starts from the preferred sizes, then shrinks everything along the direction if space is
 * short, or shares out the surplus by weight, and nested layouts repeat this within their place.
 */
#include "UI/Support/Widgets/GxUiLayout.h"

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

void GxUiLayout::Remove(GxUiWindow* window) {
    // Looks only at this layout's own items, not into nested layouts. An unknown window is
    // ignored.
    auto item = std::ranges::find(items_, window, [](const Item& next) { return next.window.Get(); });
    if (item != items_.end()) items_.erase(item);
}

GxUiLayout::Size GxUiLayout::GetPreferredSize(const Item& item) const {
    if (item.window) return Turn(item.window->GetPreferredSize());
    if (item.layout) return Turn(item.layout->GetPreferredSize());
    return {space_.ToPixels(item.spacer), 0};
}

Core::Types::Composite::Vector2i GxUiLayout::GetPreferredSize() const {
    int32_t length = 0, breadth = 0, count = 0;
    for (const Item& item : items_) {
        if (!item.IsVisible()) continue;
        Size size = GetPreferredSize(item);
        length += size.length;
        breadth = std::max(breadth, size.breadth);
        ++count;
    }
    int32_t margins = space_.ToPixels(2 * margin);
    // Spacing goes only between visible items: at scale 1, three of length 50 with margin 10 and
    // spacing 5 need 150 + 20 + 10 = 180.
    length += margins + std::max(count - 1, 0) * space_.ToPixels(spacing);
    breadth += margins;
    Vector2i size = direction_ == Direction::Horizontal ? Vector2i{length, breadth} : Vector2i{breadth, length};
    return {std::max(size.x, space_.ToPixels(minimumWidth)), std::max(size.y, space_.ToPixels(minimumHeight))};
}

void GxUiLayout::Arrange(const Rect& area) {
    Size preferred = Turn(GetPreferredSize());
    Size available = Turn({std::max(area.GetWidth(), 0), std::max(area.GetHeight(), 0)});
    // A preferred length of 200 in 100 gives 0.5. An empty layout never divides by zero, as
    // available.length is at least 0.
    float shrinking = preferred.length > available.length ? float(available.length) / float(preferred.length) : 1.0f;
    int32_t surplus = available.length - int32_t(float(preferred.length) * shrinking);
    uint32_t totalWeight = 0;
    for (const Item& item : items_) totalWeight += item.IsVisible() ? item.weight : 0;

    int32_t edge = space_.ToPixels(margin), position = int32_t(float(edge) * shrinking);
    for (size_t i = 0; i < items_.size(); ++i) {
        // The index and the copy stay usable even if SetBounds leads to a change of items_.
        Item item = items_[i];
        if (!item.IsVisible()) continue;
        int32_t length = int32_t(float(GetPreferredSize(item).length) * shrinking);
        // Weights 1 and 3 share a surplus of 100 as 25 and 75. The product is taken in 64 bits so
        // that it can't overflow, and pixels lost to rounding stay free at the end.
        if (totalWeight) length += int32_t(uint64_t(item.weight) * uint64_t(surplus) / totalWeight);
        // Margins across the direction aren't shrunk, so the breadth may run out and is kept from
        // going negative.
        int32_t breadth = std::max(available.breadth - 2 * edge, 0);
        Rect place = direction_ == Direction::Horizontal
                         ? Rect::FromSize(area.left + position, area.top + edge, length, breadth)
                         : Rect::FromSize(area.left + edge, area.top + position, breadth, length);
        if (item.window) item.window->SetBounds(place);
        if (item.layout) item.layout->Arrange(place);
        position += length + space_.ToPixels(uint32_t(float(spacing) * shrinking));
    }
}

} // namespace UI::Support
