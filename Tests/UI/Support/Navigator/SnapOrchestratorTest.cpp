/*
 * Checks where dragged objects snap, from bare numbers up to whole fixtures. The first tests hand
 * points, rails and outlines to a SnapOrchestrator and look at the Snap that Find returns. The
 * later ones build a project and let a SnapCollector gather what is selected as moving and the
 * rest as standing. Tests of hanging follow the steps of a real drag: take the write lock and
 * start a HangingGesture, move the selection, find the snap, apply its transformation, and end the
 * gesture with the snap's point. The gesture has to begin before the move that it judges.
 */
#include "UI/Support/Navigator/SnapOrchestrator.h"

#include "Library/ExampleFixtures.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/HangingGesture.h"
#include "Model/Operations/InsertFixtureOperation.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Operations/TrussLocator.h"
#include "Model/Wizards/Box.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"
#include "UI/Support/Navigator/SnapCollector.h"

#include <gtest/gtest.h>

using namespace Core::Types::Composite;
using namespace Model::Base;
using namespace UI::Support;

namespace {

constexpr float Tolerance = 1e-4f;

// Compares the distance between the two, so one check covers all three coordinates.
void ExpectNear(const Vector3f& actual, const Vector3f& expected) {
    EXPECT_NEAR((actual - expected).GetLength(), 0, Tolerance)
        << actual.x << ' ' << actual.y << ' ' << actual.z << " for " << expected.x << ' ' << expected.y << ' '
        << expected.z;
}

/// Seen from the front, 60 m wide and 40 m high; what is within a metre snaps.
SnapOrchestrator MakeSnaps() {
    // The camera is at z = 20 and looks along negative z, so x from -30 to 30 and y from -20 to 20
    // are in sight.
    return {Matrix4f::Translation(0, 0, -20), {60, 40}, 20};
}

/// Of what is selected.
std::optional<Snap> FindSnap(Project& project, const SimulatorView& view) {
    // The same size and reach as in MakeSnaps, but with the camera of the view. One visit collects
    // both sides, so a project without a selection has nothing that could snap.
    SnapOrchestrator snaps(view.Camera->GetViewMatrix(), {60, 40}, 20);
    SnapCollector collector(view, SnapCollector::Moving::Selected, snaps);
    project.VisitObjects(collector);
    return snaps.Find();
}

// The first pipe added to an empty project becomes Objects[0], on which several tests rely.
void AddPipe(Project& project, const Vector3f& place = {0, 5, 0}) {
    auto pipe = Truss::CreateGeneric(&project, Truss::Types::BarSection);
    pipe->Transformation.Load(Matrix4f::Translation(place));
    project.Objects.Insert(std::move(pipe));
}

} // namespace

TEST(SnapOrchestratorTest, OutlinesKeepToLines) {
    SnapOrchestrator snaps = MakeSnaps();
    // Its edges are at 0 and 2 and its middle lines at 1, in both directions.
    snaps.AddMovingOutline({{0, 0}, {2, 2}});
    EXPECT_FALSE(snaps.Find());

    // A corner is half a metre from an edge, the middle a third from a middle line.
    snaps.AddOutline({{-9, 1.3333f - 4}, {-5, 1.3333f + 4}});
    // Its lower edge at 2.5 is 0.5 above the upper edge at 2. The middle of the outline before, at
    // 1.3333, is only 0.3333 above the middle at 1, so that one wins.
    snaps.AddOutline({{-29, 2.5f}, {-25, 12}});
    auto snap = snaps.Find();
    ASSERT_TRUE(snap);
    EXPECT_EQ(snap->kind, Snap::Kind::Line);
    ExpectNear(snap->transformation.GetTranslation(), {0, 0.3333f, 0});

    // Now that line is crossed nearby.
    snaps.AddOutline({{1.5f, 15}, {1.5f, 18}});
    snap = snaps.Find();
    ASSERT_TRUE(snap);
    EXPECT_EQ(snap->kind, Snap::Kind::Intersection);
    EXPECT_EQ(snap->guides.size(), 4u);
    ExpectNear(snap->transformation.GetTranslation(), {0.5f, 0.3333f, 0});
}

TEST(SnapOrchestratorTest, WhatIsDroppedSnapsWhereTheMouseIs) {
    SnapOrchestrator snaps = MakeSnaps();
    // The offset puts the moving point at (1 + 10, 0, -3 + 3) = (11, 0, 0), half a metre below the
    // rail. Without it the point would be 7 m to the left of where the rail begins. The resulting
    // move doesn't contain the offset.
    snaps.SetOffset({10, 0, 3});
    snaps.AddRail({{8, 0.5f, 0}, {14, 0.5f, 0}, 7});
    snaps.AddMoving({{1, 0, -3}, {}, {}, 7});
    auto snap = snaps.Find();
    ASSERT_TRUE(snap);
    ExpectNear(snap->transformation.GetTranslation(), {0, 0.5f, 0});
}

TEST(SnapOrchestratorTest, WhatIsOutOfSightDoesNotCount) {
    SnapOrchestrator snaps = MakeSnaps();
    snaps.AddMovingOutline({{0, 0}, {2, 2}});
    // Its edges at 0 and 2 would fit those of the moving outline exactly, but it ends at x = -31,
    // and the view begins at -30.
    snaps.AddOutline({{-40, 0}, {-31, 2}});
    EXPECT_FALSE(snaps.Find());
}

TEST(SnapOrchestratorTest, ConnectionsDockFaceToFace) {
    // As if the ends of two trusses met: those that already look the same way turn around, and stay upright.
    for (const Vector3f& direction : {Vector3f{-1, 0, 0}, Vector3f{1, 0, 0}, Vector3f{0, 0, 1}, Vector3f{0, 1, 0}}) {
        SnapOrchestrator snaps = MakeSnaps();
        // Five metres nearer to the camera than the moving end. This view has no perspective, so
        // only the 0.5 m across counts, and the snap takes the end to that depth.
        snaps.AddTarget({{3, 1, 5}, {1, 0, 0}, {}, 7});
        // Has the same place in the picture and even the right depth, but its last number is 8 and
        // not 7, so it must not be chosen.
        snaps.AddTarget({{3, 1, 0}, {1, 0, 0}, {}, 8});
        snaps.AddMoving({{3.5f, 1, 0}, direction, {}, 7});
        auto snap = snaps.Find();
        ASSERT_TRUE(snap);
        ExpectNear(snap->point, {3, 1, 5});
        // Applying the transformation to the moving end has to give the target, whatever turn it
        // contains.
        ExpectNear(Vector3f::TransformBy({3.5f, 1, 0}, snap->transformation), {3, 1, 5});
        // The target looks along positive x, so what docks there has to look the opposite way.
        ExpectNear(Vector3f::RotateBy(direction, snap->transformation), {-1, 0, 0});
        // A determinant of 1 rules out that the end was mirrored or scaled to fit.
        EXPECT_NEAR(snap->transformation.GetDeterminant(), 1, Tolerance);
        // A direction that points up has to be tilted to get level, so for that one the vertical
        // axis can't stay.
        if (direction.y == 0) ExpectNear(snap->transformation.GetAxis(1), {0, 1, 0});
    }
}

TEST(SnapOrchestratorTest, LampsHangOnTubesAlongOrAcross) {
    SnapOrchestrator snaps = MakeSnaps();
    // The tube runs along x at a height of 4.
    snaps.AddRail({{-5, 4, 0}, {5, 4, 0}, 1});
    // 30 degrees off.
    snaps.AddMoving({{2, 4.5f, 1}, {0, -1, 0}, {0.866f, 0, 0.5f}, 1});
    auto snap = snaps.Find();
    ASSERT_TRUE(snap);
    EXPECT_EQ(snap->kind, Snap::Kind::WorldLine);
    // The lamp keeps its x of 2, since a rail holds it anywhere along its length. Height and depth
    // become those of the tube.
    ExpectNear(snap->point, {2, 4, 0});
    // The clamp still points down: the turn is about the vertical axis alone.
    ExpectNear(Vector3f::RotateBy({0, -1, 0}, snap->transformation), {0, -1, 0});
    // At 30 degrees from the tube and 60 from across it, the lamp turns to the nearer of the two,
    // so its side ends up along x.
    EXPECT_NEAR(Vector3f::RotateBy({0.866f, 0, 0.5f}, snap->transformation).x, 1, 1e-3f);
}

/// What only a parallel view would show beside each other.
TEST(SnapOrchestratorTest, InPerspectiveNothingJumpsFarInThePicture) {
    // The camera is at z = 20. What is at z = 6 looks larger by 20 / 14 = 1.43, so a height of 5
    // is seen where 7.14 would be at z = 0. That is 2.14 m from a lamp at 5 but just 0.14 from one
    // at 7, which reverses the answers of the parallel view.
    const struct {
        Vector3f place, moving;
        bool isParallelNear, isNear;
    } cases[] = {
        {{0, 5, 0}, {0, 5.5f, 0}, true, true},
        {{0, 5, 6}, {0, 5, 0}, true, false},
        {{0, 5, 6}, {0, 7, 0}, false, true},  // where it is seen
        {{0, 5, 24}, {0, 5, 0}, true, false}, // behind the camera
    };
    for (const auto& [place, moving, isParallelNear, isNear] : cases) {
        for (const bool isRail : {false, true}) {
            for (const bool isPerspective : {false, true}) {
                SnapOrchestrator snaps(Matrix4f::Translation(0, 0, -20), {60, 40}, 20, isPerspective);
                if (isRail) {
                    // Reaches 9 m to either side of the place, so that the rail passes where the
                    // single target would be.
                    snaps.AddRail({place - Vector3f{9, 0, 0}, place + Vector3f{9, 0, 0}, 7});
                } else {
                    snaps.AddTarget({place, {}, {}, 7});
                }
                snaps.AddMoving({moving, {}, {}, 7});
                EXPECT_EQ(bool(snaps.Find()), isPerspective ? isNear : isParallelNear)
                    << &place - &cases[0].place << isRail << isPerspective;
            }
        }
    }
}

TEST(SnapCollectorTest, FindsWhatStandsAndWhatIsDragged) {
    std::unique_ptr<Project> project = Project::Create();
    auto view = SimulatorView::Create(project.get(), 1, {0, 0, 20}, {});
    auto addTruss = [&](float x) {
        auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
        truss->Transformation.Load(Matrix4f::Translation(x, 0, 0));
        // Kept because the project takes over the truss in the next line but one.
        Truss* added = truss.get();
        project->Objects.Insert(std::move(truss));
        return added;
    };
    // The pieces are 2 m long, so at 2.3 there is a gap of 0.3 between their ends, which the snap
    // below closes.
    Truss *first = addTruss(0), *second = addTruss(2.3f);
    auto find = [&] { return FindSnap(*project, *view); };
    EXPECT_FALSE(find()) << "nothing is dragged";
    second->SetSelected(true);
    auto snap = find();
    ASSERT_TRUE(snap);
    EXPECT_EQ(snap->kind, Snap::Kind::Vector);
    ExpectNear(snap->transformation.GetTranslation(), {-0.3f, 0, 0});
    // A hidden object must not attract anything, and the only other one is the truss that moves.
    first->Hidden.Set(true);
    EXPECT_FALSE(find());
}

/// From the front, all ends of the one are seen at those of the other.
TEST(SnapCollectorTest, TrussesOneBehindTheOtherStayApart) {
    // With two pieces each run is a chain, with ends that meet within it as well as free ones.
    for (const int pieces : {1, 2}) {
        std::unique_ptr<Project> project = Project::Create();
        // The first run is dragged and is 0.3 m higher; the second stands 4 m behind it.
        for (const Vector3f& run : {Vector3f{0, 0.3f, 0}, Vector3f{0, 0, -4}}) {
            for (int i = 0; i < pieces; ++i) {
                auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
                truss->Transformation.Load(Matrix4f::Translation(run + Vector3f{2.0f * float(i), 0, 0}));
                project->Objects.Insert(std::move(truss));
                // Only the first run is at z = 0, and it is inserted before the other, so the
                // index of the piece is also that in the project.
                if (run.z == 0) project->Objects[uint32_t(i)]->SetSelected(true);
            }
        }
        const auto snap = FindSnap(*project, *SimulatorView::Create(project.get(), 1, {0, 0, 20}, {}));
        ASSERT_TRUE(snap);
        // The kinds are ordered, and those from Vector on join connections. Lines in the picture
        // may still attract the trusses, but these move them only across the view, which is why
        // the depth below stays 0.
        EXPECT_LT(snap->kind, Snap::Kind::Vector) << pieces;
        EXPECT_NEAR(snap->transformation.GetTranslation().z, 0, Tolerance);
    }
}

TEST(SnapCollectorTest, SnappersMeetWhereTheViewShowsThem) {
    std::unique_ptr<Project> project = Project::Create();
    auto view = SimulatorView::Create(project.get(), 1, {0, 0, 20}, {});
    // In the scene they are 5.2 m apart, which is out of reach.
    for (float x : {0.0f, 5.2f}) {
        auto snapper = std::make_unique<Snapper>(project.get());
        snapper->type = Snapper::Types::Directional;
        snapper->Transformation.Load(Matrix4f::Translation(x, 0, 0));
        project->Objects.Insert(std::move(snapper));
    }
    // In the plot from the front the first one is shown at 5, which leaves 0.2 m to the second.
    project->Objects[0]->PlotFrontTransformation.Load(Matrix4f::Translation(5, 0, 0));
    project->Objects[1]->SetSelected(true);
    for (const bool isPlot : {false, true}) {
        view->Type.Set(isPlot ? SimulatorView::Types::Plot : SimulatorView::Types::Wireframe);
        const std::optional<Snap> snap = FindSnap(*project, *view);
        // Both have the same height, so a line may well be found in either view. The kind is
        // tested for that reason, and not whether there is a snap at all.
        EXPECT_EQ(snap && snap->kind >= Snap::Kind::Vector, isPlot);
    }
}

/// Scrollers and yokes go along with them.
TEST(SnapCollectorTest, LampsHangByWhatIsHighest) {
    using namespace Library::ExampleFixtures;
    // Without an accessory makeAccessory is null, and the lamp is tested alone.
    const struct {
        std::unique_ptr<LightingFixture> (*makeLamp)(Project*), (*makeAccessory)(Project*);
        bool isTurned;
    } cases[] = {{&MakeEllipse, nullptr, false},
                 {&MakeEllipse, &MakeScroller, false},
                 {&MakeEllipse, &MakeYoke, false},
                 {&MakeEllipse, &MakeYoke, true},
                 {&MakeSpot, nullptr, true}};
    for (const auto& [makeLamp, makeAccessory, isTurned] : cases) {
        SCOPED_TRACE(&isTurned - &cases[0].isTurned);
        std::unique_ptr<Project> project = Project::Create();
        AddPipe(*project);
        auto made = makeLamp(project.get());
        LightingFixture* lamp = made.get();
        // The left factor applies first, so the lamp turns about its own origin and is then put
        // 0.3 m above the pipe and 0.2 in front of it.
        lamp->Transformation.Load(Matrix4f::RotationX(isTurned ? Core::Types::Pi : 0) *
                                  Matrix4f::Translation(0, 5.3f, 0.2f));
        project->Objects.Insert(std::move(made));
        // Has to come before the accessory is attached, as that operation works on what is
        // selected.
        lamp->SetSelected(true);
        if (makeAccessory) {
            Model::Operations::AttachLightingFixtureOperation::Run(*project, StateFilter::Selected,
                                                                   *makeAccessory(nullptr));
        }
        // The accessory has to be selected too, or it would count as something that stands and
        // could attract its own lamp.
        Selection::SelectSubtree(lamp, true);

        const auto snap = FindSnap(*project, *SimulatorView::Create(project.get(), 1, {0, 0, 20}, {}));
        ASSERT_TRUE(snap);
        // The snap is multiplied on the right, since it acts in the scene and not within the lamp.
        lamp->Transformation.Set(lamp->Transformation.Get() * snap->transformation);
        // With a yoke it is the yoke that holds on to the pipe, so its extent counts and not that
        // of the lamp.
        const BoundingBox box = (lamp->Yoke ? lamp->Yoke.Get() : lamp)->GetExtent({});
        // The pipe is at 5. Upright lamps end 5 cm below that, and turned ones begin 5 cm above.
        EXPECT_NEAR(isTurned ? box.minimum.y : box.maximum.y, isTurned ? 5.05f : 4.95f, 1e-3f);
    }
}

/// Whoever drags one along its pipe finds it at the same height.
TEST(SnapCollectorTest, NewLampsHangWhereDraggedOnesDo) {
    for (const auto& prototype : Library::ExampleFixtures::MakeAll(nullptr)) {
        // Accessories don't hang by themselves, and other kinds of fixtures have no place on a
        // pipe here.
        if (prototype->GetKind() != Fixture::Kinds::Lighting || prototype->IsAccessory()) continue;
        std::unique_ptr<Project> project = Project::Create();
        AddPipe(*project);
        // The insertion hangs the lamp on the selected pipe and then selects the lamp instead,
        // which is why FindSnap needs no further selection.
        project->Objects[0]->SetSelected(true);
        Model::Operations::InsertFixtureOperation::Run(*project, *prototype, {});
        const auto snap = FindSnap(*project, *SimulatorView::Create(project.get(), 1, {0, 0, 20}, {}));
        ASSERT_TRUE(snap);
        // The lamp may still slide or turn, but any change of height would show that inserting and
        // dragging disagree.
        EXPECT_NEAR(snap->transformation.GetTranslation().y, 0, Tolerance) << prototype->Name.Get().ToNative();
    }
}

/// As if they were inserted there. Those that are put on top of a truss stand on it.
TEST(SnapCollectorTest, LampsFromTheFloorHangDown) {
    using namespace Model::Operations;
    using namespace Library::ExampleFixtures;
    // The 0.01 keeps the line of sight from being exactly vertical.
    constexpr Vector3f FromAbove{0, 20, 0.01f}, FromTheFront{0, 0, 20};
    // From above, the drag leaves the lamps on the floor, and the snap alone takes them up. From
    // the front they are dragged close to the truss at 5, and the side they come to decides: 4.9
    // hangs with its upper end at 5 - 0.195 = 4.805, while 5.2 stands with its lower end at 5.195.
    // With the truss rolled by 45 degrees, 5.05 still hangs, but lower, at 4.745.
    const struct {
        std::unique_ptr<LightingFixture> (*makeLamp)(Project*);
        bool hasYoke;
        SimulatorView::Types type; ///< of the view
        Vector3f camera;
        float height;   ///< to which it is dragged
        float end;      ///< of the lamp or its yoke, where it holds on
        float roll = 0; ///< of the truss
    } cases[] = {{&MakeSpot, false, SimulatorView::Types::Wireframe, FromAbove, 0, 4.805f},
                 {&MakeEllipse, true, SimulatorView::Types::Wireframe, FromAbove, 0, 4.805f},
                 {&MakeFresnel, false, SimulatorView::Types::Plot, FromAbove, 0, 4.805f},
                 {&MakeSpot, false, SimulatorView::Types::Wireframe, FromTheFront, 4.9f, 4.805f},
                 {&MakeEllipse, false, SimulatorView::Types::Wireframe, FromTheFront, 4.9f, 4.805f},
                 {&MakeSpot, false, SimulatorView::Types::Wireframe, FromTheFront, 5.2f, 5.195f},
                 {&MakeSpot, false, SimulatorView::Types::Wireframe, FromTheFront, 5.05f, 4.745f, Core::Types::Pi / 4}};
    for (const auto& [makeLamp, hasYoke, type, camera, height, end, roll] : cases) {
        SCOPED_TRACE(testing::Message() << makeLamp(nullptr)->Name.Get().ToNative() << " to " << height);
        std::unique_ptr<Project> project = Project::Create();
        // The low truss lies on the floor 5 m in front. It is there for the second half of the
        // test.
        for (const float y : {0.2f, 5.0f}) {
            auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
            truss->Transformation.Load(Matrix4f::RotationX(roll) * Matrix4f::Translation(0, y, y < 1 ? 5 : 0));
            project->Objects.Insert(std::move(truss));
        }
        auto insert = [&](const Vector3f& place) {
            InsertFixtureOperation::Run(*project, *makeLamp(nullptr), place);
            // The new lamp is the last object at this moment; accessories attached later don't
            // change the returned pointer.
            return static_cast<LightingFixture*>(project->Objects[project->Objects.GetCount() - 1]);
        };
        LightingFixture& lamp = *insert({});
        if (hasYoke) AttachLightingFixtureOperation::Run(*project, StateFilter::Selected, *MakeYoke(nullptr));
        // Includes the yoke, which has to move with the lamp.
        Selection::SelectSubtree(&lamp, true);
        const auto view = SimulatorView::Create(project.get(), 1, camera, {});
        view->Type.Load(type);
        const ExtentView extentView = view->GetExtentView(UI::Gx::PrimitiveFontTextMetrics::Get());
        // Started while the lamp is still on the floor, so that the gesture can tell where it came
        // from.
        HangingGesture gesture(*project, extentView);
        Document::WriteTransactionLock lock(project.get());
        // Goes straight up, so from above nothing seems to move.
        TransformOperation::Run(*project, Placement::Scene, Matrix4f::Translation(0, height, 0));
        const auto snap = FindSnap(*project, *view);
        ASSERT_TRUE(snap);
        TransformOperation::Run(*project, Placement::Scene, snap->transformation);
        // Given the point of the snap, the gesture settles whether the lamp hangs or stands; the
        // checks that follow look at the result.
        gesture.End(snap->point);
        const bool stands = end > 5;
        // A lamp that stands on the truss is upside down compared with one that hangs, so its
        // vertical axis points down.
        EXPECT_NEAR(lamp.Transformation.Get().GetAxis(1).y, stands ? -1 : 1, Tolerance);
        const BoundingBox box = (hasYoke ? lamp.Yoke.Get() : &lamp)->GetExtent({});
        EXPECT_NEAR(stands ? box.minimum.y : box.maximum.y, end, 1e-3f);

        // Dragged sideways with it, one that only gets near a truss on the floor stays there.
        LightingFixture& other = *insert({0, 0, 8});
        lamp.SetSelected(true);
        HangingGesture both(*project, extentView);
        TransformOperation::Run(*project, Placement::Scene, Matrix4f::Translation(0, 0, -3));
        both.End(snap->point);
        EXPECT_NEAR(other.GetExtent({}).minimum.y, 0, Tolerance);
    }
}

/// Let go just below the truss, perhaps as high as those that hang there, or first lifted beside it.
TEST(SnapCollectorTest, LampsFromTheFloorHangDownInTwoDrags) {
    using namespace Model::Operations;
    using namespace Library::ExampleFixtures;
    // Each place is where the first drag leaves the lamp, before the second one takes it to (0,
    // 4.9, 0).
    const std::pair<decltype(&MakeSpot), Vector3f> cases[] = {{&MakeSpot, {0, 4.1f, 0}},
                                                              {&MakeSpot, {0, 4.135f, 0.145f}},
                                                              {&MakeSpot, {0, 4.9f, 3}},
                                                              {&MakeFresnel, {0, 4.3f, 0}},
                                                              {&MakeScanner, {0, 4.4f, 0}}};
    for (const auto& [makeLamp, first] : cases) {
        std::unique_ptr<Project> project = Project::Create();
        auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
        truss->Transformation.Load(Matrix4f::Translation(0, 5, 0));
        project->Objects.Insert(std::move(truss));
        InsertFixtureOperation::Run(*project, *makeLamp(nullptr), {});
        const Object& lamp = *project->Objects[project->Objects.GetCount() - 1];
        const auto view = SimulatorView::Create(project.get(), 1, {0, 0, 20}, {});
        const ExtentView extentView = view->GetExtentView(UI::Gx::PrimitiveFontTextMetrics::Get());
        Document::WriteTransactionLock lock(project.get());
        // This drag has no gesture of its own, so the one started after it finds the lamp already
        // in the air.
        TransformOperation::Run(*project, Placement::Scene, Matrix4f::Translation(first));
        HangingGesture gesture(*project, extentView);
        // Takes back the first drag within the second: from 4.1 the lamp rises by 0.8, and from
        // (0, 4.9, 3) it only moves by -3 in depth.
        TransformOperation::Run(*project, Placement::Scene, Matrix4f::Translation(Vector3f{0, 4.9f, 0} - first));
        const auto snap = FindSnap(*project, *view);
        ASSERT_TRUE(snap);
        TransformOperation::Run(*project, Placement::Scene, snap->transformation);
        gesture.End(snap->point);
        // The same height as after a single drag from the floor.
        EXPECT_NEAR(lamp.GetExtent({}).maximum.y, 4.805f, 1e-3f);
    }
}

/// Also by a typed height, which misses the clamp, and with others that hang.
TEST(SnapCollectorTest, LampsOnTopOfATrussStayThere) {
    using namespace Model::Operations;
    std::unique_ptr<Project> project = Project::Create();
    auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
    truss->Transformation.Load(Matrix4f::Translation(0, 5, 0));
    // Has to be read before the truss is handed to the project.
    const float top = truss->GetExtent({}).maximum.y;
    project->Objects.Insert(std::move(truss));
    const auto spot = Library::ExampleFixtures::MakeSpot(nullptr);
    // Nothing is selected yet, so the place given counts, and the lamp stands on the upper side.
    InsertFixtureOperation::Run(*project, *spot, {-0.5f, top, 0});
    Selection::Clear(*project);
    // With the truss selected, the second lamp hangs on it.
    project->Objects[0]->SetSelected(true);
    InsertFixtureOperation::Run(*project, *spot, {});
    const Object& standing = *project->Objects[1];
    // Adds the standing lamp to the hanging one, which is still selected from its insertion. Both
    // are dragged together.
    Selection::SelectSubtree(project->Objects[1], true);
    const auto view = SimulatorView::Create(project.get(), 1, {0, 0, 20}, {});
    Document::WriteTransactionLock lock(project.get());
    HangingGesture gesture(*project, view->GetExtentView(UI::Gx::PrimitiveFontTextMetrics::Get()));
    TransformOperation::Run(*project, Placement::Scene, Matrix4f::Translation(0.3f, 0, 0));
    const auto snap = FindSnap(*project, *view);
    ASSERT_TRUE(snap);
    TransformOperation::Run(*project, Placement::Scene, snap->transformation);
    gesture.End(snap->point);
    // The 5 cm leave room for the snap, which may shift the lamp a little to bring its clamp to a
    // tube. Had it been turned to hang, it would be far below the upper side.
    EXPECT_NEAR(standing.GetExtent({}).minimum.y, top, 0.05f);
}

TEST(SnapCollectorTest, RowsThatWereTurnedOverStaySo) {
    using namespace Model::Operations;
    for (float angle : {Core::Types::Pi, Core::Types::Pi - 0.01f}) { // with Shift, and by hand
        std::unique_ptr<Project> project = Project::Create();
        auto truss = Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection);
        truss->Transformation.Load(Matrix4f::Translation(0, 5, 0));
        project->Objects.Insert(std::move(truss));
        // Each insertion moves the selection to the new lamp, so the truss has to be selected
        // again for the next. The lamps become objects 1 and 2.
        for (int i = 0; i < 2; ++i) {
            Selection::Clear(*project);
            project->Objects[0]->SetSelected(true);
            InsertFixtureOperation::Run(*project, *Library::ExampleFixtures::MakePar(nullptr), {});
        }
        const Object& lamp = *project->Objects[2];
        for (uint32_t i : {1, 2}) Selection::SelectSubtree(project->Objects[i], true);
        const Vector3f middle = project->Objects[1]->GetExtent({}).GetCentre();
        // Moves the middle of the first lamp to the origin, turns there, and moves back, so the
        // row turns over about that lamp.
        TransformOperation::Run(*project, Placement::Scene,
                                Matrix4f::Translation(-middle) * Matrix4f::RotationZ(angle) *
                                    Matrix4f::Translation(middle));
        // A copy, since the lamp goes on moving below.
        const Matrix4f turned = lamp.Transformation;
        const auto view = SimulatorView::Create(project.get(), 1, {0, 0, 20}, {});
        Document::WriteTransactionLock lock(project.get());
        HangingGesture gesture(*project, view->GetExtentView(UI::Gx::PrimitiveFontTextMetrics::Get()));
        TransformOperation::Run(*project, Placement::Scene, Matrix4f::Translation(0.1f, 0, 0));
        const auto snap = FindSnap(*project, *view);
        ASSERT_TRUE(snap);
        TransformOperation::Run(*project, Placement::Scene, snap->transformation);
        gesture.End(snap->point);
        // Only the direction of the vertical axis matters. At 0.01 radians short of a half turn it
        // leans by about 0.01, ten times the tolerance, so straightening the lamp would be noticed
        // as well as turning it back.
        EXPECT_EQ(Vector3f::Compare(lamp.Transformation.Get().GetAxis(1), turned.GetAxis(1), 1e-3f), 0);
    }
}

/// It would end up within the stage.
TEST(SnapCollectorTest, LampsOnAHighStageStayOnIt) {
    using namespace Model::Operations;
    constexpr float Stage = 2; // m
    std::unique_ptr<Project> project = Project::Create();
    // The pipe lies just above the stage, with its middle 2.5 cm over it. Nothing in the project
    // stands for the stage itself; there are just the pipe and the lamp.
    AddPipe(*project, {0, Stage + 0.025f, 0});
    InsertFixtureOperation::Run(*project, *Library::ExampleFixtures::MakeSpot(nullptr), {0, Stage, 0.6f});
    const Object& lamp = *project->Objects[1];
    const auto view = SimulatorView::Create(project.get(), 1, {0, 20, 0.01f}, {});
    Document::WriteTransactionLock lock(project.get());
    HangingGesture gesture(*project, view->GetExtentView(UI::Gx::PrimitiveFontTextMetrics::Get()));
    // Takes the lamp from z = 0.6 to 0.1, close enough to the pipe for a snap.
    TransformOperation::Run(*project, Placement::Scene, Matrix4f::Translation(0, 0, -0.5f));
    const auto snap = FindSnap(*project, *view);
    ASSERT_TRUE(snap);
    TransformOperation::Run(*project, Placement::Scene, snap->transformation);
    gesture.End(snap->point);
    // Hanging from the pipe would put the body of the lamp below 2 m, so it has to remain
    // standing.
    EXPECT_GE(lamp.GetExtent({}).minimum.y, Stage);
}

/// Another truss would take all of it to a depth that flat views don't show.
TEST(SnapCollectorTest, LampsStayOnWhatTheyAreDraggedWith) {
    std::unique_ptr<Project> project = Project::Create();
    AddPipe(*project);
    // From the front this one is seen at the same height as the first, and its 3 m of depth don't
    // show.
    AddPipe(*project, {0.5f, 5, -3});
    project->Objects.Insert(std::make_unique<Model::Wizards::Box>(project.get()));
    Object *pipe = project->Objects[0], *box = project->Objects[2];
    pipe->SetSelected(true);
    // Hangs on the first pipe, which is selected, and leaves only the lamp selected.
    Model::Operations::InsertFixtureOperation::Run(*project, *Library::ExampleFixtures::MakeSpot(nullptr), {});
    const auto view = SimulatorView::Create(project.get(), 1, {0, 0, 20}, {});
    // A snap to a tube is a WorldLine. Others, such as to lines in the picture, may still occur
    // and are no failure.
    auto hangs = [&] {
        const auto snap = FindSnap(*project, *view);
        return snap && snap->kind == Snap::Kind::WorldLine;
    };
    EXPECT_TRUE(hangs());
    // Once for the pipe that carries the lamp and once for an object that has nothing to do with
    // it. Each is deselected again, so the lamp is dragged with one of them at a time.
    for (Object* along : {pipe, box}) {
        along->SetSelected(true);
        EXPECT_FALSE(hangs());
        along->SetSelected(false);
    }
}
