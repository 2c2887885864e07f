#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// The blades around a beam, or the leaves of barn doors, to push in and to tilt, and the rotation of all together.
class FramingShuttersWell final : public Well, private GxUiSliderHandler {
  public:
    explicit FramingShuttersWell(FixtureWindow& window);

    void Refresh() override;
    void SetEnabled(bool enabled) override;

    /// Nothing where the fixtures differ.
    struct Blade {
        float insertion = 0; ///< 1 reaches the middle of the beam
        float angle = 0;     ///< degrees
        friend bool operator==(const Blade&, const Blade&) = default;
    };
    /// At the top, left, bottom and right.
    using Blades = std::array<std::optional<Blade>, 4>;

  private:
    class Editor;

    /// Where the blades are told the positions of their two ends.
    bool HasEnds() const { return window_.GetFeatures().identity.framingShutters == 3; }
    std::optional<Blade> ReadBlade(uint16_t index) const;
    void SendBlades(const Blades& blades);
    void ValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void UpdateText();

    Ref<Editor> editor_;
    Ref<GxUiLabel> rotationText_;
    Ref<GxUiSlider> rotation_; ///< null when they can't be rotated
};

} // namespace UI::Support::ControlPane
