/*
 * Makes objects out of the two forms in which they are saved: stream records, which begin with a
 * numeric kind, and "Selectable" nodes of a block tree. Both entry points share one table of
 * readers; the stream looks its row up by kind, the tree tries the rows in turn until one yields
 * an object. The rest handles the fields common to all objects, with one function per form that
 * serves reading as well as writing. A motion fixture is stored by identifier only, so
 * ResolveReferences has to run after reading to link it.
 */
#include "Model/Base/ObjectFactory.h"

#include "Core/Log.h"
#include "Model/Base/Camera.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/FocusPlane.h"
#include "Model/Base/Group.h"
#include "Model/Base/Measure.h"
#include "Model/Base/Project.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/ReflectionPlane.h"
#include "Model/Base/ReportItem.h"
#include "Model/Base/Smoke.h"
#include "Model/Base/Snapper.h"
#include "Model/Base/Static.h"
#include "Model/Base/Symbol.h"
#include "Model/Base/Truss.h"
#include "Model/Wizards/WizardFactory.h"

namespace Model::Base {

using namespace Core;

namespace {

// Has to equal Object::GroupsHaveTypeCode. ReadStream decodes the kind with this constant, while
// the members of Object further down find their class's own first, and WriteTypeCode encodes with
// that.
constexpr uint32_t GroupsHaveTypeCode = 2022000002;

using StreamReader = std::unique_ptr<Object> (*)(ProjectDeserializationContext&, IO::StreamReader&, Project*);
using TreeReader = std::unique_ptr<Object> (*)(ProjectDeserializationContext&, const IO::BlockTree&, Project*);

// One row per kind. ReadStream calls readStream without a test, so every row needs one; a null
// readTree is allowed and makes ReadTree pass over the row.
struct ObjectReaders {
    ObjectType type;
    StreamReader readStream;
    TreeReader readTree;
};

// Builds the row for a class from its static read functions. A class counts as known to the tree
// if it has a TreeName; one without that name but with a ReadTree has to pass true itself, as
// Fixture does.
template<class T, bool HasTree = requires {
    T::TreeName;
}
> constexpr ObjectReaders Stored(ObjectType type) {
    ObjectReaders readers{type, nullptr, nullptr};
    // The lambdas capture nothing, so they convert to plain function pointers, and their declared
    // return type turns a pointer to the derived class into one to Object.
    readers.readStream = [](ProjectDeserializationContext& context, IO::StreamReader& reader,
                            Project* project) -> std::unique_ptr<Object> {
        return T::ReadStream(context, reader, project);
    };
    // Discarded at compile time for classes without a tree form, which therefore need no ReadTree
    // at all.
    if constexpr (HasTree) {
        readers.readTree = [](ProjectDeserializationContext& context, const IO::BlockTree& node,
                              Project* project) -> std::unique_ptr<Object> {
            return T::ReadTree(context, node, project);
        };
    }
    return readers;
}

/// Where the block tree knows a class, in the order in which the readers are tried.
constexpr ObjectReaders Readers[] = {
    Stored<Camera>(ObjectType::Camera),
    Stored<Fixture, true>(ObjectType::Fixture), // each class of them has its own node
    Stored<Group>(ObjectType::Group),
    Stored<Static>(ObjectType::Static), // or a group of them
    Stored<Symbol>(ObjectType::Symbol),
    Stored<Truss>(ObjectType::Truss),
    Stored<Measure>(ObjectType::Measure),
    {ObjectType::Wizard, &Wizards::WizardFactory::ReadStream, &Wizards::WizardFactory::ReadTree},
    Stored<Smoke>(ObjectType::Smoke),
    Stored<ReportItem>(ObjectType::ReportItem),
    Stored<Snapper>(ObjectType::Snapper),
    Stored<FocusPlane>(ObjectType::FocusPlane),
    Stored<ReflectionPlane>(ObjectType::ReflectionPlane),
};

} // namespace

std::unique_ptr<Object> ObjectFactory::ReadStream(ProjectDeserializationContext& context, IO::StreamReader& reader,
                                                  Project* project) {
    // Mirrors WriteTypeCode. Older records start with a flag: 1 is a group and no kind follows, 0
    // is followed by the kind, so a fixture reads as 0, 1. Newer ones skip the flag, because the
    // version test fails before anything is read, and a group is simply 13.
    uint32_t type =
        context.version < GroupsHaveTypeCode && reader.ReadUInt32() ? uint32_t(ObjectType::Group) : reader.ReadUInt32();
    // The kind has been consumed by now even if entering is refused. LeaveObject belongs only to
    // an EnterObject that succeeded, so this return goes without it.
    if (!context.EnterObject()) return nullptr;
    std::unique_ptr<Object> object;
    // The number comes from the file and may be anything. Annotations (3) and the two kinds of
    // handles (14 and 15) have no row either, so they fail like an unknown number.
    auto at = std::ranges::find(Readers, ObjectType(type), &ObjectReaders::type);
    if (at != std::end(Readers)) {
        object = at->readStream(context, reader, project);
    } else {
        Log(LogLevel::Error, u"Model::Base::ObjectFactory::ReadStream"_s,
            u"Objects of kind {0} can't be read"_s.Arg(type));
        context.SetFailed();
    }
    context.LeaveObject();
    return object;
}

std::unique_ptr<Object> ObjectFactory::ReadTree(ProjectDeserializationContext& context, const IO::BlockTree& node,
                                                Project* project) {
    if (!(node.GetName() == u"Selectable") || !context.EnterObject()) return nullptr;
    // Groups are tried first and get the whole node, whereas the readers in the table get its
    // first child. If this finds a group, the loop ends before it tries a row.
    std::unique_ptr<Object> object = Group::ReadTree(context, node, project);
    for (const ObjectReaders& readers : Readers) {
        // A reader that fails also ends the search, so that no later one tries a node already
        // found to be bad.
        if (object || context.HasFailed()) break;
        if (readers.readTree) object = readers.readTree(context, *node.GetChildren().GetFirst(), project);
    }
    // Leaving them out would lose them with the next save.
    if (!object && node.GetChildren().GetFirst()->GetName() == u"LightingShape") context.SetNotSupported();
    context.LeaveObject();
    return object;
}

// --- the part that all objects share ---

namespace {

// The limit itself still passes: a translation of (60000, 80000, 0) has length 100000 and is kept,
// while (80000, 80000, 0) has about 113137 and gives way to the identity.
constexpr float LargestDistance = 100000;

/// False, and the identity, for a placement out of this world.
bool Sanitise(Types::Composite::Matrix4f& matrix) {
    if (matrix.IsFinite() && matrix.GetTranslation().GetLength() <= LargestDistance) return true;
    matrix = Types::Composite::Matrix4f();
    return false;
}

} // namespace

void Object::TransformationField(StreamArchive& archive) {
    WithValue(Transformation, archive.IsReading(), [&](Matrix4f& matrix) {
        archive(matrix);
        if (archive.IsReading()) transformationDiscarded_ = !Sanitise(matrix);
    });
}

void Object::TransformationField(TreeArchive& archive, const String& key) {
    WithValue(Transformation, archive.IsReading(), [&](Matrix4f& matrix) {
        archive(key, matrix);
        if (archive.IsReading()) transformationDiscarded_ = !Sanitise(matrix);
    });
}

void Object::ObjectFields(StreamArchive& archive) {
    bool isGroup = objectType_ == ObjectType::Group;
    // An older group record has none of these fields, so nothing may be read or written here, or
    // all that follows in the stream would shift.
    if (isGroup && archive.GetVersion() < GroupsHaveTypeCode) return;
    archive.Item(*this);
    TransformationField(archive);
    archive(PlotTopTransformation);
    archive(PlotFrontTransformation);
    archive(PlotSectionTransformation);
    archive.Reference(Layer, GetProject() ? &GetProject()->Layers : nullptr);
    Uuid fixture = MotionFixture.GetNode() ? MotionFixture.GetNode()->GetIdentifier() : Uuid();
    archive(fixture);
    if (archive.IsReading()) pendingMotionFixture = fixture;
    // Before groups had values of their own, the outermost one's stood in all its members.
    bool include = archive.GetVersion() < GroupsHaveTypeCode ? GetEffectiveIncludeInScenes() : IncludeInScenes.Get();
    archive(include);
    if (archive.IsReading()) IncludeInScenes.Load(include);
    archive(Hidden);
    archive(AffectsLight);
    archive(Unit);
    archive(Note);
}

void Object::ObjectFields(TreeArchive& archive) {
    archive.Item(*this);
    TransformationField(archive, u"Transformation"_s);
    archive(u"PlotTopTransformation"_s, PlotTopTransformation);
    archive(u"PlotFrontTransformation"_s, PlotFrontTransformation);
    archive(u"PlotSectionTransformation"_s, PlotSectionTransformation);
    archive.Reference(u"Layer"_s, Layer, GetProject() ? &GetProject()->Layers : nullptr);
    Uuid fixture = MotionFixture.GetNode() ? MotionFixture.GetNode()->GetIdentifier() : Uuid();
    archive(u"MotionFixture"_s, fixture);
    if (archive.IsReading()) pendingMotionFixture = fixture;
    // Writing stores the value in effect, whatever the version; the stream does so only for old
    // ones. Reading starts from the object's own value.
    bool include = archive.IsReading() ? IncludeInScenes.Get() : GetEffectiveIncludeInScenes();
    archive.Bool32(u"IncludeInScenes"_s, include);
    if (archive.IsReading()) IncludeInScenes.Load(include);
    archive.Bool32(u"Hidden"_s, Hidden);
    archive.Bool32(u"AffectsLight"_s, AffectsLight);
    archive(u"Unit"_s, Unit);
    archive(u"Note"_s, Note);
}

void Object::WriteTypeCode(ProjectSerializationContext& context, IO::StreamWriter& writer) const {
    bool isGroup = objectType_ == ObjectType::Group;
    if (context.targetVersion < GroupsHaveTypeCode) {
        writer.WriteValue(uint32_t(isGroup));
        if (isGroup) return;
    }
    writer.WriteValue(objectType_);
}

bool Object::WriteSelectableTree(ProjectSerializationContext& context, BlockTree& list) const {
    BlockTree* node = BlockTree::Create(u"Selectable"_s, &list);
    if (WriteRecordTree(context, *node)) return true;
    delete node;
    return false;
}

bool Object::ResolveReferences(ProjectDeserializationContext& context) {
    if (!pendingMotionFixture.IsValid()) return true;
    Object* fixture = context.FindMotionFixture(pendingMotionFixture);
    pendingMotionFixture = Uuid();
    if (fixture) MotionFixture.SetNode(fixture, false);
    return fixture != nullptr;
}

} // namespace Model::Base
