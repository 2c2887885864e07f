/*
 * Draws cross-sections of beams as square grey pictures and keeps them for later requests. A
 * picture comes either from a fixed profile chosen by the aperture type or from measured IES data.
 * Both ways hash what shapes the picture into an identifier and hand Get a function for single
 * pixels; Get calls it only if no kept picture has that identifier. The angles that BeamProfile
 * gives come from the same table as the drawn profiles, so the two have to change together. The
 * list of pictures is shared without a lock and only grows.
 */
#include "Model/Base/Fixtures/PhotometricDataImageCache.h"

#include "Core/Constants.h"
#include "Core/Types/Hash.h"

#include <numbers>

namespace Model::Base {

using Core::Types::Hash;
using Core::Types::Ref;
using Core::Types::Uuid;

namespace {

constexpr uint32_t Size = PhotometricDataImage::Size;
constexpr double Pi = std::numbers::pi;

// The default is a dark profile, which GetProfile gives for unknown types. Radii run from 0 in the
// middle to 1 at the border of the picture.
struct Profile {
    enum class Shape { Dark, Flat, Linear, Steep, Round, Oval, Band };
    Shape shape = Shape::Dark;
    /// Whether the picture follows the aspect ratio.
    bool stretches = false;
    float angleFactor = 1;
    BeamProfile::Edges edges{0.1f, 1, 0.1f}; // the outer angle as a factor
    // Round ones, by the radius:
    float fadeStart = 0; // up to the edge, the light goes out from here on
    // Close to the reciprocal of the outer angle's factor, since the picture then spans the wider
    // angle: for wash, 1 / 1.4776119 is 0.67676765.
    float tailStart = 0; // on to the outer edge, the tail begins here
    float edge = 0;      // the intensity where that is
};

const Profile& GetProfile(uint32_t apertureType) {
    using enum Profile::Shape;
    static constexpr Profile dark;
    static constexpr Profile wash{Round, false,       1.2641510f, {0.03f, 1.4776119f, 0.0125f},
                                  0.75f, 0.67676765f, 0.02969608f};
    static constexpr Profile moving{Round,      false,      1.2978723f, {0.025f, 1.1967213f, 0.01f},
                                    0.8688524f, 0.8356164f, 0.02419993f};
    static constexpr Profile stretching{Round,      true,       1.2978723f, {0.025f, 1.1967213f, 0.01f},
                                        0.8688524f, 0.8356164f, 0.02419993f};
    // The aperture type is the index, so the order of the entries must stay. Types from 13 on get
    // the dark profile.
    static constexpr Profile profiles[] = {
        {Linear, false, 1.01f, {0.1f, 1, 0.1f}, 0.98f, 1, 0.109766f},
        {Flat},
        {Round, false, 1.0702702f, {0.03f, 1.0404041f, 0.0125f}, 0.96523756f, 0.96585363f, 0.02740869f},
        wash,
        {Round, true, 1.0769231f, {0.06f, 2.2857144f, 0.02f}, 0.85714287f, 0.4375f, 0.06047484f},
        {Oval, false, 1.1773279f, {0.01f, 1, 0.01f}},
        {Band, false, 1.2455089f, {0.01f, 1, 0.01f}},
        stretching,
        stretching,
        moving,
        wash,
        {Steep, false, 1.9473685f, {0.01f, 1.1081080f, 0.005f}, 0.8378378f, 0.90243906f, 0.008941004f},
        moving,
    };
    return apertureType < std::size(profiles) ? profiles[apertureType] : dark;
}

// Only the squared ratio; the caller adds two of these and negates the sum in the exponent.
float Bell(float distance, float width) {
    return distance * distance / (width * width);
}

// 1 up to start, 0 from end on, straight in between: Ramp(0.95, 0.9, 1) is 0.5. The end must lie
// above the start.
float Ramp(float position, float start, float end) {
    return std::clamp((end - position) / (end - start), 0.0f, 1.0f);
}

/// From the middle of the beam to its edge.
float GetFallOff(const Profile& profile, float radius) {
    switch (profile.shape) {
    case Profile::Shape::Linear:
        return 1 - 0.3481f * radius - 0.5421f * radius * radius;
    case Profile::Shape::Steep:
        return std::pow(profile.edge, radius);
    default:
        // Gives 1 in the middle and exactly the edge intensity at radius 1. For wash, half the
        // radius leaves 0.0297 to the power of 0.25, about 0.415.
        return std::pow(profile.edge, radius * radius);
    }
}

/// With u and v from 0 to 1, v downwards.
float GetIntensity(const Profile& profile, float u, float v, bool toOuterEdge) {
    switch (profile.shape) {
    case Profile::Shape::Dark:
        return 0;
    case Profile::Shape::Flat:
        return 1;
    case Profile::Shape::Oval:
    case Profile::Shape::Band: {
        // The centres and widths below are in steps of a grid of 39. The band falls off faster
        // upwards: it reaches 1/e of its peak 7 steps above its centre, but 16 steps below. Both
        // shapes look the same with or without the outer edge.
        const float x = 39 * u, y = 39 * v;
        const float exponent = profile.shape == Profile::Shape::Oval ? Bell(x - 18, 12) + Bell(y - 19, 10)
                                                                     : Bell(x - 19, 10) + Bell(y - 14, y < 14 ? 7 : 16);
        return 0.98f * std::exp(-exponent) * Ramp(std::abs(2 * u - 1), 0.9f, 1) * Ramp(std::abs(2 * v - 1), 0.6f, 1);
    }
    default: {
        // The cap puts the corners, and whatever stretching moves outside, at radius 1, where the
        // ramp or the tail has reached 0.
        const float radius = std::min(2 * std::hypot(u - 0.5f, v - 0.5f), 1.0f);
        if (!toOuterEdge || profile.shape == Profile::Shape::Linear) {
            return GetFallOff(profile, radius) * Ramp(radius, profile.fadeStart, 1);
        }
        // The whole fall-off is squeezed into the inner part, so it arrives at the edge intensity
        // just where the tail takes over.
        if (radius <= profile.tailStart) return GetFallOff(profile, radius / profile.tailStart);
        const float part = (radius - profile.tailStart) / (1 - profile.tailStart);
        // The square brings the tail to 0 at the border. For wash at radius 0.838 the part is 0.5,
        // which gives 0.25 * 0.0211, about 0.005.
        return (1 - part) * (1 - part) * (profile.edge - part * (profile.edge - profile.edges.outerFraction));
    }
    }
}

// The pieces are hashed from left to right, and the namespace keeps profile pictures apart from
// measured ones.
template<class... Pieces>
Uuid MakeIdentifier(const Uuid& nameSpace, Pieces... pieces) {
    uint32_t hash = Hash::Seed;
    (Hash::Value(hash, pieces), ...);
    return Uuid::CreateFromName(nameSpace, hash);
}

} // namespace

float BeamProfile::GetAngleFactor(uint32_t apertureType) {
    return GetProfile(apertureType).angleFactor;
}

bool BeamProfile::IsStretched(uint32_t apertureType) {
    return GetProfile(apertureType).stretches;
}

BeamProfile::Edges BeamProfile::GetEdges(uint32_t apertureType, float angle) {
    Edges edges = GetProfile(apertureType).edges;
    // The cap keeps half the angle below 90 degrees, where the tangent has no bound. For wash, 40
    // becomes about 59.1, while 150 would be 221.6 and ends at 179.
    edges.outerAngle = std::min(edges.outerAngle * angle, 179.0f);
    return edges;
}

/// Draw puts the intensities into a picture and returns their sum.
template<class Draw>
Ref<PhotometricDataImage> PhotometricDataImageCache::Get(const Uuid& identifier, Draw&& draw) {
    for (const Ref<PhotometricDataImage>& image : images_) {
        if (image->identifier == identifier) return image;
    }
    Ref<PhotometricDataImage> image = new PhotometricDataImage;
    image->identifier = identifier;
    image->pixels.resize(Size * Size);
    double sum = 0;
    for (uint32_t row = 0; row < Size; ++row) {
        for (uint32_t column = 0; column < Size; ++column) {
            // The function returns what the pixel shows and adds to sum what the mean shall count;
            // the two differ for faded beams.
            float intensity = draw(column, row, sum);
            // The root leaves more of the 256 levels to dim parts: 0.25 is stored as 127 and not
            // as 63.
            image->pixels[row * Size + column] = uint8_t(std::sqrt(std::clamp(intensity, 0.0f, 1.0f)) * 255);
        }
    }
    image->mean = float(sum / (Size * Size));
    images_.push_back(image);
    return image;
}

Ref<PhotometricDataImage> PhotometricDataImageCache::GetProfileImage(uint32_t apertureType, float aspectRatio,
                                                                     bool toOuterEdge) {
    Uuid identifier =
        MakeIdentifier(Core::Constants::BeamProfileImages, apertureType, Size, aspectRatio, uint8_t(toOuterEdge));
    const Profile& profile = GetProfile(apertureType);
    return Get(identifier, [&](uint32_t column, uint32_t row, double& sum) {
        float u = column / float(Size - 1), v = row / float(Size - 1);
        // Narrows the picture along the shorter side. At a ratio of 0.5 a u of 0.25 becomes 0, so
        // the beam fills only the middle half of the width.
        if (profile.stretches && aspectRatio < 1) u = (u - 0.5f) / aspectRatio + 0.5f;
        if (profile.stretches && aspectRatio > 1) v = (v - 0.5f) * aspectRatio + 0.5f;
        float intensity = GetIntensity(profile, u, v, toOuterEdge);
        sum += intensity;
        return intensity;
    });
}

Ref<PhotometricDataImage> PhotometricDataImageCache::GetIesImage(const IesData& data, float innerAngle,
                                                                 float outerAngle, BeamFade fade) {
    Uuid identifier = MakeIdentifier(Core::Constants::PhotometricImages, data.GetHash(), innerAngle, outerAngle, Size,
                                     uint32_t(fade));
    const auto& planes = data.GetMeasurement().horizontalAngles;
    const bool fromZero = !planes.IsEmpty() && planes[0] == 0;
    const bool isRound = fromZero && planes.GetCount() == 1;
    // Half or a quarter was measured, the rest mirrors it.
    const bool isQuarter = fromZero && planes.Last() == 90, isHalf = fromZero && planes.Last() == 180;
    const float peak = data.GetMaxSample();
    // The picture is a flat plane across the beam, so distances go with the tangent. With an outer
    // angle of 90 the spread is 1, and a point halfway out lies at 26.6 degrees, not at 22.5.
    const double spread = std::tan(outerAngle / 2 * Pi / 180);

    return Get(identifier, [&](uint32_t column, uint32_t row, double& sum) {
        // Data without any light gives a black picture instead of a division by zero.
        if (peak == 0) return 0.0f;
        const double middle = (Size - 1) / 2.0;
        double x = (column - middle) / middle, y = (middle - row) / middle;
        if (isQuarter) y = std::abs(y);
        // Folds the point into the left half, where the angles below run from 0 at the top over 90
        // at the left to 180 at the bottom. A quarter also folds y upwards, which leaves 0 to 90.
        if (isQuarter || isHalf) x = -std::abs(x);
        double horizontal = std::atan2(y, x) * 180 / Pi - 90;
        if (horizontal < 0) horizontal += 360;
        if (isRound) horizontal = 0;
        const double vertical = std::atan(spread * std::hypot(x, y)) * 180 / Pi;

        float intensity = std::min(data.Sample(horizontal, vertical), peak) / peak;
        // Added before the fade, so the mean is that of the measured beam.
        sum += intensity;
        switch (fade) {
        case BeamFade::None:
            break;
        case BeamFade::Narrow:
        case BeamFade::Wide:
            // With an outer angle of 40, the narrow fade starts at 19.6 degrees from the axis and
            // the wide one at 14; both end at 20.
            intensity *=
                Ramp(float(vertical), (fade == BeamFade::Narrow ? 0.98f : 0.7f) * outerAngle / 2, outerAngle / 2);
            break;
        case BeamFade::Outer:
            // With angles of 20 and 40, a point at 15 degrees has half the ramp left and keeps a
            // quarter of its intensity. Where the angles differ by half a degree or less there is
            // no fade.
            if (vertical > innerAngle / 2 && outerAngle - innerAngle > 0.5f) {
                float left = Ramp(float(vertical), innerAngle / 2, outerAngle / 2);
                intensity *= left * left;
            }
        }
        return intensity;
    });
}

} // namespace Model::Base
