#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A theatre's stage behind a wall with an opening, and an apron before it. The side of the wall towards the audience
/// is the plane z = 0.
class Proscenium final : public WizardOf<Proscenium> {
  public:
    static constexpr uint32_t ClassCode = 0x280000;
    static constexpr uint32_t Kind = 9;
    static constexpr auto TreeName = u"Proscenium";
    using WizardOf::WizardOf;

    Part Floor = AddPart(0x280001, u"Floor", Surfaces::MappedMaterial, {.color = u"FloorColor"});
    Part Walls = AddPart(0x280002, u"Walls", Surfaces::Material, {.color = u"WallColor"});
    // Of the floor behind the wall; the wall is as wide, and this high.
    Parameter<float> StageWidth{this, 0x280003, u"StageWidth", 20.0f};
    Parameter<float> StageDepth{this, 0x280004, u"StageDepth", 20.0f};
    Parameter<float> StageHeight{this, 0x280005, u"StageHeight", 8.0f};
    // Of the opening.
    Parameter<float> ThrustWidth{this, 0x280006, u"ThrustWidth", 16.0f};
    Parameter<float> ThrustDepth{this, 0x280007, u"ThrustDepth", 2.0f};
    Parameter<float> ThrustHeight{this, 0x280008, u"ThrustHeight", 6.0f};
    Parameter<float> ApronWidth{this, 0x280009, u"ApronWidth", 12.0f}; ///< at its front
    Parameter<float> ApronDepth{this, 0x28000A, u"ApronDepth", 4.0f};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
