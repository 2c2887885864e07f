/*
 * Measures a lamp's housing by joining the boxes of its parts, and works out what a plot draws and
 * writes beside it. Where a view uses the plot symbol, extents and label places come from the
 * symbol; elsewhere they come from the housing. GetHousingBounds does the measuring for both kinds
 * of extent, and GetLabelOffset builds on GetTurnedExtents. Only the live space follows the
 * current pose of the parts.
 */
#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"

#include <cmath>

// How much room a lamp takes, and what plots show of it.

namespace Model::Base {

using Core::Types::Degree;
using Core::Types::Expression;
using Core::Types::Pi;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

// The matrices apply from left to right: the mount of an accessory, then the pose, then the
// caller's matrix. Unless isLive is set the pose is left out, so pan and tilt don't change the
// result.
static BoundingBox GetHousingBounds(const LightingFixture& lamp, const Matrix4f& matrix, bool isLive) {
    BoundingBox box;
    for (const LightingFixturePart* part : lamp.Parts) {
        const Matrix4f pose = isLive ? part->PoseTransformation.Get() : Matrix4f();
        box.Union(part->Body->GetBounds(part->MountTransformation.Get() * pose * matrix));
    }
    return box;
}

BoundingBox LightingFixture::GetExtents(const Matrix4f& matrix) const {
    return GetHousingBounds(*this, matrix, false);
}

// Without the translation the box is relative to the fixture's own position, which is what an
// offset for a label needs.
BoundingBox LightingFixture::GetTurnedExtents() const {
    Matrix4f turned = Transformation;
    turned.SetTranslation({});
    return GetExtents(turned);
}

BoundingBox LightingFixture::GetExtent(const ExtentView& view) const {
    if (view.space == ModelSpace::Plot && IsPlotSymbolUsed(view.view)) return Fixture::GetExtent(view);
    return GetHousingBounds(*this, GetViewTransformation(view), view.space == ModelSpace::Live);
}

void LightingFixture::CollectGeometry(GeometryCollector& collector) const {
    for (const LightingFixturePart* part : Parts)
        part->Body->CollectGeometry(part->MountTransformation.Get() * part->PoseTransformation.Get(), collector);
}

Matrix4f LightingFixture::GetPlotSymbolRotation(PlotView view) const {
    struct Snap {
        float step, offset;
    };
    // Indexed by the value of PlotSymbolSnap, so the order of the rows must match its settings.
    // Angles are in radians; the offset moves the whole raster of allowed angles.
    static constexpr Snap Snaps[] = {
        {0.1f, 0},         {30 * Degree, 0},           {45 * Degree, 0}, {90 * Degree, 0}, {90 * Degree, 45 * Degree},
        {180 * Degree, 0}, {180 * Degree, 90 * Degree}};
    const auto index = uint32_t(PlotSymbolSnap.Get());
    // A setting outside the table falls back to the first row, the finest step.
    const auto [step, offset] = Snaps[index < std::size(Snaps) ? index : 0];
    // Rounds to the nearest allowed angle. With a step of 90 and an offset of 45 degrees, 50
    // becomes floor((50 + 45 + 45) / 90) * 90 - 45 = 45 and 100 becomes 135, so the symbol stands
    // on a diagonal.
    auto snap = [&](float angle) { return std::floor((angle + offset + step / 2) / step) * step - offset; };
    const Matrix4f& placement = Transformation;
    switch (view) {
    case PlotView::Top:
        return Matrix4f::RotationY(snap(-placement.GetAngleY()));
    case PlotView::Front:
        return Matrix4f::RotationZ(snap(Pi - placement.GetAngleZ()));
    case PlotView::Section:
        return Matrix4f::RotationX(snap(Pi - placement.GetAngleX()));
    default:
        return {};
    }
}

Vector3f LightingFixture::GetLabelOffset(PlotView view) const {
    if (IsPlotSymbolUsed(view)) return PlotSymbol->GetAnnotationAnchor();
    // Beside the housing as that view shows it.
    const BoundingBox box = GetTurnedExtents();
    // A lamp whose parts give no box still gets its label a little below its position.
    if (!box.valid) return {0, 0.09f, 0};
    const bool isSection = view == PlotView::Section;
    // The section shows z across the page with its sign turned, so the two ends swap: z from -0.2
    // to 0.5 gives 0.2 on the right and -0.5 on the left.
    const float right = isSection ? -box.minimum.z : box.maximum.x, left = isSection ? -box.maximum.z : box.minimum.x;
    const float below = view == PlotView::Top ? box.maximum.z : -box.minimum.y;
    using Positions = Base::PlotSymbol::AnnotationPositions;
    const Positions position = PlotSymbol ? PlotSymbol->FixtureTailPosition.Get() : Positions::Below;
    if (position == Positions::Right) return {std::abs(right) + 0.2f, 0, 0};
    if (position == Positions::Left) return {-std::abs(left) - 0.2f, 0, 0};
    // The offset's y grows downwards. A housing that lies wholly above the position would give a
    // negative value, so the label stays at least 0.09 below.
    return {0, std::max(below, 0.0f) + 0.09f, 0};
}

/// The library's drawing of what is mounted on the front.
static const PlotSymbol* FindAccessorySymbol(int32_t accessory) {
    static constexpr uint32_t Numbers[] = {26010, 26011, 26020, 26000, 0, 26030, 26040}; // from accessory 200 on
    // Numbers under 200 wrap round to huge unsigned values and fail the range check. Accessory 202
    // finds symbol 26020, while 204 has a 0 in the table and gets none.
    const uint32_t index = uint32_t(accessory) - 200;
    return index < std::size(Numbers) && Numbers[index] ? PlotSymbol::FindLibrarySymbol(Numbers[index]) : nullptr;
}

PlotTexts LightingFixture::GetLabelInfo(PlotView view) const {
    PlotTexts texts = Fixture::GetLabelInfo(view);
    texts.focus = PlotSymbolFocus;
    if (SlotFrames) {
        texts.filters = SlotFrames->GetFramesText(true, false);
        texts.gobos = SlotFrames->GetFramesText(false, true);
    }
    texts.focusSymbol = FindAccessorySymbol(ExternalAccessory);
    if (FrontMount && FrontMount->PlotSymbol) texts.extraHeight += FrontMount->PlotSymbol->GetScaledHeight(0);
    const LightingFixtureLightSource* source = LightSources.IsEmpty() ? nullptr : LightSources[0];
    const LightingFixtureOptics* optics = source ? source->GetActiveOptics() : nullptr;
    if (optics && PlotSymbolShowOptics) {
        const bool isProjector = source->Kind == LightingFixtureLightSource::Kinds::VideoProjector;
        texts.optics = optics->GetDisplayText({.asThrowRatio = isProjector});
    }
    // The fixture's own watts and those of the lamp that goes with the active lens add up; without
    // a lens the fixture's stand alone.
    const float watts = Rating + (optics ? optics->Rating : 0.0f);
    if (PlotSymbolShowWattage && watts > 0) texts.wattage = Expression::FormatValue(watts, Expression::Power);
    if (source && !source->Apertures.empty()) texts.apertureWidth = source->Apertures[0].DimA;

    // What hangs on another fixture repeats nothing.
    const LightingFixture* host = HostFixture.Get();
    // From here on the texts are compared with the host's, so they have to be filled in before
    // this point.
    if (!host) return texts;
    if (host->Unit.Get() == Unit.Get()) texts.unit = String::Empty();
    if (host->Circuit.Get() == Circuit.Get()) texts.circuit = String::Empty();
    if (host->Channel == Channel) texts.channel = String::Empty();
    // Moves the label just past the lower edge of the host's symbol: a minimum y of -0.3 gives
    // 0.31.
    if (Type == Types::FrontMount && host->IsPlotSymbolUsed(view))
        texts.verticalPosition = 0.01f - host->PlotSymbol->GetTransformedBounds(0, {}).minimum.y;
    return texts;
}

} // namespace Model::Base
