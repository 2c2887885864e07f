#pragma once

#include "Core/Types/Angle.h"
#include "Core/Types/ValBuffer.h"

#include <cmath>
#include <cstdint>

// Points are row vectors on the left of a matrix, the translation stands in the fourth row, angles are radians.
namespace Core::IO {
class StreamReader;
}

namespace Core::Types::Composite {

struct Matrix4f;

struct Vector2f {
    float x = 0, y = 0;
    friend constexpr Vector2f operator+(Vector2f a, Vector2f b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2f operator-(Vector2f a, Vector2f b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vector2f operator*(Vector2f a, float f) { return {a.x * f, a.y * f}; }
    friend constexpr bool operator==(const Vector2f&, const Vector2f&) = default;
};

struct Vector2i {
    int32_t x = 0, y = 0;
    friend constexpr Vector2i operator+(Vector2i a, Vector2i b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2i operator-(Vector2i a, Vector2i b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr bool operator==(const Vector2i&, const Vector2i&) = default;
};

/// Points, directions and colour triples.
struct Vector3f {
    float x = 0, y = 0, z = 0;

    constexpr void Set(float newX, float newY, float newZ) { *this = {newX, newY, newZ}; }
    constexpr Vector3f& operator+=(const Vector3f& b) { return *this = {x + b.x, y + b.y, z + b.z}; }
    constexpr Vector3f& operator-=(const Vector3f& b) { return *this = {x - b.x, y - b.y, z - b.z}; }
    constexpr Vector3f& operator*=(float f) { return *this = {x * f, y * f, z * f}; }
    friend constexpr Vector3f operator+(Vector3f a, const Vector3f& b) { return a += b; }
    friend constexpr Vector3f operator-(Vector3f a, const Vector3f& b) { return a -= b; }
    friend constexpr Vector3f operator-(const Vector3f& a) { return {-a.x, -a.y, -a.z}; }
    friend constexpr Vector3f operator*(Vector3f a, float f) { return a *= f; }
    friend constexpr Vector3f operator*(float f, Vector3f a) { return a *= f; }
    friend constexpr Vector3f operator/(const Vector3f& a, float f) { return {a.x / f, a.y / f, a.z / f}; }
    /// Exact; NaN differs from everything.
    friend constexpr bool operator==(const Vector3f&, const Vector3f&) = default;

    float GetLength() const { return std::sqrt(x * x + y * y + z * z); }
    bool IsFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }
    /// A vector of length 0 stays as it is.
    void Normalize() {
        float length = GetLength();
        if (length != 0) *this = *this / length;
    }
    Vector3f Normalized() const {
        Vector3f result = *this;
        result.Normalize();
        return result;
    }

    /// As a point, without division.
    void Transform(const Matrix4f& matrix) { *this = TransformBy(*this, matrix); }
    static Vector3f TransformBy(const Vector3f& point, const Matrix4f& matrix);
    /// As a direction: the translation does not take part.
    static Vector3f RotateBy(const Vector3f& direction, const Matrix4f& matrix);

    /// Right-handed about the axis through the centre; the opposite sense of Matrix4f::RotationAxis.
    void RotateAboutAxis(const Vector3f& axis, float angle, const Vector3f& centre);
    void RotateAboutAxis(const Vector3f& axis, float angle) { RotateAboutAxis(axis, angle, Vector3f()); }

    /// 0 when all components lie within the tolerance; otherwise the first that doesn't decides.
    static int Compare(const Vector3f& a, const Vector3f& b, float tolerance);
    static float AngleBetween(const Vector3f& a, const Vector3f& b);
    /// From u to v, positive counter-clockwise about n.
    static float SignedAngle(const Vector3f& u, const Vector3f& v, const Vector3f& n);
    /// The origin when the segment has no length.
    static Vector3f ClosestPointOnSegment(const Vector3f& point, const Vector3f& a, const Vector3f& b);
};
static_assert(sizeof(Vector3f) == 12);

constexpr float Dot(const Vector3f& a, const Vector3f& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr Vector3f Cross(const Vector3f& a, const Vector3f& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

struct Vector4f {
    float x = 0, y = 0, z = 0, w = 0;
    friend constexpr bool operator==(const Vector4f&, const Vector4f&) = default;
};

/// Sixteen floats by rows. Rows 0 to 2 are where the X, Y and Z axes go, row 3 is the translation.
struct Matrix4f {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    float& operator[](size_t index) { return m[index]; }
    const float& operator[](size_t index) const { return m[index]; }
    friend bool operator==(const Matrix4f&, const Matrix4f&) = default;

    static constexpr Matrix4f Identity() { return {}; }
    static Matrix4f Translation(float x, float y, float z);
    static Matrix4f Translation(const Vector3f& offset) { return Translation(offset.x, offset.y, offset.z); }
    static Matrix4f Scaling(float x, float y, float z);
    static Matrix4f RotationX(float angle);
    static Matrix4f RotationY(float angle);
    static Matrix4f RotationZ(float angle);
    /// About a unit axis, turning the opposite way to RotationX, RotationY and RotationZ.
    static Matrix4f RotationAxis(const Vector3f& axis, float angle);
    /// About Z first, then Y, then X.
    static Matrix4f RotationEuler(const Vector3f& angles);
    /// Moves the eye to the origin and turns the view direction onto -Z.
    static Matrix4f LookAt(const Vector3f& eye, const Vector3f& target, Vector3f up);

    // Products say which matrix a point meets first. `a * b` is a first, then b.
    friend Matrix4f operator*(const Matrix4f& a, const Matrix4f& b);
    /// b first, then a. The result may not be one of the operands.
    static void Multiply(Matrix4f& result, const Matrix4f& a, const Matrix4f& b) { result = b * a; }
    /// This first, then a.
    void MultiplyInPlace(const Matrix4f& a) { *this = *this * a; }
    /// `first` first, then what the destination held.
    static void MultiplyInto(Matrix4f& destination, const Matrix4f& first) { destination = first * destination; }

    Vector3f GetTranslation() const { return {m[12], m[13], m[14]}; }
    void SetTranslation(const Vector3f& t) { m[12] = t.x, m[13] = t.y, m[14] = t.z; }
    /// Row 0, 1 or 2: where the X, Y or Z axis goes.
    Vector3f GetAxis(int row) const { return {m[4 * row], m[4 * row + 1], m[4 * row + 2]}; }
    void ClearRotation();
    Vector3f GetScale() const;
    /// A copy whose axes have length 1.
    Matrix4f Normalize() const;
    bool HasScale() const;
    float GetDeterminant() const;
    bool IsFinite() const;
    /// Finite, and none of the axes has length 0.
    bool IsValid() const;
    /// False, with nothing changed, when there is no inverse.
    bool Invert();
    Matrix4f Transposed() const;

    /// The inverse of RotationEuler, each angle in [-pi, pi).
    Vector3f GetEulerAngles() const;
    // Where the matrix sends the downward direction, seen along each axis, in [0, 2 pi).
    float GetAngleX() const;
    float GetAngleY() const;
    float GetAngleZ() const;

    /// A point divided by what the fourth column makes of (x, y, z, w).
    Vector3f TransformProjective(const Vector3f& point, float w = 1) const;
};
static_assert(sizeof(Matrix4f) == 64);

/// The same conventions for colour triples and flat transforms.
struct Matrix3f {
    float m[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};

    float& operator[](size_t index) { return m[index]; }
    const float& operator[](size_t index) const { return m[index]; }
    friend bool operator==(const Matrix3f&, const Matrix3f&) = default;

    friend Matrix3f operator*(const Matrix3f& a, const Matrix3f& b);
    /// b first, then a.
    static void Multiply(Matrix3f& result, const Matrix3f& a, const Matrix3f& b) { result = b * a; }
    bool Invert();
    Matrix3f Transposed() const;
};

/// An invalid box is empty.
struct BoundingBox {
    Vector3f minimum, maximum;
    bool valid = false;

    void Union(const BoundingBox& other);
    void Include(const Vector3f& point);
    void Inflate(float margin);
    bool Overlaps(const BoundingBox& other) const;
    Vector3f GetCentre() const { return (minimum + maximum) * 0.5f; }
    Vector3f GetSize() const { return maximum - minimum; }
    /// The box around the eight transformed corners.
    BoundingBox Transformed(const Matrix4f& matrix) const;
};

/// A triangle as it is stored: three corners, then three normals.
struct Polygon3f {
    Vector3f vertices[3];
    Vector3f normals[3];

    /// The same normal for all corners.
    void ComputeNormal();
    void Transform(const Matrix4f& matrix, bool recomputeNormals);
};
static_assert(sizeof(Polygon3f) == 72);

class Mesh final : public ReferenceCounted {
  public:
    Collections::ValBuffer<Polygon3f> polygons;
};

/// a x + b y + c z + d = 0.
struct Plane {
    float a = 0, b = 0, c = 0, d = 0;

    static Plane FromPoints(const Vector3f& p1, const Vector3f& p2, const Vector3f& p3);
    float GetDistance(const Vector3f& p) const { return a * p.x + b * p.y + c * p.z + d; }
};

/// Left, right, bottom, top, far, near; inside is their positive side.
struct Frustum {
    enum Result { Intersecting, Inside, Outside };
    Plane planes[6];

    /// From a view-projection matrix whose depth runs from 0 to w.
    static Frustum FromMatrix(const Matrix4f& matrix);
    /// The same planes with the near one before the far one.
    static Frustum FromMatrixNearFar(const Matrix4f& matrix);
    Result Test(const Vector3f& centre, float radius) const;
};

/// Pixels, with both ends included.
struct Rect {
    int32_t left = 0, top = 0, right = 0, bottom = 0;
    bool valid = false;

    constexpr Rect() = default;
    constexpr Rect(int32_t l, int32_t t, int32_t r, int32_t b)
        : left(l)
        , top(t)
        , right(r)
        , bottom(b)
        , valid(true) {}
    static constexpr Rect FromSize(int32_t x, int32_t y, int32_t width, int32_t height) {
        return Rect(x, y, x + width - 1, y + height - 1);
    }

    // Without sign, because stored coordinates may lie further apart than an int32_t reaches.
    int32_t GetWidth() const { return valid ? int32_t(uint32_t(right) - uint32_t(left) + 1) : 0; }
    int32_t GetHeight() const { return valid ? int32_t(uint32_t(bottom) - uint32_t(top) + 1) : 0; }
    bool Contains(Vector2i p) const { return valid && p.x >= left && p.x <= right && p.y >= top && p.y <= bottom; }
    friend bool operator==(const Rect&, const Rect&) = default;

    /// A stored window placement: the rectangle and a state byte.
    static Rect Read(IO::StreamReader& reader, IO::StreamingContext& context, uint8_t& state);
};

/// Even-odd rule.
bool IsInsideQuad(Vector2f point, const Vector2f (&corners)[4]);

} // namespace Core::Types::Composite
