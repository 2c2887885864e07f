/*
 * Composes the label of a truss from its unit and the details that its switches ask for, and finds
 * where plots place it. Both are computed from the truss on request, so nothing here needs
 * updating when it changes.
 */
#include "Model/Base/Trusses/TrussAnnotation.h"

#include "Model/Base/Trusses/Truss.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using namespace Core;
using Types::String;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

// The truss creates its label before its own later fields exist, so this class just keeps the
// reference.
TrussAnnotation::TrussAnnotation(Truss* owner)
    : Annotation(owner, {.distance = 1.5f, .shown = &Plots::PlotStyle::TrussAnnotations})
    , truss_(*owner) {}

String TrussAnnotation::GetText() const {
    String text = truss_.Unit;
    // The separator is left out while the text is empty, so a truss without a unit doesn't start
    // with a comma.
    auto append = [&](const char16_t* separator, const String& part) {
        if (!text.IsEmpty()) text = text + separator;
        text = text + part;
    };
    if (!truss_.Annotation.Get().IsEmpty()) append(u", ", truss_.Annotation);
    if (truss_.ShowType) {
        const String &name = truss_.ShortName, &part = truss_.Part;
        const String given = name.IsEmpty() || part.IsEmpty() ? name + part : name + u" " + part;
        const TrussType* type = TrussType::Find(truss_.Type);
        append(u", ", given.IsEmpty() && type ? type->GetName() : given);
    }
    if (truss_.ShowDimensions) append(u", ", truss_.GetDimensionsText());
    if (truss_.ShowTrimHeight) {
        // The trim height is the lowest point of the body as placed in the scene; a body without
        // valid bounds adds none.
        BoundingBox bounds = truss_.Body->GetBounds(truss_.Transformation);
        if (bounds.valid) {
            append(u" ", u"@"_s + FormatLength(bounds.minimum.y, truss_.TrimHeightPrecision, truss_.TrimHeightUnit));
        }
    }
    return text;
}

Vector3f TrussAnnotation::GetLabelOffset(PlotView view, const Plots::PlotStyle*) const {
    const BodyModel* model = truss_.Body->GetModel();
    if (!model) return {};
    // From the truss to where the plot shows its centre, and back into the plane of the label.
    Matrix4f fromLabel = GetLabelPlane(view) * GetRotation(view);
    if (!fromLabel.Invert()) return {};
    // The centre is rotated but not moved, which makes it an offset from the truss's origin.
    return Vector3f::TransformBy(Vector3f::RotateBy(model->CenterPoint, truss_.Transformation), fromLabel);
}

} // namespace Model::Base
