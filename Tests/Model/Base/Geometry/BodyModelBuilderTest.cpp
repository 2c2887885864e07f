/*
 * Builds boxes, tubes, polygons, grids and quads and checks the finished models by their volume,
 * polygon count, normals, edges and texture coordinates. Shapes are added to a builder, which
 * Finish then turns into one model; after that the builder is spent, so each model gets a builder
 * of its own. Closed bodies are checked for being closed, open ones for being sound. A positive
 * volume means that the faces look outward, a negative one that they look inward.
 */
#include "Model/Base/Geometry/BodyModelBuilder.h"

#include "Core/Types/Random.h"
#include "Model/Base/GeometryCheck.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using namespace Core::Types::Composite;
using Core::Types::Ref;
using Tube = BodyModelBuilder::Tube;

namespace {

Ref<const BodyModel> Build(const Tube& tube) {
    BodyModelBuilder builder;
    builder.AddShapeBetweenPoints(tube);
    return builder.Finish();
}

Ref<const BodyModel> BuildBox(const Vector3f& size) {
    BodyModelBuilder builder;
    builder.AddBox(size);
    return builder.Finish();
}

} // namespace

TEST(BodyModelBuilderTest, BoxIsClosedAndTexturedInMetres) {
    Ref<const BodyModel> box = BuildBox({2, 3, 4});
    GeometryCheck::ExpectClosed(*box);
    // Six faces of two triangles each.
    EXPECT_EQ(box->GetPolygonCount(), 12u);
    EXPECT_NEAR(GeometryCheck::GetVolume(*box), 24, 0.00001);
    // On each face u runs along the tangent and v along normal x tangent, from 0 at the corner.
    for (uint32_t i = 0; i < box->Positions.GetCount(); ++i) {
        const Vector4f& t = box->Tangents[i];
        const Vector3f tangent{t.x, t.y, t.z}, bitangent = Cross(box->Normals[i], tangent);
        // Half the size of the box, which is centred on the origin. Where the tangent runs along
        // x, the corner at x = -1 gets u = -1 + 1 = 0 and the one at x = 1 gets u = 2, the length
        // in metres.
        const Vector3f half{1, 1.5f, 2};
        EXPECT_EQ(t.w, 1);
        EXPECT_NEAR(box->TextureCoordinates[i].x, Dot(box->Positions[i], tangent) + std::abs(Dot(half, tangent)), 1e-6);
        EXPECT_NEAR(box->TextureCoordinates[i].y, Dot(box->Positions[i], bitangent) + std::abs(Dot(half, bitangent)),
                    1e-6);
    }
}

TEST(BodyModelBuilderTest, FlatBoxIsOneFace) {
    const struct {
        Vector3f size, normal;
    } cases[] = {{{0, 1, 1}, {-1, 0, 0}}, {{1, 0, 1}, {0, 1, 0}}, {{1, 1, 0}, {0, 0, 1}}, {{1, 0, 0}, {0, 1, 0}}};
    for (const auto& [size, normal] : cases) {
        Ref<const BodyModel> box = BuildBox(size);
        EXPECT_EQ(box->GetPolygonCount(), 2u);
        // The last case is flat in two directions, so no single normal is right for it and just
        // its polygon count is checked.
        EXPECT_TRUE(box->Normals[0] == normal || size == Vector3f(1, 0, 0));
    }
}

TEST(BodyModelBuilderTest, TubesHaveTheirVolume) {
    // The first tube has ten sides: 20 triangles around and 10 on each end make 40. Its section is
    // 5 * 0.5² * sin 36° = 0.73473, times length 2 gives 1.46946, below the 1.5708 of a true
    // cylinder. With a quarter cut away the ten sides share the other 270 degrees at 27 each, and
    // the two closing faces add four triangles.
    const struct {
        Tube tube;
        uint32_t polygons;
        double volume;
    } cases[] = {
        {{.end = {0, 0, 2}, .startDiameter = 1, .endDiameter = 1}, 40, 1.46946},
        {{.end = {0, 0, 2}, .startDiameter = 1, .endDiameter = 1, .cutAway = 0.25f, .closeCut = true}, 44, 1.1350},
        {{.end = {0, 0, 2}, .startDiameter = 1, .endDiameter = 0.4f}, 40, 0.7641},
    };
    for (const auto& [tube, polygons, volume] : cases) {
        Ref<const BodyModel> model = Build(tube);
        GeometryCheck::ExpectClosed(*model);
        EXPECT_EQ(model->GetPolygonCount(), polygons);
        EXPECT_NEAR(GeometryCheck::GetVolume(*model), volume, 0.0001);
    }
}

TEST(BodyModelBuilderTest, TubesOfAllShapesAreClosed) {
    // The fixed seed gives the same tubes on each run. Numbers are drawn in the order of the
    // statements below, so adding or moving a draw changes the tubes that follow.
    Core::Types::Random random(7);
    // Picks one of 10001 even steps, both ends included: a remainder of 5000 between 1 and 5 gives
    // 3.
    auto next = [&](float low, float high) { return low + (high - low) * float(random.Next() % 10001) / 10000; };
    for (int i = 0; i < 200; ++i) {
        Tube tube{.start = {next(-5, 5), next(-5, 5), next(-5, 5)}, .startDiameter = next(0.1f, 2)};
        // Four directions lie along an axis, where finding a perpendicular is most delicate. The
        // fifth is free, and its fixed z of 0.3 keeps it from having no length.
        const Vector3f directions[] = {{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {0, -1, 0}, {next(-1, 1), next(-1, 1), 0.3f}};
        const Vector3f direction = directions[i % 5].Normalized();
        const float length = next(1, 5);
        tube.end = tube.start + direction * length;
        // Flat cones included; a cut that leaves the other end's plane alone is closed too.
        tube.endDiameter = i % 3 ? next(0.1f, 15) : tube.startDiameter;
        tube.sides = 8 + random.Next() % 20;
        tube.ovality = i % 4 ? 0 : next(0, 0.6f);
        tube.roll = next(-180, 180);
        tube.cutAway = i % 2 ? 0 : next(0.1f, 0.9f);
        tube.closeCut = true;
        // The start is tilted only when both diameters are equal, so tilted tubes here are never
        // cones.
        if (tube.endDiameter == tube.startDiameter) tube.startTilt = next(-20, 20);
        SCOPED_TRACE("tube " + std::to_string(i));
        Ref<const BodyModel> model = Build(tube);
        GeometryCheck::ExpectClosed(*model);
        // A tilted end reaches past the start plane on one side, so the extent along the axis says
        // nothing there.
        if (tube.startTilt != 0) continue;
        float low = 1e9f, high = -1e9f;
        for (const Vector3f& position : model->Positions) {
            // Measured along the axis from the start point, the model has to reach from 0 to the
            // length.
            low = std::min(low, Dot(position - tube.start, direction));
            high = std::max(high, Dot(position - tube.start, direction));
        }
        EXPECT_NEAR(low, 0, 0.001);
        EXPECT_NEAR(high, length, 0.001);
    }
}

TEST(BodyModelBuilderTest, LeavesOutWhatIsNoShape) {
    const float nan = std::nanf("");
    BodyModelBuilder builder;
    // In turn: no length, a coordinate that is not a number, no sides, no cells in one direction,
    // a size that is not a number, and no corners. None of them may leave a polygon behind or keep
    // the builder from finishing.
    builder.AddShapeBetweenPoints({.start = {1, 1, 1}, .end = {1, 1, 1}, .startDiameter = 1, .endDiameter = 2});
    builder.AddShapeBetweenPoints({.end = {1, nan, 1}, .startDiameter = 1, .endDiameter = 1});
    builder.AddShapeBetweenPoints({.end = {1, 1, 1}, .startDiameter = 1, .endDiameter = 1, .sides = 0});
    builder.AddGrid({}, {1, 0, 0}, {0, 0, 1}, 0, 4);
    builder.AddBox({1, nan, 1});
    builder.AddPolygon(nullptr, 0, false);
    Ref<const BodyModel> model = builder.Finish();
    EXPECT_EQ(model->GetPolygonCount(), 0u);
    EXPECT_EQ(model->Hash, 0xDDE5BD23);
    // A finished builder gives no second model, even when a shape is added in between.
    builder.AddBox({1, 1, 1});
    EXPECT_FALSE(builder.Finish());
}

TEST(BodyModelBuilderTest, MirroredBodiesStayOutward) {
    BodyModelBuilder builder;
    {
        // Mirroring along x reverses the winding of the triangles, so their corners have to change
        // order for the faces to look outward still. The transformation holds until the end of the
        // block.
        BodyModelBuilder::TransformationScope scope(builder,
                                                    Matrix4f::Scaling(-1, 1, 1) * Matrix4f::Translation(5, 0, 0));
        builder.AddShapeBetweenPoints({.end = {1, 2, 3}, .startDiameter = 1, .endDiameter = 0.5f});
        // The flag 1 marks the edge from the first corner to the second. This triangle is open and
        // has no tangents, unlike the tube before it.
        builder.AddTriangle(
            BodyModel::VNTEPolygon({{{0, 9, 0}, {1, 9, 0}, {0, 9, -1}}, {{0, 1, 0}, {0, 1, 0}, {0, 1, 0}}}, 1));
    }
    Ref<const BodyModel> model = builder.Finish();
    GeometryCheck::ExpectSound(*model);
    // x from 0 to 1 is mirrored and then moved by 5, which puts it between 4 and 5. Without the
    // mirroring the centre would lie beyond 5.
    EXPECT_LT(model->BoundsCenter.x, 5);
    // The edge from the first corner to the second is now the one that ends at the first.
    EXPECT_EQ(model->GetPolygon(model->GetPolygonCount() - 1).Edges, 4);
    EXPECT_TRUE(model->Tangents.IsEmpty()); // a part had none
}

TEST(BodyModelBuilderTest, FlippedFacesLookInward) {
    BodyModelBuilder builder;
    // Has to be set before the box is added.
    builder.SetFlip(true);
    builder.AddBox({1, 1, 1});
    Ref<const BodyModel> model = builder.Finish();
    GeometryCheck::ExpectSound(*model);
    EXPECT_NEAR(GeometryCheck::GetVolume(*model), -1, 0.00001);
}

TEST(BodyModelBuilderTest, OutlineBecomesFloorAndCeiling) {
    // The corner {1, 1} points inward, so the outline can be split only along the diagonal from
    // {0, 0}; the other diagonal would run outside.
    const Vector2f outline[] = {{0, 0}, {0, 3}, {1, 1}, {4, 0}};
    for (bool flip : {false, true}) {
        BodyModelBuilder builder;
        builder.AddPolygon(outline, 4, flip);
        Ref<const BodyModel> model = builder.Finish();
        GeometryCheck::ExpectSound(*model);
        // Unflipped the face looks down, flipped it looks up; the tangent stays along x either
        // way.
        EXPECT_EQ(model->Normals[0], Vector3f(0, flip ? 1 : -1, 0));
        EXPECT_EQ(model->EdgeList.GetCount(), 8u); // four edges, none of them the diagonal
        EXPECT_EQ(model->Tangents[0], Vector4f(1, 0, 0, 1));
    }
}

TEST(BodyModelBuilderTest, GridDrawsEachLineOnce) {
    BodyModelBuilder builder;
    // Drawing the six cells one by one would give 24 pieces, with the inner ones doubled. Here
    // there are 17, each with two entries in the edge list.
    builder.AddGrid({}, {4, 0, 0}, {0, 0, 6}, 3, 2);
    Ref<const BodyModel> model = builder.Finish();
    GeometryCheck::ExpectSound(*model);
    // Three lines of three pieces, four of two.
    EXPECT_EQ(model->EdgeList.GetCount(), 2u * (3 * 3 + 4 * 2));
}

TEST(BodyModelBuilderTest, SmoothQuadKeepsItsNormals) {
    const Vector3f leaning = Vector3f{0.1f, 1, 0}.Normalized(), up{0, 1, 0};
    BodyModelBuilder builder;
    builder.AddSmoothQuad({{0, 0, 0}, {1, 0, 0}, {1, 0, 1}, {0, 0, 1}}, {leaning, up, up, leaning},
                          {{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    Ref<const BodyModel> model = builder.Finish();
    GeometryCheck::ExpectSound(*model);
    // The quad becomes two triangles with six corners. Normals are matched by position, so it does
    // not matter which diagonal splits it.
    for (uint32_t i = 0; i < 6; ++i) EXPECT_EQ(model->Normals[i], model->Positions[i].x == 0 ? leaning : up);
}
