/*
 * Turns the levels of a patched DMX range into a small texture, one block of two by two pixels for
 * each matrix cell. The patch mode selects a personality, whose letters determine the channel
 * count, the channel names and how a cell's colour is mixed. RefreshTexture copies the levels from
 * the patch and has GenerateTexture draw them when something differs. Changes of layout also give
 * the generator a new identifier, and undo steps swap the old state back in.
 */
#include "Model/Base/Live/TextureGenerator.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using namespace Core;
using Types::Color;
using Types::Uuid;

// --- personalities ---

namespace {

// The order of the letters is the order of the channels in a cell, and their number is the cell's
// size: "WRGB" takes four, white first.
struct Personality {
    Uuid identifier;
    /// The channels of a cell by the first letters of their names.
    std::string_view channels;
};

/// By PatchModes.
constexpr Personality Personalities[] = {{Uuid::Literal("5643BA0B-B9B8-441F-9A64-484E5B161372"), "D"},
                                         {Uuid::Literal("3602B375-EE6B-4F8A-94E5-9A6B8BD498D4"), "RGB"},
                                         {Uuid::Literal("F20EE4AF-174C-4106-8D93-7F5D64CAC7E9"), "WRGB"},
                                         {Uuid::Literal("9B2E0C3F-EA65-4A26-8B78-978D2123DF91"), "RGBW"},
                                         {Uuid::Literal("0F8B2849-9AE7-43E8-957C-E17C66D2A5AF"), "IRGB"},
                                         {Uuid::Literal("B688D275-8BE2-4737-8909-0F2F2C0344EE"), "IRGBW"}};

// The mode is used as an index without a check, so the table must keep the order of PatchModes and
// have an entry for each mode.
const Personality& GetPersonality(const TextureGenerator& generator) {
    return Personalities[size_t(generator.PatchMode.Get())];
}

using ChannelKind = UniversePatchable::ChannelKind;

struct ChannelName {
    char letter;
    const char16_t* name;
    ChannelKind kind;
};
// Each letter used in Personalities needs a row here, since GetChannelNames uses the search result
// without checking it.
constexpr ChannelName ChannelNames[] = {{'D', u"Dimmer", ChannelKind::Level}, {'I', u"Intensity", ChannelKind::Level},
                                        {'W', u"White", ChannelKind::White},  {'R', u"Red", ChannelKind::Red},
                                        {'G', u"Green", ChannelKind::Green},  {'B', u"Blue", ChannelKind::Blue}};

} // namespace

Types::String TextureGenerator::GetManufacturer() const {
    return u"Lumivex"_s;
}

Types::String TextureGenerator::GetModel() const {
    return u"Texture Generator"_s;
}

Uuid TextureGenerator::GetPersonalityIdentifier() const {
    return GetPersonality(*this).identifier;
}

uint32_t TextureGenerator::GetChannelCount() const {
    // Multiplied in 64 bits before the cap, as a product that wrapped in 32 bits could come out
    // small. A matrix of 4 by 3 cells with RGBW needs 48 channels.
    uint64_t count = uint64_t(MatrixColumns) * MatrixRows * GetPersonality(*this).channels.size();
    return uint32_t(std::min<uint64_t>(count, levels_.size()));
}

std::vector<UniversePatchable::ChannelDetail> TextureGenerator::GetChannelNames() const {
    std::string_view channels = GetPersonality(*this).channels;
    std::vector<ChannelDetail> details(GetChannelCount());
    for (size_t i = 0; i < details.size(); ++i) {
        // With "RGB", index 4 gives letter 1, green, in cell 4 / 3 + 1 = 2, so the channel is
        // called "Green 2".
        const ChannelName& channel =
            *std::ranges::find(ChannelNames, channels[i % channels.size()], &ChannelName::letter);
        details[i].name =
            String::FromLiteral(channel.name) + u" " + String::FromInteger(int32_t(i / channels.size()) + 1);
        details[i].kind = channel.kind;
    }
    return details;
}

// --- texture ---

namespace {

/// The light of a cell as the texture stores it.
Color MixColor(std::string_view channels, const uint8_t* levels) {
    // Levels are linear light, but the texture holds sRGB. The table is built once, so that
    // drawing needs only a lookup for each component; adding 0.5 rounds to the nearest value.
    static const auto Encoded = [] {
        std::array<uint8_t, 256> table;
        for (size_t i = 0; i < table.size(); ++i) {
            table[i] = uint8_t(Types::ColourScience::SrgbEncode({float(i) / 255, 0, 0}).x * 255 + 0.5f);
        }
        return table;
    }();
    // Only valid for letters that the personality has; the others must be ruled out with has()
    // first.
    auto level = [&](char letter) { return uint32_t(levels[channels.find(letter)]); };
    auto has = [&](char letter) { return channels.find(letter) != channels.npos; };
    auto mix = [&](char letter) {
        // A dimmer stands in for all three colours, which makes the cell grey.
        uint32_t value = level(has('D') ? 'D' : letter);
        // White and colour count half each, so the sum stays within the table: both at 255 give
        // 127 + 127 = 254.
        if (has('W')) value = (level('W') >> 1) + (value >> 1);
        // Dividing by 256 rather than 255 loses a little: 200 at full intensity gives 51000 >> 8 =
        // 199. An intensity of 0 makes the cell dark.
        if (has('I')) value = (value * level('I')) >> 8;
        return Encoded[value];
    };
    return Color(mix('R'), mix('G'), mix('B'));
}

} // namespace

// With isRepatched it draws even if the levels are equal, as the same levels can mean other
// colours after a change of mode. Without a patch it only draws a new image, so an existing
// picture stays.
void TextureGenerator::RefreshTexture(bool isRepatched) {
    const uint32_t width = 2 * MatrixColumns, height = 2 * MatrixRows;
    bool isNew = !texture_ || texture_->GetWidth() != width || texture_->GetHeight() != height;
    // Only a change of size makes another image; otherwise the same one is drawn over.
    if (isNew) texture_ = Imaging::Image::CreateWithNewId(width, height, false);
    auto levels = levels_;
    bool isPatched = Patch.CopyLevels(std::span(levels).first(GetChannelCount()));
    bool hasChanged = isNew || (isPatched && (isRepatched || levels != levels_));
    levels_ = levels;
    if (texture_ && hasChanged) GenerateTexture();
}

void TextureGenerator::GenerateTexture() {
    std::string_view channels = GetPersonality(*this).channels;
    size_t first = 0;
    for (uint32_t y = 0; y < texture_->GetHeight(); y += 2) {
        // A cell is lit only if all its channels exist. Were there 10 levels, RGB cells would
        // start at 0, 3 and 6, and the one at 9 would be dark.
        for (uint32_t x = 0; x < texture_->GetWidth(); x += 2, first += channels.size()) {
            // Cells beyond the end of the universe stay dark.
            bool isLit = first + channels.size() <= levels_.size();
            Color color = isLit ? MixColor(channels, &levels_[first]) : Color::Black();
            for (uint32_t row : {y, y + 1}) std::fill_n(texture_->GetRow(row) + x, 2, color);
        }
    }
    // The pixels were changed in place, so the revision is what tells this picture from the one
    // before.
    texture_->AdvanceRevision();
}

// --- changes ---

void TextureGenerator::Attach(DocumentNode* parent, bool restoring, bool silent) {
    Stored::Attach(parent, restoring, silent);
    if (silent) return;
    // The universe is brought up to date first, since the refresh reads its levels through the
    // patch.
    UpdatePatchedUniverse(Patch.Universe.Get(), false, restoring);
    RefreshTexture(true);
}

void TextureGenerator::Detach(bool restoring) {
    // Leaves the universe while still attached, in the reverse order of Attach.
    UpdatePatchedUniverse(nullptr, false, restoring);
    Stored::Detach(restoring);
}

void TextureGenerator::Renew(bool undoable) {
    // The step swaps the two identifiers, so the same function serves undo and redo: from A to B,
    // undo sets A and keeps B, and redo sets B again. It must be recorded before the new
    // identifier is set, because it captures the old one.
    ExchangeStep::Record(*this, undoable, [this, other = GetIdentifier()]() mutable {
        const Uuid current = GetIdentifier();
        SetIdentifier(other);
        other = current;
    });
    SetIdentifier(Uuid::Create());
}

void TextureGenerator::NotifyPropertyChanged(uint32_t property, Change change) {
    bool isLayout = property == MatrixColumns.GetIdentifier() || property == MatrixRows.GetIdentifier() ||
                    property == PatchMode.GetIdentifier();
    if (IsAttached() && (isLayout || property == Patch.Channel.GetIdentifier())) {
        // Materials that show it become new ones, and with undo the old ones again.
        if (isLayout && !change.restoring) Renew(change.undoable);
        // The old levels belong to another arrangement of cells, so without a patch the new
        // picture starts dark.
        if (isLayout) levels_ = {};
        UpdatePatchedUniverse(Patch.Universe.Get(), change.undoable, change.restoring);
        RefreshTexture(true);
    }
    // The base class passes the change on last, when identifier, patch and texture already fit the
    // new value.
    Stored::NotifyPropertyChanged(property, change);
}

/// Its picture would be dark without a console. A dark one takes what is there.
void TextureGenerator::PrepareForPatch(DmxUniverse& universe, uint16_t channel) {
    if (!IsAttached()) return;
    // Captures the levels as they are before patching. Each run swaps them with the current ones
    // and draws directly, since a refresh could read the universe's levels over them.
    ExchangeStep::Record(*this, true, [this, levels = levels_]() mutable {
        std::swap(levels, levels_);
        GenerateTexture();
    });
    const auto levels = std::span(levels_).first(GetChannelCount());
    const bool isLit = std::ranges::any_of(levels, [](uint8_t level) { return level != 0; });
    if (isLit) universe.PrepareLevels(channel, levels);
}

void TextureGenerator::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    Stored::ReferencedNodeChanged(referenced, property, change);
    // The change may concern channels of other fixtures, so the texture is only drawn again if its
    // own levels differ.
    if (DmxUniverse::IsLevelChange(property) && IsAttached()) RefreshTexture(false);
}

void TextureGenerator::RemoveUnused(Project& project) {
    // Runs backwards, so a removal doesn't shift the entries still to be looked at. An empty list
    // ends at once, as the test comes before the decrement.
    for (uint32_t i = project.TextureGenerators.GetCount(); i-- > 0;) {
        TextureGenerator* generator = project.TextureGenerators[i];
        bool isUsed = false;
        generator->ForEachReferrer([&](const DocumentNode*, uint32_t) { isUsed = true; });
        if (!isUsed) project.TextureGenerators.Remove(generator);
    }
}

// --- copies and storage ---

std::unique_ptr<TextureGenerator> TextureGenerator::Clone(Project* target, bool keepIdentifier) const {
    auto copy = std::make_unique<TextureGenerator>(target);
    // The patch isn't among the copied values, so the copy has no address until it is given one.
    CopyValues(*copy, *this, &TextureGenerator::MatrixColumns, &TextureGenerator::MatrixRows,
               &TextureGenerator::PatchMode);
    if (keepIdentifier) copy->SetIdentifier(GetIdentifier());
    return copy;
}

void TextureGenerator::StreamFields(StreamArchive& archive) {
    // Reading and writing share this order, so changing it would make stored projects unreadable.
    archive.Item(*this);
    for (auto* side : {&MatrixColumns, &MatrixRows}) {
        archive(*side);
        // A stored 0 becomes 1, so the texture has at least one cell, and larger sides are cut to
        // the maximum.
        if (archive.IsReading()) side->Load(std::clamp(side->Get(), 1u, MaximumSide));
    }
    archive(Patch);
    // Old versions have no dimmers.
    PatchModes mode = PatchMode;
    // Raises only modes below RGB, which is the dimmer. It changes the local copy, so saving for
    // an old version leaves the generator's own mode alone.
    if (!archive.IsReading() && !archive.Since(240000010)) mode = std::max(mode, PatchModes::RGB);
    archive.Enum(mode, PatchModes::IRGBW, PatchModes::RGB);
    if (archive.IsReading()) PatchMode.Load(mode);
}

} // namespace Model::Base
