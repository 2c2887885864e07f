/*
 * Decides which objects have billboards, passes each to the method that paints its type, and holds
 * the tools those methods share. Paint is the entry, meant for objects that HasBillboard accepts.
 * A painting method typically takes a place in the scene from GetMatrix, brings it to pixels with
 * Project, asks GetPen for colour and depth rules, and adds shapes to the buffers. Nothing is
 * rendered here. Empty results along this path mean that the point has no place on the screen or
 * that the object got no pick number, and the shape is then left out.
 */
#include "UI/Gx/Billboards/BillboardPainter.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Views/Camera.h"
#include "UI/Gx/ObjectPicks.h"
#include "UI/Gx/Overlays/ViewColors.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using namespace Model::Base;

// The matrix takes pixels to clip space, scaling first and shifting afterwards, and leaves z
// alone. With a view of 800 by 600, (0, 0) becomes (-1, 1) and (800, 600) becomes (1, -1). The
// arguments are kept by reference and must outlive the painter.
BillboardPainter::BillboardPainter(const GlobalResources& resources, PrimitiveFont& font, PrimitiveFont& sceneFont,
                                   const RenderingContext& context, PrimitiveBuffer& frames, PrimitiveBuffer& screen)
    : resources_(resources)
    , font_(font)
    , sceneFont_(sceneFont)
    , context_(context)
    , frames_(frames)
    , screen_(screen)
    , pixels_(Matrix4f::Scaling(2 / float(context.width), -2 / float(context.height), 1) *
              Matrix4f::Translation(-1, 1, 0)) {}

// Paint relies on this list: a type added here needs a case there too, or it would be cast to a
// fixture.
bool BillboardPainter::HasBillboard(const Object& object) {
    switch (object.GetObjectType()) {
    case ObjectType::Camera:
    case ObjectType::Measure:
    case ObjectType::Smoke:
    case ObjectType::ReportItem:
    case ObjectType::FocusPlane:
    case ObjectType::Snapper:
    case ObjectType::ReflectionPlane:
    case ObjectType::Group:
        return true;
    case ObjectType::Fixture:
        return static_cast<const Fixture&>(object).GetKind() != Fixture::Kinds::Shape;
    default:
        return false;
    }
}

void BillboardPainter::Paint(Object& object) {
    if (!context_.IsObjectVisible(object, IsSelected(object))) return;
    switch (object.GetObjectType()) {
    case ObjectType::Camera:
        return PaintCamera(static_cast<Camera&>(object));
    case ObjectType::Measure:
        return PaintMeasure(static_cast<Measure&>(object));
    case ObjectType::Smoke:
        return PaintSmoke(static_cast<Smoke&>(object));
    case ObjectType::ReportItem:
        return PaintReportItem(object);
    case ObjectType::FocusPlane:
        return PaintFocusPlane(static_cast<FocusPlane&>(object));
    case ObjectType::Snapper:
        return PaintSnapper(static_cast<Snapper&>(object));
    case ObjectType::ReflectionPlane:
        return PaintReflectionPlane(static_cast<ReflectionPlane&>(object));
    case ObjectType::Group:
        return PaintGroup(static_cast<Group&>(object));
    default:
        break;
    }
    // Whatever gets here is cast to a fixture unchecked, which holds for objects that HasBillboard
    // let through.
    switch (static_cast<Fixture&>(object).GetKind()) {
    case Fixture::Kinds::Lighting:
        return PaintLightingFixture(static_cast<LightingFixture&>(object));
    case Fixture::Kinds::Motion:
        return PaintMotionFixture(static_cast<MotionFixture&>(object));
    case Fixture::Kinds::Effect:
        return PaintEffectFixture(static_cast<EffectFixture&>(object));
    default:
        break;
    }
}

// The object must have a parent, as its class code is read without a test.
bool BillboardPainter::IsHiddenInGroup(const Object& object) const {
    return !context_.view.hiddenObjects && object.GetParent()->GetClassCode() == Group::ClassCode;
}

// --- places ---

Matrix4f BillboardPainter::GetMatrix(const Object& object) const {
    return object.GetPlotTransformation(context_.view.projection, context_.view.modelSpace, true) *
           context_.GetShift(object);
}

Vector3f BillboardPainter::GetPosition(const Object& object) const {
    return Vector3f::TransformBy(object.Transformation.Get().GetTranslation(), context_.GetShift(object));
}

// At 40 pixels to the unit, a length of 0.5 gives 20. Empty where the context has no scale for the
// point.
std::optional<float> BillboardPainter::GetPixels(const Vector3f& point, float length) const {
    std::optional<float> scale = context_.GetScreenScale(point);
    if (scale) *scale *= length;
    return scale;
}

// --- drawing ---

std::optional<BillboardPainter::Pen> BillboardPainter::GetPen(Object& object) const {
    Pen pen;
    if (IsPicking()) {
        // Zero means that no number was left, so the object is skipped in this pass.
        pen.pick = context_.picks->GetNumber(object);
        if (pen.pick == 0) return std::nullopt;
    }
    const ViewColors colors = ViewColors::Get(context_, object);
    pen.color = colors.GetLineColor();
    const bool isPlot = context_.view.modelSpace == ModelSpace::Plot;
    // Plots give the weight in points: 0.5 at 4 pixels to the point makes 2 pixels. Elsewhere
    // lines are one pixel wide, times the display's scale.
    pen.lineWidth = isPlot ? colors.lineWeight * context_.pixelsPerPoint : context_.displayScale;
    pen.projection = pixels_;
    // Parts of one billboard often share a z. Equal depth has to pass, or later parts would vanish
    // behind earlier ones when picking writes depth.
    pen.depthCompare = Compare::LessOrEqual;
    // Pictures have transparent parts.
    pen.depthWrite = IsPicking();
    pen.blending = PrimitiveBuffer::Blending::Over;
    return pen;
}

std::optional<BillboardPainter::Pen> BillboardPainter::GetFramePen(Object& object) const {
    std::optional<Pen> pen = GetPen(object);
    if (pen) pen->projection = context_.viewMatrix * context_.projectionMatrix;
    return pen;
}

// Scales first, then shifts: at a display scale of 2 and the point (300, 200), a corner at (-10,
// -4) lands on (280, 192). The old transform is kept and applied last, so a pen that is needed at
// two places has to be copied before the first move.
void BillboardPainter::MoveTo(Pen& pen, const Vector3f& screenPoint) const {
    pen.transform = Matrix4f::Scaling(context_.displayScale, context_.displayScale, 1) *
                    Matrix4f::Translation(screenPoint) * pen.transform;
}

// A line with just one end behind the camera is dropped whole, not cut.
void BillboardPainter::DrawLine(const Pen& pen, const Vector3f& from, const Vector3f& to) {
    const auto start = Project(from), end = Project(to);
    if (start && end) screen_.AddLine(pen, *start, *end);
}

// A single point that can't be projected drops the whole curve.
void BillboardPainter::DrawCurve(const Pen& pen, std::span<const Vector3f> points) {
    std::vector<Vector3f> curve;
    for (const Vector3f& point : points) {
        const std::optional<Vector3f> place = Project(point);
        if (!place) return;
        curve.push_back(*place);
    }
    screen_.AddLineStrip(pen, curve);
}

// Undoes the font's own size, since MoveTo scales again. At a display scale of 1.5 the font is 18
// high: 12 / 18 * 1.5 is 1, so glyphs keep the size they were made in.
void BillboardPainter::DrawText(const Pen& pen, const String& text, Vector2f place) {
    font_.DrawText(screen_, pen, text.View(), place, TextHeight / float(font_.GetHeight()));
}

void BillboardPainter::DrawCenteredText(const Pen& pen, const String& text, Vector2f place) {
    font_.DrawCenteredText(screen_, pen, text.View(), place, TextHeight / float(font_.GetHeight()));
}

} // namespace UI::Gx
