/*
 * Checks how devices get addresses one behind the other, what happens at the end of a universe,
 * and how a free start is found. The test class holds the project and also answers the prompts of
 * the operation, so a test sets the answers, patches, and compares the addresses as text. The
 * patch of the devices remains from one run to the next, and several checks rely on it to show
 * that a refused run changed nothing. Channels are counted from 0 in the calls and from 1 in the
 * texts.
 */
#include "Model/Operations/PatchOperation.h"

#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/FindRoom.h"

#include <gtest/gtest.h>

namespace Model::Operations {
namespace {

using namespace Base;
using Overflow = PatchOperation::PromptHandler::Overflow;

// A device that has nothing but a channel count and a patch, which is what these tests depend on.
class Device final : public ProjectItem, public UniversePatchable {
  public:
    Device(Project* project, uint32_t channels)
        : ProjectItem(project, 0x7F0000)
        , channels_(channels) {}

    Core::Types::Uuid GetPatchableIdentifier() const override { return GetIdentifier(); }
    UniversePatchProperty* GetPatchProperty() override { return &patch_; }
    String GetManufacturer() const override { return {}; }
    String GetModel() const override { return {}; }
    Core::Types::Uuid GetPersonalityIdentifier() const override { return {}; }
    uint32_t GetChannelCount() const override { return channels_; }
    std::vector<ChannelDetail> GetChannelNames() const override { return {}; }

  private:
    uint32_t channels_;
    UniversePatchProperty patch_{this, 0x7F0001, GetProject()};
};

/// Universes know only devices that are part of the project.
struct Rack final : Object {
    explicit Rack(Project* project)
        : Object(ObjectType::ReportItem, project, 0x7E0000) {}
    // Returns the object at index 0, so the rack has to be the first one added to the project.
    static Rack& AddTo(Project& project) {
        project.Objects.Add(std::make_unique<Rack>(&project));
        return static_cast<Rack&>(*project.Objects[0]);
    }

    DocumentNodeList<Device> devices{this, 0x7E0001};
};

// Starts with the universes 1 and 2 and three unpatched devices of 16, 16 and 24 channels, 56 in
// all.
class PatchOperationTest : public testing::Test, public PatchOperation::PromptHandler {
  protected:
    PatchOperationTest() {
        for (int32_t number : {1, 2}) AddUniverse(number);
        for (uint32_t channels : {16, 16, 24}) patchables.push_back(&Add(channels));
    }
    Device& Add(uint32_t channels) {
        devices.Add(std::make_unique<Device>(project.get(), channels));
        return *devices[devices.GetCount() - 1];
    }
    void AddUniverse(int32_t number) {
        auto universe = std::make_unique<DmxUniverse>(project.get());
        universe->PatchBase.Load(number);
        project->DmxUniverses.Insert(std::move(universe));
    }

    bool ConfirmPatch(const PatchOperation& operation) override {
        channelsRequired = operation.GetChannelsRequired();
        return confirms;
    }
    // Without a universe to go on in, next is null, and hadNext keeps that for the test. Only the
    // last call is remembered, while overflows counts them all.
    Overflow ResolveOverflow(const PatchOperation&, const DmxUniverse&, const DmxUniverse* next) override {
        ++overflows;
        hadNext = next;
        return answer;
    }

    /// "1.1 1.17 -": where the devices and then the next one go, channels counted from 1.
    std::string Run(uint16_t channel, int32_t overlap = 1, int32_t gap = 0) {
        project->PatchStartAddress.Set(project->DmxUniverses[0], channel, true);
        project->PatchFixtureOverlap.Set(overlap);
        project->PatchChannelGap.Set(gap);
        PatchOperation(*project, patchables).Run(*this);
        std::string text;
        for (Device* device : devices) text += Format(*device->GetPatchProperty()) + " ";
        return text + Format(project->PatchStartAddress);
    }
    static std::string Format(const UniversePatchProperty& patch) {
        if (!patch.Universe) return "-";
        return std::to_string(patch.Universe->PatchBase) + "." + std::to_string(patch.Channel + 1);
    }

    std::unique_ptr<Project> project = Project::Create();
    // Needs the project, so it has to be declared after it. The rack, and with it this list,
    // belongs to the project.
    DocumentNodeList<Device>& devices = Rack::AddTo(*project).devices;
    std::vector<UniversePatchable*> patchables;
    bool confirms = true, hadNext = false;
    uint32_t channelsRequired = 0;
    int overflows = 0;
    Overflow answer = Overflow::Continue;
};

TEST_F(PatchOperationTest, PutsDevicesBehindEachOther) {
    // An overlap of 2 puts two devices on one address, so 16 + 24 = 40 channels are enough. A gap
    // is the distance between starts, not the room left free: 20 gives 1, 21, 41 and 61 for the
    // next, and the last device needs 24 from its start, so 40 + 24 = 64.
    const struct {
        int32_t overlap, gap;
        const char* expected;
        uint32_t channelsRequired;
    } cases[] = {
        {1, 0, "1.1 1.17 1.33 1.57", 56},
        {2, 0, "1.1 1.1 1.17 1.41", 40},
        {1, 20, "1.1 1.21 1.41 1.61", 64},
        {0, 0, "1.1 1.17 1.33 1.57", 56}, // none at all is one
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Run(0, test.overlap, test.gap), test.expected);
        EXPECT_EQ(channelsRequired, test.channelsRequired);
    }
    confirms = false;
    // The devices stay where the last case put them, and the start stays at the 101 that Run has
    // set.
    EXPECT_EQ(Run(100), "1.1 1.17 1.33 1.101");
}

TEST_F(PatchOperationTest, AsksWhenAUniverseIsFull) {
    // The first device takes 491 to 506. The second would need 507 to 522, beyond the 512 of a
    // universe, and goes to 2.1. From 457 all three fit exactly, as the last takes 489 to 512.
    EXPECT_EQ(Run(490), "1.491 2.1 2.17 2.41");
    EXPECT_TRUE(hadNext);
    EXPECT_EQ(Run(472), "1.473 1.489 2.1 2.25");
    EXPECT_EQ(Run(456), "1.457 1.473 1.489 2.1") << "the next device goes to the next universe";

    answer = Overflow::Stop;
    // Stopping keeps what was placed and unpatches the rest, which had addresses from the run
    // before. Undo brings those back.
    EXPECT_EQ(Run(490), "1.491 - - 1.507");
    project->GetUndo().Undo();
    EXPECT_EQ(Format(*devices[1]->GetPatchProperty()), "1.473");

    answer = Overflow::Abort;
    EXPECT_EQ(Run(490), "1.457 1.473 1.489 1.491") << "all as before";

    // All universes are full, which the user couldn't know when asked for the first time.
    answer = Overflow::ContinueUntilComplete;
    overflows = 0;
    // The first overflow leads to universe 2. There the third device would take 501 to 524, and as
    // no universe follows, the question comes again despite the answer.
    EXPECT_EQ(Run(490, 1, 500), "1.491 2.1 - 2.501");
    EXPECT_EQ(overflows, 2);
    EXPECT_FALSE(hadNext);

    // Several universes with the next number are none.
    AddUniverse(2);
    answer = Overflow::Continue;
    EXPECT_EQ(Run(490), "1.491 - - 1.507");
    EXPECT_FALSE(hadNext);
}

TEST_F(PatchOperationTest, ASingleDeviceGoesWhereItIsDropped) {
    confirms = false;
    // Goes to the given place although the handler would refuse to confirm.
    PatchOperation(*project, {patchables[0]}).Run(*this, project->DmxUniverses[1], 99);
    EXPECT_EQ(Format(*devices[0]->GetPatchProperty()), "2.100");
    // Without a universe nothing is unpatched either.
    confirms = true;
    project->PatchStartAddress.Set(nullptr, 0, true);
    PatchOperation(*project, {patchables[0]}).Run(*this);
    EXPECT_EQ(Format(*devices[0]->GetPatchProperty()), "2.100");
}

TEST_F(PatchOperationTest, ProposesWhereNobodyElseIs) {
    struct Other {
        uint32_t universe;
        uint16_t channel;
        uint32_t count;
    };
    // A start is good only if every device fits from there, with the overflow into the next
    // universe included. In "a gap that is too small" 55 channels are free for 56, in the next
    // case exactly 56. For "but not onto others there" the third device would cover channel 31 of
    // universe 2, so all three move behind it.
    const struct {
        const char* what;
        std::vector<Other> others;
        uint16_t start;
        int32_t gap;
        const char* expected;
        uint32_t universeCount = 2;
    } cases[] = {
        {"free already", {{0, 0, 100}}, 200, 0, "1.201 1.217 1.233"},
        {"where they are themselves", {}, 200, 0, "1.201 1.217 1.233"},
        {"a gap that is too small", {{0, 0, 10}, {0, 65, 5}}, 10, 0, "1.71 1.87 1.103"},
        {"a gap that just fits", {{0, 0, 10}, {0, 66, 5}}, 0, 0, "1.11 1.27 1.43"},
        {"between the devices", {{0, 16, 84}}, 0, 100, "1.1 1.101 1.201"},
        {"on in the next universe", {{0, 0, 490}}, 0, 0, "1.491 2.1 2.17"},
        {"but not onto others there", {{0, 0, 490}, {1, 30, 1}}, 0, 0, "2.32 2.48 2.64"},
        {"before the start", {{0, 100, 412}, {1, 0, 512}}, 100, 0, "1.1 1.17 1.33"},
        {"no room", {{0, 0, 512}, {1, 0, 490}}, 0, 0, "3.1 3.17 3.33", 3},
        {"no room for more than a universe", {{0, 0, 512}, {1, 0, 512}}, 0, 300, "3.1 3.301 4.1", 4},
    };
    // Each round ends by removing the other devices and the added universes, but the three devices
    // keep their patch. The second case needs this, as they must not count as obstacles to
    // themselves.
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        for (const auto& [universe, channel, count] : test.others) {
            Add(count).GetPatchProperty()->Set(project->DmxUniverses[universe], channel, false);
        }
        project->PatchStartAddress.Set(project->DmxUniverses[0], test.start, true);
        project->PatchChannelGap.Set(test.gap);
        PatchOperation operation(*project, patchables);
        // Returns true just when it had to add universes. With a gap of 300 the third device
        // doesn't fit into the first new one, so that case adds two.
        EXPECT_EQ(operation.ProposeStart(), test.universeCount > 2);
        EXPECT_EQ(project->DmxUniverses.GetCount(), test.universeCount);
        operation.Run(*this);
        std::string text;
        for (auto* device : patchables) text += (text.empty() ? "" : " ") + Format(*device->GetPatchProperty());
        EXPECT_EQ(text, test.expected);
        while (devices.GetCount() > patchables.size()) devices.Remove(devices[patchables.size()]);
        while (project->DmxUniverses.GetCount() > 2) project->DmxUniverses.Remove(project->DmxUniverses[2]);
    }
}

TEST_F(PatchOperationTest, ANewUniverseHasANumberOfItsOwn) {
    // Leaves only universe 2, which is then filled completely. Numbering by count would give the
    // new one 2 again, but it has to be 3.
    project->DmxUniverses.Remove(project->DmxUniverses[0]);
    Add(512).GetPatchProperty()->Set(project->DmxUniverses[0], 0, true);
    const PatchAddress address = FindRoom(*project, {project->DmxUniverses[0], 0}, 16);
    EXPECT_EQ(address.universe->PatchBase, 3);
    EXPECT_EQ(address.universe->Name, u"3");
}

} // namespace
} // namespace Model::Operations
