/*
 * Types texts into property editors bound to a real project and checks the value, the undo history
 * and the number of notifications. Text goes through EnterText, which reports whether it was
 * accepted, into the model property; the property in turn tells the editor and its listener. The
 * fixture shares one project and one listener, so the tests compare with counts taken beforehand
 * where earlier edits would blur them.
 */
#include "UI/Support/Cells/PatchUIProperty.h"

#include "Model/Base/Project/Project.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

#include <future>

using namespace Core;
using namespace Core::Types;
using namespace Model::Base;
using namespace UI::Support;

struct ChangeListener : PropertyHandler {
    void OnPropertyChanged(Property*) override { ++changes; }
    int changes = 0;
};

class UIPropertyTest : public testing::Test {
  protected:
    uint32_t CountSteps() const { return project->GetUndo().GetUndoCount(); }

    WindowDriver& driver = WindowDriver::Get();
    std::unique_ptr<Project> project = Project::Create();
    ChangeListener listener;
};

TEST_F(UIPropertyTest, FollowsTheDocument) {
    Int32UIProperty count(u"Count"_s, project->CloneCount, 1, 10000, &listener);
    // Numbers out of range are accepted and clamped, also one too large for 32 bits: 99999999999
    // becomes 10000.
    for (auto [typed, expected] : {std::pair(u"0"_s, 1), {u"20000"_s, 10000}, {u"99999999999"_s, 10000}, {u"5"_s, 5}}) {
        EXPECT_TRUE(count.EnterText(typed));
        EXPECT_EQ(project->CloneCount, expected);
    }
    int changes = listener.changes;
    uint32_t steps = CountSteps();
    EXPECT_TRUE(count.EnterText(u"5"_s)); // what it shows
    EXPECT_EQ(CountSteps(), steps);
    EXPECT_EQ(listener.changes, changes);
    // The value before 5 was 10000, so one step back must show that again and notify once.
    project->GetUndo().Undo();
    EXPECT_EQ(count.GetText(), u"10000");
    EXPECT_EQ(listener.changes, changes + 1);

    // Another thread's changes are told on this one.
    std::async(std::launch::async, [&] { project->CloneCount.Set(7); }).get();
    // The value is already 7 here, but the notification waits until Settle lets this thread handle
    // it.
    EXPECT_EQ(listener.changes, changes + 1);
    driver.Settle();
    EXPECT_EQ(listener.changes, changes + 2);
}

TEST_F(UIPropertyTest, RefusesWhatIsNoValue) {
    ExpressionUIProperty offset(u"Offset"_s, project->CloneOffset[0], Expression::SignedLength, 0, 0);
    EXPECT_TRUE(offset.EnterText(u"2m/4"_s));
    EXPECT_EQ(project->CloneOffset[0], 0.5f);
    EXPECT_FALSE(offset.EnterText(u"1/0"_s));
    EXPECT_EQ(project->CloneOffset[0], 0.5f);
}

TEST_F(UIPropertyTest, TakesFollowersAlong) {
    // The limits 0 and 0 leave A open, as it takes 20 and 70; B stops at 50.
    Int32UIProperty a(u"A"_s, project->SequentialUnit.Start, 0, 0), b(u"B"_s, project->SequentialUnit.Gap, 0, 50);
    a.SetFollowers([&](const std::function<void(UIProperty&)>& follow) { follow(b); });
    uint32_t steps = CountSteps();
    a.EnterText(u"20"_s);
    EXPECT_EQ(project->SequentialUnit.Gap, 20);
    EXPECT_TRUE(a.EqualTo(b));
    EXPECT_EQ(CountSteps(), steps + 1);
    a.EnterText(u"70"_s); // each within its own range
    EXPECT_EQ(project->SequentialUnit.Gap, 50);
    EXPECT_FALSE(a.EqualTo(b));
}

TEST_F(UIPropertyTest, CanLeaveOneEditOutOfUndo) {
    StringUIProperty prefix(u"Prefix"_s, project->SequentialUnitPrefix);
    uint32_t steps = CountSteps();
    // Covers the next edit only: "a" leaves no step, "b" after the end of that edit leaves one.
    prefix.SkipUndoOnce();
    prefix.EnterText(u"a"_s);
    prefix.OnEditEnded();
    EXPECT_EQ(CountSteps(), steps);
    prefix.EnterText(u"b"_s);
    EXPECT_EQ(CountSteps(), steps + 1);
}

TEST_F(UIPropertyTest, OutlivesItsNode) {
    auto universe = std::make_unique<DmxUniverse>(project.get());
    universe->Name.Load(u"Stage"_s);
    StringUIProperty name(u"Name"_s, universe->Name);
    PatchBaseUIProperty number(u"Number"_s, *universe);
    EXPECT_EQ(name.GetText(), u"Stage");
    // Both editors outlive the universe they were bound to. From here they must answer with empty
    // values, and typed text is swallowed as if accepted.
    universe.reset();
    EXPECT_TRUE(name.GetText().IsEmpty());
    EXPECT_EQ(name.GetEditor(), Property::Editors::None);
    EXPECT_TRUE(number.GetChoices().empty());
    EXPECT_TRUE(name.EnterText(u"x"_s));
}

TEST_F(UIPropertyTest, PatchesAsPeopleWriteIt) {
    for (int32_t number : {1, 5}) {
        auto universe = std::make_unique<DmxUniverse>(project.get());
        universe->Name.Load(number == 1 ? u"Stage"_s : u"Hall"_s);
        universe->PatchBase.Load(number);
        project->DmxUniverses.Insert(std::move(universe));
    }
    UniversePatchUIProperty address(u"Address"_s, project->PatchStartAddress, &listener);
    uint32_t steps = CountSteps();
    EXPECT_TRUE(address.EnterText(u"Hall.17"_s));
    EXPECT_EQ(CountSteps(), steps + 1);
    EXPECT_EQ(listener.changes, 1);
    EXPECT_EQ(address.GetText(), u"Hall.17");
    // A DMX universe has 512 channels, so 513 is refused. An empty text is valid and clears the
    // patch.
    EXPECT_FALSE(address.EnterText(u"1.513"_s));
    EXPECT_TRUE(address.EnterText(u""_s));
    EXPECT_FALSE(project->PatchStartAddress.Universe);

    PatchBaseUIProperty number(u"Number"_s, *project->DmxUniverses[1]);
    std::vector<int32_t> numbers;
    for (const auto& choice : number.GetChoices()) numbers.push_back(choice.value);
    // 1 and 5 are the numbers given above, 2 is the lowest free one.
    EXPECT_EQ(numbers, (std::vector<int32_t>{1, 2, 5}));
}
