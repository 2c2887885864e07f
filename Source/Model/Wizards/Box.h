#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A block, centred on its origin.
class Box final : public WizardOf<Box> {
  public:
    static constexpr uint32_t ClassCode = 0x220000;
    static constexpr uint32_t Kind = 3;
    static constexpr auto TreeName = u"Box";
    using WizardOf::WizardOf;

    Base::DocumentNodeProperty<WizardPart> Common{
        this, 0x220001, AddPart(WizardPart::CommonRole, WizardPart::Surfaces::MappedMaterial)};
    Base::DocumentProperty<float> Width{this, 0x220002, 2.0f};
    Base::DocumentProperty<float> Height{this, 0x220003, 2.0f};
    Base::DocumentProperty<float> Depth{this, 0x220004, 2.0f};

  private:
    void Fields(FieldList& list) override;
    void Build(Base::BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
