#include "Model/Operations/InsertFixtureOperation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Operations/InsertObjectOperation.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::Pi;
using Core::Types::Composite::Matrix4f;

/// From a lamp that hangs and shines down.
static Matrix4f GetTurn(const LightingFixture& lamp) {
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
        return Matrix4f::RotationX(Pi);
    }
}

void InsertFixtureOperation::Run(Project& project, const Fixture& prototype,
                                 const Core::Types::Composite::Vector3f& point) {
    std::unique_ptr<Object> fixture = prototype.Clone(&project);
    if (prototype.GetKind() == Fixture::Kinds::Lighting) {
        fixture->Transformation.Load(GetTurn(static_cast<const LightingFixture&>(prototype)));
    }
    InsertObjectOperation::Run(project, std::move(fixture), point);
}

} // namespace Model::Operations
