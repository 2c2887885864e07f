#pragma once

#include "Core/Types/Uuid.h"

/// An archive is one file, numbers little-endian: the mark, where the index lies and how long it is inflated, then the
/// entries, one zlib stream each, of which the index is the last.
///
/// The index counts the entries and names each with its place and its inflated length; then it counts the items and
/// lists them as TableEntry does. Pictures are entries without an item.
namespace Library::ArchiveFormat {

constexpr uint32_t Mark = 0x315A3751; // "Q7Z1"
constexpr uint32_t MaximumIndexSize = 64 << 20;

struct Header {
    uint32_t mark = Mark;
    uint32_t indexOffset = 0;
    uint32_t indexLength = 0;
};

inline Core::Types::String GetImagePath(const Core::Types::Uuid& identifier) {
    using namespace Core;
    const Core::Types::String text = identifier.ToString();
    return u"Images/"_s + text.Substring(0, 1) + u"/" + text + u".img";
}

} // namespace Library::ArchiveFormat
