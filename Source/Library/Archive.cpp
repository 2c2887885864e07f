/*
 * Reads a library file whose entries are separate compressed streams, found through an index.
 * ReadIndex runs once, inside Open, and fills the place of each entry, the item table and the
 * sorted fixture list; from then on these lookups stay as they are, and the items' objects are set
 * under the lock in Load. A request goes from an item to its path, from there to Inflate, and the
 * bytes go to a reader that makes the object, which the table keeps. Each read opens the file
 * anew, so threads share no stream position.
 */
#include "Library/Archive.h"

#include "Core/IO/File.h"
#include "Core/IO/StreamReader.h"
#include "Core/Imaging/Image.h"
#include "Core/Log.h"
#include "Core/Process.h"
#include "Library/ArchiveFormat.h"
#include "Model/Base/Project/ObjectFactory.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Platform/Environment.h"

#include <algorithm>

namespace Library {

using namespace Core;
using Core::Types::Ref;
using Core::Types::String;
using Model::Base::ProjectDeserializationContext;

namespace {

/// Far more than any item takes with all its pictures.
constexpr uint64_t MaximumItemMemory = 1 << 30;

// Index and lookups both pass through here, so "Images\a" and "Images/a" meet in one key. Upper
// and lower case stay different.
std::u16string ToKey(const String& path) {
    std::u16string key(path.View());
    std::ranges::replace(key, u'\\', u'/');
    return key;
}

} // namespace

// --- the file ---

std::unique_ptr<Archive> Archive::Open(const String& path) {
    std::unique_ptr<Archive> archive(new Archive(path));
    if (archive->ReadIndex()) return archive;
    Log(LogLevel::Error, u"Library::Archive::Open"_s, u"{0} is no library or is damaged"_s.Arg(path));
    return nullptr;
}

std::unique_ptr<Archive> Archive::OpenDefault() {
    const String dataFolder = IO::File::CombinePath(String::FromNative(Platform::GetDataFolder()), u"lumivex"_s);
    const String folders[] = {dataFolder, IO::File::GetDirectory(Process::GetModuleFileName())};
    for (const String& folder : folders) {
        const String path = IO::File::CombinePath(folder, u"Library.q7z"_s);
        if (!IO::File::Exists(path)) continue;
        // A damaged library in the data folder is logged and passed over, and the one beside the
        // program gets its turn.
        if (auto archive = Open(path)) return archive;
    }
    return nullptr;
}

std::optional<Archive::Bytes> Archive::Inflate(Place place, IO::StreamingContext& context) const {
    // The inflated length comes from the index, so it is charged against the limit before the
    // block is read.
    if (!context.TakeMemory(place.length)) return std::nullopt;
    IO::File file(path_);
    IO::FileStreamReader stream(&file);
    stream.Seek(place.offset, true);
    IO::InflateStreamReader inflated(&stream);
    Bytes bytes;
    if (stream.HasError() || !inflated.ReadBlock(bytes, place.length)) return std::nullopt;
    return bytes;
}

// Fills entries_ and table_ from the index. A false result may leave them half filled, which is
// why Open throws the archive away.
bool Archive::ReadIndex() {
    IO::File file(path_);
    IO::FileStreamReader stream(&file);
    ArchiveFormat::Header header;
    stream.ReadBytes(&header, sizeof header);
    const uint64_t size = IO::File::GetSize(path_);
    if (stream.HasError() || header.mark != ArchiveFormat::Mark || header.indexOffset >= size ||
        header.indexLength > ArchiveFormat::MaximumIndexSize) {
        return false;
    }
    // No limit is set on this context: the check of indexLength above has already bounded it to 64
    // MiB.
    IO::StreamingContext context;
    const std::optional<Bytes> index = Inflate({header.indexOffset, header.indexLength}, context);
    if (!index) return false;

    IO::MemoryStreamReader reader(index->GetData(), index->GetCount());
    // Ends at the first read error too, and the return value below then rejects the index.
    for (uint32_t count = reader.ReadUInt32(); count && !reader.HasError(); --count) {
        const String path = reader.ReadString();
        const uint32_t offset = reader.ReadUInt32(), length = reader.ReadUInt32();
        // Only the offset can be held against the file size: the length counts inflated bytes and
        // may be larger than the file.
        if (offset >= size) return false;
        // Of two entries with one path the first stays.
        entries_.try_emplace(ToKey(path), Place{offset, length});
    }
    for (uint32_t count = reader.ReadUInt32(); count && !reader.HasError(); --count) {
        auto entry = std::make_unique<TableEntry>();
        entry->kind = reader.ReadValue<TableEntry::Kinds>();
        entry->path = reader.ReadString();
        entry->identifier = reader.ReadUuid();
        entry->revision = reader.ReadUInt32();
        entry->make = reader.ReadString();
        entry->name = reader.ReadString();
        entry->symbolNumber = reader.ReadUInt32();
        table_.push_back(std::move(entry));
    }
    ListFixtures();
    return !reader.HasError();
}

// Keeps plain pointers into table_, whose items sit on the heap and stay put. Revisions 3, 5 and 4
// of one identifier leave 5; of equal revisions the first in the table stays.
void Archive::ListFixtures() {
    std::unordered_map<Uuid, TableEntry*> latest;
    for (const auto& entry : table_) {
        if (entry->kind != TableEntry::Kinds::Fixture) continue;
        TableEntry*& known = latest[entry->identifier];
        if (!known || entry->revision > known->revision) known = entry.get();
    }
    for (const auto& [identifier, entry] : latest) fixtures_.push_back(entry);
    // The map gives no order, so the list is sorted by make and, within one make, by name.
    std::ranges::sort(fixtures_, [](const TableEntry* a, const TableEntry* b) {
        const int order = a->make.CompareNatural(b->make);
        return order ? order < 0 : a->name.CompareNatural(b->name) < 0;
    });
}

// --- entries ---

std::optional<Archive::Bytes> Archive::ReadEntry(const String& path) const {
    IO::StreamingContext context;
    context.LimitMemory(MaximumItemMemory);
    return ReadEntry(path, context);
}

std::optional<Archive::Bytes> Archive::ReadEntry(const String& path, IO::StreamingContext& context) const {
    // Two dots anywhere, even in "a..b", rule out the disk, and the path is then looked up as an
    // entry.
    const bool climbs = path.View().find(u"..") != std::u16string_view::npos;
    if (!looseFilePrefix.IsNull() && path.StartsWith(looseFilePrefix) && !climbs && IO::File::Exists(path)) {
        IO::File file(path);
        IO::FileStreamReader stream(&file);
        Bytes bytes;
        // If this fails, the archive's own entry of that path is tried.
        if (stream.ReadBlock(bytes, uint32_t(IO::File::GetSize(path)))) return bytes;
    }
    auto at = entries_.find(ToKey(path));
    return at == entries_.end() ? std::nullopt : Inflate(at->second, context);
}

Ref<Imaging::Image> Archive::LoadImage(const Uuid& identifier) const {
    IO::StreamingContext context;
    context.LimitMemory(MaximumItemMemory);
    return LoadImage(identifier, context);
}

Ref<Imaging::Image> Archive::LoadImage(const Uuid& identifier, IO::StreamingContext& context) const {
    const std::optional<Bytes> bytes = ReadEntry(ArchiveFormat::GetImagePath(identifier), context);
    if (!bytes) return nullptr;
    IO::MemoryStreamReader reader(bytes->GetData(), bytes->GetCount());
    // A damaged picture is left out, and the item goes on without it.
    IO::StreamingContext own;
    Ref<Imaging::Image> image = Imaging::Image::ReadStream(own, reader);
    // The finished picture is charged to the caller's context, so the pictures of one item add up
    // against one limit.
    return image && image->CountMemory(context) ? image : nullptr;
}

// --- items ---

TableEntry* Archive::FindFixture(const Uuid& identifier) const {
    TableEntry* found = nullptr;
    for (const auto& entry : table_) {
        if (entry->kind != TableEntry::Kinds::Fixture || !(entry->identifier == identifier)) continue;
        if (!found || entry->revision > found->revision) found = entry.get();
    }
    return found;
}

TableEntry* Archive::FindFixture(const String& make, const String& name) const {
    // Takes the first match in table order, whatever its revision, unlike the lookup by
    // identifier.
    auto at = std::ranges::find_if(table_, [&](const auto& entry) {
        return entry->kind == TableEntry::Kinds::Fixture && entry->make == make && entry->name == name;
    });
    return at == table_.end() ? nullptr : at->get();
}

template<class Read>
Model::Base::DocumentNode* Archive::Load(TableEntry& entry, Read&& read) const {
    // Held through the read, so two threads that ask for one item get one object.
    CriticalSectionGuard guard(lock_);
    if (entry.object) return entry.object.get();
    ProjectDeserializationContext context;
    context.LimitMemory(MaximumItemMemory);
    const std::optional<Bytes> bytes = ReadEntry(entry.path, context);
    if (!bytes) return nullptr;
    IO::MemoryStreamReader reader(bytes->GetData(), bytes->GetCount());
    // An item opens with its length, which counts the length field itself: 100 bytes in all begin
    // with the number 100. The version comes next.
    if (reader.ReadUInt32() != bytes->GetCount()) return nullptr;
    context.version = reader.ReadUInt32();
    // The lookup refers to the local context, so it is good only while read runs; pictures draw on
    // the same memory limit as their item.
    context.imageLookup = [&](const Uuid& identifier) { return LoadImage(identifier, context); };
    entry.object = read(context, reader);
    return entry.object.get();
}

const Model::Base::Fixture* Archive::LoadFixture(TableEntry& entry) const {
    if (entry.kind != TableEntry::Kinds::Fixture) return nullptr;
    auto read = [](ProjectDeserializationContext& context,
                   IO::StreamReader& reader) -> std::unique_ptr<Model::Base::DocumentNode> {
        std::unique_ptr<Model::Base::Object> object = Model::Base::ObjectFactory::ReadStream(context, reader, nullptr);
        // The result of Load is cast to Fixture without a check, so any other object must be
        // turned away here.
        if (object && object->GetObjectType() != Model::Base::ObjectType::Fixture) return nullptr;
        return object;
    };
    return static_cast<Model::Base::Fixture*>(Load(entry, read));
}

const Model::Base::PlotSymbol* Archive::GetPlotSymbol(uint32_t number) const {
    auto at = std::ranges::find_if(table_, [&](const auto& entry) {
        return entry->kind == TableEntry::Kinds::PlotSymbol && entry->symbolNumber == number;
    });
    return at == table_.end() ? nullptr : LoadPlotSymbol(**at);
}

std::vector<Model::Base::PlotSymbol*> Archive::GetPlotSymbols() const {
    std::vector<Model::Base::PlotSymbol*> symbols;
    for (const auto& entry : table_) {
        if (entry->kind != TableEntry::Kinds::PlotSymbol) continue;
        if (auto* symbol = LoadPlotSymbol(*entry)) symbols.push_back(symbol);
    }
    return symbols;
}

Model::Base::PlotSymbol* Archive::LoadPlotSymbol(TableEntry& entry) const {
    auto read = [](ProjectDeserializationContext& context,
                   IO::StreamReader& reader) -> std::unique_ptr<Model::Base::DocumentNode> {
        return Model::Base::PlotSymbol::ReadStream(context, reader, nullptr);
    };
    return static_cast<Model::Base::PlotSymbol*>(Load(entry, read));
}

} // namespace Library
