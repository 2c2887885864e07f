#include "Model/Base/Fixtures/FixtureAnnotation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Plots::PlotStyle;

namespace {
constexpr float Distance = 1.55f;
constexpr Vector2f BlockMargin{0.23f, 0.11f};
} // namespace

FixtureAnnotation::FixtureAnnotation(Fixture* owner, Modes mode)
    : Annotation(owner, {.margin = mode == Modes::Unit ? BlockMargin * 0.5f : BlockMargin,
                         .distance = Distance,
                         .shown = &PlotStyle::LightingFixtureUnit})
    , fixture_(*owner)
    , mode_(mode) {}

Matrix4f FixtureAnnotation::GetRotation(PlotView view) const {
    return mode_ == Modes::Unit ? fixture_.GetPlotSymbolRotation(view) : Matrix4f();
}

Matrix4f FixtureAnnotation::GetAnchorRotation(PlotView view) const {
    return fixture_.GetPlotSymbolRotation(view);
}

std::vector<FixtureAnnotation::Line> FixtureAnnotation::GetLines(PlotView view, const PlotStyle* style,
                                                                 const TextMetrics* metrics) const {
    using enum Line::Shapes;
    const float textSize = GetTextSize(style);
    const PlotSymbol* symbol = fixture_.PlotSymbol.Get();
    std::vector<Line> lines;
    auto isShown = [&](const String& text, auto shown) { return !text.IsEmpty() && (!style || style->*shown); };
    if (mode_ == Modes::Unit) {
        if (isShown(fixture_.Unit, &PlotStyle::LightingFixtureUnit)) {
            const float y = symbol ? -symbol->FixtureInstrumentNumberY : 0;
            lines.push_back({fixture_.Unit, Rectangle, {0, y, 0}, MeasureText(fixture_.Unit, metrics, textSize)});
        }
        return lines;
    }

    const PlotTexts texts = fixture_.GetLabelInfo(view);
    const Vector3f anchor =
        fixture_.GetLabelOffset(view) * (fixture_.PlotSymbolScale * (style ? style->SymbolScale.Get() : 1.0f));
    float bottom = anchor.y;
    if (texts.verticalPosition != 0 && symbol) bottom += symbol->GetAnnotationAnchor().y - texts.verticalPosition;
    auto add = [&](const String& text, auto shown, Line::Shapes shape, auto measure) {
        if (!isShown(text, shown)) return;
        if (!lines.empty()) bottom += 0.45f * textSize;
        const Vector2f size = (this->*measure)(text, metrics, textSize);
        lines.push_back({text, shape, {anchor.x, bottom + size.y / 2, anchor.z}, size});
        bottom += size.y;
    };
    add(texts.circuit, &PlotStyle::LightingFixtureCircuit, Tag, &Annotation::MeasureTagText);
    add(texts.patch, &PlotStyle::LightingFixturePatch, Rectangle, &Annotation::MeasureText);
    add(texts.channel, &PlotStyle::LightingFixtureChannel, Circle, &Annotation::MeasureCircleText);
    return lines;
}

BoundingBox FixtureAnnotation::GetLabelExtent(const ExtentView& view, const Matrix4f& labelMatrix) const {
    BoundingBox extent;
    for (const Line& line : GetLines(view.view, view.style, view.textMetrics)) {
        for (float x : {-0.5f, 0.5f}) {
            for (float y : {-0.5f, 0.5f}) {
                const Vector3f corner = line.center + Vector3f{x * line.size.x, y * line.size.y, 0};
                extent.Include(Vector3f::TransformBy(corner, labelMatrix));
            }
        }
    }
    return extent;
}

} // namespace Model::Base
