/*
 * Checks the geometry types, mostly against values that can be worked out by hand. Vectors are
 * treated as rows: in a * b the matrix a acts first, and elements 3, 7, 11 and 15 produce the
 * divisor of a projective transform. Positive angles of RotationX, RotationY and RotationZ turn y
 * to z, z to x and x to y. Tests that chain matrices depend on both conventions, so a change to
 * either shows up in several of them.
 */
#include "Core/Types/Composite.h"

#include "Core/IO/StreamReader.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace Core::Types::Composite;

namespace {

constexpr float HalfPi = std::numbers::pi_v<float> / 2;

void ExpectNear(const Vector3f& actual, const Vector3f& expected, float tolerance = 1e-5f) {
    EXPECT_EQ(Vector3f::Compare(actual, expected, tolerance), 0)
        << "(" << actual.x << ", " << actual.y << ", " << actual.z << ") instead of (" << expected.x << ", "
        << expected.y << ", " << expected.z << ")";
}

void ExpectNear(const Matrix4f& actual, const Matrix4f& expected) {
    // Compared one by one so that a failure names the element.
    for (int i = 0; i < 16; ++i) EXPECT_NEAR(actual[i], expected[i], 1e-5f) << "element " << i;
}

} // namespace

TEST(CompositeTest, ProductsSayWhichMatrixComesFirst) {
    Matrix4f move = Matrix4f::Translation(1, 0, 0), turn = Matrix4f::RotationZ(HalfPi);
    Matrix4f turnThenMove, result = move;
    // In the static Multiply the last matrix acts first: (1, 0, 0) turns to (0, 1, 0) and then
    // moves to (1, 1, 0).
    Matrix4f::Multiply(turnThenMove, move, turn);
    ExpectNear(Vector3f::TransformBy({1, 0, 0}, turnThenMove), {1, 1, 0});
    // Here the matrix's own effect comes first: (1, 0, 0) moves to (2, 0, 0) and then turns to (0,
    // 2, 0).
    result.MultiplyInPlace(turn);
    ExpectNear(Vector3f::TransformBy({1, 0, 0}, result), {0, 2, 0});
    result = move;
    // MultiplyInto puts its argument first, the reverse of MultiplyInPlace.
    Matrix4f::MultiplyInto(result, turn);
    EXPECT_EQ(result, turnThenMove);
}

TEST(CompositeTest, RotationsTurnTheirWay) {
    const Vector3f x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    ExpectNear(Vector3f::TransformBy(y, Matrix4f::RotationX(HalfPi)), z);
    ExpectNear(Vector3f::TransformBy(z, Matrix4f::RotationY(HalfPi)), x);
    ExpectNear(Vector3f::TransformBy(x, Matrix4f::RotationZ(HalfPi)), y);
    for (float angle : {0.4f, -2.0f}) {
        // RotationAxis turns in the opposite sense to the functions for single axes, hence the
        // negated angle.
        ExpectNear(Matrix4f::RotationAxis(x, angle), Matrix4f::RotationX(-angle));
        ExpectNear(Matrix4f::RotationAxis(y, angle), Matrix4f::RotationY(-angle));
        ExpectNear(Matrix4f::RotationAxis(z, angle), Matrix4f::RotationZ(-angle));
    }
    Vector3f point{2, 1, 5};
    // The axis has length 3 and must not scale the point. Seen from the centre (1, 1, 0), the
    // offset (1, 0, 5) turns to (0, 1, 5), which gives (1, 2, 5).
    point.RotateAboutAxis({0, 0, 3}, HalfPi, {1, 1, 0});
    ExpectNear(point, {1, 2, 5});
}

TEST(CompositeTest, EulerAnglesComeBack) {
    // The middle angles stay within a quarter turn either way, where the decomposition gives back
    // the same three angles.
    for (Vector3f angles : {Vector3f{0.3f, -0.7f, 1.1f}, {-3, 1.5f, -2.5f}, {0, 0, 3}}) {
        ExpectNear(Matrix4f::RotationEuler(angles).GetEulerAngles(), angles, 1e-4f);
    }
    // Z and X turn about the same line here.
    ExpectNear(Matrix4f::RotationEuler({0.1f, HalfPi, 0.4f}).GetEulerAngles(), {0, HalfPi, 0.5f}, 1e-3f);
}

TEST(CompositeTest, AnglesOfTheDownwardDirection) {
    // A turn about an axis is seen against its sense.
    for (float angle : {0.5f, 2.0f, 4.0f, 6.0f}) {
        // The angles run from 0 to a full turn, so a turn by 0.5 reads as about 5.783.
        float expected = 2 * std::numbers::pi_v<float> - angle;
        EXPECT_NEAR(Matrix4f::RotationX(angle).GetAngleX(), expected, 1e-5f);
        EXPECT_NEAR(Matrix4f::RotationY(angle).GetAngleY(), expected, 1e-5f);
        EXPECT_NEAR(Matrix4f::RotationZ(angle).GetAngleZ(), expected, 1e-5f);
    }
    // No turn reads as 0, not as a full circle.
    EXPECT_EQ(Matrix4f::Identity().GetAngleZ(), 0);
}

TEST(CompositeTest, InversesAndDeterminants) {
    Matrix4f matrix = Matrix4f::Scaling(2, 3, 4) * Matrix4f::RotationEuler({1, 2, 3}) * Matrix4f::Translation(5, 6, 7);
    matrix[3] = 0.5f; // a projective part too
    EXPECT_TRUE(matrix.IsValid());
    Matrix4f inverse = matrix;
    ASSERT_TRUE(inverse.Invert());
    ExpectNear(matrix * inverse, Matrix4f::Identity());

    EXPECT_NEAR(Matrix4f::RotationX(HalfPi).GetDeterminant(), 1, 1e-6f);
    // A mirroring matrix has a negative determinant.
    EXPECT_EQ(Matrix4f::Scaling(-1, 1, 1).GetDeterminant(), -1);

    Matrix4f flat = Matrix4f::Scaling(1, 0, 1);
    EXPECT_FALSE(flat.IsValid());
    EXPECT_FALSE(flat.Invert());
    // A failed Invert leaves the matrix as it was.
    EXPECT_EQ(flat, Matrix4f::Scaling(1, 0, 1));
}

TEST(CompositeTest, ScaleOfAMatrix) {
    EXPECT_FALSE(Matrix4f::RotationEuler({1, 2, 3}).HasScale());
    EXPECT_TRUE(Matrix4f::Scaling(1, 1, 1.01f).HasScale());
    Matrix4f turn = Matrix4f::RotationY(0.3f), scaled = Matrix4f::Scaling(2, 3, 4) * turn;
    // The scaling stands on the left and so acts before the turn; Normalize takes it out and
    // leaves the turn alone.
    ExpectNear(scaled.GetScale(), {2, 3, 4});
    ExpectNear(scaled.Normalize(), turn);
}

TEST(CompositeTest, LookAtPutsTheTargetAheadWithoutScaling) {
    Vector3f eye{1, 2, 3}, up{1, 5, 0}; // neither of length 1 nor perpendicular
    Matrix4f view = Matrix4f::LookAt(eye, {1, 2, -7}, up);
    EXPECT_FALSE(view.HasScale());
    ExpectNear(Vector3f::TransformBy(eye, view), {0, 0, 0});
    // The view looks along negative z, so a target 10 units away lands at -10.
    ExpectNear(Vector3f::TransformBy({1, 2, -7}, view), {0, 0, -10});
    // RotateBy leaves out the translation. The given up vector leans, so after the turn it need
    // only have no sideways part and point upwards.
    Vector3f above = Vector3f::RotateBy(up, view);
    EXPECT_NEAR(above.x, 0, 1e-5f);
    EXPECT_GT(above.y, 0);
}

TEST(CompositeTest, VectorAngles) {
    EXPECT_NEAR(Vector3f::AngleBetween({2, 0, 0}, {0, 0, -1}), HalfPi, 1e-6f);
    // A zero vector has no direction; the angle is defined as 0.
    EXPECT_EQ(Vector3f::AngleBetween({0, 0, 0}, {1, 0, 0}), 0);
    // The third vector is the side from which the turn is seen, so reversing it flips the sign.
    EXPECT_NEAR(Vector3f::SignedAngle({1, 0, 0}, {0, 1, 0}, {0, 0, 1}), HalfPi, 1e-6f);
    EXPECT_NEAR(Vector3f::SignedAngle({1, 0, 0}, {0, 1, 0}, {0, 0, -1}), -HalfPi, 1e-6f);
}

TEST(CompositeTest, ClosestPointStaysOnTheSegment) {
    const Vector3f a{1, 0, 0}, b{5, 0, 0};
    EXPECT_EQ(Vector3f::ClosestPointOnSegment({2, 9, 9}, a, b), (Vector3f{2, 0, 0}));
    EXPECT_EQ(Vector3f::ClosestPointOnSegment({-2, 9, 9}, a, b), a);
    EXPECT_EQ(Vector3f::ClosestPointOnSegment({8, 9, 9}, a, b), b);
    // A segment without length yields the zero vector, not its end point.
    EXPECT_EQ(Vector3f::ClosestPointOnSegment({8, 9, 9}, a, a), Vector3f());
}

TEST(CompositeTest, CompareIsDecidedByTheFirstAxisOutsideTheTolerance) {
    // x differs by 0.0001, which is within the tolerance, so y decides: 2 is less than 5. That z
    // points the other way no longer matters.
    EXPECT_EQ(Vector3f::Compare({1, 2, 3}, {1.0001f, 5, 0}, 0.001f), -1);
    EXPECT_EQ(Vector3f::Compare({1, 2, 3}, {1.0001f, 2, 0}, 0.001f), 1);
}

TEST(CompositeTest, BoxesGrow) {
    BoundingBox box;
    // An empty box stays empty when inflated or joined with another empty one; otherwise it would
    // start to cover the origin.
    box.Inflate(1);
    box.Union(BoundingBox());
    EXPECT_FALSE(box.valid);
    box.Include({1, 2, 3});
    box.Union({{0, 5, 3}, {4, 6, 3}, true});
    box.Inflate(1);
    // The point and the second box together span (0, 2, 3) to (4, 6, 3), and inflating adds 1 on
    // each side.
    EXPECT_EQ(box.minimum, (Vector3f{-1, 1, 2}));
    EXPECT_EQ(box.maximum, (Vector3f{5, 7, 4}));
    // The quarter turn takes (x, y) to (-y, x), so y from 1 to 7 becomes x from -7 to -1. The
    // result is again aligned with the axes.
    BoundingBox turned = box.Transformed(Matrix4f::RotationZ(HalfPi));
    ExpectNear(turned.minimum, {-7, -1, 2});
    ExpectNear(turned.maximum, {-1, 5, 4});
}

TEST(CompositeTest, TriangleNormalsFollowTheirCorners) {
    Polygon3f triangle{{{0, 0, 0}, {2, 0, 0}, {0, 2, 0}}, {}};
    triangle.ComputeNormal();
    EXPECT_EQ(triangle.normals[2], (Vector3f{0, 0, 1}));
    // The last corner (0, 2, 0) turns to (0, 0, 2) and moves to (0, 0, 11). The normal takes part
    // in the turn but not in the move.
    triangle.Transform(Matrix4f::RotationX(HalfPi) * Matrix4f::Translation(0, 0, 9), false);
    ExpectNear(triangle.vertices[2], {0, 0, 11});
    ExpectNear(triangle.normals[0], {0, -1, 0});
    // Mirroring z alone would leave the normal (0, -1, 0) as it is. With true it fits the mirrored
    // corners instead: (2, 0, 0) x (0, 0, -2) points to positive y.
    triangle.Transform(Matrix4f::Scaling(1, 1, -1), true);
    ExpectNear(triangle.normals[0], {0, 1, 0});
}

TEST(CompositeTest, FrustumOfAProjection) {
    // The identity shows -1 to 1 across and 0 to 1 in depth.
    const Plane expected[] = {{1, 0, 0, 1}, {-1, 0, 0, 1}, {0, 1, 0, 1}, {0, -1, 0, 1}, {0, 0, 1, 0}, {0, 0, -1, 1}};
    // A point is inside a plane where a*x + b*y + c*z + d is not negative: the first plane keeps x
    // >= -1, the last z <= 1.
    Frustum frustum = Frustum::FromMatrixNearFar(Matrix4f::Scaling(1, 1, 1));
    for (int i = 0; i < 6; ++i) {
        const Plane& plane = frustum.planes[i];
        EXPECT_TRUE(plane.a == expected[i].a && plane.b == expected[i].b && plane.c == expected[i].c &&
                    plane.d == expected[i].d)
            << i;
    }
    // Half the size: planes stay of unit length.
    frustum = Frustum::FromMatrix(Matrix4f::Scaling(0.5f, 0.5f, 0.5f));
    // The visible space now reaches from -2 to 2 across and from 0 to 2 in depth. A sphere of
    // radius 0.5 is cut by the plane at x = -2 and lies outside from beyond -2.5.
    EXPECT_EQ(frustum.Test({0, 0, 1}, 0.5f), Frustum::Inside);
    EXPECT_EQ(frustum.Test({-2, 0, 1}, 0.5f), Frustum::Intersecting);
    EXPECT_EQ(frustum.Test({-2.6f, 0, 1}, 0.5f), Frustum::Outside);
    EXPECT_EQ(frustum.Test({0, 0, -0.6f}, 0.5f), Frustum::Outside);
    EXPECT_EQ(frustum.Test({0, 0, 2.6f}, 0.5f), Frustum::Outside);
}

TEST(CompositeTest, ProjectiveTransformDividesByDepth) {
    Matrix4f projection = Matrix4f::Identity();
    projection[11] = 1;
    projection[15] = 0;
    // Elements 11 and 15 make the divisor equal to z, so everything is divided by 2.
    EXPECT_EQ(projection.TransformProjective({2, 4, 2}), (Vector3f{1, 2, 1}));
}

TEST(CompositeTest, RectanglesIncludeBothEnds) {
    // Left and right are both 10 and both count, so the width is 10 - 10 + 1.
    EXPECT_EQ(Rect(10, 5, 10, 6).GetWidth(), 1);
    EXPECT_EQ(Rect(10, 5, 10, 6).GetHeight(), 2);
    EXPECT_EQ(Rect().GetWidth(), 0);
}

TEST(CompositeTest, StoredPlacements) {
    struct Case {
        std::string_view bytes;
        Rect expected;
        int state;
        bool failed;
    };
    using namespace std::string_view_literals;
    for (auto& [bytes, expected, state, failed] : {
             Case{"\1\1\2\0\0\0\3\0\0\0\xFF\xFF\xFF\xFF\5\0\0\0\7"sv, Rect(2, 3, -1, 5), 7, false},
             Case{"\2\0\1"sv, Rect(), 1, false},
             Case{"\3\0\1"sv, Rect(), 0, true},
             Case{"\1\1\2\0\0\0\3"sv, Rect(), 0, true},
         }) {
        // The sv literals keep their full length; plain C strings would end at the first zero
        // byte.
        Core::IO::MemoryStreamReader reader(std::as_bytes(std::span(bytes)));
        Core::IO::StreamingContext context;
        // No case expects 9, so Read has to set the state even when it fails.
        uint8_t actualState = 9;
        EXPECT_EQ(Rect::Read(reader, context, actualState), expected);
        EXPECT_EQ(actualState, state);
        EXPECT_EQ(context.HasFailed(), failed);
    }
}

TEST(CompositeTest, InsideOfAQuad) {
    // A quad with a notch at (0, 2). The point (0, 3) lies in the notch and is outside, though
    // between the arms. At x = 3 the right arm spans y from 3 to 3.5, so 3.2 is inside.
    const Vector2f arrow[] = {{0, 0}, {4, 4}, {0, 2}, {-4, 4}};
    EXPECT_TRUE(IsInsideQuad({0, 1}, arrow));
    EXPECT_FALSE(IsInsideQuad({0, 3}, arrow));
    EXPECT_TRUE(IsInsideQuad({3, 3.2f}, arrow));
    EXPECT_FALSE(IsInsideQuad({5, 1}, arrow));
}
