#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A hanging cloth, centred on its origin, whose folds are a sine wave. Its front is the side of +z.
class Curtain final : public WizardOf<Curtain> {
  public:
    static constexpr uint32_t ClassCode = 0x230000;
    static constexpr uint32_t Kind = 4;
    static constexpr auto TreeName = u"Curtain";
    using WizardOf::WizardOf;

    Base::DocumentNodeProperty<WizardPart> Common{
        this, 0x230001, AddPart(WizardPart::CommonRole, WizardPart::Surfaces::MappedMaterial)};
    Base::DocumentProperty<float> Width{this, 0x230002, 4.0f};
    Base::DocumentProperty<float> Height{this, 0x230003, 2.5f};
    Base::DocumentProperty<float> WaveLength{this, 0x230004, 0.3f}; ///< from a crest to the next trough

  private:
    void Fields(FieldList& list) override;
    void Build(Base::BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
