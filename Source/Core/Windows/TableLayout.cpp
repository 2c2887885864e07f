/*
 * Arranges items in a grid. MeasureLines reduces the cells to one length and one weight for each
 * column and row; Measure adds these up to the preferred size, while Arrange has Fit adapt them to
 * the given room and then places the cells. Both measure afresh, so no stored sizes can go stale
 * when a cell changes.
 */
#include "Core/Windows/TableLayout.h"

namespace Core::Windows {

TableLayout::TableLayout(uint32_t columns, uint32_t rows, int32_t margin)
    : LayoutItem({}, {1, 1})
    , columns_(columns)
    , rows_(rows)
    , cells_(size_t(columns) * rows)
    , margin_(margin) {}

LayoutItem* TableLayout::SetCell(uint32_t column, uint32_t row, std::unique_ptr<LayoutItem> item) {
    assert(column < columns_ && row < rows_);
    // Row by row: with 3 columns, column 2 of row 1 is cell 5.
    std::unique_ptr<LayoutItem>& cell = cells_[size_t(row) * columns_ + column];
    cell = std::move(item);
    return cell.get();
}

LayoutItem* TableLayout::AddWindow(WindowHandle window, Vector2i preferredSize, Vector2i weights, uint32_t column,
                                   uint32_t row, uint32_t flags) {
    return SetCell(column, row, std::make_unique<LayoutWindowItem>(window, preferredSize, weights, flags));
}

BoxLayout* TableLayout::AddBoxLayout(uint32_t row) {
    // The cast holds because SetCell returns the very item it was given. The table needs at least
    // two columns.
    return static_cast<BoxLayout*>(SetCell(1, row, std::make_unique<BoxLayout>(Orientation::Horizontal, 0)));
}

void TableLayout::SetHidden(bool hidden) {
    LayoutItem::SetHidden(hidden);
    for (const auto& cell : cells_) {
        if (cell) cell->SetHidden(hidden);
    }
}

TableLayout::Grid TableLayout::MeasureLines(WindowHandle window) const {
    Grid grid{std::vector<Line>(columns_), std::vector<Line>(rows_)};
    auto include = [](Line& line, int32_t length, int32_t weight) {
        line = {std::max(line.length, length), std::max(line.weight, weight)};
    };
    for (size_t i = 0; i < cells_.size(); ++i) {
        // A line whose cells are all empty or hidden keeps length 0, but its spacing still counts
        // in GetLength.
        if (!cells_[i] || cells_[i]->IsHidden()) continue;
        Vector2i size = cells_[i]->Measure(window);
        Vector2i weights = cells_[i]->GetWeights();
        // The reverse of the index in SetCell: with 3 columns, cell 5 is column 2, row 1. Without
        // columns there are no cells, so nothing is divided by zero.
        include(grid.columns[i % columns_], size.x, weights.x);
        include(grid.rows[i / columns_], size.y, weights.y);
    }
    return grid;
}

int32_t TableLayout::GetLength(const std::vector<Line>& lines, WindowHandle window) const {
    // Lines of 100 and 50 with a scaled margin of 12 and a spacing of 7 need 24 + 7 + 150 = 181.
    int32_t length = 2 * Scale(margin_, window) + (int32_t(lines.size()) - 1) * spacing_;
    for (const Line& line : lines) length += line.length;
    return length;
}

Vector2i TableLayout::Measure(WindowHandle window) const {
    if (IsHidden()) return {};
    Grid grid = MeasureLines(window);
    return {GetLength(grid.columns, window), GetLength(grid.rows, window)};
}

/// Shrinks all lines alike when there is too little room, and lets the weighted ones share what is left over. Returns
/// the factor by which the spacing shrinks too.
float TableLayout::Fit(std::vector<Line>& lines, int32_t available, WindowHandle window) const {
    int32_t required = GetLength(lines, window);
    float factor = available < required ? float(available) / float(required) : 1;
    // With 221 available for 181 the factor is 1 and 40 are spare; with 100 for 200 it is 0.5 and
    // nothing is.
    int32_t spare = available - int32_t(float(required) * factor);
    int32_t weight = 0;
    for (const Line& line : lines) weight += line.weight;
    for (Line& line : lines) {
        line.length = int32_t(float(line.length) * factor);
        if (line.weight) line.length += int32_t(float(line.weight) / float(weight) * float(spare));
    }
    return factor;
}

void TableLayout::Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) {
    Grid grid = MeasureLines(window);
    // Fit changes the lines in place, so both calls must come before the cells are placed.
    int32_t columnSpacing = int32_t(float(spacing_) * Fit(grid.columns, width, window));
    int32_t rowSpacing = int32_t(float(spacing_) * Fit(grid.rows, height, window));
    int32_t margin = Scale(margin_, window);

    auto cell = cells_.begin();
    int32_t cellY = y + margin;
    for (const Line& row : grid.rows) {
        int32_t cellX = x + margin;
        for (const Line& column : grid.columns) {
            if (*cell) (*cell)->Arrange(window, cellX, cellY, column.length, row.length);
            // Empty cells are stepped over too, or the later ones would land in the wrong place.
            ++cell;
            cellX += column.length + columnSpacing;
        }
        cellY += row.length + rowSpacing;
    }
}

} // namespace Core::Windows
