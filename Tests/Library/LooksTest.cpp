/*
 * Tests that editing a rig does not change how its lamps look: where they point, their colours,
 * zoom, iris, focus and shutters. A typical test adds fixtures, gives them a look, reads the
 * mechanical state, runs an edit such as patching, replacing or changing the mode, and reads the
 * state again, often after undo and redo too. Other tests check addresses, as an edit must not
 * make lamps share channels by accident or stop sharing them. Several play a snapshot over a
 * universe, to see that its temporary levels neither get into edited lamps nor vanish at the wrong
 * moment.
 */
#include "Core/IO/Buffer.h"
#include "Library/ExampleFixtures.h"
#include "Library/ExampleRig.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectEncoding.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/ChangeModeOperation.h"
#include "Model/Operations/CloneSelectionOperation.h"
#include "Model/Operations/GetSelectionUniversePatchablesOperation.h"
#include "Model/Operations/InsertToolOperation.h"
#include "Model/Operations/LightGesture.h"
#include "Model/Operations/PatchOperation.h"
#include "Model/Operations/ReplaceWithFixtureOperation.h"
#include "Model/Operations/Selection.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/Record.h"

#include <gtest/gtest.h>

#include <set>

// An edit of the rig leaves every lamp's look as it is.

namespace Library {
namespace {

using namespace Model::Base;
using namespace Model::Operations;
using Control = FixtureControl;
using State = Model::RealTime::MechanicalState;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

// Gives each test a project of its own with two universes and one layer. Helpers work on the last
// object of the project, so a test adds the lamp it wants to look at last.
struct LooksTest : testing::Test {
    LooksTest() {
        // PatchBase counts from 1 while the tests index from 0: DmxUniverses[0] has base 1 and
        // DmxUniverses[1] has base 2.
        for (int32_t i = 1; i <= 2; ++i) {
            auto universe = std::make_unique<DmxUniverse>(project.get());
            universe->PatchBase.Load(i);
            project->DmxUniverses.Add(std::move(universe));
        }
        auto layer = std::make_unique<Layer>(project.get());
        project->Layers.Add(std::move(layer));
    }

    // Hands the fixture to the project and leaves it as the only selected object, so that an
    // operation with StateFilter::Selected acts on it alone. A test that wants more selected has
    // to select the others again after its last Add. The returned reference is good only while the
    // fixture exists, and a replacement puts another object in its place.
    Fixture& Add(std::unique_ptr<Fixture> made) {
        // Taken before the move below, which leaves the pointer empty.
        Fixture& fixture = *made;
        fixture.Layer.Set(project->Layers[0], false);
        project->Objects.Add(std::move(made));
        Selection::Clear(*project);
        Selection::SelectSubtree(&fixture, true);
        return fixture;
    }
    /// The one that an edit has left, with all moves done.
    Fixture& GetLast() {
        // A replaced or duplicated lamp is another object than the one that was added, so it is
        // found by its position and not by an old reference. The cast is unchecked: the list must
        // not be empty, and its last object must be a fixture, not a group or a truss.
        auto& fixture = static_cast<Fixture&>(*project->Objects[project->Objects.GetCount() - 1]);
        // The moves end before the tick, so the manager sees the fixture at rest.
        fixture.GetMechanical().Advance(0, -1);
        manager.Tick(project.get());
        return fixture;
    }
    // Goes through GetLast, so each call also finishes the moves and ticks the manager. GetAim
    // does neither, which is why tests call this or GetLast before it.
    State GetState() {
        State state;
        GetLast().GetMechanical().GetState(false, state);
        return state;
    }
    /// All that the fixture can do.
    static void Set(Fixture& fixture, bool isLit) {
        // Uneven values, so that a control that is lost or swapped with another shows up in
        // ExpectSame. A dark lamp differs from a lit one only in Intensity and White, which are 0
        // instead of 1 and 0.4; it still has a position and a colour to keep.
        const std::pair<Control, float> values[] = {{Control::Pan, 0.3f},        {Control::Tilt, -0.4f},
                                                    {Control::Cyan, 0.8f},       {Control::Zoom, 0.2f},
                                                    {Control::Iris, 0.3f},       {Control::Green, 0.5f},
                                                    {Control::BladeEndA, 0.2f},  {Control::BladeEndB, 0.4f},
                                                    {Control::Intensity, isLit}, {Control::White, 0.4f * float(isLit)}};
        const auto cells = uint32_t(fixture.GetMechanical().GetParameters().cells.size());
        for (const auto& [control, value] : values) {
            // The result is dereferenced at once, so a control added to the table needs a command
            // that can be found.
            const Model::RealTime::MechanicalCommand::Type type = FindControlCommand(control)->type;
            if (!fixture.HasCommand(type)) continue;
            // Pan and tilt turn the whole fixture and are set once, through cell 0. The others are
            // set per cell: a fixture with 3 cells gets Cyan three times, for cells 0, 1 and 2.
            const bool isOfCells = control != Control::Pan && control != Control::Tilt;
            for (uint32_t cell = 0; cell < (isOfCells ? cells : 1); ++cell) {
                fixture.SetControl(control, cell, value, true, nullptr);
            }
        }
        fixture.SetControl(Control::WheelSlot, 0, 2, true, nullptr);
        // Blades that no command moves are missed by the loop above, so they are pushed in here.
        // This depends on the accessory, which therefore has to be chosen before Set is called.
        if (IsCutByHand(fixture)) fixture.SetControl(Control::BladeInsertion, 0, 0.3f, true, nullptr);
        const auto* lamp = dynamic_cast<const LightingFixture*>(&fixture);
        if (lamp && lamp->IsManuallyFocusable) fixture.SetControl(Control::Focus, 0, 0.4f, true, nullptr);
        // Among motion fixtures this tells those that travel from those that turn: with the
        // Auxiliary command they get MotionX, without it MotionRotation. For other kinds it has no
        // effect.
        const bool isStraight = fixture.HasCommand(Model::RealTime::MechanicalCommand::Type::Auxiliary);
        if (fixture.GetKind() == Fixture::Kinds::Effect) {
            fixture.SetControl(Control::Effect, 0, 0.4f, true, nullptr);
        } else if (fixture.GetKind() == Fixture::Kinds::Motion && isStraight) {
            fixture.SetControl(Control::MotionX, 0, 0.4f, true, nullptr); // metres
        } else if (fixture.GetKind() == Fixture::Kinds::Motion) {
            fixture.SetControl(Control::MotionRotation, 0, 90, true, nullptr);
        }
    }
    // Effect and Motion fixtures are no lamps, so the tests expect them never to count as lit,
    // whatever Set gave them.
    static bool IsLamp(const Fixture& fixture) {
        return fixture.GetKind() == Fixture::Kinds::Lighting || fixture.GetKind() == Fixture::Kinds::Shape;
    }
    /// Also what moves scenery and makes fire.
    static std::vector<std::unique_ptr<Fixture>> MakeAll() {
        std::vector<std::unique_ptr<Fixture>> all = ExampleFixtures::MakeAll(nullptr);
        for (const InsertToolOperation::Kind& kind : InsertToolOperation::GetKinds()) {
            // A tool may create something other than a fixture. Its type is checked before
            // release(), so the cast is sound and what is not wanted is destroyed at the end of
            // the round.
            std::unique_ptr<Object> tool = kind.create(nullptr);
            if (tool->GetObjectType() == ObjectType::Fixture) all.emplace_back(static_cast<Fixture*>(tool.release()));
        }
        return all;
    }
    static bool HasDoors(const Fixture& fixture) {
        const auto* lamp = dynamic_cast<const LightingFixture*>(&fixture);
        return lamp && lamp->ExternalAccessory == LightingFixture::BarnDoors;
    }
    // Doors win over shutters: a lamp with both counts as having doors only. So the two functions
    // are never both true for one lamp.
    static bool HasShutters(const Fixture& fixture) {
        const auto* lamp = dynamic_cast<const LightingFixture*>(&fixture);
        return lamp && lamp->FramingShutters && !HasDoors(fixture);
    }
    // Doors are always set by hand, shutters only if the fixture has no BladeEndA command. Where
    // it has one, the table in Set moves them instead.
    static bool IsCutByHand(const Fixture& fixture) {
        using Type = Model::RealTime::MechanicalCommand::Type;
        return HasDoors(fixture) || (HasShutters(fixture) && !fixture.HasCommand(Type::BladeEndA));
    }
    // Compares within 0.01, as levels of a channel hold a value only in steps. One flag and one
    // blade are compared for their kind.
    static void ExpectSame(const State& was, const State& is) {
        // The loop below indexes both states with one count, so the counts must agree. The
        // assertion leaves only this function; the test that called it goes on.
        ASSERT_EQ(is.cells.size(), was.cells.size());
        auto expectNear = [](float value, float expected, const char* what) {
            EXPECT_NEAR(value, expected, 0.01f) << what;
        };
        for (size_t i = 0; i < is.cells.size(); ++i) {
            expectNear(is.cells[i].color.red, was.cells[i].color.red, "red");
            expectNear(is.cells[i].color.green, was.cells[i].color.green, "green");
        }
        for (size_t i = 0; i < is.axes.size(); ++i) {
            expectNear(is.axes[i].pan, was.axes[i].pan, "pan");
            expectNear(is.axes[i].tilt, was.axes[i].tilt, "tilt");
        }
        for (size_t i = 0; i < is.wheels.size(); ++i) {
            expectNear(is.wheels[i].position, was.wheels[i].position, "wheel");
        }
        for (size_t i = 0; i < is.auxiliaries.size(); ++i) {
            expectNear(is.auxiliaries[i], was.auxiliaries[i], "way or flow");
        }
        expectNear(is.flags[0], was.flags[0], "cyan");
        expectNear(is.zoom, was.zoom, "zoom");
        expectNear(is.iris, was.iris, "iris");
        expectNear(is.focus, was.focus, "focus");
        expectNear(is.blades[0].insertion, was.blades[0].insertion, "shutter");
    }

    // Declared before the project, so it is destroyed after it.
    Model::RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = Project::Create();
};

// Lays the controllers of a fixture one behind the other from the given channel, counted from 0.
// With controllers of 1 and 8 channels, a start at 40 puts them at 40 and 41, and channel 49 is
// the next one free. The caller picks a start that leaves enough room.
void Patch(Fixture& fixture, DmxUniverse& universe, uint16_t channel) {
    // One transaction around the loop, so that a single undo takes back the addresses of all
    // controllers.
    const Document::WriteTransactionLock lock(fixture.GetDocument());
    for (FixtureController* controller : fixture.Controllers) {
        controller->Patch.Set(&universe, channel, true);
        channel = uint16_t(channel + controller->GetChannelCount());
    }
}

TEST_F(LooksTest, EditsLeaveEveryLampAsItIs) {
    // Each edit has to be a single undo step, as the loop below calls Undo and Redo once. The
    // lambdas capture nothing, since they are kept as plain function pointers; all they need comes
    // in as arguments.
    const struct {
        const char* name;
        void (*run)(Project& project, Fixture& fixture);
    } edits[] = {
        {"patched elsewhere",
         [](Project& project, Fixture& fixture) { Patch(fixture, *project.DmxUniverses[1], 300); }},
        {"unpatched", [](Project&, Fixture& fixture) { fixture.Unpatch(true); }},
        {"replaced by its own type",
         [](Project& project, Fixture& fixture) {
             // The clone only serves as the pattern for the new lamp and is gone when the lambda
             // returns.
             const auto same = fixture.Clone(nullptr);
             ReplaceWithFixtureOperation::Run(project, StateFilter::Selected, static_cast<Fixture&>(*same));
         }},
        {"another mode",
         [](Project&, Fixture& fixture) {
             FixtureController& controller = *fixture.Controllers[0];
             // The last mode by index: 2 if there are three. A controller with one mode gets 0,
             // the only one it has.
             ChangeModeOperation::Run({{&controller, int32_t(controller.modes.size()) - 1}});
         }},
        {"simulation off and on",
         [](Project& project, Fixture&) {
             // The lock joins both changes into one step. Without it, one undo would take back
             // just the switching on and leave the layer without simulation.
             const Document::WriteTransactionLock lock(&project);
             for (bool isOn : {false, true}) project.Layers[0]->FixtureSimulation.Set(isOn);
         }},
        {"duplicated",
         [](Project& project, Fixture&) {
             Selection::DuplicateSelected(project, {1, 0, 0}, {}, {}, 1);
         }},
        {"grouped and ungrouped",
         [](Project& project, Fixture&) {
             // Both in one step again. The group must be dissolved before the look is read,
             // because GetLast takes the last object for a fixture.
             const Document::WriteTransactionLock lock(&project);
             Selection::GroupSelected(project);
             Selection::UngroupSelected(project);
         }},
    };
    for (const auto& [name, run] : edits) {
        for (const auto& prototype : MakeAll()) {
            // Patching and changing the mode need a controller, and the mode edit reads
            // Controllers[0] without a check.
            if (prototype->IsAccessory() || prototype->Controllers.IsEmpty()) continue;
            // The two bits give the four cases: 0 is dark and unpatched, 1 lit, 2 dark and
            // patched, 3 lit and patched.
            for (int setting = 0; setting < 4; ++setting) {
                const bool isLit = setting & 1, isPatched = setting & 2;
                SCOPED_TRACE(testing::Message() << prototype->Name.Get().ToNative() << ' ' << name
                                                << (isLit ? ", lit" : ", dark") << (isPatched ? ", patched" : ""));
                // The prototypes belong to no project, so each round works on a clone. It starts
                // with an empty list, as the end of a round removes all objects, also a copy that
                // the duplicating edit made.
                std::unique_ptr<Object> made = prototype->Clone(project.get());
                Fixture& fixture = Add(std::unique_ptr<Fixture>(static_cast<Fixture*>(made.release())));
                Set(fixture, isLit);
                if (isPatched) Patch(fixture, *project->DmxUniverses[0], 40);
                // Read after patching, so it already holds what the levels of the channels make of
                // the values. The three comparisons below therefore show the effect of the edit
                // alone.
                const State before = GetState();
                // Being lit is expected only of lamps that need their intensity for it. Those that
                // shine by themselves and those that move scenery or make fire must say no, even
                // if Set was asked for light.
                EXPECT_EQ(GetLast().IsLit(), isLit && IsLamp(fixture) && !fixture.ShinesByItself(1));
                run(*project, fixture);
                ExpectSame(before, GetState());
                project->GetUndo().Undo();
                ExpectSame(before, GetState());
                project->GetUndo().Redo();
                ExpectSame(before, GetState());
                while (!project->Objects.IsEmpty()) project->Objects.Remove(project->Objects[0]);
            }
        }
    }
}

// The show holds all channels at zero, so the lamp looks dark while its own look is lit. An edit
// that took the look from the levels being played would store that darkness in the lamp.
TEST_F(LooksTest, ShowsLeaveNoLightInLampsThatAreEditedMeanwhile) {
    Snapshot show(project.get());
    show.Duration = 1000;
    DmxUniverse& universe = *project->DmxUniverses[0];
    const std::function<void(Fixture&)> edits[] = {
        [&](Fixture& fixture) { Patch(fixture, *project->DmxUniverses[1], 300); },
        [](Fixture& fixture) { fixture.Unpatch(true); },
        [](Fixture& fixture) {
            // Needs a wash with at least two modes.
            ChangeModeOperation::Run({{fixture.Controllers[0], 1}});
        },
    };
    for (const auto& edit : edits) {
        Fixture& fixture = Add(ExampleFixtures::MakeWash(project.get()));
        Set(fixture, true);
        Patch(fixture, universe, 40);
        const State before = GetState();
        project->PlayedSnapshot.Set(&show, false);
        // No levels and a mask with all channels set: the whole universe is overridden with
        // darkness.
        universe.SetOverrides({}, DmxUniverse::ChannelMask().set());
        EXPECT_FALSE(GetLast().IsLit());
        edit(fixture);
        // Editing a lamp that is being played ends the show, and the lamp is back at its own look
        // at once, not at the dark one.
        EXPECT_FALSE(project->PlayedSnapshot);
        ExpectSame(before, GetState());
        project->GetUndo().Undo();
        ExpectSame(before, GetState());
        project->Objects.Remove(&fixture);
    }
}

// Two lamps on the same channels have to look alike, so the second one loses the look that it was
// given before. The levels no longer tell what that was; undo must have kept it.
TEST_F(LooksTest, UndoBringsBackWhatLevelsOfOthersHaveChanged) {
    Fixture& other = Add(ExampleFixtures::MakeSpot(project.get()));
    Set(other, false);
    Patch(other, *project->DmxUniverses[0], 0);
    Fixture& lamp = Add(ExampleFixtures::MakeSpot(project.get()));
    // The other spot has pan 0.3 from Set and is dark, so 0.8 and full white are sure to differ
    // from what the shared channels say.
    lamp.SetControl(Control::Pan, 0, 0.8f, true, nullptr);
    lamp.SetControl(Control::White, 0, 1, true, nullptr);
    const State before = GetState();
    Patch(lamp, *project->DmxUniverses[0], 0);
    const State shared = GetState();
    // Shows that sharing did change the lamp. If it had not, the comparisons after undo and redo
    // would prove nothing.
    EXPECT_NE(shared.axes[0].pan, before.axes[0].pan);
    project->GetUndo().Undo();
    ExpectSame(before, GetState());
    project->GetUndo().Redo();
    ExpectSame(shared, GetState());
}

// Compares stored bytes instead of the mechanical state, which also covers settings that do not
// show in the look, such as limits or the name of a video stream.
TEST_F(LooksTest, LampsReplacedByTheirOwnTypeAreStoredAsBefore) {
    for (const auto& prototype : ExampleFixtures::MakeAll(nullptr)) {
        if (prototype->IsAccessory() || prototype->GetKind() != Fixture::Kinds::Lighting) continue;
        SCOPED_TRACE(prototype->Name.Get().ToNative());
        std::unique_ptr<Object> made = prototype->Clone(project.get());
        auto& lamp =
            static_cast<LightingFixture&>(Add(std::unique_ptr<Fixture>(static_cast<Fixture*>(made.release()))));
        // The settings are moved away from what a fresh lamp is expected to have. A setting that
        // the replacement forgets to copy then differs in the bytes.
        for (auto* setting : {&lamp.InvertPan, &lamp.InvertIris, &lamp.InvertColorMix}) setting->Set(true);
        for (auto* setting : {&lamp.ThrowsLightOverride, &lamp.SimulateFocus, &lamp.UsePhotometry}) setting->Set(false);
        for (auto* setting : {&lamp.LimitPanStart, &lamp.LimitTiltEnd}) setting->Set(20);
        lamp.IntensityScale.Set(0.5f);
        lamp.VideoStream.Set({.identifier = {}, .name = String::FromLiteral(u"VideoPlayers/Wall")});
        if (lamp.TakesIris()) lamp.InternalAccessory.Set(LightingFixture::IrisAccessory);
        // Turned round: a lamp with doors loses them and one without gets them, so the accessory
        // differs from that of the type. It is done before Set, which pushes in the blades only if
        // there is something to push.
        lamp.ExternalAccessory.Set(HasDoors(lamp) ? 0 : LightingFixture::BarnDoors);
        Set(lamp, true);
        GetLast();
        auto store = [&] {
            // Works on a copy, as the identifiers and wheels are wiped below and the lamp in the
            // project must keep its own.
            const auto copy = Model::PassThrough(static_cast<LightingFixture&>(GetLast()), SoftwareVersion::Current);
            // These have identifiers of their own.
            for (FixtureController* controller : copy->Controllers) controller->SetIdentifier({});
            copy->Wheels.Clear();
            return Model::WriteRecord(*copy, SoftwareVersion::Current).bytes;
        };
        const auto before = store();
        ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *prototype);
        // The bytes would also match if nothing had been replaced, so it is checked first that
        // another object is there now.
        EXPECT_NE(&GetLast(), &lamp);
        EXPECT_EQ(store(), before);
        project->Objects.Remove(project->Objects[0]);
    }
}

// The lenses of the old lamp have names that the new type does not know. The chosen lens must then
// be kept by its place in the list.
TEST_F(LooksTest, ReplacedLampsKeepLensesThatTheLibraryHasRenamed) {
    const auto prototypes = ExampleFixtures::MakeAll(nullptr);
    // A reference into the list above, which has to outlive it. The search result is used
    // unchecked, so the examples must include a lamp with enough lenses.
    const auto& prototype =
        static_cast<const LightingFixture&>(**std::ranges::find_if(prototypes, [](const auto& each) {
            const auto* lamp = dynamic_cast<const LightingFixture*>(each.get());
            // More than two, because the test picks the lens with index 2.
            return lamp && !lamp->LightSources.IsEmpty() && lamp->LightSources[0]->Optics.GetCount() > 2;
        }));
    std::unique_ptr<Object> made = prototype.Clone(project.get());
    auto& lamp = static_cast<LightingFixture&>(Add(std::unique_ptr<Fixture>(static_cast<Fixture*>(made.release()))));
    // Only the clone is renamed. The prototype keeps its names, so no lens of the two matches by
    // name.
    for (LightingFixtureOptics* lens : lamp.LightSources[0]->Optics) lens->Name = String::FromLiteral(u"as it was");
    lamp.LightSources[0]->ActiveOptics.Set(2);
    ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, prototype);
    EXPECT_EQ(static_cast<LightingFixture&>(GetLast()).LightSources[0]->ActiveOptics, 2);
}

/// The direction in which a lamp shines.
Vector3f GetAim(const Fixture& fixture) {
    LightBeam::State beam;
    uint32_t revision = 0;
    const auto* lamp = dynamic_cast<const LightingFixture*>(&fixture);
    // The zero vector means that there is no direction to compare: not a lighting fixture, no
    // beam, or no state of the beam yet. Only the first beam counts.
    if (!lamp || lamp->Beams.empty() || !lamp->Beams[0]->GetNewState(beam, revision)) return {};
    return Vector3f::RotateBy(beam.Direction, beam.Parameters.Transformation);
}

// Replaces each lamp by each type, its own included. What the new type can do must stay as it was,
// and what it cannot do must not remain as a leftover.
TEST_F(LooksTest, OtherTypesShineWhereTheOldOnesDid) {
    const auto prototypes = ExampleFixtures::MakeAll(nullptr);
    auto isLamp = [](const Fixture& fixture) {
        return !fixture.IsAccessory() && !fixture.Controllers.IsEmpty() && !fixture.ShinesByItself(1);
    };
    for (const auto& from : prototypes) {
        for (const auto& to : prototypes) {
            // If either of the pair is no lamp, the condition is false at once and the pair gets
            // no round.
            for (int setting = 0; isLamp(*from) && isLamp(*to) && setting < 4; ++setting) {
                const bool isLit = setting & 1, isPatched = setting & 2;
                SCOPED_TRACE(testing::Message() << from->Name.Get().ToNative() << " to " << to->Name.Get().ToNative()
                                                << (isLit ? ", lit" : ", dark") << (isPatched ? ", patched" : ""));
                std::unique_ptr<Object> made = from->Clone(project.get());
                Fixture& fixture = Add(std::unique_ptr<Fixture>(static_cast<Fixture*>(made.release())));
                Set(fixture, isLit);
                if (isPatched) Patch(fixture, *project->DmxUniverses[0], 40);
                const State before = GetState();
                // The beam is up to date here only because GetState has just ticked the manager.
                const Vector3f aim = GetAim(fixture);
                ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *to);
                Fixture& replacement = GetLast();
                EXPECT_EQ(replacement.library.identifier, to->library.identifier);
                EXPECT_EQ(replacement.IsLit(), isLit);
                for (FixtureController* each : replacement.Controllers) {
                    const auto& patch = each->Patch;
                    ASSERT_EQ(bool(patch.Universe), isPatched);
                    if (!isPatched) continue;
                    // One device is the controller itself. A second one would mean that parts of
                    // the replacement overlap each other, for example after a change from one to
                    // two controllers.
                    EXPECT_EQ(patch.Universe->FindDevices(patch.Channel, each->GetChannelCount()).size(), 1u);
                }
                // Nobody could take out of the beam what the new one lacks.
                const State state = GetState();
                // Blades are kept only within their kind, from doors to doors or from shutters to
                // shutters. A lamp with doors that becomes one with shutters gets 0, so its beam
                // is not cut.
                const bool isCut = HasDoors(*from) ? HasDoors(*to) : HasShutters(*from) && HasShutters(*to);
                EXPECT_NEAR(state.blades[0].insertion, isCut ? before.blades[0].insertion : 0, 0.01f);
                const auto* lamp = dynamic_cast<const LightingFixture*>(&replacement);
                const bool hasFocus = replacement.HasCommand(Model::RealTime::MechanicalCommand::Type::Focus);
                const bool isFocused = hasFocus || (lamp && lamp->IsManuallyFocusable);
                // A lamp whose focus can be set by a command or by hand keeps the old value; any
                // other goes to 1.
                EXPECT_NEAR(state.focus, isFocused ? before.focus : 1, 0.01f);
                const Vector3f now = GetAim(replacement);
                // Passes if one of the two has no direction. Otherwise, for directions of length
                // 1, 0.99 allows them to be about 8 degrees apart.
                EXPECT_TRUE(now == Vector3f() || aim == Vector3f() || Dot(now, aim) > 0.99f);
                project->GetUndo().Undo();
                ExpectSame(before, GetState());
                while (!project->Objects.IsEmpty()) project->Objects.Remove(project->Objects[0]);
            }
        }
    }
}

TEST_F(LooksTest, ReplacedLampsShareNoChannelsWithTheirNeighbours) {
    // Spots without a gap, a lamp behind them, and two lamps on one dimmer. Of many spots, some leave for addresses in
    // the next universe before those return who had them.
    for (const int count : {4, 34}) {
        SCOPED_TRACE(count);
        std::vector<Fixture*> spots;
        for (int i = 0; i < count; ++i) spots.push_back(&Add(ExampleFixtures::MakeSpot(project.get())));
        Fixture& neighbour = Add(ExampleFixtures::MakeProfile(project.get()));
        Fixture* dimmed[] = {&Add(ExampleFixtures::MakePar(project.get())),
                             &Add(ExampleFixtures::MakePar(project.get()))};
        uint32_t universe = 0;
        uint16_t channel = 0;
        auto patch = [&](Fixture& fixture) {
            const uint32_t size = fixture.Controllers[0]->GetChannelCount();
            // A fixture must not run over the end of a universe, so it starts the next one at 0. A
            // spot takes 16 channels, so of 34 spots 32 fill the 512 channels of the first
            // universe and two go to the second. There are only two universes, which limits the
            // counts above.
            if (channel + size > Communication::Base::ChannelCount) {
                ++universe;
                channel = 0;
            }
            Patch(fixture, *project->DmxUniverses[universe], channel);
            channel = uint16_t(channel + size);
        };
        for (Fixture* spot : spots) patch(*spot);
        patch(neighbour);
        // Both get the same channel on purpose, past the helper, which would put the second one
        // behind the first.
        for (Fixture* lamp : dimmed) Patch(*lamp, *project->DmxUniverses[universe], channel);
        Set(neighbour, true);

        // Add has left only the last lamp selected, so the selection is built anew from the given
        // fixtures.
        auto replace = [&](std::span<Fixture* const> fixtures, const Fixture& with) {
            Selection::Clear(*project);
            for (Fixture* fixture : fixtures) Selection::SelectSubtree(fixture, true);
            ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, with);
        };
        // From here on the pointers in spots mean lamps that are no longer in the project, so the
        // check below walks through the objects instead.
        replace(spots, *ExampleFixtures::MakeProfile(nullptr));
        replace(dimmed, *ExampleFixtures::MakeFresnel(nullptr));
        for (Object* object : project->Objects) {
            const FixtureController& controller = *static_cast<Fixture*>(object)->Controllers[0];
            ASSERT_TRUE(controller.Patch.Universe);
            const uint32_t start = controller.Patch.Channel;
            const auto devices = controller.Patch.Universe->FindDevices(start, controller.GetChannelCount());
            // Lamps with one channel are the two on the dimmer, which must still find each other
            // there. Any other lamp must find only itself in its range.
            EXPECT_EQ(devices.size(), controller.GetChannelCount() == 1 ? 2u : 1u) << start;
        }
        while (!project->Objects.IsEmpty()) project->Objects.Remove(project->Objects[0]);
        // Cleared so that the round with 34 spots does not begin at an address left over from the
        // one with 4.
        project->PatchStartAddress.Set(nullptr, 0, false);
    }
}

// A simple lamp is aimed by tilting its whole body. A head that took over this tilt would hang
// askew, so it must hang upright and reach the same direction with its own pan and tilt.
TEST_F(LooksTest, HeadsHangStraightWhereLampsWereAimed) {
    for (auto make : {&ExampleFixtures::MakeSpot, &ExampleFixtures::MakeScanner}) {
        static_cast<LightingFixture&>(Add(ExampleFixtures::MakePar(project.get()))).FocusOn({1, -5, 2}, nullptr, true);
        const Vector3f aim = GetAim(GetLast());
        ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *make(nullptr));
        EXPECT_GT(Dot(GetAim(GetLast()), aim), 0.99f);
        // The up axis of the body, turned as the fixture is. A y above 0.999 leaves less than 3
        // degrees of tilt.
        EXPECT_GT(Vector3f::RotateBy({0, 1, 0}, GetLast().Transformation).y, 0.999f);
    }
}

TEST_F(LooksTest, HeadsHangOrStandAsLampsDidThatWereAimedPastTheHorizon) {
    // A quarter turn about z sets the bar upright, so the tower offers places to hold on to at
    // many heights.
    const Matrix4f tower = Matrix4f::RotationZ(Core::Types::Pi / 2) * Matrix4f::Translation(3, 1, 0);
    for (const Matrix4f& place : {Matrix4f::Translation(0, 5, 0), tower}) {
        auto truss = Truss::CreateGeneric(project.get(), Truss::Types::BarSection);
        truss->Transformation.Load(place);
        project->Objects.Add(std::move(truss));
    }
    // The last stands on a riser beside the tower.
    const struct {
        // The value up is the y of the turned up axis: 1 for a head that hangs, -1 for one that
        // stands. The aim alone cannot decide this: the lamp at 4.7 is aimed upwards at 6 and yet
        // hangs below the bar at 5, and the one at 0.3 is aimed down at 0 and yet stands.
        float x, height, target, up;
    } lamps[] = {{0, 4.7f, 6, 1}, {0, 0.3f, 0, -1}, {3, 1.5f, 1.2f, 1}, {3.3f, 0.9f, 1.2f, -1}};
    for (const auto& [x, height, target, up] : lamps) {
        auto& lamp = static_cast<LightingFixture&>(Add(ExampleFixtures::MakePar(project.get())));
        lamp.Transformation.Set(Matrix4f::Translation(x, height, 0));
        // The target is 4 away in z and at the same x, so the lamp tilts but does not turn
        // sideways.
        lamp.FocusOn({x, target, 4}, nullptr, true);
        ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *ExampleFixtures::MakeSpot(nullptr));
        EXPECT_NEAR(Vector3f::RotateBy({0, 1, 0}, GetLast().Transformation).y, up, 1e-3f);
    }
}

// The top of the fixture is taken as the place where it is held. A wash and a fresnel may differ
// in size, so keeping the origin alone could lift the new lamp off its pipe or push it through.
TEST_F(LooksTest, ReplacedLampsHoldOnWhereTheOldOnesDid) {
    const float clamp = Add(ExampleFixtures::MakeWash(project.get())).GetExtent({}).maximum.y;
    ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *ExampleFixtures::MakeFresnel(nullptr));
    EXPECT_NEAR(GetLast().GetExtent({}).maximum.y, clamp, 1e-3f);
}

TEST_F(LooksTest, WhatHangsOnReplacedLampsStaysOnThem) {
    for (auto make : {&ExampleFixtures::MakeYoke, &ExampleFixtures::MakeScroller}) {
        Fixture& old = Add(ExampleFixtures::MakePar(project.get()));
        AttachLightingFixtureOperation::Run(*project, StateFilter::Selected, *make(nullptr));
        // Attaching may leave something else selected, so the lamp is selected again before it is
        // replaced.
        Selection::SelectSubtree(&old, true);
        ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *ExampleFixtures::MakeFresnel(nullptr));
        const auto& lamp = static_cast<LightingFixture&>(GetLast());
        const Vector3f place = lamp.Transformation.Get().GetTranslation();
        // The yoke is looked for first, then the front mount. If the replacement had lost both,
        // there would be nothing to dereference here.
        const LightingFixture& accessory = lamp.Yoke ? *lamp.Yoke.Get() : *lamp.FrontMount.Get();
        EXPECT_EQ(accessory.Transformation.Get().GetTranslation(), place);
        EXPECT_TRUE(!lamp.Yoke || place == Vector3f()) << "it holds all lamps alike";
    }
}

// A row keeps its order by address, not by the order of insertion, and makes room for lamps that
// take more channels.
TEST_F(LooksTest, ReplacedLampsStayInARow) {
    // Inserted from right to left. One is of the new type already, and keeps its address.
    DmxUniverse* universe = project->DmxUniverses[1];
    for (uint16_t channel : {55, 44, 33, 22, 11, 0})
        Patch(Add(ExampleFixtures::MakeWash(project.get())), *universe, channel);
    Patch(Add(ExampleFixtures::MakeSpot(project.get())), *universe, 66);
    // Add has left only the last lamp selected.
    for (Object* object : project->Objects) Selection::SelectSubtree(object, true);
    ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *ExampleFixtures::MakeSpot(nullptr));
    std::vector<uint16_t> channels;
    for (Object* object : project->Objects) {
        const auto& patch = static_cast<Fixture*>(object)->Controllers[0]->Patch;
        EXPECT_EQ(patch.Universe.Get(), universe);
        channels.push_back(patch.Channel);
    }
    // In order of insertion. A wash takes 11 channels and a spot 16, so the lamps from 0, 11, 22
    // and 33 go to 0, 16, 32 and 48. The next would start at 64 and run into the spot that stays
    // on 66 to 81, so it goes to 82 and the last one to 98.
    EXPECT_EQ(channels, (std::vector<uint16_t>{98, 82, 48, 32, 16, 0, 66}));
}

TEST_F(LooksTest, ReplacedRowsOfTwoUniversesStayApart) {
    for (int i = 0; i < 80; ++i) {
        // 40 washes per universe at 0, 11, 22 and so on up to 429. As spots, 40 of them need 640
        // channels, more than a universe has, so both rows must spill over.
        Patch(Add(ExampleFixtures::MakeWash(project.get())), *project->DmxUniverses[size_t(i / 40)], i % 40 * 11);
    }
    for (Object* object : project->Objects) Selection::SelectSubtree(object, true);
    ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *ExampleFixtures::MakeSpot(nullptr));
    const UniversePatchProperty* before = nullptr;
    for (Object* object : project->Objects) {
        const auto& patch = static_cast<Fixture*>(object)->Controllers[0]->Patch;
        // Neighbours in the list are compared only if they are in the same universe. If the second
        // row were mixed into the rest of the first, some step between them would not be 16.
        const bool follows = before && before->Universe.Get() == patch.Universe.Get();
        EXPECT_TRUE(!follows || patch.Channel == before->Channel + 16) << patch.Channel;
        before = &patch;
    }
}

TEST_F(LooksTest, LampsGoOnSharingAnAddressInAnotherMode) {
    std::vector<FixtureController*> together;
    for (int i = 0; i < 4; ++i) {
        Fixture& lamp = Add(ExampleFixtures::MakeWash(project.get()));
        // Three lamps share channel 20 and the fourth begins right behind their 11 channels, at
        // 31. So a mode with more channels does not fit where they are.
        Patch(lamp, *project->DmxUniverses[0], i < 3 ? 20 : 31);
        if (i < 3) together.push_back(lamp.Controllers[0]);
    }
    // A set, so equal addresses fall together: its size is 1 as long as all three share one.
    auto getAddresses = [&] {
        std::set<std::pair<DmxUniverse*, uint16_t>> addresses;
        for (auto* each : together) addresses.emplace(each->Patch.Universe.Get(), each->Patch.Channel);
        return addresses;
    };
    const auto before = getAddresses();
    std::vector<ChangeModeOperation::Change> changes;
    // All three changes go into one call. The operation can then see that the lamps belong
    // together, and one undo takes back all of them.
    for (FixtureController* controller : together) changes.push_back({controller, 1});
    ChangeModeOperation::Run(changes);
    EXPECT_EQ(getAddresses().size(), 1u);
    const auto& patch = together[0]->Patch;
    // Three, not four: the lamps found each other again and stay clear of the neighbour.
    EXPECT_EQ(patch.Universe->FindDevices(patch.Channel, together[0]->GetChannelCount()).size(), 3u);
    project->GetUndo().Undo();
    EXPECT_EQ(getAddresses(), before);
}

TEST_F(LooksTest, ImportedLampsShareNoChannelsWithThoseThatAreThere) {
    const std::unique_ptr<Project> rig = MakeExampleRig();
    const std::vector<Object*> objects(rig->Objects.begin(), rig->Objects.end());
    struct Lamp {
        const Fixture* original;
        State look;
    };
    std::vector<Lamp> lamps;
    // Visits objects inside others too, and notes each fixture with its look in the order of the
    // visit. The check below relies on meeting the copies in the same order.
    FunctionVisitor collect([&](Object* object) {
        auto* fixture = dynamic_cast<Fixture*>(object);
        if (!fixture) return;
        fixture->GetMechanical().Advance(0, -1);
        fixture->GetMechanical().GetState(false, lamps.emplace_back(fixture).look);
    });
    rig->VisitObjects(collect);
    ASSERT_FALSE(lamps.empty());

    // Without universes of its own the project has no address taken, so the first import can bring
    // the rig's universe with it.
    project->DmxUniverses.Clear();
    auto import = [&] {
        return CloneSelectionOperation::Run(objects, rig.get(), *project, CloneSelectionOperation::Layers::All,
                                            CloneSelectionOperation::States::Selected, {});
    };
    // The result is the number of lamps that could not keep their address: none in the empty
    // project, and every one when the same rig comes a second time.
    EXPECT_EQ(import(), 0u) << "its universe comes along";
    EXPECT_EQ(import(), lamps.size()) << "all addresses are taken";
    size_t count = 0;
    FunctionVisitor check([&](Object* object) {
        auto* fixture = dynamic_cast<Fixture*>(object);
        if (!fixture) return;
        // Starts over after the first import: with 10 lamps, the copy with count 10 is compared
        // with lamp 0 again.
        const Lamp& lamp = lamps[count++ % lamps.size()];
        SCOPED_TRACE(fixture->Name.Get().ToNative());
        const auto& patch = fixture->Controllers[0]->Patch;
        ASSERT_TRUE(patch.Universe);
        EXPECT_EQ(patch.Universe->FindDevices(patch.Channel, fixture->Controllers[0]->GetChannelCount()).size(), 1u);
        EXPECT_EQ(fixture->copiedFrom, lamp.original->GetIdentifier());
        State look;
        fixture->GetMechanical().Advance(0, -1);
        fixture->GetMechanical().GetState(false, look);
        ExpectSame(lamp.look, look);
    });
    project->VisitObjects(check);
    EXPECT_EQ(count, 2 * lamps.size());
    // One step for each import. The universes that came along must be gone as well.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_TRUE(project->Objects.IsEmpty() && project->DmxUniverses.IsEmpty());
}

// Answers for the user: agrees to every patch and counts how often it was asked, and gives up if
// the channels do not suffice.
struct Prompt final : PatchOperation::PromptHandler {
    bool ConfirmPatch(const PatchOperation&) override {
        ++questions;
        return true;
    }
    Overflow ResolveOverflow(const PatchOperation&, const DmxUniverse&, const DmxUniverse*) override {
        return Overflow::Abort;
    }
    int questions = 0;
};

TEST_F(LooksTest, LampsThatShareAnAddressFollowTheLitOne) {
    Prompt prompt;
    std::vector<UniversePatchable*> devices;
    // The lit lamp is in the middle, so neither the first nor the last device can be the right one
    // by chance.
    for (bool isLit : {false, true, false}) {
        Fixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
        Set(spot, isLit);
        // Finishes the moves of this spot while it is still the last object.
        GetLast();
        devices.push_back(spot.Controllers[0]);
    }
    // Up to three lamps may share an address, so all three spots land on channel 0.
    project->PatchFixtureOverlap.Set(3);
    PatchOperation(*project, devices).Run(prompt, project->DmxUniverses[0], 0);
    for (Object* object : project->Objects) {
        static_cast<Fixture*>(object)->GetMechanical().Advance(0, -1);
        EXPECT_TRUE(static_cast<Fixture*>(object)->IsLit());
    }
}

/// Or dimming one lamp would turn another.
TEST_F(LooksTest, DimmersShareNoAddressWithHeadsAndScrollers) {
    // Lamps take 1 channel, their heads 8 and scrollers 1.
    const struct {
        // The lamps are listed as dimmer+part, counted from 1. In the first case two of three
        // lamps may share: dimmers 1, 1 and 2, then the first two heads together on 3 to 10 and
        // the third on 11. A dimmer never shares with a head or scroller, though overlap would
        // allow two devices on one address.
        std::unique_ptr<LightingFixture> (*make)(Project*);
        int32_t count, overlap;
        const char* expected;
        int questions = 1;
    } cases[] = {
        {ExampleFixtures::MakeTungstenHead, 3, 2, "1+3 1+3 2+11 "},
        {ExampleFixtures::MakeTungstenHead, 5, 3, "1+3 1+3 1+3 2+11 2+11 "},
        {ExampleFixtures::MakeTungstenHead, 1, 2, "1+2 ", 0},
        {ExampleFixtures::MakePar, 3, 2, "1+2 1+2 3+4 "},
        {ExampleFixtures::MakePar, 3, 1, "1+2 3+4 5+6 "},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.expected);
        for (int32_t i = 0; i < test.count; ++i) {
            auto lamp = test.make(project.get());
            // A lamp with one controller has no head, so it gets a scroller as the second part.
            // This is also how the part is found again below: in the front mount if there is one,
            // otherwise as Controllers[1].
            if (lamp->Controllers.GetCount() == 1) lamp->FrontMount.Set(ExampleFixtures::MakeScroller(project.get()));
            Add(std::move(lamp));
        }
        for (Object* object : project->Objects) Selection::SelectSubtree(object, true);
        project->PatchFixtureOverlap.Set(test.overlap);
        Prompt prompt;
        PatchOperation(*project, GetSelectionUniversePatchablesOperation::Run(*project))
            .Run(prompt, project->DmxUniverses[0], 0);
        EXPECT_EQ(prompt.questions, test.questions);
        std::string addresses;
        for (Object* object : project->Objects) {
            const auto& lamp = static_cast<LightingFixture&>(*object);
            const FixtureController& part = lamp.FrontMount ? *lamp.FrontMount->Controllers[0] : *lamp.Controllers[1];
            addresses += std::to_string(lamp.Controllers[0]->Patch.Channel + 1) + '+' +
                         std::to_string(part.Patch.Channel + 1) + ' ';
        }
        EXPECT_EQ(addresses, test.expected);
        while (!project->Objects.IsEmpty()) project->Objects.Remove(project->Objects[0]);
    }
}

// The added lamp is patched away from the channels that the show plays, so the show must not end.
// The last part then moves the played lamp too, and there it must.
TEST_F(LooksTest, AShowGoesOnWhileLampsAreAdded) {
    Snapshot show(project.get());
    show.Duration = 1000;
    DmxUniverse& universe = *project->DmxUniverses[0];
    Fixture& played = Add(ExampleFixtures::MakeSpot(project.get()));
    Patch(played, universe, 0);
    const DmxUniverse::Levels own = universe.GetLevels();
    project->PlayedSnapshot.Set(&show, false);
    // Mask 7 has the lowest three bits set, so channels 0, 1 and 2 play 10, 20 and 30 and the
    // others keep their own levels.
    universe.SetOverrides({10, 20, 30}, DmxUniverse::ChannelMask(7));
    const DmxUniverse::Levels levels = universe.GetLevels();

    Fixture& added = Add(ExampleFixtures::MakeWash(project.get()));
    Set(added, true);
    const State before = GetState();
    // The loop below undoes back to this count, so it takes back the four edits but not the adding
    // of the lamps.
    const uint32_t steps = project->GetUndo().GetUndoCount();
    Prompt prompt;
    std::vector<UniversePatchable*> devices{added.Controllers[0]};
    const std::function<void()> edits[] = {
        [&] { PatchOperation(*project, devices).Run(prompt, &universe, 100); },
        [&] { PatchOperation(*project, devices).Run(prompt, &universe, 200); },
        [&] { Patch(added, universe, 300); },
        [&] { added.Unpatch(true); },
    };
    for (const auto& edit : edits) {
        edit();
        EXPECT_TRUE(project->PlayedSnapshot);
        // Channel 2 still plays 30, so the edit has not dropped the override.
        EXPECT_EQ(universe.GetLevels()[2], 30);
        ExpectSame(before, GetState());
    }
    while (project->GetUndo().GetUndoCount() > steps) {
        project->GetUndo().Undo();
        ExpectSame(before, GetState());
    }
    EXPECT_TRUE(project->PlayedSnapshot);
    EXPECT_EQ(universe.GetLevels(), levels);

    universe.SetOverrides({}, DmxUniverse::ChannelMask().set()); // a dark moment
    // Onto the channels of the played spot while they are overridden with zero. The levels
    // underneath must stay as they are, or the darkness would remain after the show.
    PatchOperation(*project, devices).Run(prompt, &universe, 0);
    universe.SetOverrides({}, {});
    EXPECT_EQ(universe.GetLevels(), own) << "what the other lamp does after the show";
    project->GetUndo().Undo();

    devices.push_back(played.Controllers[0]);
    universe.SetOverrides({}, DmxUniverse::ChannelMask(7));
    // Now the played spot moves as well. Its look cannot follow the show to another address, so
    // the show ends and channel 2 has its own level again.
    PatchOperation(*project, devices).Run(prompt, &universe, 100);
    EXPECT_FALSE(project->PlayedSnapshot) << "its light would stay in the lamp";
    EXPECT_EQ(universe.GetLevels()[2], own[2]);
}

TEST_F(LooksTest, OnlyWhatWasSetWithoutAnAddressIsForgotten) {
    for (const auto& prototype : MakeAll()) {
        SCOPED_TRACE(prototype->Name.Get().ToNative());
        std::unique_ptr<Object> made = prototype->Clone(project.get());
        Fixture& fixture = Add(std::unique_ptr<Fixture>(static_cast<Fixture*>(made.release())));
        GetLast();
        // A fixture as it came from its type has nothing to lose.
        EXPECT_FALSE(fixture.ForgetsLook());
        Set(fixture, false);
        EXPECT_EQ(fixture.IsLeftOutOfLooks(), !IsLamp(fixture) && !fixture.Controllers.IsEmpty());
        const bool canTurn = fixture.HasCommand(Model::RealTime::MechanicalCommand::Type::Pan);
        // Demanded only of fixtures that can pan. For the others either answer passes.
        EXPECT_TRUE(fixture.ForgetsLook() || !canTurn);
        Patch(fixture, *project->DmxUniverses[1], 0);
        EXPECT_FALSE(fixture.ForgetsLook());
        project->Objects.Remove(static_cast<Object*>(&fixture));
    }
}

// Ending a played look and making the edit are two steps. The first undo takes back the edit and
// must leave the light that was on stage; only the second brings back the levels from before the
// show.
TEST_F(LooksTest, TakingBackWhatEndedAPlayedLookKeepsTheLight) {
    DmxUniverse& universe = *project->DmxUniverses[0];
    Fixture& lamp = Add(ExampleFixtures::MakeSpot(project.get()));
    Patch(lamp, universe, 0);
    Fixture& added = Add(ExampleFixtures::MakeWash(project.get()));
    project->Snapshots.Add(std::make_unique<Snapshot>(project.get()));
    const DmxUniverse::Levels own = universe.GetLevels();
    // The gesture spans both lamps but turns only the patched one. The feedback collects what
    // SetControl did and must be handed to End.
    auto turn = [&](LightGesture& gesture, float tilt) {
        DmxUniverseFeedbackBuffer feedback;
        gesture.Begin(std::array{&added, &lamp});
        lamp.SetControl(Control::Tilt, 0, tilt, false, &feedback);
        gesture.End(feedback);
    };
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"patched", [&] { Patch(added, universe, 100); }},
        {"a level",
         [&] {
             const Document::WriteTransactionLock lock(project.get());
             universe.SetLevelsWithUndo(1, std::array<uint8_t, 1>{99});
         }},
        {"a button",
         [&] {
             // The outer lock makes the change of the unit and the gesture one step. Without it
             // the count below would be higher than two.
             const Document::WriteTransactionLock lock(project.get());
             added.Unit.Set(String::FromLiteral(u"A"));
             LightGesture gesture(*project, String::Empty());
             turn(gesture, 0.3f);
         }},
        {"a drag",
         [&] {
             LightGesture gesture(*project, String::Empty());
             for (float tilt : {0.2f, 0.3f}) {
                 using Mode = Document::BeginMode;
                 // The first turn opens an undo group and the second one continues it. Both keep
                 // it open at the end, so that the drag counts as one step.
                 project->BeginWrite(tilt == 0.2f ? Mode::NewGroup : Mode::ContinueGroup);
                 turn(gesture, tilt);
                 project->EndWrite(Document::EndMode::KeepGroupOpen);
             }
             // An empty write whose only purpose is to close the group.
             project->BeginWrite(Document::BeginMode::ContinueGroup);
             project->EndWrite(Document::EndMode::Commit);
         }},
    };
    for (const auto& [name, edit] : edits) {
        SCOPED_TRACE(name);
        project->PlayedSnapshot.Set(project->Snapshots[0], false);
        universe.SetOverrides({10, 20, 30}, DmxUniverse::ChannelMask(7));
        const DmxUniverse::Levels played = universe.GetLevels();
        const uint32_t steps = project->GetUndo().GetUndoCount();
        edit();
        EXPECT_FALSE(project->PlayedSnapshot);
        // The light of the show has become the universe's own levels, so that the stage does not
        // jump when the show ends.
        EXPECT_NE(universe.GetLevels(), own);
        // One step for the end of the look and one for the edit.
        EXPECT_EQ(project->GetUndo().GetUndoCount(), steps + 2);
        project->GetUndo().Undo();
        EXPECT_FALSE(added.IsPatched());
        EXPECT_EQ(universe.GetLevels(), played);
        project->GetUndo().Undo();
        EXPECT_EQ(universe.GetLevels(), own);
    }
}

TEST_F(LooksTest, ReopenedLampsHaveTheirLookOnLayersWithoutSimulation) {
    Fixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    Set(spot, true);
    Patch(spot, *project->DmxUniverses[0], 0);
    const State before = GetState();
    // The second lamp is added and patched while the layer has no simulation. Its look must wait
    // in the lamp until simulation is switched on again.
    project->Layers[0]->FixtureSimulation.Set(false);
    Fixture& opened = Add(Model::PassThrough(spot, SoftwareVersion::Current));
    Patch(opened, *project->DmxUniverses[1], 0);
    project->Layers[0]->FixtureSimulation.Set(true);
    ExpectSame(before, GetState());
}

TEST_F(LooksTest, LampsWithoutSimulationShineWhereTheyHangOnceReopenedToo) {
    auto& spot = static_cast<LightingFixture&>(Add(ExampleFixtures::MakeSpot(project.get())));
    Set(spot, true);
    Patch(spot, *project->DmxUniverses[0], 0);
    // Brings the lamp to rest while it is still simulated, as the layer is switched off next.
    GetLast();
    project->Layers[0]->FixtureSimulation.Set(false);
    // Moved after the simulation was switched off, so the beam has to follow without it.
    spot.Transformation.Set(Core::Types::Composite::Matrix4f::Translation(4, 6, 1));

    Core::IO::Buffer bytes;
    Core::IO::MemoryStreamWriter writer(&bytes);
    ProjectSerializationContext writing;
    ASSERT_TRUE(ProjectEncoding::WriteStream(*project, writing, writer));
    // Reads straight from the buffer, which has to stay alive until the project is read.
    Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetLength());
    ProjectDeserializationContext reading;
    LoadResult result;
    const std::unique_ptr<Project> opened = ProjectEncoding::ReadStream(reading, reader, result);
    ASSERT_TRUE(opened);

    // The same checks for the lamp that was moved and for the one read from the bytes.
    for (const Object* lamp : {static_cast<Object*>(&spot), opened->Objects[0]}) {
        const LightBeamRealTimeParameters light =
            static_cast<const LightingFixture*>(lamp)->Beams[0]->GetRealTimeParameters();
        EXPECT_GT(light.MinZoomPhotometry.Lumen, 0);
        EXPECT_GT(light.GetCellColor(1).y, 0);
        // The lens is not at the origin of the fixture, so a distance of 1 is allowed. A beam left
        // at the old place, 4 away, would still fail.
        EXPECT_NEAR(light.Transformation.GetTranslation().x, 4, 1);
    }
}

TEST_F(LooksTest, AnIrisIsStoredWithoutAnAddress) {
    Fixture& spot = Add(ExampleFixtures::MakeSpot(project.get()));
    spot.SetControl(Control::Iris, 0, 0.6f, true, nullptr);
    const State before = GetState();
    // Unlike a pan or tilt without an address, an iris alone does not count as a look that is
    // forgotten.
    EXPECT_FALSE(spot.ForgetsLook());
    Add(Model::PassThrough(spot, SoftwareVersion::Current));
    ExpectSame(before, GetState());
    // Add selected the copy alone, so it is the one replaced, and the first spot stays.
    ReplaceWithFixtureOperation::Run(*project, StateFilter::Selected, *ExampleFixtures::MakeWash(nullptr));
    EXPECT_EQ(GetState().iris, 0) << "nobody could open it again";
}

TEST_F(LooksTest, AGestureIsOneStep) {
    Fixture& patched = Add(ExampleFixtures::MakeSpot(project.get()));
    Fixture& free = Add(ExampleFixtures::MakeSpot(project.get()));
    Patch(patched, *project->DmxUniverses[0], 0);
    // Both spots must be at rest before the tick. GetLast would finish the moves of the second one
    // only.
    auto getAims = [&] {
        for (Fixture* fixture : {&patched, &free}) fixture->GetMechanical().Advance(0, -1);
        manager.Tick(project.get());
        return std::pair(GetAim(patched), GetAim(free));
    };
    const auto before = getAims();
    auto expectAims = [&](const std::pair<Vector3f, Vector3f>& expected) {
        const auto aims = getAims();
        EXPECT_LT((aims.first - expected.first).GetLength(), 1e-4f);
        EXPECT_LT((aims.second - expected.second).GetLength(), 1e-4f);
    };
    const uint32_t count = project->GetUndo().GetUndoCount();
    Fixture* const fixtures[] = {&patched, &free};
    auto drag = [&](LightGesture& gesture, float tilt) {
        DmxUniverseFeedbackBuffer feedback;
        gesture.Begin(fixtures);
        for (Fixture* fixture : fixtures) fixture->SetControl(Control::Tilt, 0, tilt, false, &feedback);
        gesture.End(feedback);
    };
    // One gesture for all three drags: it joins them into a single undo step, for the patched lamp
    // and the free one alike.
    LightGesture gesture(*project, String::Empty());
    for (float tilt : {0.2f, 0.3f, 0.5f}) drag(gesture, tilt);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), count + 1);
    const auto after = getAims();
    // Makes sure that the drag turned the lamp noticeably, by more than 25 degrees. Otherwise the
    // checks after undo and redo would pass without any change.
    EXPECT_LT(Dot(after.first, before.first), 0.9f);
    project->GetUndo().Undo();
    expectAims(before);
    project->GetUndo().Redo();
    expectAims(after);
    // It goes on after undo, as when the key is pressed in the middle of a drag.
    project->GetUndo().Undo();
    drag(gesture, 0.5f);
    expectAims(after);
    project->GetUndo().Undo();
    expectAims(before);
}

} // namespace
} // namespace Library
