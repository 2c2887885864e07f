/*
 * Builds a curve from scene values to luminances, both as decimal logarithms, out of two splines
 * that meet at grey, and reads it backwards. The constructor first shapes the curve around fixed
 * grey values, then slides it along the scene axis until 0.18 gets the wanted luminance.
 * GetSceneValue serves that step as well as callers, and GetParameters hands the same curve on.
 */
#include "UI/Gx/Live/ToneScale.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace UI::Gx {

namespace {

constexpr float SceneGrey = 0.18f, GreyLuminance = 4.8f, GreySlope = 1.55f;

struct Line {
    float x0, y0, x1, y1;
    /// Constant beyond the ends.
    float Get(float x) const { return std::lerp(y0, y1, std::clamp((x - x0) / (x1 - x0), 0.0f, 1.0f)); }
};

/// The decimal logarithm of grey that many stops brighter.
float FromStops(float stops) {
    return std::log10(SceneGrey) + stops * std::log10(2.0f);
}

/// Where a spline reaches the value, in pieces from its start.
float FindPlace(const float (&points)[6], float value) {
    // A piece runs from the mean of its first two points to the mean of its last two. The points
    // must not fall, or the search could stop too early.
    int piece = 0;
    while (piece < 2 && (points[piece + 1] + points[piece + 2]) / 2 < value) ++piece;
    float a = (points[piece] + points[piece + 2]) / 2 - points[piece + 1];
    float b = points[piece + 1] - points[piece];
    float c = (points[piece] + points[piece + 1]) / 2 - value;
    // Solves a * t * t + b * t + c = 0 in a form that doesn't divide by a, which is 0 for a
    // straight piece. Points 0, 1, 2 and the value 1 give c = -0.5 and t = 0.5.
    return float(piece) + 2 * c / (-std::sqrt(b * b - 4 * a * c) - b);
}

} // namespace

ToneScale::ToneScale(float middleLuminance, float peakLuminance) {
    peak_ = std::log10(peakLuminance);
    // Brighter displays show a wider range: 6.5 stops above grey at 48 cd/m2, about 13 at 1000 and
    // 18 at 10000.
    const float stopsBelow = -15, stopsAbove = Line{std::log10(48.0f), 6.5f, 4, 18}.Get(peak_);
    darkest_ = FromStops(stopsBelow);
    middle_ = FromStops(0);
    brightest_ = FromStops(stopsAbove);

    const float minimum = std::log10(MinimumLuminance), grey = std::log10(GreyLuminance);
    // Half a piece on either side of grey the curve still has grey's slope.
    const float lowStep = GreySlope * (middle_ - darkest_) / 6, highStep = GreySlope * (brightest_ - middle_) / 6;
    const float toe = std::lerp(minimum, grey, 0.18f);
    const float shoulder = std::lerp(grey, peak_, Line{6.5f, 0.89f, 18, 0.9f}.Get(stopsAbove));
    // The doubled end points make the curve start at the minimum and finish at the peak with no
    // slope. The points around grey average to it, so that both splines meet there.
    std::ranges::copy(std::array{minimum, minimum, toe, grey - lowStep, grey + lowStep, grey + lowStep}, low_);
    std::ranges::copy(std::array{grey - highStep, grey + highStep, shoulder, peak_, peak_, peak_}, high_);

    // Needs the finished splines and the ends as they are before the shift. If the middle
    // luminance belongs to 0.36, all three move down by log10(2), and 0.18 takes its place.
    const float shift = std::log10(GetSceneValue(middleLuminance) / SceneGrey);
    for (float* point : {&darkest_, &middle_, &brightest_}) *point -= shift;
}

float ToneScale::GetSceneValue(float luminance) const {
    float value = std::log10(std::max(luminance, 1e-10f));
    if (value <= std::log10(MinimumLuminance)) return std::pow(10.0f, darkest_);
    if (value >= peak_) return std::pow(10.0f, brightest_);
    bool isLow = value <= std::log10(GreyLuminance);
    float from = isLow ? darkest_ : middle_, to = isLow ? middle_ : brightest_;
    // The three pieces of a spline are equally wide on the logarithmic scale, so a place from 0 to
    // 3 counts thirds of the way.
    return std::pow(10.0f, from + (to - from) / 3 * FindPlace(isLow ? low_ : high_, value));
}

ToneScale::Parameters ToneScale::GetParameters() const {
    Parameters parameters = {.log10_minX = darkest_,
                             .log10_minY = std::log10(MinimumLuminance),
                             .minY = MinimumLuminance,
                             .minSlope = 0,
                             .log10_midX = middle_,
                             .log10_maxX = brightest_,
                             .log10_maxY = peak_,
                             .maxY = std::pow(10.0f, peak_),
                             .maxSlope = 0,
                             .coefs = {}};
    for (int i = 0; i < 6; ++i) parameters.coefs[i] = {low_[i], high_[i], 0, 0};
    return parameters;
}

} // namespace UI::Gx
