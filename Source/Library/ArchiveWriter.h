#pragma once

#include "Library/Archive.h"

namespace Library {

/// Puts fixtures, plot symbols and pictures into a new archive. Pictures that the items hold go along with them.
class ArchiveWriter {
  public:
    using String = Core::Types::String;

    void AddItem(const Model::Base::Fixture& fixture);
    void AddItem(const Model::Base::PlotSymbol& symbol);
    /// For items that only name it.
    void AddImage(const Core::Imaging::Image& image);

    /// The old file stays until the new one is whole.
    bool Save(const String& path) const;

  private:
    struct Entry {
        String path;
        Archive::Bytes content;
    };

    template<class Write>
    void AddItem(TableEntry item, Write&& write);

    std::vector<Entry> entries_;
    std::vector<TableEntry> table_;
};

} // namespace Library
