#pragma once

#include "Model/Base/Labels/Annotation.h"
#include "UI/Gx/Overlays/PrimitiveFont.h"

#include <mutex>

namespace UI::Gx {

/// Measures the texts of labels as plots draw them.
class PrimitiveFontTextMetrics final : public Model::Base::TextMetrics {
  public:
    /// For any thread.
    static const PrimitiveFontTextMetrics& Get();
    float MeasureWidth(const Core::Types::String& text) const override;

  private:
    PrimitiveFontTextMetrics();

    // Not one that views draw with, which only the render lock could share.
    const Core::Types::Ref<PrimitiveFont> font_;
    mutable std::mutex mutex_;
};

} // namespace UI::Gx
