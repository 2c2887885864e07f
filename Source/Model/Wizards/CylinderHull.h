#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A curved wall that stands about its origin and runs from +x towards +z, such as a cyclorama.
class CylinderHull final : public WizardOf<CylinderHull> {
  public:
    static constexpr uint32_t ClassCode = 0x250000;
    static constexpr uint32_t Kind = 6;
    static constexpr auto TreeName = u"CylinderHull";
    using WizardOf::WizardOf;

    Part Common = AddCommonPart(0x250001);
    Parameter<float> StartHeight{this, 0x250002, u"StartHeight", 2.0f};
    Parameter<float> EndHeight{this, 0x250003, u"EndHeight", 2.0f};
    Parameter<float> StartThickness{this, 0x250004, u"StartThickness", 0.5f};
    Parameter<float> EndThickness{this, 0x250005, u"EndThickness", 0.5f};
    Parameter<float> Rotation{this, 0x250006, u"Rotation", 90.0f, Expression::Angle}; ///< that it covers
    Parameter<float> CenterRadius{this, 0x250007, u"CenterRadius", 2.0f};             ///< to the middle of the wall
    Parameter<int32_t> Sections{this, 0x250008, u"Sections", 10};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
