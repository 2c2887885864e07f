/*
 * Stores two opaque blocks of bytes in a tree node and reads them back, with one table that pairs
 * each key with its member, so that writing and reading can't disagree about the names.
 */
#include "Core/Printing/PageSettings.h"

#include "Core/IO/BlockTree.h"

namespace Core::Printing {

namespace {
constexpr struct {
    const char16_t* key;
    Types::Collections::ValBuffer<uint8_t> PageSettings::*data;
} Fields[] = {{u"Win32Data", &PageSettings::windowsData}, {u"MacOSXData", &PageSettings::macData}};
} // namespace

bool PageSettings::WriteTo(IO::StreamingContext* context, IO::BlockTree* node) const {
    for (auto& [key, data] : Fields) {
        const auto& bytes = this->*data;
        // An empty block leaves no entry in the node.
        if (bytes.IsEmpty()) continue;
        if (!node->PutData(context, Types::String::FromLiteral(key), bytes.GetData(), bytes.GetCount())) return false;
    }
    return true;
}

bool PageSettings::ReadFrom(IO::StreamingContext* context, const IO::BlockTree* node) {
    // The result is ignored, so a block that can't be read doesn't fail the whole.
    for (auto& [key, data] : Fields) node->GetStreamable(context, Types::String::FromLiteral(key), &(this->*data));
    return true;
}

} // namespace Core::Printing
