/*
 * Checks the editing commands against a small project built in memory: objects are added,
 * selected, handed to an operation through its static Run, and then read back as places, matrices,
 * extents or serialised bytes. The project is the shared state, and the selection lives on its
 * objects, so what an earlier step left selected takes part in the next command unless it is
 * cleared first. Expected values are worked out by hand from the starting places, in the scene, on
 * the top plot or in the live view. Undo and the mask that enables commands are checked against
 * the same project.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Base/Probe.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/ProjectEncoding.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Operations/AlignOperation.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/EditGeometry.h"
#include "Model/Operations/GetSelectionOperationMaskOperation.h"
#include "Model/Operations/InsertTrussOperation.h"
#include "Model/Operations/InsertWizardOperation.h"
#include "Model/Operations/MirrorOperation.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/ReplaceWithTrussOperation.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Wizards/Arch.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/Triangle.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Model::Operations {
namespace {

using namespace Base;
using Core::operator""_s;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

constexpr float Pi = std::numbers::pi_v<float>;

// GoogleTest builds a new instance for each test, so each starts with its own empty project and
// nothing carries over from one to the next. Raw object pointers in the tests point into objects
// the project owns; they are for use while the object is still in the project.
class EditOperationsTest : public testing::Test {
  protected:
    // The raw pointer is taken before the move, because the unique_ptr is empty once Insert has
    // it. The object is placed first and inserted afterwards, and it is not selected: callers do
    // that themselves.
    Object* Add(std::unique_ptr<Object> object, const Vector3f& position = {}) {
        Object* added = object.get();
        object->Transformation.Load(Matrix4f::Translation(position));
        project->Objects.Insert(std::move(object));
        return added;
    }
    // Probes come back in the order of the given places and are all selected. Earlier selections
    // are left alone, so a test that already has selected objects must clear them before it calls
    // this.
    std::vector<Object*> AddProbes(std::initializer_list<float> places) {
        std::vector<Object*> probes;
        for (float x : places) {
            probes.push_back(Probe::AddTo(*project, {x, 0, 0}));
            probes.back()->SetSelected(true);
        }
        return probes;
    }
    // Gives x alone, rounded to thousandths, so that lists can be compared with == although the
    // operations calculate in floats: 2.9999998 becomes 3. A move along y or z goes unnoticed
    // here.
    static std::vector<float> GetPlaces(const std::vector<Object*>& objects) {
        std::vector<float> places;
        for (const Object* object : objects) {
            places.push_back(std::round(object->Transformation.Get().GetTranslation().x * 1000) / 1000);
        }
        return places;
    }
    // Writes the whole project into memory, so that two states can be compared in full without
    // naming the properties a command may touch. A failed write is reported but does not stop the
    // test.
    std::vector<uint8_t> GetBytes() {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(&bytes);
        ProjectSerializationContext context(SoftwareVersion::Current);
        EXPECT_TRUE(ProjectEncoding::WriteStream(*project, context, writer));
        return {bytes.begin(), bytes.end()};
    }

    std::unique_ptr<Project> project = Project::Create();
};

using Places = std::vector<float>;

TEST_F(EditOperationsTest, AlignsAndSpreadsGroupsAsOnePiece) {
    // The places are out of order on purpose. Sorted they are 0, 1, 5, 9; the outermost two stay
    // and the gaps become 9 / 3 = 3, so the probe at 1 goes to 3 and the one at 5 to 6. The
    // results are still listed in the order of adding.
    std::vector<Object*> probes = AddProbes({0, 9, 1, 5});
    SpreadEvenOperation::Run(*project, {}, false, Axis::X, Placement::Scene);
    EXPECT_EQ(GetPlaces(probes), (Places{0, 9, 3, 6}));

    // The last two become a group, which reaches to 7.
    Selection::Clear(*project);
    probes[2]->SetSelected(true);
    probes[3]->SetSelected(true);
    Selection::GroupSelected(*project);
    // The members are selected along with their group, and yet must not be aligned one by one. The
    // group moves by 3 as a whole, from 3 and 6 to 6 and 9, while the single probe goes from 0 to
    // 9. Aligned singly, all four would end at 9.
    for (Object* probe : probes) probe->SetSelected(true);
    AlignOperation::Run(*project, {}, false, Axis::X, AlignOperation::Edge::Maximum, Placement::Scene);
    EXPECT_EQ(GetPlaces(probes), (Places{9, 9, 6, 9}));
}

/// The stage stays as it is.
TEST_F(EditOperationsTest, AlignsWhatStandsOnAPlotAlone) {
    // Boxes at 0, 3 and 6, of which the first two form a group. The third stays single and gets a
    // unit, so that it has a label to show on the plot.
    Object* boxes[3];
    for (int i = 0; i < 3; ++i) boxes[i] = Add(std::make_unique<Wizards::Box>(project.get()), {float(3 * i), 0, 0});
    for (int i = 0; i < 2; ++i) boxes[i]->SetSelected(true);
    Selection::GroupSelected(*project);
    boxes[2]->Unit.Set(u"A"_s);
    Selection::SelectSubtree(boxes[2], true);
    Plots::PlotStyle style(project.get());
    style.TextSize.Load(10); // wider than its box
    const ExtentView plot{.view = PlotView::Top, .space = ModelSpace::Plot, .plotAdjustments = true, .style = &style};
    // With Minimum the single box joins the group's left box at 0, with Maximum its right box at
    // 3. The second round starts from the result of the first. A label that counted towards the
    // extent would shift these places, as its text is wider than the box.
    for (auto [edge, places] : {std::pair(AlignOperation::Edge::Minimum, Places{0, 3, 0}),
                                {AlignOperation::Edge::Maximum, Places{0, 3, 3}}}) {
        AlignOperation::Run(*project, plot, false, Axis::X, edge, Placement::PlotTop);
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(boxes[i]->GetViewTransformation(plot).GetTranslation().x, places[size_t(i)], 1e-5f) << i;
            // Placement::PlotTop may change what the plot shows and nothing else, so the places in
            // the scene must still be exactly 0, 3 and 6.
            EXPECT_EQ(boxes[i]->Transformation.Get().GetTranslation().x, float(3 * i));
        }
    }
    AlignOperation::Run(*project, plot, false, Axis::X, AlignOperation::Edge::Minimum, Placement::PlotTop);
    // The plot transformation comes on top of the place in the scene: 6 - 9 puts the single box at
    // -3 on paper. That makes it the leftmost piece, so now the group has to move, from 0 to -3.
    boxes[2]->PlotTopTransformation.Set(Matrix4f::Translation(-9, 0, 0));
    AlignOperation::Run(*project, plot, false, Axis::X, AlignOperation::Edge::Minimum, Placement::PlotTop);
    EXPECT_NEAR(boxes[0]->GetViewTransformation(plot).GetTranslation().x, -3, 1e-5f) << "the group follows";
    EXPECT_EQ(boxes[0]->Transformation.Get().GetTranslation().x, 0);
}

// Half a turn about the shared middle at x = 3 swaps the probes: 2 goes to 4 and 4 to 2. Turned
// each about itself, they would have stayed at 2 and 4. The move by 1 that follows is applied once
// to each member, although group and members belong together.
TEST_F(EditOperationsTest, TurnsGroupsAboutTheirCentre) {
    std::vector<Object*> probes = AddProbes({2, 4});
    Selection::GroupSelected(*project);
    TransformOperation::Run(*project, Placement::Scene, Matrix4f::RotationY(Pi), TransformMode::AboutObject);
    EXPECT_EQ(GetPlaces(probes), (Places{4, 2}));
    TransformOperation::Run(*project, Placement::Scene, Matrix4f::Translation(1, 0, 0), TransformMode::PositionOnly);
    EXPECT_EQ(GetPlaces(probes), (Places{5, 3}));
}

// A reflection would leave a matrix with a negative determinant. The expected matrix is a plain
// rotation with its angle negated and its place at -2, so the object stands where its mirror image
// would, without being turned inside out.
TEST_F(EditOperationsTest, MirroredObjectsAreTurnedNotReflected) {
    Object* probe = AddProbes({2})[0];
    probe->Transformation.Load(Matrix4f::RotationY(Pi / 6) * Matrix4f::Translation(2, 0, 0));
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
    Matrix4f expected = Matrix4f::RotationY(-Pi / 6) * Matrix4f::Translation(-2, 0, 0);
    for (int i = 0; i < 16; ++i) EXPECT_NEAR(probe->Transformation.Get().m[i], expected.m[i], 1e-5f) << i;

    // In a group, members keep their places towards each other.
    Selection::Clear(*project);
    // The mirror plane lies at x = 1, so the middle of the group goes from 3.5 to 2 - 3.5 = -1.5,
    // a shift of -5. The members follow it from 2 to -3 and from 5 to 0. Reflected singly, they
    // would have changed sides, with the first at 0 and the second at -3.
    std::vector<Object*> members = AddProbes({2, 5});
    Selection::GroupSelected(*project);
    MirrorOperation::Run(*project, {1, 0, 0}, {1, 0, 0}, {0, 1, 0});
    EXPECT_NEAR(GetPlaces(members)[0], -3, 0.001f);
    EXPECT_NEAR(GetPlaces(members)[1], 0, 0.001f);

    // A turn made on the plot is kept apart from the one in the scene, so mirroring has to deal
    // with both. The distance between the members, 5 - 2 = 3, must survive on paper; its direction
    // is left open.
    TransformOperation::Run(*project, Placement::PlotTop, Matrix4f::RotationY(Pi / 2));
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
    const ExtentView plot{.view = PlotView::Top, .space = ModelSpace::Plot, .plotAdjustments = true};
    const Vector3f way = members[1]->GetViewTransformation(plot).GetTranslation() -
                         members[0]->GetViewTransformation(plot).GetTranslation();
    EXPECT_NEAR(way.GetLength(), 3, 0.001f) << "also where it was turned on paper";
}

// Unlike the group of probes above, truss and lamps each go to their own mirrored place, so a lamp
// that hung to the left of the middle ends up to the right of it.
TEST_F(EditOperationsTest, MirrorsRigsInGroupsLampByLamp) {
    using Lamp = LightingFixture;
    std::vector<Object*> rig = {Add(Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection), {5, 5, 0})};
    for (float x : {4.2f, 5.5f})
        rig.push_back(Add(std::make_unique<Lamp>(project.get(), Lamp::Types::MovingHead), {x}));
    for (Object* object : rig) Selection::SelectSubtree(object, true);
    Selection::GroupSelected(*project);
    TransformOperation::Run(*project, Placement::Scene, Matrix4f::RotationY(Pi / 6));
    std::vector<Matrix4f> before;
    // Copied after the group has been turned by 30 degrees, so that mirroring has to change both
    // angles and places.
    for (const Object* object : rig) before.push_back(object->Transformation);
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
    for (size_t i = 0; i < rig.size(); ++i) {
        // The right factor mirrors the place in the scene, the left one flips the object's own x
        // axis. The two sign changes cancel in the determinant, so the expected matrix is again a
        // rotation and not a reflection.
        const Matrix4f mirrored = Matrix4f::Scaling(-1, 1, 1) * before[i] * Matrix4f::Scaling(-1, 1, 1);
        for (int k = 0; k < 16; ++k) EXPECT_NEAR(rig[i]->Transformation.Get().m[k], mirrored.m[k], 1e-4f) << i;
    }
}

// Neighbouring panels that share one picture are treated as one surface. The picture keeps its
// reading direction, so the panels have to swap the parts they show.
TEST_F(EditOperationsTest, MirroredWallsGoOnShowingOnePicture) {
    const Material material(project.get());
    std::vector<Wizards::Panel*> panels;
    for (float x : {3.0f, 3.4f}) {
        panels.push_back(static_cast<Wizards::Panel*>(Add(std::make_unique<Wizards::Panel>(project.get()), {x, 0, 0})));
        panels.back()->Face->Material.SetMaterial(&material, false);
        // Both panels get the same mapping in the scene, starting at x = 2.8, which is what makes
        // them parts of one picture that runs on to 3.6.
        panels.back()->SetMaterialMappingTransformation(Matrix4f::Translation(2.8f, 0, 0), false);
        panels.back()->SetSelected(true);
    }
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
    for (const Wizards::Panel* panel : panels) {
        // Mirrored, the covered stretch from 2.8 to 3.6 becomes -3.6 to -2.8, so the picture now
        // starts at -3.6. The panel at 3.0 stood 0.2 after the start and at -3.0 stands 0.6 after
        // it; for the other panel it is the reverse.
        const Matrix4f picture = panel->Face->Material.GetMappingInScene(panel->Transformation);
        // They showed its first 0.8 m, and do so again.
        for (int i = 0; i < 16; ++i) EXPECT_NEAR(picture.m[i], Matrix4f::Translation(-3.6f, 0, 0).m[i], 1e-5f) << i;
    }
}

// The counterpart to the shared picture above: here the mapping stored with each panel must come
// out of mirroring unchanged, so each goes on showing the part it showed before.
TEST_F(EditOperationsTest, MirroringLeavesOtherPicturesWhereTheyLie) {
    const Material material(project.get());
    // A column with a picture on its side, and panels that show parts of their own.
    const std::tuple<Vector3f, Matrix4f> panels[] = {
        {{2, 1, 0}, Matrix4f::RotationZ(Core::Types::Pi / 2) * Matrix4f::Translation(2.2f, 0.8f, 0)},
        {{2, 1.4f, 0}, Matrix4f::RotationZ(Core::Types::Pi / 2) * Matrix4f::Translation(2.2f, 0.8f, 0)},
        {{4, 1, 0}, Matrix4f::Translation(3.7f, 0.8f, 0)},
        {{5, 1, 0}, Matrix4f::Translation(4.5f, 0.8f, 0)},
    };
    std::vector<std::pair<Wizards::Panel*, Matrix4f>> before;
    for (const auto& [place, picture] : panels) {
        auto* panel = static_cast<Wizards::Panel*>(Add(std::make_unique<Wizards::Panel>(project.get()), place));
        panel->Face->Material.SetMaterial(&material, false);
        panel->SetMaterialMappingTransformation(picture, false);
        panel->SetSelected(true);
        // The stored mapping is remembered rather than the one from GetMappingInScene, which takes
        // the panel's transformation into account and so would change when the panel moves.
        before.push_back({panel, panel->Face->Material.MappingTransformation});
    }
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
    for (const auto& [panel, picture] : before) {
        const Matrix4f now = panel->Face->Material.MappingTransformation;
        for (int i = 0; i < 16; ++i) EXPECT_NEAR(now.m[i], picture.m[i], 1e-5f) << i;
    }
}

TEST_F(EditOperationsTest, MirrorsModelsAroundTheirMiddle) {
    // Runs once for a model made of drawings alone and once for one that also holds a lamp, a
    // drawing that was moved and a nested group. The first two drawings must end up in the same
    // places both times.
    for (bool hasLamp : {false, true}) {
        auto model = std::make_unique<Group>(project.get());
        // The line runs from x to x + 1 while the transformation stays at `moved`, so where a
        // drawing is seen and where its origin lies are different things. Mirroring by origins
        // would leave drawings with their origin at 0 where they are.
        auto addDrawing = [&](Group& to, float x, float moved) { // as files bring them, about one origin
            auto drawing = std::make_unique<Static>(project.get());
            Core::Types::Ref<BodyModel> lines = new BodyModel;
            lines->Lines.Append({{x, 0, 0}, {x + 1, 1, 0}, {}});
            lines->Finish();
            drawing->Body->StoredModel.Load(StoredBodyModel::Create(lines, project->GetBodyModelStore()));
            drawing->Transformation.Load(Matrix4f::Translation(moved, 0, 0));
            to.Members.Add(std::move(drawing));
        };
        addDrawing(*model, 2, 0);
        addDrawing(*model, 4, 0);
        if (hasLamp) {
            model->Members.Add(std::make_unique<LightingFixture>(project.get()));
            // This drawing lies at 8 + 10 = 18 to 19 and has an origin of its own, so it is
            // mirrored by itself to -19 to -18 instead of moving along with the first two.
            addDrawing(*model, 8, 10);
            auto other = std::make_unique<Group>(project.get());
            addDrawing(*other, 20, 0);
            model->Members.Add(std::move(other));
        }
        auto* group = static_cast<Group*>(Add(std::move(model)));
        // The group from the first round is still in the project and may still be selected;
        // without this it would be mirrored a second time along with the new one.
        Selection::Clear(*project);
        Selection::SelectSubtree(group, true);
        MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
        // The two drawings cover 2 to 3 and 4 to 5, together 2 to 5, which becomes -5 to -2. They
        // move as one piece by -7, so the first now lies at -5 to -4 and the second at -3 to -2,
        // in the same order as before.
        EXPECT_NEAR(group->Members[0]->GetExtent({}).minimum.x, -5, 1e-4f);
        EXPECT_NEAR(group->Members[1]->GetExtent({}).maximum.x, -2, 1e-4f);
        if (hasLamp) {
            EXPECT_NEAR(group->Members[3]->GetExtent({}).minimum.x, -19, 1e-4f) << "somebody has moved this one";
        }
    }
}

/// Wherever that is, and with their labels.
TEST_F(EditOperationsTest, MirrorsAndAlignsObjectsWhereAViewShowsThem) {
    auto* turntable = new MotionFixture(project.get(), MotionFixture::Types::Rotary);
    // Half a turn carries the box from (2, 1) in x and z to (-2, -1) in the live view, while its
    // own transformation still says 2. The two differ enough to show which of them an operation
    // calculates with.
    turntable->AlphaOrigin.Load(180);
    Add(std::unique_ptr<Object>(turntable));
    turntable->Transformation.Set({});
    Object* box = Add(std::make_unique<Wizards::Box>(project.get()), {2, 0, 1});
    box->MotionFixture.Set(turntable);
    Selection::SelectSubtree(box, true);
    const ExtentView live{.space = ModelSpace::Live};
    const Vector3f shown = box->GetViewTransformation(live).GetTranslation();
    EXPECT_NEAR(shown.x, -2, 1e-5f) << "half way round";
    // The plane goes through the place where the live view shows the box, so the box has to stay
    // there. Calculated from its place in the scene, x = 2 would have gone to -6.
    MirrorOperation::Run(*project, shown, {1, 0, 0}, {0, 1, 0}, live);
    EXPECT_NEAR((box->GetViewTransformation(live).GetTranslation() - shown).GetLength(), 0, 1e-5f);

    using enum StateFilter;
    const Material picture(project.get());
    SetMaterialOperation::Run(*project, Selected, &picture);
    SetMaterialMappingTransformationOperation::Run(*project, Selected, Matrix4f::Translation(shown), live);
    // The picture starts at the shown place of the box and is then pushed on by 1 in x, so its
    // corner must be found at shown + (1, 0, 0) in the live view. The extent read back below has
    // to begin at that same corner.
    TransformMaterialMappingOperation::Run(*project, Selected, Matrix4f::Translation(1, 0, 0), true, live);
    const MaterialProperty& surface = static_cast<Wizards::Box*>(box)->Common->Material;
    const Vector3f corner = surface.GetMappingInScene(box->GetViewTransformation(live)).GetTranslation();
    EXPECT_NEAR((corner - shown - Vector3f{1, 0, 0}).GetLength(), 0, 1e-5f);
    const auto frame = GetMaterialMappingExtentOperation::Run(*project, Selected, nullptr, live);
    EXPECT_NEAR((frame.minimum - corner).GetLength(), 0, 1e-5f);

    Object* other = Add(std::make_unique<Wizards::Box>(project.get()), {5, 0, 1});
    auto getWay = [&] {
        return other->GetViewTransformation(live).GetTranslation() - box->GetViewTransformation(live).GetTranslation();
    };
    Selection::SelectSubtree(other, true);
    Selection::GroupSelected(*project);
    // The second box rides on nothing and stands at 5, the first is seen at -2, so the way between
    // them is about 7 in x. Mirroring the group must turn that into -7, although the turntable
    // carries one member and not the other.
    const Vector3f way = getWay();
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0}, live);
    EXPECT_NEAR((getWay() - Vector3f{-way.x, way.y, way.z}).GetLength(), 0, 1e-4f) << "whatever carries a member";
    Selection::UngroupSelected(*project);

    AlignOperation::Run(*project, live, true, Axis::X, AlignOperation::Edge::Maximum, Placement::Scene);
    EXPECT_NEAR(box->GetExtent(live).maximum.x, other->GetExtent(live).maximum.x, 1e-4f);
    // The turntable is now aligned together with the box that rides on it, and moving it moves the
    // box as well. The expected edge is therefore read from the turntable after the run, and both
    // boxes have to meet it.
    turntable->SetSelected(true);
    AlignOperation::Run(*project, live, true, Axis::X, AlignOperation::Edge::Minimum, Placement::Scene);
    for (const Object* object : std::initializer_list<Object*>{box, other}) {
        EXPECT_NEAR(object->GetExtent(live).minimum.x, turntable->GetExtent(live).minimum.x, 1e-4f);
    }
    turntable->SetSelected(false);
    Selection::SelectSubtree(other, false);

    const ExtentView plot{.view = PlotView::Top, .space = ModelSpace::Plot, .plotAdjustments = true};
    auto lamp = std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::Conventional);
    lamp->FrontMount.Set(std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::FrontMount), false);
    // Both pointers are taken while `lamp` still owns the fixture; after the move in the next
    // statement it is empty.
    LightingFixture *host = lamp.get(), *mount = lamp->FrontMount.Get();
    Selection::SelectSubtree(Add(std::move(lamp), {1, 0, 2}), true);
    // Moves on paper, turns in the scene and mirrors in the plot view, one after the other, so
    // that the label has to follow a mixture of changes. Box, lamp and mount must each keep their
    // label within half a metre in x and z.
    TransformOperation::Run(*project, Placement::PlotTop, Matrix4f::Translation(3, 0, -1));
    TransformOperation::Run(*project, Placement::Scene, Matrix4f::RotationY(1));
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0}, plot);
    host->MotionTransformation.Assign(Matrix4f::RotationY(2)); // paper stays as it is when the show moves the lamp
    host->PlotSymbolSnap.Set(2);
    for (const Object* object : std::initializer_list<Object*>{box, host, mount}) {
        const Matrix4f label =
            static_cast<const Annotation*>(object->GetLabel())->GetLabelMatrix(PlotView::Top, nullptr);
        const Vector3f shown = object->GetViewTransformation(plot).GetTranslation();
        EXPECT_LT(std::hypot(label.GetTranslation().x - shown.x, label.GetTranslation().z - shown.z), 0.5f);
    }
}

/// The origins of these lie at their ends.
TEST_F(EditOperationsTest, MirroredShapesStandInTheirMirroredPlace) {
    auto* way = new MotionFixture(project.get(), MotionFixture::Types::Linear);
    way->XRange.Set(3.5f);
    Add(std::unique_ptr<Object>(way));
    Add(std::make_unique<Wizards::Arch>(project.get()));
    for (float rotation : {90.0f, 135.0f, -40.0f}) {
        auto cylinder = std::make_unique<Wizards::CylinderHull>(project.get());
        auto sphere = std::make_unique<Wizards::SphereHull>(project.get());
        // Partial turns of different size and sign make hulls that do not lie evenly about their
        // origin. If mirroring negated the place of the origin and nothing more, their extents
        // would come out wrong.
        cylinder->Rotation.Set(rotation);
        cylinder->EndHeight.Set(0.5f);
        cylinder->EndThickness.Set(0.1f);
        sphere->Rotation.Set(rotation);
        sphere->Width.Set(5);
        Add(std::move(cylinder));
        Add(std::move(sphere));
    }
    auto stairs = std::make_unique<Wizards::Staircase>(project.get());
    stairs->Rotation.Set(90);
    Add(std::move(stairs));
    auto triangle = std::make_unique<Wizards::Triangle>(project.get());
    triangle->RightSide.Set(3);
    Add(std::move(triangle));
    auto polygon = std::make_unique<Wizards::Polygon>(project.get());
    Wizards::Polygon::Points outline;
    // A right-angled triangle with sides of 6 and 4 has no axis of symmetry, so turning it within
    // its plane cannot give its mirror image. The checks below compare extents, which leaves open
    // how the operation gets there.
    for (auto [x, z] : {std::pair(0.0f, 0.0f), {6, 0}, {6, 4}}) outline.Append({x, z});
    polygon->Outline.Set(std::move(outline));
    Add(std::move(polygon));
    for (const auto& [type, angle] : {std::pair{Truss::Types::BarSection, 90.0f},
                                      {Truss::Types::TriangularSectionIn, 200.0f},
                                      {Truss::Types::RectangularSection, 0.0f}}) {
        auto truss = Truss::CreateGeneric(project.get(), type);
        truss->CircleAngle.Set(angle);
        Add(std::move(truss));
    }
    using enum Truss::Types;
    for (Truss::Types type : {Triangular3WayDown, Rectangular2Way, Rectangular3Way}) {
        auto corner = Truss::CreateGeneric(project.get(), type);
        // The arms have different lengths, 1 and 1.5, so a corner whose arms end up exchanged or
        // point the wrong way shows in its extent.
        corner->CornerNorthLength.Set(1);
        corner->CornerWestLength.Set(1.5f);
        Add(std::move(corner));
    }
    for (Object* object : project->Objects) {
        // Each shape is tilted about two axes and moved off the origin, so an angle that is not
        // mirrored shows as well. Clearing the selection afterwards leaves this one shape to be
        // mirrored.
        object->Transformation.Set(Matrix4f::RotationX(0.2f) * Matrix4f::RotationY(0.3f) *
                                   Matrix4f::Translation(1, 2, 3));
        const auto before = object->GetExtent({});
        Selection::Clear(*project);
        object->SetSelected(true);
        MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
        const auto after = object->GetExtent({});
        SCOPED_TRACE(object->GetClassCode());
        // Negating x exchanges the two ends: an extent from 1 to 4 becomes -4 to -1. The new
        // minimum is therefore compared with the old maximum, while z has to stay as it was.
        EXPECT_NEAR(after.minimum.x, -before.maximum.x, 1e-3f);
        EXPECT_NEAR(after.maximum.x, -before.minimum.x, 1e-3f);
        EXPECT_NEAR(after.minimum.z, before.minimum.z, 1e-3f);
        EXPECT_NEAR(after.maximum.z, before.maximum.z, 1e-3f);
    }
    EXPECT_LT(way->Transformation.Get().GetAxis(0).x, 0) << "it travels the other way";
    EXPECT_NEAR(way->Transformation.Get().GetTranslation().x, -1, 1e-3f); // where it sets off
}

// Repeated inserts line up without gaps or overlaps, but this counts for objects of the same kind
// at the same place. Another kind, or a place given by the caller, is not pushed aside.
TEST_F(EditOperationsTest, InsertsEachBesideTheLastOfItsKind) {
    const TrussType& type = *TrussType::Find(Truss::Types::RectangularSection);
    // Starts as the left edge of the first truss, so the first round of the loop compares it with
    // itself. From then on it is the right edge of the previous truss, which the next one has to
    // touch.
    float end = InsertTrussOperation::Run(*project, type)->GetExtent({}).minimum.x;
    const Vector3f middle = project->Objects[0]->GetExtent({}).GetCentre();
    for (int i = 0; i < 2; ++i) InsertTrussOperation::Run(*project, type);
    for (Object* truss : project->Objects) {
        EXPECT_NEAR(truss->GetExtent({}).minimum.x, end, 1e-3f);
        end = truss->GetExtent({}).maximum.x;
    }
    // What is of another kind may stand around them.
    const auto kind = std::ranges::find(Wizards::WizardFactory::GetKinds(), Wizards::Box::Kind,
                                        &Wizards::WizardFactory::Kind::number);
    const Object* box = InsertWizardOperation::Run(*project, *kind);
    EXPECT_NEAR(box->GetExtent({}).GetCentre().x, middle.x, 1e-3f);
    // So may its own kind, like rooms and haze, when it stands elsewhere.
    const Object* inner = InsertTrussOperation::Run(*project, type, {0.1f, 0, 0});
    EXPECT_NEAR(inner->GetExtent({}).GetCentre().x, middle.x + 0.1f, 1e-3f);
}

// Probes 0 and 1 form a group, and the group and probe 2 are told to ride on probe 0. The group
// holds its would-be carrier, so the link would run in a circle; it goes to the other member
// instead, and the carrier itself gets none.
TEST_F(EditOperationsTest, NothingRidesOnWhatItHolds) {
    std::vector<Object*> probes = AddProbes({0, 1, 5});
    Selection::Clear(*project);
    probes[0]->SetSelected(true);
    probes[1]->SetSelected(true);
    Selection::GroupSelected(*project);
    auto* group = static_cast<Object*>(probes[0]->GetParent());
    SetMotionFixtureOperation::Run(std::vector<Object*>{group, probes[2]}, probes[0]);
    EXPECT_FALSE(group->MotionFixture);
    EXPECT_FALSE(probes[0]->MotionFixture);
    EXPECT_EQ(probes[1]->MotionFixture.GetNode(), probes[0]);
    EXPECT_EQ(probes[2]->MotionFixture.GetNode(), probes[0]);
}

// The new handle comes 0.3 after the selected one and not halfway to the next. After the last
// handle there is no next one, so the cable grows past its end, from 10 to 10.3.
TEST_F(EditOperationsTest, SplitsBetweenTheHandles) {
    auto cable = std::make_unique<Measure>(project.get(), Measure::Types::Cable);
    Measure* measure = cable.get();
    cable->Handles[1]->Transformation.Load(Matrix4f::Translation(10, 0, 0));
    Add(std::move(cable));
    auto getPlaces = [&] {
        Places places;
        for (const MeasureHandle* handle : measure->Handles) places.push_back(handle->GetPosition().x);
        return places;
    };
    measure->Handles[0]->SetSelected(true);
    SplitOperation::Run(*project);
    EXPECT_EQ(getPlaces(), (Places{0, 0.3f, 10}));
    EXPECT_TRUE(measure->Handles[1]->Selected);
    EXPECT_EQ(measure->UnitAnnotations.GetCount(), 2u);
    // The handle made by the first split came out selected, so it is deselected by hand; the
    // second split is meant to start from the last handle.
    measure->Handles[1]->SetSelected(false);
    measure->Handles[2]->SetSelected(true);
    SplitOperation::Run(*project);
    EXPECT_EQ(getPlaces(), (Places{0, 0.3f, 10, 10.3f}));
    // Each split is one step, so two undos bring back the two handles the cable started with.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_EQ(getPlaces(), (Places{0, 10}));
}

// The line is 1000 drawing units long at 0.001 m each, so the pipe must be 1 m long. Its thickness
// is meant in metres and has to be converted the other way: 0.1 m is 100 units in the drawing.
TEST_F(EditOperationsTest, LinesBecomePipesOfTenCentimetres) {
    auto drawing = std::make_unique<Static>(project.get());
    Static* object = drawing.get();
    Core::Types::Ref<BodyModel> model = new BodyModel;
    model->Lines.Append({{0, 0, 0}, {1000, 0, 0}, {}});
    model->Finish();
    drawing->Body->StoredModel.Load(StoredBodyModel::Create(model, project->GetBodyModelStore()));
    drawing->DrawingUnit.Set(0.001f);
    Add(std::move(drawing));
    object->SetSelected(true);
    EXPECT_TRUE(GetSelectionOperationMaskOperation::Run(*project).IsEnabled(SelectionCommand::ConvertLinesToPipes));
    ConvertLinesToPipesOperation::Run(*project);
    Vector3f size = object->Body->GetBounds({}).GetSize();
    EXPECT_NEAR(size.x, 1, 1e-4f);
    EXPECT_NEAR(size.y, 0.1f, 0.01f);
}

/// Whatever a command does is undone to the byte, and redone.
TEST_F(EditOperationsTest, EveryCommandIsOneStep) {
    auto layer = std::make_unique<Layer>(project.get());
    project->Layers.Insert(std::move(layer));
    Add(Truss::CreateGeneric(project.get(), Truss::Types::RectangularSection), {1, 5, 0});
    Add(Truss::CreateGeneric(project.get(), Truss::Types::Triangular3WayDown), {4, 5, 0});
    Add(std::make_unique<Wizards::Box>(project.get()), {0, 1, 3});
    Add(std::make_unique<Wizards::Box>(project.get()), {7, 1, 3});
    Add(std::make_unique<Measure>(project.get(), Measure::Types::Cable), {1, 1, 1});
    Add(Smoke::Create(project.get()));
    // Looks the objects up by index on each call instead of keeping pointers, since grouping and
    // replacing change what the list holds.
    auto select = [&](std::initializer_list<size_t> indexes) {
        Selection::Clear(*project);
        for (size_t i : indexes) Selection::SelectSubtree(project->Objects[i], true);
    };
    select({1, 2});
    Selection::GroupSelected(*project);

    // Paint and truss are templates that are never inserted into the project. The commands capture
    // them by reference, so they have to live until the loop has ended.
    Material paint(project.get());
    auto truss = Truss::CreateGeneric(project.get(), Truss::Types::LadderSection);
    const struct {
        const char* name;
        std::function<void()> run;
    } commands[] = {
        {"align", [&] { AlignOperation::Run(*project, {}, true, Axis::Y, AlignOperation::Edge::Centre, {}); }},
        {"spread", [&] { SpreadEvenOperation::Run(*project, {}, true, Axis::X, {}); }},
        {"mirror",
         [&] {
             MirrorOperation::Run(*project, {1, 0, 0}, {1, 0, 0}, {0, 1, 0});
         }},
        {"layer", [&] { SetLayerOperation::Run(*project, StateFilter::Selected, project->Layers[0]); }},
        {"material", [&] { SetMaterialOperation::Run(*project, StateFilter::Selected, &paint); }},
        {"truss", [&] { ReplaceWithTrussOperation::Run(*project, StateFilter::Selected, *truss); }},
        {"turn", [&] { TransformOperation::Run(*project, {}, Matrix4f::RotationX(1), TransformMode::AboutObject); }},
    };
    for (const auto& command : commands) {
        SCOPED_TRACE(command.name);
        select({0, 1, 2, 3, 4});
        // The selection is made before the bytes are taken, so it cannot account for a difference
        // between the two states. That they must differ matters too: a command that did nothing
        // would pass the undo check without proving anything.
        std::vector<uint8_t> before = GetBytes();
        uint32_t steps = project->GetUndo().GetUndoCount();
        command.run();
        std::vector<uint8_t> after = GetBytes();
        EXPECT_NE(before, after);
        EXPECT_EQ(project->GetUndo().GetUndoCount(), steps + 1);
        project->GetUndo().Undo();
        EXPECT_EQ(GetBytes(), before);
        project->GetUndo().Redo();
        EXPECT_EQ(GetBytes(), after);
        // Undone once more, so that the next command starts from the same project and not from the
        // result of this one.
        project->GetUndo().Undo();
    }
}

TEST_F(EditOperationsTest, TheMaskSaysWhatTheSelectionOffers) {
    using enum SelectionCommand;
    // Asks for the mask anew on each call, so that the answer follows the selection, the layers
    // and the groups as they change below.
    auto isEnabled = [&](SelectionCommand command) {
        return GetSelectionOperationMaskOperation::Run(*project).IsEnabled(command);
    };
    EXPECT_FALSE(isEnabled(Delete));
    project->Layers.Insert(std::make_unique<Layer>(project.get()));
    Object* first = Add(std::make_unique<Wizards::Box>(project.get()));
    Object* second = Add(std::make_unique<Wizards::Box>(project.get()), {3, 0, 0});
    Object* third = Add(std::make_unique<Wizards::Box>(project.get()), {6, 0, 0});
    first->SetSelected(true);
    EXPECT_TRUE(isEnabled(Delete));
    EXPECT_FALSE(isEnabled(SelectionCommand::Group));
    second->SetSelected(true);
    EXPECT_TRUE(isEnabled(SelectionCommand::Group));
    EXPECT_TRUE(isEnabled(CommonTransformation));
    third->SetSelected(true);
    // Three boxes that differ in place alone would still share a transformation for editing; a
    // turn of one radian on the third ends that.
    third->Transformation.Set(Matrix4f::RotationY(1));
    EXPECT_FALSE(isEnabled(CommonTransformation));

    third->Layer.Set(project->Layers[0]);
    project->Layers[0]->Locked.Set(true);
    // One object on a locked layer is enough to disable these commands for the whole selection.
    // They remain available, which is a separate answer from being enabled. Duplicate is not held
    // back by the lock.
    for (SelectionCommand command : {Delete, Replace, SelectionCommand::Group, Transform}) {
        EXPECT_TRUE(GetSelectionOperationMaskOperation::Run(*project).IsAvailable(command));
        EXPECT_FALSE(isEnabled(command));
    }
    EXPECT_TRUE(isEnabled(Duplicate));
    Selection::Clear(*project);
    auto* cable = static_cast<Measure*>(Add(std::make_unique<Measure>(project.get(), Measure::Types::Cable)));
    cable->Handles[0]->SetSelected(true);
    EXPECT_TRUE(isEnabled(Split));
    SetLayerOperation::Run(*project, StateFilter::Selected, project->Layers[0]);
    EXPECT_FALSE(cable->Handles[0]->Layer) << "it stays with its cable";
    // The handle has no layer of its own, so the lock has to reach it through the cable it belongs
    // to.
    cable->Layer.Set(project->Layers[0]);
    EXPECT_FALSE(isEnabled(Split));
    project->Objects.Remove(cable);
    for (Object* object : {first, second, third}) object->SetSelected(true);
    project->Layers[0]->Locked.Set(false);

    Selection::GroupSelected(*project);
    // A selected group can be broken up but has no group to leave. A single selected member is the
    // reverse: it can leave its group, but there is nothing in it to break.
    EXPECT_TRUE(isEnabled(BreakGroup));
    EXPECT_FALSE(isEnabled(BreakOutOfGroup));
    Selection::Clear(*project);
    second->SetSelected(true);
    EXPECT_TRUE(isEnabled(BreakOutOfGroup));
    EXPECT_FALSE(isEnabled(BreakGroup));
    EXPECT_FALSE(isEnabled(Duplicate));

    // Puts the existing group and a new box into a second group, so that `second` lies two levels
    // deep.
    Selection::SelectSubtree(static_cast<Object*>(second->GetParent()), true);
    Add(std::make_unique<Wizards::Box>(project.get()))->SetSelected(true);
    Selection::GroupSelected(*project);
    Selection::Clear(*project);
    second->SetSelected(true);
    EXPECT_TRUE(isEnabled(Delete)) << "in a group within a group";
}

/// Those of accessories too, and whether they are selected themselves or not.
TEST_F(EditOperationsTest, LabelsStayBesideTheirObjectsOnPlots) {
    auto makeLamp = [&](LightingFixture::Types type) {
        auto lamp = std::make_unique<LightingFixture>(project.get(), type);
        lamp->AcceptsFrontMount = true;
        lamp->FinishReading();
        return lamp;
    };
    Object* lamp = Add(makeLamp(LightingFixture::Types::Conventional));
    Object* drawing = Add(std::make_unique<Static>(project.get()));
    // `count` is the number of labels expected. It is passed by value and goes down by one for
    // each label found, so ending at 0 proves that there were exactly that many; a label too many
    // would make it negative.
    auto expectBeside = [&](const Object& object, float x, int count) {
        EXPECT_EQ(object.PlotTopTransformation.Get().GetTranslation().x, x);
        TransformOperation::ForEachLabel(object, [&](const Object& label) {
            EXPECT_NEAR(label.PlotTopTransformation.Get().GetTranslation().x, x, 1e-4f) << count;
            --count;
        });
        EXPECT_EQ(count, 0);
    };
    auto move = [&] { TransformOperation::Run(*project, Placement::PlotTop, Matrix4f::Translation(1, 0, 0)); };
    lamp->SetSelected(true);
    drawing->SetSelected(true);
    move();
    expectBeside(*lamp, 1, 2);
    expectBeside(*drawing, 1, 1);
    // The truss that takes the drawing's place must also take over its shift of 1 on paper,
    // together with its label. The lamp is selected too but is not replaced, and is used again
    // below.
    ReplaceWithTrussOperation::Run(*project, StateFilter::Selected,
                                   *Truss::CreateGeneric(project.get(), Truss::Types::LadderSection));
    expectBeside(*project->Objects[project->Objects.GetCount() - 1], 1, 1);
    // The front mount brings two labels of its own, which makes 2 + 2 = 4. They have to appear at
    // the lamp's shift of 1 at once, not at 0.
    AttachLightingFixtureOperation::Run(*project, StateFilter::Selected, *makeLamp(LightingFixture::Types::FrontMount));
    expectBeside(*lamp, 1, 4);

    Selection::Clear(*project);
    // Selects the lamp without its mount or labels, which nevertheless have to move along from 1
    // to 2. Mirroring then takes them all to -2, and the reset back to 0.
    lamp->SetSelected(true);
    move();
    expectBeside(*lamp, 2, 4);
    MirrorOperation::Run(*project, {}, {1, 0, 0}, {0, 1, 0});
    expectBeside(*lamp, -2, 4);
    ResetTransformationOperation::Run(*project, StateFilter::Selected, Placement::PlotTop);
    expectBeside(*lamp, 0, 4);
}

TEST_F(EditOperationsTest, ReplacedTrussesAreAsLargeAsBefore) {
    using enum Truss::Types;
    auto truss = Truss::CreateGeneric(project.get(), RectangularSection);
    truss->SectionLength.Load(3);
    Add(std::move(truss))->SetSelected(true);
    // Fetches the truss from the project again each time, because replacing puts another object at
    // that index and earlier pointers no longer stand for it.
    auto replace = [&](Truss::Types type) {
        ReplaceWithTrussOperation::Run(*project, StateFilter::Selected, *Truss::CreateGeneric(project.get(), type));
        EXPECT_EQ(static_cast<Truss&>(*project->Objects[0]).Type, type);
        return static_cast<Truss*>(project->Objects[0]);
    };
    // One straight section takes over the length of 3 from another. An angle piece does not: it
    // comes out at 0.5, whatever the length of the truss it replaces.
    for (const auto& [type, length] : {std::pair(TriangularSection, 3.0f), std::pair(RectangularAngle, 0.5f)}) {
        EXPECT_EQ(replace(type)->SectionLength, length);
    }
    // Black corners of another system, that get one more arm.
    Truss* corner = replace(Rectangular2Way);
    corner->SectionWidth.Load(0.29f);
    corner->CornerNorthLength.Load(0.25f);
    corner->Color.Load(Core::Types::Color(0, 0, 0, 0));
    corner = replace(Rectangular3WayBox);
    EXPECT_EQ(corner->SectionWidth, 0.29f);
    EXPECT_EQ(corner->CornerNorthLength, 0.25f);
    // The old corner had no arm downwards to copy from, so the new one keeps 0.5 there rather than
    // the 0.25 of its north arm. Width, north arm and colour are carried over as they were, so
    // they can be compared exactly.
    EXPECT_EQ(corner->CornerDownLength, 0.5f);
    EXPECT_EQ(corner->Color, Core::Types::Color(0, 0, 0, 0));
}

/// Their records have no place on paper.
TEST_F(EditOperationsTest, LineSnappersStayWhereTheyAreOnPlots) {
    auto line = std::make_unique<Snapper>(project.get());
    line->type = Snapper::Types::Line;
    auto& snapper = static_cast<Snapper&>(*Add(std::move(line)));
    Object* box = Add(std::make_unique<Wizards::Box>(project.get()));
    Selection::SelectSubtree(&snapper, true);
    auto canMove = [&](Placement placement) {
        return GetSelectionOperationMaskOperation::Run(*project, placement).IsEnabled(SelectionCommand::Transform);
    };
    EXPECT_TRUE(canMove(Placement::Scene));
    EXPECT_FALSE(canMove(Placement::PlotTop));
    // The box can be moved on paper, and that enables the command for the mixed selection. The
    // operation itself then has to pass over the snapper, whose handle must keep an identity
    // transformation.
    box->SetSelected(true);
    EXPECT_TRUE(canMove(Placement::PlotTop));
    TransformOperation::Run(*project, Placement::PlotTop, Matrix4f::Translation(1, 0, 0));
    EXPECT_EQ(box->PlotTopTransformation.Get(), Matrix4f::Translation(1, 0, 0));
    EXPECT_EQ(snapper.FirstHandle->PlotTopTransformation.Get(), Matrix4f());
}

// Neither a camera nor haze that sizes itself may join a group, whether by moving into one or by
// forming one with a box. Deleting them must stay possible throughout.
TEST_F(EditOperationsTest, NothingGetsIntoAGroupThatWouldLockIt) {
    using enum SelectionCommand;
    auto isEnabled = [&](SelectionCommand command) {
        return GetSelectionOperationMaskOperation::Run(*project).IsEnabled(command);
    };
    Object* camera = Add(std::make_unique<Camera>(project.get()));
    Object* haze = Add(Smoke::Create(project.get()));
    static_cast<Smoke*>(haze)->AutoSize.Set(true);
    Object* box = Add(std::make_unique<Wizards::Box>(project.get()));
    for (Object* object : {camera, haze}) {
        Selection::Clear(*project);
        object->SetSelected(true);
        EXPECT_TRUE(isEnabled(Delete));
        EXPECT_FALSE(isEnabled(MoveIntoGroup));
        box->SetSelected(true);
        EXPECT_FALSE(isEnabled(SelectionCommand::Group));
    }
    // Older files have such groups.
    Selection::Clear(*project);
    camera->SetSelected(true);
    box->SetSelected(true);
    // Calls the operation directly, past the mask that has just refused it, to get a group of the
    // kind older files hold. Such a group still has to be breakable and deletable.
    Selection::GroupSelected(*project);
    EXPECT_TRUE(isEnabled(BreakGroup));
    EXPECT_TRUE(isEnabled(Delete));
}

// The selection grows by one object per round: the carrier alone, then one of its boxes, then the
// other. Deleting is refused until the last round, because before that a box would be left behind
// without the thing it rides on.
TEST_F(EditOperationsTest, CarriersGoOnlyWithTheirLoad) {
    std::vector<Object*> boxes;
    for (int i = 0; i < 2; ++i) boxes.push_back(Add(std::make_unique<Wizards::Box>(project.get())));
    Object* carrier = Add(std::make_unique<MotionFixture>(project.get(), MotionFixture::Types::Linear));
    SetMotionFixtureOperation::Run(boxes, carrier);
    for (Object* object : {carrier, boxes[0], boxes[1]}) {
        object->SetSelected(true);
        EXPECT_EQ(GetSelectionOperationMaskOperation::Run(*project).IsEnabled(SelectionCommand::Delete),
                  object == boxes[1]);
    }
}

} // namespace
} // namespace Model::Operations
