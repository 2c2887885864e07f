/*
 * Keeps a label bound to the object that owns it and works out where and how large it appears on
 * the plots. Attaching sets a reference to the owner, through which later changes arrive; the
 * label then copies layer and transformation and corrects its own plot placements when the owner
 * turns. The last rotation for each plot is remembered for that correction. Drawing matrix and
 * extent are computed on demand from the owner's transformation, the label's placements and the
 * lines of text.
 */
#include "Model/Base/Labels/Annotation.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using namespace Core;
using Types::Pi;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector2f;
using Types::Composite::Vector3f;

namespace {

PlotView ViewOf(Placement placement) {
    // Relies on the plot placements and the plot views being declared in the same order: PlotTop
    // gives view 0, the next placement view 1.
    return PlotView(int32_t(placement) - int32_t(Placement::PlotTop));
}

/// By which a plot shows the owner beside its place, as the placement of a label has it that is turned like this.
Vector3f GetOwnersShift(Object& owner, Placement placement, const Matrix4f& rotation) {
    // The transposed matrix of a rotation is its inverse. GetLabelMatrix applies the rotation
    // after the label's own placement, so a shift stored this way comes out on the plot as the
    // owner's unturned shift.
    return Vector3f::RotateBy(owner.FindPlacement(placement)->Get().GetTranslation(), rotation.Transposed());
}

} // namespace

Annotation::Annotation(Object* owner, const LabelKind& kind)
    : Object(ObjectType::Annotation, owner->GetProject(), ClassCode)
    , owner_(owner)
    , kind_(kind) {}

// --- following the owner ---

void Annotation::Attach(DocumentNode* parent, bool restoring, bool silent) {
    Object::Attach(parent, restoring, silent);
    AnnotatedObject.Set(owner_, false);
    // Restoring only records the present rotations. This happens for silent attaching too, since
    // the next turn of the owner is measured against them.
    if (IsAttached()) StayWithOwner({.restoring = true});
    if (silent) return;
    FollowOwner(Layer.GetIdentifier());
    FollowOwner(Transformation.GetIdentifier());
}

void Annotation::FollowOwner(uint32_t property) {
    // Label and owner are both Objects, so the label's own property identifiers also recognise the
    // owner's. The values are set without undo.
    if (property == Layer.GetIdentifier()) Layer.Set(owner_->Layer.Get(), false);
    if (property == Transformation.GetIdentifier()) Transformation.Set(owner_->Transformation, false);
}

/// Else an owner that was moved on a plot alone would leave the label behind when the label turns with it.
void Annotation::StayWithOwner(Change change) {
    for (size_t i = 0; i < std::size(PlotPlacements); ++i) {
        // The new rotation is stored even if nothing is moved below, so the next change starts
        // from it.
        const Matrix4f rotation = GetRotation(ViewOf(PlotPlacements[i])), old = std::exchange(rotations_[i], rotation);
        if (change.restoring) continue; // with the label's own placement
        const Vector3f now = GetOwnersShift(*owner_, PlotPlacements[i], rotation);
        const Vector3f before = GetOwnersShift(*owner_, PlotPlacements[i], old);
        auto& own = *FindPlacement(PlotPlacements[i]);
        // Only the owner's part of the placement is exchanged; what the user moved the label by
        // turns along. With an owner shifted by (2, 0, 0), both vectors have length 2 and differ
        // in direction after a turn. If the owner is not shifted, or has not turned, they are
        // equal and the placement is left alone.
        if (now != before) own.Set(own * Matrix4f::Translation(now - before), change.undoable);
    }
}

void Annotation::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    if (referenced == owner_) {
        // The placements are corrected before FollowOwner changes the label's transformation, so
        // they already fit the new rotation by then.
        if (property == Transformation.GetIdentifier() || property == PlotAppearanceChanged) StayWithOwner(change);
        FollowOwner(property);
    }
    Object::ReferencedNodeChanged(referenced, property, change);
}

void Annotation::NotifyPropertyChanged(uint32_t property, Change change) {
    Object::NotifyPropertyChanged(property, change);
    if (IsAttached() && (property == Visible.GetIdentifier() || property == Style.GetIdentifier())) {
        // Calls itself once more with an identifier that fails the condition above, so it goes no
        // deeper.
        NotifyPropertyChanged(PlotAppearanceChanged, change);
    }
}

void Annotation::CopyProperties(const Object& source, uint32_t flags) {
    Object::CopyProperties(source, flags);
    // Owner and kind belong to this label and are not copied. The type check is what permits the
    // cast below.
    if (source.GetObjectType() != ObjectType::Annotation || !(flags & CopyState)) return;
    const auto& label = static_cast<const Annotation&>(source);
    Visible.Set(label.Visible, false);
    Style.Set(label.Style, false);
}

void ProjectVisitor::VisitAnnotation(Annotation* annotation) {
    VisitObject(annotation);
}

bool Annotation::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitAnnotation(this);
    return true;
}

// --- placement ---

Matrix4f Annotation::GetRotation(PlotView view) const {
    // Takes from the owner's matrix only the angle about the axis that the plot looks along. A
    // uniform positive scale drops out, because atan2 depends on the ratio: atan2(2, 0) and
    // atan2(1, 0) are both Pi / 2.
    const Matrix4f& placement = owner_->Transformation;
    switch (view) {
    case PlotView::Top:
        return Matrix4f::RotationY(std::atan2(-placement[2], placement[0]));
    case PlotView::Front:
        return Matrix4f::RotationZ(std::atan2(-placement[4], placement[5]));
    case PlotView::Section:
        return Matrix4f::RotationX(std::atan2(placement[6], placement[5]));
    default:
        return {};
    }
}

void Annotation::Transform(Placement placement, const Matrix4f& matrix, TransformMode mode, bool undoable) {
    // In the scene the label has no place of its own but follows its owner, so Scene is ignored
    // here and in ResetPlotTransformation.
    auto* property = placement == Placement::Scene ? nullptr : FindPlacement(placement);
    if (!property) return;
    if (mode != TransformMode::AboutOrigin) {
        Object::Transform(placement, matrix, mode, undoable);
        return;
    }
    // On the plot the label stands turned with its owner and at its place; that is what the matrix moves.
    Matrix4f toPlot = GetRotation(ViewOf(placement)) * Matrix4f::Translation(Transformation.Get().GetTranslation());
    Matrix4f fromPlot = toPlot;
    // Going to the plot, moving there and coming back makes the stored placement, followed by
    // toPlot, equal the old position followed by the matrix. A move by (1, 0, 0) thus shows as
    // exactly that, however the owner is turned. If the matrix cannot be inverted, the placement
    // stays.
    if (fromPlot.Invert()) property->Set(*property * toPlot * matrix * fromPlot, undoable);
}

void Annotation::ResetPlotTransformation(Placement placement, bool undoable) {
    auto* property = placement == Placement::Scene ? nullptr : FindPlacement(placement);
    if (!property) return;
    // Reset does not mean identity: the label returns to where the plot shows its owner. For an
    // unturned owner shifted by (2, 0, 0) that is a translation by (2, 0, 0).
    property->Set(Matrix4f::Translation(GetOwnersShift(*owner_, placement, GetRotation(ViewOf(placement)))), undoable);
}

Matrix4f Annotation::GetLabelPlane(PlotView view) {
    // The label lies in x and y with y down the page. Top lays its y along the scene's z, Front
    // reverses y, and Section also lets the text run along z.
    switch (view) {
    case PlotView::Top:
        return Matrix4f::RotationX(Pi / 2);
    case PlotView::Front:
        return Matrix4f::RotationX(Pi);
    case PlotView::Section:
        return Matrix4f::RotationY(Pi / 2) * Matrix4f::RotationX(Pi);
    default:
        return {};
    }
}

Matrix4f Annotation::GetLabelMatrix(PlotView view, const Plots::PlotStyle* style, bool isAdjusted) const {
    if (view > PlotView::Section) return {};
    // Factors act from left to right: offset within the label's plane, turn into the plot's plane,
    // own placement, rotation with the owner, and last the owner's place. Moving the rotation
    // behind the last factor would swing the label around the scene's origin.
    return Matrix4f::Translation(GetLabelOffset(view, style)) * GetLabelPlane(view) *
           (isAdjusted ? GetArrangement(view) : Matrix4f()) * GetRotation(view) *
           Matrix4f::Translation(owner_->Transformation.Get().GetTranslation());
}

// --- extent ---

float Annotation::GetTextSize(const Plots::PlotStyle* style) {
    return style ? style->TextSize : 0.086f;
}

Vector2f Annotation::MeasureText(const String& text, const TextMetrics* metrics, float size) const {
    float width = metrics ? metrics->MeasureWidth(text) : 0;
    // Text width and margins are in units of the text size, so one factor scales all. With the
    // default margins, a width of 3 and size 0.1 this gives 0.346 by 0.122. Without metrics only
    // the margins count for the width.
    return Vector2f{2 * kind_.margin.x + width, 2 * kind_.margin.y + 1} * size;
}

Vector2f Annotation::MeasureTagText(const String& text, const TextMetrics* metrics, float size) const {
    float width = metrics ? metrics->MeasureWidth(text) * size : 0;
    float height = (2 * kind_.margin.y + 1) * size;
    // The width is already scaled here, as it is added to a scaled height. At a height of 0.122, a
    // text 0.3 wide gives 0.3732; a very short one gets the minimum of 0.0976.
    return {std::max(0.8f * height, 0.6f * height + width), height};
}

Vector2f Annotation::MeasureCircleText(const String& text, const TextMetrics* metrics, float size) const {
    float width = metrics ? metrics->MeasureWidth(text) : 0;
    // A line is 1 high, so narrower texts count as 1 wide and still fit by height.
    float diameter = (std::max(1.0f, width) + 2 * kind_.margin.x) * size;
    return {diameter, diameter};
}

BoundingBox Annotation::GetExtent(const ExtentView& view) const {
    if (!Visible || !view.IsAlignedPlot()) return {};
    return GetLabelExtent(view, GetLabelMatrix(view.view, view.style) * view.matrix);
}

std::vector<Annotation::Line> Annotation::GetLines(PlotView view, const Plots::PlotStyle* style,
                                                   const TextMetrics* metrics) const {
    auto shown = kind_.shown ? kind_.shown : &Plots::PlotStyle::ObjectAnnotations;
    const String text = GetText();
    // An empty text yields no line at all, so no bare frame is drawn or measured.
    if (text.IsEmpty() || (style && !(style->*shown))) return {};
    const float textSize = GetTextSize(style);
    return {{text, Line::Shapes::Rectangle, {}, MeasureText(text, metrics, textSize), textSize}};
}

BoundingBox Annotation::GetLabelExtent(const ExtentView& view, const Matrix4f& labelMatrix) const {
    BoundingBox extent;
    for (const Line& line : GetLines(view.view, view.style, view.textMetrics)) {
        // All four corners are transformed, since a turned label's box cannot be had from two. A
        // size of (0.4, 0.2) around the origin gives (±0.2, ±0.1).
        for (float x : {-0.5f, 0.5f}) {
            for (float y : {-0.5f, 0.5f}) {
                const Vector2f corner = line.center + Vector2f{x * line.size.x, y * line.size.y};
                extent.Include(Vector3f::TransformBy({corner.x, corner.y, 0}, labelMatrix));
            }
        }
    }
    return extent;
}

// --- storage ---

void Annotation::StreamFields(StreamArchive& archive) {
    // The stream has no keys, so the order of these calls is the format.
    archive.Since(2020000003, Visible);
    archive.Since(2021000016, Style);
    archive(PlotTopTransformation);
    archive(PlotFrontTransformation);
    archive(PlotSectionTransformation);
}

void Annotation::TreeFields(TreeArchive& archive, const String& prefix) {
    // Labels of older files start where their owners stand on the plots.
    auto placement = [&](const char16_t* key, DocumentProperty<Matrix4f> Object::*property) {
        // The fallback needs the owner's placements to be loaded before its label. A prefix of
        // "UnitAnnotation" gives the key "UnitAnnotationPlotTopTransformation".
        if (!archive(prefix + key, this->*property) && archive.IsReading()) {
            (this->*property).Load(owner_->*property);
        }
    };
    placement(u"PlotTopTransformation", &Object::PlotTopTransformation);
    placement(u"PlotFrontTransformation", &Object::PlotFrontTransformation);
    placement(u"PlotSectionTransformation", &Object::PlotSectionTransformation);
}

} // namespace Model::Base
