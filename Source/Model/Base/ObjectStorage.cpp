/*
 * Reads and writes what every object stores, whatever its class, for streams and for block trees.
 * Each field function runs in both directions and asks the archive which one it is where they
 * differ. In a stream the order of the calls is the format, so both directions stay in step only
 * as long as they share it. Type code and tree node are written separately, and the motion fixture
 * is linked in a later step.
 */
#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectContexts.h"
#include "Model/Base/ProjectDeserializationContext.h"

// The part of their records that all objects share.

namespace Model::Base {

using namespace Core;

namespace {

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
        // Set anew by each read, so a good matrix clears the flag again. Writing leaves both the
        // flag and the matrix as they are.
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
    if (isGroup && !archive.Since(GroupsHaveTypeCode)) return;
    archive.Item(*this);
    TransformationField(archive);
    archive(PlotTopTransformation);
    archive(PlotFrontTransformation);
    archive(PlotSectionTransformation);
    archive.Reference(Layer, GetProject() ? &GetProject()->Layers : nullptr);
    Uuid fixture = MotionFixture.GetNode() ? MotionFixture.GetNode()->GetIdentifier() : Uuid();
    archive(fixture);
    // Only the identifier is kept here, since the fixture may stand later in the file;
    // ResolveReferences does the lookup.
    if (archive.IsReading()) pendingMotionFixture = fixture;
    // Before groups had values of their own, the outermost one's stood in all its members.
    bool include = !archive.Since(GroupsHaveTypeCode) ? GetEffectiveIncludeInScenes() : IncludeInScenes.Get();
    // An old group record returned above without a value, so its members have to carry it: a
    // member with false in a group with true is written as true. When reading, the value from the
    // record replaces the one worked out before.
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
        // Older targets get 1 alone for a group, and 0 plus the kind for others, such as 0, 6 for
        // a truss.
        writer.WriteValue(uint32_t(isGroup));
        if (isGroup) return;
    }
    writer.WriteValue(objectType_);
}

bool Object::WriteSelectableTree(ProjectSerializationContext& context, BlockTree& list) const {
    // The record is written beneath the node, so the node has to exist before the class can say
    // whether it has a record; if it has none, the node is deleted again.
    BlockTree* node = BlockTree::Create(u"Selectable"_s, &list);
    if (WriteRecordTree(context, *node)) return true;
    delete node;
    return false;
}

bool Object::ResolveReferences(ProjectDeserializationContext& context) {
    // Having no fixture to look for counts as success; false means that one was named but not
    // found.
    if (!pendingMotionFixture.IsValid()) return true;
    Object* fixture = context.FindMotionFixture(pendingMotionFixture);
    // Dropped whether or not the search succeeded. After a failure MotionFixture stays as it was,
    // and the result is all that tells the caller.
    pendingMotionFixture = Uuid();
    if (fixture) MotionFixture.SetNode(fixture, false);
    return fixture != nullptr;
}

} // namespace Model::Base
