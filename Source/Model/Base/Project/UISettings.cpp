/*
 * Holds named blocks of bytes and stores them in the block tree or the binary stream without
 * looking into them. GetBlob searches the entries in order, and SetBlob replaces the bytes it
 * finds or adds an entry. Only window placements are encoded here: SetWindowPlacement packs one
 * into a blob, and GetWindowPlacement has to read it in the same order.
 */
#include "Model/Base/Project/UISettings.h"

#include "Core/Process.h"

namespace Model::Base {

using namespace Core;

namespace {

constexpr uint32_t PlacementFormat = 2;
// Written just ahead of the rectangle and left for Rect::Read to consume.
constexpr uint8_t PlacementRecord = 2;

// The identifier gives each item an entry of its own under a shared window name.
Types::String GetPlacementName(const Types::String& name, const Types::Uuid& item) {
    return name + u"[" + item.ToString() + u"]";
}

} // namespace

const UISettings::Blob* UISettings::GetBlob(const String& name) const {
    auto at = std::ranges::find_if(entries_, [&](const Entry& entry) { return entry.name == name; });
    return at == entries_.end() ? nullptr : &at->bytes;
}

void UISettings::SetBlob(const String& name, std::span<const uint8_t> bytes) {
    Blob* blob = const_cast<Blob*>(GetBlob(name));
    // Adding an entry may move the others, so pointers from earlier calls of GetBlob must not be
    // used after this.
    if (!blob) blob = &entries_.emplace_back(name).bytes;
    // The old content goes before the new is copied, so bytes must not point into this same blob.
    blob->Release();
    blob->AppendRange(bytes);
}

bool UISettings::GetWindowPlacement(const String& name, const Types::Uuid& item, WindowPlacement& placement) const {
    const Blob* blob = GetBlob(GetPlacementName(name, item));
    if (!blob) return false;
    IO::MemoryStreamReader reader(blob->GetData(), blob->GetCount());
    IO::StreamingContext context;
    // Both numbers are read in the order they were written. A newer format or another volume
    // counts as no placement.
    if (reader.ReadUInt32() > PlacementFormat || reader.ReadUInt32() != Process::GetVolumeSerialNumber()) return false;
    // Read into a local value first, so that the caller's placement stays as it was on failure.
    WindowPlacement stored;
    stored.rectangle = Types::Composite::Rect::Read(reader, context, stored.state);
    if (context.HasFailed() || reader.HasError()) return false;
    placement = stored;
    return true;
}

void UISettings::SetWindowPlacement(const String& name, const Types::Uuid& item, const WindowPlacement& placement) {
    Blob blob;
    IO::MemoryStreamWriter writer(&blob);
    writer.WriteValue(PlacementFormat);
    writer.WriteValue(Process::GetVolumeSerialNumber());
    writer.WriteValue(PlacementRecord);
    writer.WriteValue(placement.rectangle.valid);
    // A rectangle that isn't valid is stored without its sides; the state follows either way.
    if (placement.rectangle.valid) {
        for (int32_t side : {placement.rectangle.left, placement.rectangle.top, placement.rectangle.right,
                             placement.rectangle.bottom}) {
            writer.WriteValue(side);
        }
    }
    writer.WriteValue(placement.state);
    SetBlob(GetPlacementName(name, item), blob.AsSpan());
}

bool UISettings::WriteTo(IO::StreamingContext* context, IO::BlockTree* node) const {
    for (const Entry& entry : entries_) node->PutStreamable(context, entry.name, &entry.bytes);
    return true;
}

bool UISettings::ReadFrom(IO::StreamingContext* context, const IO::BlockTree* node) {
    // Entries that are already here also win over children of the same name.
    for (const IO::BlockTree* child : node->GetChildren()) {
        if (GetBlob(child->GetName())) continue; // of two with one name the first counts
        entries_.emplace_back(child->GetName()).bytes.ReadFrom(context, child);
    }
    return true;
}

void UISettings::StreamFields(StreamArchive& archive) {
    uint32_t count = uint32_t(entries_.size());
    archive(count);
    for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
        // Expects to start with no entries when reading, so that index i is the one just added.
        if (archive.IsReading()) entries_.emplace_back();
        archive(entries_[i].name);
        archive(entries_[i].bytes);
    }
}

} // namespace Model::Base
