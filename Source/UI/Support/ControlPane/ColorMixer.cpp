/*
 * Translates between a colour as hue, saturation and intensity and the control values of a light
 * source, in one of several systems. GetSettings works out the values through FindSettings, which
 * treats the colour at full intensity and puts the intensity into a dimmer if there is one, or
 * else into the channels. Read first checks whether the controls still hold the last settings, and
 * only otherwise computes the colour back from them. Both share lastColor_ and lastSettings_,
 * which hold just the latest colour, whichever fixture it was for.
 */
#include "UI/Support/ControlPane/ColorMixer.h"

#include "Core/Types/ColourScience.h"

namespace UI::Support::ControlPane {

using namespace Core::Types::ColourScience;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;
using Emitter = FixtureFeatures::Emitter;

namespace {

constexpr float ReferenceTemperature = 6500; // kelvins
// With half at most, white / (1 - white) doesn't exceed 1, so the white channel stays in range
// after scaling.
constexpr float MostWhite = 0.5f;            // of a colour goes to the white emitter, before all is scaled up
// Keeps the division from failing where an emitter's lowest and highest chromaticity coincide.
constexpr float NarrowestRange = 0.001f;     // of chromaticities
constexpr float ChannelStep = 1 / 255.0f;

float GetLargest(const Vector3f& color) {
    return std::max({color.x, color.y, color.z});
}

// The sum of black is zero and can't be divided by, so black gives an empty colour.
XyyColor GetChromaticity(const Vector3f& xyz) {
    float sum = xyz.x + xyz.y + xyz.z;
    return sum > 0 ? XyyColor{xyz.x / sum, xyz.y / sum, xyz.y} : XyyColor{};
}

} // namespace

// Hsi and Xyy carry the intensity in a control of their own, Lightness or Luminance. For them both
// flags stay false, so that it isn't applied a second time.
ColorMixer::ColorMixer(const FixtureFeatures::LightSource& source, uint8_t layer, System system)
    : source_(source)
    , system_(system) {
    const FixtureFeatures::Layer& features = source.layers[layer];
    if (system == System::Subtractive) {
        hasLevel_ = features.cmyHasLevel;
        hasIntensity_ = features.cmyHasIntensity;
    } else if (system != System::Hsi && system != System::Xyy) {
        hasLevel_ = features.emitterHasLevel;
        hasIntensity_ = features.emitterHasIntensity;
    }
}

Vector3f ColorMixer::ToRgb(const Hsi& color) {
    auto [red, green, blue] = Core::Types::Colour::HsvToRgb(color.hue * 360, color.saturation, color.intensity);
    return {red, green, blue};
}

// Hue is found by the largest channel and the difference of the other two. For (1, 0, 0.5) that is
// -0.5 sixths, which wraps to 5.5 and gives a hue of about 0.917.
Hsi ColorMixer::FromRgb(const Vector3f& rgb, const Hsi& before) {
    float largest = GetLargest(rgb), smallest = std::min({rgb.x, rgb.y, rgb.z}), range = largest - smallest;
    // Black has neither hue nor saturation and grey has no hue, so these come from before. The two
    // returns also keep the divisions below from meeting zero.
    if (!(largest > 0)) return {before.hue, before.saturation, 0};
    if (range <= 0) return {before.hue, 0, largest};
    float sixth = largest == rgb.x   ? (rgb.y - rgb.z) / range
                  : largest == rgb.y ? (rgb.z - rgb.x) / range + 2
                                     : (rgb.x - rgb.y) / range + 4;
    return {(sixth < 0 ? sixth + 6 : sixth) / 6, range / largest, largest};
}

/// Whose luminance is that of the colour that was asked for.
XyyColor ColorMixer::GetReachable(const Vector3f& rgb) const {
    XyyColor color = GetChromaticity(AcesCgToXyz(rgb));
    bool isReachable = source_.colorimetry->Contains(color.x, color.y);
    return isReachable ? color : source_.colorimetry->ClampToGamut(color, ReferenceTemperature);
}

// --- setting ---

void ColorMixer::AddEmitters(std::vector<Setting>& settings, const Vector3f& rgb, float factor) const {
    // The weights lie without gaps, one for each emitter present, while the controls are counted
    // from White with gaps. If bits 0 and 2 are set, the second weight belongs to the control two
    // after White. Hence the pointer moves on only for emitters that are present.
    float weights[Emitter::MaxColors] = {};
    source_.colorimetry->SolveWeights(GetReachable(rgb), source_.emitter.present, weights);
    const float* weight = weights;
    for (int32_t i = 0; i < Emitter::MaxColors; ++i) {
        if (!(source_.emitter.present >> i & 1)) continue;
        settings.push_back({Control(int32_t(Control::White) + i), factor * *weight++});
    }
}

// Computes anew only for another colour than last time. The check for empty settings is for a
// first colour that equals the default of lastColor_. The reference returned is good until a call
// with a different colour replaces the settings.
const std::vector<ColorMixer::Setting>& ColorMixer::GetSettings(const Hsi& color) {
    if (lastSettings_.empty() || color != lastColor_) lastSettings_ = FindSettings(color);
    lastColor_ = color;
    return lastSettings_;
}

std::vector<ColorMixer::Setting> ColorMixer::FindSettings(const Hsi& color) const {
    std::vector<Setting> settings;
    // What dims the cells leaves the colours at full.
    float factor = hasLevel_ || hasIntensity_ ? 1 : color.intensity;
    // At full intensity the largest channel is 1. The intensity comes in once, through factor or
    // through a dimmer at the end.
    Vector3f rgb = ToRgb({color.hue, color.saturation, 1});
    switch (system_) {
    case System::Emitters:
        AddEmitters(settings, rgb, factor);
        break;
    case System::Rgbw: {
        // Moves the common part of the channels to white and scales up so that the largest channel
        // is 1 again. (1, 0.6, 0.2) has 0.2 of white and becomes (1, 0.5, 0) with white at 0.25.
        // Read undoes exactly this.
        float white = std::min({rgb.x, rgb.y, rgb.z, MostWhite});
        rgb = (rgb - Vector3f{white, white, white}) / (1 - white);
        settings.push_back({Control::White, factor * white / (1 - white)});
        [[fallthrough]];
    }
    case System::Rgb:
        settings.insert(
            settings.end(),
            {{Control::Red, factor * rgb.x}, {Control::Green, factor * rgb.y}, {Control::Blue, factor * rgb.z}});
        break;
    case System::Subtractive:
        // These controls take red, green and blue as they are, not what is to be filtered out.
        settings = {{Control::ControlRed, factor * rgb.x},
                    {Control::ControlGreen, factor * rgb.y},
                    {Control::ControlBlue, factor * rgb.z}};
        break;
    case System::Hsi:
        settings = {
            {Control::Hue, color.hue}, {Control::Saturation, color.saturation}, {Control::Lightness, color.intensity}};
        break;
    case System::Xyy: {
        XyyColor reachable = GetReachable(rgb);
        const Emitter& emitter = source_.emitter;
        // Gives the place of a chromaticity between the emitter's ends: 0.4 between 0.15 and 0.65
        // is 0.5. What lies outside stops at the nearer end.
        auto place = [](float value, float from, float to) {
            return std::clamp((value - from) / std::max(to - from, NarrowestRange), 0.0f, 1.0f);
        };
        settings = {{Control::ChromaticityX, place(reachable.x, emitter.minX, emitter.maxX)},
                    {Control::ChromaticityY, place(reachable.y, emitter.minY, emitter.maxY)},
                    {Control::Luminance, reachable.Y * color.intensity}};
        break;
    }
    }
    if (hasLevel_) settings.push_back({Control::CellLevel, color.intensity});
    // With both dimmers the level does the dimming and the intensity stays full. If both took 0.5,
    // only 0.25 would be left.
    if (hasIntensity_) settings.push_back({Control::Intensity, hasLevel_ ? 1 : color.intensity});
    return settings;
}

// --- reading ---

/// The light that all emitters give together, with its largest channel at 1 or below.
Vector3f ColorMixer::ReadEmitters(const std::function<float(Control)>& getValue, float& highestLevel) const {
    Vector3f all, mix;
    for (int32_t i = 0; i < Emitter::MaxColors; ++i) {
        if (!(source_.emitter.present >> i & 1)) continue;
        float level = getValue(Control(int32_t(Control::White) + i));
        Vector3f color = XyzToAcesCg(XyyToXyz(source_.emitter.colors[i]));
        all += color;
        mix += color * level;
        // Only ever raises the caller's value, which therefore has to start at 0.
        highestLevel = std::max(highestLevel, level);
    }
    mix = ClampNegative(mix);
    float largest = GetLargest(all);
    // Divides by what all emitters give at full, not by the mix itself, so that a dimmed mix stays
    // dimmer.
    return largest > 0 ? mix / largest : mix;
}

Hsi ColorMixer::ReadXyy(const std::function<float(Control)>& getValue, const Hsi& before) const {
    const Emitter& emitter = source_.emitter;
    // The luminance of 1 is a stopgap to get hue and saturation. The intensity that follows from
    // it is replaced below.
    XyyColor color = {emitter.minX + getValue(Control::ChromaticityX) * (emitter.maxX - emitter.minX),
                      emitter.minY + getValue(Control::ChromaticityY) * (emitter.maxY - emitter.minY), 1};
    float luminance = getValue(Control::Luminance);
    Vector3f rgb = ClampNegative(XyzToAcesCg(XyyToXyz(color)));
    Hsi result = FromRgb(rgb, before);
    // The luminance control holds the intensity times the luminance of the full colour, so
    // dividing by the latter gives the intensity back: 0.2 of a possible 0.4 is 0.5.
    float fullLuminance = GetReachable(ToRgb({result.hue, result.saturation, 1})).Y;
    result.intensity = fullLuminance > 0 ? std::clamp(luminance / fullLuminance, 0.0f, 1.0f) : 0;
    return result;
}

// The comparison with the last settings has to come first: clamping to the gamut and rounding lose
// details that no calculation brings back.
Hsi ColorMixer::Read(const std::function<float(Control)>& getValue, const Hsi& before) const {
    auto isAsSet = [&](const Setting& setting) {
        return std::abs(getValue(setting.control) - setting.value) <= ChannelStep;
    };
    if (!lastSettings_.empty() && std::ranges::all_of(lastSettings_, isAsSet)) return lastColor_;
    if (system_ == System::Hsi) {
        return {getValue(Control::Hue), getValue(Control::Saturation), getValue(Control::Lightness)};
    }
    if (system_ == System::Xyy) return ReadXyy(getValue, before);

    Hsi color;
    if (system_ == System::Emitters) {
        float highestLevel = 0;
        color = FromRgb(ReadEmitters(getValue, highestLevel), before);
        // The emitters alone give less than full light in most colours.
        color.intensity = hasLevel_ || hasIntensity_ ? 1 : highestLevel;
    } else if (system_ == System::Subtractive) {
        color = FromRgb(
            {getValue(Control::ControlRed), getValue(Control::ControlGreen), getValue(Control::ControlBlue)}, before);
    } else {
        Vector3f rgb = {getValue(Control::Red), getValue(Control::Green), getValue(Control::Blue)};
        float white = system_ == System::Rgbw ? getValue(Control::White) : 0;
        float largest = std::max(GetLargest(rgb), white);
        if (largest > 0) {
            // Reverses the share of white: (1, 0.5, 0) with white at 0.25 becomes (1.25, 0.75,
            // 0.25) / 1.25, which is (1, 0.6, 0.2). Dividing by the largest first and multiplying
            // by it at the end keeps a dimmed colour dimmed. Without white nothing changes.
            white /= largest;
            rgb = (rgb / largest + Vector3f{white, white, white}) / (1 + white) * largest;
        }
        color = FromRgb(rgb, before);
    }
    // Systems with their own intensity have returned by now. For the others the dimmers multiply,
    // as they do in the light.
    if (hasLevel_) color.intensity *= getValue(Control::CellLevel);
    if (hasIntensity_) color.intensity *= getValue(Control::Intensity);
    return color;
}

} // namespace UI::Support::ControlPane
