#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A column, pipe or cone that stands about its origin.
class Cylinder final : public WizardOf<Cylinder> {
  public:
    static constexpr uint32_t ClassCode = 0x240000;
    static constexpr uint32_t Kind = 5;
    static constexpr auto TreeName = u"Cylinder";
    using WizardOf::WizardOf;

    Part Common = AddCommonPart(0x240001);
    Parameter<float> StartDiameter{this, 0x240002, u"StartDiameter", 1.0f}; ///< at the bottom
    Parameter<float> EndDiameter{this, 0x240003, u"EndDiameter", 1.0f};
    Parameter<float> Length{this, 0x240004, u"Length", 2.0f};
    Parameter<int32_t> Sections{this, 0x240005, u"Sections", 10};
    Parameter<float> Ovality{this, 0x240006, u"Ovality", 0.0f, Expression::Percentage}; ///< 0 is round, 1 is flat
    Parameter<float> CutAway{this, 0x240007, u"CutAway", 0.0f, Expression::Percentage}; ///< of the turn

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
