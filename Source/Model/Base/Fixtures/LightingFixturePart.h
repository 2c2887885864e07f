#pragma once

#include "Model/Base/Fixtures/LightingFixtureBody.h"
#include "Model/Base/Stored.h"

namespace Model::Base {

/// A base, yoke, head or lens tube: a body that stands in the fixture or turns on another part about an axis.
class LightingFixturePart final : public Stored<LightingFixturePart, ProjectItem> {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Matrix4f = Core::Types::Composite::Matrix4f;

    static constexpr uint32_t ClassCode = 0x410000;
    static constexpr auto TreeName = u"FixturePart";

    enum class Axes : int32_t { None, Pan, Tilt, Pitch };

    explicit LightingFixturePart(Project* project)
        : Stored(project, ClassCode) {}

    DocumentNodeProperty<LightingFixtureBody> Body{this, 0x410001, std::make_unique<LightingFixtureBody>(GetProject())};
    // Derived and never stored.
    DocumentProperty<Matrix4f> MountTransformation{this, 0x410002}; ///< of an accessory, where it is mounted
    DocumentProperty<Matrix4f> HostTransformation{this, 0x410003};  ///< where a part starts that stands on no other
    DocumentProperty<Matrix4f> PoseTransformation{this, 0x410004};  ///< from the part to the fixture

    int32_t HostPartIndex = -1; ///< of the fixture's parts; -1 for one that stands in the fixture
    Axes HostAxis = Axes::None;
    int32_t HostAxisIndex = 0; ///< which of the fixture's axes, from 1 to 255; 0 for none
    // In the frame of the host part. The body has its place at the origin.
    Vector3f HostAxisOrigin;
    Vector3f HostAxisDirection;
    float HostAxisRange = 0;   ///< degrees
    float HostAxisMinTime = 0; ///< seconds for the whole range

    /// Once the fields are there.
    void BuildBody(int32_t powerConnectorLocation) { Body->Build(HostAxisOrigin, powerConnectorLocation); }
    std::unique_ptr<LightingFixturePart> Clone(Project* target) const;

    // The fixture builds the bodies of what it has read.
    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
    void FinishReading();
};

} // namespace Model::Base
