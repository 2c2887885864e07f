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

    Base::DocumentNodeProperty<WizardPart> Common{this, 0x2C0001,
                                                  AddPart(WizardPart::CommonRole, WizardPart::Surfaces::Material)};
    Base::DocumentProperty<float> Height{this, 0x2C0002, 3.0f};
    Base::DocumentProperty<float> StartWidth{this, 0x2C0003, 2.0f}; ///< at the bottom
    Base::DocumentProperty<float> EndWidth{this, 0x2C0004, 2.0f};
    Base::DocumentProperty<float> Length{this, 0x2C0005, 5.0f};   ///< of straight stairs
    Base::DocumentProperty<float> Rotation{this, 0x2C0006, 0.0f}; ///< degrees; 0 makes them straight
    Base::DocumentProperty<float> CenterRadius{this, 0x2C0007,
                                               0.5f}; ///< of the inner edge at the bottom, of winding stairs
    Base::DocumentProperty<int32_t> Sections{this, 0x2C0008, 15}; ///< the number of steps
    Base::DocumentProperty<bool> Sides{this, 0x2C0009, true}; ///< steps are blocks down to the floor, not treads alone

  private:
    void Fields(FieldList& list) override;
    void Build(Base::BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
