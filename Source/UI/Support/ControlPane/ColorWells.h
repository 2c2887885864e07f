#pragma once

#include "UI/Support/ControlPane/ColorMixer.h"
#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// Some sliders and the colour that they make together.
class ColorWell : public Well, protected GxUiSliderHandler {
  public:
    void SetEnabled(bool enabled) override;

  protected:
    /// As the display shows it.
    using Vector3f = Core::Types::Composite::Vector3f;

    ColorWell(FixtureWindow& window, const char* icon, const char16_t* title,
              std::initializer_list<GxUiSlider::Style> styles);
    GxUiSlider& AddSlider(GxUiSlider::Style style);
    /// With what the sliders for hue, saturation and perhaps intensity say; those without a value leave it as it is.
    Hsi GetChanged(const Hsi& color) const;
    void SetPreview(const Vector3f& color);
    static Core::Types::Color ToColor(const Vector3f& color);

    std::vector<Ref<GxUiSlider>> sliders_;

  private:
    class Preview;
    Ref<Preview> preview_;
};

/// Hue, saturation and intensity of a light source.
class HsiWell final : public ColorWell {
  public:
    HsiWell(FixtureWindow& window, uint32_t lightSource, uint8_t layer, ColorMixer::System system,
            const Elements& elements);
    void Refresh() override;

  private:
    void ValueChanged(GxUiSlider&, float, bool) override;
    void UpdateColors();

    ColorMixer mixer_;
    uint8_t layer_;
    const Elements elements_;
    Hsi color_;               ///< also while the sliders show none
    std::vector<Hsi> colors_; ///< of all cells of all fixtures, before they are changed
};

/// Hue and saturation of the flags in a beam.
class CmyFlagWell final : public ColorWell {
  public:
    explicit CmyFlagWell(FixtureWindow& window);
    void Refresh() override;

  private:
    void ValueChanged(GxUiSlider&, float, bool) override;
    void UpdateColors();

    Hsi color_;
    std::vector<Hsi> colors_; ///< of all fixtures, before they are changed
};

/// Colour temperature and intensity of a light source.
class CtiWell final : public ColorWell {
  public:
    CtiWell(FixtureWindow& window, const FixtureFeatures::Layer& features);
    void Refresh() override;

  private:
    void ValueChanged(GxUiSlider&, float, bool) override;
    void UpdateColors();
    float GetTemperature(float place) const;

    const FixtureFeatures::Layer& features_;
    /// Places of the sliders, also while these show none.
    struct {
        float temperature = 0, intensity = 0;
    } color_;
};

/// Each emitter of a light source by itself, and perhaps the intensity of all.
class DirectWell final : public ColorWell {
  public:
    DirectWell(FixtureWindow& window, const FixtureFeatures::LightSource& source);
    void Refresh() override;

  private:
    void ValueChanged(GxUiSlider&, float, bool) override;
    void UpdateColors();

    const FixtureFeatures::LightSource& source_;
    std::vector<Control> controls_; ///< of the sliders
};

} // namespace UI::Support::ControlPane
