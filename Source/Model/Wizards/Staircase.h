#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// Steps that rise towards -z, or wind about the origin.
class Staircase final : public WizardOf<Staircase> {
  public:
    static constexpr uint32_t ClassCode = 0x2C0000;
    static constexpr uint32_t Kind = 11;
    static constexpr auto TreeName = u"Staircase";
    using WizardOf::WizardOf;

    Part Common = AddCommonPart(0x2C0001, Surfaces::Material, {.color = u"Color"});
    Parameter<float> Height{this, 0x2C0002, u"Height", 3.0f};
    Parameter<float> StartWidth{this, 0x2C0003, u"StartWidth", 2.0f}; ///< at the bottom
    Parameter<float> EndWidth{this, 0x2C0004, u"EndWidth", 2.0f};
    Parameter<float> Length{this, 0x2C0005, u"Length", 5.0f};                        ///< of straight stairs
    Parameter<float> Rotation{this, 0x2C0006, u"Rotation", 0.0f, Expression::Angle}; ///< 0 makes them straight
    Parameter<float> CenterRadius{this, 0x2C0007, u"CenterRadius",
                                  0.5f}; ///< of the inner edge at the bottom, of winding stairs
    Parameter<int32_t> Sections{this, 0x2C0008, u"Sections", 15}; ///< the number of steps
    Parameter<bool> Sides{this, 0x2C0009, u"Sides", true}; ///< steps are blocks down to the floor, not treads alone

  private:
    void Fields(FieldList& list) override;
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
