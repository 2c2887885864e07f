#pragma once

#include "Core/Types/Composite.h"

#include <functional>
#include <vector>

/// A solid, described by how far each point lies outside of it; negative within. Distances are metres and need not be
/// exact away from the surface.
class Sculpture {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Distance = std::function<float(const Vector3f&)>;

    Sculpture(Distance distance)
        : distance_(std::move(distance)) {}

    static Sculpture Ellipsoid(const Vector3f& centre, const Vector3f& radii);
    /// A rod with round ends of their own sizes.
    static Sculpture Limb(const Vector3f& start, const Vector3f& end, float startRadius, float endRadius);
    static Sculpture Box(const Vector3f& centre, const Vector3f& halfSize, float rounding);
    /// All points that don't lie on the side to which the normal points.
    static Sculpture HalfSpace(const Vector3f& point, const Vector3f& normal);

    // Joints of this width are smooth.
    Sculpture With(const Sculpture& other, float smooth = 0) const;
    Sculpture Without(const Sculpture& other, float smooth = 0) const;
    Sculpture Within(const Sculpture& other, float smooth = 0) const;
    /// Together with its mirror image on the other side of x = 0.
    Sculpture Mirrored() const;
    /// Endless in y, with the outline that the solid has at this height.
    Sculpture Extruded(float y) const;
    /// Thicker by this everywhere.
    Sculpture Grown(float distance) const;

    float GetDistance(const Vector3f& point) const { return distance_(point); }
    Vector3f GetNormal(const Vector3f& point) const;

    struct Triangle {
        Vector3f corners[3];
    };
    /// The surface within the box, which is to hold all of it: sampled in cells of this size, then simplified to about
    /// as many triangles.
    std::vector<Triangle> Mesh(const Vector3f& low, const Vector3f& high, float cell, size_t triangles) const;

  private:
    Distance distance_;
};
