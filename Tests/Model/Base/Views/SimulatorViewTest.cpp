/*
 * Checks how a simulator view turns its type, its custom settings and its camera into what is
 * drawn, and how it is stored. The fixture takes the front view from the default views that the
 * project creates, and the tests change that view's type or camera. One test follows points from
 * the world to a pixel and back along a ray. The rest pass views through block trees and a record,
 * including an older layout in which the type named an axis.
 */
#include "Model/Base/Views/SimulatorView.h"

#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectEncoding.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

class SimulatorViewTest : public testing::Test {
  protected:
    using View = SimulatorView;

    void SetUp() override {
        project = Project::Create();
        project->AddDefaultSimulatorViews();
        // The project owns its views, so this pointer is valid only while the project lives.
        // AddDefaultSimulatorViews must run first, as the list is indexed here.
        view = project->SimulatorViews[1];
    }

    std::unique_ptr<Project> project;
    View* view; // from the front
};

TEST_F(SimulatorViewTest, DefaultViewsLookAlongTheAxes) {
    ASSERT_EQ(project->SimulatorViews.GetCount(), 3u);
    EXPECT_TRUE(project->SimulatorViews[0]->IsTopView());
    EXPECT_TRUE(project->SimulatorViews[1]->IsFrontView());
    EXPECT_TRUE(project->SimulatorViews[2]->IsSectionView());
    // Every default view has a camera of its own that looks at the origin, with a tolerance for
    // rounding in its rotation.
    for (View* each : project->SimulatorViews) {
        EXPECT_LT(each->Camera->GetTargetPoint().GetLength(), 1e-4f);
        EXPECT_TRUE(each->Camera->IsViewCamera());
    }
}

TEST_F(SimulatorViewTest, TypeDecidesHowItIsDrawn) {
    // The custom settings count only for the type Custom: Wireframe is drawn in Screen space
    // although Live is set. Among the custom views, solid faces in Live space are drawn in
    // perspective even though the projection does not ask for it, while solid faces in Screen
    // space are not.
    struct {
        View::Types type;
        View::Projections projection;
        View::FaceStyles faces;
        ModelSpace space;
        bool isPerspective, isSolid;
        ModelSpace drawnSpace;
    } cases[] = {
        {View::Types::Wireframe, {}, {}, ModelSpace::Live, false, false, ModelSpace::Screen},
        {View::Types::Plot, {}, {}, {}, false, false, ModelSpace::Plot},
        {View::Types::Live, {}, {}, {}, true, true, ModelSpace::Live},
        {View::Types::Custom, {}, View::FaceStyles::Solid, ModelSpace::Live, true, true, ModelSpace::Live},
        {View::Types::Custom, {}, View::FaceStyles::Solid, ModelSpace::Screen, false, true, ModelSpace::Screen},
        {View::Types::Custom, {}, {}, ModelSpace::Live, false, false, ModelSpace::Live},
        {View::Types::Custom, View::Projections::Perspective, {}, {}, true, false, ModelSpace::Screen}};
    view->FixtureInformation.Set(true);
    for (auto& each : cases) {
        view->Type.Set(each.type);
        view->CustomProjection.Set(each.projection);
        view->CustomFaceStyle.Set(each.faces);
        view->CustomModelSpace.Set(each.space);
        ViewSettings settings = view->FillViewSettings();
        // Without perspective the result is the camera's alignment, which is Front for this view.
        EXPECT_EQ(settings.projection, each.isPerspective ? PlotView::Perspective : PlotView::Front);
        EXPECT_EQ(settings.solidFaces, each.isSolid);
        EXPECT_EQ(settings.modelSpace, each.drawnSpace);
        // The flag was switched on before the loop, so a plot must suppress it by itself.
        EXPECT_EQ(settings.fixtureInformation, each.drawnSpace != ModelSpace::Plot);
        bool isPlot = each.drawnSpace == ModelSpace::Plot;
        // The argument matters only for plots: with true the front plot's own placement is edited,
        // with false the one in the scene, as in the other views.
        EXPECT_EQ(view->GetEditedPlacement(true), isPlot ? Placement::PlotFront : Placement::Scene);
        EXPECT_EQ(view->GetEditedPlacement(false), Placement::Scene);
    }
}

// A point of the world, brought onto the screen by the view matrix, lies on the ray through its pixel.
TEST_F(SimulatorViewTest, PickRayGoesThroughWhatThePixelShows) {
    constexpr uint32_t Width = 1600, Height = 900;
    // A viewpoint that is turned about two axes and away from the origin, so that a swapped axis,
    // a wrong sign or a forgotten offset cannot cancel out.
    view->Camera->SetViewpoint(Matrix4f::RotationX(-0.5f) * Matrix4f::RotationY(0.7f), {1, 2, 3}, 12);
    for (View::Types type : {View::Types::Live, View::Types::Wireframe}) {
        view->Type.Set(type);
        for (const Vector3f& point : {Vector3f{1, 2, 3}, Vector3f{3, 1, -2}, Vector3f{-2, 4, 5}}) {
            Vector3f seen = Vector3f::TransformBy(point, view->Camera->GetViewMatrix());
            // 45 degrees over the height; at the target's distance both projections agree.
            double depth = type == View::Types::Live ? -seen.z : 12;
            // Pixels per metre at this depth: half the height of 900 covers the tangent of half of
            // 45 degrees. At a depth of 12 that is 450 / (0.4142 * 12), about 90.5.
            double scale = 450 / (std::tan(M_PI / 8) * depth);
            // Pixel rows count downwards while y points up, hence the minus. Rounding down names
            // the pixel that contains the point, also for negative coordinates, where a plain cast
            // would round towards zero.
            Types::Composite::Vector2i pixel{int32_t(std::floor(800 + seen.x * scale)),
                                             int32_t(std::floor(450 - seen.y * scale))};
            auto exact = view->GetPixel(point, Width, Height);
            ASSERT_TRUE(exact);
            EXPECT_NEAR(exact->x, 800 + seen.x * scale, 0.01);
            EXPECT_NEAR(exact->y, 450 - seen.y * scale, 0.01);
            Ray ray = view->GetPickRay(pixel, Width, Height);
            Vector3f direction = ray.direction.Normalized();
            Vector3f offset = point - ray.origin;
            // The point must lie ahead of the ray's origin, since the distance below is measured
            // from an endless line and would accept a point behind it.
            EXPECT_GT(Dot(offset, direction), 0);
            // The point may be anywhere in its pixel. If the ray goes through the centre, the
            // farthest is a corner, half a diagonal or 0.707 pixels away; dividing by the scale
            // turns that into metres.
            EXPECT_LT((offset - direction * Dot(offset, direction)).GetLength(), 0.71 / scale) << "half a pixel";

            // The plane is laid through the point itself, so the hit may miss it by the same half
            // diagonal, with a little more room for rounding.
            auto hit = view->IntersectViewPlane(pixel, Width, Height, point);
            ASSERT_TRUE(hit);
            EXPECT_LT((*hit - point).GetLength(), 0.72 / scale);
        }
    }
}

TEST_F(SimulatorViewTest, OldBlockTreesNameAnAxisAndASpace) {
    struct {
        uint32_t axis, space;
        View::Types type;
        PlotView alignment;
    } cases[] = {{0, 0, View::Types::Wireframe, PlotView::Top}, {1, 0, View::Types::Wireframe, PlotView::Front},
                 {2, 1, View::Types::Plot, PlotView::Section},  {3, 0, View::Types::Custom, PlotView::Free},
                 {3, 2, View::Types::Live, PlotView::Free},     {4, 1, View::Types::Plot, PlotView::Free}};
    // The camera is turned by 0.3 about y and so aligned with nothing. Top, Front and Section can
    // therefore only come from the axis number, while axes 3 and 4 leave the camera as it was
    // stored.
    view->Camera->SetViewpoint(Matrix4f::RotationY(0.3f), {}, 5);
    for (auto& each : cases) {
        Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"SimulatorView"_s, nullptr);
        ProjectSerializationContext writing;
        node->PutUInt32(&writing, u"Type"_s, each.axis);
        node->PutUInt32(&writing, u"Mode"_s, each.space);
        view->Camera->WriteRecordTree(writing, *node);
        ProjectDeserializationContext reading;
        auto read = View::ReadTree(reading, *node, project.get());
        ASSERT_TRUE(read);
        EXPECT_EQ(read->Type.Get(), each.type) << each.axis;
        EXPECT_EQ(read->Camera->GetAlignment(), each.alignment) << each.axis;

        // Adds a second camera to the same node. The view must then be refused and the context
        // must report the failure.
        view->Camera->WriteRecordTree(writing, *node);
        EXPECT_FALSE(View::ReadTree(reading, *node, project.get())) << "two cameras";
        EXPECT_TRUE(reading.HasFailed());
    }
}

TEST_F(SimulatorViewTest, BlockTreeBringsBackPlotAndLiveViews) {
    for (View::Types type : {View::Types::Wireframe, View::Types::Plot, View::Types::Live}) {
        view->Type.Set(type);
        // Trees written now must not be mistaken for the old layout: the type returns as itself
        // and the camera keeps its alignment.
        auto read = PassThroughTree(*view);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->Type.Get(), type);
        EXPECT_EQ(read->Camera->GetAlignment(), PlotView::Front);
    }
}

TEST_F(SimulatorViewTest, ReadsRecords) {
    // The record names both by identifier only, so they must be in the project before it is read,
    // or there would be nothing to find.
    project->FilterSets.Add(std::make_unique<FilterSet>(project.get()));
    project->PlotStyles.Add(std::make_unique<Plots::PlotStyle>(project.get()));
    Matrix4f identity;
    Record camera(0u, 0u, Record::Item(Types::Uuid::Create()), identity, identity, identity, identity, Types::Uuid(),
                  Types::Uuid(), false, false, false, "", "");
    // Version 220000004, from the focal distance to the range of the position channels.
    camera.Add(Record(6.f, 50.f, 0u, uint8_t(0), 0.f, true, 0.f, true, 0.f, uint16_t(0), Types::Uuid(), 0u, 0u));
    // The camera's record is embedded at the very end. Of the two grid sizes before it, 2.5 is
    // kept and the negative one is replaced by 1.
    Record record(2u, 3u, 0u, 0u, 2u, project->FilterSets[0]->GetIdentifier(), project->PlotStyles[0]->GetIdentifier(),
                  false, true, false, true, false, false, 2.5f, -1.f, camera);
    auto read = ReadRecord<View>(project.get(), 220000004, record);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->nameIndex, 2u);
    EXPECT_EQ(read->Type.Get(), View::Types::Custom);
    EXPECT_FALSE(read->IsPerspective());
    EXPECT_EQ(read->GetModelSpace(), ModelSpace::Live);
    EXPECT_EQ(read->LayerSet.Get(), project->FilterSets[0]);
    EXPECT_EQ(read->PlotStyle.Get(), project->PlotStyles[0]);
    EXPECT_FALSE(read->Widgets);
    EXPECT_TRUE(read->HiddenObjects);
    EXPECT_TRUE(read->FixtureInformation);
    EXPECT_TRUE(read->SelectionNavigator) << "not kept before 2020000008";
    EXPECT_FALSE(read->Grid);
    EXPECT_EQ(read->GridWidth, 2.5f);
    EXPECT_EQ(read->GridHeight, 1) << "impossible in the record";
    EXPECT_EQ(read->Camera->focalDistance, 6);

    // The missing byte belongs to the embedded camera, so a camera that cannot be read has to fail
    // the whole view.
    record.bytes.resize(record.bytes.size() - 1);
    EXPECT_FALSE(ReadRecord<View>(project.get(), 220000004, record));
}

} // namespace
} // namespace Model::Base
