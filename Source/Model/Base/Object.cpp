/*
 * Carries what objects of a project share: placement, visibility, motion, selection, visiting,
 * copying and the formatting of lengths. Changes run through NotifyPropertyChanged, which raises
 * broader ones by calling itself, so that hiding an object ends in changes of appearance and, if
 * it affects light, of lighting. Hiding, motion and inclusion in scenes depend on the groups
 * around an object and are found by climbing through them. The motion matrix is stored, so it has
 * to be recomputed on attaching and when a fixture that it depends on changes.
 */
#include "Model/Base/Object.h"

#include "Core/Log.h"
#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Surfaces/ObjectBody.h"

#include <iterator>

namespace Model::Base {

using namespace Core;
using Types::Composite::Matrix4f;
using Types::Composite::Vector3f;

namespace {

Object* GroupAround(const Object* object) {
    return As<Group>(object->GetParent());
}

/// Whether following motion fixtures from this one, through groups too, comes back to one that was already passed.
bool IsInMotionCycle(const Object* fixture) {
    // Two walkers, one taking single and one double steps, meet if there is a loop. If A follows B
    // and B follows A, they stand at B and A after the first round and both at A after the second.
    // Without a loop the fast one runs off the end.
    const Object* slow = fixture;
    const Object* fast = fixture;
    auto next = [](const Object* object) { return object ? object->FindMotionFixture() : nullptr; };
    // Both start at the same object, so they are compared only after a step.
    do {
        slow = next(slow);
        fast = next(next(fast));
        if (fast && fast == slow) return true;
    } while (fast);
    return false;
}

} // namespace

Object::Object(ObjectType type, Project* project, uint32_t classCode)
    : Selectable(project, classCode)
    , objectType_(type) {}

bool Object::IsScenery() const {
    switch (objectType_) {
    case ObjectType::Camera:
    case ObjectType::Smoke:
    case ObjectType::ReportItem:
    case ObjectType::FocusPlane:
    case ObjectType::ReflectionPlane:
        return false;
    // A new type counts as scenery unless it is listed above.
    default:
        return true;
    }
}

void Object::Attach(DocumentNode* parent, bool restoring, bool silent) {
    // Read before the parent changes: an object that moves into a hidden group becomes hidden
    // though its own Hidden stays the same.
    bool wasHidden = silent && IsHidden();
    Selectable::Attach(parent, restoring, silent);
    if (!IsAttached()) return;
    // Tracking went on while the object was away, and a group that it moves to may be hidden or follow something.
    UpdateMotionTransformation();
    if (silent && IsHidden() != wasHidden) NotifyPropertyChanged(VisibilityChanged, {.restoring = restoring});
}

void Object::Detach(bool restoring) {
    // Cleared while the object is still attached, and without undo.
    if (Selected) Selected.Set(false, false);
    if (Highlighted) Highlighted.Set(false, false);
    if (Marked) Marked.Set(false, false);
    Selectable::Detach(restoring);
}

// --- changes ---

void Object::NotifyPropertyChanged(uint32_t property, Change change) {
    // This comes before the check for attachment below, so it also holds for an object that isn't
    // attached.
    if (property == NodeChange::StructureChanged) {
        NotifyPropertyChanged(AppearanceChanged, change);
        if (AffectsLight && !IsHidden()) NotifyPropertyChanged(LightingChanged, change);
    }
    // Done before the base class handles the change, so that the matrix is already up to date
    // then.
    if (property == MotionFixtureChanged && IsAttached()) UpdateMotionTransformation();
    Selectable::NotifyPropertyChanged(property, change);
    // AppearanceChanged is raised from here and leads to nothing further, so it ends early.
    if (!IsAttached() || property == AppearanceChanged) return;

    // By far the most frequent one.
    if (property == Transformation.GetIdentifier()) {
        NotifyPropertyChanged(AppearanceChanged, change);
        if (AffectsLight && !IsHidden()) NotifyPropertyChanged(LightingChanged, change);
        return;
    }
    if (property == MotionFixture.GetIdentifier()) {
        // The nested call recomputes the motion matrix; setting the property alone doesn't.
        NotifyPropertyChanged(MotionFixtureChanged, change);
        return;
    }
    if (property == Hidden.GetIdentifier()) {
        // The nested call then raises the changes of appearance and lighting.
        NotifyPropertyChanged(VisibilityChanged, change);
        return;
    }
    bool hidingChanged = property == VisibilityChanged;
    if (hidingChanged || property == Layer.GetIdentifier() || property == PlotTopTransformation.GetIdentifier() ||
        property == PlotFrontTransformation.GetIdentifier() || property == PlotSectionTransformation.GetIdentifier()) {
        NotifyPropertyChanged(AppearanceChanged, change);
    }
    // Switching AffectsLight counts in both directions, since switching it off changes the light
    // as well. Hiding and motion matter only while it is on.
    bool lightChanged = property == AffectsLight.GetIdentifier() ||
                        (AffectsLight && (hidingChanged || property == MotionTransformation.GetIdentifier()));
    // Changes to a hidden object leave the light alone, except for the hiding itself: an object
    // that has just been hidden is hidden by now, yet its shadow has to go.
    if (lightChanged && (hidingChanged || !IsHidden())) NotifyPropertyChanged(LightingChanged, change);
    if (property == Unit.GetIdentifier()) NotifyPropertyChanged(PlotAppearanceChanged, change);
}

void Object::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    Selectable::ReferencedNodeChanged(referenced, property, change);
    if (!IsAttached()) return;
    if (referenced->GetClassCode() == Base::MotionFixture::ClassCode) {
        // Its own reference counts as well: it may close a loop.
        if (property == MotionTransformation.GetIdentifier() || property == Base::MotionFixture::TrackingChanged ||
            property == MotionFixtureChanged) {
            UpdateMotionTransformation();
        }
    } else if (auto* layer = As<Base::Layer>(referenced)) {
        if (property == layer->ScreenColor.GetIdentifier()) NotifyPropertyChanged(AppearanceChanged, change);
        // Relies on the identifiers of the paper properties being consecutive, from PaperWeight to
        // PaperPriority. A new one outside this range wouldn't reach the plot.
        if (property >= layer->PaperWeight.GetIdentifier() && property <= layer->PaperPriority.GetIdentifier()) {
            NotifyPropertyChanged(PlotAppearanceChanged, change);
        }
    }
}

void Object::UpdateMotionTransformation() {
    // Stays the identity when there is no fixture, when it has no tracking matrix or when the
    // fixtures form a loop.
    Matrix4f placement;
    Object* fixture = FindMotionFixture();
    if (fixture && fixture->GetTrackingMatrix() && !IsInMotionCycle(fixture)) {
        // The fixture's own motion already contains that of the fixture it follows, so one product
        // covers a whole chain. A change moves along the chain through ReferencedNodeChanged,
        // which a loop would keep going without end.
        placement = *fixture->GetTrackingMatrix() * fixture->MotionTransformation.Get();
    }
    MotionTransformation.Assign(placement, {.fireTriggers = false});
}

Object* Object::FindMotionFixture() const {
    // The nearest reference wins: the object's own, then that of the inner group, then those
    // further out.
    for (const Object* object = this; object; object = GroupAround(object)) {
        // The cast is unchecked, so nothing but an Object may be set as MotionFixture.
        if (DocumentNode* fixture = object->MotionFixture.GetNode()) return static_cast<Object*>(fixture);
    }
    return nullptr;
}

bool Object::GetEffectiveIncludeInScenes() const {
    const Object* outermost = this;
    while (Object* group = GroupAround(outermost)) outermost = group;
    // Inside groups, the object's own setting and those of the inner groups don't count.
    return outermost->IncludeInScenes;
}

bool Object::IsHidden() const {
    Object* group = GroupAround(this);
    // One hidden group at any level is enough, whatever the object's own Hidden says.
    return (group && group->IsHidden()) || Hidden;
}

// --- selection ---

void Object::SetSelected(bool selected, bool withLabel) {
    if (Annotation* label = withLabel ? GetLabel() : nullptr) label->SetSelected(selected);
    Selected.Set(selected, false);
    // Selecting again draws a new number, so the numbers follow the latest selection. Deselecting
    // keeps the old one.
    if (selected && GetProject()) selectionNumber = GetProject()->nextSelectionNumber++;
}

void Object::SetHighlighted(bool highlighted) {
    Highlighted.Set(highlighted, false);
}

void Object::SetMarked(bool marked) {
    Marked.Set(marked, false);
}

// --- visitors ---

void Object::Visit(ProjectVisitor& visitor) {
    // The results of these calls aren't looked at: each EnterObject gets its LeaveObject, and the
    // children are offered even when the visitor doesn't pass the object itself.
    BeginVisit(visitor);
    Accept(visitor);
    AcceptChildren(visitor);
    EndVisit(visitor);
}

bool Object::BeginVisit(ProjectVisitor& visitor) {
    return visitor.EnterObject(this);
}

void Object::EndVisit(ProjectVisitor& visitor) {
    visitor.LeaveObject(this);
}

bool Object::AcceptChildren(ProjectVisitor& visitor) {
    Annotation* label = GetLabel();
    if (label && visitor.GetScope() != ProjectVisitor::Scope::Objects) label->Visit(visitor);
    // Tells whether the object passes, not whether a label was visited.
    return visitor.Passes(*this);
}

void Object::ForEachPart(const std::function<void(Object*)>& visit) const {
    if (Annotation* label = GetLabel()) visit(label);
}

bool Object::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitObject(this);
    return true;
}

bool Object::IsInLayerSet(const FilterSet& set) const {
    // An object without a layer belongs to every set.
    return !Layer || set.Contains(*Layer.Get());
}

// --- copying ---

void Object::CopyProperties(const Object& source, uint32_t flags) {
    if (flags & CopyIdentifier) SetIdentifier(source.GetIdentifier());
    copiedFrom = source.GetIdentifier();
    Annotation* label = GetLabel();
    Annotation* sourceLabel = source.GetLabel();
    // Comes before the check for CopyState, so the label gets the flags and decides for itself.
    if (label && sourceLabel && objectType_ == source.objectType_) label->CopyProperties(*sourceLabel, flags);
    if (!(flags & CopyState)) return;
    IncludeInScenes.Set(source.IncludeInScenes, false);
    Hidden.Set(source.Hidden, false);
    AffectsLight.Set(source.AffectsLight, false);
    Project* project = GetProject();
    Project* sourceProject = source.GetProject();
    // Within a project a unit number stands for one object.
    if (project != sourceProject || (flags & CopyIdentifier)) Unit.Set(source.Unit, false);
    Note.Set(source.Note, false);
    Location.Set(source.Location, false);
    Transformation.Set(source.Transformation, false);
    PlotTopTransformation.Set(source.PlotTopTransformation, false);
    PlotFrontTransformation.Set(source.PlotFrontTransformation, false);
    PlotSectionTransformation.Set(source.PlotSectionTransformation, false);
    // References are shared only within a project. The motion matrices go along, so that a copy
    // that isn't attached yet stands where its source does; Attach computes MotionTransformation
    // again.
    if (project && project == sourceProject) {
        Layer.Set(source.Layer.Get(), false);
        MotionFixture.SetNode(source.MotionFixture.GetNode(), false);
        MotionTransformation.Assign(source.MotionTransformation, {.fireTriggers = false});
        LiveMotionTransformation.Assign(source.LiveMotionTransformation, {.fireTriggers = false});
    } else if (project && sourceProject && source.Layer) {
        // In another project the layer is found by its identifier, else the current drawing layer
        // takes its place. The motion fixture isn't carried over.
        Base::Layer* layer = project->Layers.FindItem(source.Layer->GetIdentifier());
        Layer.Set(layer ? layer : project->CurrentDrawingLayer.Get(), false);
    }
}

std::vector<ObjectBody> Object::GetBodies() {
    return {};
}

// --- placement ---

DocumentProperty<Matrix4f>* Object::FindPlacement(Placement placement) {
    switch (placement) {
    case Placement::Scene:
        return &Transformation;
    case Placement::PlotTop:
        return &PlotTopTransformation;
    case Placement::PlotFront:
        return &PlotFrontTransformation;
    case Placement::PlotSection:
        return &PlotSectionTransformation;
    }
    // For a value outside the enumeration; callers have to check for null.
    return nullptr;
}

void Object::Transform(Placement placement, const Matrix4f& matrix, TransformMode mode, bool undoable) {
    DocumentProperty<Matrix4f>* property = FindPlacement(placement);
    if (!property) return;
    const Matrix4f& current = *property;
    bool inScene = placement == Placement::Scene;
    if (inScene && mode == TransformMode::AboutOrigin) return property->Set(current * matrix, undoable);
    Vector3f position = current.GetTranslation();
    Vector3f scenePosition = Transformation.Get().GetTranslation();
    Matrix4f result;
    switch (mode) {
    case TransformMode::AboutOrigin:
        // A plot placement starts from where the object stands in the scene.
        result = current * Matrix4f::Translation(scenePosition) * matrix * Matrix4f::Translation(-scenePosition);
        break;
    case TransformMode::AboutObject:
        // In the scene the object's position is moved to the origin and back around the matrix. A
        // plot placement already works around the object, so there the matrix is simply applied
        // first.
        result = inScene ? current * Matrix4f::Translation(-position) * matrix * Matrix4f::Translation(position)
                         : matrix * current;
        break;
    case TransformMode::PositionOnly: {
        // A plot placement holds an offset from the scene position. With the object at x = 2 and
        // an offset of 1, half a turn about the vertical axis takes 3 to -3; the shift of -6 makes
        // the offset -5, and 2 - 5 = -3.
        Vector3f from = inScene ? position : position + scenePosition;
        result = current * Matrix4f::Translation(Vector3f::TransformBy(from, matrix) - from);
        break;
    }
    default:
        return;
    }
    property->Set(result, undoable);
}

void Object::ResetPlotTransformation(Placement placement, bool undoable) {
    if (placement == Placement::Scene) return;
    if (auto* property = FindPlacement(placement)) property->Set(Matrix4f(), undoable);
}

const Matrix4f& Object::GetArrangement(PlotView view) const {
    // Static because a reference is returned.
    static const Matrix4f None;
    switch (view) {
    case PlotView::Top:
        return PlotTopTransformation;
    case PlotView::Front:
        return PlotFrontTransformation;
    case PlotView::Section:
        return PlotSectionTransformation;
    default:
        return None;
    }
}

Matrix4f Object::GetPlotTransformation(PlotView view, ModelSpace space, bool plotAdjustments) const {
    // Only the live space includes the motion, applied after the object's own placement.
    if (space == ModelSpace::Live) return Transformation * MotionTransformation;
    // The comparison relies on Top, Front and Section coming before all other views in the
    // enumeration.
    if (space != ModelSpace::Plot || !plotAdjustments || view > PlotView::Section) return Transformation;
    Matrix4f rotation = Transformation;
    // Without its translation the object turns about its own origin in the arrangement, and the
    // scene position is added last. An object at x = 2 with an arrangement offset of 1 appears at
    // 3.
    rotation.SetTranslation(Vector3f());
    return rotation * GetArrangement(view) * Matrix4f::Translation(Transformation.Get().GetTranslation());
}

Matrix4f Object::GetViewTransformation(const ExtentView& view) const {
    return GetPlotTransformation(view.view, view.space, view.plotAdjustments) * view.matrix;
}

// --- texts ---

void Object::Dump(const String& source, uint32_t indent) const {
    // Indexed by the value of ObjectType, so the order must follow the enumeration. Types past the
    // end get no such line.
    static constexpr const char16_t* Kinds[] = {
        u"Camera",     u"Fixture",   u"Measure",     u"Registrant",  u"Static",  u"Symbol",           u"Truss",
        u"Wizard",     u"Smoke",     u"Report Item", u"Focus Plane", u"Snapper", u"Reflection Plane", u"Group",
        u"Registrant", u"Registrant"};
    String blanks = String::FromView(std::u16string(indent, u' '));
    if (size_t(objectType_) < std::size(Kinds))
        Log(LogLevel::Detail, source, blanks + u"+ " + Kinds[size_t(objectType_)]);
    Log(LogLevel::Detail, source, blanks + u"  Selected = " + (Selected ? u"Yes" : u"No"));
    Vector3f position = Transformation.Get().GetTranslation();
    String text = u"  Translation = [{0}, {1}, {2}]"_s;
    Log(LogLevel::Detail, source, blanks + text.Arg(position.x, 3).Arg(position.y, 3).Arg(position.z, 3));
}

namespace {

bool IsMultiple(double value, double step) {
    return Types::Expression::Remainder(value, step, 0.00005) == 0;
}

int32_t ToWhole(double value) {
    // NaN would pass through clamp, and converting it to an integer is undefined.
    if (std::isnan(value)) return 0;
    // The nudge away from zero makes up for float errors before the cast cuts off decimals:
    // 2.99997 becomes 3.00002 and then 3. The limits keep the result within 32 bits.
    return int32_t(std::clamp(value + std::copysign(0.00005, value), -2e9, 2e9));
}

/// With as many decimals as it takes, up to a number of them.
Types::String FormatNumber(float value, int32_t maximumDecimals, const char16_t* unit) {
    if (IsMultiple(value, 1)) return Types::String::FromInteger(ToWhole(value)) + unit;
    int32_t decimals = 1;
    // For 2.25 and up to three decimals, 0.1 doesn't divide it but 0.01 does, so two are shown. At
    // the maximum the loop stops without a further test.
    for (double step = 0.1; decimals < maximumDecimals && !IsMultiple(value, step); step /= 10) ++decimals;
    return u"{0}"_s.Arg(value, decimals) + unit;
}

} // namespace

Types::String Object::FormatLength(float metres, LengthRounding rounding, LengthUnit unit) {
    constexpr float Foot = 0.3048f, Inch = 0.0254f;
    if (rounding != LengthRounding::None) {
        // Without an explicit unit the global setting decides between metric and imperial steps.
        bool imperial =
            unit == LengthUnit::Feet || unit == LengthUnit::Inches ||
            (unit != LengthUnit::Metres && unit != LengthUnit::Millimetres && Types::Expression::UseImperialUnits);
        bool coarse = rounding == LengthRounding::Coarse;
        double step = imperial ? (coarse ? 0.3048 : 0.0254) : (coarse ? 0.1 : 0.01);
        // Adding half a step and cutting off rounds halves away from zero, alike for both signs:
        // in steps of 0.01, 0.237 becomes 0.242, 24 steps and so 0.24. This happens in metres,
        // before any conversion.
        metres = float(std::trunc((metres + std::copysign(0.5 * step, metres)) / step) * step);
    }
    switch (unit) {
    case LengthUnit::Metres:
        return FormatNumber(metres, 3, u"m");
    case LengthUnit::Millimetres:
        // Rounded first because ToWhole cuts off: 1.2346 m is 1234.6 mm and shows as 1235mm.
        return String::FromInteger(ToWhole(std::round(metres * 1000.0))) + u"mm";
    case LengthUnit::Feet:
        return FormatNumber(metres / Foot, 2, u"'");
    case LengthUnit::Inches:
        return FormatNumber(metres / Inch, 2, u"\"");
    default:
        return Types::Expression::FormatValue(metres, Types::Expression::UnitKind::SignedLength, false, false);
    }
}

} // namespace Model::Base
