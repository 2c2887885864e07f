/*
 * Builds one constant table that says, for each list of a project, how its items are read and
 * written in the binary stream and in the block tree. Row derives the functions of a list from the
 * class of its items; StoredObjects, StoredFrameLists and StoredReports fill in or replace what
 * differs for theirs. The functions take plain DocumentNode references, so code that stores a
 * project can go through the rows without knowing the classes. It gets the table from
 * GetProjectLists.
 */
#include "Model/Base/Project/ProjectLists.h"

#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Labels/PlotSymbol.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Live/VideoInput.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/ObjectFactory.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"

namespace Model::Base {

namespace {

// The list is a template argument, not a captured value, so that each instance is a plain function
// whose address fits ProjectList::get.
template<auto List>
DocumentNodeListBase& Get(Project& project) {
    return project.*List;
}

template<auto List>
using ItemOf = typename std::remove_cvref_t<decltype(std::declval<Project&>().*List)>::Item;

// A since of 0 sets no lower bound.
template<auto List>
constexpr ProjectList Row(SoftwareVersion::Known since = 0) {
    using Item = ItemOf<List>;
    ProjectList list{&Get<List>, since};
    list.readStream = StreamReaderOf<DocumentNode, Item>();
    list.readTree = TreeReaderOf<DocumentNode, Item>();
    // The cast is unchecked: a row's writers may only be given items of the list that its own get
    // returns.
    list.writeStream = [](const DocumentNode& item, ProjectSerializationContext& context,
                          Core::IO::StreamWriter& writer) {
        static_cast<const Item&>(item).WriteStream(context, writer);
    };
    // A class without a TreeName leaves writeTree null, which marks it as unknown to the block
    // tree.
    if constexpr (requires { Item::TreeName; }) {
        list.writeTree = [](const DocumentNode& item, ProjectSerializationContext& context,
                            Core::IO::BlockTree& parent) {
            return static_cast<const Item&>(item).WriteTree(context, parent);
        };
    }
    return list;
}

const Object& AsObject(const DocumentNode& item) {
    return static_cast<const Object&>(item);
}

// Objects are read by ObjectFactory and written as records, not by the functions of one item class
// as in Row. This is also the one row with a canWrite, since a single object may not fit the
// target version.
constexpr ProjectList StoredObjects() {
    ProjectList list{&Get<&Project::Objects>};
    list.readStream = [](ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                         Project* project) -> std::unique_ptr<DocumentNode> {
        return ObjectFactory::ReadStream(context, reader, project);
    };
    list.writeStream = [](const DocumentNode& item, ProjectSerializationContext& context,
                          Core::IO::StreamWriter& writer) { AsObject(item).WriteRecordStream(context, writer); };
    list.canWrite = [](const DocumentNode& item, const ProjectSerializationContext& context) {
        return AsObject(item).CanWriteStream(context);
    };
    list.readTree = [](ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                       Project* project) -> std::unique_ptr<DocumentNode> {
        return ObjectFactory::ReadTree(context, node, project);
    };
    // Kinds that the block tree doesn't know are left out of it.
    list.writeTree = [](const DocumentNode& item, ProjectSerializationContext& context, Core::IO::BlockTree& parent) {
        AsObject(item).WriteSelectableTree(context, parent);
        // The context decides about success, so an object that is left out doesn't count as a
        // failure.
        return !context.HasFailed();
    };
    return list;
}

// Only the tree has this limit; since stays 0 for the binary stream.
constexpr ProjectList StoredFrameLists() {
    ProjectList list = Row<&Project::FrameLists>();
    list.treeSince = 1080004;
    return list;
}

// Starts from the usual row, then replaces its tree reader and sets the version before which the
// list is written empty.
constexpr ProjectList StoredReports() {
    ProjectList list = Row<&Project::Reports>();
    list.writtenSince = Reports::Report::FirstWithTables;
    list.readTree = [](ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                       Project* project) -> std::unique_ptr<DocumentNode> {
        return Reports::Report::ReadTree(context, node, project);
    };
    return list;
}

// The position of a row is part of the stored form, so moving one would make existing projects
// unreadable. The versions tell which lists a project has: one of version 2021000000 has
// MappingRegions (2020000014), but neither CameraPositionCatalogs (2022000017) nor PlotSymbols
// (2022000003).
constexpr ProjectList Lists[] = {
    Row<&Project::Layers>(),
    Row<&Project::FilterSets>(),
    Row<&Project::DmxUniverses>(),
    Row<&Project::PlotStyles>(),
    Row<&Project::SimulatorViews>(),
    Row<&Project::CameraPositions>(220000004),
    Row<&Project::CameraPositionCatalogs>(2022000017),
    Row<&Project::MappingRegions>(2020000014),
    Row<&Project::Scenes>(),
    Row<&Project::VideoInputs>(230000001),
    Row<&Project::MediaPlayers>(),
    Row<&Project::TextureGenerators>(230000014),
    Row<&Project::Materials>(),
    StoredObjects(),
    Row<&Project::FixtureGroups>(2020000001),
    Row<&Project::Filters>(),
    Row<&Project::Gobos>(),
    StoredFrameLists(),
    Row<&Project::PlotSymbols>(2022000003),
    Row<&Project::Snapshots>(),
    Row<&Project::Plots>(),
    StoredReports(),
};

} // namespace

// The table has static storage, so the span stays valid throughout the run.
std::span<const ProjectList> GetProjectLists() {
    return Lists;
}

} // namespace Model::Base
