/*
 * Keeps the flat body of a focus plane in step with its width and depth, and stores the plane.
 * While the plane is attached, a change of size rebuilds the body; Create, Clone and FinishReading
 * rebuild it themselves, as no notification does it for a detached plane. The grid distances never
 * touch the body and only report a changed appearance.
 */
#include "Model/Base/Scenery/FocusPlane.h"

#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using Core::Types::Composite::BoundingBox;

namespace {
// GetBodies gives out the address of this colour, so it must outlive the call.
constexpr Core::Types::Color BodyColor(210, 210, 210);
}

void ProjectVisitor::VisitFocusPlane(FocusPlane* plane) {
    VisitObject(plane);
}

std::unique_ptr<FocusPlane> FocusPlane::Create(Project* project) {
    auto plane = std::make_unique<FocusPlane>(project);
    plane->RebuildBody();
    return plane;
}

void FocusPlane::RebuildBody() {
    // The key has to cover everything that the builder uses. A plane of 12 by 8 gets the same key
    // whatever its grid is.
    GeometryKey key(0x048042B1);
    key.Add(Width.Get()).Add(Depth.Get());
    ShareGeometry(*Body.Get(), key, [&](BodyModelBuilder& builder) { builder.AddFloor(Width, Depth); });
}

BoundingBox FocusPlane::GetExtent(const ExtentView& view) const {
    return Body->GetBounds(GetViewTransformation(view));
}

std::vector<ObjectBody> FocusPlane::GetBodies() {
    return {{.object = this, .body = Body.Get(), .color = &BodyColor, .roughness = 0}};
}

void FocusPlane::NotifyPropertyChanged(uint32_t property, Change change) {
    bool isSize = property == Width.GetIdentifier() || property == Depth.GetIdentifier();
    bool isGrid = property == GridWidth.GetIdentifier() || property == GridDepth.GetIdentifier();
    // Comes before the base class is told, so that whatever reacts to the change finds the body in
    // its new size.
    if (isSize && IsAttached()) RebuildBody();
    StoredObject::NotifyPropertyChanged(property, change);
    // Calls this method again, but with a property that is neither size nor grid, so it goes only
    // one level deep.
    if ((isSize || isGrid) && IsAttached()) NotifyPropertyChanged(AppearanceChanged, change);
}

std::unique_ptr<Object> FocusPlane::Clone(Project* target) const {
    auto copy = std::make_unique<FocusPlane>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    CopyValues(*copy, *this, &FocusPlane::Width, &FocusPlane::Depth, &FocusPlane::GridWidth, &FocusPlane::GridDepth);
    copy->RebuildBody();
    return copy;
}

bool FocusPlane::CanWriteStream(const ProjectSerializationContext& context) const {
    return context.targetVersion >= 2020000009;
}

void FocusPlane::StreamFields(StreamArchive& archive) {
    // The order of these fields is the file format, for reading and writing alike.
    archive(Width);
    archive(Depth);
    archive(GridWidth);
    archive(GridDepth);
}

void FocusPlane::FinishReading() {
    // Nobody could draw the lines of such a grid.
    for (auto* spacing : {&GridWidth, &GridDepth}) {
        // Written as a negation so that NaN is caught along with zero and negative distances.
        if (!(spacing->Get() > 0)) spacing->Load(1);
    }
    RebuildBody();
}

} // namespace Model::Base
