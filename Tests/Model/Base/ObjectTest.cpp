/*
 * Checks what objects of a scene announce when they change, how groups and motion fixtures pass on
 * visibility and movement, and how placements are transformed, copied and shown on plots. Most
 * tests use a probe that records the changes announced to it and can play a tracker with a
 * movement of its own. Groups and trackers are added to a fresh project, which owns them, while
 * the tests keep plain pointers. Motion is compared through the x shift alone, so trackers are
 * given shifts such as 1 and 10 whose sums show who contributed. The last test covers the text
 * form of lengths.
 */
#include "Core/Types/Expression.h"
#include "Model/Base/Probe.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/Group.h"

#include <gtest/gtest.h>

#include <numbers>

namespace Model::Base {
namespace {

using namespace Core;
using Types::String;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

constexpr uint32_t Appearance = Object::AppearanceChanged, Lighting = Object::LightingChanged;

class ObjectTest : public testing::Test {
  protected:
    // Inserts the group first and then moves the members over from the project's top level, so
    // they must be there and not in another group already.
    Group* AddGroup(std::initializer_list<Object*> members) {
        auto group = std::make_unique<Group>(project.get());
        Group* added = group.get();
        project->Objects.Insert(std::move(group));
        for (Object* member : members) added->Members.MoveHere(member, project->Objects);
        return added;
    }

    // The fixture type and the shift along x make this probe something that other objects can
    // follow.
    Probe* AddTracker(float x) {
        auto tracker = std::make_unique<Probe>(project.get(), ObjectType::Fixture, 0x3C0000);
        tracker->tracking = Matrix4f::Translation(x, 0, 0);
        Probe* added = tracker.get();
        project->Objects.Insert(std::move(tracker));
        return added;
    }

    // Element 12 holds the x part of the translation.
    static float Moved(const Object* object) { return object->MotionTransformation.Get()[12]; }

    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(ObjectTest, AnnouncesWhatAChangeMeans) {
    Probe* object = Probe::AddTo(*project);
    auto layer = std::make_unique<Layer>(project.get());
    Layer& onLayer = *layer;
    project->Layers.Insert(std::move(layer));
    object->Layer.Set(&onLayer);

    struct Case {
        const char* name;
        std::function<void()> edit;
        std::vector<uint32_t> changes;
    };
    // Clears the list before the edit, so that just the announcements of this edit are compared,
    // including their order.
    auto run = [&](const Case& edit) {
        object->changes.clear();
        edit.edit();
        EXPECT_EQ(object->changes, edit.changes) << edit.name;
    };
    // The cases build on each other and must keep their order: the object affects light from the
    // eighth case on and is hidden from the tenth on. Hiding still announces lighting, because its
    // effect on the light ends, but moving it while hidden does not. Edits on the layer come
    // without a property number, since it is not the object's own property that changed.
    for (const Case& edit : {
             Case{"note", [&] { object->Note.Set(u"x"_s); }, {0x40007}},
             Case{"unit", [&] { object->Unit.Set(u"1"_s); }, {0x40006, Object::PlotAppearanceChanged}},
             Case{"moved", [&] { object->Transformation.Set({}); }, {0x40009, Appearance}},
             Case{"moved on plot", [&] { object->PlotFrontTransformation.Set({}); }, {0x4000D, Appearance}},
             Case{"screen colour", [&] { onLayer.ScreenColor.Set({}); }, {Appearance}},
             Case{"paper colour", [&] { onLayer.PaperColor.Set({}); }, {Object::PlotAppearanceChanged}},
             Case{"layer locked", [&] { onLayer.Locked.Set(true); }, {}},
             Case{"affects light", [&] { object->AffectsLight.Set(true); }, {0x40005, Lighting}},
             Case{"moved in light", [&] { object->Transformation.Set({}); }, {0x40009, Appearance, Lighting}},
             Case{"hidden",
                  [&] { object->Hidden.Set(true); },
                  {0x40004, Object::VisibilityChanged, Appearance, Lighting}},
             Case{"moved while hidden", [&] { object->Transformation.Set({}); }, {0x40009, Appearance}},
         }) {
        run(edit);
    }
}

TEST_F(ObjectTest, GroupsHideTheirMembers) {
    Probe* object = Probe::AddTo(*project);
    Group* inner = AddGroup({object});
    // Two levels of groups, so that hiding the outer one has to reach the object through the inner
    // one.
    Group* outer = AddGroup({inner});
    EXPECT_FALSE(object->IsHidden());
    object->changes.clear();
    outer->Hidden.Set(true);
    EXPECT_TRUE(object->IsHidden());
    EXPECT_EQ(object->changes, (std::vector{Object::VisibilityChanged, Appearance}));

    object->changes.clear();
    // The object's own hidden flag was never set. Leaving the group is enough to show it again,
    // and this has to be announced like any other change of visibility.
    project->Objects.MoveHere(object, inner->Members);
    EXPECT_FALSE(object->IsHidden());
    EXPECT_EQ(object->changes, (std::vector{Object::VisibilityChanged, Appearance})) << "out of a hidden group";
}

TEST_F(ObjectTest, FollowsMotionFixtures) {
    Probe* object = Probe::AddTo(*project);
    Probe* member = Probe::AddTo(*project);
    Probe* carrier = AddTracker(1);
    Probe* tracker = AddTracker(10);
    object->MotionFixture.SetNode(tracker, true);
    EXPECT_EQ(Moved(object), 10);
    tracker->MotionFixture.SetNode(carrier, true);
    // 10 from the tracker plus 1 from the carrier below it.
    EXPECT_EQ(Moved(object), 11) << "along with what carries the tracker";

    carrier->tracking = Matrix4f::Translation(2, 0, 0);
    // The field was assigned directly, which tells nobody. The notification makes the followers
    // compute their motion again, through the tracker up to the object: 2 + 10 = 12.
    carrier->NotifyPropertyChanged(0x3CF001, {});
    EXPECT_EQ(Moved(object), 12);

    Group* group = AddGroup({member});
    group->MotionFixture.SetNode(tracker, true);
    // The member follows nothing itself and gets the motion of its group.
    EXPECT_EQ(Moved(member), 12);
    // Outside the group the motion has to end at once, and undoing the move has to bring it back.
    project->Objects.MoveHere(member, group->Members);
    EXPECT_EQ(Moved(member), 0);
    project->GetUndo().Undo();
    EXPECT_EQ(Moved(member), 12);

    object->MotionFixture.SetNode(nullptr, true);
    EXPECT_EQ(Moved(object), 0);
}

TEST_F(ObjectTest, LoopsOfMotionFixturesMoveNothing) {
    Probe* object = Probe::AddTo(*project);
    Probe* a = AddTracker(1);
    Probe* b = AddTracker(10);
    object->MotionFixture.SetNode(a, true);
    a->MotionFixture.SetNode(b, true);
    // Now a follows b and b follows a. There is no sound sum for such a loop, so those in it and
    // the object that depends on it stay where they are.
    b->MotionFixture.SetNode(a, true);
    for (Object* each : {object, a, b}) EXPECT_EQ(Moved(each), 0);
    b->MotionFixture.SetNode(nullptr, true);
    // With the loop opened, a adds 1 to the 10 of b again.
    EXPECT_EQ(Moved(object), 11);

    // A group that follows its own member.
    Group* group = AddGroup({b, object});
    // The loop now runs through membership: the group follows a, a follows b, and b moves with the
    // group. It has to be recognised just like a loop of motion fixtures alone.
    group->MotionFixture.SetNode(a, true);
    // The casts give the list one element type, as a group and probes have different ones.
    for (Object* each : {static_cast<Object*>(group), static_cast<Object*>(a), static_cast<Object*>(b)}) {
        EXPECT_EQ(Moved(each), 0);
    }
    // A notification from inside the loop must come to an end too and leave the result at 0.
    b->NotifyPropertyChanged(0x3CF001, {});
    EXPECT_EQ(Moved(group), 0);
}

// The object stands at (1, 2, 3), its drawing on the plot 1 m to the right of it. A quarter turn takes x to y.
TEST_F(ObjectTest, TransformsAboutThreePivots) {
    Matrix4f quarterTurn = Matrix4f::RotationZ(std::numbers::pi_v<float> / 2);
    const Vector3f turned{0, 1, 0}, upright{1, 0, 0};
    struct Case {
        Placement placement;
        TransformMode mode;
        Vector3f position, xAxis;
    };
    // In the scene (1, 2, 3) turns about the origin to (-2, 1, 3). A plot placement is relative to
    // the object: the drawing stands at (2, 2, 3), turns to (-2, 2, 3), and less the object's
    // position that is (-3, 0, 0). The last case has a mode outside the three and must change
    // nothing.
    for (const Case& expected : {
             Case{Placement::Scene, TransformMode::AboutOrigin, {-2, 1, 3}, turned},
             Case{Placement::Scene, TransformMode::AboutObject, {1, 2, 3}, turned},
             Case{Placement::Scene, TransformMode::PositionOnly, {-2, 1, 3}, upright},
             Case{Placement::PlotTop, TransformMode::AboutOrigin, {-3, 0, 0}, turned},
             Case{Placement::PlotFront, TransformMode::AboutObject, {1, 0, 0}, turned},
             Case{Placement::PlotSection, TransformMode::PositionOnly, {-3, 0, 0}, upright},
             Case{Placement::Scene, TransformMode(3), {1, 2, 3}, upright},
         }) {
        // A new object per case, so no case starts from the result of another.
        Probe* object = Probe::AddTo(*project, {1, 2, 3});
        for (Placement plot : {Placement::PlotTop, Placement::PlotFront, Placement::PlotSection}) {
            object->FindPlacement(plot)->Load(Matrix4f::Translation(1, 0, 0));
        }
        object->Transform(expected.placement, quarterTurn, expected.mode, true);
        const Matrix4f& result = *object->FindPlacement(expected.placement);
        // Compared with a tolerance, because the cosine of a rounded quarter turn is not exactly
        // 0.
        EXPECT_EQ(Vector3f::Compare(result.GetTranslation(), expected.position, 1e-5f), 0)
            << int(expected.placement) << ' ' << int(expected.mode);
        EXPECT_EQ(Vector3f::Compare(result.GetAxis(0), expected.xAxis, 1e-5f), 0)
            << int(expected.placement) << ' ' << int(expected.mode);
    }
    Probe* object = Probe::AddTo(*project, {1, 2, 3});
    // This value is none of the placements used above, and the scene transformation must stay
    // untouched.
    object->Transform(Placement(1), quarterTurn, TransformMode::AboutOrigin, true);
    EXPECT_EQ(object->Transformation.Get(), Matrix4f::Translation(1, 2, 3));
}

TEST_F(ObjectTest, PlotsTurnTheDrawingBeforeTheyMoveIt) {
    Probe* object = Probe::AddTo(*project, {1, 2, 3});
    object->Transform(Placement::Scene, Matrix4f::RotationZ(std::numbers::pi_v<float> / 2), TransformMode::AboutObject,
                      true);
    object->PlotTopTransformation.Set(Matrix4f::Translation(5, 0, 0));
    // Follows the point one metre along the object's own x axis. The quarter turn makes it (0, 1,
    // 0), and the object's position makes it (1, 3, 3).
    auto corner = [&](PlotView view, ModelSpace space, bool adjusted) {
        return Vector3f::TransformBy({1, 0, 0}, object->GetPlotTransformation(view, space, adjusted));
    };
    // The plot's shift of 5 comes last and gives x = 6. Applied before the turn it would end up in
    // y instead, at (1, 8, 3).
    EXPECT_EQ(Vector3f::Compare(corner(PlotView::Top, ModelSpace::Plot, true), {6, 3, 3}, 1e-5f), 0);
    // Without the adjustment, in screen space or in the free view, the shift for the top plot is
    // left out.
    EXPECT_EQ(Vector3f::Compare(corner(PlotView::Top, ModelSpace::Plot, false), {1, 3, 3}, 1e-5f), 0);
    EXPECT_EQ(Vector3f::Compare(corner(PlotView::Top, ModelSpace::Screen, true), {1, 3, 3}, 1e-5f), 0);
    EXPECT_EQ(Vector3f::Compare(corner(PlotView::Free, ModelSpace::Plot, true), {1, 3, 3}, 1e-5f), 0);
}

TEST_F(ObjectTest, CopiesFindTheirLayerInTheOtherProject) {
    auto layer = std::make_unique<Layer>(project.get());
    auto other = Project::Create();
    // The copied layer is the counterpart that a copied object has to find in the other project,
    // and the second layer is the one to fall back on.
    other->Layers.Add(layer->Clone(other.get(), true));
    other->Layers.Add(std::make_unique<Layer>(other.get()));
    other->CurrentDrawingLayer.Set(other->Layers[1]);
    Probe* object = Probe::AddTo(*project, {1, 0, 0});
    // The pointer stays valid when the project takes over the layer below, as only the ownership
    // moves.
    object->Layer.Set(layer.get());
    object->Unit.Set(u"7"_s);
    project->Layers.Insert(std::move(layer));

    auto copy = object->Clone(other.get());
    EXPECT_EQ(copy->Layer.Get(), other->Layers[0]);
    EXPECT_TRUE(copy->Unit.Get() == u"7");
    EXPECT_EQ(copy->copiedFrom, object->GetIdentifier());
    EXPECT_NE(copy->GetIdentifier(), object->GetIdentifier());
    // With the counterpart gone, the layer that was second moves up to index 0. It is the current
    // drawing layer, so the next copy has to land there.
    other->Layers.Delete(other->Layers[0]);
    EXPECT_EQ(object->Clone(other.get())->Layer.Get(), other->Layers[0]) << "the one that is drawn on";

    // Within the same project the layer is kept, but the unit 7 is already in use by the original
    // and is dropped.
    auto near = object->Clone(project.get());
    EXPECT_EQ(near->Layer.Get(), object->Layer.Get());
    EXPECT_TRUE(near->Unit.Get().IsEmpty()) << "units are unique within a project";
}

TEST_F(ObjectTest, FormatsLengths) {
    using enum Object::LengthRounding;
    using enum Object::LengthUnit;
    struct Case {
        float metres;
        Object::LengthRounding rounding;
        Object::LengthUnit unit;
        const char16_t* text;
    };
    // The setting is shared by the whole program, so it is fixed here rather than left to what ran
    // before. It makes the Measurements case come out in metres.
    Types::Expression::UseImperialUnits = false;
    // Without rounding, metres keep up to three decimals, feet two and millimetres none, and
    // trailing zeros are dropped, so 0.99999 becomes 1m. Fine leaves two decimals for metres and
    // none for inches: 0.03 m is 1.18 inches and gives 1. Coarse leaves one decimal for metres and
    // none for feet, so 3.28 becomes 3. Negative values are rounded by their size, -12.6 mm to
    // -13.
    for (const Case& expected : {
             Case{1.25f, None, Metres, u"1.25m"},
             Case{2.0f, None, Metres, u"2m"},
             Case{-2.5f, None, Metres, u"-2.5m"},
             Case{1.2345f, None, Metres, u"1.235m"},
             Case{0.99999f, None, Metres, u"1m"},
             Case{0.5f, None, Millimetres, u"500mm"},
             Case{16.3f, Fine, Millimetres, u"16300mm"},
             Case{-0.0126f, None, Millimetres, u"-13mm"},
             Case{0.3048f, None, Feet, u"1'"},
             Case{1.0f, None, Feet, u"3.28'"},
             Case{0.0254f, None, Inches, u"1\""},
             Case{0.0381f, None, Inches, u"1.5\""},
             Case{1.234f, Fine, Metres, u"1.23m"},
             Case{-1.235f, Fine, Metres, u"-1.24m"},
             Case{1.26f, Coarse, Metres, u"1.3m"},
             Case{1.0f, Coarse, Feet, u"3'"},
             Case{0.03f, Fine, Inches, u"1\""},
             Case{1.26f, Coarse, Measurements, u"1.3m"},
         }) {
        String text = Object::FormatLength(expected.metres, expected.rounding, expected.unit);
        EXPECT_TRUE(text == expected.text) << text.ToNative();
    }
}

} // namespace
} // namespace Model::Base
