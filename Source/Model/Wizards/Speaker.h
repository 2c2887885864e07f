/*
 * Declares a loudspeaker's cabinet: four measures that shape it, and two parts, so that the front
 * can have a mapped material apart from the rest.
 */
#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A loudspeaker's cabinet, centred on its origin, whose front faces +z.
class Speaker final : public WizardOf<Speaker> {
  public:
    static constexpr uint32_t ClassCode = 0x290000;
    static constexpr uint32_t Kind = 10;
    static constexpr auto TreeName = u"Speaker";
    using WizardOf::WizardOf;

    Part Cabinet = AddPart(0x290001, u"Cabinet", Surfaces::Material, {.color = u"CabinetColor"});
    Part Front = AddPart(0x290002, u"Front", Surfaces::MappedMaterial, {.color = u"FrontColor"});
    // Wizard::Fields lists parameters as they are declared, so this one comes before BackWidth
    // despite its higher identifier. The geometry key sorts by identifier instead.
    Parameter<float> FrontWidth{this, 0x290004, u"FrontWidth", 0.54f};
    Parameter<float> BackWidth{this, 0x290003, u"BackWidth", 0.34f};
    Parameter<float> Height{this, 0x290005, u"Height", 0.91f};
    Parameter<float> Depth{this, 0x290006, u"Depth", 0.76f};

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
