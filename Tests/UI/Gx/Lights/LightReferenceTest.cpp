/*
 * Compares rendered pixels with light computed on the CPU by a separate, simpler way. Build places
 * a lamp, haze and boxes in the scene and keeps the same numbers for the reference, so it must run
 * before Compare. Compare renders a view, turns each chosen pixel into a ray and asks GetExpected
 * for its light. That is the haze up to the nearest box plus what the box reflects, and both rest
 * on GetLight.
 */
#include "UI/Gx/Lights/StageFixture.h"

#include <numbers>

namespace UI::Gx {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

constexpr float Pi = std::numbers::pi_v<float>;

struct Box {
    Vector3f center, size;

    /// Where a ray enters it, in lengths of the direction.
    std::optional<float> Cross(const Vector3f& start, const Vector3f& direction) const {
        // The ray is inside the box while it is between all three pairs of planes, so the latest
        // entry and the earliest exit bound it.
        float in = 0, out = 1e9f;
        for (float Vector3f::*axis : {&Vector3f::x, &Vector3f::y, &Vector3f::z}) {
            // A direction of 0 along an axis gives infinities: of one sign outside the pair of
            // planes, which empties the interval, and of opposite signs between them, which leaves
            // it alone.
            const float a = (center.*axis - size.*axis / 2 - start.*axis) / direction.*axis;
            const float b = (center.*axis + size.*axis / 2 - start.*axis) / direction.*axis;
            in = std::max(in, std::min(a, b));
            out = std::min(out, std::max(a, b));
        }
        // A ray that starts inside the box counts as a miss, since its entry stays at 0.
        return in < out && in > 0 ? std::optional(in) : std::nullopt;
    }
};

/// The light that a lamp sends through each pixel, found by plain arithmetic: one ray, one lamp, boxes for bodies, and
/// no textures, matrices or lists.
class LightReference : public StageFixture {
  protected:
    struct Lamp {
        Vector3f position;
        float tilt = 0, pan = 0;
        float angle = 20, lumen = 10000, lens = 0.2f;
        std::vector<Vector2f> lenses = {}; ///< centres of several; empty for one
        float lensSize = 0;
    };

    // The scene and the reference have to describe the same lamp, so whatever is added to one must
    // be added to the other.
    void Build(const Lamp& lamp) {
        lamp_ = lamp;
        const Matrix4f place = PlaceLamp(lamp.position, lamp.tilt, lamp.pan);
        // An unturned lamp shines down, with the top of its picture towards -z.
        direction_ = Vector3f::RotateBy({0, -1, 0}, place);
        up_ = Vector3f::RotateBy({0, 0, -1}, place);
        // Half the angle, turned from degrees to radians; depth times this is the beam's radius.
        tangent_ = std::tan(lamp.angle / 2 * Pi / 180);
        LampDescription description = {.angle = lamp.angle, .lumen = lamp.lumen, .transformation = place};
        description.source.configurations[0].DimA = lamp.lens;
        if (!lamp.lenses.empty()) {
            // Several lenses replace the default one. The field for the whole lens then stands for
            // the width that they share.
            description.source.configurations.clear();
            for (const Vector2f& center : lamp.lenses) {
                description.source.configurations.push_back({.Center = center, .DimA = lamp.lensSize, .Cell = 1});
            }
        }
        AddLamp(description);
        AddHaze();
        uint32_t key = 30;
        for (const Box& box : boxes_) AddBox(key++, box.center, box.size);
    }

    // The tip of the cone lies behind the lens, where its radius has shrunk from half the lens to
    // 0. With a lens of 0.2 and 20 degrees that is 0.1 / 0.1763 = 0.567 behind.
    Vector3f GetApex() const { return lamp_.position - direction_ * (lamp_.lens / 2 / tangent_); }

    /// Falling on a surface that faces the lamp, past all bodies.
    float GetLight(const Vector3f& point) const {
        const Vector3f apex = GetApex(), ray = point - apex;
        const float depth = Dot(ray, direction_), distance = ray.GetLength();
        // Nothing before the lens is lit, and this also keeps the divisions by depth below from
        // meeting 0.
        if (depth <= lamp_.lens / 2 / tangent_) return 0;
        const Vector3f right = Cross(direction_, up_);
        // Of the beam's radius, right and down.
        const Vector2f place = {Dot(ray, right) / (depth * tangent_), -Dot(ray, up_) / (depth * tangent_)};
        if (std::hypot(place.x, place.y) > 1) return 0;
        for (const Box& box : boxes_) {
            const std::optional<float> hit = box.Cross(apex, ray);
            // The ray isn't normalized, so a hit is a fraction of the way to the point. Stopping
            // at 0.999 keeps a surface from shadowing itself.
            if (hit && *hit < 0.999f) return 0;
        }
        // The lens has a distance of its own along the slanted ray.
        const float fromLens = distance - lamp_.lens / 2 / tangent_ * distance / depth;
        // Of a cone: 20 degrees give 2 * Pi * (1 - cos 10°) = 0.0955, so 10000 lumen become an
        // intensity of about 104800.
        const float solidAngle = 2 * Pi * (1 - std::cos(lamp_.angle / 2 * Pi / 180));
        float share = 1;
        if (!lamp_.lenses.empty()) {
            share = 0;
            const float spread = fromLens * tangent_, size = lamp_.lensSize / lamp_.lens;
            // From 0 at the lens towards 1 far away. A lens of 0.2 whose light has spread by 0.1
            // is at 0.5.
            const float blend = spread / (lamp_.lensSize / 2 + spread);
            auto isInside = [&](float inPicture, float center) {
                const float inLens = (inPicture - center) / size + 0.5f;
                // At a blend of 0 the place must be within this lens itself, at 1 anywhere in the
                // whole picture. So each lens starts as a small spot and grows to fill the beam.
                const float at = inLens + blend * (inPicture - inLens);
                return at >= 0 && at <= 1;
            };
            for (const Vector2f& center : lamp_.lenses) {
                share += isInside(place.x / 2 + 0.5f, center.x / lamp_.lens + 0.5f) &&
                         isInside(place.y / 2 + 0.5f, center.y / lamp_.lens + 0.5f);
            }
            // The lenses split the lumens evenly, so the full light returns where all their spots
            // overlap.
            share /= float(lamp_.lenses.size());
        }
        // The added 1 keeps the light finite at the lens: 4 away it is a 25th, not a 16th.
        return share * lamp_.lumen / solidAngle / ((fromLens + 1) * (fromLens + 1));
    }

    /// What a matt white surface throws back, with the faint gloss that all have.
    float GetReflected(const Vector3f& point, const Vector3f& normal, const Vector3f& eye) const {
        const Vector3f toLight = (GetApex() - point).Normalized(), toEye = (eye - point).Normalized();
        const float lit = Dot(normal, toLight);
        if (lit <= 0) return 0;
        // Schlick's approximation: 4 percent head on, rising to full reflection at a grazing
        // angle.
        const float glance = 1 - Dot(toLight, (toLight + toEye).Normalized());
        const float gloss = (0.04f + 0.96f * std::pow(glance, 5.0f)) / Pi /
                            ((std::max(Dot(normal, toEye), 0.1f) + 1) / 2 * (lit + 1) / 2);
        // Compare looks at the green channel alone, so one number is enough for white.
        const float greenOfWhite = 0.97222f;
        return GetLight(point) * lit * (greenOfWhite / Pi + gloss);
    }

    // The ray must have length 1, as steps are taken as distances and the dot product as a cosine.
    float GetHaze(const Vector3f& eye, const Vector3f& ray, float length) const {
        constexpr int Steps = 4000;
        const float step = std::min(length, 40.0f) / Steps;
        float sum = 0;
        // Samples lie in the middle of their steps. With 4000 over at most 40 units, a step is no
        // longer than 0.01.
        for (int i = 0; i < Steps; ++i) {
            const Vector3f point = eye + ray * (step * (float(i) + 0.5f));
            const float light = GetLight(point);
            if (light == 0) continue;
            auto fade = [](float place, float half) {
                // Full up to half of the way out, then linear to 0 at the edge: for a half of 15
                // it is 1 at 7.5, 0.5 at 11.25 and 0 at 15.
                return 1 - std::clamp((std::abs(place) / half - 0.5f) / 0.5f, 0.0f, 1.0f);
            };
            const float density = 0.15f * fade(point.x, 15) * fade(point.y, 10) * fade(point.z, 15) / 2;
            const float cosine = Dot(ray, (GetApex() - point).Normalized());
            // The Henyey-Greenstein shape for g = 0.6, where 1.36 = 1 + g² and 1.2 = 2g. Haze is
            // 64 times as bright looking towards the lamp as looking away from it.
            const float phase = 0.40678f / std::pow(1.36f - 1.2f * cosine, 1.5f);
            sum += 23.3f * step * light * 0.01f * density * phase;
        }
        return sum;
    }

    float GetExpected(const Vector3f& eye, const Vector3f& ray) const {
        float nearest = 1000;
        const Box* seen = nullptr;
        for (const Box& box : boxes_) {
            const std::optional<float> hit = box.Cross(eye, ray);
            if (hit && *hit < nearest) {
                nearest = *hit;
                seen = &box;
            }
        }
        // Haze behind the nearest body is hidden; a ray that hits nothing gets the full 40 units.
        float light = GetHaze(eye, ray, nearest);
        if (!seen) return light;
        const Vector3f point = eye + ray * nearest;
        Vector3f normal;
        for (float Vector3f::*axis : {&Vector3f::x, &Vector3f::y, &Vector3f::z}) {
            const float side = (point.*axis - seen->center.*axis) / (seen->size.*axis / 2);
            // On a face one coordinate is 1 or -1 in half sizes. On an edge two are, hence the
            // normalizing by the caller of GetReflected.
            if (std::abs(side) > 0.999f) normal.*axis = side > 0 ? 1.0f : -1.0f;
        }
        return light + GetReflected(point, normal.Normalized(), eye);
    }

    /// At these pixels of a picture of 64 by 64.
    void Compare(const Vector3f& eye, const Vector3f& target, std::initializer_list<std::pair<int, int>> places,
                 float tolerance = 0.03f) {
        // The matrices come from the rendered view itself, so the rays match its pixels.
        const Seen seen = Look(*MakeView(eye, target), {64, 64});
        Matrix4f toWorld = seen.context.viewMatrix * seen.context.projectionMatrix;
        toWorld.Invert();
        for (auto [x, y] : places) {
            // Pixel centres to clip space, with y turned round as rows count down: column 32
            // becomes 32.5 / 32 - 1 = 0.0156.
            const Vector3f far =
                toWorld.TransformProjective({(float(x) + 0.5f) / 32 - 1, 1 - (float(y) + 0.5f) / 32, 1});
            const float expected = GetExpected(eye, (far - eye).Normalized());
            // The fixed 0.02 leaves room where the expected light is near 0 and a share of it
            // would allow nothing.
            EXPECT_NEAR(seen.At(uint32_t(x), uint32_t(y)).y, expected, expected * tolerance + 0.02f) << x << ", " << y;
        }
    }

    // A floor with its top at height 0 and a cube standing on it, which also throws a shadow.
    std::vector<Box> boxes_ = {{{0, -0.1f, 0}, {12, 0.2f, 12}}, {{1, 0.5f, 0}, {1, 1, 1}}};

  private:
    Lamp lamp_;
    Vector3f direction_, up_;
    float tangent_ = 0;
};

TEST_F(LightReference, FromTheSide) {
    Build({.position = {-3, 5, 1}, .tilt = 0.2f, .pan = -0.9f, .angle = 40});
    Compare({1, 2, 9}, {0, 2, 0}, {{32, 32}, {10, 10}, {24, 20}, {30, 45}, {22, 45}, {40, 46}, {50, 44}, {5, 50}});
}

TEST_F(LightReference, WithinTheBeam) {
    // The eye is inside the cone: 3 below the lens the beam's radius is about 1.83, so haze is lit
    // from the ray's start.
    Build({.position = {0, 6, 0}, .angle = 60});
    Compare({0.3f, 3, 0.2f}, {2, 0, 1}, {{32, 32}, {10, 10}, {50, 20}, {20, 55}});
}

TEST_F(LightReference, AlongTheAxis) {
    Build({.position = {0, 6, 0}, .angle = 20});
    // The small z keeps the view from being exactly vertical.
    Compare({0, 5.5f, 0}, {0, 0, 0.0001f}, {{32, 32}, {28, 30}, {45, 32}, {2, 2}});
}

TEST_F(LightReference, ThroughManyLenses) {
    // A wide lens with a narrow beam makes the spots merge slowly, so their separate parts stay in
    // view.
    Build({.position = {-1, 3, 0},
           .angle = 8,
           .lens = 1,
           .lenses = {{-0.4f, 0.1f}, {0.4f, -0.1f}, {0.1f, 0.4f}, {0, -0.4f}},
           .lensSize = 0.2f});
    Compare({0, 2, 3}, {-1, 1.5f, 0}, {{32, 32}, {26, 20}, {40, 20}, {32, 60}, {20, 40}, {44, 30}}, 0.08f);
}

} // namespace
} // namespace UI::Gx
