#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// Shifts the picture of a projector, as far as its lens allows.
class ShiftWell final : public Well, private GxUiSliderHandler {
  public:
    ShiftWell(FixtureWindow& window, uint32_t lightSource);

    void UpdateFixtures() override;
    void Refresh() override;

  private:
    struct Axis {
        Control control;
        float range = 0; ///< to either side; 0 when the fixtures can't or differ
        Ref<GxUiLabel> text = {};
        Ref<GxUiSlider> slider = {};
    };

    void ValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    static void UpdateText(const Axis& axis);

    const uint32_t lightSource_;
    Axis axes_[2] = {{Control::ShiftX}, {Control::ShiftY}};
};

} // namespace UI::Support::ControlPane
