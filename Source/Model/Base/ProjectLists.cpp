/*
 * Describes the lists of a project in one table, so that code which loads or saves can go through
 * them without knowing their classes. An entry joins a name and an accessor with functions that
 * read and write one item, in the stream form and, where there is one, in the block tree form.
 * Templates derive these functions from the pointer to the project's member; objects and reports
 * adjust theirs by hand. The functions take and return plain nodes and cast to the real class
 * inside.
 */
#include "Model/Base/ProjectLists.h"

#include "Model/Base/CameraPosition.h"
#include "Model/Base/DmxUniverse.h"
#include "Model/Base/FilterSet.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Layer.h"
#include "Model/Base/MappingRegion.h"
#include "Model/Base/Material.h"
#include "Model/Base/MediaPlayer.h"
#include "Model/Base/ObjectFactory.h"
#include "Model/Base/PlotSymbol.h"
#include "Model/Base/Scene.h"
#include "Model/Base/SimulatorView.h"
#include "Model/Base/Snapshot.h"
#include "Model/Base/TextureGenerator.h"
#include "Model/Base/VideoInput.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"

namespace Model::Base {

namespace {

// The member pointer is a template argument, not a parameter, so the instances for all lists have
// one signature and fit the same function pointer.
template<auto List>
DocumentNodeListBase& Get(Project& project) {
    return project.*List;
}

// The expression yields a reference, which has to be stripped before the item class can be named.
// Nothing is evaluated, so no project is needed.
template<auto List>
using ItemOf = typename std::remove_cvref_t<decltype(std::declval<Project&>().*List)>::Item;

/// A list whose class can be stored.
template<auto List>
constexpr ProjectList Stored(const char* name, uint32_t since = 0) {
    using Item = ItemOf<List>;
    ProjectList list{name, &Get<List>, since};
    // The lambdas capture nothing: the item class is fixed at compile time, and whatever changes
    // from call to call comes in as an argument.
    list.readStream = [](ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                         Project* project) -> std::unique_ptr<DocumentNode> {
        return Item::ReadStream(context, reader, project);
    };
    list.writeStream = [](const DocumentNode& item, ProjectSerializationContext& context,
                          Core::IO::StreamWriter& writer) {
        // The cast is unchecked. An item may only be given to the entry of the list that it came
        // from.
        static_cast<const Item&>(item).WriteStream(context, writer);
    };
    // A class takes part in the block tree by declaring TreeName. For one without it the two tree
    // functions are not set and, thanks to the constexpr condition, its ReadTree and WriteTree
    // need not even exist.
    if constexpr (requires { Item::TreeName; }) {
        list.readTree = [](ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                           Project* project) -> std::unique_ptr<DocumentNode> {
            return Item::ReadTree(context, node, project);
        };
        list.writeTree = [](const DocumentNode& item, ProjectSerializationContext& context,
                            Core::IO::BlockTree& parent) {
            return static_cast<const Item&>(item).WriteTree(context, parent);
        };
    }
    return list;
}

/// A list whose class can't be stored yet.
template<auto List>
constexpr ProjectList Missing(const char* name, uint32_t since = 0) {
    return {name, &Get<List>, since};
}

// Valid only for items of the objects list; the other lists hold nodes of other classes.
const Object& AsObject(const DocumentNode& item) {
    return static_cast<const Object&>(item);
}

// This list mixes many classes, so there is no single item class whose reader could be called. The
// factory finds the class while reading, and virtual methods do the writing.
constexpr ProjectList StoredObjects() {
    ProjectList list{"objects", &Get<&Project::Objects>};
    list.readStream = [](ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                         Project* project) -> std::unique_ptr<DocumentNode> {
        return ObjectFactory::ReadStream(context, reader, project);
    };
    list.writeStream = [](const DocumentNode& item, ProjectSerializationContext& context,
                          Core::IO::StreamWriter& writer) { AsObject(item).WriteRecordStream(context, writer); };
    // Whether an object can be stored depends on its kind and on the target version. A focus
    // plane, for example, refuses targets below 2020000009, and a group refuses when none of its
    // members can be stored.
    list.canWrite = [](const DocumentNode& item, const ProjectSerializationContext& context) {
        return AsObject(item).CanWriteStream(context);
    };
    list.readTree = [](ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                       Project* project) -> std::unique_ptr<DocumentNode> {
        return ObjectFactory::ReadTree(context, node, project);
    };
    // Kinds that the block tree doesn't know are left out of it.
    list.writeTree = [](const DocumentNode& item, ProjectSerializationContext& context, Core::IO::BlockTree& parent) {
        // The result of the call is not passed on. Success is judged by the failure flag of the
        // context, so an object that is left out doesn't end the writing of the list.
        AsObject(item).WriteSelectableTree(context, parent);
        return !context.HasFailed();
    };
    return list;
}

constexpr ProjectList StoredReports() {
    ProjectList list = Stored<&Project::Reports>("reports");
    // This limit is for writing and is separate from the since argument, which stays at 0 here.
    list.writtenSince = Reports::Report::FirstWithTables;
    // Set by hand on top of what Stored has filled in; a tree writer is not added here.
    list.readTree = [](ProjectDeserializationContext& context, const Core::IO::BlockTree& node,
                       Project* project) -> std::unique_ptr<DocumentNode> {
        return Reports::Report::ReadTree(context, node, project);
    };
    return list;
}

// GetProjectLists hands out the entries in this order. The number is the since value of the entry,
// and those without one have 0. A new list needs a line here to be seen by callers that go through
// the table.
constexpr ProjectList Lists[] = {
    Stored<&Project::Layers>("layers"),
    Stored<&Project::FilterSets>("layer sets"),
    Stored<&Project::DmxUniverses>("DMX universes"),
    Stored<&Project::PlotStyles>("plot styles"),
    Stored<&Project::SimulatorViews>("simulator views"),
    Stored<&Project::CameraPositions>("camera positions", 220000004),
    Stored<&Project::CameraPositionCatalogs>("camera position catalogs", 2022000017),
    Stored<&Project::MappingRegions>("mapping regions", 2020000014),
    Stored<&Project::Scenes>("scenes"),
    Stored<&Project::VideoInputs>("video inputs", 230000001),
    Stored<&Project::MediaPlayers>("media players"),
    Stored<&Project::TextureGenerators>("texture generators", 230000014),
    Stored<&Project::Materials>("materials"),
    StoredObjects(),
    Stored<&Project::FixtureGroups>("fixture groups", 2020000001),
    Stored<&Project::Filters>("filters"),
    Stored<&Project::Gobos>("gobos"),
    Stored<&Project::FrameLists>("frame lists"),
    Stored<&Project::PlotSymbols>("plot symbols", 2022000003),
    Stored<&Project::Snapshots>("snapshots"),
    Stored<&Project::Plots>("plots"),
    StoredReports(),
};

} // namespace

// The span points into a constant array that lives as long as the program, so callers may keep it.
std::span<const ProjectList> GetProjectLists() {
    return Lists;
}

} // namespace Model::Base
