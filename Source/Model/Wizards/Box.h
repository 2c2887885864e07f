/*
 * Describes a block by three measures and a single part, whose geometry Build makes from them.
 */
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

    // The part and the measures take the codes that follow ClassCode, 0x220001 to 0x220004, each
    // used once in this class.
    Part Common = AddCommonPart(0x220001);
    Parameter<float> Width{this, 0x220002, u"Width", 2.0f};
    Parameter<float> Height{this, 0x220003, u"Height", 2.0f};
    Parameter<float> Depth{this, 0x220004, u"Depth", 2.0f};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart&) const override {
        builder.AddBox({Width, Height, Depth});
        builder.RefineEdges(0.1f, false);
    }
};

} // namespace Model::Wizards
