#pragma once

#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/StoredObject.h"

namespace Model::Base {

/// Objects that are selected, moved and hidden together and follow the group's motion fixture. Members keep their own
/// placements in the scene; groups may lie in groups.
class Group final : public StoredObject<Group> {
  public:
    static constexpr uint32_t ClassCode = 0x20000;
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitGroup;

    explicit Group(Project* project)
        : StoredObject(ObjectType::Group, project, ClassCode) {}

    DocumentNodeList<Object> Members{this, 0x20001};
    DocumentNodeProperty<Annotation> UnitAnnotation{this, 0x20002, std::make_unique<Annotation>(this)};

    Annotation* GetLabel() const override { return UnitAnnotation.Get(); }
    uint32_t CountSelectedMembers() const;
    BoundingBox GetMembersExtent() const;
    /// Without an undo step.
    void CenterOnMembers();

    void NotifyPropertyChanged(uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    void Dump(const String& source, uint32_t indent) const override;
    bool BeginVisit(ProjectVisitor& visitor) override;
    bool AcceptChildren(ProjectVisitor& visitor) override;
    void EndVisit(ProjectVisitor& visitor) override;
    void ForEachMember(const std::function<void(Object*)>& visit) const override { Members.Walk(visit); }
    /// A mark at the group's own place; the members have theirs.
    BoundingBox GetExtent(const ExtentView& view) const override;

    // Groups without a member that can be stored leave no trace.
    bool CanWriteStream(const ProjectSerializationContext& context) const override;
    void StreamFields(StreamArchive& archive);
    /// Null without a failure for any other object.
    static std::unique_ptr<Group> ReadTree(ProjectDeserializationContext& context, const BlockTree& node,
                                           Project* project);
    bool WriteSelectableTree(ProjectSerializationContext& context, BlockTree& list) const override;

  private:
    void DerivePlacement();

    // Old files have no placement for groups. It is found once the members have their bodies.
    bool placementPending_ = false;
};

} // namespace Model::Base
