/*
 * Builds the shape of what sits on the front of a housing: a top hat, barn doors or a hood.
 * BuildGeometry makes a key of the fields, then lets ShareGeometry work with a lambda that moves
 * the builder to the aperture and calls the helper for the Kind. The helpers work around the
 * origin and extend towards negative y, so the transformation has to be set before they run.
 */
#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"

namespace Model::Base {

using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

/// Shown from its outline alone.
void AddPanel(BodyModelBuilder& builder, const Vector3f& a, const Vector3f& b, const Vector3f& c, const Vector3f& d) {
    // The two triangles share the edge from a to c, so the corners have to be given in order
    // around the panel.
    builder.AddTriangle({a, b, c}, {}, 3);
    builder.AddTriangle({c, d, a}, {}, 3);
}

void AddTopHat(BodyModelBuilder& builder, float diameter, bool isHalf) {
    builder.AddShapeBetweenPoints({.end = {0, -diameter, 0},
                                   .startDiameter = diameter,
                                   .endDiameter = diameter,
                                   .sides = isHalf ? 5u : 10u,
                                   .cutAway = isHalf ? 0.5f : 0,
                                   .startCap = false,
                                   .endCap = false,
                                   .roll = isHalf ? 180.0f : 0});
}

/// Four leaves on the edges of a rectangle. Each is hinged along x, the last two after a quarter turn.
void AddBarnDoors(BodyModelBuilder& builder, float width, float height, const float (&leaves)[4]) {
    // Kept from before the first leaf, so that each hinge is combined with the same base and not
    // with that of another leaf.
    const Matrix4f place = builder.GetTransformation();
    auto add = [&](const Matrix4f& hinge, const Vector3f& along) {
        // The tip is wider than the hinge.
        const Vector3f down{0, -0.8f * height, 0};
        // Leaves along x reach 0.65 of the width to either side at the tip, 1.3 widths in all;
        // those along z reach 0.35 and narrow to 0.7 of the height.
        const float tip = along.x != 0 ? 0.65f : 0.35f;
        BodyModelBuilder::TransformationScope scope(builder, hinge * place);
        AddPanel(builder, along * -0.5f, along * 0.5f, along * tip + down, along * -tip + down);
    };
    // 0 gives 40 degrees, 0.5 gives 5 and 1 gives -30. Opposite leaves take the angle with
    // opposite signs, so equal values move them symmetrically.
    auto getAngle = [](float value) { return (40 - 70 * value) * Degree; };
    const Vector3f x{width, 0, 0}, z{0, 0, height};
    add(Matrix4f::RotationX(getAngle(leaves[0])) * Matrix4f::Translation(0, 0, -height / 2), x);
    add(Matrix4f::RotationX(-getAngle(leaves[2])) * Matrix4f::Translation(0, 0, height / 2), x);
    add(Matrix4f::RotationZ(-getAngle(leaves[1])) * Matrix4f::Translation(-width / 2, 0, 0), z);
    add(Matrix4f::RotationZ(getAngle(leaves[3])) * Matrix4f::Translation(width / 2, 0, 0), z);
}

/// Flares in two steps; seen from the light.
void AddHood(BodyModelBuilder& builder, float width, float height) {
    const float size = (width + height) / 2;
    const Vector3f rings[] = {{0.5f, 0, 0.5f}, {1.05f, -0.47f * size, 1.05f}, {1.335f, -0.94f * size, 1.335f}};
    constexpr Vector2f corners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    auto getCorner = [&](int ring, int corner) {
        // The remainder closes the ring: the last side asks for corner 4 and gets corner 0.
        const Vector2f& sign = corners[corner % 4];
        return Vector3f{sign.x * rings[ring].x * width, rings[ring].y, sign.y * rings[ring].z * height};
    };
    for (int side = 0; side < 4; ++side) {
        for (int ring = 0; ring < 2; ++ring) {
            AddPanel(builder, getCorner(ring, side), getCorner(ring + 1, side), getCorner(ring + 1, side + 1),
                     getCorner(ring, side + 1));
        }
    }
}

} // namespace

void LightingFixtureAccessoryBody::BuildGeometry() {
    GeometryKey key(199755669);
    // The key has to hold every field that the lambda reads. One left out would give bodies of
    // different shape the same key.
    key.Add(Kind).AddBytes(&Color, sizeof Color);
    for (float value : {Position.x, Position.y, Position.z, Width, Height, Rotation}) key.Add(value);
    key.AddList(std::span<const float>(LeafValues));
    ShareGeometry(*this, key, [&](BodyModelBuilder& builder) {
        const bool turns = Kind == Kinds::BarnDoors;
        // The turn comes before the shift, so barn doors rotate about the middle of the aperture.
        builder.SetTransformation(Matrix4f::RotationY(turns ? -Rotation * Degree : 0) *
                                  Matrix4f::Translation(Position));
        switch (Kind) {
        case Kinds::TopHat:
        case Kinds::HalfTopHat:
        case Kinds::ShortTopHat:
            AddTopHat(builder, std::max(Width, Height) + 0.04f, Kind == Kinds::HalfTopHat);
            break;
        case Kinds::BarnDoors:
            AddBarnDoors(builder, Width, Height, LeafValues);
            break;
        case Kinds::Hood:
            AddHood(builder, Width, Height);
            break;
        default:
            break;
        }
    });
}

} // namespace Model::Base
