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

    Part Floor = AddPart(0x210001, u"Floor", Surfaces::MappedMaterial, {.color = u"FloorColor"});
    Part Walls = AddPart(0x210002, u"Walls", Surfaces::Material, {.color = u"WallColor"});
    Parameter<float> Width{this, 0x210003, u"Width", 15.0f};
    Parameter<float> Height{this, 0x210004, u"Height", 7.0f};
    Parameter<float> Depth{this, 0x210005, u"Depth", 15.0f};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
