/*
 * Works out what a measure's labels say and where they stand. GetLines asks GetText first and
 * gives nothing for an empty text; its offsets are relative to the place that GetRotation finds
 * through GetAnchor. A label keeps only its role: each call derives the rest from the owning
 * measure, so the owner must exist and, for placement, have at least two handles.
 */
#include "Model/Base/Labels/MeasureAnnotation.h"

#include "Core/Types/Expression.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::Degree;
using Core::Types::Expression;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

MeasureAnnotation::MeasureAnnotation(Measure* measure, Roles role)
    : Annotation(measure)
    , role_(role) {}

Measure* MeasureAnnotation::GetMeasure() const {
    return static_cast<Measure*>(GetOwner());
}

uint32_t MeasureAnnotation::GetSegment() const {
    return GetMeasure()->UnitAnnotations.Find(this);
}

// --- text ---

String MeasureAnnotation::GetText() const {
    const Measure& measure = *GetMeasure();
    if (role_ == Roles::Start) return measure.CableStart;
    if (role_ == Roles::End) return measure.CableEnd;

    const String& unit = measure.Unit;
    String value;
    switch (measure.type) {
    case Measure::Types::Distance: {
        uint32_t segment = GetSegment();
        // Files may hold more labels than segments.
        if (segment >= measure.Handles.GetCount() - 1) return {};
        // Segment 2 runs from handle 2 to handle 3. A cumulative measure takes the length from
        // handle 0 to handle 3 instead.
        float length = measure.GetLength(measure.Cumulative ? 0 : segment, segment + 1);
        value = Object::FormatLength(length, measure.Precision, measure.LengthUnit);
        break;
    }
    case Measure::Types::Angle: {
        Vector3f vertex = measure.Transformation.Get().GetTranslation();
        // Only the first two handles count; the legs run to them from the measure's own place.
        float angle = Vector3f::AngleBetween(measure.Handles[0]->GetPosition() - vertex,
                                             measure.Handles[1]->GetPosition() - vertex);
        value = Expression::FormatValue(angle / Degree, Expression::Angle);
        break;
    }
    case Measure::Types::Cable: {
        String text = unit;
        // The comma goes in only after earlier text, so an empty unit leaves none in front.
        auto append = [&](const String& part) { text = text.IsEmpty() ? part : text + u", " + part; };
        if (measure.ShowCableType && !measure.CableType.Get().IsEmpty()) append(measure.CableType);
        append(Expression::FormatValue(measure.GetCableLength(), Expression::Length));
        return text;
    }
    default:
        return unit;
    }
    return unit.IsEmpty() ? value : unit + u" " + value;
}

// --- placement ---

Vector3f MeasureAnnotation::GetAnchor() const {
    const auto& handles = GetMeasure()->Handles;
    uint32_t last = handles.GetCount() - 1;
    if (role_ == Roles::Start) return handles[0]->GetPosition();
    if (role_ == Roles::End) return handles[last]->GetPosition();
    // Surplus labels are held to the last segment, which keeps segment + 1 in range: with three
    // handles, label 5 uses segment 1.
    uint32_t segment = std::min(GetSegment(), last - 1);
    return (handles[segment]->GetPosition() + handles[segment + 1]->GetPosition()) * 0.5f;
}

Matrix4f MeasureAnnotation::GetRotation(PlotView view) const {
    const Measure& measure = *GetMeasure();
    Matrix4f rotation = Annotation::GetRotation(view);
    if (measure.type == Measure::Types::Angle) return rotation;
    return rotation * Matrix4f::Translation(GetAnchor() - measure.Transformation.Get().GetTranslation());
}

std::vector<Annotation::Line> MeasureAnnotation::GetLines(PlotView view, const Plots::PlotStyle* style,
                                                          const TextMetrics* metrics) const {
    const String text = GetText();
    if (text.IsEmpty() || (style && !style->MeasurementAnnotations)) return {};
    const float mark = Handle::GetMarkSize(style);
    const float height = style ? style->MeasurementTextSize : 0.086f;
    // Metrics give the width for a height of 1, hence the factor.
    const float width = metrics ? metrics->MeasureWidth(text) * height : 0;

    float center = 0, top = 0;
    const Measure::Types type = GetMeasure()->type;
    if (type == Measure::Types::Angle) {
        center = width / 2; // begins at the vertex
    } else if (type == Measure::Types::Ruler) {
        // A height of 0.1 and a mark of 0.2 give -0.215. The text then ends at -0.115, just clear
        // of the mark's half size of 0.1.
        top = -(1.15f * height + 0.5f * mark);
    } else if (type == Measure::Types::Cable && role_ != Roles::Unit) {
        // The text's inner edge stays 0.2 marks from the cable's end whatever the width: a mark of
        // 0.2 and a width of 0.4 give 0.24, negated at the start.
        center = (0.2f * mark + width / 2) * (role_ == Roles::Start ? -1.0f : 1.0f);
        top = -0.5f * mark;
    }
    return {{text, Line::Shapes::Text, {center, top + height / 2}, {width, height}, height}};
}

} // namespace Model::Base
