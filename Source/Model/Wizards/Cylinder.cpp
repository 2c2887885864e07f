/*
 * Brings the parameters into ranges that the shape can have and hands them to the builder as one
 * shape along the y axis, leaving the stored values as they are.
 */
#include "Model/Wizards/Cylinder.h"

namespace Model::Wizards {

void Cylinder::Build(BodyModelBuilder& builder, const WizardPart&) const {
    constexpr float flattest = 0.999f; // the rim of a flat one has no normals
    // A negative count of sections becomes 0 before the cast, which would turn -1 into 4294967295.
    builder.AddShapeBetweenPoints({.start = {0, -Length / 2, 0},
                                   .end = {0, Length / 2, 0},
                                   .startDiameter = std::abs(StartDiameter),
                                   .endDiameter = std::abs(EndDiameter),
                                   .sides = uint32_t(std::max(Sections.Get(), 0)),
                                   .cutAway = std::clamp(CutAway.Get(), 0.0f, 1.0f),
                                   .ovality = std::clamp(Ovality.Get(), 0.0f, flattest),
                                   .closeCut = true});
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
