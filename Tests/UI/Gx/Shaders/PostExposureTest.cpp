#include "UI/Gx/Live/ToneScale.h"
#include "UI/Gx/Shaders/ShaderRunner.h"

#include <cmath>

namespace UI::Gx {

using Core::Types::Ref;

namespace {

struct PostExposureParameters {
    float exposureCompensation = 0;
    uint32_t autoExposure = 0;
    int32_t colorSpace = 0;
    float hueClamp = 0;
    Core::Types::Composite::Matrix4f whiteBalanceTransform;
    ToneScale::Parameters toneScale = ToneScale(4.8f, 100).GetParameters();
};
static_assert(sizeof(PostExposureParameters) == 224);

/// The tone scale of the Academy's output transforms between 0.0001 and 100 cd/m2, in double precision.
struct Reference {
    // Decimal logarithms: scene values of the darkest, middle and brightest point, and what they are shown as.
    double minX = std::log10(0.18 * std::exp2(-15)), midX = std::log10(0.18), maxX;
    double minY = -4, midY = std::log10(4.8), maxY = 2;
    double low[6], high[6];

    Reference() {
        double stops = 6.5 + 11.5 * (2 - std::log10(48)) / (4 - std::log10(48));
        maxX = std::log10(0.18 * std::exp2(stops));
        double lowStep = (midX - minX) / 3, highStep = (maxX - midX) / 3;
        double bendLow = minY + 0.18 * (midY - minY);
        double bendHigh = midY + (0.89 + 0.01 * (stops - 6.5) / 11.5) * (maxY - midY);
        double below = midY - 1.55 * lowStep / 2, above = midY + 1.55 * lowStep / 2;
        std::ranges::copy(std::array{minY, minY, bendLow, below, above, above}, low);
        below = midY - 1.55 * highStep / 2, above = midY + 1.55 * highStep / 2;
        std::ranges::copy(std::array{below, above, bendHigh, maxY, maxY, maxY}, high);
    }

    /// Of a scene value, in cd/m2: the quadratic B-spline by its blending functions.
    double GetLuminance(double scene) const {
        double x = std::log10(scene);
        if (x <= minX) return std::pow(10, minY);
        if (x >= maxX) return std::pow(10, maxY);
        const double* points = x < midX ? low : high;
        double from = x < midX ? minX : midX, to = x < midX ? midX : maxX;
        double place = (x - from) / (to - from) * 3;
        int piece = int(place);
        double t = place - piece;
        double y = points[piece] * (1 - t) * (1 - t) / 2 + points[piece + 1] * (0.5 + t - t * t) +
                   points[piece + 2] * t * t / 2;
        return std::pow(10, y);
    }
    double FindScene(double luminance) const {
        double low = 0.01, high = 10;
        while (high / low > 1.000001) {
            double middle = std::sqrt(low * high);
            (GetLuminance(middle) < luminance ? low : high) = middle;
        }
        return low;
    }
};

using PostExposure = ShaderRunner;

} // namespace

TEST_F(PostExposure, ShowsAGreyRampByTheToneScale) {
    // From far below black to far above white, evenly to the eye.
    constexpr uint32_t Count = 256;
    Pixels ramp;
    for (uint32_t i = 0; i < Count; ++i) {
        float value = 0.01f * std::exp2(24.0f * float(i) / Count);
        ramp.push_back({value, value, value, 1});
    }
    Ref<Texture> adapted = MakeTexture(1, 1, {{0.05f, 0, 0, 0}});
    for (bool automatic : {false, true}) {
        // Scene grey is shown with this luminance; the scale itself has 4.8.
        const float middle = automatic ? 4.8f : 7.5f;
        PostExposureParameters parameters;
        parameters.toneScale = ToneScale(middle, 100).GetParameters();
        parameters.autoExposure = automatic;
        parameters.exposureCompensation = 0.5f;
        Pixels shown = Run("PostExposureFS", {MakeTexture(Count, 1, ramp), adapted}, parameters, Count, 1);
        double gain = 0.00018 * std::sqrt(2) * (automatic ? 20 : 30);
        double shift = Reference().FindScene(middle) / 0.18;
        for (uint32_t i = 0; i < Count; ++i) {
            double scene = std::max(std::min(double(ramp[i].x), 60000.0) * gain, std::exp2(-14));
            double linear = (Reference().GetLuminance(scene * shift) - 0.0001) / (100 - 0.0001);
            // The matrix to the screen's primaries brings this much of a tint into ACEScg's white.
            const double tint[] = {1.046946, 0.994643, 0.915396};
            const float channels[] = {shown[i].x, shown[i].y, shown[i].z};
            for (int c = 0; c < 3; ++c) {
                EXPECT_NEAR(channels[c], std::pow(std::clamp(linear * tint[c], 0.0, 1.0), 1 / 2.2), 1.0 / 255)
                    << ramp[i].x << ", channel " << c;
            }
        }
    }
}

TEST_F(PostExposure, ShowsSaturatedColors) {
    // Computed apart from the program, with matrices derived from the primaries' chromaticities. The fourth is the
    // luma.
    struct {
        Vector4f scene, shown;
    } cases[] = {
        {{400, 60, 30, 1}, {0.9591f, 0.3907f, 0.2006f, 0.6208f}},
        {{30, 150, 20, 1}, {0, 0.5928f, 0.2624f, 0.4721f}},
        {{20, 40, 500, 1}, {0, 0.3346f, 0.8439f, 0.3974f}},
    };
    PostExposureParameters parameters;
    parameters.hueClamp = 0.5f;
    parameters.whiteBalanceTransform.m[1] = 0.1f;
    parameters.whiteBalanceTransform.m[6] = 0.2f;
    parameters.whiteBalanceTransform.m[10] = 0.8f;
    for (const auto& [scene, expected] : cases) {
        Vector4f shown = Run("PostExposureFS", {MakeTexture(1, 1, {scene})}, parameters, 1, 1)[0];
        EXPECT_NEAR(shown.x, expected.x, 0.002) << scene.x;
        EXPECT_NEAR(shown.y, expected.y, 0.002) << scene.x;
        EXPECT_NEAR(shown.z, expected.z, 0.002) << scene.x;
        EXPECT_NEAR(shown.w, expected.w, 0.002) << scene.x;
    }
}

} // namespace UI::Gx
