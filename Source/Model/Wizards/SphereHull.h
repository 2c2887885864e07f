#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A shell cut from an ellipsoid about its origin, such as a dome or a half of one.
class SphereHull final : public WizardOf<SphereHull> {
  public:
    static constexpr uint32_t ClassCode = 0x2A0000;
    static constexpr uint32_t Kind = 13;
    static constexpr auto TreeName = u"SphereHull";
    using WizardOf::WizardOf;

    Part Common = AddCommonPart(0x2A0001);
    // The diameters of the ellipsoid.
    Parameter<float> Height{this, 0x2A0002, u"Height", 2.0f};
    Parameter<float> Width{this, 0x2A0003, u"Width", 2.0f};
    Parameter<float> Depth{this, 0x2A0004, u"Depth", 2.0f};
    Parameter<float> Thickness{this, 0x2A0005, u"Thickness", 0.01f}; ///< twice that of the wall
    // Degrees: about the vertical from +z towards -x, and from the top down.
    Parameter<float> Rotation{this, 0x2A0006, u"Rotation", 90.0f, Expression::Angle};
    Parameter<float> HeightRotation{this, 0x2A0007, u"HeightRotation", 90.0f, Expression::Angle};
    Parameter<float> HeightRotationOffset{this, 0x2A0008, u"HeightRotationOffset", 0.0f,
                                          Expression::Angle}; ///< where the shell begins
    Parameter<int32_t> RotationSections{this, 0x2A0009, u"RotationSections", 15};
    Parameter<int32_t> HeightRotationSections{this, 0x2A000A, u"HeightRotationSections", 15};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
    Vector3f GetSurfacePoint(const Vector3f& direction, bool inner) const;
};

} // namespace Model::Wizards
