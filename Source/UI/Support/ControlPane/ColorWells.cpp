/*
 * Lets the user mix colours with sliders in several ways: by hue, saturation and intensity, with
 * colour flags, by temperature, or emitter by emitter. ColorWell holds what they share, the
 * sliders, the preview and the merging of slider places into a colour. A moved slider leads to
 * ValueChanged, which sets the fixtures within a UserChange and then repaints gradients and
 * preview. Refresh goes the other way and empties sliders on which the fixtures disagree; an empty
 * slider means that each fixture keeps its own value. In the wells for hue, colors_ carries these
 * values from Refresh to the next change, in the same order.
 */
#include "UI/Support/ControlPane/ColorWells.h"

#include "Core/Types/ColourScience.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support::ControlPane {

using namespace Core::Types::ColourScience;
using Core::Types::Color;
using Core::Types::Composite::Vector3f;
using enum GxUiSlider::Style;

namespace {

constexpr Vector3f White{1, 1, 1}, Black{};

// A slider that was cleared has no value, and then the other one stands.
float GetPlace(const GxUiSlider& slider, float otherwise) {
    return slider.GetValue().value_or(otherwise);
}

/// A colour over several fixtures and cells. Where they differ, each keeps what isn't changed.
class SharedColor {
  public:
    // Compares each colour with the first one only, which is enough to find out whether all agree.
    void Add(const Hsi& color) {
        // Channels round what they are told, each of them.
        constexpr float Tolerance = 1.5f / 255;
        // Of black, too: its colours come back with the light.
        const bool isBlack = first_ && first_->intensity == 0 && color.intensity == 0;
        // Black looks the same in every hue. Taking two blacks at full intensity brings out
        // whether their hue and saturation differ.
        auto getRgb = [=](const Hsi& each) {
            return ColorMixer::ToRgb({each.hue, each.saturation, isBlack ? 1 : each.intensity});
        };
        const Vector3f away = first_ ? getRgb(*first_) - getRgb(color) : Vector3f();
        // Comparing channels instead of hues makes hue 0 and hue 1, both red, agree, and likewise
        // greys of different hue. As intensity is in the channels, colours of unequal intensity
        // differ here too, and their hue isn't shown.
        differs_ |= !(std::max({std::abs(away.x), std::abs(away.y), std::abs(away.z)}) <= Tolerance);
        // Kept apart, so that fixtures of different hue but equal intensity still show the
        // intensity.
        intensityDiffers_ |= first_ && !(std::abs(first_->intensity - color.intensity) <= Tolerance);
        if (!first_) first_ = color;
        all_.push_back(color);
    }
    /// The sliders show only what all agree on.
    void Show(const std::vector<Core::Types::Ref<GxUiSlider>>& sliders, Hsi& color, std::vector<Hsi>& all) {
        // With no colour added, the caller's colour stays as it was and the sliders are cleared.
        if (first_) color = *first_;
        // The list is moved out, so Show comes last and once for each SharedColor.
        all = std::move(all_);
        // In the order of the sliders. Wells with two of them leave the intensity out.
        const float values[] = {color.hue, color.saturation, color.intensity};
        for (size_t i = 0; i < sliders.size(); ++i) {
            const bool isShown = first_ && !(i == 2 ? intensityDiffers_ : differs_);
            isShown ? sliders[i]->SetValue(values[i]) : sliders[i]->Clear();
        }
    }

  private:
    std::optional<Hsi> first_;
    std::vector<Hsi> all_;
    bool differs_ = false, intensityDiffers_ = false;
};

} // namespace

// The patch of colour in the header of a well. A new colour is set in its field, and OnDraw reads
// it from there.
class ColorWell::Preview final : public GxUiWindow {
  public:
    explicit Preview(GxUiWindow& parent)
        : GxUiWindow(parent, 0) {}

    void OnDraw(Buffer& buffer, DrawState state) override {
        int32_t edge = ToPixels(2), width = GetWidth(), height = GetHeight() - 2 * edge;
        state.color = GetSpace().theme.track;
        buffer.AddRectangle(state, Rect::FromSize(0, edge, width, height));
        // The colour lies one layer above the frame and is smaller by 1 on each side, which leaves
        // the frame visible as a thin line.
        ++state.layer;
        state.color = color;
        buffer.AddRectangle(state, Rect::FromSize(1, edge + 1, width - 2, height - 2));
    }

    Color color = Color::White();
};

// The order of the styles is that of the sliders, on whose indexes the wells rely. DirectWell
// passes none and adds its own. The derived constructors call Refresh themselves, because their
// overrides can't be reached from here.
ColorWell::ColorWell(FixtureWindow& window, const char* icon, const char16_t* title,
                     std::initializer_list<GxUiSlider::Style> styles)
    : Well(window)
    , preview_(new Preview(*this)) {
    AddHeader(icon, title, Ref<GxUiWindow>(preview_));
    for (GxUiSlider::Style style : styles) AddSlider(style);
}

GxUiSlider& ColorWell::AddSlider(GxUiSlider::Style style) {
    sliders_.push_back(new GxUiSlider(*this, *this, style));
    GetLayout()->Add(Ref<GxUiWindow>(sliders_.back()));
    return *sliders_.back();
}

void ColorWell::SetEnabled(bool enabled) {
    for (const Ref<GxUiSlider>& slider : sliders_) slider->SetEnabled(enabled);
}

// Replaces only the parts whose slider has a value. If hues differ and the intensity is moved to
// 0.5, each colour keeps its hue and gets 0.5. Without a third slider the intensity is full. At
// least two sliders have to exist.
Hsi ColorWell::GetChanged(const Hsi& color) const {
    return {GetPlace(*sliders_[0], color.hue), GetPlace(*sliders_[1], color.saturation),
            sliders_.size() > 2 ? GetPlace(*sliders_[2], color.intensity) : 1};
}

void ColorWell::SetPreview(const Vector3f& color) {
    preview_->color = ToColor(color);
}

Color ColorWell::ToColor(const Vector3f& color) {
    // Clamping comes before the conversion, since a float beyond the range of a byte has no
    // defined result. Adding 0.5 rounds to the nearest: 0.5 becomes 128.
    auto toByte = [](float value) { return uint8_t(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); };
    return {toByte(color.x), toByte(color.y), toByte(color.z)};
}

// --- hue, saturation, intensity ---

HsiWell::HsiWell(FixtureWindow& window, uint32_t lightSource, uint8_t layer, ColorMixer::System system,
                 const Elements& elements)
    : ColorWell(window, "LightIcon", u"Light", {Hues, Gradient, Gradient})
    , mixer_(window.GetFeatures().lightSources[lightSource], layer, system)
    , layer_(layer)
    , elements_(elements) {
    Refresh();
}

// Merges the sliders into the remembered colour of each fixture and element, and sets what the
// mixer makes of it.
void HsiWell::ValueChanged(GxUiSlider&, float, bool) {
    color_ = GetChanged(color_);
    UserChange change(window_);
    size_t index = 0;
    for (auto* fixture : change.fixtures) {
        for (uint16_t element : elements_) {
            // Runs through colors_ in the order in which Refresh filled it, fixture by fixture and
            // within it element by element. With three elements the second fixture starts at index
            // 3. Should there be fewer colours than cells, the shared colour is used for the rest.
            const Hsi color = index < colors_.size() ? GetChanged(colors_[index++]) : color_;
            for (auto [control, value] : mixer_.GetSettings(color)) {
                // The level belongs to the element and takes no layer, unlike the other controls.
                if (control == Control::CellLevel) {
                    fixture->SetControl(control, element - 1u, value, false, &change.feedback);
                } else {
                    fixture->ExecuteControl(control, layer_, element - 1u, value, false, &change.feedback);
                }
            }
        }
    }
    UpdateColors();
}

void HsiWell::Refresh() {
    SharedColor shared;
    for (const auto* fixture : window_.GetFixtures()) {
        for (uint16_t element : elements_) {
            auto getValue = [&](Control control) {
                return fixture->GetLayerControlValue(control, layer_, element - 1u).value_or(0);
            };
            // Passing color_ lets a black cell keep the hue and saturation that the sliders had,
            // so they don't jump when the light is dimmed to nothing.
            shared.Add(mixer_.Read(getValue, color_));
        }
    }
    shared.Show(sliders_, color_, colors_);
    UpdateColors();
}

void HsiWell::UpdateColors() {
    sliders_[1]->SetGradient(ToColor(White), ToColor(ColorMixer::ToRgb({color_.hue, 1, 1})));
    // Runs from black to the colour at full intensity, so the gradient doesn't darken as the
    // slider itself is moved.
    sliders_[2]->SetGradient(ToColor(Black), ToColor(ColorMixer::ToRgb({color_.hue, color_.saturation, 1})));
    SetPreview(ColorMixer::ToRgb(color_));
}

// --- flags ---

CmyFlagWell::CmyFlagWell(FixtureWindow& window)
    : ColorWell(window, "CmyFlagIcon", u"Colour", {Hues, Gradient}) {
    Refresh();
}

void CmyFlagWell::ValueChanged(GxUiSlider&, float, bool) {
    color_ = GetChanged(color_);
    UserChange change(window_);
    for (size_t i = 0; i < change.fixtures.size(); ++i) {
        // A flag takes away its share of the light, so it gets one minus the channel: orange (1,
        // 0.5, 0) needs cyan 0, magenta 0.5 and yellow 1. With two sliders the intensity is 1, so
        // the largest channel is 1 and its flag stays out.
        const Vector3f flags = White - ColorMixer::ToRgb(i < colors_.size() ? GetChanged(colors_[i]) : color_);
        auto set = [&](Control control, float value) {
            change.fixtures[i]->SetControl(control, 0, value, false, &change.feedback);
        };
        set(Control::Cyan, flags.x);
        set(Control::Magenta, flags.y);
        set(Control::Yellow, flags.z);
    }
    UpdateColors();
}

void CmyFlagWell::Refresh() {
    SharedColor shared;
    for (const auto* fixture : window_.GetFixtures()) {
        auto get = [&](Control control) { return fixture->GetControlValue(control, 0).value_or(0); };
        const Vector3f flags{get(Control::Cyan), get(Control::Magenta), get(Control::Yellow)};
        // The reverse of the subtraction when setting. If all three flags are fully in, the result
        // is black and hue and saturation stay as they were.
        shared.Add(ColorMixer::FromRgb(White - flags, color_));
    }
    shared.Show(sliders_, color_, colors_);
    UpdateColors();
}

void CmyFlagWell::UpdateColors() {
    sliders_[1]->SetGradient(ToColor(White), ToColor(ColorMixer::ToRgb({color_.hue, 1, 1})));
    // Shown at full intensity, since this well has no slider for it, though the colour read back
    // may be darker.
    SetPreview(ColorMixer::ToRgb({color_.hue, color_.saturation, 1}));
}

// --- colour temperature ---

namespace {

Vector3f GetTemperatureColor(float kelvins) {
    return XyzToSrgb(XyyToXyz(TemperatureToChromaticity(kelvins)));
}

} // namespace

CtiWell::CtiWell(FixtureWindow& window, const FixtureFeatures::Layer& features)
    : ColorWell(window, "LightIcon", u"Light", {Gradient, Gradient})
    , features_(features) {
    // The ends of the temperature slider depend only on the features, so they are set once here
    // and UpdateColors leaves them alone.
    sliders_[0]->SetGradient(ToColor(GetTemperatureColor(features.minimumTemperature)),
                             ToColor(GetTemperatureColor(features.maximumTemperature)));
    Refresh();
}

// Goes evenly in kelvins: halfway between 2700 and 6500 is 4600.
float CtiWell::GetTemperature(float place) const {
    return features_.minimumTemperature + place * (features_.maximumTemperature - features_.minimumTemperature);
}

void CtiWell::ValueChanged(GxUiSlider&, float, bool) {
    // For an empty slider color_ keeps its old value. That one serves the preview alone, as the
    // checks below send only what a slider really shows.
    color_ = {GetPlace(*sliders_[0], color_.temperature), GetPlace(*sliders_[1], color_.intensity)};
    UserChange change(window_);
    // Where the fixtures differ, they keep what they have.
    if (sliders_[0]->GetValue()) {
        // This control takes kelvins and not a place from 0 to 1, hence the conversion here and
        // its reverse in Refresh.
        change.Set(Control::ColorTemperature, GetTemperature(color_.temperature), features_.temperatures);
    }
    if (sliders_[1]->GetValue()) change.Set(Control::Intensity, color_.intensity, features_.temperatures);
    UpdateColors();
}

void CtiWell::Refresh() {
    std::optional<float> temperature = window_.GetValue(Control::ColorTemperature, features_.temperatures),
                         intensity = window_.GetValue(Control::Intensity, features_.temperatures);
    const auto* first = window_.GetFixtures().empty() ? nullptr : window_.GetFixtures()[0];
    // The first fixture's first element stands for all in the preview, even when they differ. The
    // list of temperatures must not be empty for this.
    if (first) {
        auto get = [&](Control control) {
            return first->GetControlValue(control, features_.temperatures[0] - 1u).value_or(0);
        };
        const float range = features_.maximumTemperature - features_.minimumTemperature;
        // A source with a single temperature has no range to divide by and gets place 0.
        const float place = range > 0 ? (get(Control::ColorTemperature) - features_.minimumTemperature) / range : 0;
        color_ = {std::clamp(place, 0.0f, 1.0f), get(Control::Intensity)};
    }
    // Both values have to be shared. If one differs, both sliders are emptied.
    if (temperature && intensity) {
        sliders_[0]->SetValue(color_.temperature);
        sliders_[1]->SetValue(color_.intensity);
    } else {
        for (const Ref<GxUiSlider>& slider : sliders_) slider->Clear();
    }
    UpdateColors();
}

void CtiWell::UpdateColors() {
    Vector3f color = GetTemperatureColor(GetTemperature(color_.temperature));
    sliders_[1]->SetGradient(ToColor(Black), ToColor(color));
    SetPreview(color * color_.intensity);
}

// --- emitters ---

DirectWell::DirectWell(FixtureWindow& window, const FixtureFeatures::LightSource& source)
    : ColorWell(window, "LightIcon", u"Light", {})
    , source_(source) {
    // Each control is added together with its slider, so that the same index fits both lists.
    // Intensity comes last, which UpdateColors relies on when it looks at the back of the list.
    for (int32_t i = 0; i < FixtureFeatures::Emitter::MaxColors; ++i) {
        if (!(source.emitter.present >> i & 1)) continue;
        controls_.push_back(Control(int32_t(Control::White) + i));
        AddSlider(Gradient).SetGradient(ToColor(Black),
                                        ToColor(XyzToSrgbNormalized(XyyToXyz(source.emitter.colors[i]))));
    }
    if (source.layers[0].emitterHasIntensity) {
        controls_.push_back(Control::Intensity);
        AddSlider(Plain);
    }
    Refresh();
}

void DirectWell::ValueChanged(GxUiSlider&, float, bool) {
    UserChange change(window_);
    for (size_t i = 0; i < sliders_.size(); ++i) {
        // Where the fixtures differ, they keep what they have.
        if (std::optional<float> value = sliders_[i]->GetValue()) {
            change.Set(controls_[i], *value, source_.layers[0].directs);
        }
    }
    UpdateColors();
}

// Each slider is judged for itself here: one on which the fixtures differ is emptied while the
// others keep their values.
void DirectWell::Refresh() {
    for (size_t i = 0; i < sliders_.size(); ++i) {
        std::optional<float> value = window_.GetValue(controls_[i], source_.layers[0].directs);
        value ? sliders_[i]->SetValue(*value) : sliders_[i]->Clear();
    }
    UpdateColors();
}

// Adds up the emitters' light in linear ACEScg and converts to sRGB only for showing. An empty
// slider counts as 0.
void DirectWell::UpdateColors() {
    Vector3f all, mix;
    float intensity = 1;
    for (size_t i = 0; i < sliders_.size(); ++i) {
        float value = GetPlace(*sliders_[i], 0);
        if (controls_[i] == Control::Intensity) {
            intensity = value;
            continue;
        }
        // Turns the control back into the emitter's index, the reverse of counting from White in
        // the constructor.
        size_t emitter = size_t(controls_[i]) - size_t(Control::White);
        Vector3f color = ClampNegative(XyzToAcesCg(XyyToXyz(source_.emitter.colors[emitter])));
        all += color;
        mix += color * value;
    }
    float largest = std::max({all.x, all.y, all.z});
    // Measured against all emitters at full, so the preview reaches full brightness just when they
    // all do.
    if (largest > 0) mix = mix / largest;
    // The gradient ends in the mix before dimming, whereas the preview includes the intensity. The
    // check for empty is needed because back() has no meaning on an empty list.
    if (!controls_.empty() && controls_.back() == Control::Intensity) {
        sliders_.back()->SetGradient(ToColor(Black), ToColor(XyzToSrgb(AcesCgToXyz(mix))));
    }
    SetPreview(XyzToSrgb(AcesCgToXyz(mix * intensity)));
}

} // namespace UI::Support::ControlPane
