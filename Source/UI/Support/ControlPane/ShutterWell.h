#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// Opens a light source at the left end of the slider, closes it at the right one, and lets it flash in between, the
/// faster the further right.
class ShutterWell final : public Well, private GxUiSliderHandler {
  public:
    ShutterWell(FixtureWindow& window, const FixtureFeatures::LightSource& source);

    void Refresh() override;
    void SetEnabled(bool enabled) override { slider_->SetEnabled(enabled); }

  private:
    void ValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void UpdateText();
    static constexpr float EndZone = 1 / 60.0f; // of the slider
    /// From 0 for the slowest to 1 for the fastest.
    static float GetRate(float place) { return (place - EndZone) / (1 - 2 * EndZone); }

    const FixtureFeatures::LightSource& source_;
    Ref<GxUiLabel> value_;
    Ref<GxUiSlider> slider_;
};

} // namespace UI::Support::ControlPane
