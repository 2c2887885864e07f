/*
 * Checks how a DMX universe of the project gets its levels and its outside source, and how patch
 * addresses are read and written as text. Sources are added to a manager, and the project's
 * universes find them by number or by name. Levels then arrive from the source, while overrides
 * are set on the universe itself. One test sends from a second thread during edits, and the last
 * one reads bytes laid out by hand.
 */
#include "Model/Base/Live/DmxUniverse.h"

#include "Core/IO/BlockTree.h"
#include "Model/Base/Project/Project.h"
#include "Platform/Clock.h"

#include <gtest/gtest.h>

#include <thread>

namespace Model::Base {
namespace {

using namespace Core;
using Communication::Base::CommunicationManager;
using Communication::Base::Universe;
using Types::String;

class DmxUniverseTest : public testing::Test {
  protected:
    DmxUniverse* Add(const String& name, int32_t number, DmxUniverse::PatchStyles style = {}) {
        auto universe = std::make_unique<DmxUniverse>(project.get());
        universe->Name.Load(name);
        universe->PatchBase.Load(number);
        universe->PatchStyle.Load(style);
        project->DmxUniverses.Insert(std::move(universe));
        // Insert appends, so the last universe is the new one. The indices used in the tests
        // follow the order of these calls.
        return project->DmxUniverses[project->DmxUniverses.GetCount() - 1];
    }
    Universe* AddSource(const String& name, uint8_t index) {
        auto source = std::make_unique<Universe>(name, index);
        Universe* added = source.get();
        manager.AddUniverse(std::move(source));
        return added;
    }
    static DmxUniverse::Levels All(uint8_t level) {
        DmxUniverse::Levels levels;
        levels.fill(level);
        return levels;
    }

    // Declared before the project, so it is destroyed after it; the sources it owns stay there
    // while the universes go.
    CommunicationManager manager;
    std::unique_ptr<Project> project = Project::Create();
};

TEST_F(DmxUniverseTest, OverridesWinOverBlindAndBlindOverLive) {
    Universe* source = AddSource(u"Desk"_s, 0);
    DmxUniverse* universe = Add(u"Stage"_s, 1);
    source->SetLiveLevels(All(10));
    EXPECT_EQ(universe->GetLevels()[0], 10);
    source->SetBlindLevels(All(20), Platform::GetMilliseconds());
    EXPECT_EQ(universe->GetLevels()[0], 20);
    source->SetLiveLevels(All(11));
    EXPECT_EQ(universe->GetLevels()[0], 20) << "the preview is still fresh";
    // The mask has only its lowest bit set, so channel 0 is overridden and channel 1 still shows
    // the preview.
    universe->SetOverrides(All(30), DmxUniverse::ChannelMask(1));
    EXPECT_EQ(universe->GetLevels()[0], 30);
    EXPECT_EQ(universe->GetLevels()[1], 20);
    // Marks the project as saved, so that the checks below see just what comes after: live levels
    // and overrides leave it unchanged, a level set by hand does not.
    project->GetUndo().SetSaved();
    source->SetLiveLevels(All(13));
    universe->SetOverrides(All(30), DmxUniverse::ChannelMask(1));
    EXPECT_FALSE(project->GetUndo().IsChanged()) << "nobody has to save what comes from outside";
    universe->SetLevel(400, 1);
    EXPECT_TRUE(project->GetUndo().IsChanged());

    // The console has been silent for a while: the next delivery ends the preview.
    source->SetBlindLevels(All(21), Platform::GetMilliseconds() - 1600);
    source->SetLiveLevels(All(12));
    // Looks at channel 1, because channel 0 is still held by the override.
    EXPECT_EQ(universe->GetLevels()[1], 12);
    universe->BlindLevelsMode.Set(DmxUniverse::BlindModes::Only);
    EXPECT_EQ(universe->GetLevels()[1], 21);
}

TEST_F(DmxUniverseTest, FollowsItsNumberOrItsName) {
    Universe* first = AddSource(u"A"_s, 0);
    Universe* third = AddSource(u"C"_s, 2);
    DmxUniverse* universe = Add(u"Stage"_s, 1);
    EXPECT_EQ(universe->GetExternalUniverse(), first->GetIdentifier());
    // Numbers count from 1 and the index of a source from 0, so number 3 finds index 2. 257 gives
    // (257 - 1) % 256 = 0, the first source again.
    universe->PatchBase.Set(3);
    EXPECT_EQ(universe->GetExternalUniverse(), third->GetIdentifier());
    universe->PatchBase.Set(257);
    EXPECT_EQ(universe->GetExternalUniverse(), first->GetIdentifier()) << "numbers repeat after 256";

    // With the block set, the number no longer connects: 257 would still lead to the first source
    // after the removal. The new source has index 9, so only its name can bring the connection
    // back.
    universe->BlockAutoConnection.Set(true);
    universe->SetExternalUniverse(third->GetIdentifier(), u"C"_s);
    manager.RemoveUniverse(third->GetIdentifier());
    EXPECT_FALSE(universe->GetExternalUniverse().IsValid());
    Universe* back = AddSource(u"C"_s, 9);
    EXPECT_EQ(universe->GetExternalUniverse(), back->GetIdentifier());
}

// A console sends while the project is edited and closed.
TEST_F(DmxUniverseTest, SurvivesDeliveriesDuringEdits) {
    Universe* source = AddSource(u"Desk"_s, 0);
    std::atomic<bool> stop = false;
    std::thread console([&] {
        for (uint8_t level = 0; !stop; ++level) source->SetLiveLevels(All(level));
    });
    // The loop must run through to the join. Leaving early, as a failed ASSERT would, destroys a
    // running std::thread, which ends the whole program.
    for (int i = 0; i < 200; ++i) {
        DmxUniverse* universe = Add(u"Stage"_s, 1);
        if (project->TryBeginWrite(Document::BeginMode::NewGroup)) {
            project->ApplyLiveData();
            project->EndWrite(Document::EndMode::Commit);
        }
        project->DmxUniverses.Remove(universe);
        // Replaces the project four times while levels keep coming in; the source belongs to the
        // manager and lives on.
        if (i % 50 == 49) project = Project::Create();
    }
    stop = true;
    console.join();
}

TEST_F(DmxUniverseTest, PatchAddressesReadBothWays) {
    Add(u"Stage"_s, 1);
    DmxUniverse* two = Add(u"3"_s, 2, DmxUniverse::PatchStyles::Contiguous);
    DmxUniverse* three = Add(u"House"_s, 3);
    Add(u"Unnumbered"_s, 0);
    Add(u"FOH-Left"_s, 5);
    Add(u"1-2"_s, 6);
    // A name goes before a number: 3.17 is the universe named 3, not number 3. A lone number
    // counts through all universes: 1025 is (1025 - 1) / 512 = 2 full universes, so number 3,
    // channel 0. The name 1-2 needs a channel of its own, so a bare 1-2 is universe 1, channel 2.
    // Channels go from 1 to 512 in the text and from 0 in the result.
    struct {
        const char16_t* text;
        int universe; // in the project's list; -1 for unpatched, -2 for no address
        uint16_t channel;
    } cases[] = {
        {u"", -1, 0},          {u"Stage.17", 0, 16},    {u"Stage/17", 0, 16},    {u"Stage-17", 0, 16},
        {u"3.17", 1, 16},      {u"2:1", 1, 0},          {u"1025", 2, 0},         {u"1024", 1, 511},
        {u"0", -2, 0},         {u"Stage:600", -2, 0},   {u"Stage:0", -2, 0},     {u"Balcony.1", -2, 0},
        {u"9999", -2, 0},      {u"Stage", -2, 0},       {u"..House..5..", 2, 4}, {u"stage.1", -2, 0},
        {u"Stage.+17", 0, 16}, {u"FOH-Left.17", 4, 16}, {u"1-2.17", 5, 16},      {u"1-2.600", -2, 0},
        {u"1-2", 0, 1},
    };
    for (auto& c : cases) {
        DmxUniverse* universe = nullptr;
        uint16_t channel = 0;
        bool valid = UniversePatchProperty::ParsePatchAddress(String::FromLiteral(c.text), *project, universe, channel);
        EXPECT_EQ(valid, c.universe != -2) << String::FromLiteral(c.text).ToNative();
        if (!valid) continue;
        EXPECT_EQ(universe, c.universe < 0 ? nullptr : project->DmxUniverses[c.universe]);
        EXPECT_EQ(channel, c.channel) << String::FromLiteral(c.text).ToNative();
    }
    // Contiguous numbering gives (2 - 1) * 512 + 0 + 1 = 513. The other style writes the name and
    // the channel, 16 + 1 = 17.
    project->PatchStartAddress.Set(two, 0, false);
    EXPECT_TRUE(project->PatchStartAddress.GetPatchText() == u"513");
    project->PatchStartAddress.Set(three, 16, false);
    EXPECT_TRUE(project->PatchStartAddress.GetPatchText() == u"House.17");
    EXPECT_TRUE(DmxUniverse::GetPatchBaseText(3, DmxUniverse::PatchStyles::Contiguous) == u"1025-1536");
    EXPECT_TRUE(DmxUniverse::GetPatchBaseText(3, DmxUniverse::PatchStyles::Indexed) == u"3.1-512");
}

TEST_F(DmxUniverseTest, NumbersWhatHasNone) {
    Add(u"B"_s, 1);
    Add(u"Universe 10"_s, 0);
    Add(u"A"_s, 3);
    Add(u"Universe 2"_s, 0);
    project->NumberUniverses();
    // Numbers already given stay, and the gaps are filled in the order of the names, with 2 before
    // 10 although the list has them the other way round. Universe 2 gets the free 2; 3 is taken,
    // so Universe 10 gets 4.
    EXPECT_EQ(project->DmxUniverses[3]->PatchBase, 2);
    EXPECT_EQ(project->DmxUniverses[1]->PatchBase, 4);
}

// From the table of the format, not from our writer.
TEST_F(DmxUniverseTest, ReadsOldRecords) {
    std::vector<uint8_t> bytes(16, 0x11);
    bytes.insert(bytes.end(), {0, 0});                 // custom properties
    // The length is one more than the number of characters: 3 for the two of U7.
    bytes.insert(bytes.end(), {3, 0, 0, 0, 'U', '7'}); // name
    bytes.insert(bytes.end(), {7, 0, 0, 0});           // number
    bytes.insert(bytes.end(), {1, 0, 0, 0, 0, 0});     // block connection, levels in DMX, no external name
    bytes.resize(bytes.size() + 512, 5);
    IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    ProjectDeserializationContext context;
    context.version = 240000002; // the last without a patch style
    auto universe = DmxUniverse::ReadStream(context, reader, project.get());
    ASSERT_TRUE(universe);
    // Nothing may be left over, or a field was skipped or read too short.
    EXPECT_EQ(reader.GetRemaining(), 0u);
    EXPECT_TRUE(universe->Name.Get() == u"U7");
    EXPECT_EQ(universe->PatchStyle.Get(), DmxUniverse::PatchStyles::Contiguous);
    EXPECT_TRUE(universe->BlockAutoConnection);
    EXPECT_EQ(universe->GetLevels()[511], 5);

    Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"DMXUniverse"_s, nullptr);
    // One byte short of the 512 levels, which must fail the read and not leave a universe half
    // filled.
    node->PutData(&context, u"LiveLevels"_s, bytes.data(), 511);
    EXPECT_FALSE(DmxUniverse::ReadTree(context, *node, project.get()));
    EXPECT_TRUE(context.HasFailed()) << "levels of another length";
}

} // namespace
} // namespace Model::Base
