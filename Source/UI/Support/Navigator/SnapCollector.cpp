/*
 * Walks the project's objects and fills a SnapOrchestrator with what can snap: outlines as
 * rectangles in the view, and tagged connections and rails in the scene. IsMoving decides whether
 * something goes to the moving side or to the targets. Visit picks the treatment by object type,
 * and trusses, lamps and snappers may add connections to their outlines. The collector only
 * gathers; the search is left to the orchestrator, as in FindPointSnap, once the visit is over.
 */
#include "UI/Support/Navigator/SnapCollector.h"

#include "Core/Types/Hash.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/InsertFixtureOperation.h"
#include "Model/Operations/TrussLocator.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"

namespace UI::Support {

using namespace Model::Base;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Connection = SnapOrchestrator::Connection;

// Only what has the same tag fits together. Those of snappers are hashes of their texts.
static constexpr uint32_t TrussEnds = 0x87CBF49C, TrussTubes = 0x1297FCE1, UnnamedSnappers = 0x8039E954;

SnapCollector::SnapCollector(const SimulatorView& view, Moving moving, SnapOrchestrator& snaps)
    : view_(view)
    , moving_(moving)
    , snaps_(snaps)
    , inScene_(view.GetExtentView(Gx::PrimitiveFontTextMetrics::Get())) {
    // Outlines are compared along the view's axes, connections in the scene, so the two differ
    // only in their matrix.
    inView_ = inScene_;
    inView_.matrix = snaps.GetViewMatrix();
}

bool SnapCollector::IsMoving(const Object& object) const {
    return (moving_ == Moving::Selected && object.Selected) || (moving_ == Moving::Marked && object.Marked);
}

void SnapCollector::Visit(Object* object) {
    if (!view_.HiddenObjects && object->IsHidden()) return;
    if (view_.LayerSet && !object->IsInLayerSet(*view_.LayerSet.Get())) return;
    switch (object->GetObjectType()) {
    // The handles of measures and of line snappers are added with their owner; here they would
    // count twice.
    case ObjectType::MeasureHandle:
    case ObjectType::SnapperHandle:
        return;
    case ObjectType::Camera:
        // A camera can snap to others while it moves, but is never something to snap to.
        if (IsMoving(*object)) AddOutline(*object);
        return;
    case ObjectType::Smoke:
        if (object->Selected) AddOutline(*object);
        return;
    case ObjectType::Measure: {
        auto& measure = *static_cast<Measure*>(object);
        // The handles are the ends to snap by; of an angle the whole extent counts as well.
        if (measure.type == Measure::Types::Angle) AddOutline(measure);
        for (const MeasureHandle* handle : measure.Handles) AddOutline(*handle);
        return;
    }
    case ObjectType::Annotation:
        return AddAnnotation(*static_cast<Annotation*>(object));
    case ObjectType::Truss:
        return AddTruss(*static_cast<Truss*>(object));
    case ObjectType::Snapper:
        return AddSnapper(*static_cast<Snapper*>(object));
    case ObjectType::Fixture:
        if (auto* lamp = As<LightingFixture>(object)) return AddLamp(*lamp);
        [[fallthrough]];
    default:
        AddOutline(*object);
    }
}

void SnapCollector::AddOutline(const Object& object) {
    const BoundingBox box = object.GetExtent(inView_);
    if (!box.valid) return;
    // Depth is dropped, so things at different distances snap where they line up in the view.
    const SnapOrchestrator::ViewRect outline{{box.minimum.x, box.minimum.y}, {box.maximum.x, box.maximum.y}};
    if (IsMoving(object)) {
        snaps_.AddMovingOutline(outline);
    } else {
        snaps_.AddOutline(outline);
    }
}

/// A label that goes along with what is dragged is nothing to snap to.
void SnapCollector::AddAnnotation(const Annotation& annotation) {
    const Object* owner = annotation.GetOwner();
    bool goesAlong = owner && IsMoving(*owner);
    if (const auto* measure = As<Measure>(owner)) {
        // A handle can be dragged without its measure, and the label then goes along too.
        for (const MeasureHandle* handle : measure->Handles) goesAlong |= handle->Selected;
    }
    if (IsMoving(annotation) || !goesAlong) AddOutline(annotation);
}

void SnapCollector::AddConnection(const Object& object, const Connection& connection) {
    if (IsMoving(object)) {
        snaps_.AddMoving(connection);
    } else {
        snaps_.AddTarget(connection);
    }
}

/// Lamps then stay on it. A truss above them would take all of it away, unseen in plans.
bool SnapCollector::IsSceneryMoving() {
    // The search goes over the whole project, so its answer is kept for further lamps. It holds
    // for the collector's life, during which the selection must not change.
    if (isSceneryMoving_) return *isSceneryMoving_;
    isSceneryMoving_ = false;
    FunctionVisitor search([this](Object* object) {
        const ObjectType type = object->GetObjectType();
        const bool isScenery = type == ObjectType::Truss || type == ObjectType::Static || type == ObjectType::Wizard;
        *isSceneryMoving_ |= isScenery && IsMoving(*object);
    });
    view_.GetProject()->VisitObjects(search);
    return *isSceneryMoving_;
}

/// It hangs by what is highest on it, which is its yoke if it has one. Accessories go along.
void SnapCollector::AddLamp(const LightingFixture& lamp) {
    AddOutline(lamp);
    const LightingFixture& highest = lamp.Yoke ? *lamp.Yoke.Get() : lamp;
    const BoundingBox body = highest.GetExtents({});
    // The search for scenery comes last, so it runs only when a lamp that could hang is moving.
    if (!IsMoving(lamp) || lamp.IsAccessory() || !body.valid || IsSceneryMoving()) return;
    const Matrix4f placement = lamp.GetViewTransformation(inScene_);
    // The hook sits a clamp's height above the body, where the tube would be.
    const float top = body.maximum.y + Model::Operations::TrussLocator::ClampHeight;
    const Vector3f middle = body.GetCentre();
    Connection hook{.position = {}, .direction = {}, .secondDirection = {}, .tag = TrussTubes};
    switch (highest.Type) {
    case LightingFixture::Types::Mirror:
        hook.position = Vector3f::TransformBy({middle.x, top, middle.z}, placement);
        break;
    case LightingFixture::Types::MovingHead:
    case LightingFixture::Types::Yoke:
        // Above the lamp's own origin, not the middle of its extents. The hook points down the
        // lamp's y axis.
        hook.position = Vector3f::TransformBy({0, top, 0}, placement);
        hook.direction = -placement.GetAxis(1);
        hook.secondDirection = placement.GetAxis(2);
        break;
    default:
        // Pointed by hand, its body turns and its clamp doesn't: that stays where it was when the lamp was new.
        const Matrix4f turn = Model::Operations::InsertFixtureOperation::GetTurn(lamp, true);
        const float height = lamp.GetExtents(turn).maximum.y + Model::Operations::TrussLocator::ClampHeight;
        // Only the place of the lamp is used: the height goes straight up in the scene, whatever
        // its rotation.
        hook.position = placement.GetTranslation() + Vector3f{0, height, 0};
    }
    snaps_.AddMoving(hook);
}

void SnapCollector::AddTruss(const Truss& truss) {
    AddOutline(truss);
    const BodyModel* model = truss.Body->GetModel();
    // Connections need something moving to meet, so without it the outline is enough.
    if (moving_ == Moving::Nothing || !model) return;
    const Matrix4f placement = truss.GetViewTransformation(inScene_);
    // Only standing trusses offer their tubes, to the hooks of moving lamps, which bear the same
    // tag.
    if (!IsMoving(truss)) {
        for (const BodyModel::AssemblyLine& line : model->AssemblyLines) {
            snaps_.AddRail(
                {Vector3f::TransformBy(line.Start, placement), Vector3f::TransformBy(line.End, placement), TrussTubes});
        }
    }
    for (const BodyModel::AssemblyPoint& end : model->AssemblyPoints) {
        AddConnection(truss, {.position = Vector3f::TransformBy(end.Position, placement),
                              .direction = Vector3f::RotateBy(end.Direction, placement),
                              .secondDirection = {},
                              .tag = TrussEnds});
    }
}

void SnapCollector::AddSnapper(const Snapper& snapper) {
    const SnapperHandle &first = *snapper.FirstHandle.Get(), &second = *snapper.SecondHandle.Get();
    const bool isLine = snapper.type == Snapper::Types::Line;
    // A slanted line's extent would offer edges where nothing is, so its ends stand for it.
    if (isLine) {
        AddOutline(first);
        AddOutline(second);
    } else {
        AddOutline(snapper);
    }
    if (moving_ == Moving::Nothing) return;
    // Snappers without a text fit each other, those with one only where the texts hash alike.
    uint32_t tag = UnnamedSnappers;
    if (!snapper.Match.Get().IsEmpty()) {
        tag = Core::Types::Hash::Seed;
        Core::Types::Hash::Add(tag, snapper.Match);
    }
    const Matrix4f placement = snapper.GetViewTransformation(inScene_);
    switch (snapper.type) {
    case Snapper::Types::Point:
        return AddConnection(snapper, {placement.GetTranslation(), {}, {}, tag});
    case Snapper::Types::Directional:
        return AddConnection(snapper, {placement.GetTranslation(), placement.GetAxis(0), placement.GetAxis(1), tag});
    case Snapper::Types::Line:
        // A line connects by its ends, and one end can be dragged alone.
        for (const SnapperHandle* handle : {&first, &second}) {
            if (IsMoving(*handle)) snaps_.AddMoving({handle->GetPosition(), {}, {}, tag});
        }
        // Else a dragged end could snap to its own line.
        if (IsMoving(snapper) || IsMoving(first) || IsMoving(second)) return;
        snaps_.AddRail({first.GetPosition(), second.GetPosition(), tag});
    }
}

// The orchestrator comes by value, so what is collected here goes into a copy and not the
// caller's.
std::optional<Snap> FindPointSnap(const SimulatorView& view, SnapOrchestrator snaps, const Vector3f& point,
                                  std::span<const Vector3f> guides) {
    // Objects give only outlines that stand still, and the point is the one thing that moves.
    SnapCollector collector(view, SnapCollector::Moving::Nothing, snaps);
    view.GetProject()->VisitObjects(collector);
    for (const Vector3f& guide : guides) snaps.AddGuides(guide);
    const Vector3f seen = Vector3f::TransformBy(point, snaps.GetViewMatrix());
    // An outline without width or height, both of its corners at the point.
    snaps.AddMovingOutline({{seen.x, seen.y}, {seen.x, seen.y}});
    return snaps.Find();
}

} // namespace UI::Support
