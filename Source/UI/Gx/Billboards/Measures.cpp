/*
 * Draws measures and snappers as marks on the screen. PaintMeasure chooses the drawing by type and
 * then passes the handles to PaintHandle, which adds arrowheads, strokes or dots; PaintSnapper
 * draws crosses and lines. Positions come from the scene, are projected and then joined on the
 * screen, while GetPixels turns a size in the scene into pixels at a given place. Projections,
 * sizes and pens can come back empty, and then the part that needs them is left out. In a lit
 * context measures are not drawn, and snappers only when selected.
 */
#include "Core/Types/Expression.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Billboards/BillboardPainter.h"

namespace UI::Gx {

using Core::Types::Expression;
using Core::Types::Pi;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using namespace Model::Base;
using Types = Measure::Types;

namespace {

/// On the screen.
float GetDistance(const Vector3f& a, const Vector3f& b) {
    return std::hypot(b.x - a.x, b.y - a.y);
}
float GetAngle(const Vector3f& from, const Vector3f& to) {
    return std::atan2(to.y - from.y, to.x - from.x);
}

/// To the right of a direction on the screen, where y runs down.
Vector3f Turn(const Vector3f& direction) {
    // Keeps the length of the x and y part: going right, {1, 0}, gives {0, 1}, which is down.
    // Depth is dropped, so adding the result moves a point only across the screen.
    return {-direction.y, direction.x, 0};
}

/// Dashes and gaps by turns, in metres.
std::span<const float> GetPattern(Measure::LineStyles style) {
    // Static, because the returned span only refers to them. Each needs an even count:
    // DrawDashedLine takes even steps as dashes and odd ones as gaps, and an odd count would swap
    // the two on every repeat.
    static constexpr float Short[] = {0.15f, 0.45f}, Medium[] = {0.25f, 0.25f}, Long[] = {0.35f, 0.1f},
                           Mixed[] = {0.4f, 0.15f, 0.1f, 0.15f};
    switch (style) {
    case Measure::LineStyles::Solid:
        return {};
    case Measure::LineStyles::MediumDashes:
        return Medium;
    case Measure::LineStyles::LongDashes:
        return Long;
    case Measure::LineStyles::Mixed:
        return Mixed;
    default:
        return Short;
    }
}

} // namespace

void BillboardPainter::PaintMeasure(Measure& measure) {
    if (context_.IsLit()) return;
    const std::optional<Pen> pen = GetPen(measure);
    if (!pen) return;
    switch (measure.type) {
    case Types::Distance:
        DrawDistances(*pen, measure);
        break;
    case Types::Angle:
        for (uint32_t i = 0; i < 2; ++i) DrawLine(*pen, GetPosition(measure), GetPosition(*measure.Handles[i]));
        break;
    case Types::Line:
    case Types::Cable:
        DrawDashes(*pen, measure);
        break;
    case Types::Ruler:
        DrawRuler(*pen, measure);
        break;
    case Types::None:
        return;
    }
    for (uint32_t i = 0; i < measure.Handles.GetCount(); ++i) PaintHandle(measure, *measure.Handles[i], i);
}

/// On plots there is a gap before the marks at both ends.
void BillboardPainter::DrawDistances(const Pen& pen, const Measure& measure) {
    for (uint32_t i = 1; i < measure.Handles.GetCount(); ++i) {
        const Vector3f from = GetPosition(*measure.Handles[i - 1]), to = GetPosition(*measure.Handles[i]);
        std::optional<Vector3f> start = Project(from), end = Project(to);
        if (!start || !end) return;
        if (context_.view.modelSpace == ModelSpace::Plot) {
            // The gap is one mark, measured at the middle of the line. A line of 25 pixels with a
            // gap of 10 keeps 5; at 20 or less nothing would remain or the ends would cross, so it
            // is left out.
            const auto gap = GetPixels((from + to) * 0.5f, Handle::GetMarkSize(context_.view.plotStyle));
            const float length = GetDistance(*start, *end);
            if (!gap || length <= 2 * *gap) continue;
            const Vector3f step = (*end - *start) * (*gap / length);
            *end -= step;
            // In a cumulative measure PaintHandle puts no arrow at the start of a line, so the
            // line reaches the handle there.
            if (!measure.Cumulative) *start += step;
        }
        screen_.AddLine(pen, *start, *end);
    }
}

void BillboardPainter::DrawDashes(const Pen& pen, const Measure& measure) {
    const std::span<const float> pattern = GetPattern(measure.LineStyle);
    for (uint32_t i = 1; i < measure.Handles.GetCount(); ++i) {
        DrawDashedLine(pen, pattern, GetPosition(*measure.Handles[i - 1]), GetPosition(*measure.Handles[i]));
    }
}

/// Dashes are as long as they are in the scene, and the last one ends with the line.
void BillboardPainter::DrawDashedLine(const Pen& pen, std::span<const float> pattern, const Vector3f& from,
                                      const Vector3f& to) {
    const std::optional<Vector3f> start = Project(from), end = Project(to);
    if (!start || !end) return;
    const float length = (to - from).GetLength(), pixels = GetDistance(*start, *end);
    constexpr float Discernible = 1.0f; // pixels
    // The line is solid when its first dash would cover less than a pixel: at 10 m and dashes of
    // 0.15 m, below about 67 pixels. A line of no length does not count as such, and the loop then
    // draws nothing.
    if (pattern.empty() || pixels * pattern[0] < length * Discernible) return screen_.AddLine(pen, *start, *end);
    auto getPoint = [&](float distance) { return *start + (*end - *start) * (std::min(distance, length) / length); };
    float distance = 0;
    // With long dashes, 0.35 and 0.1, a line of 1 m gets dashes at 0 to 0.35, 0.45 to 0.8 and 0.9
    // to 1.25; getPoint cuts the last one at 1.
    for (size_t i = 0; distance < length; ++i) {
        const float next = distance + pattern[i % pattern.size()];
        if (i % 2 == 0) screen_.AddLine(pen, getPoint(distance), getPoint(next));
        distance = next;
    }
}

// --- rulers ---

void BillboardPainter::DrawRuler(const Pen& pen, const Measure& measure) {
    const Vector3f from = GetPosition(*measure.Handles[0]), to = GetPosition(*measure.Handles[1]);
    const std::optional<Vector3f> start = Project(from), end = Project(to);
    const auto width = GetPixels((from + to) * 0.5f, Handle::GetMarkSize(context_.view.plotStyle));
    // DrawRulerSegments asks for the same width again and uses it unchecked, and both functions
    // divide by the length on the screen, so these tests have to come first.
    if (!start || !end || !width || GetDistance(*start, *end) == 0) return;
    const Vector3f half = Turn(*end - *start) * (*width / 2 / GetDistance(*start, *end));
    const Vector3f outline[] = {*start - half, *start + half, *end + half, *end - half, *start - half};
    screen_.AddLineStrip(pen, outline);
    DrawRulerSegments(pen, measure, *start, *end);
}

/// Every other one is filled. They count from where the ruler is anchored.
void BillboardPainter::DrawRulerSegments(const Pen& pen, const Measure& measure, const Vector3f& start,
                                         const Vector3f& end) {
    const Vector3f from = GetPosition(*measure.Handles[0]), to = GetPosition(*measure.Handles[1]);
    const Model::Plots::PlotStyle* style = context_.view.plotStyle;
    const Vector3f middle = (from + to) * 0.5f;
    const float width = *GetPixels(middle, Handle::GetMarkSize(style));
    const float textHeight = *GetPixels(middle, style ? style->MeasurementTextSize.Get() : 0.086f);
    const float length = GetDistance(start, end), segment = length * measure.SegmentLength / (to - from).GetLength();
    constexpr float Discernible = 2; // pixels
    // The loops below advance by this length, so with zero they would never end. Written this way
    // round, the test also stops a value that is not a number.
    if (!(segment >= Discernible)) return;

    const Vector3f along = (end - start) / length, half = Turn(along) * (width / 2);
    const float angle = std::atan2(along.y, along.x);
    const float anchor = measure.Alignment == Measure::Alignments::Right    ? length
                         : measure.Alignment == Measure::Alignments::Centre ? length / 2
                                                                            : 0;
    constexpr float Tolerance = 0.005f; // of a segment
    // Counts the segments before the anchor, including one that is cut: 2.5 of them give -3. The
    // tolerance keeps a rounding error, such as 5.001 for 5, from adding a sliver at the start.
    const auto lowest = -int32_t(std::ceil(anchor / segment - Tolerance));
    auto getText = [&](int32_t number) {
        return Expression::FormatValue(float(number) * measure.SegmentLength, Expression::SignedLength);
    };
    const float textScale = textHeight / float(sceneFont_.GetHeight());
    float widest = 0;
    for (int32_t number = lowest; anchor + float(number) * segment <= length; ++number) {
        widest = std::max(widest, sceneFont_.MeasureText(getText(number).View(), textScale));
    }
    // Only as many boundaries have labels as there is room for.
    int32_t labelled = 1;
    // Goes up until the widest label and half a text height fit. With 80 pixels needed and
    // segments of 15, steps of 1, 2 and 5 give 15, 30 and 75, so every tenth boundary gets a
    // label. The last step is taken even if it is too short as well.
    for (int32_t next : {2, 5, 10, 20, 50, 100, 200, 500, 1000}) {
        if (widest + textHeight / 2 > float(labelled) * segment) labelled = next;
    }
    for (int32_t number = lowest;; ++number) {
        const float first = anchor + float(number) * segment;
        // Half a pixel of slack lets a boundary that rounding put just past the end still get its
        // label; the comparison with length below keeps it from being filled.
        if (first > length + 0.5f) break;
        const Vector3f a = start + along * std::max(first, 0.0f), b = start + along * std::min(first + segment, length);
        // Odd numbers are filled; -1 % 2 is -1, hence the comparison with 0. With the anchor at
        // 250 of 500 pixels and segments of 100, number -3 is cut to 0 to 50 and filled, while -2,
        // from 50 to 150, stays empty.
        if (number % 2 != 0 && first < length) {
            screen_.AddTriangleFan(pen, std::array{a - half, a + half, b + half, b - half});
        }
        if (first < -0.5f || number % labelled != 0) continue;
        Pen label = pen;
        label.transform = Matrix4f::RotationZ(angle) * Matrix4f::Translation(a);
        sceneFont_.DrawCenteredText(screen_, label, getText(number).View(), {0, 0.15f * textHeight + width / 2},
                                    textScale, PrimitiveFont::Unlimited, std::abs(angle) > Pi / 2);
    }
}

// --- handles ---

void BillboardPainter::PaintHandle(const Measure& measure, MeasureHandle& handle, uint32_t index) {
    const std::optional<Pen> pen = GetPen(handle);
    if (!pen) return;
    const uint32_t last = measure.Handles.GetCount() - 1;
    switch (measure.type) {
    case Types::Distance:
        // Each handle after the first gets an end towards its predecessor. Those before the last
        // also get one towards the next handle, but in a cumulative measure only the first does,
        // as a stroke without an arrow.
        if (index > 0) DrawDimensionEnd(*pen, measure, index, index - 1, true);
        if (index < last && (index == 0 || !measure.Cumulative)) {
            DrawDimensionEnd(*pen, measure, index, index + 1, !measure.Cumulative);
        }
        break;
    case Types::Angle:
        if (index < 2) DrawAngleArrow(*pen, measure, index);
        break;
    default: {
        auto isSelected = [&](const MeasureHandle* each) { return IsSelected(*each); };
        if (IsPicking() || IsSelected(measure) || measure.Handles.AnyOf(isSelected)) DrawHandleDot(*pen, handle);
    }
    }
}

/// An arrow's head that touches the handle, and a stroke across it.
void BillboardPainter::DrawDimensionEnd(const Pen& pen, const Measure& measure, uint32_t index, uint32_t neighbour,
                                        bool hasArrow) {
    const Vector3f position = GetPosition(*measure.Handles[index]);
    const auto tip = Project(position), other = Project(GetPosition(*measure.Handles[neighbour]));
    const auto size = GetPixels(position, Handle::GetMarkSize(context_.view.plotStyle));
    if (!tip || !other || !size) return;
    const float angle = GetAngle(*tip, *other);
    // For a mark of 10 pixels, a tip at {0, 0} and a neighbour to the right, the arrow's corners
    // are {10, 5} and {10, -5}, and the stroke runs from {0, 5} to {0, -5}.
    const Vector3f along = Vector3f{std::cos(angle), std::sin(angle), 0} * *size, half = Turn(along) * 0.5f;
    if (hasArrow) screen_.AddTriangleFan(pen, std::array{*tip, *tip + along + half, *tip + along - half});
    screen_.AddLine(pen, *tip + half, *tip - half);
}

/// Within the angle, beside the end of the arm.
void BillboardPainter::DrawAngleArrow(const Pen& pen, const Measure& measure, uint32_t index) {
    const Vector3f position = GetPosition(*measure.Handles[index]);
    const auto vertex = Project(GetPosition(measure)), tip = Project(position),
               other = Project(GetPosition(*measure.Handles[1 - index]));
    const auto size = GetPixels(position, Handle::GetMarkSize(context_.view.plotStyle));
    if (!vertex || !tip || !other || !size) return;
    const float angle = GetAngle(*vertex, *tip);
    const Vector3f along = Vector3f{std::cos(angle), std::sin(angle), 0} * *size;
    Vector3f inwards = Turn(along);
    // Turn gives the same side for both arms, so it is flipped where that leads away from the
    // other arm. The triangle's point then touches the arm half a mark before its end, with the
    // base on the inner side.
    if (Dot(inwards, *other - *vertex) < 0) inwards = -inwards;
    screen_.AddTriangleFan(pen, std::array{*tip - along * 0.5f, *tip - along + inwards, *tip + inwards});
}

void BillboardPainter::DrawHandleDot(Pen pen, const MeasureHandle& handle) {
    const auto place = Project(GetPosition(handle));
    if (!place || !resources_.dot) return;
    constexpr float Size = 12, Nearer = 0.005f;
    // A little less depth puts the dot in front of lines that end at the handle.
    MoveTo(pen, *place - Vector3f{0, 0, Nearer});
    pen.picture = resources_.dot.Get();
    screen_.AddRectangle(pen, -Size / 2, -Size / 2, Size, Size);
}

// --- snappers ---

void BillboardPainter::PaintSnapper(Snapper& snapper) {
    if ((context_.IsLit() && !IsSelected(snapper)) || IsHiddenInGroup(snapper)) return;
    if (snapper.type != Snapper::Types::Line) {
        return DrawSnapperMark(snapper, snapper.type == Snapper::Types::Directional);
    }
    std::optional<Pen> pen = GetPen(snapper);
    if (!pen) return;
    if (context_.IsLit()) pen->color = context_.palette.label;
    DrawLine(*pen, GetPosition(*snapper.FirstHandle.Get()), GetPosition(*snapper.SecondHandle.Get()));
    DrawSnapperMark(*snapper.FirstHandle.Get(), false);
    DrawSnapperMark(*snapper.SecondHandle.Get(), false);
}

void BillboardPainter::DrawSnapperMark(Object& object, bool hasDirection) {
    const Matrix4f matrix = GetMatrix(object);
    const Vector3f position = matrix.GetTranslation();
    const auto place = Project(position);
    const auto size = GetPixels(position, Handle::GetMarkSize(context_.view.plotStyle));
    if (!place || !size) return;
    std::optional<Pen> pen = GetPen(object);
    if (!pen) return;
    if (context_.IsLit()) pen->color = context_.palette.label;
    const float half = *size / 2;
    for (const Vector3f& corner : {Vector3f{half, half, 0}, Vector3f{half, -half, 0}}) {
        screen_.AddLine(*pen, *place - corner, *place + corner);
    }
    if (!hasDirection) return;
    // These two strokes have fixed lengths along the object's own axes and turn with it, whereas
    // the cross lies flat on the screen. The longer one ends at the position, coming from behind
    // along the first axis.
    DrawLine(*pen, position - matrix.GetAxis(0) * 0.5f, position);
    DrawLine(*pen, position + matrix.GetAxis(1) * 0.2f, position);
}

} // namespace UI::Gx
