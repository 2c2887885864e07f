#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// Sets one value of the fixtures, or two with a slider each.
class SliderWell final : public Well, private GxUiSliderHandler {
  public:
    enum class Unit : uint8_t { Percent, Degrees };
    /// What a slider sets, between its ends.
    struct Slider {
        const char16_t* title; ///< null for the only one
        Control control;
        float from = 0, to = 1;
    };
    struct Description {
        const char* icon;
        const char16_t* title;
        std::vector<Slider> sliders;
        Unit unit = Unit::Percent;
        Elements elements = {1};
        /// Nothing outside drives it, so the user always can.
        bool isAlwaysEnabled = false;
    };

    SliderWell(FixtureWindow& window, Description description);

    void Refresh() override;
    void SetEnabled(bool enabled) override;

  private:
    struct Row {
        Ref<GxUiSlider> slider;
        Ref<GxUiLabel> value;
    };

    void ValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void UpdateText(size_t index);

    const Description description_;
    std::vector<Row> rows_;
};

} // namespace UI::Support::ControlPane
