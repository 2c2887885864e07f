/*
 * Checks that a body's bounds and geometry are those of its model, first scaled by Scale and then
 * moved by the caller's matrix, and that they follow when either changes. It also checks sharing:
 * within one project, equal geometry keys and clones lead to the same model, and a clone for
 * another project brings the model along.
 */
#include "Model/Base/Surfaces/Body.h"

#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Polygon3f;
using Core::Types::Composite::Vector3f;

// The key is made of the three sizes, so two boxes of equal size have equal keys. The sharing test
// below depends on this.
void ShareBox(Body& body, const Vector3f& size) {
    ShareGeometry(body, GeometryKey(1).Add(size.x).Add(size.y).Add(size.z),
                  [&](BodyModelBuilder& builder) { builder.AddBox(size); });
}

// The tolerance takes up the rounding that sine and cosine bring into rotated boxes.
void ExpectBox(const BoundingBox& box, const Vector3f& minimum, const Vector3f& maximum) {
    EXPECT_TRUE(box.valid);
    EXPECT_LT((box.minimum - minimum).GetLength(), 1e-5f) << box.minimum.x << ' ' << box.minimum.y;
    EXPECT_LT((box.maximum - maximum).GetLength(), 1e-5f) << box.maximum.x << ' ' << box.maximum.y;
}

TEST(BodyTest, BoundsFollowPlacementScaleAndModel) {
    Body body(nullptr);
    EXPECT_FALSE(body.GetBounds({}).valid) << "without a model";
    ShareBox(body, {2, 4, 6});
    ExpectBox(body.GetBounds({}), {-1, -2, -3}, {1, 2, 3});
    // What lies beyond all numbers must not stay in the way of the next answer.
    body.GetBounds(Matrix4f::Translation(NAN, 1e30f, 0));
    ExpectBox(body.GetBounds(Matrix4f::Translation(10, 0, 0)), {9, -2, -3}, {11, 2, 3});
    for (int i = 0; i <= 12; ++i) body.GetBounds(Matrix4f::RotationX(float(i)));
    // Turns first, then moves. The half sizes 1, 2, 3 become 2, 1, 3, and y is centred on 5, so it
    // runs from 4 to 6. With a scale of 2 it runs from 3 to 7: the scale doesn't touch the
    // translation.
    Matrix4f quarter = Matrix4f::RotationZ(float(M_PI_2)) * Matrix4f::Translation(0, 5, 0);
    ExpectBox(body.GetBounds(quarter), {-2, 4, -3}, {2, 6, 3});
    body.Scale.Set(2);
    ExpectBox(body.GetBounds(quarter), {-4, 3, -6}, {4, 7, 6});
    ShareBox(body, {1, 1, 1});
    ExpectBox(body.GetBounds(quarter), {-1, 4, -1}, {1, 6, 1});
}

TEST(BodyTest, HandsOutPlacedGeometry) {
    Core::Types::Ref<BodyModel> model = new BodyModel;
    // The normals are left empty, yet the collector below expects (0, 0, 1), the direction given
    // by the order of the vertices.
    model->AddPolygon({{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {}}, 5});
    model->Lines.Append({{0, 0, 0}, {0, 0, 1}, {}});
    model->Finish();
    Body body(nullptr);
    body.StoredModel.Set(StoredBodyModel::Create(model, nullptr));
    body.Scale.Set(2);

    struct Collector final : GeometryCollector {
        void AddLine(const Vector3f& start, const Vector3f& end) override {
            EXPECT_EQ(start, Vector3f(1, 0, 0));
            EXPECT_EQ(end, Vector3f(1, 0, 2));
            ++lines;
        }
        void AddTriangle(const Polygon3f& polygon, uint8_t edges) override {
            // x is 1 * 2 + 1 = 3. Scaling after the move would give 4.
            EXPECT_EQ(polygon.vertices[1], Vector3f(3, 0, 0));
            EXPECT_EQ(polygon.normals[2], Vector3f(0, 0, 1));
            EXPECT_EQ(edges, 5);
            ++triangles;
        }
        int lines = 0, triangles = 0;
    } collector;
    body.CollectGeometry(Matrix4f::Translation(1, 0, 0), collector);
    // Without these counts the test would pass even if the collector were never called.
    EXPECT_EQ(collector.lines, 1);
    EXPECT_EQ(collector.triangles, 1);
}

TEST(BodyTest, CopiesShareTheModelWithinTheirProject) {
    auto project = Project::Create(), other = Project::Create();
    Body body(project.get());
    ShareBox(body, {1, 2, 3});
    body.Scale.Set(3);
    auto copy = body.Clone(project.get()), distant = body.Clone(other.get());
    EXPECT_EQ(copy->StoredModel.Get(), body.StoredModel.Get());
    EXPECT_EQ(copy->Scale, 3);
    // The other project's copy outlives the first project.
    copy = nullptr;
    Body again(other.get());
    ShareBox(again, {1, 2, 3});
    EXPECT_EQ(again.GetModel(), distant->GetModel());

    auto block = body.ExtractPolygonBlockBody(other.get(), 0);
    // Six sides of two triangles each, all in block 0. An index past the last block still gives a
    // body, but one without a model.
    EXPECT_EQ(block->GetModel()->GetPolygonCount(), 12u);
    EXPECT_EQ(block->Scale, 3);
    EXPECT_FALSE(body.ExtractPolygonBlockBody(other.get(), 1)->GetModel());
}

} // namespace
} // namespace Model::Base
