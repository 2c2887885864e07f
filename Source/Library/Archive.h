#pragma once

#include "Core/CriticalSection.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Labels/PlotSymbol.h"

#include <unordered_map>

namespace Library {

/// One item of the library. Its object is read when it is first asked for.
struct TableEntry {
    using String = Core::Types::String;

    enum class Kinds : uint32_t { Fixture = 2, PlotSymbol = 7 };

    Kinds kind{};
    String path;
    Core::Types::Uuid identifier; ///< of a fixture's type
    uint32_t revision = 0;        ///< of several with one identifier, the highest counts
    String make, name;            ///< of a fixture
    uint32_t symbolNumber = 0;    ///< of a plot symbol

    std::unique_ptr<Model::Base::DocumentNode> object;
};

/// The fixture library, read from one file. What it hands out are prototypes outside of any document, which live as
/// long as the archive: clone them to place them. Any thread may ask.
class Archive {
  public:
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;
    using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

    /// Null, with a line in the log, when the file is damaged or is none.
    static std::unique_ptr<Archive> Open(const String& path);
    /// "Library.q7z" in the user's data folder or, failing that, beside the program. Null when there is none.
    static std::unique_ptr<Archive> OpenDefault();

    /// Paths that begin like this name files on disk rather than entries; null for none.
    String looseFilePrefix;

    /// What an entry holds, inflated. "/" and "\" both part a path. None when it is missing or can't be read.
    std::optional<Bytes> ReadEntry(const String& path) const;
    Core::Types::Ref<Core::Imaging::Image> LoadImage(const Uuid& identifier) const;

    const std::vector<std::unique_ptr<TableEntry>>& GetTable() const { return table_; }
    /// The latest revision of each, by make and name.
    const std::vector<TableEntry*>& GetFixtures() const { return fixtures_; }
    TableEntry* FindFixture(const Uuid& identifier) const;
    TableEntry* FindFixture(const String& make, const String& name) const;

    // Null when there is none or it can't be read; then the next call tries again.
    const Model::Base::Fixture* LoadFixture(TableEntry& entry) const;
    const Model::Base::PlotSymbol* GetPlotSymbol(uint32_t number) const;

    /// All that can be read.
    std::vector<Model::Base::PlotSymbol*> GetPlotSymbols() const;

  private:
    struct Place {
        uint32_t offset, length;
    };

    explicit Archive(const String& path)
        : path_(path) {}
    // An item and all that it names share the context, whose memory they take.
    std::optional<Bytes> Inflate(Place place, Core::IO::StreamingContext& context) const;
    std::optional<Bytes> ReadEntry(const String& path, Core::IO::StreamingContext& context) const;
    Core::Types::Ref<Core::Imaging::Image> LoadImage(const Uuid& identifier, Core::IO::StreamingContext& context) const;
    bool ReadIndex();
    void ListFixtures();
    Model::Base::PlotSymbol* LoadPlotSymbol(TableEntry& entry) const;
    template<class Read>
    Model::Base::DocumentNode* Load(TableEntry& entry, Read&& read) const;

    const String path_;
    std::unordered_map<std::u16string, Place> entries_;
    std::vector<std::unique_ptr<TableEntry>> table_;
    std::vector<TableEntry*> fixtures_;
    mutable Core::CriticalSection lock_; // guards the objects of the table
};

} // namespace Library
