#include "Model/Operations/InsertFixtureOperation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Operations/InsertObjectOperation.h"
#include "Model/Operations/TrussLocator.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Pi;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

/// From a lamp that hangs and shines down.
static Matrix4f GetTurn(const LightingFixture& lamp, bool hangs) {
    using enum LightingFixtureLightSource::Kinds;
    if (lamp.LightSources.IsEmpty()) return {};
    const Matrix4f toTheBack = Matrix4f::RotationX(Pi / 2);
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

static std::optional<Vector3f> FindHookOfSelection(Project& project) {
    for (const Object* object : GetSelectionObjectsOperation::Run(project)) {
        if (object->GetObjectType() != ObjectType::Truss) continue;
        return TrussLocator(project).FindHook(*static_cast<const Truss*>(object));
    }
    return std::nullopt;
}

void InsertFixtureOperation::Run(Project& project, const Fixture& prototype, const Vector3f& point) {
    Vector3f place = point;
    std::unique_ptr<Object> fixture = prototype.Clone(&project);
    if (prototype.GetKind() == Fixture::Kinds::Lighting) {
        const std::optional<Vector3f> hook = FindHookOfSelection(project);
        fixture->Transformation.Load(GetTurn(static_cast<const LightingFixture&>(prototype), hook.has_value()));
        const float height = fixture->GetExtent({}).GetSize().y;
        if (hook) place = *hook - Vector3f{0, TrussLocator::ClampHeight + height, 0};
    }
    InsertObjectOperation::Run(project, std::move(fixture), place);
}

} // namespace Model::Operations
