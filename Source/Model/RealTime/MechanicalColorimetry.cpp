/*
 * Computes the colour that a layer shows from the emitters of its device and the levels it was
 * told. The constructor collects the emitters that are present, then walks round the hull of their
 * chromaticities, then works out what each adds at full. GetColor picks the path by the layer's
 * colour mode: either emitters are added up directly, or a wanted chromaticity is moved into the
 * gamut and SolveWeights finds how bright it can get. Mixes are computed at full intensity and
 * kept in the layer, so that fading a lamp-free layer costs just a multiplication.
 */
#include "Model/RealTime/MechanicalColorimetry.h"

#include "Core/Constants.h"
#include "Core/Types/ColourScience.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

using namespace Core::Types::ColourScience;
using Core::Types::Pi;

namespace {

using Type = MechanicalCommand::Type;
using XyyColor = Core::Types::XyyColor;

constexpr uint16_t ThreeColors =
    MechanicalParameters::Emitter::Red | MechanicalParameters::Emitter::Green | MechanicalParameters::Emitter::Blue;

float GetLargest(const Vector3f& color) {
    return std::max({color.x, color.y, color.z});
}

// Leaves only the ratio of the channels, so that colours of different brightness can be compared.
// Black stays black instead of dividing by zero.
Vector3f DivideByLargest(const Vector3f& color) {
    float largest = GetLargest(color);
    return largest > 0 ? color / largest : color;
}

Vector3f GetClamped(const XyyColor& color) {
    return ClampNegative(XyzToAcesCg(XyyToXyz(color)));
}

Vector3f GetSaturated(const XyyColor& color) {
    return ApplyRrtSaturation(GetClamped(color));
}

// Brightness is dropped and Y set to 1; callers put in their own. Equal parts of X, Y and Z give a
// third each, and black gives the default colour.
XyyColor GetChromaticity(const Vector3f& xyz) {
    float sum = xyz.x + xyz.y + xyz.z;
    return sum > 0 ? XyyColor{xyz.x / sum, xyz.y / sum, 1} : XyyColor{};
}

/// Relative brightness of a chromaticity whose largest channel is full.
float GetRelativeLuminance(const XyyColor& color) {
    Vector3f rgb = ChromaticityToAp0({color.x, color.y});
    return 0.27222872f * rgb.x + 0.67408174f * rgb.y + 0.053689517f * rgb.z;
}

// Positive when the point lies to the left of the line from one to the other, zero on it, negative
// to the right. From (0, 0) to (1, 0), the point (0, 1) gives 1.
float GetCross(const XyyColor& from, const XyyColor& to, const XyyColor& point) {
    return (point.y - from.y) * (to.x - from.x) - (point.x - from.x) * (to.y - from.y);
}

} // namespace

MechanicalColorimetry::MechanicalColorimetry(const Emitter& emitter)
    : emitter_(emitter) {
    controlToXyz_ = RgbToXyzMatrix(emitter.controlRed, emitter.controlGreen, emitter.controlBlue,
                                   XyyToXyz(TemperatureToChromaticity(emitter.controlTemperature)))
                        .toXyz;
    for (int i = 0; i < Emitter::MaxColors; ++i) {
        uint16_t bit = uint16_t(1 << i);
        if (!(emitter.present & bit)) continue;
        const XyyColor& color = emitter.colors[i];
        // Packed without gaps: an index into sources_ or into weights isn't the number of the
        // emitter, which only the bit tells.
        sources_[sourceCount_++] = {bit, color, ClampNegative(XyzToAces(XyyToXyz(color)))};
    }
    GetColourTemperature(XyyToXyz(emitter.colors[0]), whiteTemperature_);
    FindGamut();
    MixEmitters();
}

void MechanicalColorimetry::FindGamut() {
    // Two chips of one colour would end the walk round the hull.
    XyyColor points[Emitter::MaxColors];
    int32_t count = 0;
    for (int32_t i = 0; i < sourceCount_; ++i) {
        const XyyColor& color = sources_[i].color;
        bool known = std::any_of(points, points + count,
                                 [&](const XyyColor& other) { return other.x == color.x && other.y == color.y; });
        if (!known) points[count++] = color;
    }
    if (count == 0) return;
    // The leftmost point, and the upper one of two, is sure to be a corner of the hull.
    int32_t start = 0;
    for (int32_t i = 1; i < count; ++i)
        if (points[i].x < points[start].x || (points[i].x == points[start].x && points[i].y > points[start].y))
            start = i;

    int32_t current = start;
    do {
        gamut_[gamutCount_++] = points[current];
        int32_t next = -1;
        // The next corner is the point that has all others to the left of the way there, so the
        // corners come out counterclockwise. Contains and ClampToGamut depend on that order.
        for (int32_t j = 0; j < count && next < 0; ++j) {
            bool outermost = j != current;
            for (int32_t k = 0; k < count && outermost; ++k) {
                if (k == current || k == j) continue;
                const XyyColor &c = points[current], &to = points[j], &other = points[k];
                float cross = GetCross(c, to, other);
                bool beyond = (other.x - to.x) * (to.x - c.x) + (other.y - to.y) * (to.y - c.y) > 0;
                outermost = cross > 0 || (cross == 0 && beyond);
            }
            if (outermost) next = j;
        }
        current = next;
    } while (current >= 0 && current != start && gamutCount_ < count);
}

// Inside means to the left of each edge, and the edge itself still counts. Without any emitters
// there are no edges and every colour passes, so ClampToGamut then changes nothing.
bool MechanicalColorimetry::Contains(float x, float y) const {
    for (int32_t i = 0; i < gamutCount_; ++i)
        if (GetCross(gamut_[i], gamut_[(i + 1) % gamutCount_], {x, y, 1}) < 0) return false;
    return true;
}

XyyColor MechanicalColorimetry::ClampToGamut(const XyyColor& color, float kelvins) const {
    if (Contains(color.x, color.y)) return color;
    XyyColor white = TemperatureToChromaticity(kelvins);
    float dx = color.x - white.x, dy = color.y - white.y;
    float angle = std::atan2(dy, dx);
    auto turnTo = [&](const XyyColor& vertex) {
        // The remainder brings the turn into -Pi to Pi. A colour at 3.0 and a corner at -3.0
        // differ by 6.0, which becomes about -0.28: the corner is just a little further
        // counterclockwise.
        return std::remainder(angle - std::atan2(vertex.y - white.y, vertex.x - white.x), 2 * Pi);
    };
    for (int32_t i = 0; i < gamutCount_; ++i) {
        const XyyColor &from = gamut_[i], &to = gamut_[(i + 1) % gamutCount_];
        // The ray from the white crosses the edge that begins clockwise and ends counterclockwise
        // of it. For an edge behind the white the signs are the other way round.
        if (!(turnTo(from) > 0 && turnTo(to) < 0)) continue;
        float ex = to.x - from.x, ey = to.y - from.y;
        float denominator = ex * dy - ey * dx;
        if (denominator == 0) return color;
        // Where on the edge the ray crosses, from 0 to 1. With white (0.3, 0.3), colour (0.7, 0.3)
        // and an edge from (0.6, 0.2) to (0.6, 0.4), this is -0.04 / -0.08 = 0.5, so the result is
        // (0.6, 0.3).
        float s = ((white.x - from.x) * dy - (white.y - from.y) * dx) / denominator;
        XyyColor edge{from.x + s * ex, from.y + s * ey, color.Y};
        // Y follows the relative luminance of the new chromaticity: if that falls from 0.5 to 0.4,
        // a Y of 1 becomes 0.8.
        if (float luminance = GetRelativeLuminance(color); luminance != 0)
            edge.Y = color.Y * GetRelativeLuminance(edge) / luminance;
        return edge;
    }
    return color;
}

bool MechanicalColorimetry::SolveWeights(const XyyColor& color, uint16_t mask,
                                         float (&weights)[Emitter::MaxColors]) const {
    const int32_t n = sourceCount_;
    std::ranges::fill(weights, 0.0f);
    // Emitters outside the mask start at 0 and are skipped below, so they stay dark.
    for (int32_t i = 0; i < n; ++i) weights[i] = sources_[i].bit & mask ? 1 : 0;
    const Vector3f target = DivideByLargest(ClampNegative(XyzToAces(XyyToXyz(color))));
    Vector3f sum;
    for (int32_t i = 0; i < n; ++i) sum += sources_[i].ap0 * weights[i];
    // Both sides are divided by their largest channel, so only a wrong tint counts as an error,
    // not a lack of brightness.
    auto getError = [&](const Vector3f& mix) {
        Vector3f difference = target - DivideByLargest(mix);
        return Dot(difference, difference);
    };
    float error = getError(sum);

    // From everything at full, always dim the emitter that helps most, in ever finer steps.
    const struct {
        float factor;
        int32_t steps;
    } passes[] = {{0.8f, n}, {0.85f, 2 * n}, {0.9f, 10 * n}, {0.93f, 10 * n}, {0.95f, 15 * n}};
    // A pass ends early when no single step of its size helps any more. The next one starts from
    // there with smaller steps, so only the outcome of the last pass is returned. With 4 emitters
    // there are at most 38 * 4 = 152 steps.
    bool solved = false;
    for (const auto& [factor, steps] : passes) {
        solved = false;
        for (int32_t step = 0; step < steps && !solved; ++step) {
            int32_t best = -1;
            for (int32_t i = 0; i < n; ++i) {
                if (!(sources_[i].bit & mask) || !(weights[i] > 0.001f)) continue;
                float trial = getError(sum - sources_[i].ap0 * (weights[i] * (1 - factor)));
                // The error carries over from step to step, so each dimming has to beat the best
                // mix so far.
                if (trial < error) {
                    error = trial;
                    best = i;
                }
            }
            solved = best < 0;
            if (solved) break;
            weights[best] *= factor;
            // Added up afresh from the weights, so rounding errors don't pile up over the steps.
            sum = {};
            for (int32_t i = 0; i < n; ++i) sum += sources_[i].ap0 * weights[i];
        }
    }
    // Dimming may have touched every emitter. Raising the strongest back to full keeps the tint
    // and gives the most light: 0.8 and 0.4 become 1 and 0.5.
    float largest = *std::max_element(weights, std::end(weights));
    if (largest > 0)
        for (int32_t i = 0; i < n; ++i) weights[i] /= largest;
    return solved;
}

// Uses the weights even if the search ran out of steps. Emitters with Y 100 and 300 at weights 1
// and 0.5 give 250 / 400 = 0.625.
float MechanicalColorimetry::GetMaxLuminance(const XyyColor& color, uint16_t mask) const {
    float weights[Emitter::MaxColors] = {};
    SolveWeights(color, mask, weights);
    float mixed = 0, full = 0;
    for (int32_t i = 0; i < sourceCount_; ++i) {
        if (!(sources_[i].bit & mask)) continue;
        mixed += sources_[i].color.Y * weights[i];
        full += sources_[i].color.Y;
    }
    return full > 0 ? mixed / full : 0;
}

void MechanicalColorimetry::MixEmitters() {
    Vector3f colors, saturated;
    // White, at index 0, is left out here: it gets no saturation step and doesn't count for the
    // balance. Absent emitters keep a zero mix, so adding them does no harm.
    for (int i = 1; i < Emitter::MaxColors; ++i) {
        if (!(emitter_.present & (1 << i))) continue;
        mix_[i] = GetSaturated(emitter_.colors[i]);
        colors += GetClamped(emitter_.colors[i]);
        saturated += mix_[i];
    }
    Vector3f full = saturated;
    if (emitter_.present & Emitter::White) full += mix_[0] = XyzToAcesCg(XyyToXyz(emitter_.colors[0]));
    // GetEmitterMix and GetLampColor divide by this to bring the emitters' own luminances to a
    // common scale.
    largest_ = GetLargest(full);

    threeColors_ = (emitter_.present & ~Emitter::White) == ThreeColors;
    float kelvins = 0;
    // Up to 500 K off still counts as balanced: with a control white of 6500, colours that add up
    // to 6900 pass and 7100 don't.
    balanced_ = threeColors_ && GetColourTemperature(AcesCgToXyz(colors), kelvins) &&
                std::abs(kelvins - emitter_.controlTemperature) <= 500;
    if (!balanced_) return;
    Vector3f from = AcesCgToXyz(saturated);
    // The wanted white gets the luminance of the present sum, so that the adaptation shifts the
    // tint of the three colours and not their brightness.
    Vector3f to = XyyToXyz(TemperatureToChromaticity(emitter_.controlTemperature)) * from.y;
    Matrix3f adaptation = ChromaticAdaptationMatrix(from, to);
    for (int i = 1; i < 4; ++i) mix_[i] = XyzToAcesCg(TransformByMatrix(AcesCgToXyz(mix_[i]), adaptation));
}

Vector3f MechanicalColorimetry::GetLampColor(float drive) const {
    // A dimmed filament turns red, and gives less than its share.
    double e = drive;
    // The share of the lamp's own colour; the rest is the dimmed one. It is about 0.83 at half
    // drive and 1 at full. The added 1 keeps the divisor from zero at no drive.
    double own = std::clamp(1.159 - 1.93 / std::pow(std::pow(e / 0.09, 33.5) + 1, 0.031), 0.0, 1.0);
    // Half drive gives about 0.39 and full drive 1.01, cut to 1. Near 0.1 the curve dips below
    // zero, hence the lower bound.
    double brightness = std::clamp(3.19 * e * e - 0.37 * e - 1.81 * e * e * e, 0.0, 1.0);
    Vector3f color = (mix_[0] * float(own) + Core::Constants::DimmedLampColour * float(1 - own)) * float(brightness);
    return largest_ > 0 ? color / largest_ : color;
}

Vector3f MechanicalColorimetry::GetControlMix(Vector3f levels, float whitePoint) const {
    float largest = GetLargest(levels);
    if (!(largest > 0)) return {};
    Matrix3f toXyz = controlToXyz_;
    if (whitePoint != 0)
        toXyz = RgbToXyzMatrix(emitter_.controlRed, emitter_.controlGreen, emitter_.controlBlue,
                               XyyToXyz(TemperatureToChromaticity(whitePoint)))
                    .toXyz;
    // The chromaticity forgets how high the levels are, so the largest one is multiplied in at the
    // end: (0.5, 0.5, 0) is (1, 1, 0) at half.
    XyyColor color = GetChromaticity(TransformByMatrix(levels, toXyz));
    // GetMaxLuminance gives a share of the three together. Times their sum it is a luminance
    // again, on the scale of mix_, which GetEmitterMix needs to add white and divide by largest_.
    color.Y =
        GetMaxLuminance(color, ThreeColors) * (emitter_.colors[1].Y + emitter_.colors[2].Y + emitter_.colors[3].Y);
    return GetSaturated(color) * largest;
}

Vector3f MechanicalColorimetry::GetEmitterMix(const Layer& layer, bool inverted) const {
    float levels[Emitter::MaxColors] = {};
    for (int i = 1; emitter_.present >> i; ++i) {
        // Relies on the command types from Red onwards having the same order as the emitters from
        // index 1.
        float level = layer.GetColor(Type(int32_t(Type::Red) + i - 1));
        // Only the colours are inverted; white is added below as it was told.
        levels[i] = inverted ? 1 - level : level;
    }
    Vector3f color;
    float whitePoint = layer.GetColor(Type::WhitePoint);
    // Three colours that don't add up to the console's white, or a white point asked for, go
    // through the control space. Otherwise each emitter simply adds its share.
    if (threeColors_ && (!balanced_ || whitePoint != 0)) {
        color = GetControlMix({levels[1], levels[2], levels[3]}, whitePoint);
    } else {
        for (int i = 1; emitter_.present >> i; ++i) color += mix_[i] * levels[i];
    }
    color += mix_[0] * layer.GetColor(Type::White);
    return largest_ > 0 ? color / largest_ : color;
}

Vector3f MechanicalColorimetry::GetTemperatureColor(float kelvins) const {
    // A temperature of 0 means none was told, and that of the white emitter is taken.
    XyyColor color = TemperatureToChromaticity(kelvins != 0 ? kelvins : whiteTemperature_);
    // Fewer than three corners enclose no area to mix in, so the brightness isn't solved for then.
    if (gamutCount_ > 2) color.Y = GetMaxLuminance(color, AllEmitters);
    return GetSaturated(color);
}

Vector3f MechanicalColorimetry::GetControlColor(Vector3f levels, float whitePoint) const {
    float largest = GetLargest(levels);
    if (!(largest > 0)) return {};
    Vector3f xyz = TransformByMatrix(levels, controlToXyz_);
    float kelvins = emitter_.controlTemperature;
    if (whitePoint != 0) {
        // All levels at full are the white of the control space, from which the colour is adapted
        // to the white point. Clamping uses the same temperature, so it moves colours towards that
        // white.
        Vector3f white = TransformByMatrix({1, 1, 1}, controlToXyz_);
        xyz = TransformByMatrix(xyz, ChromaticAdaptationMatrix(white, XyyToXyz(TemperatureToChromaticity(whitePoint))));
        kelvins = whitePoint;
    }
    XyyColor color = GetChromaticity(xyz);
    // Clamped first, since the brightness is only meaningful for a chromaticity that the emitters
    // can reach. Y stays a share from 0 to 1 here, so there is no division by largest_.
    color = ClampToGamut(color, kelvins);
    color.Y = GetMaxLuminance(color, AllEmitters);
    return GetSaturated(color) * largest;
}

Vector3f MechanicalColorimetry::GetChromaticityColor(float x, float y, float luminance) const {
    if (!(luminance > 0)) return {};
    // x and y are positions within the device's range: 0.5 between 0.1 and 0.7 is 0.4.
    XyyColor color{emitter_.minX + (emitter_.maxX - emitter_.minX) * x,
                   emitter_.minY + (emitter_.maxY - emitter_.minY) * y, 1};
    color = ClampToGamut(color, 6500);
    if (gamutCount_ > 2) color.Y = GetMaxLuminance(color, AllEmitters);
    color.Y *= luminance;
    return GetSaturated(color);
}

Vector3f MechanicalColorimetry::GetMix(const Layer& layer, bool inverted) const {
    auto get = [&](Type type) { return layer.GetColor(type); };
    // Inversion reaches only the control levels and, in GetEmitterMix, the colour emitters.
    // Temperature, hue and chromaticity have no use for it.
    auto getControl = [&](Type type) { return inverted ? 1 - get(type) : get(type); };
    switch (layer.colorMode) {
    case ColorMode::Emitters:
        return GetEmitterMix(layer, inverted);
    case ColorMode::Temperature:
    case ColorMode::Temperature2:
        return GetTemperatureColor(get(Type::ColorTemperature));
    case ColorMode::Rgb:
    case ColorMode::Rgb2:
        return GetControlColor(
            {getControl(Type::ControlRed), getControl(Type::ControlGreen), getControl(Type::ControlBlue)},
            get(Type::WhitePoint));
    case ColorMode::Hsl:
    case ColorMode::Hsl2: {
        auto [red, green, blue] =
            Core::Types::Colour::HslToRgb(get(Type::Hue) * 360, get(Type::Saturation), get(Type::Lightness) * 0.5f);
        return GetControlColor({red, green, blue}, get(Type::WhitePoint));
    }
    case ColorMode::Chromaticity:
        return GetChromaticityColor(get(Type::ChromaticityX), get(Type::ChromaticityY), get(Type::Luminance));
    default:
        return {};
    }
}

Core::Types::AcesCgColor MechanicalColorimetry::GetColor(const Layer& layer, bool inverted) const {
    const float intensity = layer.masterIntensity.current * layer.intensity.current;
    Vector3f color;
    // A lamp changes its tint as it dims, so intensity must go into the drive and can't be
    // multiplied in afterwards. Such a layer therefore doesn't use the kept mix.
    if (layer.colorMode == ColorMode::Emitters && emitter_.lampLike && emitter_.present == Emitter::White) {
        color = GetLampColor(layer.GetColor(Type::White) * intensity);
    } else {
        // Only the inversion is compared, so whoever changes a colour or the mode of the layer
        // must clear its mix. This writes to the layer though it is const: two threads must not
        // ask for the same one at once, and Mechanical::GetState holds its lock meanwhile.
        if (!layer.mix || layer.mix->inverted != inverted) layer.mix = {GetMix(layer, inverted), inverted};
        color = layer.mix->color * intensity;
    }
    return {color.x, color.y, color.z};
}

} // namespace Model::RealTime
