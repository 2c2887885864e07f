#pragma once

#include "Core/Windows/BoxLayout.h"

#include <vector>

namespace Core::Windows {

/// A grid. A column is as wide as its widest cell, a row as high as its highest.
class TableLayout final : public LayoutItem {
  public:
    TableLayout(uint32_t columns, uint32_t rows, int32_t margin = 12);

    // The layout owns what these return, and what stood in the cell before is deleted.
    LayoutItem* AddWindow(WindowHandle window, Vector2i preferredSize, Vector2i weights, uint32_t column, uint32_t row,
                          uint32_t flags = 0);
    /// Several controls side by side in the second column.
    BoxLayout* AddBoxLayout(uint32_t row);

    /// Passed to all cells.
    void SetHidden(bool hidden) override;
    Vector2i Measure(WindowHandle window) const override;
    void Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) override;

  private:
    /// A column or a row.
    struct Line {
        int32_t length = 0;
        int32_t weight = 0;
    };
    struct Grid {
        std::vector<Line> columns, rows;
    };
    Grid MeasureLines(WindowHandle window) const;
    int32_t GetLength(const std::vector<Line>& lines, WindowHandle window) const;
    float Fit(std::vector<Line>& lines, int32_t available, WindowHandle window) const;

    LayoutItem* SetCell(uint32_t column, uint32_t row, std::unique_ptr<LayoutItem> item);

    uint32_t columns_;
    uint32_t rows_;
    std::vector<std::unique_ptr<LayoutItem>> cells_; // row by row
    int32_t margin_;
    int32_t spacing_ = 7;
};

} // namespace Core::Windows
