#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"

namespace Model::Operations {

/// Puts a fixture of the library on the floor so that its light is seen: lamps shine upwards, projectors and lasers to
/// the back of the stage, and screens face the audience. Below a selected truss, lamps hang and shine down, and go
/// where it is carried.
struct InsertFixtureOperation {
    static void Run(Base::Project& project, const Base::Fixture& prototype,
                    const Core::Types::Composite::Vector3f& point);
    /// How a new lamp is turned, from one that hangs and shines down.
    static Core::Types::Composite::Matrix4f GetTurn(const Base::LightingFixture& lamp, bool hangs);
};

} // namespace Model::Operations
