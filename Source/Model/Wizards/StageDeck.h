/*
 * Declares a stage platform, whose deck and support are separate parts with looks of their own,
 * and the measures from which both are built.
 */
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

    Part Deck = AddPart(0x2B0001, u"Deck", Surfaces::MappedMaterial,
                        {.material = u"DeckMaterial", .color = u"DeckColor", .missing = {127, 127, 127}});
    Part Support = AddPart(0x2B0002, u"Support", Surfaces::Material, {.color = u"SupportColor"});
    Parameter<int32_t> DeckShape{this, 0x2B0003, u"DeckShape", 0}; ///< 0 is rectangular; of others nothing is built
    Parameter<float> DeckWidth{this, 0x2B0004, u"DeckWidth", 2.0f};
    Parameter<float> DeckDepth{this, 0x2B0005, u"DeckDepth", 1.0f};
    Parameter<float> DeckThickness{this, 0x2B0006, u"DeckThickness", 0.1f};
    // From the floor to the walking surface; the thickness of the deck is taken out of it, not
    // added.
    Parameter<float> TotalHeight{this, 0x2B0007, u"TotalHeight", 1.0f};
    Parameter<float> Weight{this, 0x2B0008, u"", 30.0f, Expression::Weight, ParameterBase::OnlyStored};

  private:
    // Replaces the list that Wizard makes and doesn't call it. A new parameter or part has to be
    // added there as well, or it is left out of both the stream and the tree.
    void Fields(FieldList& list) override;
    void Build(BodyModelBuilder& builder, const WizardPart& part) const override;
};

} // namespace Model::Wizards
