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

    Part Common = AddCommonPart(0x230001);
    Parameter<float> Width{this, 0x230002, u"Width", 4.0f};
    Parameter<float> Height{this, 0x230003, u"Height", 2.5f};
    Parameter<float> WaveLength{this, 0x230004, u"WaveLength", 0.3f}; ///< from a crest to the next trough

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
