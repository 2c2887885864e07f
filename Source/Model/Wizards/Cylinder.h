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

    Base::DocumentNodeProperty<WizardPart> Common{
        this, 0x240001, AddPart(WizardPart::CommonRole, WizardPart::Surfaces::MappedMaterial)};
    Base::DocumentProperty<float> StartDiameter{this, 0x240002, 1.0f}; ///< at the bottom
    Base::DocumentProperty<float> EndDiameter{this, 0x240003, 1.0f};
    Base::DocumentProperty<float> Length{this, 0x240004, 2.0f};
    Base::DocumentProperty<int32_t> Sections{this, 0x240005, 10};
    Base::DocumentProperty<float> Ovality{this, 0x240006, 0.0f}; ///< 0 is round, 1 is flat
    Base::DocumentProperty<float> CutAway{this, 0x240007, 0.0f}; ///< fraction of the turn that is missing

  private:
    void Fields(FieldList& list) override;
    void Build(Base::BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
