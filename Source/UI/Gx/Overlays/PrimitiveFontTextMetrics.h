#pragma once

#include "Model/Base/Labels/Annotation.h"
#include "UI/Gx/Overlays/PrimitiveFont.h"

namespace UI::Gx {

/// Measures the texts of labels as the views draw them.
class PrimitiveFontTextMetrics final : public Model::Base::TextMetrics {
  public:
    /// The scale turns the font's pixels into text sizes.
    explicit PrimitiveFontTextMetrics(const Core::Types::Ref<PrimitiveFont>& font, float scale)
        : font_(font)
        , scale_(scale) {}

    float MeasureWidth(const Core::Types::String& text) const override {
        return font_->MeasureText(text.View(), scale_);
    }

  private:
    const Core::Types::Ref<PrimitiveFont> font_;
    const float scale_;
};

} // namespace UI::Gx
