#pragma once

#include "Model/Wizards/WizardOf.h"

namespace Model::Wizards {

/// A platform on four legs. Its floor is the origin.
class StageDeck final : public WizardOf<StageDeck> {
  public:
    static constexpr uint32_t ClassCode = 0x2B0000;
    static constexpr uint32_t Kind = 12;
    static constexpr auto TreeName = u"StageDeck";
    static constexpr auto VisitorOperation = &Base::ProjectVisitor::VisitStageDeck;
    using WizardOf::WizardOf;

    Base::DocumentNodeProperty<WizardPart> Deck{this, 0x2B0001,
                                                AddPart(0x2B0001, WizardPart::Surfaces::MappedMaterial)};
    Base::DocumentNodeProperty<WizardPart> Support{this, 0x2B0002, AddPart(0x2B0002, WizardPart::Surfaces::Material)};
    Base::DocumentProperty<int32_t> DeckShape{this, 0x2B0003, 0}; ///< 0 is rectangular; of others nothing is built
    Base::DocumentProperty<float> DeckWidth{this, 0x2B0004, 2.0f};
    Base::DocumentProperty<float> DeckDepth{this, 0x2B0005, 1.0f};
    Base::DocumentProperty<float> DeckThickness{this, 0x2B0006, 0.1f};
    Base::DocumentProperty<float> TotalHeight{this, 0x2B0007, 1.0f};
    Base::DocumentProperty<float> Reserved{this, 0x2B0008, 30.0f}; ///< kept for other versions of the program

  private:
    void Fields(FieldList& list) override;
    void Build(Base::BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
