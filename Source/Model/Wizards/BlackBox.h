#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A room open at the top: a floor about the origin and four walls, all seen from inside.
class BlackBox final : public WizardOf<BlackBox> {
  public:
    static constexpr uint32_t ClassCode = 0x210000;
    static constexpr uint32_t Kind = 2;
    static constexpr auto TreeName = u"BlackBox";
    using WizardOf::WizardOf;

    Base::DocumentNodeProperty<WizardPart> Floor{this, 0x210001,
                                                 AddPart(0x210001, WizardPart::Surfaces::MappedMaterial)};
    Base::DocumentNodeProperty<WizardPart> Walls{this, 0x210002, AddPart(0x210002, WizardPart::Surfaces::Material)};
    Base::DocumentProperty<float> Width{this, 0x210003, 15.0f};
    Base::DocumentProperty<float> Height{this, 0x210004, 7.0f};
    Base::DocumentProperty<float> Depth{this, 0x210005, 15.0f};

  private:
    void Fields(FieldList& list) override;
    void Build(Base::BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
