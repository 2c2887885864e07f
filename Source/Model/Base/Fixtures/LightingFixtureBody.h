#pragma once

#include "Core/Types/Color.h"
#include "Model/Base/Archive.h"
#include "Model/Base/Surfaces/Body.h"

namespace Model::Base {

/// The housing of one part of a fixture: a shape of the library with its sizes, or a model of its own. Its length runs
/// along Y, and light leaves most housings downwards.
class LightingFixtureBody final : public Body {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    explicit LightingFixtureBody(Project* project)
        : Body(project) {}

    /// The shapes of the library, by the numbers that files have.
    enum Kinds : uint32_t {
        Box = 0,
        Tube = 1,
        Spot = 2,
        BoxedTube = 20, ///< a tube below a box
        LensTube = 21,  ///< tapers to a lens
        RoundHead = 100,
        LongHead = 101,
        Can = 102,
        Base = 200,
        Yoke = 220,
        BoxBelow = 250,
        TubeBelow = 251,
        Frame = 252, ///< of a scroller
        Scanner = 300
    };
    uint32_t Kind = Box;
    Core::Types::Color Color{48, 48, 48, 0};
    float Width = 0.3f, Height = 0.3f, Length = 0.5f, ApertureWidth = 0.25f; ///< metres
    bool hasCustomGeometry = false;

    /// Makes the model, unless it has one of its own, and finds the points. Owners call it once the fields are there:
    /// with the place of the housing in the fixture, and the side of a base that shows the power connector (0 for
    /// none).
    void Build(const Vector3f& position, int32_t powerConnectorLocation);

    // In the frame of the fixture.
    const Vector3f& GetAperturePoint() const { return aperturePoint_; } ///< where light leaves
    const Vector3f& GetBasePoint() const { return basePoint_; }         ///< the opposite end

    std::unique_ptr<LightingFixtureBody> Clone(Project* target) const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    void AddShape(BodyModelBuilder& builder, int32_t powerConnectorLocation) const;

    Vector3f aperturePoint_, basePoint_;
};

} // namespace Model::Base
