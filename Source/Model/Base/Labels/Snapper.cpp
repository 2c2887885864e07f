/*
 * Implements the targets that objects snap to, and the two handles that a line has. The type
 * steers nearly everything: for a line the handles are visited and give the extent, while other
 * types leave them out and use the snapper's own place. Both handles exist for every type, so
 * copying and layer changes treat them alike.
 */
#include "Model/Base/Labels/Snapper.h"

#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Vector3f;

// --- handles ---

SnapperHandle::SnapperHandle(Snapper* snapper)
    : Handle(ObjectType::SnapperHandle, snapper) {}

void ProjectVisitor::VisitSnapperHandle(SnapperHandle* handle) {
    VisitObject(handle);
}

bool SnapperHandle::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitSnapperHandle(this);
    return true;
}

BoundingBox SnapperHandle::GetExtent(const ExtentView& view) const {
    // Handles of other types are unused and take no room.
    if (static_cast<Snapper*>(GetOwner())->type != Snapper::Types::Line) return {};
    return GetMarkExtent(view, Transformation);
}

// --- snappers ---

void Snapper::PassLayerOn() {
    FirstHandle->TakeLayer();
    SecondHandle->TakeLayer();
}

void Snapper::NotifyPropertyChanged(uint32_t property, Change change) {
    // Changes before the snapper is attached are not passed on here; FinishReading catches up
    // after loading.
    if (property == Layer.GetIdentifier() && IsAttached()) PassLayerOn();
    StoredObject::NotifyPropertyChanged(property, change);
}

void ProjectVisitor::VisitSnapper(Snapper* snapper) {
    VisitObject(snapper);
}

bool Snapper::AcceptChildren(ProjectVisitor& visitor) {
    // A visitor with the scope Objects gets no handles.
    if (visitor.GetScope() != ProjectVisitor::Scope::Objects) {
        ForEachPart([&](Object* handle) { handle->Visit(visitor); });
    }
    return visitor.Passes(*this);
}

void Snapper::ForEachPart(const std::function<void(Object*)>& visit) const {
    if (type != Types::Line) return;
    visit(FirstHandle.Get());
    visit(SecondHandle.Get());
}

BoundingBox Snapper::GetExtent(const ExtentView& view) const {
    if (type == Types::Line) {
        ExtentView places = view;
        places.plotAdjustments = true;
        BoundingBox extent = FirstHandle->GetExtent(places);
        // A straight line lies within the box around its two ends.
        extent.Union(SecondHandle->GetExtent(places));
        return extent;
    }
    ExtentView inScene = view;
    // GetMarkExtent gets the view as well, so the placement must come without the view's matrix,
    // or it would count twice.
    inScene.matrix = {};
    BoundingBox extent = Handle::GetMarkExtent(view, GetViewTransformation(inScene));
    if (type == Types::Directional && !view.plotAdjustments) {
        // The arrow that shows the direction.
        Matrix4f placement = GetViewTransformation(view);
        // These points go straight into the extent, so their placement does include the view's
        // matrix.
        extent.Include(Vector3f::TransformBy({-0.5f, 0, 0}, placement));
        extent.Include(Vector3f::TransformBy({0, 0.2f, 0}, placement));
    }
    return extent;
}

std::unique_ptr<Object> Snapper::Clone(Project* target) const {
    auto copy = std::make_unique<Snapper>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    return copy;
}

void Snapper::CopyProperties(const Object& source, uint32_t flags) {
    StoredObject::CopyProperties(source, flags);
    // Any object can be the source. The cast below holds only for snappers, so others give just
    // what the base class copies.
    if (source.GetObjectType() != ObjectType::Snapper) return;
    const auto& snapper = static_cast<const Snapper&>(source);
    if (flags & CopyTypeData) type = snapper.type;
    FirstHandle->CopyProperties(*snapper.FirstHandle.Get(), flags);
    SecondHandle->CopyProperties(*snapper.SecondHandle.Get(), flags);
    Match.Set(snapper.Match, false);
}

// --- storage ---

bool Snapper::CanWriteStream(const ProjectSerializationContext& context) const {
    // Lines need the version from which StreamFields stores the handles. For a target of
    // 2021000000 a point is written and a line is not.
    return context.targetVersion >= (type == Types::Line ? 2022000001 : 2020000010);
}

void Snapper::StreamFields(StreamArchive& archive) {
    archive(type);
    archive.Since(2022000001, *FirstHandle.Get());
    archive.Since(2022000001, *SecondHandle.Get());
    archive.Since(2020000012, Match);
}

} // namespace Model::Base
