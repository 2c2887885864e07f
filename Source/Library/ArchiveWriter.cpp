/*
 * Gathers items and pictures in memory as serialized bytes and writes them out as one archive.
 * Each AddItem serializes at once, adding an entry with the bytes and a row in the table; AddImage
 * adds an entry only. Save then lays the header, the compressed entries and the index one after
 * another in a buffer and writes that to disk in one go. Duplicates aren't looked for, and the
 * order of the fields has to match what Archive reads.
 */
#include "Library/ArchiveWriter.h"

#include "Core/IO/File.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Imaging/Image.h"
#include "Library/ArchiveFormat.h"
#include "Model/Base/ProjectContexts.h"

namespace Library {

using namespace Core;
using Core::Types::String;
using Model::Base::ProjectSerializationContext;

template<class Write>
void ArchiveWriter::AddItem(TableEntry item, Write&& write) {
    Archive::Bytes content;
    IO::MemoryStreamWriter writer(&content);
    ProjectSerializationContext context;
    // Holds the place of the length, which is known only after write has run. The version follows,
    // since Archive::Load reads the two in this order before anything else.
    writer.WriteValue(uint32_t(0));
    writer.WriteValue(context.targetVersion);
    write(context, writer);
    // An item begins with its own length.
    const uint32_t length = content.GetCount();
    std::memcpy(content.GetData(), &length, sizeof length);
    // The path is copied out before the next line moves the item away.
    entries_.push_back({item.path, std::move(content)});
    table_.push_back(std::move(item));
}

void ArchiveWriter::AddItem(const Model::Base::Fixture& fixture) {
    TableEntry item{.kind = TableEntry::Kinds::Fixture,
                    .path =
                        u"Fixtures/{0}.{1}"_s.Arg(fixture.library.identifier.ToString()).Arg(fixture.library.revision),
                    .identifier = fixture.library.identifier,
                    .revision = fixture.library.revision,
                    .make = fixture.Make,
                    .name = fixture.Name,
                    .object = nullptr};
    AddItem(std::move(item), [&](ProjectSerializationContext& context, IO::StreamWriter& writer) {
        fixture.WriteRecordStream(context, writer);
    });
}

void ArchiveWriter::AddItem(const Model::Base::PlotSymbol& symbol) {
    TableEntry item{.kind = TableEntry::Kinds::PlotSymbol,
                    .path = u"PlotSymbols/{0}"_s.Arg(symbol.type),
                    .identifier = symbol.libraryIdentifier,
                    .make = String::Empty(),
                    .name = symbol.Name,
                    .symbolNumber = symbol.type,
                    .object = nullptr};
    AddItem(std::move(item), [&](ProjectSerializationContext& context, IO::StreamWriter& writer) {
        symbol.WriteStream(context, writer);
    });
}

void ArchiveWriter::AddImage(const Imaging::Image& image) {
    Archive::Bytes content;
    IO::MemoryStreamWriter writer(&content);
    image.WriteStream(writer);
    entries_.push_back({ArchiveFormat::GetImagePath(image.GetIdentifier()), std::move(content)});
}

bool ArchiveWriter::Save(const String& path) const {
    constexpr int32_t CompressionLevel = 9;
    Archive::Bytes file, index;
    IO::MemoryStreamWriter fileWriter(&file), indexWriter(&index);
    // Each entry gets a stream of its own, closed before the next begins, so that Archive can
    // inflate one without the rest.
    auto deflate = [&](const Archive::Bytes& content) {
        IO::DeflateStreamWriter writer(&fileWriter, CompressionLevel);
        writer.Write(content.GetData(), content.GetCount());
        writer.Close();
    };
    ArchiveFormat::Header header;
    // Keeps the first 12 bytes for the header, as the place of the index isn't known yet. The
    // first entry thus starts at offset 12.
    fileWriter.Write(&header, sizeof header);
    indexWriter.WriteValue(uint32_t(entries_.size()));
    for (const Entry& entry : entries_) {
        indexWriter.WriteString(entry.path);
        // Taken before deflate grows the file, so it is where this entry starts.
        indexWriter.WriteValue(file.GetCount());
        indexWriter.WriteValue(entry.content.GetCount());
        deflate(entry.content);
    }
    indexWriter.WriteValue(uint32_t(table_.size()));
    for (const TableEntry& item : table_) {
        indexWriter.WriteValue(item.kind);
        indexWriter.WriteString(item.path);
        indexWriter.WriteUuid(item.identifier);
        indexWriter.WriteValue(item.revision);
        indexWriter.WriteString(item.make);
        indexWriter.WriteString(item.name);
        indexWriter.WriteValue(item.symbolNumber);
    }
    // Both numbers are taken before the index is deflated: where it will start, and its inflated
    // length.
    header.indexOffset = file.GetCount();
    header.indexLength = index.GetCount();
    deflate(index);
    std::memcpy(file.GetData(), &header, sizeof header);
    return !fileWriter.HasError() && IO::File(path).Write(file.GetData(), file.GetCount());
}

} // namespace Library
