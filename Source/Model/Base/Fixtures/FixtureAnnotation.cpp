/*
 * Lays out the text that a plot draws for a fixture, either its unit alone or a stack of circuit,
 * patch and channel. The mode is fixed at construction and decides the rotation and which lines
 * are built. Each call to GetLines asks the fixture and the style anew and keeps no result, so
 * changes show up at the next call.
 */
#include "Model/Base/Fixtures/FixtureAnnotation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Plots::PlotStyle;

namespace {
constexpr float Distance = 1.55f;
// The gap grows with the text: at a size of 2 it is 0.9.
constexpr float LineGap = 0.45f; // in parts of the text's size
constexpr Vector2f BlockMargin{0.23f, 0.11f};
} // namespace

// The owner is dereferenced at once and kept as a reference, so it must not be null and must
// outlive the annotation.
FixtureAnnotation::FixtureAnnotation(Fixture* owner, Modes mode)
    : Annotation(owner, {.margin = mode == Modes::Unit ? BlockMargin * 0.5f : BlockMargin,
                         .distance = Distance,
                         .distanceFollowsObject = mode == Modes::PlotBlock,
                         .shown = &PlotStyle::LightingFixtureUnit})
    , fixture_(*owner)
    , mode_(mode) {}

Matrix4f FixtureAnnotation::GetRotation(PlotView view) const {
    return mode_ == Modes::Unit ? fixture_.GetPlotSymbolRotation(view) : Matrix4f();
}

Matrix4f FixtureAnnotation::GetAnchorRotation(PlotView view) const {
    return fixture_.GetPlotSymbolRotation(view);
}

std::vector<Annotation::Line> FixtureAnnotation::GetLines(PlotView view, const PlotStyle* style,
                                                          const TextMetrics* metrics) const {
    using enum Line::Shapes;
    const float textSize = GetTextSize(style);
    const PlotSymbol* symbol = fixture_.PlotSymbol.Get();
    std::vector<Line> lines;
    // An empty text is never shown. Without a style every other text is; with one, the flag that
    // the caller names decides.
    auto isShown = [&](const String& text, auto shown) { return !text.IsEmpty() && (!style || style->*shown); };
    if (mode_ == Modes::Unit) {
        const String& unit = fixture_.Unit;
        if (isShown(unit, &PlotStyle::LightingFixtureUnit)) {
            const float y = symbol ? -symbol->FixtureInstrumentNumberY : 0;
            const auto shape = Style == Styles::Transparent ? Text : Rectangle;
            lines.push_back({unit, shape, {0, y}, MeasureText(unit, metrics, textSize), textSize});
        }
        return lines;
    }

    const PlotTexts texts = fixture_.GetLabelInfo(view);
    // Housings are drawn as large as they are.
    const bool isSymbol = fixture_.IsPlotSymbolUsed(view);
    // With a symbol scale of 2 and a style scale of 0.5 the factor is 1; a missing style counts as
    // 1.
    const float scale = isSymbol ? fixture_.PlotSymbolScale * (style ? style->SymbolScale.Get() : 1.0f) : 1.0f;
    const Vector3f anchor = fixture_.GetLabelOffset(view) * scale;
    float y = anchor.y;
    if (symbol) y += symbol->GetOffsetBelow(texts.verticalPosition);
    auto add = [&](const String& text, auto shown, Line::Shapes shape, auto measure) {
        if (!isShown(text, shown)) return;
        // Only between lines that are shown, so a hidden circuit leaves no gap above the patch.
        if (!lines.empty()) y += LineGap * textSize;
        const Vector2f size = (this->*measure)(text, metrics, textSize);
        // Here y is the top edge of the line, while the position stored is its centre. From 0,
        // with two texts of height 1 and size 1, the centres lie at 0.5 and 1.95.
        lines.push_back({text, shape, {anchor.x, y + size.y / 2}, size, textSize});
        y += size.y;
    };
    // The order of the calls is the order down the page, as each one moves y on.
    add(texts.circuit, &PlotStyle::LightingFixtureCircuit, Tag, &Annotation::MeasureTagText);
    add(texts.patch, &PlotStyle::LightingFixturePatch, Rectangle, &Annotation::MeasureText);
    add(texts.channel, &PlotStyle::LightingFixtureChannel, Circle, &Annotation::MeasureCircleText);
    return lines;
}

} // namespace Model::Base
