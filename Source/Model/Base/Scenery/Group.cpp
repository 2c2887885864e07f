/*
 * Lets a group act as one object while its members keep their own placements. Changes to motion
 * and visibility are passed down to the members, visitors and dumps descend into them, and storing
 * writes them inside the group's record. Groups from old files, and those from the block tree,
 * first read their members and then derive what they lack. Their placement has to wait until the
 * structure is complete.
 */
#include "Model/Base/Scenery/Group.h"

#include "Model/Base/Project/ObjectFactory.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using namespace Core;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

// Counts direct members only; a selected group among them counts as one.
uint32_t Group::CountSelectedMembers() const {
    return Members.CountIf([](const Object* member) { return member->Selected.Get(); });
}

// --- placement ---

BoundingBox Group::GetMembersExtent() const {
    BoundingBox extent;
    for (const Object* member : Members) {
        // A nested group is replaced by its members, because its own GetExtent is just a mark at
        // its place and would distort the result.
        auto* group = As<Group>(member);
        extent.Union(group ? group->GetMembersExtent() : member->GetExtent({}));
    }
    return extent;
}

void Group::CenterOnMembers() {
    // Sets a pure translation, so a rotation or scale that the group had is lost. The members
    // don't move.
    Transformation.Set(Matrix4f::Translation(GetMembersExtent().GetCentre()), false);
}

BoundingBox Group::GetExtent(const ExtentView& view) const {
    Matrix4f placement = GetViewTransformation(view);
    // The axes carry rotation and scale. Unrotated axes of length 1 at (10, 0, 0) give a mark from
    // (9.5, -0.5, -0.5) to (10.5, 0.5, 0.5).
    Vector3f half = (placement.GetAxis(0) + placement.GetAxis(1) + placement.GetAxis(2)) * 0.5f;
    BoundingBox extent;
    extent.Include(placement.GetTranslation() - half);
    extent.Include(placement.GetTranslation() + half);
    return extent;
}

// --- changes ---

void Group::NotifyPropertyChanged(uint32_t property, Change change) {
    // A group that isn't attached tells its members nothing, and a pending placement stays
    // pending.
    if (!IsAttached()) {
        Object::NotifyPropertyChanged(property, change);
        return;
    }
    if (property == NodeChange::StructureComplete && placementPending_) {
        // Cleared first, so that a notification caused by the new placement can't start the
        // centring again.
        placementPending_ = false;
        CenterOnMembers();
    }
    // Members with a motion fixture of their own follow that one and are passed over.
    auto forEachFollower = [this](auto&& visit) {
        Members.Walk([&](Object* member) {
            if (!member->MotionFixture) visit(member);
        });
    };
    if (property == MotionTransformation.GetIdentifier()) {
        // Members receive the new motion before the base class reacts to it, so they already agree
        // with the group by then.
        forEachFollower([&](Object* member) { member->MotionTransformation.Assign(MotionTransformation, change); });
    }
    Object::NotifyPropertyChanged(property, change);
    if (property == MotionFixtureChanged) {
        forEachFollower([&](Object* member) { member->NotifyPropertyChanged(property, change); });
    } else if (property == VisibilityChanged) {
        // Goes to all members, also those with their own motion fixture, since hiding the group
        // hides them too.
        Members.Walk([&](Object* member) { member->NotifyPropertyChanged(property, change); });
    }
}

std::unique_ptr<Object> Group::Clone(Project* target) const {
    auto copy = std::make_unique<Group>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    for (const Object* member : Members) copy->Members.Add(member->Clone(target));
    return copy;
}

// Members are indented by two more than their group, so nesting shows: a group at 4 has its
// members at 6.
void Group::Dump(const String& source, uint32_t indent) const {
    Object::Dump(source, indent);
    for (const Object* member : Members) member->Dump(source, indent + 2);
}

// --- visitors ---

void ProjectVisitor::VisitGroup(Group* group) {
    VisitObject(group);
}

bool Group::BeginVisit(ProjectVisitor& visitor) {
    // The base class comes first here and last in EndVisit, which keeps the group's pair of calls
    // inside that of the object.
    Object::BeginVisit(visitor);
    return visitor.EnterGroup(this);
}

bool Group::AcceptChildren(ProjectVisitor& visitor) {
    Members.Walk([&](Object* member) { member->Visit(visitor); });
    return Object::AcceptChildren(visitor);
}

void Group::EndVisit(ProjectVisitor& visitor) {
    visitor.LeaveGroup(this);
    Object::EndVisit(visitor);
}

// --- storage ---

namespace {
constexpr uint32_t HasObjectFields = 2022000002;
}

/// What groups in old files have to take from their members.
void Group::DerivePlacement() {
    // Only noted here, because the members may have no bodies yet and their extent would be wrong.
    // The members must already be in the list, though, as the scene flag is taken from them: one
    // that is included is enough.
    placementPending_ = true;
    if (Members.AnyOf([](const Object* member) { return member->IncludeInScenes.Get(); })) IncludeInScenes.Load(true);
}

// Works through nested groups as well, so a group that holds nothing but empty groups is not
// stored.
bool Group::CanWriteStream(const ProjectSerializationContext& context) const {
    return Members.AnyOf([&](const Object* member) { return member->CanWriteStream(context); });
}

void Group::StreamFields(StreamArchive& archive) {
    uint32_t count = 0;
    if (!archive.IsReading()) {
        // Must use the same test that decides whether a member writes a record. With a different
        // count, a reader would stop too early or take the bytes that follow for another member.
        count =
            Members.CountIf([&](const Object* member) { return member->CanWriteStream(archive.GetWritingContext()); });
    }
    archive(count);
    if (archive.IsReading()) {
        // The count comes from the file and may be far too large; the failure flag ends the loop
        // once the data runs out or is bad.
        for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
            Members.Add(ObjectFactory::ReadStream(archive.GetReadingContext(), archive.GetReader(), GetProject()));
        }
        // Has to follow the loop, because it looks at the members.
        if (!archive.Since(HasObjectFields)) DerivePlacement();
    } else {
        // Those that can't be stored write nothing.
        for (const Object* member : Members) {
            member->WriteRecordStream(archive.GetWritingContext(), archive.GetWriter());
        }
    }
    archive.Since(2022000013, *UnitAnnotation.Get());
}

std::unique_ptr<Group> Group::ReadTree(ProjectDeserializationContext& context, const BlockTree& node,
                                       Project* project) {
    // Other objects have a node of their class in there.
    const BlockTree* first = node.GetChildren().GetFirst();
    // A node without children passes as an empty group. One whose first child has another name
    // belongs to some other object, and null lets the caller try that.
    if (!(node.GetName() == u"Selectable") || (first && !(first->GetName() == u"Selectable"))) return nullptr;
    auto group = std::make_unique<Group>(project);
    for (const BlockTree* member : node.GetChildren()) {
        if (context.HasFailed()) return nullptr;
        group->Members.Add(ObjectFactory::ReadTree(context, *member, project));
    }
    // Unlike in the stream, this happens whatever the version is.
    group->DerivePlacement();
    // A failure in the last member is only noticed here, and the partly filled group is then
    // dropped.
    return context.HasFailed() ? nullptr : std::move(group);
}

bool Group::WriteSelectableTree(ProjectSerializationContext& context, BlockTree& list) const {
    // The node is made before anything is known about the members, so a group whose members all
    // write nothing still leaves an empty node.
    BlockTree* node = BlockTree::Create(u"Selectable"_s, &list);
    for (const Object* member : Members) member->WriteSelectableTree(context, *node);
    // The results of the members are not looked at; only a failure of the context makes the group
    // take its node back.
    if (!context.HasFailed()) return true;
    delete node;
    return false;
}

} // namespace Model::Base
