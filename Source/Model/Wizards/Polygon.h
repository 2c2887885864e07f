#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A slab of any outline, whose middle lies in the plane y = 0.
class Polygon final : public WizardOf<Polygon> {
  public:
    static constexpr uint32_t ClassCode = 0x510000;
    static constexpr uint32_t Kind = 15;
    static constexpr auto Name = u"Polygon"; // trees don't know it
    using WizardOf::WizardOf;
    using Points = Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector2f>;

    /// A square of 2 m, for the user to shape.
    static std::unique_ptr<Polygon> Create(Base::Project* project);

    Part Top = AddPart(0x510001, u"Top", Surfaces::MappedMaterial, {.material = u"Top"});
    Part Bottom = AddPart(0x510002, u"Bottom", Surfaces::MappedMaterial, {.material = u"Bottom"});
    Part Side = AddPart(0x510003, u"Side", Surfaces::MappedMaterial, {.material = u"Side"});
    /// The corners' x and z. The last one joins the first.
    Parameter<Points> Outline{this, 0x510004, u"Outline"};
    Parameter<float> Thickness{this, 0x510005, u"Thickness", 0.5f};

    bool CanWriteStream(const Base::ProjectSerializationContext& context) const override;

  private:
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
    void BuildSide(BodyModelBuilder& builder) const;
};

} // namespace Model::Wizards
