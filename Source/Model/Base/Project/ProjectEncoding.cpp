/*
 * Reads and writes a whole project in two encodings, a binary stream where only the order tells
 * the fields apart and a block tree where they have keys. The field functions serve both
 * directions, since the archive decides whether it reads or writes. Both encodings go through the
 * head fields, the project lists and the tail fields in this order, as the tail refers to items of
 * the lists. The readers fill a new project inside one write transaction, resolve references after
 * the last list, and connect universes and media streams once that transaction has ended.
 */
#include "Model/Base/Project/ProjectEncoding.h"

#include "Core/IO/ReadAheadStreamReader.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/ProjectLists.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"

namespace Model::Base {

using namespace Core;
using Types::Ref;
using Types::String;

namespace {

constexpr int32_t CompressionLevel = 2;
// Reader and writer both compare with this number, so moving it would make the reader misjudge
// files that exist already.
constexpr uint32_t FirstCompressed = 2019000003;
/// About what the smallest item of a list takes, however short its data is.
constexpr uint64_t ItemSize = 1024;

// Two ranges with a hole between them: 2019002000 has the fields, 2020000005 has not, 2020000006
// has them again. ReadStream and WriteStream must both ask here, or everything after the fields
// shifts.
bool HasAccessFields(uint32_t version) {
    return (version >= 2019002000 && version <= 2019999999) || version >= 2020000006;
}

template<class T>
void Each(StreamArchive& archive, T&& fields) {
    for (auto& field : fields) archive(field);
}

void SequenceFields(StreamArchive& archive, Project::Sequence& sequence) {
    archive(sequence.Start);
    archive(sequence.Overlap);
    archive(sequence.Gap);
}

/// Everything before the lists.
void HeadFields(StreamArchive& archive, Project& project) {
    // No names go into the stream, so the order of these lines is the format. A new field needs a
    // version condition, or older files are read out of step from there on.
    archive(project.ProjectName);
    archive(project.ProjectLocation);
    archive(project.ProjectDate);
    if (archive.Since(2021000002)) Each(archive, project.TitleTexts);
    archive(project.ClientName);
    archive(project.DrawingLogo);
    archive(project.DrawingAuthor);
    archive(project.DrawingVersion);
    archive(*project.RenderingSettings.Get());
    Each(archive, project.InsertionPointOffset);
    archive(project.TransformKind);
    Each(archive, project.TransformOffset);
    Each(archive, project.TransformAngle);
    Each(archive, project.CloneOffset);
    Each(archive, project.CloneAngle);
    archive(project.CloneCount);
    archive.Since(2021000006, project.MirrorHorizontal);
    archive.Since(2021000006, project.MirrorDuplicate);
    archive(project.SequentialUnitPrefix);
    archive(project.SequentialUnitPostfix);
    SequenceFields(archive, project.SequentialUnit);
    archive(project.SequentialCircuitPrefix);
    archive(project.SequentialCircuitPostfix);
    SequenceFields(archive, project.SequentialCircuit);
    SequenceFields(archive, project.SequentialChannel);
    archive.Since(240000004, project.RenderWidth);
    archive.Since(240000004, project.RenderHeight);
    archive(project.GetUISettings());
}

/// Everything after the lists, to whose items it refers.
void TailFields(StreamArchive& archive, Project& project) {
    archive(project.PatchStartAddress);
    archive(project.PatchFixtureOverlap);
    // Versions before 2019000008 have a fixed zero in this place. Saving for one of them therefore
    // loses the user's gap: a 2 comes back as 0.
    if (archive.Since(2019000008)) {
        archive(project.PatchChannelGap);
    } else {
        archive.Constant<int32_t>(0);
    }
    // References are looked up in the list given here, which is why the lists have to be filled
    // first.
    archive.Reference(project.CurrentScene, project.Scenes);
    archive.Reference(project.CurrentDrawingLayer, project.Layers);
}

/// Layer sets of old files know nothing of universes: they show all.
void AddUniverseToLayerSets(Project& project, DocumentNode& item) {
    auto* universe = As<DmxUniverse>(&item);
    if (!universe) return;
    // Reaches only the sets that the project holds by now, so a set that is read after the
    // universe does not get it from here.
    for (FilterSet* set : project.FilterSets) set->Add(*universe, false);
}

// Expects the count and then the items, as WriteStream puts them. It returns nothing: an error
// stays in the context or the reader, and ReadStream asks both at the end.
void ReadList(const ProjectList& list, Project& project, ProjectDeserializationContext& context,
              IO::StreamReader& reader) {
    uint32_t count = reader.ReadUInt32();
    DocumentNodeListBase& items = list.get(project);
    // The count comes from the file and may be nonsense in a damaged one, so the loop also ends at
    // the first failure of the context or the reader.
    for (uint32_t i = 0; i < count && !context.HasFailed() && !reader.HasError(); ++i) {
        // Charged before the item is read, so a huge count uses up the allowance even if its items
        // hold hardly any data. 1000 items are charged 1,024,000 here, whatever their content.
        context.TakeMemory(ItemSize);
        std::unique_ptr<DocumentNode> item = list.readStream(context, reader, &project);
        // An item that yields nothing still counts as one of the `count`, so the loop goes on with
        // the next.
        if (!item) continue;
        if (context.version < 240000000) AddUniverseToLayerSets(project, *item);
        // The list takes over ownership. Announcing is left to the single call after the loop, so
        // a long list is announced once and not item by item.
        items.AddNode(item.release(), false);
    }
    if (!items.IsEmpty()) items.Announce();
}

// Only running out of memory is told apart. Whatever else went wrong, a stream that ended early
// included, counts as damage.
LoadResult GetFailure(const ProjectDeserializationContext& context) {
    return context.IsOutOfMemory() ? LoadResult::TooLarge : LoadResult::Damaged;
}

/// What both encodings do once everything is there.
void Connect(Project& project) {
    project.ConnectUniversesByName();
    project.ConnectUniversesByNumber();
    project.MediaStreamsChanged();
}

} // namespace

// The version and the access fields come first and can refuse the file before a project is
// created. Then come the head, the lists and the tail, read through the inflater where the version
// has one.
std::unique_ptr<Project> ProjectEncoding::ReadStream(ProjectDeserializationContext& context, IO::StreamReader& file,
                                                     LoadResult& result) {
    // WriteStream puts a 0 here. The value is dropped, but the byte has to be consumed to get to
    // the version.
    file.ReadValue<uint8_t>();
    context.version = file.ReadUInt32();
    if (context.version > SoftwareVersion::Current) {
        result = LoadResult::TooNew;
        return nullptr;
    }
    // Both fields are read even when nobody asks for the check, because the rest of the stream
    // starts behind them.
    if (HasAccessFields(context.version)) {
        String text = file.ReadString();
        bool flag = file.ReadValue<bool>();
        // Refuses only when three things come together: the file's flag is set, the caller wants
        // the check, and the texts differ.
        if (flag && context.checkAccess && !(text == context.expectedAccessText)) {
            result = LoadResult::AccessDenied;
            return nullptr;
        }
    }
    std::unique_ptr<Project> project = Project::Create();
    project->loadedVersion = context.version;
    // The context belongs to the caller and may be gone while the project lives on, so a
    // successful load sets this back to null before it returns.
    project->GetBodyModelStore()->SetReader(&context);
    std::unique_ptr<IO::InflateStreamReader> inflater;
    // Declared after the inflater that it reads from, so it is destroyed before it.
    std::unique_ptr<IO::ReadAheadStreamReader> ahead;
    if (context.version >= FirstCompressed) {
        inflater = std::make_unique<IO::InflateStreamReader>(&file, &context);
        ahead = std::make_unique<IO::ReadAheadStreamReader>(inflater.get());
    }
    // From here on nothing may read from `file` directly: with compression, the readers on top of
    // it have their own position in it.
    IO::StreamReader& reader = ahead ? *ahead : file;

    context.BeginLaterWork();
    {
        Document::WriteTransactionLock lock(project.get());
        StreamArchive archive(context, reader, project.get());
        HeadFields(archive, *project);
        for (const ProjectList& list : GetProjectLists()) {
            // A list that the version does not know has no trace in the stream, not even a count.
            // WriteStream skips it by the same comparison.
            if (context.version >= list.since) ReadList(list, *project, context, reader);
            if (list.get(*project).GetIdentifier() == project->DmxUniverses.GetIdentifier() &&
                context.version < 240000003) {
                project->NumberUniverses();
            }
        }
        // Waits for the last list, since an item may name one from a list that is read later.
        project->ResolveReferences(context);
        TailFields(archive, *project);
    }
    // Runs after the write transaction has ended but before the check below, so a failure in the
    // postponed work still makes the load fail.
    context.FinishLaterWork();
    // Only an attempt to read on tells the end from a checksum that is still to come.
    uint8_t rest;
    // A byte that can still be read means that the fields and items did not use up what was
    // written, so the project is refused even if nothing else failed.
    if (context.HasFailed() || reader.HasError() || reader.Read(&rest, 1)) {
        result = GetFailure(context);
        return nullptr;
    }
    project->GetBodyModelStore()->SetReader(nullptr);
    Connect(*project);
    result = LoadResult::Loaded;
    return project;
}

// Takes no lock itself; ProjectFile::Save holds a read transaction around it. Version conditions
// here have to match those of ReadStream one for one.
bool ProjectEncoding::WriteStream(Project& project, ProjectSerializationContext& context, IO::StreamWriter& file) {
    if (context.targetVersion < SoftwareVersion::FirstBinary || context.targetVersion > SoftwareVersion::Current) {
        return false;
    }
    file.WriteValue<uint8_t>(0);
    file.WriteValue(context.targetVersion);
    // These stay in front of the compressed part, so ReadStream can refuse a file before it sets
    // up an inflater.
    if (HasAccessFields(context.targetVersion)) {
        file.WriteString(context.accessText);
        file.WriteValue(context.accessFlag);
    }
    std::unique_ptr<IO::DeflateStreamWriter> deflater;
    if (context.targetVersion >= FirstCompressed) {
        deflater = std::make_unique<IO::DeflateStreamWriter>(&file, CompressionLevel);
    }
    IO::StreamWriter& writer = deflater ? *deflater : file;

    StreamArchive archive(context, writer, &project);
    HeadFields(archive, project);
    for (const ProjectList& list : GetProjectLists()) {
        if (context.targetVersion < list.since) continue;
        const DocumentNodeListBase& items = list.get(project);
        // The count precedes the items, so those that can be written are gathered first. With five
        // items of which canWrite turns down two, a 3 goes out and then three items.
        std::vector<const DocumentNode*> written;
        // A target from `since` up to `writtenSince` knows the list but gets none of its items:
        // the loop does not run, and a count of 0 keeps the stream in step.
        for (uint32_t i = 0; i < items.GetCount() && context.targetVersion >= list.writtenSince; ++i) {
            if (!list.canWrite || list.canWrite(*items.GetNode(i), context)) written.push_back(items.GetNode(i));
        }
        writer.WriteValue(uint32_t(written.size()));
        for (const DocumentNode* item : written) list.writeStream(*item, context, writer);
    }
    TailFields(archive, project);
    // Closing makes the deflater hand over what it still holds, so errors are asked for only
    // afterwards. Without compression this closes the caller's writer.
    writer.Close();
    return !writer.HasError() && !file.HasError() && !context.HasFailed();
}

// --- block tree ---

namespace {

// The key gets an axis letter: TransformAngle becomes TransformAngleX, TransformAngleY and
// TransformAngleZ. There are three letters, so Count must not exceed 3.
template<size_t Count>
void Each(TreeArchive& archive, const String& key, DocumentProperty<float> (&fields)[Count]) {
    constexpr const char16_t* Axes[] = {u"X", u"Y", u"Z"};
    for (size_t i = 0; i < Count; ++i) archive(key + Axes[i], fields[i]);
}

// The key is a prefix: SequentialUnit gives SequentialUnitStart, SequentialUnitOverlap and
// SequentialUnitGap.
void SequenceFields(TreeArchive& archive, const String& key, Project::Sequence& sequence) {
    archive(key + u"Start", sequence.Start);
    archive(key + u"Overlap", sequence.Overlap);
    archive(key + u"Gap", sequence.Gap);
}

void HeadFields(TreeArchive& archive, Project& project) {
    archive(u"ProjectName"_s, project.ProjectName);
    archive(u"ProjectLocation"_s, project.ProjectLocation);
    archive(u"ProjectDate"_s, project.ProjectDate);
    archive(u"ClientName"_s, project.ClientName);
    archive(u"DrawingLogo"_s, project.DrawingLogo);
    if (archive.IsReading()) {
        // Older names of the next two.
        archive(u"AuthorName"_s, project.DrawingAuthor);
        archive(u"VersionName"_s, project.DrawingVersion);
    }
    // Has to follow the older names, so that in a file with both this one wins. Writing produces
    // only the newer names.
    archive(u"DrawingAuthor"_s, project.DrawingAuthor);
    archive(u"DrawingVersion"_s, project.DrawingVersion);
    // No property of the project stands behind this entry; a tree gets the same 1 whatever the
    // project holds.
    archive.Constant<int32_t>(u"MultiApertureDetail"_s, 1);
    Each(archive, u"InsertionPointOffset"_s, project.InsertionPointOffset);
    archive(u"TransformKind"_s, project.TransformKind);
    Each(archive, u"TransformOffset"_s, project.TransformOffset);
    Each(archive, u"TransformAngle"_s, project.TransformAngle);
    Each(archive, u"CloneOffset"_s, project.CloneOffset);
    Each(archive, u"CloneAngle"_s, project.CloneAngle);
    archive(u"CloneCount"_s, project.CloneCount);
    archive(u"SequentialUnitPrefix"_s, project.SequentialUnitPrefix);
    archive(u"SequentialUnitPostfix"_s, project.SequentialUnitPostfix);
    SequenceFields(archive, u"SequentialUnit"_s, project.SequentialUnit);
    archive(u"SequentialCircuitPrefix"_s, project.SequentialCircuitPrefix);
    archive(u"SequentialCircuitPostfix"_s, project.SequentialCircuitPostfix);
    SequenceFields(archive, u"SequentialCircuit"_s, project.SequentialCircuit);
    SequenceFields(archive, u"SequentialChannel"_s, project.SequentialChannel);
    archive(u"UISettings"_s, project.GetUISettings());
}

void TailFields(TreeArchive& archive, Project& project) {
    archive(u"PatchStartAddress"_s, project.PatchStartAddress);
    archive(u"PatchFixtureOverlap"_s, project.PatchFixtureOverlap);
    // The user's gap does not go into the tree: a project with a gap of 3 is written with 0.
    archive.Constant<int32_t>(u"PatchChannelGap"_s, 0);
    archive.Reference(u"CurrentSceneIdentifier"_s, project.CurrentScene, project.Scenes);
    archive.Reference(u"CurrentDrawingLayerIdentifier"_s, project.CurrentDrawingLayer, project.Layers);
}

// Nodes don't say which list they belong to, so the lists are asked in turn until one returns an
// item. A node that no list takes is passed over without an error.
void ReadItem(const IO::BlockTree& node, Project& project, ProjectDeserializationContext& context) {
    for (const ProjectList& list : GetProjectLists()) {
        if (!list.readTree || context.version < list.treeSince) continue;
        std::unique_ptr<DocumentNode> item = list.readTree(context, node, &project);
        // Comes before the test for null: null alone means that the list does not know the node,
        // and a failed read must not be offered to the next list.
        if (context.HasFailed()) return;
        if (!item) continue;
        // Taken before release() empties the pointer. The list owns the item from then on, and the
        // reference remains for the call after it.
        DocumentNode& added = *item;
        list.get(project).AddNode(item.release());
        AddUniverseToLayerSets(project, added);
        return;
    }
}

} // namespace

// Goes over the children twice, first for images and body models, then for the items of the lists.
std::unique_ptr<Project> ProjectEncoding::ReadTree(ProjectDeserializationContext& context, const IO::BlockTree& tree,
                                                   bool library, LoadResult& result) {
    if (!(tree.GetName() == u"Project")) {
        result = LoadResult::NoProject;
        return nullptr;
    }
    context.version = 0;
    tree.GetUInt32(&context, u"SoftwareVersion"_s, context.version);
    // This is also the normal way into the binary encoding: Save puts a tree with only the version
    // in front of the stream, and ProjectFile::Load goes on to ReadStream when it gets TooNew.
    if (context.version >= SoftwareVersion::FirstBinary) {
        result = LoadResult::TooNew;
        return nullptr;
    }
    std::unique_ptr<Project> project = Project::Create();
    project->loadedVersion = context.version;
    project->GetBodyModelStore()->SetReader(&context);
    {
        Document::WriteTransactionLock lock(project.get());
        // Before anything refers to them.
        for (const IO::BlockTree* node : tree.GetChildren()) {
            // Nodes that the images decline are offered to the body models. The loop further down
            // goes over all children again for the lists.
            if (!project->GetImageStore()->ReadTree(context, *node)) {
                project->GetBodyModelStore()->ReadTree(context, *node);
            }
        }
        TreeArchive archive(context, tree, project.get());
        HeadFields(archive, *project);
        for (const IO::BlockTree* node : tree.GetChildren()) {
            if (context.HasFailed()) break;
            ReadItem(*node, *project, context);
        }
        // Numbers follow the order of the names, so all universes have to be there first.
        project->NumberUniverses();
        project->ResolveReferences(context);
        TailFields(archive, *project);
    }
    if (context.HasFailed()) {
        result = GetFailure(context);
        return nullptr;
    }
    // A library that has views already takes the second branch, like a project that is no library.
    if (library && project->SimulatorViews.IsEmpty()) {
        project->AddDefaultSimulatorViews();
    } else {
        project->AddDefaultSmoke();
    }
    context.RemoveConvertedMaterials(*project);
    project->GetBodyModelStore()->SetReader(nullptr);
    Connect(*project);
    result = LoadResult::Loaded;
    return project;
}

Ref<IO::BlockTree> ProjectEncoding::WriteTree(Project& project, ProjectSerializationContext& context) {
    // Overrides the version that the caller put into the context, so that the context agrees with
    // the SoftwareVersion entry below.
    context.targetVersion = SoftwareVersion::TreeWriter;
    Ref<IO::BlockTree> tree = IO::BlockTree::Create(u"Project"_s, nullptr);
    TreeArchive archive(context, *tree, &project);
    archive.Constant(u"SoftwareVersion"_s, SoftwareVersion::TreeWriter);
    HeadFields(archive, project);
    for (const ProjectList& list : GetProjectLists()) {
        const DocumentNodeListBase& items = list.get(project);
        // Lists without a tree writer are left out silently and do not make the writing fail.
        if (!list.writeTree) continue;
        for (uint32_t i = 0; i < items.GetCount(); ++i) {
            // The loop carries on after a failure, but the mark stays in the context and the
            // caller gets null instead of a partial tree.
            if (!list.writeTree(*items.GetNode(i), context, *tree)) context.SetFailed();
        }
    }
    TailFields(archive, project);
    return context.HasFailed() ? nullptr : tree;
}

} // namespace Model::Base
