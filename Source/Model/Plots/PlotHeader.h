#pragma once

#include "Model/Plots/Plot.h"

namespace Model::Plots {

/// The title block of old plots, which was one item. Reading turns it into a text for each of its cells.
struct PlotHeader {
    using Color = Core::Types::Color;
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;

    Vector2f position;
    Vector2f size;
    uint32_t zOrder = 0;
    Color foregroundColor{0, 0, 0, 0};
    Color backgroundColor{0, 0, 0, 0};
    String documentName;
    String description;

    void AddTexts(Plot& plot) const;

    // For reading alone.
    void StreamFields(Base::StreamArchive& archive);
    void TreeFields(Base::TreeArchive& archive);
};

} // namespace Model::Plots
