/*
 * Converts colours between XYZ, sRGB, the ACES spaces, Lab and chromaticities, estimates colour
 * temperatures, and builds matrices for other RGB spaces and white points. Conversions between
 * linear spaces multiply a row vector by a constant matrix in TransformByMatrix; the sRGB curve is
 * applied last on the way out and undone first on the way in. Chromaticities pass through XyyToXyz
 * with a luminance of 1 before they meet a matrix. Nothing is kept between calls, so they may come
 * in any order.
 */
#include "Core/Types/ColourScience.h"

#include <algorithm>
#include <limits>

namespace Core::Types::ColourScience {

namespace {

/// A matrix as it is published, for column vectors.
constexpr Matrix3f Published(const float (&m)[9]) {
    // Transposes, because TransformByMatrix takes row vectors and a published row has to become a
    // column. The first output is then c.x * m[0] + c.y * m[3] + c.z * m[6], which is the first
    // published row against the colour.
    return {{m[0], m[3], m[6], m[1], m[4], m[7], m[2], m[5], m[8]}};
}

constexpr Matrix3f XyzToLinearSrgb =
    Published({3.2406f, -1.5372f, -0.4986f, -0.9689f, 1.8758f, 0.0415f, 0.0557f, -0.2040f, 1.0570f});
constexpr Matrix3f LinearSrgbToXyz =
    Published({0.4124f, 0.3576f, 0.1805f, 0.2126f, 0.7152f, 0.0722f, 0.0193f, 0.1192f, 0.9505f});
constexpr Matrix3f XyzToAp0 =
    Published({1.049811f, 0, -0.000097485f, -0.49590302f, 1.3733131f, 0.09824003f, 0, 0, 0.991252f});
constexpr Matrix3f XyzToAp1 = Published({1.6410234f, -0.3248033f, -0.2364247f, -0.66366285f, 1.6153316f, 0.016756348f,
                                         0.011721894f, -0.008284442f, 0.98839486f});
constexpr Matrix3f Ap1ToXyz = Published({0.6624542f, 0.1340042f, 0.15618768f, 0.27222872f, 0.67408174f, 0.053689517f,
                                         -0.0055746495f, 0.0040607335f, 1.0103391f});
constexpr Matrix3f XyzToCones =
    Published({0.8951f, 0.2664f, -0.1614f, -0.7502f, 1.7135f, 0.0367f, 0.0389f, -0.0685f, 1.0296f});
constexpr Matrix3f ConesToXyz = Published(
    {0.9869929f, -0.1470543f, 0.1599627f, 0.4323053f, 0.5183603f, 0.0492912f, -0.0085287f, 0.0400428f, 0.9684867f});
constexpr Matrix3f RrtSaturation = Published({0.97088915f, 0.010889155f, 0.010889155f, 0.026963284f, 0.9869633f,
                                              0.026963284f, 0.002147582f, 0.002147582f, 0.96214753f});

// The inner braces matter: Matrix3f{} would be the identity through its default values, while an
// empty list for m sets all nine elements to 0.
constexpr Matrix3f Zero{{}};

template<class F>
Vector3f ForEach(const Vector3f& colour, F&& function) {
    return {function(colour.x), function(colour.y), function(colour.z)};
}

Vector3f Clamp(const Vector3f& colour) {
    return ForEach(colour, [](float c) { return std::clamp(c, 0.0f, 1.0f); });
}

// The channels keep their ratios, so (0.5, 0.25, 0) becomes (1, 0.5, 0). Black is returned
// undivided, as 0 / 0 would make it NaN.
Vector3f DivideByLargest(const Vector3f& colour) {
    float largest = std::max({colour.x, colour.y, colour.z});
    return largest != 0 ? colour / largest : colour;
}

Vector3f ChromaticityToXyz(XyColor chromaticity) {
    return XyyToXyz({chromaticity.x, chromaticity.y, 1});
}

} // namespace

Vector3f SrgbEncode(const Vector3f& linear) {
    // Negative values take the straight part, so std::pow gets no negative base. A linear 0.5
    // gives 1.055 * 0.749 - 0.055, about 0.735.
    return ForEach(linear,
                   [](float c) { return c <= 0.0031308f ? 12.92f * c : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f; });
}

Vector3f SrgbDecode(const Vector3f& encoded) {
    // The threshold is the encoded form of the one in SrgbEncode: 0.0031308 * 12.92 is about
    // 0.04045.
    return ForEach(encoded, [](float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); });
}

Vector3f XyzToSrgb(const Vector3f& xyz) {
    return SrgbEncode(Clamp(TransformByMatrix(xyz, XyzToLinearSrgb)));
}

Vector3f XyzToSrgbNormalized(const Vector3f& xyz) {
    // Negative channels go first, so the divisor is 0 only when no light is left. The division
    // precedes the curve because scaling keeps the colour only in linear light.
    return SrgbEncode(DivideByLargest(ClampNegative(TransformByMatrix(xyz, XyzToLinearSrgb))));
}

Vector3f SrgbToXyz(const Vector3f& encoded) {
    return TransformByMatrix(SrgbDecode(encoded), LinearSrgbToXyz);
}

Vector3f XyzToAcesCg(const Vector3f& xyz) {
    return TransformByMatrix(xyz, XyzToAp1);
}

Vector3f AcesCgToXyz(const Vector3f& acesCg) {
    return TransformByMatrix(acesCg, Ap1ToXyz);
}

Vector3f XyzToAces(const Vector3f& xyz) {
    return TransformByMatrix(xyz, XyzToAp0);
}

Vector3f XyyToXyz(const XyyColor& colour) {
    const auto& [x, y, Y] = colour;
    // For x = 0.3127, y = 0.329 and Y = 1 this gives about (0.9505, 1, 1.0891), the white of D65.
    return y == 0 ? Vector3f() : Vector3f{x * Y / y, Y, (1 - x - y) * Y / y};
}

Vector3f LabToXyz(float lightness, float a, float b) {
    constexpr Vector3f white{0.95047f, 1, 1.08883f};
    constexpr float limit = 6 / 29.0f;
    // Lightness 100 with a and b at 0 makes all three values 1 and so returns the white; lightness
    // 0 makes them 4 / 29, where the straight part gives 0. The cube and the straight part meet at
    // 6 / 29, both about 0.008856.
    float y = (lightness + 16) / 116;
    Vector3f xyz = ForEach({y + a / 500, y, y - b / 200},
                           [=](float t) { return t > limit ? t * t * t : 3 * limit * limit * (t - 4 / 29.0f); });
    return Multiply(xyz, white);
}

Vector3f ChromaticityToLinearSrgb(XyColor chromaticity) {
    return DivideByLargest(Clamp(TransformByMatrix(ChromaticityToXyz(chromaticity), XyzToLinearSrgb)));
}

Vector3f ChromaticityToAp0(XyColor chromaticity) {
    // Not clamped, unlike the sRGB counterpart, so negative channels survive the division.
    return DivideByLargest(TransformByMatrix(ChromaticityToXyz(chromaticity), XyzToAp0));
}

XyyColor TemperatureToChromaticity(float kelvins) {
    // The cubic approximation of Kim and others.
    double t = std::clamp(kelvins, 1667.0f, 25000.0f);
    // The polynomials for x run over thousands of reciprocal kelvins; those for y run over x, so x
    // has to be computed first. 6500 K gives k = 0.1538, x = 0.3135 and y = 0.3237.
    double k = 1000 / t;
    double x = t < 4000 ? ((-0.2661239 * k - 0.2343589) * k + 0.8776956) * k + 0.179910
                        : ((-3.0258469 * k + 2.1070379) * k + 0.2226347) * k + 0.240390;
    double y = t < 2222   ? ((-1.1063814 * x - 1.34811020) * x + 2.18555832) * x - 0.20219683
               : t < 4000 ? ((-0.9549476 * x - 1.37418593) * x + 2.09137015) * x - 0.16748867
                          : ((3.0817580 * x - 5.87338670) * x + 3.75112997) * x - 0.37001483;
    return {float(x), float(y), 1};
}

bool GetColourTemperature(const Vector3f& xyz, float& kelvins) {
    // Robertson's isotemperature lines: a point of the locus and the slope there. From Wyszecki and Stiles.
    static constexpr struct {
        // The first field is 1e6 divided by the temperature and has to ascend through the table,
        // since neighbours are interpolated; 100 stands for 10000 K.
        double megakelvinsReciprocal, u, v, slope;
    } Lines[] = {
        {0, 0.18006, 0.26352, -0.24341},   {10, 0.18066, 0.26589, -0.25479},  {20, 0.18133, 0.26846, -0.26876},
        {30, 0.18208, 0.27119, -0.28539},  {40, 0.18293, 0.27407, -0.30470},  {50, 0.18388, 0.27709, -0.32675},
        {60, 0.18494, 0.28021, -0.35156},  {70, 0.18611, 0.28342, -0.37915},  {80, 0.18740, 0.28668, -0.40955},
        {90, 0.18880, 0.28997, -0.44278},  {100, 0.19032, 0.29326, -0.47888}, {125, 0.19462, 0.30141, -0.58204},
        {150, 0.19962, 0.30921, -0.70471}, {175, 0.20525, 0.31647, -0.84901}, {200, 0.21142, 0.32312, -1.0182},
        {225, 0.21807, 0.32909, -1.2168},  {250, 0.22511, 0.33439, -1.4512},  {275, 0.23247, 0.33904, -1.7298},
        {300, 0.24010, 0.34308, -2.0637},  {325, 0.24792, 0.34655, -2.4681},  {350, 0.25591, 0.34951, -2.9641},
        {375, 0.26400, 0.35200, -3.5814},  {400, 0.27218, 0.35407, -4.3633},  {425, 0.28039, 0.35577, -5.3762},
        {450, 0.28863, 0.35714, -6.7262},  {475, 0.29685, 0.35823, -8.5955},  {500, 0.30505, 0.35907, -11.324},
        {525, 0.31320, 0.35968, -15.628},  {550, 0.32129, 0.36011, -23.325},  {575, 0.32931, 0.36038, -40.770},
        {600, 0.33724, 0.36051, -116.45},
    };
    if (std::max({xyz.x, xyz.y, xyz.z}) < 1e-20f) return false;
    double sum = double(xyz.x) + 15 * double(xyz.y) + 3 * double(xyz.z);
    // The table is in CIE 1960 u and v, so XYZ is brought there first.
    double u = 4 * xyz.x / sum, v = 6 * xyz.y / sum;
    double previous = 0;
    for (size_t i = 0; i < std::size(Lines); ++i) {
        const auto& line = Lines[i];
        // Signed distance from the line. When two neighbouring lines give opposite signs, the
        // point lies between them.
        double distance = ((v - line.v) - line.slope * (u - line.u)) / std::sqrt(1 + line.slope * line.slope);
        if (i > 0 && (distance < 0) != (previous < 0)) {
            // Interpolates between reciprocals, not kelvins. Distances of 0.002 at 150 and -0.006
            // at 175 give part = 0.25 and reciprocal = 156.25, which is 6400 K.
            double part = previous / (previous - distance);
            double before = Lines[i - 1].megakelvinsReciprocal, after = line.megakelvinsReciprocal;
            double reciprocal = before + part * (after - before);
            // The first line stands for an infinite temperature.
            kelvins = float(1e6 / std::max(reciprocal, 1e-30));
            return true;
        }
        previous = distance;
    }
    return false;
}

RgbMatrices RgbToXyzMatrix(XyColor red, XyColor green, XyColor blue, const Vector3f& white) {
    // Each primary starts with a luminance of 1 and fills one row. A primary with y = 0 becomes a
    // row of zeros, so the first inversion fails.
    Vector3f primaries[] = {ChromaticityToXyz(red), ChromaticityToXyz(green), ChromaticityToXyz(blue)};
    Matrix3f toXyz;
    for (int i = 0; i < 3; ++i) std::copy_n(&primaries[i].x, 3, toXyz.m + 3 * i);
    Matrix3f inverse = toXyz;
    if (!inverse.Invert()) return {Zero, Zero};
    // Solves amounts * toXyz = white: how much of each primary makes up the white.
    Vector3f amounts = TransformByMatrix(white, inverse);
    const float scales[] = {amounts.x, amounts.y, amounts.z};
    // Index i / 3 is the row, so each primary is scaled by its own amount and the three rows then
    // add up to the white.
    for (int i = 0; i < 9; ++i) toXyz[i] *= scales[i / 3];
    inverse = toXyz;
    // The second inversion can fail where the first did not, as when the white needs none of one
    // primary and its row becomes 0.
    return inverse.Invert() ? RgbMatrices{toXyz, inverse} : RgbMatrices{Zero, Zero};
}

Matrix3f ChromaticAdaptationMatrix(const Vector3f& sourceWhite, const Vector3f& destinationWhite) {
    Vector3f source = TransformByMatrix(sourceWhite, XyzToCones);
    Vector3f destination = TransformByMatrix(destinationWhite, XyzToCones);
    auto ratio = [](float to, float from) { return from != 0 ? to / from : 0; };
    Matrix3f scale{{ratio(destination.x, source.x), 0, 0, 0, ratio(destination.y, source.y), 0, 0, 0,
                    ratio(destination.z, source.z)}};
    // Read from left to right: into cone responses, each scaled by destination over source, then
    // back to XYZ. Equal whites make the scale the identity, and the result is then the identity
    // up to rounding.
    return XyzToCones * scale * ConesToXyz;
}

Vector3f TransformByMatrix(const Vector3f& c, const Matrix3f& m) {
    return {c.x * m[0] + c.y * m[3] + c.z * m[6], c.x * m[1] + c.y * m[4] + c.z * m[7],
            c.x * m[2] + c.y * m[5] + c.z * m[8]};
}

Vector3f ApplyRrtSaturation(const Vector3f& colour) {
    return TransformByMatrix(colour, RrtSaturation);
}

Vector3f Multiply(const Vector3f& a, const Vector3f& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}

Vector3f ClampNegative(const Vector3f& colour) {
    return ForEach(colour, [](float c) { return std::max(c, 0.0f); });
}

} // namespace Core::Types::ColourScience
