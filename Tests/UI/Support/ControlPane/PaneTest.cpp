/*
 * Operates the control pane on real projects in a window that isn't shown: mouse and key events go
 * into the widget space, commands go to the pane, and the results are read from fixtures, their
 * mechanics, beams or sliders. Changes have to be passed on by hand. After a selection comes
 * UpdateSelection, which brings the windows up to date; after a command or a drag comes Follow,
 * which carries levels to the fixtures and their values to the sliders. Tests that go through the
 * library one lamp at a time also clear the universe, so that no lamp inherits levels.
 */
#include "UI/Support/ControlPane/Pane.h"

#include "Application/Resources/EmbeddedResources.h"
#include "Core/Types/Expression.h"
#include "Library/ExampleRig.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/ModeBuilder.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/Selection.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Support/WindowDriver.h"
#include "UI/Support/ControlPane/TestStage.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiSlider.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <gtest/gtest.h>
#include <random>
#include <thread>

using namespace Core;
using namespace Model::Base;
using namespace UI::Support;
using namespace UI::Support::ControlPane;
using Control = FixtureControl;
using MouseEvent = Core::Windows::MouseEvent;
using Types::Composite::Rect;
using Types::Composite::Vector2i;

namespace {

/// On the fixtures of the example rig. Texts are not translated: labels show the names of their phrases.
class PaneTest : public testing::Test {
  protected:
    PaneTest() {
        WindowDriver::Get();
        Resources::SetTable(EmbeddedResources);
        SetProject(Library::MakeExampleRig());
    }

    void SetProject(std::unique_ptr<Project> next) {
        // The pane refers to the project, so it has to go before the next line destroys the old
        // one.
        pane = {};
        project = std::move(next);
        fixtures.clear();
        // The list is filled once, from the lighting fixtures the project has now. Lamps that a
        // test adds later are missing from it, so Follow doesn't advance their mechanics and Get
        // doesn't find them.
        for (Object* object : project->Objects) {
            if (auto* fixture = dynamic_cast<LightingFixture*>(object)) fixtures.push_back(fixture);
        }
        pane = new Pane(space, *project, features, project->SimulatorViews[0]->Camera->AmbientLighting);
        pane->SetArea(Rect::FromSize(0, 0, 1200, 800));
        pane->Show(true);
    }
    void Select(const char16_t* name) {
        // Takes all fixtures of that name and drops the others, so a name that nobody has clears
        // the selection.
        for (LightingFixture* fixture : fixtures) fixture->Selected.Set(fixture->Name == name);
        pane->UpdateSelection();
        Follow();
    }
    /// Lets the levels reach the fixtures, and these their targets.
    void Follow() {
        for (int i = 0; i < 2; ++i) realTime.Tick(project.get());
        for (LightingFixture* fixture : fixtures) fixture->GetMechanical().Advance(0, -1);
        // Comes last, as the sliders are to show what the ticks and the mechanics have led to.
        pane->Refresh();
    }

    template<class T>
    T* Find(const char16_t* title, size_t index = 0) {
        return TestStage::Find<T>(*pane, title, index);
    }
    /// By parts of its length, from its middle; a slider without a value takes the first place.
    void Drag(GxUiSlider& slider, float distance, uint32_t modifiers = 0) {
        // The press has to hit the place of the value. The way of a slider is its width less 3 at
        // either end: at a width of 206 and a value of 0.5 that is 3 + 100 = 103.
        float value = slider.GetValue().value_or(0.5f);
        Vector2i from = slider.GetAbsolutePosition() +
                        Vector2i{3 + int32_t(float(slider.GetWidth() - 6) * value), slider.GetHeight() / 2};
        space.OnMouse(MouseEvent::LeftDown, from, {}, 0);
        // A failure here ends this helper only; the test that called it goes on.
        ASSERT_TRUE(slider.IsDragged());
        // The pointer travels twice as far as the value is to move. On a slider 200 wide, -0.25
        // takes it 100 to the left, and the value falls by 0.25.
        Vector2i to = from + Vector2i{int32_t(float(slider.GetWidth()) * distance * 2), 0};
        space.OnMouse(MouseEvent::Move, to, {}, modifiers);
        space.OnMouse(MouseEvent::LeftUp, to, {}, 0);
    }
    float Get(Control control, uint32_t index = 0) {
        // Asks the first selected fixture of the list, so at least one has to be selected. A
        // control without a value gives -1, which no expectation here takes for a real one.
        return (*std::ranges::find_if(fixtures, [](auto* fixture) { return bool(fixture->Selected); }))
            ->GetControlValue(control, index)
            .value_or(-1);
    }

    Core::Windows::Window host; // never shown
    GxUiSpace space{host};
    std::unique_ptr<Project> project;
    std::vector<LightingFixture*> fixtures;
    Model::RealTime::RealTimeManager realTime;
    FixtureFeaturesCache features;
    // Declared last and so released first, while the space, the project and the features it was
    // made with still exist.
    Types::Ref<Pane> pane;
};

} // namespace

TEST_F(PaneTest, ShowsAWindowForEachType) {
    for (LightingFixture* fixture : fixtures) fixture->Selected.Set(true);
    pane->UpdateSelection();
    // The rig has lamps of five types. Grouped by type they share windows, otherwise each gets its
    // own.
    EXPECT_EQ(pane->GetFixtureWindows().size(), 5u);
    pane->SetByType(false);
    EXPECT_EQ(pane->GetFixtureWindows().size(), fixtures.size());

    // A hidden pane catches up.
    pane->Show(false);
    Select(u"nothing");
    // The selection is empty by now, but a hidden pane keeps its windows until it is shown again.
    EXPECT_EQ(pane->GetFixtureWindows().size(), fixtures.size());
    pane->Show(true);
    EXPECT_TRUE(pane->GetFixtureWindows().empty());
}

TEST_F(PaneTest, ShowsTheNextFixturesFromTheTop) {
    auto getTop = [&] { return pane->GetFixtureWindows()[0]->GetAbsolutePosition().y; };
    Select(u"Spot 7");
    const int32_t top = getTop();
    // Scrolls with the pointer over the first window, which moves up. Each selection after that
    // has to start at the old top again, both for another lamp and for the one that was scrolled.
    space.OnMouse(MouseEvent::Wheel, {150, top + 50}, {0, -4}, 0);
    EXPECT_LT(getTop(), top);
    for (const char16_t* name : {u"Ellipse 750", u"Spot 7"}) {
        Select(name);
        EXPECT_EQ(getTop(), top);
    }
}

TEST_F(PaneTest, NamesAllChannels) {
    auto getHeight = [&] { return pane->GetFixtureWindows()[0]->GetChildren()[0]->GetHeight(); };
    Select(u"Wash 7C");
    const int32_t height = getHeight();
    std::vector<LightingFixture*> washes;
    for (LightingFixture* fixture : fixtures) {
        if (fixture->Selected) washes.push_back(fixture);
    }
    // Nine digits make each number so wide that two at most fit on a line. Four washes then need 4
    // / 2 = 2 lines, one more than before, which is the growth expected below.
    for (size_t i = 0; i < washes.size(); ++i) washes[i]->Channel.Set(int32_t(100000001 + i));
    pane->UpdateFixtures();
    EXPECT_GE(getHeight(), height + int32_t(space.theme.textHeight * (washes.size() / 2 - 1)));
}

TEST_F(PaneTest, LightsLampsByHand) {
    Select(u"Wash 7C");
    ASSERT_EQ(pane->GetFixtureWindows().size(), 1u);
    // Three sliders share this title: hue at 0, saturation at 1 and brightness at 2.
    GxUiSlider &hue = *Find<GxUiSlider>(u"Light"), &saturation = *Find<GxUiSlider>(u"Light", 1);
    EXPECT_FALSE(hue.GetValue()); // the washes differ

    pane->Apply(LightCommand::HomeAll);
    Follow();
    for (Control control : {Control::Intensity, Control::Red, Control::Green, Control::Blue, Control::White}) {
        // Index 6 is the last of the seven cells, so the command must have reached more than the
        // first one.
        EXPECT_EQ(Get(control, 6), 1) << int(control);
    }
    EXPECT_NEAR(Get(Control::Pan), 0.5f, 0.01f);
    EXPECT_EQ(saturation.GetValue(), 0);

    // Hue at its very beginning is red, and full saturation takes the white out. A third of the
    // way further on is green.
    Drag(hue, -1);
    Drag(saturation, 1);
    Follow();
    EXPECT_EQ(Get(Control::Red), 1);
    EXPECT_EQ(Get(Control::Green), 0);
    EXPECT_EQ(Get(Control::White), 0);
    Drag(hue, 1 / 3.0f);
    Follow();
    EXPECT_NEAR(Get(Control::Red), 0, 0.03f);
    EXPECT_EQ(Get(Control::Green), 1);
    float chosen = *hue.GetValue();

    pane->Apply(LightCommand::Off);
    Follow();
    // Off takes away the intensity alone. The colour stays in the emitters, so On can bring it
    // back.
    EXPECT_EQ(Get(Control::Intensity), 0);
    EXPECT_EQ(Get(Control::Green), 1);
    pane->Apply(LightCommand::On);
    Follow();

    // A new window reads the same from the levels.
    Select(u"nothing");
    Select(u"Wash 7C");
    // The sliders referred to above belonged to the former window, so they have to be looked up
    // again. The hue can only come from the levels now.
    EXPECT_NEAR(Find<GxUiSlider>(u"Light")->GetValue().value_or(-1), chosen, 0.01f);
    EXPECT_EQ(Find<GxUiSlider>(u"Light", 2)->GetValue(), 1);
}

TEST_F(PaneTest, ConsolesShowAnimationsAgainAfterHome) {
    Select(u"Profile 12");
    auto& lamp = static_cast<LightingFixture&>(*pane->GetFixtureWindows()[0]->GetFixtures()[0]);
    pane->Apply(LightCommand::Home);
    Follow();
    const FixtureController& controller = *lamp.Controllers[0];
    const auto& channels = controller.GetActiveMode()->parameters;
    const auto channel = std::ranges::find(channels, u"Animation wheel"_s, &FixtureControllerParameter::name);
    ASSERT_NE(channel, channels.end());
    // Writes the level into the universe directly, past the pane, as a console would. The place of
    // the parameter in the active mode serves as its offset from the patched channel.
    controller.Patch.Universe->SetLevel(uint16_t(controller.Patch.Channel + (channel - channels.begin())), 150);
    Follow();
    LightBeam::State state;
    uint32_t revision = 0;
    lamp.Beams[0]->GetNewState(state, revision);
    EXPECT_EQ(state.Parameters.WheelScrolls[4], 1);
}

/// Whatever the library has, also when its address has no levels yet.
TEST_F(PaneTest, ShowsWhatUndoBringsBackWithoutAnAddress) {
    // Without an address there are no channels to hold the levels, so undo has to restore what the
    // fixtures themselves keep.
    for (LightingFixture* fixture : fixtures) fixture->Unpatch(true);
    Select(u"Spot 7");
    const GxUiSlider& dimmer = *Find<GxUiSlider>(u"Dimmer");
    const std::optional<float> before = dimmer.GetValue();
    pane->Apply(LightCommand::Off);
    Follow();
    EXPECT_EQ(dimmer.GetValue(), 0);
    std::this_thread::sleep_for(std::chrono::milliseconds(2)); // changes are told apart by their time
    project->GetUndo().Undo();
    Follow();
    // A lamp that was dark from the start would pass the next check even if undo had done nothing.
    EXPECT_GT(before.value_or(0), 0.4f);
    EXPECT_EQ(dimmer.GetValue(), before);
}

TEST_F(PaneTest, SwitchesEveryNewLampOn) {
    // Goes through the whole library twice, without addresses and with them, as levels take
    // different ways in the two cases.
    for (bool isPatched : {false, true}) {
        SetProject(TestStage::MakeEmpty());
        for (auto& made : Library::ExampleFixtures::MakeAll(project.get())) {
            // The project takes over the lamp further down, which leaves the pointer in the list
            // empty. The object itself stays where it is, so this reference remains valid.
            Fixture& fixture = *made;
            uint16_t address = 0;
            for (FixtureController* controller : fixture.Controllers) {
                if (isPatched) controller->Patch.Set(project->DmxUniverses[0], address, true);
                // Controllers follow each other without a gap: after one with 20 channels at 0 the
                // next starts at 20.
                address = uint16_t(address + controller->GetChannelCount());
            }
            project->Objects.Add(std::move(made));
            fixture.Selected.Set(true);
            pane->UpdateSelection();
            Follow();
            std::vector<GxUiWindow*> parts;
            TestStage::Collect(*pane, parts);
            for (GxUiWindow* part : parts) {
                auto* label = dynamic_cast<GxUiLabel*>(part);
                // A dash is what a label shows for a missing value, and a single lamp has no
                // others to differ from.
                EXPECT_FALSE(label && label->GetText() == u"-")
                    << fixture.GetDisplayName().ToNative() << " has a value";
            }
            pane->Apply(LightCommand::On);
            Follow();
            // Follow advances only the lamps found when the project was set, and this one was
            // added later.
            fixture.GetMechanical().Advance(0, -1);
            Model::RealTime::MechanicalState state;
            fixture.GetMechanical().GetState(false, state);
            auto shines = [](const auto& cell) { return cell.color.red + cell.color.green + cell.color.blue > 0; };
            if (!features.Get(fixture).lightSources.empty()) {
                // Each cell has to give some light, in whatever colour. Fixtures without a light
                // source are left out.
                EXPECT_TRUE(std::ranges::all_of(state.cells, shines))
                    << fixture.GetDisplayName().ToNative() << isPatched;
            }
            project->Objects.Remove(static_cast<Object*>(&fixture));
            // Zeroes all channels, or the next lamp at address 0 would start with the levels of
            // this one.
            project->DmxUniverses[0]->SetLevels({}, DmxUniverse::ChannelMask().set());
        }
    }
}

/// What hangs on the lamp's address is its affair, not the light's.
TEST_F(PaneTest, PatchingLeavesTheLightAsItIs) {
    using State = Model::RealTime::MechanicalState;
    SetProject(TestStage::MakeEmpty());
    DmxUniverse& universe = *project->DmxUniverses[0];
    for (auto& made : Library::ExampleFixtures::MakeAll(project.get())) {
        Fixture& fixture = *made;
        project->Objects.Add(std::move(made));
        for (Object* object : project->Objects) object->Selected.Set(object == &fixture);
        pane->UpdateSelection();
        Follow();
        // These stay in the project. That does no harm to the next round, which deselects them and
        // finds its own lamp at the end of the list.
        if (features.Get(fixture).lightSources.empty() || fixture.Controllers.IsEmpty()) continue;
        const std::string name = fixture.GetDisplayName().ToNative();
        auto getState = [&] {
            Follow();
            fixture.GetMechanical().Advance(0, -1);
            State state;
            fixture.GetMechanical().GetState(false, state);
            return state;
        };
        pane->Apply(LightCommand::HomeAll);
        // Takes the lamp away from its home position, so that falling back to defaults at a change
        // of address would show. Home values alone could come back by chance.
        for (const auto& [control, value] : {std::pair(Control::Pan, 0.3f),
                                             {Control::Tilt, -0.4f},
                                             {Control::Cyan, 0.8f},
                                             {Control::Zoom, 0.2f},
                                             {Control::Iris, 0.3f},
                                             {Control::WheelSlot, 2.0f}}) {
            // Nobody can turn a lamp that has no motor, or set a flag that isn't there.
            const auto type = Model::Base::FindControlCommand(control)->type;
            const bool isDriven = fixture.HasCommand(type);
            if (!isDriven && control != Control::Zoom && control != Control::Iris) continue;
            fixture.SetControl(control, 0, value, true, nullptr);
        }
        // Each cell gets the same green without red, so a cell that loses its colour stands out.
        for (uint32_t cell = 0; cell < fixture.GetMechanical().GetParameters().cells.size(); ++cell) {
            fixture.SetControl(Control::Red, cell, 0, true, nullptr);
            fixture.SetControl(Control::Green, cell, 0.5f, true, nullptr);
        }
        const State before = getState();
        auto expectSame = [&](const char* when) {
            const State state = getState();
            for (size_t i = 0; i < state.cells.size(); ++i) {
                const auto &was = before.cells[i].color, &is = state.cells[i].color;
                // Two hundredths of the strongest of the three: beside a green of 0.5 the red may
                // be off by 0.01. A dark cell has to stay exactly dark.
                const float tolerance = 0.02f * std::max({was.red, was.green, was.blue});
                EXPECT_NEAR(is.red, was.red, tolerance) << name << when << i;
                EXPECT_NEAR(is.green, was.green, tolerance) << name << when << i;
                EXPECT_NEAR(is.blue, was.blue, tolerance) << name << when << i;
            }
            for (size_t i = 0; i < state.axes.size(); ++i) {
                EXPECT_NEAR(state.axes[i].pan, before.axes[i].pan, 0.01f) << name << when;
                EXPECT_NEAR(state.axes[i].tilt, before.axes[i].tilt, 0.01f) << name << when;
            }
            for (size_t i = 0; i < state.wheels.size(); ++i) {
                EXPECT_EQ(state.wheels[i].position, before.wheels[i].position) << name << when;
            }
            EXPECT_NEAR(state.flags[0], before.flags[0], 0.01f) << name << when;
            EXPECT_NEAR(state.zoom, before.zoom, 0.01f) << name << when;
            EXPECT_NEAR(state.iris, before.iris, 0.01f) << name << when;
        };
        // The second round starts from what the first undo left, so an undo that restores only
        // part of the state is noticed. The universe must be empty again each time.
        for (int i = 0; i < 2; ++i) {
            fixture.Controllers[0]->Patch.Set(&universe, 0, true);
            project->GetUndo().Undo();
            expectSame(" not patched after all");
            EXPECT_EQ(universe.GetLevels(), DmxUniverse::Levels());
        }
        uint16_t address = 0;
        for (FixtureController* controller : fixture.Controllers) {
            // Asked before each controller gets its address: as long as one is without, the lamp
            // counts as lit without an address whenever it is lit. Only after the last one is that
            // over.
            EXPECT_EQ(fixture.IsLitWithoutAddress(), fixture.IsLit()) << name;
            controller->Patch.Set(&universe, address, true);
            address = uint16_t(address + controller->GetChannelCount());
        }
        EXPECT_FALSE(fixture.IsLitWithoutAddress()) << name;
        expectSame(" patched");
        Selection::DuplicateSelected(*project, {1, 0, 0}, {}, {}, 1);
        // The duplicate is appended, so it is the last object. It has to hold the same levels as
        // its original for each controller, though it was never set by hand.
        auto& copy = static_cast<Fixture&>(*project->Objects[project->Objects.GetCount() - 1]);
        copy.GetMechanical().Advance(0, -1);
        for (uint32_t i = 0; i < copy.Controllers.GetCount(); ++i) {
            auto getLevels = [&](const Fixture& lamp) {
                return lamp.Controllers[i]->GetActiveMode()->FindLevels(lamp.GetMechanical());
            };
            EXPECT_EQ(getLevels(copy), getLevels(fixture)) << name;
        }
        // Removes the duplicate again, so the original is alone for the moves that follow. The
        // copy must not be used after this.
        project->GetUndo().Undo();
        // Only the first controller moves, the others stay at their channels. The light must not
        // notice that either.
        fixture.Controllers[0]->Patch.Set(&universe, 300, true);
        expectSame(" patched elsewhere");
        fixture.Unpatch(true);
        expectSame(" unpatched");
        project->Objects.Remove(static_cast<Object*>(&fixture));
        // The same object comes back, not a new one: the reference is used again right after, so
        // the undo history has to keep the removed lamp alive.
        project->GetUndo().Undo();
        expectSame(" brought back");
        project->Objects.Remove(static_cast<Object*>(&fixture));
        universe.SetLevels({}, DmxUniverse::ChannelMask().set());
    }

    // Who comes to an address that is in use does as the others there.
    for (uint32_t i = 0; i < 2; ++i) {
        auto lamp = Library::ExampleFixtures::MakePar(project.get());
        project->Objects.Add(std::move(lamp));
        auto& added = static_cast<LightingFixture&>(*project->Objects[project->Objects.GetCount() - 1]);
        // The first lamp brings 0.2 to an address that nobody uses. The second comes with 1 and
        // has to give way to the 0.2 it finds there, so both rounds expect the same value.
        added.SetControl(Control::White, 0, i ? 1 : 0.2f, true, nullptr);
        added.GetMechanical().Advance(0, -1);
        Follow();
        added.SetChannelAndPatch(0, &universe, 20, true);
        EXPECT_NEAR(added.GetMechanical().GetSetting({.type = TestStage::Type::White, .first = 1}).value_or(-1), 0.2f,
                    0.01f);
    }
}

/// Channels round what they are told, lamps without an address don't.
TEST_F(PaneTest, PatchedLampsAgreeWithUnpatchedOnes) {
    SetProject(TestStage::MakeEmpty());
    // Drag presses at the place where a slider lies, so it has to be inside the pane. At this
    // height there is room for long lists of controls.
    pane->SetArea(Rect::FromSize(0, 0, 1200, 3000));
    pane->SetPaneHeight(3000);
    for (const auto& prototype : Library::ExampleFixtures::MakeAll(project.get())) {
        SCOPED_TRACE(prototype->Name.Get().ToNative());
        std::vector<Fixture*> lamps;
        // Two clones of the same lamp are made. The first is patched from channel 0 on, the second
        // leaves the loop body early and stays without an address.
        for (uint16_t channel : {0, 0}) {
            std::unique_ptr<Object> made = prototype->Clone(project.get());
            auto* lamp = lamps.emplace_back(static_cast<Fixture*>(made.get()));
            project->Objects.Add(std::move(made));
            lamp->Selected.Set(true);
            if (lamps.size() > 1) continue;
            for (FixtureController* controller : lamp->Controllers) {
                controller->Patch.Set(project->DmxUniverses[0], channel, true);
                channel = uint16_t(channel + controller->GetChannelCount());
            }
        }
        std::vector<GxUiWindow*> sliders;
        auto expectValues = [&](const char* when, size_t changed) {
            // Levels go to the fixtures, the mechanics move to them, and one more tick takes up
            // the result before the windows are built anew.
            realTime.Tick(project.get());
            for (Fixture* lamp : lamps) lamp->GetMechanical().Advance(0, -1);
            realTime.Tick(project.get());
            // A new window reads the fixtures anew.
            for (bool isSelected : {false, true}) {
                for (Fixture* lamp : lamps) lamp->Selected.Set(isSelected);
                pane->UpdateSelection();
            }
            pane->Refresh();
            sliders.clear();
            TestStage::Collect(*pane, sliders);
            std::erase_if(sliders, [](GxUiWindow* part) { return !dynamic_cast<GxUiSlider*>(part); });
            for (size_t i = 0; i < sliders.size(); ++i) {
                // A slider loses its value when its lamps differ. One lamp has its value rounded
                // by the channel: with 255 steps 0.123 becomes 31 / 255 = 0.1216. The other keeps
                // 0.123, and the pane must still take the two as equal.
                EXPECT_TRUE(static_cast<GxUiSlider*>(sliders[i])->GetValue()) << i << when << changed;
            }
        };
        pane->UpdateSelection();
        pane->Apply(LightCommand::HomeAll);
        expectValues(" at home", 0);
        // Goes by index, since expectValues fills the list anew after each drag and with it come
        // the sliders of a new window. An iterator or a reference kept across that call would
        // dangle.
        for (size_t i = 0; i < sliders.size(); ++i) {
            for (float distance : {0.123f, -0.277f}) {
                Drag(static_cast<GxUiSlider&>(*sliders[i]), distance);
                expectValues(" after a drag of ", i);
            }
        }
        for (Fixture* lamp : lamps) project->Objects.Remove(static_cast<Object*>(lamp));
        project->DmxUniverses[0]->SetLevels({}, DmxUniverse::ChannelMask().set());
    }
}

TEST_F(PaneTest, LampsShineAgainWithoutTheirBarnDoors) {
    SetProject(TestStage::MakeEmpty());
    auto lamps = Library::ExampleFixtures::MakeAll(project.get());
    auto found = std::ranges::find_if(lamps, [](const auto& lamp) { return lamp->Name == u"PAR 750"_s; });
    ASSERT_NE(found, lamps.end());
    // Taken before the project becomes the owner, as the entry in the list is empty afterwards.
    auto* par = static_cast<LightingFixture*>(found->get());
    project->Objects.Add(std::move(*found));
    auto getInsertion = [&] {
        Follow();
        Follow();
        LightBeam::State state;
        uint32_t revision = 0;
        par->Beams[0]->GetNewState(state, revision);
        return state.Parameters.BladeInsertions[0];
    };
    par->ExternalAccessory.Set(LightingFixture::BarnDoors);
    // Closes all four leaves. The setting is not taken back later: only the accessory goes, and
    // its leaves must stop covering the beam with it.
    for (uint32_t leaf = 0; leaf < 4; ++leaf) par->SetControl(Control::BladeInsertion, leaf, 1, true, nullptr);
    EXPECT_EQ(getInsertion(), 1);
    par->ExternalAccessory.Set(0);
    EXPECT_EQ(getInsertion(), 0);
}

/// Colours that differ have no place on the sliders, but each of them keeps what the user doesn't change.
TEST_F(PaneTest, KeepsDifferentColorsLit) {
    Select(u"Wash 7C");
    LightingFixture& wash = static_cast<LightingFixture&>(*pane->GetFixtureWindows()[0]->GetFixtures()[0]);
    wash.Controllers[0]->ActiveMode.Set(1);
    wash.Unpatch(true);
    // The other washes would add their own colours to the sliders, so this one is left alone.
    for (LightingFixture* fixture : fixtures) fixture->Selected.Set(fixture == &wash);
    for (uint32_t cell = 0; cell < 7; ++cell) {
        for (uint32_t color = 0; color < 4; ++color) {
            // Relies on white, red, green and blue following each other in the enumeration. Cells
            // 0, 1 and 2 become red, green and blue, cell 3 is red again, and so on up to cell 6,
            // which is red. White stays off.
            const auto control = Control(int32_t(Control::White) + int32_t(color));
            wash.ExecuteControl(control, 0, cell, color == 1 + cell % 3, true, nullptr);
        }
    }
    Follow();
    pane->UpdateSelection();
    // Also when it was dark in between.
    for (float distance : {-1.0f, 0.4f}) {
        Drag(*Find<GxUiSlider>(u"Light", 2), distance);
        Follow();
        pane->SetByType(true); // reads the colours anew
    }
    EXPECT_NEAR(Get(Control::Intensity), 0.4f, 0.02f);
    for (uint32_t cell = 0; cell < 7; ++cell) {
        EXPECT_NEAR(Get(Control(int32_t(Control::Red) + int32_t(cell) % 3), cell), 1, 0.05f) << cell;
        EXPECT_NEAR(Get(Control(int32_t(Control::Red) + int32_t(cell + 1) % 3), cell), 0, 0.05f) << cell;
    }
    GxUiSlider& hue = *Find<GxUiSlider>(u"Light");
    ASSERT_FALSE(hue.GetValue());
    // A slider without a value is taken from its middle: 0.5 - 1/6 = 1/3, which is green. So all
    // cells get one hue now, also cell 6, which was red.
    Drag(hue, -1 / 6.0f);
    Follow();
    EXPECT_NEAR(Get(Control::Green, 6), 1, 0.05f);
    EXPECT_NEAR(Get(Control::Blue, 6), 0, 0.05f);
}

TEST_F(PaneTest, SpreadsAndTypes) {
    Select(u"Wash 7C");
    pane->Apply(LightCommand::HomeAll);
    Follow();
    GxUiSlider& pan = *Find<GxUiSlider>(u"Pan");
    // With Control held the lamps spread around their common value instead of moving together. Pan
    // stood at 0.5, so four lamps go from 0.25 to 0.75 in steps of 0.5 / 3 = 1/6.
    Drag(pan, 0.25f, Core::Windows::Window::Control);
    Follow();
    std::vector<float> places;
    for (LightingFixture* fixture : fixtures) {
        if (fixture->Selected) places.push_back(fixture->GetControlValue(Control::Pan, 0).value_or(0));
    }
    ASSERT_EQ(places.size(), 4u);
    for (size_t i = 0; i < 4; ++i) EXPECT_NEAR(places[i], 0.25f + float(i) / 6, 0.02f) << i;
    EXPECT_TRUE(pan.GetRange());

    GxUiEditBox& zoom = *Find<GxUiEditBox>(u"Zoom");
    // Characters go to the widget that has the focus. Return takes over the text and gives the
    // focus away.
    space.SetFocus(&zoom);
    for (char16_t character : {u'3', u'0'}) space.OnCharacter(character);
    space.OnKey(Core::Windows::Key::Return, true, 0);
    Follow();
    EXPECT_FALSE(space.GetFocus());
    EXPECT_NEAR(Get(Control::Zoom), 0.6f, 0.01f);
}

/// A way that runs backwards: its slider begins at the far end.
TEST_F(PaneTest, MovesScenery) {
    auto created = std::make_unique<MotionFixture>(project.get());
    MotionFixture& lift = *created;
    lift.ZRange.Load(-2);
    Model::Base::ModeBuilder(lift, u"Ways")
        .Channel(u"Z")
        .Do(Model::RealTime::MechanicalCommand::Type::Auxiliary, 0, 0, 255, 0, 1, 3);
    project->Objects.Insert(std::move(created));
    lift.Selected.Set(true);
    pane->UpdateSelection();
    // Scenery is no lighting fixture, so it is missing from the list that Follow advances. Its
    // mechanics and its window have to be brought up to date here.
    auto follow = [&] {
        Follow();
        lift.GetMechanical().Advance(0, -1);
        pane->UpdateFixtures();
        pane->GetFixtureWindows()[0]->UpdateFixtures();
    };
    follow();
    GxUiEditBox* box = Find<GxUiEditBox>(u"Motion");
    ASSERT_TRUE(box);
    space.SetFocus(box);
    for (char16_t character : std::u16string_view(u"0.5m")) space.OnCharacter(character);
    space.OnKey(Core::Windows::Key::Return, true, 0);
    follow();
    // What is typed counts from the far end at -2: 0.5 m gives -2 + 0.5 = -1.5. The slider then
    // stands at 1.5 / 2 = 0.75.
    EXPECT_NEAR(lift.GetControlValue(Control::MotionZ, 0).value_or(0), -1.5f, 0.01f);
    EXPECT_NEAR(Find<GxUiSlider>(u"Motion")->GetValue().value_or(0), 0.75f, 0.01f);
    // Switching light off and on must not move scenery. Home comes last, because it does and
    // brings the lift to 0.
    for (LightCommand command : {LightCommand::Off, LightCommand::On, LightCommand::Home}) {
        pane->Apply(command);
        follow();
        EXPECT_NEAR(lift.GetControlValue(Control::MotionZ, 0).value_or(0), command == LightCommand::Home ? 0 : -1.5f,
                    0.01f);
    }
}

/// What strobes at a rate that nobody knows gets no slider for it.
TEST_F(PaneTest, LeavesOutShuttersOfGlowingShapes) {
    using Type = Model::RealTime::MechanicalCommand::Type;
    auto created = std::make_unique<LightingShape>(project.get());
    LightingShape& shape = *created;
    {
        ModeBuilder mode(shape, u"Strobe");
        mode.Channel(u"Dimmer").Do(Type::White, Model::RealTime::ColorMode::Emitters, 0, 255, 0, 1);
        mode.Channel(u"Shutter").Do(Type::Shutter, Model::RealTime::Shutter::Strobe, 0, 255, 0, 1);
    }
    project->Objects.Insert(std::move(created));
    shape.Selected.Set(true);
    pane->UpdateSelection();
    // Shows that the window is there and has sliders; without this the missing shutter would prove
    // nothing.
    EXPECT_TRUE(Find<GxUiSlider>(u"Dimmer"));
    EXPECT_FALSE(Find<GxUiSlider>(u"Shutter"));
}

TEST_F(PaneTest, ShapesPictures) {
    SetProject(TestStage::MakePictures());
    pane->SetPaneHeight(800);
    // By hand alone, and with channels for it.
    for (const char16_t* name : {u"Projector", u"Driven projector"}) {
        Select(name);
        pane->Apply(LightCommand::HomeAll);
        Follow();
        for (const char16_t* title : {u"Scale", u"Keystone", u"Shift"}) {
            // Each title has two sliders, one for each direction, and they are moved one after the
            // other.
            for (size_t i : {0, 1}) {
                GxUiSlider& slider = *Find<GxUiSlider>(title, i);
                float before = slider.GetValue().value_or(-1);
                Drag(slider, -0.25f);
                Follow();
                EXPECT_NEAR(slider.GetValue().value_or(-1), before - 0.25f, 0.01f);
            }
        }
        // The quarter taken off the slider is half a unit of keystone, as on a way from -1 to 1.
        EXPECT_NEAR(Get(Control::KeystoneX), -0.5f, 0.02f);
    }
}

/// Whatever is selected, deleted, brought back or shown.
TEST_F(PaneTest, HasEachSelectedFixtureOnce) {
    // A fixed seed repeats the same actions in each run, so the step that a failure names can be
    // reached again.
    std::mt19937 random(5);
    auto pick = [&](size_t count) { return random() % count; };
    UI::Gx::PrimitiveBuffer buffer;
    for (int step = 0; step < 1000; ++step) {
        auto any = [&]() -> LightingFixture* {
            uint32_t count = project->Objects.GetCount();
            // Gives null when the project is empty or the object picked is no lighting fixture, so
            // the actions below have to ask first.
            return count ? dynamic_cast<LightingFixture*>(project->Objects[pick(count)]) : nullptr;
        };
        LightingFixture* fixture = any();
        switch (pick(8)) {
        case 0:
            if (fixture) project->Objects.Remove(fixture);
            break;
        case 1:
        case 2:
            // Undo has two chances in eight, removal one, so deleted lamps come back and the
            // project doesn't run empty for good.
            project->GetUndo().Undo();
            break;
        case 3:
            pane->Show(pick(2));
            break;
        case 4:
            pane->SetByType(pick(2));
            break;
        case 5:
            if (fixture) fixture->Controllers[0]->Patch.Set(nullptr, 0, true);
            break;
        default:
            // The two remaining numbers, 6 and 7, turn the selection of one lamp over.
            if (fixture) fixture->Selected.Set(!fixture->Selected);
        }
        // The windows may still hold a lamp that was just removed. Refreshing and painting have to
        // cope with that before UpdateSelection sorts it out.
        pane->Refresh(); // before it has heard of the change
        space.Paint(buffer, 1200, 800);
        buffer.Clear();
        pane->UpdateSelection();
        // A hidden pane keeps outdated windows, so there is nothing to count until it is shown.
        if (!pane->IsVisible()) continue;
        for (Object* object : project->Objects) {
            auto* shown = dynamic_cast<LightingFixture*>(object);
            if (!shown) continue;
            auto count = std::ranges::count_if(pane->GetFixtureWindows(),
                                               [&](const auto& window) { return window->Contains(*shown); });
            // A selected lamp belongs to exactly one window, whether they are grouped by type or
            // not, and one that isn't selected to none.
            ASSERT_EQ(count, shown->Selected ? 1 : 0) << step;
        }
    }
}
