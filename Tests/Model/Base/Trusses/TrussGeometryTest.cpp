/*
 * Checks the bodies built for truss shapes mostly by geometry, with literal numbers only for key
 * hashes, volumes and counts. A test takes a shape from MakeShape, changes a few fields and has
 * Build turn it into a BodyModel. It then compares the triangle corners and normals of that model
 * with the assembly lines along its chords and the assembly points at its joints, or counts
 * polygons. The tests share no state, so each can run alone and in any order. Sizes are in metres
 * and angles in degrees.
 */
#include "Model/Base/Trusses/TrussGeometry.h"

#include "Model/Base/GeometryCheck.h"

#include <gtest/gtest.h>

#include <random>

namespace Model::Base {
namespace {

using Core::Types::Ref;
using Core::Types::Composite::Vector3f;
using enum TrussShape::Types;
using enum TrussShape::EndingStyles;
using enum TrussShape::BracingPatterns;

// A wall of ten sides with two triangles each takes 20. The exact polygon counts below rest on
// these two numbers, so another number of sides per tube has to be entered here too.
constexpr uint32_t BraceTriangles = 20, ChordTriangles = 40;

/// Of a rectangular section of 2 m unless the test changes it.
TrussShape MakeShape(TrussShape::Types type) {
    // Several expectations are derived from these numbers: half the width, 0.17, gives the centre
    // line of a curve or a leg, and the length of 2 puts the ends of a straight section at x = -1
    // and 1.
    return {.type = type,
            .tubeDiameter = 0.05f,
            .braceDiameter = 0.02f,
            .width = 0.34f,
            .height = 0.34f,
            .length = 2,
            .circleDiameter = 6,
            .arms = {1, 1, 1, 1, 1, 1}};
}

// Runs all three steps whatever the type is, so a caller needn't know which of them handles it.
// The exact counts in the tests hold only if the steps not concerned add nothing. A shape that
// isn't finite skips them and yields the model of an untouched builder.
Ref<const BodyModel> Build(const TrussShape& shape) {
    BodyModelBuilder builder;
    if (shape.IsFinite()) {
        TrussGeometry::AddSection(shape, builder);
        TrussGeometry::AddCorner(shape, builder);
        TrussGeometry::AddAngle(shape, builder);
    }
    return builder.Finish();
}

// Measures to the segment, not to the endless line: for a point beyond an end the distance is that
// to the end itself. A corner that sticks out past a chord is therefore noticed.
float GetDistance(const Vector3f& point, const BodyModel::AssemblyLine& line) {
    return (point - Vector3f::ClosestPointOnSegment(point, line.Start, line.End)).GetLength();
}

TEST(TrussGeometryTest, ShapesHaveTheirKeys) {
    // The hashes are literals, so a change in the default values, in what enters the key or in how
    // it is hashed shows up here.
    EXPECT_EQ(TrussShape().GetKey().GetHash(), 0x1A13E147u);
    TrussShape shape = MakeShape(RectangularSection);
    shape.color = 0x00C8C8DC;
    std::ranges::fill(shape.arms, 0.0f);
    EXPECT_EQ(shape.GetKey().GetHash(), 0x69D947ADu);
}

// 10-sided prisms: the area of the section times the length of the chords' polygons.
TEST(TrussGeometryTest, CurvedChordsAreClosedTubes) {
    // The area of a ten-sided section with radius 0.025 is 5 * 0.025² * sin 36° = 0.001837. The
    // bar runs at radius 3 - 0.025 = 2.975, and a quarter circle of that is 4.67 m long, giving
    // 0.00858. The four chords of the rectangle lie on average at 3 - 0.17 = 2.83, which makes 4 *
    // 4.445 = 17.78 m and, with the slightly shorter polygon, 0.03265.
    for (auto [type, volume] : {std::pair{BarSection, 0.00858}, {RectangularSection, 0.03265}}) {
        TrussShape shape = MakeShape(type);
        shape.circleAngle = 90;
        // Only the chords are in the expected volume, so nothing may be left of the braces.
        shape.braceDiameter = 0;
        std::ranges::fill(shape.bracings, NoBracing);
        Ref<const BodyModel> model = Build(shape);
        // Comes before the volume because the volume of a mesh has a meaning only when its surface
        // is closed.
        GeometryCheck::ExpectClosed(*model);
        EXPECT_NEAR(GeometryCheck::GetVolume(*model), volume, 0.000005);
    }
}

TEST(TrussGeometryTest, FacesGetTheirBraces) {
    struct Case {
        TrussShape::BracingPatterns pattern;
        uint32_t wanted, braces;
    };
    // The numbers are the count asked for and the braces that each face gets. A count of 0 leaves
    // the choice to the builder. Zigzag keeps a given count, while the patterns with rungs may end
    // up with fewer: 5 becomes 4 and 4 becomes 3.
    for (const Case& sample : {Case{Zigzag, 0, 6},
                               {Rungs, 0, 6},
                               {AlternatingRungs, 0, 11},
                               {ZigzagWithRungs, 0, 9},
                               {NoBracing, 5, 0},
                               {Zigzag, 3, 3},
                               {Zigzag, 20, 20},
                               {ZigzagWithRungs, 5, 4},
                               {AlternatingRungs, 4, 3}}) {
        TrussShape shape = MakeShape(RectangularSection);
        std::ranges::fill(shape.bracings, sample.pattern);
        std::ranges::fill(shape.bracingCounts, sample.wanted);
        // Each of the two ends has a frame of four braces, 160 triangles in all. With six braces
        // per face, the first case comes to 4 * (40 + 6 * 20) + 160 = 800.
        const uint32_t ends = 2 * 4 * BraceTriangles;
        EXPECT_EQ(Build(shape)->GetPolygonCount(), 4 * (ChordTriangles + sample.braces * BraceTriangles) + ends)
            << uint32_t(sample.pattern) << ' ' << sample.wanted;
    }
}

TEST(TrussGeometryTest, BracesRunFromChordToChord) {
    for (TrussShape::Types type : {LadderSection, TriangularSection, FoldingSection, RectangularSection,
                                   TriangularSectionIn, TriangularSectionOut, TriangularAngle, RectangularAngle}) {
        for (float angle : {0.0f, 90.0f}) {
            SCOPED_TRACE(testing::Message() << uint32_t(type) << " at " << angle);
            TrussShape shape = MakeShape(type);
            shape.circleAngle = angle;
            shape.endings = CrossBraces;
            Ref<const BodyModel> model = Build(shape);
            uint32_t braceCorners = 0;
            for (uint32_t i = 0; i < model->Positions.GetCount(); ++i) {
                // Stepping back from a corner of a brace's wall by the brace's radius, against the
                // normal, lands on the axis of the brace. Since a brace has corners only at its
                // two ends, that point has to lie on the axis of a chord.
                const Vector3f axis = model->Positions[i] - model->Normals[i] * (shape.braceDiameter / 2);
                // Both start far above the limits used below, so a model without assembly lines
                // fails instead of passing unnoticed.
                float fromAxis = 1, fromSurface = 1;
                for (const BodyModel::AssemblyLine& chord : model->AssemblyLines) {
                    fromAxis = std::min(fromAxis, GetDistance(axis, chord));
                    fromSurface = std::min(fromSurface, GetDistance(model->Positions[i], chord));
                }
                braceCorners += fromAxis < 0.0001f;
                // What isn't the corner of a brace must belong to a chord. The limit is 0.0375
                // rather than the radius of 0.025, because a tube cut for a right-angled joint
                // reaches 0.025 * √2 = 0.0354 from the end of its axis.
                ASSERT_TRUE(fromAxis < 0.0001f || fromSurface < shape.tubeDiameter * 0.75f) << fromAxis;
            }
            // Without a minimum, a body that has lost its braces would pass, as the corners of its
            // chords satisfy the check above.
            EXPECT_GT(braceCorners, 500u);
        }
    }
}

/// The corners of a chord's tube at one of its ends, as seen from there.
std::vector<Vector3f> GetRim(const BodyModel& model, const Vector3f& end, const Vector3f& direction, float diameter) {
    // Holds offsets from the end, not positions, so a plane through the end can be tested with a
    // dot product alone. Corners shared by neighbouring triangles appear several times.
    std::vector<Vector3f> rim;
    // Three positions in a row form a triangle, and a triangle is taken or rejected as a whole.
    for (uint32_t i = 0; i < model.Positions.GetCount(); i += 3) {
        Vector3f offsets[3];
        bool isWall = true;
        for (uint32_t k = 0; k < 3; ++k) {
            offsets[k] = model.Positions[i + k] - end;
            // Leaves the part of the offset that is square to the chord. On the chord's own wall
            // it equals the normal times the radius. A cap fails because its normal runs along the
            // chord, and a parallel chord because it lies too far to the side.
            const Vector3f radius = offsets[k] - direction * Dot(offsets[k], direction);
            isWall &= (radius - model.Normals[i + k] * (diameter / 2)).GetLength() < 0.0001f;
        }
        // The triangles of a wall reach from one end to the other, so the corners at the far end
        // have to be sorted out by distance.
        if (isWall)
            std::ranges::copy_if(offsets, std::back_inserter(rim),
                                 [&](const Vector3f& offset) { return offset.GetLength() < diameter; });
    }
    return rim;
}

TEST(TrussGeometryTest, ChordsThatAreCutMeetInOnePlane) {
    uint32_t cuts = 0;
    for (const TrussType& type : TrussType::GetAll()) {
        TrussShape shape = MakeShape(type.type);
        shape.circleAngle = 100;
        shape.braceDiameter = 0;
        Ref<const BodyModel> model = Build(shape);
        // An end of a chord with its direction pointing out of the tube. The plane tested passes
        // through the end's own point, since the rim is relative to it. An empty rim would lie in
        // any plane, which is why such ends aren't collected.
        struct End {
            Vector3f point, direction;
            std::vector<Vector3f> rim;
            bool LiesInPlane(const Vector3f& normal) const {
                return std::ranges::all_of(rim, [&](const Vector3f& p) { return std::abs(Dot(p, normal)) < 0.0001f; });
            }
        };
        std::vector<End> ends;
        for (const auto& [start, end] : model->AssemblyLines) {
            const Vector3f direction = (end - start).Normalized();
            // The start gets the reversed direction, so that both ends look outwards and the two
            // chords of a joint can be compared.
            for (auto [point, into] : {std::pair{start, -direction}, {end, direction}}) {
                std::vector<Vector3f> rim = GetRim(*model, point, into, shape.tubeDiameter);
                if (!rim.empty()) ends.push_back({point, into, std::move(rim)});
            }
        }
        for (const End& end : ends) {
            // A rim square to its chord is a plain end and needs no partner.
            if (end.LiesInPlane(end.direction)) continue;
            ++cuts;
            // The first and the last cut of a curved truss belong to the next truss.
            const bool isOuter = std::ranges::any_of(model->AssemblyPoints, [&](const auto& point) {
                return (point.Position - end.point).GetLength() < shape.width;
            });
            EXPECT_TRUE(isOuter || std::ranges::any_of(ends,
                                                       [&](const End& mate) {
                                                           // For two outward unit directions, their difference
                                                           // is the normal of the plane that mirrors one tube
                                                           // into the other: (1, 0, 0) and (0, 0, 1) give (1,
                                                           // 0, -1), the plane x = z. Equal directions would
                                                           // give a zero normal, in whose "plane" everything
                                                           // lies, hence the check of its length.
                                                           const Vector3f normal = end.direction - mate.direction;
                                                           return &mate != &end &&
                                                                  (mate.point - end.point).GetLength() < 0.0001f &&
                                                                  normal.GetLength() > 0.0001f &&
                                                                  end.LiesInPlane(normal) && mate.LiesInPlane(normal);
                                                       }))
                << uint32_t(type.type);
        }
    }
    // Makes sure that the loop has really met cut chords, as it demands nothing of square ones.
    EXPECT_GT(cuts, 500u);
}

TEST(TrussGeometryTest, OtherTrussesJoinAtTheEndsOfTheArms) {
    for (const TrussType& type : TrussType::GetAll()) {
        // An empty list of arms marks a type that isn't a corner.
        if (!*type.arms) continue;
        TrussShape shape = MakeShape(type.type);
        // Height and width differ, and so do all arms, from 1 to 1.5. A mix-up of two of them then
        // changes a position that is checked.
        shape.height = 0.4f;
        for (int arm = 0; arm < 6; ++arm) shape.arms[arm] = 1 + 0.1f * float(arm);
        Ref<const BodyModel> model = Build(shape);
        uint32_t arms = 0;
        for (int arm = 0; arm < 6; ++arm) arms += type.HasArm(TrussShape::Arm(arm));
        EXPECT_EQ(model->AssemblyPoints.GetCount(), arms) << uint32_t(type.type);
        for (const BodyModel::AssemblyPoint& point : model->AssemblyPoints) {
            static constexpr Vector3f directions[] = {{0, 0, -1}, {1, 0, 0},  {0, 0, 1},
                                                      {-1, 0, 0}, {0, -1, 0}, {0, 1, 0}};
            // The directions stand in the order of the arms, so the index found is the arm. An
            // unknown direction gives 6, and the assertion stops the test before that is used as
            // an index.
            const auto arm = std::ranges::find(directions, point.Direction) - directions;
            ASSERT_LT(arm, 6);
            EXPECT_TRUE(type.HasArm(TrussShape::Arm(arm)));
            // The part of the position along the arm is its length: arm 1 points to +X and has to
            // end at x = 1.1.
            EXPECT_NEAR(Dot(point.Position, point.Direction), shape.arms[arm], 0.00001f);
        }
    }
}

TEST(TrussGeometryTest, ShortArmsHaveNoEndFrame) {
    auto count = [](float north, TrussShape::EndingStyles endings) {
        TrussShape shape = MakeShape(Rectangular2Way);
        shape.arms[TrussShape::North] = north;
        shape.endings = endings;
        return Build(shape)->GetPolygonCount();
    };
    // Four uprights and the six braces of the block, an end frame for the east arm.
    const uint32_t without = 8 * ChordTriangles + (4 + 6 + 4) * BraceTriangles;
    // The bare corner has 8 * 40 + 14 * 20 = 600 triangles, and the north frame adds 80. At 0.28
    // the two styles differ: the arm is still too short for a brace frame but long enough for a
    // tube frame.
    EXPECT_EQ(count(0.28f, BraceFrame), without);
    EXPECT_EQ(count(0.3f, BraceFrame), without + 4 * BraceTriangles);
    EXPECT_EQ(count(0.26f, TubeFrame), without);
    EXPECT_EQ(count(0.28f, TubeFrame), without + 4 * BraceTriangles);
}

TEST(TrussGeometryTest, PlatesLieFlushWithTheEnds) {
    for (auto [endings, plates] :
         {std::pair{BarFrame, 0}, {CornerPlates, 4}, {SidePlates, 2}, {TopBottomPlates, 2}, {AllEdgePlates, 4}}) {
        for (float angle : {0.0f, 180.0f}) {
            TrussShape shape = MakeShape(RectangularSection);
            shape.endings = endings;
            shape.circleAngle = angle;
            Ref<const BodyModel> model = Build(shape);
            GeometryCheck::ExpectSound(*model);
            // The ends of a half circle are at z = 0 and face -Z.
            int atPlates = 0;
            float farthest = -2;
            for (const Vector3f& position : model->Positions) {
                // How far a corner lies beyond the end of the truss, negative inside it. The
                // straight section ends at x = -1 and 1, so one formula serves both ends.
                const float outward = angle == 0 ? std::abs(position.x) - 1 : -position.z;
                // One face of each plate lies 3 mm inside the end. BarFrame has no plates and
                // shows that nothing else has corners at that depth.
                if (std::abs(outward + 0.003f) < 0.00001f) ++atPlates;
                farthest = std::max(farthest, outward);
            }
            // A box has 12 corners of triangles on each face's plane for the sides and 6 for the face.
            EXPECT_EQ(atPlates, 2 * plates * 18) << uint32_t(endings) << ' ' << angle;
            EXPECT_LT(farthest, 0.0015f);
        }
    }
}

TEST(TrussGeometryTest, SharpAnglesStayPossible) {
    // Close to 0 and 360 the legs nearly fall together, where a cut between them would run very
    // far out. The limit on the radius catches that.
    for (float angle : {0.0f, 0.01f, 5.0f, 90.0f, 180.0f, 359.99f}) {
        TrussShape shape = MakeShape(RectangularAngle);
        shape.circleAngle = angle;
        Ref<const BodyModel> model = Build(shape);
        GeometryCheck::ExpectSound(*model);
        EXPECT_LT(model->BoundsRadius, 4) << angle;
        // Both angles give a straight piece, with a leg of 2 m to each side.
        if (angle == 0 || angle == 180) {
            EXPECT_NEAR(model->AssemblyPoints[0].Position.x, 2, 0.00001f);
            EXPECT_NEAR(model->AssemblyPoints[1].Position.x, -2, 0.00001f);
        }
        if (angle == 90) {
            // Along the centre line the leg ends half a width before its length: 2 - 0.34 / 2 =
            // 1.83.
            EXPECT_NEAR(model->AssemblyPoints[1].Position.z, 2 - 0.17f, 0.00001f);
        }
    }
    // A corner of a triangle, with legs that are too short for it, and a sharp one whose legs are long.
    for (auto [angle, length] : {std::pair(60.0f, 0.5f), {10.0f, 5.0f}}) {
        TrussShape shape = MakeShape(RectangularAngle);
        shape.circleAngle = angle;
        shape.length = length;
        Ref<const BodyModel> model = Build(shape);
        const auto& legs = model->AssemblyPoints;
        // The directions at the two ends enclose the angle asked for, even where the legs can't
        // keep their length: 60° gives a product of 0.5.
        EXPECT_NEAR(Dot(legs[0].Direction, legs[1].Direction), std::cos(angle * Core::Types::Degree), 0.00001f);
    }
}

TEST(TrussGeometryTest, AnySizesMakeASoundBody) {
    // The fixed seed repeats the same shapes in every run. The calls in the braces below are
    // evaluated from left to right, so adding or moving one changes all shapes after it.
    std::mt19937 random(7);
    const float sizes[] = {0, 1e-9f, 0.01f, 0.05f, 0.3f, 2, 1000, -1, 720, NAN, INFINITY};
    // Three picks of four come from the first six, usable sizes, the rest from the whole list. If
    // extremes were as frequent as the others, few shapes would have enough usable sizes to build
    // anything.
    auto pick = [&] { return sizes[random() % 4 ? random() % 6 : random() % std::size(sizes)]; };
    for (int round = 0; round < 40; ++round) {
        for (const TrussType& type : TrussType::GetAll()) {
            TrussShape shape{.type = type.type,
                             .endings = TrussShape::EndingStyles(random() % 9),
                             .tubeDiameter = pick(),
                             .braceDiameter = pick(),
                             .width = pick(),
                             .height = pick(),
                             .length = pick(),
                             .circleAngle = pick(),
                             .circleDiameter = pick()};
            for (float& arm : shape.arms) arm = pick();
            for (auto& pattern : shape.bracings) pattern = TrussShape::BracingPatterns(random() % 6);
            // One count in three is an arbitrary 32-bit number. The limit on polygons below
            // therefore also proves that the builder bounds what it is asked for.
            for (uint32_t& count : shape.bracingCounts) count = random() % 3 ? 0 : random();
            Ref<const BodyModel> model = Build(shape);
            EXPECT_LE(model->GetPolygonCount(), 100'000u);
            for (const Vector3f& position : model->Positions) ASSERT_TRUE(position.IsFinite());
        }
    }
}

} // namespace
} // namespace Model::Base
