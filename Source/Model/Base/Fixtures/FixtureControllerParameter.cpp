/*
 * Translates between values and levels for a single channel, and reads and writes its stored form.
 * Each command ties a range of levels to a range of values or to a code, and GetLookup tells from
 * its type how a wanted value is matched. To send a value, FindNearestValue tells what the channel
 * can reach, and ValueToDmx then finds the level for that. FindLevel starts from the state of the
 * mechanics instead. Reading brings older data to its present meaning and then derives the
 * category, which is not stored.
 */
#include "Model/Base/Fixtures/FixtureControllerParameter.h"

#include "Model/Base/Fixtures/Fixture.h"

#include <initializer_list>

namespace Model::Base {

using namespace Core;
using Command = FixtureControllerCommand;
using Type = Command::Type;

// --- values to levels ---

namespace {

// Both ends belong to it. This goes by the order of the enumeration, so a type inserted between
// the two joins the range unasked.
bool IsBetween(Type type, Type first, Type last) {
    return type >= first && type <= last;
}

/// How a command answers for a value, and which of its fields have to be those that are wanted.
enum class Lookup {
    // FindNearestValue and ValueToDmx pass over such commands.
    None,
    Range,       ///< from valueFrom to valueTo, for components within its own
    DeviceRange, ///< the same for the whole device
    Wheel,       ///< the same for just these components and this code
    Switch,      ///< any value, with the same code
    WheelSwitch, ///< any value, for just these components and this code
    Axis,        ///< the value itself
    Motion       ///< the value itself, for just these components
};

// Both directions of the search go through this one table, so a type that is added here is handled
// by FindNearestValue and ValueToDmx alike. A type that is not listed gets None and can't be sent.
Lookup GetLookup(Type type) {
    switch (type) {
    case Type::Shutter:
        return Lookup::Switch;
    case Type::Pan:
    case Type::Tilt:
    case Type::Pitch:
        return Lookup::Axis;
    case Type::StrobeRate:
        return Lookup::DeviceRange;
    case Type::SlotMode:
        return Lookup::WheelSwitch;
    case Type::Slot:
        return Lookup::Wheel;
    case Type::Auxiliary:
        return Lookup::Motion;
    case Type::White:
    case Type::Blinder:
    case Type::Iris:
    case Type::Zoom:
    case Type::Frost:
    case Type::Focus:
    case Type::WheelSpin:
    case Type::Intensity:
    case Type::CellLevel:
    case Type::MasterIntensity:
        return Lookup::Range;
    default:
        break;
    }
    const bool isRange =
        IsBetween(type, Type::Cyan, Type::Filament) || IsBetween(type, Type::BladeInsertion, Type::BladesRotation) ||
        IsBetween(type, Type::ScaleX, Type::ShiftY) || IsBetween(type, Type::Red, Type::Auxiliary5) ||
        IsBetween(type, Type::ColorTemperature, Type::ControlBlue) || IsBetween(type, Type::Hue, Type::Luminance);
    return isRange ? Lookup::Range : Lookup::None;
}

// The test that comes before any lookup. Commands with hold set never answer for a value.
bool IsCandidate(const Command& command, const Command& wanted) {
    return command.type == wanted.type && command.layer == wanted.layer && !command.hold;
}
/// What a device has once is wanted without a number; some definitions give it one.
bool HasComponents(const Command& command, const Command& wanted) {
    // Components 1 to 4 serve a wanted 2 to 2, and a wanted 0 to 0 is served by any.
    return wanted.last == 0 || (command.first <= wanted.first && wanted.last <= command.last);
}
bool HasSameComponents(const Command& command, const Command& wanted) {
    // Stricter than HasComponents: a command for 1 to 2 does not answer for 1 alone.
    return command.first == wanted.first && command.last == wanted.last;
}
bool Contains(const Command& command, float value) {
    // The second half is for channels that run downwards, with valueFrom 1 and valueTo 0: there
    // 0.3 only passes the second test.
    return (command.valueFrom <= value && value <= command.valueTo) ||
           (command.valueTo <= value && value <= command.valueFrom);
}

/// A value that is further from both ends than from this is not within the command's reach.
constexpr float FirstDistance = -1;

void FindNearestInRange(const Command& command, float value, std::optional<float>& best) {
    if (Contains(command, value)) {
        // Nothing is nearer than the value itself, so later commands can't replace it.
        best = value;
        return;
    }
    for (float end : {command.valueFrom, command.valueTo}) {
        // While best is empty, an end has to be nearer than -1 is. For 3 on a range from 0 to 1,
        // the distance 4 is beaten by 0 with 3 and then by 1 with 2, so 1 is found. For -5 the
        // distance is 4, both ends are further away, and best stays empty.
        if (std::abs(end - value) < std::abs(best.value_or(FirstDistance) - value)) best = end;
    }
}

uint16_t ToLevel(float level) {
    // Converting a float outside the range of the integer is undefined, so the limits come first.
    // The fmax and fmin functions prefer the number over a NaN, which therefore ends as 0.
    return uint16_t(std::fmin(std::fmax(level, 0.0f), 65535.0f));
}

// The value has to lie within the command's range, which the callers see to by Contains or by
// clamping. The 0.5 rounds, because the conversion cuts off. On levels 0 to 255, 0.5 of a range
// from 0 to 1 gives 127.5 + 0.5 = 128, and 0.25 of a range from 1 to 0 gives 255 - 63.75 + 0.5,
// cut to 191.
uint16_t InterpolateLevel(const Command& command, float value) {
    const float from = command.valueFrom, to = command.valueTo;
    const float span = float(command.dmxTo) - float(command.dmxFrom);
    if (from < to) return ToLevel((value - from) / (to - from) * span + float(command.dmxFrom) + 0.5f);
    if (from > to) return ToLevel(float(command.dmxTo) - (value - to) / (from - to) * span + 0.5f);
    // With a single value there is no slope, and either formula would divide by 0.
    return command.dmxFrom;
}

} // namespace

// Goes through all commands and carries the best answer along. Empty means that the channel can't
// serve the command at all.
std::optional<float> FixtureControllerParameter::FindNearestValue(const Command& wanted, float value) const {
    std::optional<float> best;
    for (const Command& command : commands) {
        if (!IsCandidate(command, wanted)) continue;
        const bool sameCode = command.code == wanted.code;
        switch (GetLookup(command.type)) {
        case Lookup::None:
            break;
        case Lookup::Range:
            if (HasComponents(command, wanted)) FindNearestInRange(command, value, best);
            break;
        case Lookup::DeviceRange:
            FindNearestInRange(command, value, best);
            break;
        case Lookup::Wheel:
            if (sameCode && HasSameComponents(command, wanted)) FindNearestInRange(command, value, best);
            // Half a slot away is another slot.
            if (best && std::abs(*best - value) > 0.5f) best.reset();
            break;
        case Lookup::Switch:
            if (sameCode) best = value;
            // The code alone makes the choice, so the value passes through as it is.
            break;
        case Lookup::WheelSwitch:
            if (sameCode && HasSameComponents(command, wanted)) best = value;
            break;
        case Lookup::Axis:
            // Not limited here; ValueToDmx does that.
            best = value;
            break;
        case Lookup::Motion:
            if (HasSameComponents(command, wanted)) best = value;
            break;
        }
    }
    return best;
}

// The first command that fits decides. Ranges have to contain the value, so it should come from
// FindNearestValue: on a range from 0 to 1, 1.2 finds nothing here, while 1 finds the end of the
// range.
std::optional<uint16_t> FixtureControllerParameter::ValueToDmx(const Command& wanted, float value) const {
    for (const Command& command : commands) {
        if (!IsCandidate(command, wanted)) continue;
        const bool sameCode = command.code == wanted.code;
        switch (GetLookup(command.type)) {
        case Lookup::None:
            break;
        case Lookup::Range:
            if (HasComponents(command, wanted) && Contains(command, value)) return InterpolateLevel(command, value);
            break;
        case Lookup::DeviceRange:
            if (Contains(command, value)) return InterpolateLevel(command, value);
            break;
        case Lookup::Wheel:
            if (sameCode && HasSameComponents(command, wanted) && Contains(command, value)) {
                return InterpolateLevel(command, value);
            }
            break;
        case Lookup::Switch:
            // A choice holds for its whole range of levels, and the start of the range stands for
            // it.
            if (sameCode && HasComponents(command, wanted)) return command.dmxFrom;
            break;
        case Lookup::WheelSwitch:
            if (sameCode && HasSameComponents(command, wanted)) return command.dmxFrom;
            break;
        case Lookup::Axis:
        case Lookup::Motion: {
            if (command.first != wanted.first) break;
            // Axis and Motion values count as a part from 0 to 1 of all that the channel can send,
            // whatever levels the command names.
            const float part = std::fmin(std::fmax(value, 0.0f), 1.0f);
            // Cut off rather than rounded: 0.5 gives 127 here and 32767 with 16 bits.
            if (type == Types::Single) return uint16_t(part * 255);
            if (type == Types::High) return uint16_t(part * 65535);
            // A channel that is neither has no level of its own for an axis.
            break;
        }
        }
    }
    // WriteCommandValue goes on with the next channel then.
    return std::nullopt;
}

// --- the other way round ---

namespace {

/// How much the command would change at this level, from 0 for nothing to 1.
float GetDeviation(const Command& command, const RealTime::Mechanical& mechanical, uint16_t level) {
    // FindLevel accepts only sums below 1, so a level that runs into such a command is ruled out.
    if (command.hold) return 1;
    const std::optional<float> setting = mechanical.GetSetting(command);
    // The mechanics have nothing to compare with, so the command doesn't speak against the level.
    if (!setting) return 0;
    // Gives 1 for another choice and 0 for the same; there is nothing between.
    if (command.IsChoice()) return *setting != float(command.code);
    const float range = command.valueTo - command.valueFrom, levels = float(command.dmxTo) - float(command.dmxFrom);
    // A command of one level stands for valueFrom, which also avoids a division by 0.
    const float value =
        command.valueFrom + (levels != 0 ? range * (float(level) - float(command.dmxFrom)) / levels : 0);
    // Measured against the range, so that commands of different units can be added up. With values
    // 0 to 100 on levels 0 to 255, level 51 means 20; a setting of 30 gives 10 / 100 = 0.1.
    return std::fmin(std::abs(value - *setting) / (range != 0 ? std::abs(range) : 1), 1.0f);
}

} // namespace

// Each command proposes one level, and the level at which all commands that cover it together
// change least is taken. For a setting of 0.5 on values 0 to 1 and levels 0 to 255, 128 is
// proposed, with a deviation of about 0.002.
uint16_t FixtureControllerParameter::FindLevel(const RealTime::Mechanical& mechanical) const {
    uint16_t best = 0;
    // A level has to stay below this to be better than 0, which is the answer when no proposal
    // does.
    float least = 1;
    for (const Command& candidate : commands) {
        if (candidate.hold || candidate.type == Command::Type::Hold) continue;
        const auto [low, high] = std::minmax(candidate.valueFrom, candidate.valueTo);
        const std::optional<float> setting = candidate.IsChoice() ? std::nullopt : mechanical.GetSetting(candidate);
        // InterpolateLevel needs a value within the range, hence the clamp; a setting out of reach
        // proposes the nearest end. Choices, and commands without a setting, propose the start of
        // their levels.
        const uint16_t level =
            setting ? InterpolateLevel(candidate, std::clamp(*setting, low, high)) : candidate.dmxFrom;
        float deviation = 0;
        for (const Command& command : commands) {
            // Ranges can overlap, so the other commands at this level count as well, not just the
            // one that proposed it.
            if (level >= command.dmxFrom && level <= command.dmxTo)
                deviation += GetDeviation(command, mechanical, level);
        }
        // On a tie the earlier command wins.
        if (deviation >= least) continue;
        least = deviation;
        best = level;
    }
    return best;
}

// --- categories ---

void FixtureControllerParameter::FindCategory() {
    // Types may stand in two categories, and then the order matters: PanSpeed alone is Position,
    // as that comes before Speed. PanSpeed with AxisFade is only half Position, but wholly Speed.
    struct Category {
        ChannelKind kind;
        std::initializer_list<Type> types;
    };
    // The first to which more than half of the commands belong.
    static const Category Categories[] = {
        {ChannelKind::Level, {Type::CellLevel, Type::Intensity, Type::Blinder}},
        {ChannelKind::Strobe,
         {Type::Shutter, Type::StrobeRate, Type::StrobeHeldOpen, Type::StrobeHeldClosed, Type::FlashLength,
          Type::StrobeDuty}},
        {ChannelKind::White, {Type::White}},
        {ChannelKind::Red, {Type::Red}},
        {ChannelKind::Green, {Type::Green}},
        {ChannelKind::Blue, {Type::Blue}},
        {ChannelKind::ColorMix, {Type::Cyan, Type::Magenta, Type::Yellow}},
        {ChannelKind::ColorTemperature, {Type::WhitePoint, Type::Warm, Type::Cold}},
        {ChannelKind::Wheel,
         {Type::SlotMode, Type::Slot, Type::SlotSpeed, Type::SlotDirection, Type::WheelSpin, Type::WheelSlotAngle,
          Type::WheelRotationMode, Type::WheelRotation, Type::WheelRotationSpeed, Type::WheelRotationDirection}},
        {ChannelKind::Iris, {Type::Iris}},
        {ChannelKind::Zoom, {Type::Zoom}},
        {ChannelKind::Focus, {Type::Focus}},
        {ChannelKind::Frost, {Type::Frost}},
        {ChannelKind::Position,
         {Type::PanMode, Type::Pan, Type::PanSpeed, Type::PanDirection, Type::TiltMode, Type::Tilt, Type::TiltSpeed,
          Type::TiltDirection, Type::Pitch}},
        {ChannelKind::Speed, {Type::StrobeRate, Type::PanSpeed, Type::TiltSpeed, Type::PanTiltSpeed, Type::AxisFade}},
    };
    // Stays when nothing matches, and also for a channel without commands.
    category = ChannelKind::Other;
    for (const Category& candidate : Categories) {
        const auto matching = std::ranges::count_if(commands, [&](const Command& command) {
            return std::ranges::find(candidate.types, command.type) != candidate.types.end();
        });
        // Exactly half is not enough: 2 of 4 are passed over, 3 of 5 are taken.
        if (size_t(matching) * 2 <= commands.size()) continue;
        category = candidate.kind;
        return;
    }
}

// --- storage ---

namespace {

constexpr uint32_t PlainCodes = 2019000012; // before, codes had all 16 bits
// From here on component numbers take 16 bits, before that 8.
constexpr uint32_t WideIndexes = 230000004;

/// What old data says in other words.
void Modernise(Command& command, bool alsoStrobe) {
    // Runs on everything that is read, whatever its age. Without it, ValueToDmx would compare a
    // first of 0 with the 1 of a wanted axis and find nothing.
    constexpr uint32_t OldPositioned = 12;
    const Type type = command.type;
    const bool turns = IsBetween(type, Type::Pan, Type::Pitch);
    if (turns && command.code == OldPositioned) command.code = RealTime::Motion::Positioned;
    static constexpr Type Indexed[] = {Type::White,     Type::Shutter,          Type::FlashLength,
                                       Type::Intensity, Type::ColorTemperature, Type::MasterIntensity,
                                       Type::Hue,       Type::Saturation};
    // Strobe types are included for streams only, since ReadTree passes false.
    const bool isIndexed = turns || IsBetween(type, Type::Red, Type::Auxiliary5) ||
                           std::ranges::find(Indexed, type) != std::end(Indexed) ||
                           (alsoStrobe && IsBetween(type, Type::StrobeRate, Type::StrobeDuty));
    // Both have to be 0. Types that are not indexed keep their 0, for the device as a whole.
    if (isIndexed && command.first == 0 && command.last == 0) command.first = command.last = 1;
}

// The upper 2 bits are the layer and the lower 14 the type: 0x4005 is type 5 in layer 1. PackType
// is the reverse, and there is room for layers 0 to 3.
void UnpackType(Command& command, uint16_t word) {
    command.type = Command::Type(word & 0x3FFF);
    command.layer = uint8_t(word >> 14);
}
uint16_t PackType(const Command& command) {
    return uint16_t(command.layer << 14 | (uint32_t(command.type) & 0x3FFF));
}

} // namespace

// Serves both directions, and the order of the calls is the format. While reading, the packed
// words made here are just overwritten by those from the archive.
void StreamFields(StreamArchive& archive, Command& command) {
    archive(command.dmxFrom);
    archive(command.dmxTo);
    archive(command.valueFrom);
    archive(command.valueTo);
    uint16_t type = PackType(command);
    archive(type);
    // Newer archives keep the variant in the upper 2 bits, which leaves 14 for the code.
    uint16_t code =
        !archive.Since(PlainCodes) ? uint16_t(command.code) : uint16_t(command.variant << 14 | (command.code & 0x3FFF));
    archive(code);
    if (archive.Since(WideIndexes)) {
        archive(command.first);
        archive(command.last);
    } else {
        for (uint16_t* index : {&command.first, &command.last}) {
            // Limited instead of cut, so that 300 is stored as 255 and not as 44.
            uint8_t narrow = uint8_t(std::min<uint16_t>(*index, 255));
            archive(narrow);
            if (archive.IsReading()) *index = narrow;
        }
    }
    archive(command.hold);
    // What follows would change the command, which writing must leave as it is.
    if (!archive.IsReading()) return;
    UnpackType(command, type);
    command.code = code & 0x3FFF;
    command.variant = 0;
    Modernise(command, true);
}

bool ReadTree(const IO::BlockTree& node, Command& command) {
    const std::span<const std::byte> data = node.GetData();
    // Copied byte by byte because the block need not be aligned for the type.
    auto read = [&]<class T>(size_t offset, T& value) { std::memcpy(&value, data.data() + offset, sizeof value); };
    auto readByte = [&](size_t offset) { return uint8_t(data[offset]); };
    // The size alone tells the four layouts apart, so it has to be checked before anything is
    // read. False makes TreeFields mark the record as failed.
    if (data.size() < 18 || data.size() > 21) return false;
    uint16_t type, code;
    read(4, command.valueFrom);
    read(8, command.valueTo);
    read(12, type);
    read(14, code);
    command.code = code;
    if (data.size() == 20) {
        // This layout has one byte for each end of the levels; the others have two.
        command.dmxFrom = readByte(0);
        command.dmxTo = readByte(1);
    } else {
        read(0, command.dmxFrom);
        read(2, command.dmxTo);
    }
    switch (data.size()) {
    case 18:
        command.type = Command::Type(type);
        // One number stands for both ends, and this layout names no layer.
        command.first = command.last = readByte(16);
        command.hold = readByte(17);
        break;
    case 19:
        UnpackType(command, type);
        command.first = readByte(16);
        command.last = readByte(17);
        command.hold = readByte(18);
        break;
    case 20:
        // The top bit of the word is the hold flag here: 0x8005 is type 5 with hold.
        command.type = Command::Type(type & 0x7FFF);
        command.first = command.last = readByte(16);
        command.hold = type >> 15;
        break;
    case 21:
        UnpackType(command, type);
        read(16, command.first);
        read(18, command.last);
        command.hold = readByte(20);
        break;
    }
    Modernise(command, false);
    return true;
}

void WriteTree(IO::BlockTree& node, const Command& command) {
    // The layout of 19 bytes, which ReadTree recognises by that size. Adding a field would make it
    // another layout.
    uint8_t data[19];
    // The type of the argument decides how many bytes are written, so the casts below are part of
    // the format.
    auto write = [&]<class T>(size_t offset, T value) { std::memcpy(data + offset, &value, sizeof value); };
    write(0, command.dmxFrom);
    write(2, command.dmxTo);
    write(4, command.valueFrom);
    write(8, command.valueTo);
    write(12, PackType(command));
    write(14, uint16_t(command.code));
    write(16, uint8_t(command.first));
    write(17, uint8_t(command.last));
    write(18, uint8_t(command.hold));
    node.SetData(data, sizeof data);
}

void FixtureControllerParameter::StreamFields(StreamArchive& archive) {
    archive(name);
    uint8_t storedType = uint8_t(type);
    archive(storedType);
    if (archive.IsReading()) type = Types(storedType);
    archive(partner);
    // The qualifier is needed because the member of the same name hides the free function.
    archive.Records(commands, [&](Command& command) { Base::StreamFields(archive, command); });
    // Needs the commands, so it comes after them.
    if (archive.IsReading()) FindCategory();
}

void FixtureControllerParameter::TreeFields(TreeArchive& archive) {
    archive(u"Name"_s, name);
    archive(u"Type"_s, type);
    archive.Bytes(u"OSBPI"_s, &partner, sizeof partner);
    // A command is one block of bytes here, not a set of named fields.
    archive.Records(u"Cmd"_s, commands, [](TreeArchive& record, Command& command) {
        if (!record.IsReading()) {
            WriteTree(record.GetWritableNode(), command);
        } else if (!ReadTree(record.GetNode(), command)) {
            // A block of unknown size fails openly instead of leaving a half-filled command.
            record.SetFailed();
        }
    });
    if (archive.IsReading()) FindCategory();
}

} // namespace Model::Base
