#pragma once

#include "Core/Types/Color.h"
#include "Model/Base/Surfaces/Body.h"

namespace Model::Base {

/// What is mounted on the front of a housing. The fixture fills in the fields and has it built; it is never stored.
class LightingFixtureAccessoryBody final : public Body {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    enum class Kinds : uint32_t { None, TopHat, HalfTopHat, ShortTopHat, BarnDoors, Hood };

    explicit LightingFixtureAccessoryBody(Project* project)
        : Body(project) {}

    Kinds Kind = Kinds::None;
    Core::Types::Color Color;
    Vector3f Position; ///< the housing's aperture
    float Width = 0, Height = 0;
    float LeafValues[4] = {}; ///< of barn doors: 0 is wide open, 1 closed as far as it goes
    float Rotation = 0;       ///< degrees

    void BuildGeometry();
};

} // namespace Model::Base
