#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// The left half of a wall piece with an arched opening: from its outer edge to the opening's middle, which is x = 0.
class Arch final : public WizardOf<Arch> {
  public:
    static constexpr uint32_t ClassCode = 0x200000;
    static constexpr uint32_t Kind = 1;
    static constexpr auto TreeName = u"Arch";
    using WizardOf::WizardOf;

    Part Common = AddCommonPart(0x200001);
    Parameter<float> OpeningWidth{this, 0x200002, u"OpeningWidth", 3.0f}; ///< of this half
    Parameter<float> ExtraWidth{this, 0x200003, u"ExtraWidth", 0.5f};     ///< of the pillar beside the opening
    Parameter<float> OpeningHeight{this, 0x200004, u"OpeningHeight", 5.0f};
    Parameter<float> ExtraHeight{this, 0x200005, u"ExtraHeight", 0.5f}; ///< of the band above the opening
    Parameter<float> ArchAngle{this, 0x200006, u"ArchAngle", 90.0f, Expression::Angle}; ///< that the curve sweeps
    Parameter<float> Depth{this, 0x200007, u"Depth", 1.0f};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
