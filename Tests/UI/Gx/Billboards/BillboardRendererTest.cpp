/*
 * Renders and picks the things that have no solid body of their own, such as measures, snappers,
 * motions and frames. The tests insert them with the same operation as the insert tools, set up a
 * view and then either hand the rendered picture to ExpectPicture, compare pixels or ask which
 * object lies under a point. Billboards holds the view and the renderer for this, on top of the
 * project and device that SceneFixture provides.
 */
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Operations/InsertToolOperation.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/Picture.h"
#include "UI/Gx/SceneFixture.h"
#include "UI/Gx/ViewportRenderer.h"

namespace UI::Gx {

using namespace Core;
using namespace Model::Base;
using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;
using Model::Operations::InsertToolOperation;

namespace {

class Billboards : public SceneFixture {
  protected:
    static constexpr int32_t Width = 640, Height = 400;

    void SetUp() override {
        viewport = std::make_unique<ViewportRenderer>(*project, *resources);
        view = SimulatorView::Create(project.get(), 1, {0, 0, 8}, {});
    }

    // The name has to be that of an existing kind, because what is returned is simply the last
    // object of the project. Without a match that would be an older one.
    Object& Insert(std::u16string_view name, const Vector3f& point) {
        for (const auto& kind : InsertToolOperation::GetKinds()) {
            if (kind.name == name) InsertToolOperation::Run(*project, kind, point);
        }
        return *project->Objects[project->Objects.GetCount() - 1];
    }

    // Looks from eye towards the origin. CustomFaceStyle goes with the Custom type, so a test that
    // wants another style has to load it after this call.
    void LookFromAbove(const Vector3f& eye) {
        ViewPlacement placement;
        placement.LookAt(eye, {});
        view->Camera->SetViewPlacement(placement);
        view->Type.Load(SimulatorView::Types::Custom);
        view->CustomFaceStyle.Load(SimulatorView::FaceStyles::Wireframe);
    }

    Ref<Image> Render(const ViewportOptions& options = {}) {
        // Comes before the surface, so that the scope is still open when the surface is destroyed.
        Device::Scope scope(renderer->GetDevice());
        WindowSurface surface(*renderer);
        surface.Resize(Width, Height);
        viewport->Render(surface.BeginFrame(), *view, options);
        return surface.ReadFrame();
    }

    std::unique_ptr<ViewportRenderer> viewport;
    std::unique_ptr<SimulatorView> view;
};

} // namespace

TEST_F(Billboards, ShowMeasures) {
    for (const SimulatorView::Types type : {SimulatorView::Types::Wireframe, SimulatorView::Types::Plot}) {
        // Otherwise the measures of the first pass would show in the picture of the second.
        project->Objects.Clear();
        auto& distance = static_cast<Measure&>(Insert(u"Distance", {-3, 2.5f, 0}));
        // A third handle gives the measure a second stretch, and that one needs an annotation of
        // its own.
        distance.Handles.Add(std::make_unique<MeasureHandle>(&distance));
        distance.UnitAnnotations.Add(std::make_unique<MeasureAnnotation>(&distance));
        distance.Handles[2]->Transformation.Load(Matrix4f::Translation(1, 2, 0));
        auto& angle = static_cast<Measure&>(Insert(u"Angle", {2, 1.5f, 0}));
        angle.Handles[0]->Transformation.Load(Matrix4f::Translation(2.5f, 2.7f, 0));
        Insert(u"Cable", {-4, 0, 0});
        Insert(u"Line", {-1, 0, 0});
        auto& ruler = static_cast<Measure&>(Insert(u"Ruler", {0, -2, 0}));
        ruler.Handles[0]->Transformation.Load(Matrix4f::Translation(-3, -2, 0));
        ruler.Handles[1]->Transformation.Load(Matrix4f::Translation(2, -2.5f, 0));
        ruler.Alignment.Load(Measure::Alignments::Centre);
        view->Type.Load(type);
        ExpectPicture(Render(), type == SimulatorView::Types::Plot ? "MeasuresPlot" : "Measures");
    }
}

TEST_F(Billboards, ShowWhatHasNoBody) {
    LookFromAbove({4, 6, 16});
    view->FixtureInformation.Load(true);
    const std::u16string_view names[] = {u"Camera",       u"FocusPlane",   u"ReflectionPlane",    u"Smoke",
                                         u"ReportItem",   u"SnapperPoint", u"SnapperDirectional", u"SnapperLine",
                                         u"MotionLinear", u"MotionRotary", u"MotionTracked"};
    for (int i = 0; const auto name : names) {
        // Lays them out in rows of four, 3 apart in X and 4 apart in Z. SnapperDirectional with i
        // = 6 gets X = 2 * 3 - 5 = 1 and Z = 1 * 4 - 5 = -1. i / 4 has to stay a division of
        // integers, or the rows would slant.
        Insert(name, {float(i % 4) * 3 - 5, 0, float(i / 4) * 4 - 5}).Unit.Load(u"Unit"_s);
        ++i;
    }
    for (const auto kind : {EffectFixture::Effects::Water, EffectFixture::Effects::Fire}) {
        auto jet = std::make_unique<EffectFixture>(project.get(), kind);
        // The value of the enumerator serves as Z, which keeps the two jets apart.
        jet->Transformation.Load(Matrix4f::RotationZ(-0.3f) * Matrix4f::Translation(-6, 0, float(kind)));
        project->Objects.Insert(std::move(jet));
    }
    ExpectPicture(Render(), "Widgets");
}

TEST_F(Billboards, TellMotionThroughBodies) {
    view->Type.Load(SimulatorView::Types::Custom);
    // The camera is at Z = 8 and the motions are at the origin, so the cube stands in between. If
    // the pictures differ, the information was drawn over it.
    AddCube({0, 0, 6}); // hides all else
    for (const auto name : {u"MotionLinear", u"MotionRotary"}) {
        Insert(name, {});
        view->FixtureInformation.Load(false);
        const Ref<Image> plain = Render();
        view->FixtureInformation.Load(true);
        EXPECT_FALSE(std::ranges::equal(plain->GetPixels(), Render()->GetPixels()));
        // Takes away the motion just inserted, so that the next one is seen alone.
        project->Objects.Remove(project->Objects[project->Objects.GetCount() - 1]);
    }
}

TEST_F(Billboards, ShowTheFramesOfWhatIsSelected) {
    LookFromAbove({3, 4, 14});
    view->CustomFaceStyle.Load(SimulatorView::FaceStyles::Solid);
    AddCube({2, 0.5f, 0});
    auto& camera = static_cast<Camera&>(Insert(u"Camera", {-4, 2, 0}));
    camera.focalDistance = 2;
    auto& smoke = static_cast<Smoke&>(Insert(u"Smoke", {0, 2, -3}));
    smoke.Height.Load(3);
    static_cast<FocusPlane&>(Insert(u"FocusPlane", {2, 0, 0})).Width.Load(5);
    static_cast<ReflectionPlane&>(Insert(u"ReflectionPlane", {-5, -1, 2})).Depth.Load(5);
    // The objects of type Wizard stay unselected, so the picture shows selected and unselected
    // ones side by side.
    for (Object* object : project->Objects) object->Selected.Load(object->GetObjectType() != ObjectType::Wizard);
    ExpectPicture(Render(), "Frames");
}

TEST_F(Billboards, ArePickedByTheirParts) {
    auto& line = static_cast<Measure&>(Insert(u"Line", {}));
    Object& item = Insert(u"ReportItem", {0, 2, 0});
    view->Type.Load(SimulatorView::Types::Custom);
    // Picks at the pixel where the given point of the scene appears, so the point has to be within
    // the view.
    auto pick = [&](const Vector3f& point) {
        const auto pixel = view->GetPixel(point, Width, Height);
        return viewport->PickObject(*view, {}, {Width, Height}, {int32_t(pixel->x), int32_t(pixel->y)});
    };
    EXPECT_EQ(pick({-1, 0, 0}), line.Handles[0]);
    EXPECT_EQ(pick({1, 0, 0}), line.Handles[1]);
    EXPECT_EQ(pick({-0.4f, 0, 0}), &line);
    EXPECT_EQ(pick({0, 2, 0}), &item);
    EXPECT_EQ(pick({0, -2, 0}), nullptr);

    view->CustomModelSpace.Load(ModelSpace::Screen);
    auto mark = std::make_unique<Group>(project.get());
    Group& group = *mark;
    group.Selected.Load(true);
    project->Objects.Insert(std::move(mark));
    // At -2 nothing else is near and the group is picked by its mark. At 0.02 and 0 the line wins,
    // although the mark at Z = 1 is nearer to the camera: a group's mark must not get in the way
    // of other objects.
    for (const float height : {-2.0f, 0.02f, 0.0f}) { // alone, beside the line, and before it
        group.Transformation.Load(Matrix4f::Translation(0, height, 1));
        EXPECT_EQ(pick({-0.4f, height, 1}), height < 0 ? &group : static_cast<Object*>(&line)) << height;
    }
}

TEST_F(Billboards, AreLeftOutOfStillPictures) {
    Insert(u"ReportItem", {});
    // Looks at red and green; blue is left out of the comparison.
    auto isBlack = [](const Ref<Image>& picture) {
        return std::ranges::all_of(picture->GetPixels(), [](Color pixel) { return !pixel.red && !pixel.green; });
    };
    // The grid would leave bright pixels of its own. The first check proves that the item is
    // visible at all, without which the second would say nothing.
    view->Grid.Load(false);
    EXPECT_FALSE(isBlack(Render()));
    ViewportOptions options;
    options.isStill = true;
    options.showsSelection = false;
    EXPECT_TRUE(isBlack(Render(options)));
}

} // namespace UI::Gx
