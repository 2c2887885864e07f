/*
 * Shows a horizontal floor whose geometry follows from two sizes alone. RebuildBody turns width
 * and depth into a shared body, and it runs on creation, cloning, the end of reading and each size
 * change while attached. Drawing and measuring then use that body, so a size that changes while
 * detached needs a call of RebuildBody.
 */
#include "Model/Base/Scenery/ReflectionPlane.h"

#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using Core::Types::Composite::BoundingBox;

void ProjectVisitor::VisitReflectionPlane(ReflectionPlane* plane) {
    VisitObject(plane);
}

std::unique_ptr<ReflectionPlane> ReflectionPlane::Create(Project* project) {
    auto plane = std::make_unique<ReflectionPlane>(project);
    plane->RebuildBody();
    return plane;
}

void ReflectionPlane::RebuildBody() {
    // The key must hold every value that the builder uses: two planes of 12 by 8 have equal keys,
    // which lets them share one geometry.
    GeometryKey key(0xD1ACE8DB);
    key.Add(Width.Get()).Add(Depth.Get());
    ShareGeometry(*Body.Get(), key, [&](BodyModelBuilder& builder) { builder.AddFloor(Width, Depth); });
}

BoundingBox ReflectionPlane::GetExtent(const ExtentView& view) const {
    return Body->GetBounds(GetViewTransformation(view));
}

void ReflectionPlane::NotifyPropertyChanged(uint32_t property, Change change) {
    bool isSize = property == Width.GetIdentifier() || property == Depth.GetIdentifier();
    if (isSize && IsAttached()) RebuildBody();
    StoredObject::NotifyPropertyChanged(property, change);
    if (isSize && IsAttached()) NotifyPropertyChanged(AppearanceChanged, change);
}

std::unique_ptr<Object> ReflectionPlane::Clone(Project* target) const {
    auto copy = std::make_unique<ReflectionPlane>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    CopyValues(*copy, *this, &ReflectionPlane::Width, &ReflectionPlane::Depth);
    // Nothing has attached the copy yet, so NotifyPropertyChanged would not build its body.
    copy->RebuildBody();
    return copy;
}

bool ReflectionPlane::CanWriteStream(const ProjectSerializationContext& context) const {
    return context.targetVersion >= 2020000013;
}

void ReflectionPlane::StreamFields(StreamArchive& archive) {
    archive(Width);
    archive(Depth);
}

} // namespace Model::Base
