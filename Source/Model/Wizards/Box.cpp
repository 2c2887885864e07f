/*
 * Passes a block's measures and material by name to a field list, and builds the block from the
 * same measures.
 */
#include "Model/Wizards/Box.h"

namespace Model::Wizards {

void Box::Fields(FieldList& list) {
    list(u"Width", Width);
    list(u"Height", Height);
    list(u"Depth", Depth);
    list.Material(u"Material", *Common.Get());
}

void Box::Build(Base::BodyModelBuilder& builder, const WizardPart&) const {
    builder.AddBox({Width, Height, Depth});
    builder.RefineEdges(0.1f, false);
}

} // namespace Model::Wizards
