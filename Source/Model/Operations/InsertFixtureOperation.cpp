/*
 * Places a copy of a library fixture in the project and, if it is a lighting fixture and a
 * selected truss has room, hangs it there. The hanging turn is loaded first, since the extent that
 * decides where the lamp fits depends on it. InsertObjectOperation then stands the copy on the
 * place found, and only after that is it tied to the motion fixture of the truss and arranged on
 * plots. Without a truss or a free place, it goes to the given point.
 */
#include "Model/Operations/InsertFixtureOperation.h"

#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Visitor.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/HangingGesture.h"
#include "Model/Operations/InsertObjectOperation.h"
#include "Model/Operations/TrussLocator.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Pi;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

Matrix4f InsertFixtureOperation::GetTurn(const LightingFixture& lamp, bool hangs) {
    using enum LightingFixtureLightSource::Kinds;
    if (lamp.LightSources.IsEmpty()) return {};
    const Matrix4f toTheBack = Matrix4f::RotationX(Pi / 2);
    // The first light source decides for the whole lamp. Only the default case looks at hangs: the
    // other kinds are turned alike on a truss and on the floor.
    switch (lamp.LightSources[0]->Kind) {
    case VideoProjector:
    case Laser:
        return toTheBack;
    case VideoSurface:
        return toTheBack * Matrix4f::RotationY(Pi);
    default:
        return hangs ? Matrix4f() : Matrix4f::RotationX(Pi);
    }
}

// The first truss in the order of the selection, or null if there is none.
static Truss* FindSelectedTruss(Project& project) {
    const std::vector<Object*> selected = GetSelectionObjectsOperation::Run(project);
    const auto truss = std::ranges::find(selected, ObjectType::Truss, &Object::GetObjectType);
    return truss == selected.end() ? nullptr : static_cast<Truss*>(*truss);
}

/// The point on which a lamp of this extent has to stand to hang on the truss, beside other fixtures.
static std::optional<Vector3f> FindPlaceOn(const Truss& truss, Project& project, BoundingBox extent) {
    constexpr float Clearance = 0.02f; // m
    std::vector<BoundingBox> taken;
    FunctionVisitor collector([&](Object* object) {
        if (object->GetObjectType() != ObjectType::Fixture) return;
        if (const BoundingBox box = object->GetExtent({}); box.valid) taken.push_back(box);
    });
    project.VisitObjects(collector);

    // From the hook to the lamp's origin, so that its top ends ClampHeight below the hook.
    // toBottom goes on to its lowest point, as InsertObjectOperation expects the point to stand
    // on: an extent from -0.4 to 0.1 puts the origin 0.1 and the bottom 0.5 below the clamp.
    const Vector3f toOrigin{0, -TrussLocator::ClampHeight - extent.maximum.y, 0};
    const Vector3f toBottom = toOrigin + Vector3f{0, extent.minimum.y, 0};
    // Only now, as a larger maximum.y would have lowered the lamp by the clearance, too.
    extent.Inflate(Clearance);
    const auto hook = TrussLocator(project).FindHook(truss, [&](const Vector3f& place) {
        BoundingBox box = extent;
        box.minimum += place + toOrigin;
        box.maximum += place + toOrigin;
        return std::ranges::none_of(taken, [&](const BoundingBox& other) { return box.Overlaps(other); });
    });
    return hook ? std::optional(*hook + toBottom) : std::nullopt;
}

void InsertFixtureOperation::Run(Project& project, const Fixture& prototype, const Vector3f& point) {
    Document::WriteTransactionLock lock(&project);
    Vector3f place = point;
    Truss* hold = nullptr;
    std::unique_ptr<Object> fixture = prototype.Clone(&project);
    if (prototype.GetKind() == Fixture::Kinds::Lighting) {
        const auto& lamp = static_cast<const LightingFixture&>(prototype);
        Truss* truss = FindSelectedTruss(project);
        fixture->Transformation.Load(GetTurn(lamp, true));
        const auto hanging = truss ? FindPlaceOn(*truss, project, fixture->GetExtent({})) : std::nullopt;
        if (hanging) {
            place = *hanging;
            hold = truss;
        } else {
            // The turn for hanging is still loaded from the attempt above.
            fixture->Transformation.Load(GetTurn(lamp, false));
        }
    }
    Object* inserted = fixture.get();
    InsertObjectOperation::Run(project, std::move(fixture), place);
    if (!hold) return;
    if (Object* carrier = hold->FindMotionFixture()) inserted->MotionFixture.SetNode(carrier, true);
    HangingGesture::ArrangeWith(*hold, *inserted);
}

} // namespace Model::Operations
