#pragma once

#include "UI/Support/FixtureFeatures.h"

namespace UI::Support::ControlPane {

/// What the sliders of a colour show, each from 0 to 1.
struct Hsi {
    float hue = 0, saturation = 0, intensity = 0;
    friend bool operator==(const Hsi&, const Hsi&) = default;
};

/// Says in a light source's own terms which colour it shall have, and reads it back. Colours are linear ACEScg.
class ColorMixer final {
  public:
    using Control = Model::Base::FixtureControl;
    using Vector3f = Core::Types::Composite::Vector3f;

    enum class System : uint8_t { Emitters, Rgb, Rgbw, Subtractive, Hsi, Xyy };

    /// The features outlive the mixer.
    ColorMixer(const FixtureFeatures::LightSource& source, uint8_t layer, System system);

    struct Setting {
        Control control;
        float value;
    };
    /// In the order in which they are to be set.
    const std::vector<Setting>& GetSettings(const Hsi& color);
    /// What was last set comes back just like that, though several colours may look the same. Black says nothing about
    /// hue and saturation, which stay as before then.
    Hsi Read(const std::function<float(Control)>& getValue, const Hsi& before) const;

    static Vector3f ToRgb(const Hsi& color);
    static Hsi FromRgb(const Vector3f& rgb, const Hsi& before);

  private:
    std::vector<Setting> FindSettings(const Hsi& color) const;
    void AddEmitters(std::vector<Setting>& settings, const Vector3f& rgb, float factor) const;
    Core::Types::XyyColor GetReachable(const Vector3f& rgb) const;
    Vector3f ReadEmitters(const std::function<float(Control)>& getValue, float& highestLevel) const;
    Hsi ReadXyy(const std::function<float(Control)>& getValue, const Hsi& before) const;

    const FixtureFeatures::LightSource& source_;
    System system_;
    // Besides the colours, each cell has these to dim it.
    bool hasLevel_ = false, hasIntensity_ = false;
    Hsi lastColor_;
    std::vector<Setting> lastSettings_;
};

} // namespace UI::Support::ControlPane
