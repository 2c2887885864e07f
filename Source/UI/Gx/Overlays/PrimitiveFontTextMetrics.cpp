/*
 * Measures label texts in multiples of the line height, with a font of its own behind a mutex,
 * because even measuring fills the glyph cache; without a font, widths are 0.
 */
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"

namespace UI::Gx {

PrimitiveFontTextMetrics::PrimitiveFontTextMetrics()
    : font_(PrimitiveFont::Create(PrimitiveFont::SceneHeight)) {}

const PrimitiveFontTextMetrics& PrimitiveFontTextMetrics::Get() {
    static const PrimitiveFontTextMetrics metrics;
    return metrics;
}

float PrimitiveFontTextMetrics::MeasureWidth(const Core::Types::String& text) const {
    std::lock_guard lock(mutex_);
    return font_ ? font_->MeasureText(text.View(), 1.0f / PrimitiveFont::SceneHeight) : 0;
}

} // namespace UI::Gx
