/*
 * Implements vector, matrix, box, plane, frustum and rectangle arithmetic for points held as row
 * vectors. Inversion, products and transposition are written once as templates over the size, and
 * the 3x3 and 4x4 types call them; only the cofactors differ. Boxes and triangles move through
 * Vector3f::TransformBy, and frustum planes are read straight from the columns of a matrix. Apart
 * from Rect::Read, which consumes a stream in a fixed order, the functions work on their arguments
 * and their own object alone.
 */
#include "Core/Types/Composite.h"

#include "Core/IO/StreamReader.h"

#include <algorithm>

namespace Core::Types::Composite {

namespace {

constexpr float TwoPi = 2 * Pi;

// Good for angles from -2 pi up to 2 pi, which is what the GetAngle methods pass. It adds a single
// turn and is no general remainder: a full turn or more becomes 0.
float WrapPositive(float angle) {
    if (angle < 0) angle += TwoPi;
    return angle < TwoPi ? angle : 0; // a tiny negative angle rounds up to a full turn
}

// Shifts by one turn at most, and pi itself becomes -pi, so the result is half open.
float WrapSigned(float angle) {
    return angle < -Pi ? angle + TwoPi : angle >= Pi ? angle - TwoPi : angle;
}

float Cofactor(const Matrix4f& matrix, int row, int column) {
    // Indices wrap round, so (1, 1) to (3, 3) reach the nine elements outside the given row and
    // column. Their cyclic order doesn't change the minor, which is why the sign is applied
    // separately below.
    auto at = [&](int i, int j) { return matrix[4 * ((row + i) & 3) + ((column + j) & 3)]; };
    float minor = at(1, 1) * (at(2, 2) * at(3, 3) - at(2, 3) * at(3, 2)) -
                  at(1, 2) * (at(2, 1) * at(3, 3) - at(2, 3) * at(3, 1)) +
                  at(1, 3) * (at(2, 1) * at(3, 2) - at(2, 2) * at(3, 1));
    return (row + column) % 2 ? -minor : minor;
}

float Cofactor(const Matrix3f& matrix, int row, int column) {
    // With three rows the wrapping itself swaps the two that remain when needed, so the sign of
    // the cofactor is already included and must not be applied again.
    auto at = [&](int i, int j) { return matrix[3 * ((row + i) % 3) + (column + j) % 3]; };
    return at(1, 1) * at(2, 2) - at(1, 2) * at(2, 1);
}

/// The determinant from the first row.
template<int N, class Matrix>
float Determinant(const Matrix& matrix) {
    float result = 0;
    for (int i = 0; i < N; ++i) result += matrix[i] * Cofactor(matrix, 0, i);
    return result;
}

template<int N, class Matrix>
bool InvertByCofactors(Matrix& matrix) {
    float determinant = Determinant<N>(matrix);
    // Only a determinant of exactly 0 is refused; a nearly singular matrix still gets an inverse,
    // with very large elements.
    if (determinant == 0) return false;
    Matrix inverse;
    for (int i = 0; i < N; ++i) {
        // Row and column are swapped on purpose: the inverse is the transposed cofactors over the
        // determinant. It is built apart from the source, which every cofactor still reads.
        for (int j = 0; j < N; ++j) inverse[N * i + j] = Cofactor(matrix, j, i) / determinant;
    }
    matrix = inverse;
    return true;
}

template<int N, class Matrix>
Matrix Product(const Matrix& a, const Matrix& b) {
    // Collected in a separate matrix, so statements such as a = a * b work.
    Matrix result;
    for (int i = 0; i < N; ++i) {
        for (int j = 0; j < N; ++j) {
            float sum = 0;
            for (int k = 0; k < N; ++k) sum += a[N * i + k] * b[N * k + j];
            result[N * i + j] = sum;
        }
    }
    return result;
}

template<int N, class Matrix>
Matrix Transpose(const Matrix& matrix) {
    Matrix result;
    for (int i = 0; i < N; ++i) {
        for (int j = 0; j < N; ++j) result[N * i + j] = matrix[N * j + i];
    }
    return result;
}

/// Perpendicular to the triangle, of length 1 unless the triangle has no area.
Vector3f GetNormal(const Vector3f& a, const Vector3f& b, const Vector3f& c) {
    // The order of the corners decides the side: (0, 0, 0), (1, 0, 0), (0, 1, 0) gives (0, 0, 1).
    return Cross(b - a, c - a).Normalized();
}

} // namespace

Vector3f Vector3f::TransformBy(const Vector3f& point, const Matrix4f& matrix) {
    return RotateBy(point, matrix) + matrix.GetTranslation();
}

Vector3f Vector3f::RotateBy(const Vector3f& direction, const Matrix4f& matrix) {
    const auto& [x, y, z] = direction;
    return {x * matrix[0] + y * matrix[4] + z * matrix[8], x * matrix[1] + y * matrix[5] + z * matrix[9],
            x * matrix[2] + y * matrix[6] + z * matrix[10]};
}

void Vector3f::RotateAboutAxis(const Vector3f& axis, float angle, const Vector3f& centre) {
    Vector3f point = *this - centre;
    // The point is split into a part along the axis, which stays, and a radius, which turns within
    // its plane. (1, 0, 0) about Z by pi / 2 becomes (0, 1, 0). The axis must have a length, or
    // there is no plane to turn in.
    Vector3f normal = axis.Normalized();
    Vector3f alongAxis = normal * Dot(point, normal);
    Vector3f radius = point - alongAxis;
    *this = centre + alongAxis + radius * std::cos(angle) + Cross(normal, radius) * std::sin(angle);
}

int Vector3f::Compare(const Vector3f& a, const Vector3f& b, float tolerance) {
    for (auto axis : {&Vector3f::x, &Vector3f::y, &Vector3f::z}) {
        // Written as a negation so that a NaN counts as a difference. With a tolerance of 0.1, (1,
        // 2, 3) against (1.05, 1, 9) passes x and returns 1 for y, and z is not looked at.
        if (!(std::abs(a.*axis - b.*axis) < tolerance)) return a.*axis < b.*axis ? -1 : 1;
    }
    return 0;
}

float Vector3f::AngleBetween(const Vector3f& a, const Vector3f& b) {
    float lengths = a.GetLength() * b.GetLength();
    if (!(lengths > 0)) return 0;
    // Rounding can push the quotient for parallel vectors just past 1, where acos gives NaN; hence
    // the clamp. The result lies between 0 and pi.
    return float(std::acos(std::clamp(double(Dot(a, b)) / double(lengths), -1.0, 1.0)));
}

float Vector3f::SignedAngle(const Vector3f& u, const Vector3f& v, const Vector3f& n) {
    // The first argument stands for the sine and the second for the cosine, which holds when n has
    // length 1 and is perpendicular to both. X to Y about Z gives atan2(1, 0), pi / 2.
    return std::atan2(Dot(u, Cross(v, n)), Dot(u, v));
}

Vector3f Vector3f::ClosestPointOnSegment(const Vector3f& point, const Vector3f& a, const Vector3f& b) {
    Vector3f direction = b - a;
    float squaredLength = Dot(direction, direction);
    if (squaredLength == 0) return {};
    // The position along the segment, 0 at a and 1 at b. From (0, 0, 0) to (4, 0, 0), the point
    // (1, 3, 0) gives 4 / 16 = 0.25 and so (1, 0, 0); positions outside 0 to 1 end at a or b.
    float along = Dot(direction, point - a) / squaredLength;
    return a + direction * (along < 1 ? std::max(along, 0.0f) : 1);
}

Matrix4f Matrix4f::Translation(float x, float y, float z) {
    return {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, 1}};
}

Matrix4f Matrix4f::Scaling(float x, float y, float z) {
    return {{x, 0, 0, 0, 0, y, 0, 0, 0, 0, z, 0, 0, 0, 0, 1}};
}

Matrix4f Matrix4f::RotationX(float angle) {
    float c = std::cos(angle), s = std::sin(angle);
    return {{1, 0, 0, 0, 0, c, s, 0, 0, -s, c, 0, 0, 0, 0, 1}};
}

Matrix4f Matrix4f::RotationY(float angle) {
    float c = std::cos(angle), s = std::sin(angle);
    return {{c, 0, -s, 0, 0, 1, 0, 0, s, 0, c, 0, 0, 0, 0, 1}};
}

Matrix4f Matrix4f::RotationZ(float angle) {
    float c = std::cos(angle), s = std::sin(angle);
    return {{c, s, 0, 0, -s, c, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
}

Matrix4f Matrix4f::RotationAxis(const Vector3f& axis, float angle) {
    const auto& [x, y, z] = axis;
    float c = std::cos(angle), s = std::sin(angle), t = 1 - c;
    // For the axis (0, 0, 1) the first row is (c, -s, 0), where RotationZ has (c, s, 0). The axis
    // is not normalized here.
    return {{t * x * x + c, t * x * y - s * z, t * x * z + s * y, 0, //
             t * x * y + s * z, t * y * y + c, t * y * z - s * x, 0, //
             t * x * z - s * y, t * y * z + s * x, t * z * z + c, 0, //
             0, 0, 0, 1}};
}

Matrix4f Matrix4f::RotationEuler(const Vector3f& angles) {
    return RotationZ(angles.z) * RotationY(angles.y) * RotationX(angles.x);
}

Matrix4f Matrix4f::LookAt(const Vector3f& eye, const Vector3f& target, Vector3f up) {
    Vector3f forward = (target - eye).Normalized();
    Vector3f side = Cross(forward, up).Normalized();
    // The given up vector only needs to point roughly upwards; this makes it perpendicular to the
    // view. It must not be parallel to the view, or side and up both become 0.
    up = Cross(side, forward);
    Matrix4f turn{{side.x, up.x, -forward.x, 0, //
                   side.y, up.y, -forward.y, 0, //
                   side.z, up.z, -forward.z, 0, //
                   0, 0, 0, 1}};
    // The eye has to reach the origin before the turn. The directions stand in the columns of
    // turn, so a target 5 units away ends at (0, 0, -5).
    return Translation(-eye) * turn;
}

Matrix4f operator*(const Matrix4f& a, const Matrix4f& b) {
    return Product<4>(a, b);
}

void Matrix4f::ClearRotation() {
    // The first twelve floats are rows 0 to 2, so scale goes along with the rotation and the
    // translation row stays.
    std::copy_n(Identity().m, 12, m);
}

Vector3f Matrix4f::GetScale() const {
    // Lengths carry no sign, so a mirroring matrix reports positive scales.
    return {GetAxis(0).GetLength(), GetAxis(1).GetLength(), GetAxis(2).GetLength()};
}

Matrix4f Matrix4f::Normalize() const {
    Matrix4f result = *this;
    for (int row = 0; row < 3; ++row) {
        Vector3f axis = GetAxis(row).Normalized();
        std::copy_n(&axis.x, 3, result.m + 4 * row);
    }
    return result;
}

bool Matrix4f::HasScale() const {
    Vector3f excess = GetScale() - Vector3f{1, 1, 1};
    // Compares a squared distance, so the scales may be off by about 0.001 together: 1.002 on one
    // axis counts as scale, 1.0005 does not.
    return Dot(excess, excess) > 0.000001f;
}

float Matrix4f::GetDeterminant() const {
    return Determinant<4>(*this);
}

bool Matrix4f::IsFinite() const {
    return std::ranges::all_of(m, [](float element) { return std::isfinite(element); });
}

bool Matrix4f::IsValid() const {
    Vector3f scale = GetScale();
    // The determinant can overflow although each element is finite, so it is tested too. It may
    // still be 0, as with two parallel axes, so a valid matrix need not be invertible.
    return IsFinite() && std::isfinite(GetDeterminant()) && std::isnormal(scale.x) && std::isnormal(scale.y) &&
           std::isnormal(scale.z);
}

bool Matrix4f::Invert() {
    return InvertByCofactors<4>(*this);
}

Matrix4f Matrix4f::Transposed() const {
    return Transpose<4>(*this);
}

Vector3f Matrix4f::GetEulerAngles() const {
    Vector3f angles;
    // In the product built by RotationEuler, m[8] is the sine of Y, provided the axes have length
    // 1. The clamp absorbs rounding that would make asin return NaN.
    angles.y = std::asin(std::clamp(m[8], -1.0f, 1.0f));
    // The four elements read here all carry the cosine of Y as a factor; near 0 it leaves too
    // little of them to give an angle.
    if (std::cos(angles.y) > 0.005f) {
        angles.x = std::atan2(-m[9], m[10]);
        angles.z = -std::atan2(m[4], m[0]);
    } else {
        // X and Z turn about the same line, so all of it goes to Z.
        angles.z = std::atan2(m[1], m[5]);
    }
    return {WrapSigned(angles.x), WrapSigned(angles.y), WrapSigned(angles.z)};
}

// Looking along the downward direction itself, the angle is read from another axis.
float Matrix4f::GetAngleX() const {
    Vector3f down = -GetAxis(1);
    return WrapPositive(std::abs(down.x) < 0.9999f ? std::atan2(down.y, down.z) + Pi / 2 : std::atan2(m[5], m[6]));
}

float Matrix4f::GetAngleY() const {
    Vector3f down = -GetAxis(1);
    // RotationY leaves down where it is, so its x and z give no angle and the X axis is read
    // instead: a turn by a yields -a, wrapped.
    return WrapPositive(std::abs(down.y) < 0.9999f ? std::atan2(down.z, down.x) + Pi / 2 : std::atan2(m[2], m[0]));
}

float Matrix4f::GetAngleZ() const {
    Vector3f down = -GetAxis(1);
    // RotationZ(pi / 2) sends down to (1, 0, 0); atan2(1, 0) - pi is -pi / 2, which wraps to 3 pi
    // / 2.
    return WrapPositive(std::abs(down.z) < 0.9999f ? std::atan2(down.x, down.y) - Pi : std::atan2(m[8], m[9]));
}

Vector3f Matrix4f::TransformProjective(const Vector3f& point, float w) const {
    return Vector3f::TransformBy(point, *this) / (point.x * m[3] + point.y * m[7] + point.z * m[11] + w * m[15]);
}

Matrix3f operator*(const Matrix3f& a, const Matrix3f& b) {
    return Product<3>(a, b);
}

bool Matrix3f::Invert() {
    return InvertByCofactors<3>(*this);
}

Matrix3f Matrix3f::Transposed() const {
    return Transpose<3>(*this);
}

void BoundingBox::Union(const BoundingBox& other) {
    if (!other.valid) return;
    // Two opposite corners are enough because both boxes are aligned to the axes. If this box is
    // empty, the first call makes it valid.
    Include(other.minimum);
    Include(other.maximum);
}

void BoundingBox::Include(const Vector3f& point) {
    // An empty box takes the point as it is; otherwise its zero corners would pull the origin in.
    if (!valid) {
        *this = {point, point, true};
        return;
    }
    for (auto axis : {&Vector3f::x, &Vector3f::y, &Vector3f::z}) {
        minimum.*axis = std::min(minimum.*axis, point.*axis);
        maximum.*axis = std::max(maximum.*axis, point.*axis);
    }
}

void BoundingBox::Inflate(float margin) {
    if (!valid) return;
    minimum -= {margin, margin, margin};
    maximum += {margin, margin, margin};
}

bool BoundingBox::Overlaps(const BoundingBox& other) const {
    // Strict comparisons: boxes that only touch, such as 0 to 1 and 1 to 2, don't overlap.
    auto meet = [&](auto axis) { return minimum.*axis < other.maximum.*axis && other.minimum.*axis < maximum.*axis; };
    return valid && other.valid && meet(&Vector3f::x) && meet(&Vector3f::y) && meet(&Vector3f::z);
}

BoundingBox BoundingBox::Transformed(const Matrix4f& matrix) const {
    BoundingBox result;
    for (int corner = 0; valid && corner < 8; ++corner) {
        // Each bit of the number picks one side: corner 5 is maximum x, minimum y, maximum z. All
        // eight are needed, since a rotation can make any of them the outermost.
        Vector3f point{corner & 1 ? maximum.x : minimum.x, corner & 2 ? maximum.y : minimum.y,
                       corner & 4 ? maximum.z : minimum.z};
        result.Include(Vector3f::TransformBy(point, matrix));
    }
    return result;
}

void Polygon3f::ComputeNormal() {
    std::ranges::fill(normals, GetNormal(vertices[0], vertices[1], vertices[2]));
}

void Polygon3f::Transform(const Matrix4f& matrix, bool recomputeNormals) {
    // The corners have to move first, because ComputeNormal reads them.
    for (Vector3f& vertex : vertices) vertex.Transform(matrix);
    if (recomputeNormals) {
        ComputeNormal();
    } else {
        // Keeps separate normals per corner, but they stay perpendicular to the surface only under
        // rotation and equal scaling of all axes.
        for (Vector3f& normal : normals) normal = Vector3f::RotateBy(normal, matrix).Normalized();
    }
}

Plane Plane::FromPoints(const Vector3f& p1, const Vector3f& p2, const Vector3f& p3) {
    Vector3f normal = GetNormal(p1, p2, p3);
    // This d puts p1 at distance 0, and distances are positive on the side the normal points to.
    // Three points on one line give a plane of zeros.
    return {normal.x, normal.y, normal.z, -Dot(normal, p1)};
}

Frustum Frustum::FromMatrix(const Matrix4f& matrix) {
    // A point is visible where -w <= x <= w, -w <= y <= w and 0 <= z <= w; each bound is a plane.
    auto bound = [&](int column, float sign, float w) {
        auto at = [&](int row) { return w * matrix[4 * row + 3] + sign * matrix[4 * row + column]; };
        // Dividing by the normal's length turns GetDistance into a true distance, which Test needs
        // to compare with a radius.
        float scale = 1 / Vector3f{at(0), at(1), at(2)}.GetLength();
        return Plane{at(0) * scale, at(1) * scale, at(2) * scale, at(3) * scale};
    };
    return {{bound(0, 1, 1), bound(0, -1, 1), bound(1, 1, 1), bound(1, -1, 1), bound(2, -1, 1), bound(2, 1, 0)}};
}

Frustum Frustum::FromMatrixNearFar(const Matrix4f& matrix) {
    Frustum result = FromMatrix(matrix);
    std::swap(result.planes[4], result.planes[5]);
    return result;
}

Frustum::Result Frustum::Test(const Vector3f& centre, float radius) const {
    Result result = Inside;
    for (const Plane& plane : planes) {
        float distance = plane.GetDistance(centre);
        if (distance < -radius) return Outside;
        // No early return here, as a later plane may still put the sphere outside. For radius 2,
        // distance 5 leaves Inside, 1 means Intersecting and -3 returns Outside.
        if (std::abs(distance) < radius) result = Intersecting;
    }
    return result;
}

Rect Rect::Read(IO::StreamReader& reader, IO::StreamingContext& context, uint8_t& state) {
    Rect result;
    auto version = reader.ReadValue<uint8_t>();
    if (version == 1 || version == 2) {
        result.valid = reader.ReadValue<bool>();
        if (result.valid) {
            // The sides are stored only for a valid rectangle, in this order, and the state byte
            // follows in either case.
            for (auto side : {&Rect::left, &Rect::top, &Rect::right, &Rect::bottom}) {
                result.*side = reader.ReadValue<int32_t>();
            }
        }
        state = reader.ReadValue<uint8_t>();
        // One test covers all the reads above. An error or an unknown version ends below, where
        // the context is marked failed and the caller gets an empty rectangle and state 0.
        if (!reader.HasError()) return result;
    }
    context.SetFailed();
    state = 0;
    return {};
}

bool IsInsideQuad(Vector2f point, const Vector2f (&corners)[4]) {
    bool inside = false;
    for (int i = 0; i < 4; ++i) {
        Vector2f a = corners[i], b = corners[(i + 3) % 4];
        // Edges that don't cross the point's height are skipped, so the division below never has
        // b.y - a.y = 0, and a corner at that height isn't counted twice by a side passing through
        // it.
        if ((point.y > a.y) == (point.y > b.y)) continue;
        // Each crossing to the left of the point flips the answer. In a square from (0, 0) to (4,
        // 4), the point (1, 2) has one, at x = 0, and is inside; (5, 2) has two and is outside.
        inside ^= point.x > a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x);
    }
    return inside;
}

} // namespace Core::Types::Composite
