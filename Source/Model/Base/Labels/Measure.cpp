/*
 * Runs a measure as a chain of handles with labels: it adds up lengths along the chain, tells the
 * view when properties or handles change, and copies and stores the parts. The constructor makes
 * two handles and one label, and lengths and storage count on at least these being there. Changes
 * of handles come in through NotifyChildChanged, changes of the measure's own properties through
 * NotifyPropertyChanged, and both end in broader notifications. Copying and reading add parts
 * where the source has more.
 */
#include "Model/Base/Labels/Measure.h"

#include "Core/Types/Expression.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

using namespace Core;
using Types::Composite::BoundingBox;
using Types::Composite::Vector3f;

Measure::Measure(Project* project, Types type)
    : StoredObject(ObjectType::Measure, project, ClassCode)
    , CableRounding(this, 0x39000E, Core::Types::Expression::UseImperialUnits ? 0.3048f : 1.0f)
    , type(type) {
    // The type decides this default, so it is loaded here and not in the property's declaration.
    if (type == Types::Cable) LineStyle.Load(LineStyles::Solid);
    for (int i = 0; i < 2; ++i) Handles.AddNode(new MeasureHandle(this), false);
    UnitAnnotations.AddNode(new MeasureAnnotation(this), false);
}

// --- lengths ---

float Measure::GetLength(uint32_t first, uint32_t last) const {
    // The extra is added to whatever range is asked for, so lengths of single segments of a cable
    // do not sum up to its total. With first 0 and last 2, the segments 0 to 1 and 1 to 2 are
    // added; last must be the index of an existing handle.
    float length = type == Types::Cable ? CableExtra.Get() : 0;
    for (uint32_t i = first; i < last; ++i) {
        length += (Handles[i + 1]->GetPosition() - Handles[i]->GetPosition()).GetLength();
    }
    return length;
}

float Measure::GetCableLength() const {
    float length = GetLength(0, Handles.GetCount() - 1);
    // A step of zero or less turns rounding off, which also avoids dividing by zero below.
    if (!(CableRounding > 0)) return length;
    // Ten feet are no more than ten feet, whatever the last digit says.
    constexpr float Tolerance = 0.0001f;
    // Rounds up to whole steps, with the tolerance counted in steps. At a step of 1, a length of
    // 10.00005 stays 10, while 10.2 becomes 11.
    return std::ceil(length / CableRounding - Tolerance) * CableRounding;
}

BoundingBox Measure::GetExtent(const ExtentView& view) const {
    ExtentView places = view;
    // Asks the handles for their places without the marks, so the box does not depend on the size
    // of the marks. Labels are not included.
    places.plotAdjustments = true;
    BoundingBox extent;
    for (const MeasureHandle* handle : Handles) extent.Union(handle->GetExtent(places));
    if (type == Types::Angle) {
        // An angle also spans the measure's own place, which the handles' box need not contain.
        extent.Include(Vector3f::TransformBy(Transformation.Get().GetTranslation(), view.matrix));
    }
    return extent;
}

// --- changes ---

void Measure::PassLayerOn() {
    Handles.Walk([](MeasureHandle* handle) { handle->TakeLayer(); });
}

void Measure::NotifyPropertyChanged(uint32_t property, Change change) {
    // The handles change layer before the base class passes the news on, so listeners find them on
    // the new layer already.
    if (property == Layer.GetIdentifier() && IsAttached()) PassLayerOn();
    StoredObject::NotifyPropertyChanged(property, change);
    if (!IsAttached()) return;
    auto isOneOf = [=](const auto&... properties) { return ((property == properties.GetIdentifier()) || ...); };
    if (isOneOf(ShowCableType, Precision, LengthUnit, Cumulative, CableType, CableExtra, CableRounding, CableStart,
                CableEnd)) {
        // Neither this identifier nor AppearanceChanged is in the two lists, so the repeated call
        // ends there. A new property that affects drawing has to join one of them.
        NotifyPropertyChanged(PlotAppearanceChanged, change);
    } else if (isOneOf(LineStyle, SegmentLength, Alignment)) {
        NotifyPropertyChanged(AppearanceChanged, change);
    }
}

void Measure::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    StoredObject::NotifyChildChanged(child, property, change);
    bool isHandle = child->GetClassCode() == MeasureHandle::ClassCode;
    // Labels are children too; the class code keeps their moves from being reported as moved
    // handles.
    if (IsAttached() && isHandle && property == Transformation.GetIdentifier()) {
        NotifyPropertyChanged(HandlesMoved, change);
    }
}

void Measure::SetSelected(bool selected, bool withLabel) {
    if (withLabel) UnitAnnotations.Walk([=](MeasureAnnotation* label) { label->SetSelected(selected); });
    StoredObject::SetSelected(selected, withLabel);
}

// --- visitors ---

void ProjectVisitor::VisitMeasure(Measure* measure) {
    VisitObject(measure);
}

bool Measure::AcceptChildren(ProjectVisitor& visitor) {
    // In the Objects scope the parts are passed over and the measure alone is asked about.
    if (visitor.GetScope() != ProjectVisitor::Scope::Objects) {
        ForEachPart([&](Object* part) { part->Visit(visitor); });
    }
    return visitor.Passes(*this);
}

void Measure::ForEachPart(const std::function<void(Object*)>& visit) const {
    Handles.Walk(visit);
    UnitAnnotations.Walk(visit);
    // Measures of other types have these two labels as well, and copy and store them, but do not
    // show them to callers here.
    if (type != Types::Cable) return;
    visit(StartAnnotation.Get());
    visit(EndAnnotation.Get());
}

// --- copying ---

namespace {

// Shrinks from the end, so the parts that remain keep their index: going from 4 to 2 deletes index
// 3, then 2.
template<class T>
void Resize(DocumentNodeList<T>& parts, uint32_t count) {
    auto* measure = static_cast<Measure*>(parts.GetOwner());
    while (parts.GetCount() > count) parts.Delete(parts[parts.GetCount() - 1]);
    while (parts.GetCount() < count) parts.Add(std::make_unique<T>(measure));
}

template<class T>
void CopyParts(DocumentNodeList<T>& to, const DocumentNodeList<T>& from, uint32_t flags) {
    // Without CopyTypeData the number of parts stays, and only those that both sides have are
    // copied: 2 when copying from 2 to 4.
    if (flags & Object::CopyTypeData) Resize(to, from.GetCount());
    uint32_t count = std::min(to.GetCount(), from.GetCount());
    for (uint32_t i = 0; i < count; ++i) to[i]->CopyProperties(*from[i], flags);
}

} // namespace

std::unique_ptr<Object> Measure::Clone(Project* target) const {
    auto copy = std::make_unique<Measure>(target, type);
    // The new measure starts with two handles and one label; CopyTypeData brings their numbers up
    // to the original's.
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    return copy;
}

void Measure::CopyProperties(const Object& source, uint32_t flags) {
    StoredObject::CopyProperties(source, flags);
    if (source.GetObjectType() != ObjectType::Measure) return;
    const auto& measure = static_cast<const Measure&>(source);
    if (flags & CopyTypeData) type = measure.type;
    CopyParts(Handles, measure.Handles, flags);
    if (flags & CopyState) {
        // Takes pointers to members and sets each without undo. A property left out of the list
        // below would be missing from clones.
        auto copy = [&](auto... properties) { ((this->*properties).Set((measure.*properties).Get(), false), ...); };
        copy(&Measure::ShowCableType, &Measure::Precision, &Measure::LengthUnit, &Measure::LineStyle,
             &Measure::Cumulative, &Measure::SegmentLength, &Measure::Alignment, &Measure::CableType,
             &Measure::CableExtra, &Measure::CableRounding, &Measure::CableStart, &Measure::CableEnd);
    }
    CopyParts(UnitAnnotations, measure.UnitAnnotations, flags);
    StartAnnotation->CopyProperties(*measure.StartAnnotation.Get(), flags);
    EndAnnotation->CopyProperties(*measure.EndAnnotation.Get(), flags);
}

// --- storage ---

bool Measure::CanWriteStream(const ProjectSerializationContext& context) const {
    // Finds the oldest version that knows this kind of measure. A distance with two handles needs
    // none in particular, one with three needs 2022000014.
    uint32_t since = 0;
    if (type == Types::Distance && Handles.GetCount() > 2) since = 2022000014;
    if (type == Types::Line) since = 2021000013;
    if (type == Types::Ruler) since = 2021000014;
    if (type == Types::Cable) since = 2022000012;
    return context.targetVersion >= since;
}

void Measure::ObjectFields(StreamArchive& archive) {
    // The type stands ahead of the base class's fields in the record, and moving it would change
    // the format.
    archive(type);
    StoredObject::ObjectFields(archive);
}

namespace {

/// Versions before `since` know exactly as many parts as every measure has.
template<class T>
void PartFields(StreamArchive& archive, DocumentNodeList<T>& parts, SoftwareVersion::Known since, uint32_t count) {
    // From this version on the number is part of the record: taken from the list when writing,
    // overwritten when reading. Before it, the number passed in holds.
    if (archive.Since(since)) {
        if (!archive.IsReading()) count = parts.GetCount();
        archive(count);
    }
    // Checking for failure on each round ends the loop when the data runs out before the number is
    // reached.
    for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
        // Existing parts are filled first. Reading 3 handles into a new measure uses its two and
        // adds one at i = 2.
        if (i == parts.GetCount()) parts.AddNode(new T(static_cast<Measure*>(parts.GetOwner())), false);
        archive(*parts[i]);
    }
}

} // namespace

void Measure::StreamFields(StreamArchive& archive) {
    PartFields(archive, Handles, 2022000012, 2);
    archive.Since(230000013, Precision);
    archive.Since(2022000010, LengthUnit);
    archive.Since(2021000013, LineStyle);
    archive.Since(2022000014, Cumulative);
    archive.Since(2021000014, SegmentLength);
    archive.Since(2021000014, Alignment);
    archive.Since(2022000012, CableType);
    archive.Since(2022000012, CableExtra);
    archive.Since(2022000012, CableRounding);
    archive.Since(2022000012, CableStart);
    archive.Since(2022000012, CableEnd);
    archive.Since(2022000012, ShowCableType);
    // Comes after the handles and properties because the stream is read in the order of these
    // calls.
    PartFields(archive, UnitAnnotations, 2022000014, 1);
    archive.Since(2022000012, *StartAnnotation.Get());
    archive.Since(2022000012, *EndAnnotation.Get());
}

void Measure::TreeFields(TreeArchive& archive) {
    archive(u"Type"_s, type);
    // The tree form holds the first two handles and the first label only. They are there from the
    // constructor, so the fixed indexes hold; other properties are not touched here.
    Handles[0]->TreeFields(archive, u"StartHandleTransformation"_s);
    Handles[1]->TreeFields(archive, u"EndHandleTransformation"_s);
    UnitAnnotations[0]->TreeFields(archive, u"UnitAnnotation"_s);
}

} // namespace Model::Base
