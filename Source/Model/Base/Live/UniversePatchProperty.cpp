/*
 * Turns a patch, held as separate universe and channel properties, into levels and user text, and
 * reads it back from text and from three stored forms. Set and the readers write the channel
 * before the universe, so that whoever reacts to the new universe finds the final address.
 * Universes are stored by identifier and looked up in the project; when that finds none, reading
 * leaves the present universe as it is. Channels count from 0 inside and from 1 in texts.
 */
#include "Model/Base/Live/UniversePatchProperty.h"

#include "Core/Translation.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/UniversePatchable.h"
#include "Model/Base/Project/Project.h"

#include <charconv>

namespace Model::Base {

using namespace Core;

namespace {

constexpr int32_t ChannelCount = int32_t(Communication::Base::ChannelCount);

/// The decimal number at the start of a text, after blanks; false when there is none.
bool ReadNumber(std::u16string_view text, int64_t& number) {
    // from_chars reads plain chars, so the text is narrowed first; the first character outside
    // ASCII ends it. What follows the digits is ignored: "12b" gives 12.
    std::string digits;
    for (char16_t unit : text.substr(std::min(text.find_first_not_of(u" \t"), text.size()))) {
        if (unit > 0x7F) break;
        digits += char(unit);
    }
    // from_chars takes a minus sign but no plus.
    if (digits.starts_with('+')) digits.erase(0, 1);
    return std::from_chars(digits.data(), digits.data() + digits.size(), number).ec == std::errc();
}

} // namespace

// Goes from A.5 to B.17 by way of no universe, so neither A.17 nor B.5 ever exists.
void UniversePatchProperty::Set(DmxUniverse* universe, uint16_t channel, bool undoable) {
    // Held until the end, so that all the steps belong to one locked change.
    Document::WriteTransactionLock lock(Universe.GetOwner()->GetDocument());
    auto* device = dynamic_cast<UniversePatchable*>(Universe.GetOwner());
    // A show goes on while lamps are added to the rig.
    const bool isPlayed = Universe && Universe->IsOverridden(Channel);
    if (device && isPlayed && undoable && project_) project_->EndPlaying();
    // Nobody shall hear the levels of a channel that is only on the way.
    if (Universe) Universe.Set(nullptr, undoable);
    // By now the old universe is cleared and the new address isn't set, so the device prepares
    // while unpatched.
    if (device && universe && undoable) device->PrepareForPatch(*universe, channel);
    Channel.Set(channel, undoable);
    Universe.Set(universe, undoable);
}

bool UniversePatchProperty::CopyLevels(std::span<uint8_t> levels) const {
    if (!Universe) return false;
    // With 512 channels, four levels from channel 510 on give a count of 2, and the other two
    // become 0. A channel beyond the end gives a count of 0. Without a universe the levels stay
    // untouched.
    const size_t first = std::min<size_t>(Channel, ChannelCount), count = std::min(levels.size(), ChannelCount - first);
    Universe->CopyLevels(first, levels.first(count));
    std::ranges::fill(levels.subspan(count), uint8_t(0));
    return true;
}

Types::String UniversePatchProperty::GetPatchText() const {
    const DmxUniverse* universe = Universe.Get();
    if (!universe) return Translate(u"Fixture"_s, u"Unpatched"_s);
    if (universe->PatchStyle == DmxUniverse::PatchStyles::Contiguous) {
        // With 512 channels, base 2 and channel 0 give 1024 + 0 - 512 + 1 = 513. ParsePatchAddress
        // does the reverse. The product is widened so that a large base doesn't overflow on the
        // way.
        return String::FromInteger(int32_t(int64_t(universe->PatchBase) * ChannelCount + Channel - ChannelCount + 1));
    }
    return universe->Name.Get() + u"." + String::FromInteger(Channel + 1);
}

// All names are tried before any number, so a universe named "2" wins over one whose base is 2.
// Among equals the first in the project counts.
bool UniversePatchProperty::FindUniverse(const String& text, const Project& project, DmxUniverse*& universe) {
    for (DmxUniverse* candidate : project.DmxUniverses) {
        if (candidate->Name.Get() == text) {
            universe = candidate;
            return true;
        }
    }
    // A name that isn't there is no number 0, which every unnumbered universe has.
    int64_t number;
    if (!ReadNumber(text.View(), number)) return false;
    for (DmxUniverse* candidate : project.DmxUniverses) {
        if (candidate->PatchBase == number) {
            universe = candidate;
            return true;
        }
    }
    return false;
}

bool UniversePatchProperty::ParsePatchAddress(const String& text, const Project& project, DmxUniverse*& universe,
                                              uint16_t& channel) {
    if (text.IsEmpty()) {
        universe = nullptr;
        channel = 0;
        return true;
    }
    constexpr auto Separators = u":.,/-";
    std::vector<std::u16string_view> tokens;
    std::u16string_view rest = text.View();
    // Runs of separators count as one and leading ones are dropped: "2..17" gives "2" and "17".
    for (size_t at; (at = rest.find_first_not_of(Separators)) != rest.npos;) {
        rest.remove_prefix(at);
        tokens.push_back(rest.substr(0, rest.find_first_of(Separators)));
        rest.remove_prefix(tokens.back().size());
    }
    // Names may hold separators themselves.
    if (const size_t last = text.View().find_last_of(Separators); last != rest.npos && last + 1 < text.GetLength()) {
        // "FOH-L.17" falls into three tokens, but if a universe is called "FOH-L", the text is
        // split at its last separator instead.
        const std::u16string_view name = text.View().substr(0, last);
        auto hasName = [&](const DmxUniverse* each) { return each->Name.Get().View() == name; };
        if (project.DmxUniverses.AnyOf(hasName)) tokens = {name, text.View().substr(last + 1)};
    }
    int64_t number;
    if (tokens.size() == 2) {
        // Checked before the universe is looked up, since FindUniverse already writes its output
        // when it succeeds.
        if (!ReadNumber(tokens[1], number) || number < 1 || number > ChannelCount) return false;
        if (!FindUniverse(String::FromView(tokens[0]), project, universe)) return false;
        channel = uint16_t(number - 1);
        return true;
    }
    // Reads the whole text and not the token, so the sign of "-5" counts and it is refused.
    if (!ReadNumber(text.View(), number) || number < 1) return false;
    for (DmxUniverse* candidate : project.DmxUniverses) {
        // With 512 channels, 512 gives base 1 and channel 511, and 513 gives base 2 and channel 0.
        if (candidate->PatchBase == (number - 1) / ChannelCount + 1) {
            universe = candidate;
            channel = uint16_t((number - 1) % ChannelCount);
            return true;
        }
    }
    return false;
}

DmxUniverse* UniversePatchProperty::Find(const Types::Uuid& identifier) const {
    return project_ && identifier.IsValid() ? project_->DmxUniverses.FindItem(identifier) : nullptr;
}

bool UniversePatchProperty::WriteTo(IO::StreamingContext* context, IO::BlockTree* node) const {
    node->PutUuid(context, u"Universe"_s, Universe ? Universe->GetIdentifier() : Types::Uuid());
    node->PutUInt16(context, u"Channel"_s, Channel);
    return true;
}

bool UniversePatchProperty::ReadFrom(IO::StreamingContext* context, const IO::BlockTree* node) {
    uint16_t channel = Channel;
    Types::Uuid identifier;
    node->GetUInt16(context, u"Channel"_s, channel);
    node->GetUuid(context, u"Universe"_s, identifier);
    // Unlike in DeviceFields, the channel is taken even when the universe isn't found.
    Channel.Load(channel);
    if (DmxUniverse* universe = Find(identifier)) Universe.Set(universe, false);
    return true;
}

void UniversePatchProperty::DeviceFields(TreeArchive& archive) {
    Types::Uuid identifier = Universe ? Universe->GetIdentifier() : Types::Uuid();
    uint16_t channel = archive.IsReading() ? 0 : Channel.Get();
    archive(u"DMXPatchUniverse"_s, identifier);
    archive(u"DMXPatchChannel"_s, channel);
    if (!archive.IsReading()) return;
    // Channel and universe are taken together or not at all.
    if (DmxUniverse* universe = Find(identifier)) {
        Channel.Load(channel);
        Universe.Set(universe, false);
    }
}

void UniversePatchProperty::StreamFields(StreamArchive& archive) {
    archive(Channel);
    Types::Uuid identifier = Universe ? Universe->GetIdentifier() : Types::Uuid();
    // Read even if no project can resolve it, as the fields after it in the stream depend on the
    // position.
    archive(identifier);
    if (!archive.IsReading()) return;
    if (DmxUniverse* universe = Find(identifier)) Universe.Set(universe, false);
}

// Must match StreamFields in order and types: a 16-bit channel, then an identifier.
void UniversePatchProperty::EmptyFields(StreamArchive& archive) {
    archive.Constant<uint16_t>(0);
    archive.Constant(Types::Uuid());
}

} // namespace Model::Base
