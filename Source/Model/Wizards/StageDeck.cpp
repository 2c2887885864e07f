/*
 * Builds a rectangular platform: the deck is a thin sheet, the support a board below it and four
 * legs. Heights are worked down from TotalHeight, so a thicker deck doesn't stand higher. Fields
 * sets the order in which the values are stored.
 */
#include "Model/Wizards/StageDeck.h"

namespace Model::Wizards {

using Core::Types::Composite::Matrix4f;

void StageDeck::Fields(FieldList& list) {
    list(DeckShape);
    list(DeckWidth);
    list(DeckDepth);
    list(DeckThickness);
    list(*Deck.Get());
    list(*Support.Get());
    list(TotalHeight);
    list.StreamOnly(230000003, Weight);
}

void StageDeck::Build(BodyModelBuilder& builder, const WizardPart& part) const {
    constexpr float surface = 0.01f, legDiameter = 0.06f, legInset = 0.04f;
    if (DeckShape != 0) return;
    const float underSurface = TotalHeight - surface;
    auto addBoard = [&](float bottom, float thickness) {
        Base::BodyModelBuilder::TransformationScope scope(builder, Matrix4f::Translation(0, bottom + thickness / 2, 0));
        builder.AddBox({DeckWidth, thickness, DeckDepth});
    };
    if (&part == Deck.Get()) {
        addBoard(underSurface, surface);
    } else {
        // DeckThickness includes the sheet: with the defaults the sheet lies from 0.99 to 1 and
        // this board from 0.9 to 0.99. A deck no thicker than the sheet gets no board.
        const float thickness = DeckThickness - surface;
        if (thickness > 0) addBoard(underSurface - thickness, thickness);
        const float x = DeckWidth / 2 - legInset, z = DeckDepth / 2 - legInset;
        for (auto [legX, legZ] : {std::pair(-x, z), {-x, -z}, {x, -z}, {x, z}}) {
            // The legs run up through the board to the sheet, which covers their upper ends, so
            // the start cap is left out.
            builder.AddShapeBetweenPoints({.start = {legX, underSurface, legZ},
                                           .end = {legX, 0, legZ},
                                           .startDiameter = legDiameter,
                                           .endDiameter = legDiameter,
                                           .startCap = false});
        }
    }
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
