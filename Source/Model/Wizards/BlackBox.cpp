/*
 * Builds a room's floor and its walls as two separate parts, with textures centred on the origin.
 */
#include "Model/Wizards/BlackBox.h"

namespace Model::Wizards {

void BlackBox::Build(BodyModelBuilder& builder, const WizardPart& part) const {
    const float x = Width / 2, z = Depth / 2, height = Height;
    if (&part == Floor.Get()) {
        builder.AddQuad({{x, 0, -z}, {x, 0, z}, {-x, 0, z}, {-x, 0, -z}}, {{x, z}, {x, -z}, {-x, -z}, {-x, z}});
        return;
    }
    // Each wall runs in the direction that turns its face inwards; with its ends swapped it would
    // face outwards.
    builder.AddWall({x, 0, z}, {-x, 0, z}, 0, height, -x, x);
    builder.AddWall({-x, 0, -z}, {x, 0, -z}, 0, height, -x, x);
    builder.AddWall({-x, 0, z}, {-x, 0, -z}, 0, height, -z, z);
    builder.AddWall({x, 0, -z}, {x, 0, z}, 0, height, -z, z);
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
