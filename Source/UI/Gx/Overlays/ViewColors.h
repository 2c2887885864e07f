#pragma once

#include "UI/Gx/Scene/RenderingContext.h"

namespace UI::Gx {

/// How a flat view draws an object.
struct ViewColors {
    using Color = Core::Types::Color;

    Color line, fill, text;
    Color textOnFill;         ///< readable there, too
    float lineWeight = 0.75f; ///< points
    /// In place of the line colour, for selected and highlighted objects.
    std::optional<Color> emphasis;

    static ViewColors Get(const RenderingContext& context, const Model::Base::Object& object);
    Color GetLineColor() const { return emphasis.value_or(line); }
};

} // namespace UI::Gx
