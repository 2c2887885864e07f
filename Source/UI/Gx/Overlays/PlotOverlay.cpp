/*
 * Turns a project's symbols, fixtures and annotations into lines, triangles and glyphs for flat
 * views and for picking. Update notes the objects as raw pointers. Draw walks them in that order
 * and hands each to its own method, which asks GetPen for colours, place and pick number and adds
 * primitives to the buffer behind target_, and the renderer draws that buffer once at the end. So
 * target_ has to be chosen before anything is added, and Update has to run again before Draw once
 * a noted object is gone. Layers decide what covers what: symbols take 0 to 2, labels start at
 * LabelLayer.
 */
#include "UI/Gx/Overlays/PlotOverlay.h"

#include "External/EarcutHelper.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"
#include "UI/Gx/ObjectPicks.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"
#include "UI/Gx/Overlays/ViewColors.h"

namespace UI::Gx {

using Core::Types::Degree;
using Core::Types::Pi;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::Annotation;
using Model::Base::Fixture;
using Model::Base::LightingFixture;
using Model::Base::Object;
using Model::Base::ObjectType;
using Model::Base::PlotSymbol;
using Model::Base::PlotTexts;
using Model::Base::PlotView;
using Model::Base::Symbol;
using Model::Plots::PlotStyle;

namespace {

/// Metres above their objects, so that nothing hides them in views from the top.
constexpr float SymbolLift = 1.5f;
/// The lines that lead from a symbol to its labels run just below both.
constexpr float LeaderDepth = 0.05f;
/// Symbols use those below.
constexpr uint32_t LabelLayer = 3;

// Without a style everything counts as shown; otherwise the flag that the member pointer selects
// decides.
bool IsShown(const PlotStyle* style, Model::Base::DocumentProperty<bool> PlotStyle::*what) {
    return !style || (style->*what).Get();
}

/// Whether what is written along the frame's x reads from right to left, or downwards.
bool ReadsBackwards(const Matrix4f& frame, const Matrix4f& view) {
    // The tolerance keeps upright text from flipping on rounding errors: with x at 0.0004 only y
    // decides, so (0, 1) reads upwards and stays, while (0, -1) reads downwards and is turned.
    constexpr float tolerance = 1e-3f;
    const Vector3f direction = Vector3f::RotateBy(frame.GetAxis(0), view).Normalized();
    return direction.x < -tolerance || (direction.x < tolerance && direction.y < 0);
}

} // namespace

PlotOverlay::PlotOverlay(const GlobalResources& resources)
    : renderer_(resources)
    , font_(PrimitiveFont::Create(PrimitiveFont::SceneHeight)) {}

// The list is rebuilt from scratch, so objects that have left the project drop out. Its order is
// the order of the visit, and Draw keeps it.
void PlotOverlay::Update(Model::Base::Project& project) {
    objects_.clear();
    Model::Base::FunctionVisitor visitor([&](Object* object) {
        const ObjectType type = object->GetObjectType();
        if (type == ObjectType::Fixture || type == ObjectType::Symbol || type == ObjectType::Annotation) {
            objects_.push_back(object);
        }
    });
    project.VisitObjects(visitor);
}

void PlotOverlay::Draw(RenderCommandEncoder& encoder, const RenderingContext& context) {
    // Both selection passes draw pick numbers instead of colours; only the rectangle one also has
    // the renderer mark the grid.
    const bool marksGrid = context.pass == PassType::RectangleSelection;
    const bool isPicking = marksGrid || context.pass == PassType::Selection;
    const bool takesPart = isPicking || context.pass == PassType::Design || context.pass == PassType::PlotOrigins;
    if (!takesPart || !font_) return;
    // The two buffers differ in their lines: buffer_ holds wide ones, pickBuffer_ plain ones of
    // two vertices.
    target_ = isPicking ? &pickBuffer_ : &buffer_;
    for (Object* object : objects_) {
        if (object->GetObjectType() == ObjectType::Symbol) DrawPlacedSymbol(context, static_cast<Symbol&>(*object));
        // Placed symbols come before this check because they appear in views that aren't aligned
        // plots too; labels and fixtures don't.
        if (!context.IsAlignedPlot()) continue;
        if (object->GetObjectType() == ObjectType::Annotation) DrawLabel(context, static_cast<Annotation&>(*object));
        if (object->GetObjectType() != ObjectType::Fixture) continue;
        auto& fixture = static_cast<Fixture&>(*object);
        DrawFixture(context, fixture);
        if (fixture.GetKind() == Fixture::Kinds::Lighting) {
            DrawPowerLocation(context, static_cast<LightingFixture&>(fixture));
        }
    }
    if (target_->IsEmpty()) return;
    const PrimitiveRenderer::Picking picking{.marksGrid = marksGrid, .gridColumns = ObjectPicks::MapWidth};
    renderer_.Render(encoder, *target_, int32_t(context.output.colors), isPicking ? &picking : nullptr);
}

std::optional<PlotOverlay::Pen> PlotOverlay::GetPen(const RenderingContext& context, Object& object,
                                                    const Object& looks, const Matrix4f& frame) const {
    // Visibility and colours follow `looks`, selection and pick number follow `object`. For a
    // label these are its owner and the label itself, so it can be selected and picked on its own.
    if (!context.IsObjectVisible(looks, context.showsSelection && object.Selected)) return std::nullopt;
    Pen pen;
    if (context.picks) {
        pen.state.pick = context.picks->GetNumber(object);
        // Zero is the number of what can't be picked, and such objects are left out of the picking
        // passes altogether.
        if (pen.state.pick == 0) return std::nullopt;
    }
    // The base colours come from `looks`; a selected or highlighted object then brings its own
    // emphasis, so that a label stands out even when its owner isn't selected.
    ViewColors colors = ViewColors::Get(context, looks);
    if (context.showsSelection && (object.Selected || object.Highlighted)) {
        colors.emphasis = ViewColors::Get(context, object).emphasis;
    }
    pen.line = colors.GetLineColor();
    pen.fill = colors.fill;
    pen.text = colors.text;
    pen.textOnFill = colors.textOnFill;
    // Line weights are in points, buffers want pixels: a weight of 0.5 at 2 pixels per point gives
    // a width of 1.
    pen.state.lineWidth = colors.lineWeight * context.pixelsPerPoint;
    // Matrices apply from left to right, so the shift moves the object after its frame has put it
    // into the scene.
    pen.state.transform = frame * context.GetShift(object);
    pen.state.projection = context.viewMatrix * context.projectionMatrix;
    pen.state.depthCompare = Compare::LessOrEqual;
    // Taken from the finished transform, shift included, since this is what the text will be drawn
    // with.
    pen.isTurned = ReadsBackwards(pen.state.transform, context.viewMatrix);
    return pen;
}

// Centres the text on position.x, with position.y as its upper edge. The font's glyphs are made
// for SceneHeight, so the size is handed on as a ratio to that.
void PlotOverlay::DrawText(const Pen& pen, const String& text, Vector2f position, float size) {
    if (text.IsEmpty()) return;
    PrimitiveBuffer::DrawState state = pen.state;
    state.color = pen.text;
    // Text is tested against the depth of what is there but leaves none of its own, so that glyph
    // rectangles can't hide what follows.
    state.depthWrite = false;
    font_->DrawCenteredText(*target_, state, text.View(), position, size / PrimitiveFont::SceneHeight,
                            PrimitiveFont::Unlimited, pen.isTurned);
}

// Fills the outline, then strokes it one layer higher. The pen is changed for the caller: its
// layer rises by two, so that whatever is drawn next with it, such as the text, lies on top. The
// outline must not be empty and should be convex, because the area is a fan around its first
// point.
void PlotOverlay::DrawFrame(Pen& pen, std::span<const Vector3f> outline) {
    pen.state.color = pen.fill;
    target_->AddTriangleFan(pen.state, outline);
    ++pen.state.layer;
    pen.state.color = pen.line;
    target_->AddLineStrip(pen.state, outline);
    // The strip ends at the last point; this line closes it, so callers don't repeat the first
    // one.
    target_->AddLine(pen.state, outline.back(), outline.front());
    ++pen.state.layer;
}

// --- symbols ---

const PlotOverlay::SymbolShape& PlotOverlay::GetShape(const PlotSymbol& symbol) {
    // Symbols with equal geometry share one entry, also when it came out empty. Scale and vertical
    // offset aren't part of it; DrawSymbol applies them. The returned reference survives later
    // insertions, as an unordered_map doesn't move its elements.
    auto [at, isNew] = shapes_.try_emplace(symbol.GetGeometryHash());
    SymbolShape& result = at->second;
    if (!isNew) return result;
    for (const PlotSymbol::Shape& shape : symbol.GetShapes()) {
        if (shape.Type == PlotSymbol::Shape::Types::Area) {
            External::EarcutHelper::Triangulate(shape.Vectors.AsSpan(), [&](const Vector2f(&corners)[3], uint8_t) {
                for (const Vector2f& corner : corners) result.triangles.push_back({corner.x, corner.y, 0});
            });
            continue;
        }
        // A polyline becomes separate segments, as AddLines wants pairs: 4 points give 3 segments
        // and 6 entries. A single point gives nothing.
        for (uint32_t i = 1; i < shape.Vectors.GetCount(); ++i) {
            for (const Vector2f& end : {shape.Vectors[i - 1], shape.Vectors[i]}) {
                result.lines.push_back({end.x, end.y, 0});
            }
        }
    }
    return result;
}

void PlotOverlay::DrawFixture(const RenderingContext& context, Fixture& fixture) {
    const PlotView view = context.view.projection;
    // This has to turn away fixtures without a symbol, since the symbol is dereferenced below.
    if (!fixture.IsPlotSymbolUsed(view)) return;
    Matrix4f frame = fixture.GetPlotSymbolMatrix(view, context.view.plotStyle, context.pass != PassType::PlotOrigins);
    // Multiplied last, so the lift is in metres of the scene, whatever the scale or turn of the
    // symbol. DrawLeader counts on the same lift.
    if (view == PlotView::Top) frame = frame * Matrix4f::Translation(0, SymbolLift, 0);
    std::optional<Pen> pen = GetPen(context, fixture, fixture, frame);
    if (!pen) return;
    const PlotSymbol& symbol = *fixture.PlotSymbol.Get();
    const PlotTexts texts = fixture.GetLabelInfo(view);
    if (texts.focusSymbol) {
        // Before the fixture's own, as wide as that.
        PlotTexts place;
        // Puts the focus symbol 0.01 above the fixture's own. If that reaches up to y = -0.2 and
        // the focus symbol from -0.1 to 0.1, with no extra height and a size of 1, this is 0.21.
        // DrawSymbol then moves by -0.1 - 0.21 = -0.31, and the lower edge ends at -0.21.
        place.verticalPosition = 0.01f - symbol.GetScaledBounds().minimum.y + texts.extraHeight;
        place.apertureWidth = symbol.FixtureApertureWidth;
        DrawSymbol(context, *pen, *texts.focusSymbol, place);
    }
    DrawSymbol(context, *pen, symbol, texts);
}

/// Upright wherever the object is turned to; views without an axis see it lie on the floor.
static Matrix4f GetPlacedSymbolMatrix(const RenderingContext& context, const Symbol& symbol) {
    // The style's scale counts on plots only: a symbol scaled by 2 under a style with 0.5 comes
    // out at 1 there and at 2 elsewhere. From the object's transformation only the position is
    // taken. The arrangement, which is where the symbol was moved to on the plot, is left out when
    // the pass shows the origins.
    const bool isPlot = context.view.modelSpace == Model::Base::ModelSpace::Plot;
    const PlotView view = context.view.projection <= PlotView::Section ? context.view.projection : PlotView::Top;
    const PlotStyle* style = context.view.plotStyle;
    const float scale = symbol.PlotSymbolScale * (isPlot && style ? style->SymbolScale.Get() : 1.0f);
    Matrix4f frame = Matrix4f::Scaling(scale, scale, scale) * Annotation::GetLabelPlane(view);
    if (context.IsAlignedPlot() && context.pass != PassType::PlotOrigins) frame = frame * symbol.GetArrangement(view);
    return frame * Matrix4f::Translation(symbol.Transformation.Get().GetTranslation());
}

void PlotOverlay::DrawPlacedSymbol(const RenderingContext& context, Symbol& symbol) {
    const bool isPlot = context.view.modelSpace == Model::Base::ModelSpace::Plot;
    // Outside plots the symbol appears only while faces aren't drawn solid.
    if (!symbol.PlotSymbol || (!isPlot && context.view.solidFaces)) return;
    if (std::optional<Pen> pen = GetPen(context, symbol, symbol, GetPlacedSymbolMatrix(context, symbol))) {
        DrawSymbol(context, *pen, *symbol.PlotSymbol.Get(), {});
    }
}

// Puts the bolt symbol beside one of four sides of the fixture. The place turns with the fixture,
// but the bolt itself stays upright, because only the transformed point goes into its matrix.
void PlotOverlay::DrawPowerLocation(const RenderingContext& context, LightingFixture& fixture) {
    const Model::Base::ModelResources* resources = Model::Base::ModelResources::GetCurrent();
    const PlotStyle* style = context.view.plotStyle;
    const int32_t side = fixture.PowerConnectorLocation;
    // Sides count from 1 to 4, and this check also guards the index into `edges` below.
    if (side < 1 || side > 4 || !resources || !resources->powerBolt) return;
    if (!IsShown(style, &PlotStyle::LightingFixturePowerLocation)) return;

    const PlotSymbol& bolt = *resources->powerBolt;
    const Vector3f size = bolt.GetScaledBounds().GetSize();
    Model::Base::PlotSymbol::BoundingBox around;
    if (fixture.PlotSymbol) around = fixture.PlotSymbol->GetScaledBounds();
    // Without a symbol the bounds shrink to the origin, so the bolt keeps just its own distance
    // from the centre.
    if (!around.valid) around.Include({});
    // In the order of the sides: top, right, bottom, left. Down the page is positive y, so the top
    // edge is at the minimum.
    const float edges[] = {-around.minimum.y, around.maximum.x, around.maximum.y, -around.minimum.x};
    const float scale = style ? style->SymbolScale.Get() : 1.0f;
    // The 0.65 leaves a little more than half the bolt between its centre and the edge. With an
    // edge at 0.15, a bolt of 0.1 and a scale of 1 this is 0.15 + 0.065 = 0.215. For side 2 the
    // angle is then -70 degrees, which gives x = 0.202 and z = -0.074: to the right, slightly
    // above the middle.
    const float distance = (edges[side - 1] + 0.65f * std::max(size.x, size.y)) * scale;
    // Next to the middle of the side, as the connector itself.
    const float angle = (20 - 90 * float(side - 1)) * Degree;
    const Vector3f place = Vector3f::TransformBy({-distance * std::sin(angle), 0, -distance * std::cos(angle)},
                                                 fixture.Transformation.Get());

    const PlotView view = context.view.projection;
    Vector3f moved = place;
    if (context.pass != PassType::PlotOrigins) moved += fixture.GetArrangement(view).GetTranslation();
    if (view == PlotView::Top) moved.y += SymbolLift;
    std::optional<Pen> pen =
        GetPen(context, fixture, fixture,
               Matrix4f::Scaling(scale, scale, scale) * Annotation::GetLabelPlane(view) * Matrix4f::Translation(moved));
    if (!pen) return;
    // An emphasis fills the bolt, while its outline keeps the plain line colour.
    const ViewColors colors = ViewColors::Get(context, fixture);
    pen->line = colors.line;
    pen->fill = colors.emphasis.value_or(colors.fill);
    DrawSymbol(context, *pen, bolt, {});
}

void PlotOverlay::DrawSymbol(const RenderingContext& context, Pen pen, const PlotSymbol& symbol,
                             const PlotTexts& texts) {
    // The symbol is stretched to the aperture that the texts ask for: 0.2 on a symbol drawn for
    // 0.1 doubles it. If either width is zero it keeps its size, which also avoids a division by
    // zero.
    const float drawnFor = symbol.FixtureApertureWidth;
    const float size = texts.apertureWidth != 0 && drawnFor != 0 ? texts.apertureWidth / drawnFor : 1;
    const float up =
        texts.verticalPosition != 0 ? symbol.GetScaledBounds().minimum.y * size - texts.verticalPosition : 0;
    // The pen is a copy, so neither this nor the raised layer reaches the caller. The texts get
    // this matrix too and thus grow and move with the symbol. The symbol's own scale and offset go
    // into the shape's state only, since texts are placed by bounds that are already scaled.
    pen.state.transform = Matrix4f::Scaling(size, size, 1) * Matrix4f::Translation(0, up, 0) * pen.state.transform;

    const SymbolShape& shape = GetShape(symbol);
    PrimitiveBuffer::DrawState state = pen.state;
    // Shapes have y up the page.
    state.transform = Matrix4f::Scaling(symbol.Scale, -symbol.Scale, 1) *
                      Matrix4f::Translation(0, -symbol.VerticalOffset, 0) * state.transform;
    state.color = pen.fill;
    // When picking, areas are drawn even where the view shows outlines only, so that a click
    // inside the symbol hits it.
    const bool isFilled = context.picks || context.view.modelSpace == Model::Base::ModelSpace::Plot;
    if (isFilled) target_->AddTriangles(state, shape.triangles);
    ++state.layer;
    state.color = pen.line;
    if (!shape.lines.empty()) target_->AddLines(state, shape.lines);
    // Fill, outline and texts lie on three successive layers, and the count goes on even if the
    // fill was skipped.
    pen.state.layer += 2;
    DrawSymbolTexts(context, pen, symbol, texts);
}

void PlotOverlay::DrawSymbolTexts(const RenderingContext& context, const Pen& pen, const PlotSymbol& symbol,
                                  const PlotTexts& texts) {
    const PlotStyle* style = context.view.plotStyle;
    // Text sizes for plots without a style.
    const float regular = style ? style->RegularTextSize : 0.086f, small = style ? style->SmallTextSize : 0.056f;
    // Positions run down the page, so `above` shrinks with everything that is stacked over the
    // symbol. With the top at -0.2, the default size and nothing in between, a line is 0.09:
    // filters and gobos start at -0.29, the focus at -0.38. The focus stays there even if the line
    // below it is empty.
    const float line = 1.047f * regular, top = symbol.GetScaledBounds().minimum.y;
    const float above = top - texts.extraHeight -
                        (texts.focusSymbol ? texts.focusSymbol->GetScaledHeight(symbol.FixtureApertureWidth) : 0);

    if (IsShown(style, &PlotStyle::LightingFixtureFocus)) DrawText(pen, texts.focus, {0, above - 2 * line}, regular);
    String frames = String::Empty();
    // Joins what is both present and shown, so a missing part leaves no stray comma.
    auto add = [&](const String& text, auto shown) {
        if (!text.IsEmpty() && IsShown(style, shown)) frames = frames.IsEmpty() ? text : frames + u", " + text;
    };
    add(texts.filters, &PlotStyle::LightingFixtureFilters);
    add(texts.gobos, &PlotStyle::LightingFixtureGobos);
    DrawText(pen, frames, {0, above - line}, regular);
    Pen inside = pen;
    inside.text = pen.textOnFill;
    if (symbol.FixtureShowOptics && IsShown(style, &PlotStyle::LightingFixtureOptics)) {
        DrawText(inside, texts.optics, {0, top}, small);
    }
    if (symbol.FixtureShowWattage && IsShown(style, &PlotStyle::LightingFixtureWattage)) {
        // The wattage's height is given up the page, texts go down it, hence the sign. It takes
        // the colour for text on the fill only if its middle is within the symbol: at a height of
        // 0.3 over bounds from -0.2 to 0.2 it is outside.
        const float middle = -symbol.FixtureWattageY;
        const bool isInside = middle >= top && middle <= symbol.GetScaledBounds().maximum.y;
        DrawText(isInside ? inside : pen, texts.wattage, {0, middle - 0.5f * small}, small);
    }
}

// --- labels ---

/// Ties a label to its symbol, wherever each of them stands on the plot.
void PlotOverlay::DrawLeader(const RenderingContext& context, const Pen& pen, const Annotation& label,
                             const Annotation::Line& line) {
    // Owners with leaders have to be fixtures or symbols, as there is no third case below.
    const Object& owner = *label.GetOwner();
    const bool isFixture = owner.GetObjectType() == ObjectType::Fixture;
    const Matrix4f frame =
        isFixture ? static_cast<const Fixture&>(owner).GetPlotSymbolMatrix(
                        context.view.projection, context.view.plotStyle, context.pass != PassType::PlotOrigins)
                  : GetPlacedSymbolMatrix(context, static_cast<const Symbol&>(owner));
    // The frame doesn't contain the lift that DrawFixture adds in views from the top, so it is
    // made up for here.
    const float lift = isFixture && context.view.projection == PlotView::Top ? SymbolLift : 0;
    Vector3f start;
    if (isFixture) {
        // What hangs on another fixture is drawn before that one's symbol.
        const auto& fixture = static_cast<const Fixture&>(owner);
        const float position = fixture.GetLabelInfo(context.view.projection).verticalPosition;
        if (fixture.PlotSymbol) start.y = fixture.PlotSymbol->GetOffsetBelow(position);
    }
    // Brings both ends to the same height, LeaderDepth behind the symbol. The camera direction
    // points away from the viewer. With a lift of 1.5 the start rises by 1.45; a label that
    // already stands 1.6 in front is moved by 1.45 - 1.6 and ends at 1.45 too.
    auto lower = [&](Vector3f point, float above) {
        return point - context.cameraDirection * (lift - LeaderDepth - above);
    };
    PrimitiveBuffer::DrawState state = pen.state;
    // The ends come from different matrices and are already in the scene when they are added, so
    // the state must not transform them again.
    state.transform = {};
    state.layer = 0;
    state.color = pen.line;
    target_->AddLine(
        state, lower(Vector3f::TransformBy(Vector3f::TransformBy(start, frame), context.GetShift(owner)), 0),
        lower(Vector3f::TransformBy({line.center.x, line.center.y, 0}, pen.state.transform), label.GetKind().distance));
}

/// Towards the viewer. Plots from the top show housings as high as symbols, and these would hide the numbers on them.
static float GetDistance(const Annotation& label, PlotView view) {
    const Model::Base::LabelKind& kind = label.GetKind();
    const auto* lamp = dynamic_cast<const LightingFixture*>(label.GetOwner());
    // Only lamps that appear as bodies in a view from the top need more room. Kinds that follow
    // their object keep the plain distance, which DrawLeader relies on when it takes the label's
    // distance back out.
    if (!lamp || kind.distanceFollowsObject || view != PlotView::Top || lamp->IsPlotSymbolUsed(view)) {
        return kind.distance;
    }
    // A lamp whose box reaches up to 0.4 moves a label from 0.1 to 0.5; one that lies wholly below
    // its origin changes nothing.
    const auto box = lamp->GetTurnedExtents();
    return kind.distance + (box.valid ? std::max(box.maximum.y, 0.0f) : 0.0f);
}

void PlotOverlay::DrawLabel(const RenderingContext& context, Annotation& label) {
    const PlotView view = context.view.projection;
    const PlotStyle* style = context.view.plotStyle;
    if (!label.Visible || !label.GetOwner()) return;
    const std::vector<Annotation::Line> lines = label.GetLines(view, style, &PrimitiveFontTextMetrics::Get());
    // The first line is read below, so there has to be one.
    if (lines.empty()) return;
    const Matrix4f lift = Matrix4f::Translation(context.cameraDirection * -GetDistance(label, view));
    std::optional<Pen> pen = GetPen(context, label, *label.GetOwner(),
                                    label.GetLabelMatrix(view, style, context.pass != PassType::PlotOrigins) * lift);
    if (!pen) return;
    pen->state.layer = LabelLayer;
    // A number that was dragged off its lamp stands on paper.
    const Vector3f moved = Vector3f::RotateBy(label.GetArrangement(view).GetTranslation(), label.GetRotation(view)) -
                           label.GetOwner()->GetArrangement(view).GetTranslation();
    // Counts how far the label has moved relative to its owner, so moving both by the same amount
    // changes nothing. Below 0.1 m a plain text still stands on the fixture and takes the colour
    // for text on a fill. Labels that start with a frame always do, as they bring their own fill.
    if (lines.front().shape != Annotation::Line::Shapes::Text || moved.GetLength() < 0.1f) pen->text = pen->textOnFill;
    if (label.GetKind().distanceFollowsObject) DrawLeader(context, *pen, label, lines.front());

    const Annotation::Line* previous = nullptr;
    for (const Annotation::Line& line : lines) {
        const auto [x, y] = line.center;
        const Vector2f half = line.size * 0.5f;
        // Connects each line to the one before, from that one's lower edge to this one's upper
        // edge: centres at 0 and 0.5 with heights of 0.2 are joined from 0.1 to 0.4.
        if (previous) {
            pen->state.color = pen->line;
            target_->AddLine(pen->state, {x, previous->center.y + previous->size.y / 2, 0}, {x, y - half.y, 0});
        }
        previous = &line;
        switch (line.shape) {
        case Annotation::Line::Shapes::Text:
            break;
        case Annotation::Line::Shapes::Rectangle:
            DrawFrame(*pen, std::array<Vector3f, 4>{{{x - half.x, y - half.y, 0},
                                                     {x + half.x, y - half.y, 0},
                                                     {x + half.x, y + half.y, 0},
                                                     {x - half.x, y + half.y, 0}}});
            break;
        case Annotation::Line::Shapes::Tag: {
            // Half the length of the straight edges; the rest tapers to a point on either side. A
            // tag of 0.5 by 0.2 has 0.25 - 0.08 = 0.17.
            const float flat = half.x - 0.4f * line.size.y;
            DrawFrame(*pen, std::array<Vector3f, 6>{{{x - half.x, y, 0},
                                                     {x - flat, y - half.y, 0},
                                                     {x + flat, y - half.y, 0},
                                                     {x + half.x, y, 0},
                                                     {x + flat, y + half.y, 0},
                                                     {x - flat, y + half.y, 0}}});
            break;
        }
        case Annotation::Line::Shapes::Circle: {
            // Twenty corners, the last at 342 degrees, as DrawFrame closes the ring. Unequal width
            // and height make it an ellipse.
            std::array<Vector3f, 20> circle;
            for (size_t i = 0; i < circle.size(); ++i) {
                const float angle = 2 * Pi * float(i) / float(circle.size());
                circle[i] = {x + half.x * std::cos(angle), y + half.y * std::sin(angle), 0};
            }
            DrawFrame(*pen, circle);
            break;
        }
        }
        // DrawText wants the upper edge, so half the text size is taken off the centre. After a
        // frame the pen is already a layer above the outline.
        DrawText(*pen, line.text, {x, y - line.textSize / 2}, line.textSize);
    }
}

} // namespace UI::Gx
