/*
 * Turns a table's column widths, sort column and selected rows into a block in the project's UI
 * settings and back. FromTable reads them off a table and Save writes them; Load fills a state
 * whose widths already have one entry per column, and CreateColumns builds the columns from it.
 * Load must read the arrays in the order in which Save writes them, since nothing in the block
 * tells them apart.
 */
#include "UI/Support/Cells/PropertyTableState.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

#include <cstdlib>

namespace UI::Support {

using Core::IO::MemoryStreamReader;
using Core::IO::MemoryStreamWriter;

static constexpr uint32_t Version = 1;

/// An array without elements keeps what was there, and so does one that the block is too short for.
template<class T>
static void Read(MemoryStreamReader& reader, std::vector<T>& values) {
    uint32_t size = reader.ReadUInt32();
    // The length comes from the block, so it is held against what is left before anything is
    // resized.
    if (reader.HasError() || size > reader.GetRemaining()) return reader.ReadBytes(nullptr, size);
    if (!size) return;
    // The length counts bytes: 10 of them for 4-byte elements give 2 elements, and the 2 odd bytes
    // are skipped so that the next array starts in the right place.
    values.resize(size / sizeof(T));
    reader.ReadBytes(values.data(), uint32_t(values.size() * sizeof(T)));
    reader.ReadBytes(nullptr, size % sizeof(T));
}

template<class T>
static void Write(MemoryStreamWriter& writer, const std::vector<T>& values) {
    uint32_t size = uint32_t(values.size() * sizeof(T));
    writer.WriteValue(size);
    writer.Write(values.data(), size);
}

bool PropertyTableState::Load(const UISettings& settings, const String& name) {
    const UISettings::Blob* blob = settings.GetBlob(name);
    if (!blob) return false;
    MemoryStreamReader reader(blob->GetData(), blob->GetCount());
    if (reader.ReadUInt32() > Version || reader.ReadUInt32() != widths.size() || reader.HasError()) return false;
    std::vector<uint32_t> stored = widths;
    // Goes into a copy, so that an array of another length leaves the widths as they are.
    Read(reader, stored);
    if (stored.size() == widths.size()) widths = stored;
    Read(reader, sortKeys);
    Read(reader, selection);
    return true;
}

void PropertyTableState::Save(UISettings& settings, const String& name) const {
    UISettings::Blob blob;
    MemoryStreamWriter writer(&blob);
    writer.WriteValue(Version);
    writer.WriteValue(uint32_t(widths.size()));
    Write(writer, widths);
    Write(writer, sortKeys);
    Write(writer, selection);
    settings.SetBlob(name, blob.AsSpan());
}

PropertyTableState PropertyTableState::FromTable(const PropertyTable& table) {
    PropertyTableState state;
    for (uint32_t i = 0; i < table.GetColumnCount(); ++i) state.widths.push_back(uint32_t(table.GetColumnWidth(i)));
    if (table.GetSortColumn() != PropertyTable::NoColumn) state.sortKeys.push_back(table.GetSortColumn() + 1);
    for (uint32_t i = 0; const auto* row = table.FindRow(i); ++i) {
        if (row->IsSelected() && row->GetIdentifier().IsValid()) state.selection.push_back(row->GetIdentifier());
    }
    return state;
}

void PropertyTableState::CreateColumns(PropertyTable& table, std::span<const String> titles) const {
    constexpr uint32_t WidestColumn = 10000;
    std::vector<Core::Windows::Controls::PropertyTableColumn> columns;
    for (size_t i = 0; i < titles.size(); ++i) {
        // Needs a width for each title. The limit comes before the cast, so that no large stored
        // number turns negative.
        columns.push_back({titles[i], int32_t(std::min(widths[i], WidestColumn))});
    }
    table.SetColumns(columns, true);
    // The sign does not matter: 3 and -3 both give column 2. In 64 bits even the lowest int32_t
    // has an absolute value.
    int64_t column = sortKeys.empty() ? -1 : std::abs(int64_t(sortKeys[0])) - 1;
    if (column >= 0 && column < int64_t(columns.size())) table.SortByColumn(uint32_t(column));
}

} // namespace UI::Support
