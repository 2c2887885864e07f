/*
 * Checks how DMX levels become control values of a fixture and how wanted values become levels
 * again, then how modes and commands are described, copied and stored. Make and Channel build
 * commands and parameters, Use installs them as the active mode and patches the controller, and
 * Get advances the mechanics and reads a control back. The universe, fixture and controller all
 * belong to the test's project, so a level set on the universe reaches the fixture through the
 * patch. The storage tests run single parameters through stream and tree archives in several
 * layouts.
 */
#include "Model/Base/Fixtures/FixtureController.h"

#include "Model/Base/Fixtures/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"
#include "Model/Record.h"

namespace Model::Base {
namespace {

using namespace Core;
using Core::Types::String;
using Command = FixtureControllerCommand;
using Type = Command::Type;
using Parameter = FixtureControllerParameter;
using Byte = Parameter::Types;

// Builds a command for a single cell or axis, with index as both first and last. The index counts
// from 1, so index 1 is what Get reads as 0. Layer and hold keep their defaults, and tests that
// need others set them afterwards.
Command Make(uint32_t type, uint16_t dmxFrom, uint16_t dmxTo, float from, float to, uint16_t index = 1) {
    // Axes and cells listen only to commands for the way they work in now.
    const uint32_t code = type >= 10 && type <= 12 ? RealTime::Motion::Positioned
                          : type == 1              ? RealTime::ColorMode::Emitters
                                                   : 0;
    return {.type = Type(type),
            .code = code,
            .first = index,
            .last = index,
            .dmxFrom = dmxFrom,
            .dmxTo = dmxTo,
            .valueFrom = from,
            .valueTo = to};
}

// The partner is the position of the other byte's parameter in the same mode, or -1 for none.
// FindCategory has to come last, since it judges by the commands.
Parameter Channel(std::vector<Command> commands, Byte type = Byte::Single, int16_t partner = -1) {
    Parameter parameter;
    parameter.type = type;
    parameter.partner = partner;
    parameter.commands = std::move(commands);
    parameter.FindCategory();
    return parameter;
}

/// A fixture of one cell and one axis, patched to the project's universe.
class FixtureControllerTest : public testing::Test {
  protected:
    // The raw pointers are taken before ownership moves into the project. The mechanics get one
    // cell, one emitter and one axis by hand, which is what commands with index 1 refer to.
    FixtureControllerTest() {
        project->DmxUniverses.Add(std::make_unique<DmxUniverse>(project.get()));
        universe = project->DmxUniverses[0];
        auto added = std::make_unique<LightingFixture>(project.get());
        fixture = added.get();
        added->Controllers.Add(std::make_unique<FixtureController>(*fixture));
        controller = added->Controllers[0];
        project->Objects.Add(std::move(added));
        RealTime::MechanicalParameters parameters;
        parameters.cells.resize(1);
        parameters.emitters.resize(1);
        parameters.axes.resize(1);
        fixture->GetMechanical().Configure(parameters);
    }

    // Replaces the first mode and patches it at start, counted from 0. Finish must follow the
    // parameters, because it derives the mode's display name, cell modes and axis resolution from
    // them.
    void Use(std::vector<Parameter> parameters, uint16_t start = 0) {
        controller->modes.resize(1);
        controller->modes[0].parameters = std::move(parameters);
        controller->modes[0].Finish();
        controller->Patch.Set(universe, start, false);
        controller->ActiveMode.Set(0, false);
    }
    // Levels only set targets, so the mechanics are advanced before reading. A control without a
    // value gives NaN, which equals nothing and so fails each comparison.
    float Get(FixtureControl control) {
        fixture->GetMechanical().Advance(0, -1);
        return fixture->GetControlValue(control, 0).value_or(NAN);
    }

    std::unique_ptr<Project> project = Project::Create();
    DmxUniverse* universe;
    LightingFixture* fixture;
    FixtureController* controller;
};

TEST_F(FixtureControllerTest, LevelsDriveTheMechanics) {
    universe->SetLevel(10, 0x80);
    Use({Channel({Make(10, 0, 65535, 0, 1)}, Byte::High, 1), Channel({}, Byte::Low, 0),
         Channel({Make(1, 0, 255, 0, 1)})},
        10);
    // The level was set before patching, so patching has to pick up levels that are already there.
    // High byte 0x80 with low byte 0 makes 32768 of 65535, just over a half.
    EXPECT_EQ(Get(FixtureControl::Pan), 0x8000 / 65535.0f);
    universe->SetLevel(11, 0x34);
    universe->SetLevel(12, 51);
    EXPECT_EQ(Get(FixtureControl::Pan), 0x8034 / 65535.0f);
    EXPECT_EQ(Get(FixtureControl::White), 0.2f);

    universe->SetLevel(511, 255);
    // 511 is the last channel of the universe. Its level of 255 would move the high byte, but a
    // pair without its low byte is not applied, so pan stays where it was.
    controller->Patch.Set(universe, 511, false);
    EXPECT_EQ(Get(FixtureControl::Pan), 0x8034 / 65535.0f) << "the low byte is beyond the universe";
    // Here no channel lies inside the universe, yet the count still comes from the mode's three
    // parameters.
    controller->Patch.Set(universe, 512, false);
    EXPECT_EQ(controller->GetChannelCount(), 3u);

    // A level changes while the fixture is out of the project. The undo must still bring the same
    // object back, attached.
    project->Objects.Remove(fixture);
    universe->SetLevel(12, 0);
    project->GetUndo().Undo();
    EXPECT_TRUE(fixture->IsAttached());
}

TEST_F(FixtureControllerTest, AnotherModeLeavesWhatOtherControllersDrive) {
    Use({Channel({Make(11, 0, 255, 0, 1)})});
    fixture->Controllers.Add(std::make_unique<FixtureController>(*fixture));
    FixtureController* second = fixture->Controllers[1];
    second->modes.resize(1);
    second->modes[0].parameters = {Channel({Make(5, 0, 255, 0, 1)})};
    second->modes[0].Finish();
    second->Patch.Set(universe, 10, false);
    second->ActiveMode.Set(0, false);
    universe->SetLevel(10, 255);
    EXPECT_EQ(Get(FixtureControl::Zoom), 1);

    controller->modes.push_back(controller->modes[0]);
    // The new mode is a copy of the first and has no zoom. Zoom is driven by the second controller
    // at channel 10, so the switch must not reset it.
    controller->ActiveMode.Set(1, false);
    EXPECT_EQ(Get(FixtureControl::Zoom), 1);
}

// At 15 the first channel is inside 10 to 19, so its held command fixes white at 0.5 and the
// second channel's 255 has no effect. At 30 the range is left, and that 255 counts without being
// sent again.
TEST_F(FixtureControllerTest, ARangeKeepsHoldOfItsComponentsUntilTheLevelLeaves) {
    Command hold = Make(1, 10, 19, 0.5f, 0.5f);
    hold.hold = true;
    Use({Channel({Make(190, 10, 19, 0, 0), hold}), Channel({Make(1, 0, 255, 0, 1)})});
    universe->SetLevel(0, 15);
    EXPECT_EQ(Get(FixtureControl::White), 0.5f);
    universe->SetLevel(1, 255);
    EXPECT_EQ(Get(FixtureControl::White), 0.5f);
    universe->SetLevel(0, 30);
    EXPECT_EQ(Get(FixtureControl::White), 1) << "the other channel counts again";
}

TEST_F(FixtureControllerTest, FindsTheLevelsForAValue) {
    struct Case {
        const char* name;
        std::vector<Command> commands;
        Command wanted;
        float value;
        // Empty when none of the channel's commands suits the wanted one or comes near enough to
        // the value.
        std::optional<float> nearest;
        std::optional<uint16_t> level; ///< for the nearest value
        Byte type = Byte::Single;
    };
    // The wanted command says what to look for by type, code, index and layer. Its level and value
    // ranges stay zero.
    const Command white = Make(1, 0, 0, 0, 0);
    Command slot = Make(31, 0, 0, 0, 0);
    Command secondLayer = white;
    secondLayer.layer = 1;
    // Half of 255 is 127.5 and gives 128, but half of 65535 is 32767.5 and gives 32767, so a byte
    // pair drops the fraction. For the blade, -1 is 9 of 20 above -10, and 9 / 20 * 200 is 90. In
    // "beyond", 1.2 lies in the gap between 1 and 1.5 and goes to the closer end. Slots don't move
    // to a neighbour: 2 finds neither 1 nor 3, while 3 gets the first level of its range.
    const Case cases[] = {
        {"inside", {Make(1, 0, 255, 0, 1)}, white, 0.5f, 0.5f, 128},
        {"falling", {Make(1, 0, 255, 1, 0)}, white, 0.5f, 0.5f, 128},
        {"beyond", {Make(1, 0, 255, 0, 1), Make(1, 0, 255, 1.5f, 2)}, white, 1.2f, 1.0f, 255},
        {"blade at -1", {Make(51, 0, 200, -10, 10)}, Make(51, 0, 0, 0, 0), -1, -1.0f, 90},
        {"other cell", {Make(1, 0, 255, 0, 1, 2)}, white, 0.5f, {}, {}},
        {"other layer", {Make(1, 0, 255, 0, 1)}, secondLayer, 0.5f, {}, {}},
        {"no slot near", {Make(31, 0, 9, 1, 1), Make(31, 10, 19, 3, 3)}, slot, 2, {}, {}},
        {"slot", {Make(31, 0, 9, 1, 1), Make(31, 10, 19, 3, 3)}, slot, 3, 3.0f, 10},
        {"below the axis", {Make(10, 0, 255, 0, 1)}, Make(10, 0, 0, 0, 0), -0.004f, -0.004f, 0},
        {"pitch", {Make(12, 0, 65535, 0, 1)}, Make(12, 0, 0, 0, 0), 0.5f, 0.5f, 32767, Byte::High},
    };
    for (const Case& sample : cases) {
        const Parameter parameter = Channel(sample.commands, sample.type);
        const std::optional<float> nearest = parameter.FindNearestValue(sample.wanted, sample.value);
        EXPECT_EQ(nearest, sample.nearest) << sample.name;
        if (!nearest) continue;
        // The level is looked up for the value that was found, so "beyond" asks for 1.0 and not
        // for 1.2.
        EXPECT_EQ(parameter.ValueToDmx(sample.wanted, *nearest), sample.level) << sample.name;
    }
}

// With a channel for the command, the wanted levels go into the buffer and the callback doesn't
// run. Without one, the callback runs and the control is set directly.
TEST_F(FixtureControllerTest, SettingByHandAsksForLevels) {
    Use({Channel({Make(10, 0, 65535, 0, 1)}, Byte::High, 1), Channel({}, Byte::Low, 0)}, 5);
    DmxUniverseFeedbackBuffer buffer;
    bool applied = false;
    auto set = [&](uint32_t type) {
        fixture->SetCommandValue(Make(type, 0, 0, 0, 0), 0.25f, &buffer, [&] { applied = true; });
    };
    set(10);
    ASSERT_EQ(buffer.universes.size(), 1u);
    // 0.25 * 65535 is 16383.75, cut to 0x3FFF: 0x3F for channel 5 and 0xFF for its partner at 6.
    EXPECT_EQ(buffer.universes[0].levels[5], 0x3F);
    EXPECT_EQ(buffer.universes[0].levels[6], 0xFF);
    EXPECT_EQ(buffer.universes[0].written.count(), 2u);
    EXPECT_FALSE(applied);
    // The buffer only collects. The universe keeps its levels until SetLevels passes on those
    // marked as written.
    EXPECT_EQ(universe->GetLevels()[5], 0);
    for (const auto& [target, levels, written] : buffer.universes) target->SetLevels(levels, written);
    EXPECT_EQ(Get(FixtureControl::Pan), 0x3FFF / 65535.0f);
    set(11);
    EXPECT_TRUE(applied) << "no channel does that";
    EXPECT_EQ(Get(FixtureControl::Tilt), 0.25f);

    // Two of the four bytes fit, at 510 and 511, and the rest is dropped. The result is the
    // position after the last one that fits.
    EXPECT_EQ(buffer.universes[0].Write(510, std::vector<uint8_t>{1, 2, 3, 4}), 512);
    EXPECT_EQ(buffer.universes[0].levels[511], 2);
}

TEST_F(FixtureControllerTest, ModesSayWhatTheyAre) {
    FixtureControllerMode mode;
    mode.name = u"N"_s;
    mode.options = {{u"Version"_s, 2, u"2.1"_s}, {u"A"_s, 1, u"true"_s}, {u"C"_s, 1, u"false"_s}, {u"B"_s, 2, u"w"_s}};
    Command colors = Make(112, 0, 255, 0, 0);
    colors.last = 2;
    colors.code = 82;
    Command white = Make(1, 0, 255, 0, 1);
    mode.parameters = {Channel({white, Make(11, 0, 255, 0, 1)}), Channel({colors})};
    mode.Finish();
    // An option that is true shows its name alone, one that is false is left out, and others show
    // name and value. The version goes behind them without its name.
    EXPECT_EQ(mode.displayNameWithChannels, u"N [A] [B=w] 2.1 (2 chs)");
    // The first cell collects the codes of both its commands, one from each parameter.
    EXPECT_EQ(mode.cellModes[0], (std::vector<uint32_t>{80, 82}));
    EXPECT_TRUE(mode.coarseFirstAxis);

    // Two of three commands make the channel white. With one of two there is no majority, and the
    // category is Other.
    EXPECT_EQ(Channel({Make(1, 0, 0, 0, 0), Make(1, 0, 0, 0, 0), Make(100, 0, 0, 0, 0)}).category,
              UniversePatchable::ChannelKind::White);
    EXPECT_EQ(Channel({Make(1, 0, 0, 0, 0), Make(100, 0, 0, 0, 0)}).category, UniversePatchable::ChannelKind::Other);
}

TEST_F(FixtureControllerTest, CopiesTakeTheSameModeAndPatch) {
    controller->modes.resize(3);
    // The modes differ in name and in channel count, so each can be recognised after it has moved.
    for (int32_t i = 0; i < 3; ++i) {
        controller->modes[i].name = String::FromInteger(i);
        controller->modes[i].parameters.resize(i);
        controller->modes[i].Finish();
    }
    controller->ActiveMode.Set(2, false);
    controller->Patch.Set(universe, 7, false);
    auto copy = controller->Clone(*fixture);
    EXPECT_EQ(copy->ActiveMode, 2);
    // A clone keeps the active mode but starts without a patch, so two controllers don't share
    // channels unasked.
    EXPECT_FALSE(copy->Patch.Universe);
    // After the swap the mode named 2 sits at position 1. Copying the state must find it there by
    // what it is, not take over the index 2.
    std::swap(copy->modes[1], copy->modes[2]);
    copy->CopyStateFrom(*controller, true, true);
    EXPECT_EQ(copy->ActiveMode, 1);
    EXPECT_EQ(copy->Patch.Universe.Get(), universe);
    EXPECT_EQ(copy->Patch.Channel, 7);
    // With both flags off the copy falls back to the first mode.
    copy->CopyStateFrom(*controller, false, false);
    EXPECT_EQ(copy->ActiveMode, 0);
}

// --- storage ---

Parameter ReadStream(uint32_t version, const Record& record) {
    IO::MemoryStreamReader reader(record.bytes.data(), uint32_t(record.bytes.size()));
    ProjectDeserializationContext context;
    context.version = version;
    StreamArchive archive(context, reader, nullptr);
    Parameter parameter;
    archive(parameter);
    // Leftover bytes count as a failure too, so a record has to match the layout of its version
    // exactly.
    EXPECT_FALSE(archive.HasFailed() || reader.GetRemaining()) << version;
    return parameter;
}

// Takes the parameter by value, since the archive works on a modifiable object for writing as well
// as for reading.
std::vector<uint8_t> WriteStream(uint32_t version, Parameter parameter) {
    Types::Collections::ValBuffer<uint8_t> bytes;
    IO::MemoryStreamWriter writer(&bytes);
    ProjectSerializationContext context(version);
    StreamArchive archive(context, writer, nullptr);
    archive(parameter);
    return {bytes.begin(), bytes.end()};
}

TEST_F(FixtureControllerTest, CommandsKeepTheirStoredForms) {
    auto record = [](const Record& command) {
        // The order is name, byte type, partner, command count, level range, value range and then
        // the command's own fields.
        return Record("Pan", uint8_t(1), int16_t(3), uint32_t(1), uint16_t(2), uint16_t(300), 0.5f, 1.0f, command);
    };
    // Type and layer share a word; layer 1, type 10.
    const Record words(uint16_t(1 << 14 | 10), uint16_t(40));
    const Record wide = record(Record(words, uint16_t(7), uint16_t(300), uint8_t(1)));
    const Record narrow = record(Record(words, uint8_t(7), uint8_t(255), uint8_t(1)));
    const Parameter parameter = ReadStream(230000004, wide);
    EXPECT_EQ(parameter.name, u"Pan");
    EXPECT_EQ(parameter.type, Byte::High);
    EXPECT_EQ(parameter.partner, 3);
    EXPECT_EQ(parameter.category, UniversePatchable::ChannelKind::Position);
    ASSERT_EQ(parameter.commands.size(), 1u);
    const Command expected{.type = Type::Pan,
                           .code = 40,
                           .layer = 1,
                           .first = 7,
                           .last = 300,
                           .hold = true,
                           .dmxFrom = 2,
                           .dmxTo = 300,
                           .valueFrom = 0.5f,
                           .valueTo = 1};
    EXPECT_EQ(parameter.commands[0], expected);
    EXPECT_EQ(WriteStream(230000004, parameter), wide.bytes);
    // The earlier version has one byte for each index, so the last index 300 is stored as 255
    // while 7 fits.
    EXPECT_EQ(WriteStream(230000003, parameter), narrow.bytes);
    const Command old =
        ReadStream(230000003, record(Record(uint16_t(10), uint16_t(12), uint8_t(0), uint8_t(0), uint8_t(0))))
            .commands[0];
    // An old pan command with code 12 is read as code 40, and its indexes of 0 become 1, as
    // indexes count from 1.
    EXPECT_EQ(old.code, 40u);
    EXPECT_EQ(old.first, 1);
    EXPECT_EQ(old.last, 1);
}

TEST_F(FixtureControllerTest, TheSizeOfANodeTellsHowItsCommandIsLaidOut) {
    const Record numbers(0.0f, 1.0f);
    // The same command in four layouts, of 18, 19, 20 and 21 bytes, and a node that is too short.
    // With 18 bytes there is one index for first and last. With 19 there are two of a byte each,
    // and with 21 two of 16 bits, which allows 500. The 20-byte form has levels of one byte and
    // keeps hold in the top bit of the type word, so 0x8001 is type 1 with hold, while 0x4001
    // elsewhere is type 1 on layer 1.
    const struct {
        Record data;
        // A dmxTo of 0 marks the node that must fail to read.
        uint16_t dmxTo, first, last;
        uint8_t layer;
        bool hold;
    } cases[] = {
        {Record(uint16_t(0), uint16_t(300), numbers, uint16_t(1), uint16_t(80), uint8_t(4), uint8_t(1)), 300, 4, 4, 0,
         true},
        {Record(uint16_t(0), uint16_t(300), numbers, uint16_t(0x4001), uint16_t(80), uint8_t(4), uint8_t(5),
                uint8_t(0)),
         300, 4, 5, 1, false},
        {Record(uint8_t(0), uint8_t(200), uint16_t(0), numbers, uint16_t(0x8001), uint16_t(80), uint8_t(0), uint16_t(0),
                uint8_t(0)),
         200, 1, 1, 0, true},
        {Record(uint16_t(0), uint16_t(300), numbers, uint16_t(0x4001), uint16_t(80), uint16_t(4), uint16_t(500),
                uint8_t(0)),
         300, 4, 500, 1, false},
        {Record(uint16_t(0)), 0, 0, 0, 0, false},
    };
    for (const auto& sample : cases) {
        Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"Parameter"_s, nullptr);
        IO::BlockTree::CreateWithData(u"Cmd"_s, node.Get(), sample.data.bytes.data(),
                                      uint32_t(sample.data.bytes.size()));
        ProjectDeserializationContext context;
        TreeArchive archive(context, *node, nullptr);
        Parameter parameter;
        parameter.TreeFields(archive);
        EXPECT_EQ(context.HasFailed(), sample.dmxTo == 0) << sample.data.bytes.size();
        if (context.HasFailed()) continue;
        const Command expected{.type = Type::White,
                               .code = 80,
                               .layer = sample.layer,
                               .first = sample.first,
                               .last = sample.last,
                               .hold = sample.hold,
                               .dmxTo = sample.dmxTo,
                               .valueTo = 1};
        EXPECT_EQ(parameter.commands.at(0), expected) << sample.data.bytes.size();
    }
}

} // namespace
} // namespace Model::Base
