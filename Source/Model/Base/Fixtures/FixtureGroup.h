#pragma once

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

/// A numbered set of fixtures that the user keeps. Fixtures may be in several groups; one that is deleted leaves all of
/// them and comes back with undo.
class FixtureGroup final : public Stored<FixtureGroup, ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x490000;
    static constexpr uint32_t EntriesProperty = 0x490003;

    class FixtureEntry final : public ProjectItem {
      public:
        static constexpr uint32_t ClassCode = 0x4A0000;
        explicit FixtureEntry(Project* project)
            : ProjectItem(project, ClassCode) {}
        DocumentNodeReferenceProperty<Base::Fixture> Fixture{this, 0x4A0001};
    };

    explicit FixtureGroup(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<int32_t> Number{this, 0x490001, 0};
    DocumentProperty<String> Name{this, 0x490002, String::Empty()};
    DocumentNodeList<FixtureEntry> Entries{this, EntriesProperty};

    // With undo. A fixture is there once.
    void Add(Fixture& fixture);
    void Remove(const Fixture& fixture);

    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;
    void StreamFields(StreamArchive& archive);
};

} // namespace Model::Base
