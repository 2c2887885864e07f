/*
 * Turns the measurements of a piece of rigging into a body, announces what a change affects, and
 * copies and stores the piece. GetShape gathers the fields that shape it, and BuildGeometry passes
 * the key of that shape on so that a model can be shared. An attached truss rebuilds its body when
 * its fields change; a detached one needs a call of BuildGeometry once they are set, as in
 * CreateGeneric and Clone. The two storage methods also translate corner arms and circle diameters
 * to and from older forms, which depends on the order in which fields are read.
 */
#include "Model/Base/Trusses/Truss.h"

#include "Core/Types/Expression.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Trusses/TrussGeometry.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Composite::BoundingBox;
using enum TrussShape::Types;

namespace {
constexpr auto GenericMake = u"Generic";
}

void ProjectVisitor::VisitTruss(Truss* truss) {
    VisitObject(truss);
}

std::unique_ptr<Truss> Truss::CreateGeneric(Project* project, Types type) {
    auto truss = std::make_unique<Truss>(project);
    truss->editable = true;
    truss->Make.Load(String::FromLiteral(GenericMake));
    truss->Type.Load(type);
    const TrussType* description = TrussType::Find(type);
    // A type with arms gets half a metre for each, measured from the middle, and no section
    // length. SetLegacyArms leaves corners in the same form.
    if (description && *description->arms) {
        description->ForEachArm([&](TrussShape::Arm arm, TrussShape::Arm) { truss->GetArmLength(arm).Load(0.5f); });
        truss->SectionLength.Load(0);
    } else if (type == TriangularAngle || type == RectangularAngle) {
        // At 90 degrees each leg is mitred by (180 - 90) / 2 = 45 degrees. An angle of 0 would
        // give a straight piece instead.
        truss->SectionLength.Load(0.5f);
        truss->CircleAngle.Load(90);
    } else if (type == TriangularSectionIn || type == TriangularSectionOut) {
        truss->CircleAngle.Load(90);
    }
    // The new truss isn't part of the project yet, so no notification has built the body.
    truss->BuildGeometry();
    return truss;
}

// --- geometry ---

DocumentProperty<float>& Truss::GetArmLength(TrussShape::Arm arm) {
    // The order must match TrussShape::Arm, the arms in GetShape and the stream, which counts them
    // from 0 to 5. The argument has to be one of these six.
    DocumentProperty<float>* arms[] = {&CornerNorthLength, &CornerEastLength, &CornerSouthLength,
                                       &CornerWestLength,  &CornerDownLength, &CornerUpLength};
    return *arms[arm];
}

TrussShape Truss::GetShape() const {
    const Core::Types::Color& color = Color;
    // A field that is to shape the body must be added here, since the builders see nothing else of
    // the truss. The colour is packed with red in the lowest byte: components 1, 2, 3 and 4 become
    // 0x04030201.
    return {
        .type = Type,
        .endings = Endings,
        .bracings = {VerticalBracings, TopBracings, BottomBracings},
        .color = color.red | uint32_t(color.green) << 8 | uint32_t(color.blue) << 16 | uint32_t(color.alpha) << 24,
        .tubeDiameter = TubeDiameter,
        .braceDiameter = BraceDiameter,
        .width = SectionWidth,
        .height = SectionHeight,
        .length = SectionLength,
        .circleAngle = CircleAngle,
        .circleDiameter = CircleDiameter,
        .arms = {CornerNorthLength, CornerEastLength, CornerSouthLength, CornerWestLength, CornerDownLength,
                 CornerUpLength},
        .bracingCounts = {VerticalBracingCount, TopBracingCount, BottomBracingCount},
    };
}

void Truss::BuildGeometry() {
    const TrussShape shape = GetShape();
    // Sizes that aren't finite leave the builder empty. The parts can be called one after the
    // other whatever the type is, as AddAngle, for one, returns at once for types that aren't
    // angles.
    ShareGeometry(*Body.Get(), shape.GetKey(), [&](BodyModelBuilder& builder) {
        if (!shape.IsFinite()) return;
        TrussGeometry::AddSection(shape, builder);
        TrussGeometry::AddCorner(shape, builder);
        TrussGeometry::AddAngle(shape, builder);
    });
}

BoundingBox Truss::GetExtent(const ExtentView& view) const {
    return Body->GetBounds(GetViewTransformation(view));
}

// The entries point into this truss and its body, so they must not outlive it. Without a mount or
// pose the body stands where the truss does.
std::vector<ObjectBody> Truss::GetBodies() {
    return {{.object = this,
             .body = Body.Get(),
             .material = &Material,
             .color = &Color.Get(),
             .roughness = 0.4f,
             .metallic = 1,
             .hasOutline = true}};
}

Core::Types::String Truss::GetDimensionsText() const {
    using Core::Types::Expression;
    String angle = Expression::FormatValue(CircleAngle, Expression::Angle);
    switch (Type) {
    case BarSection:
    case LadderSection:
    case TriangularSection:
    case RectangularSection:
        // A bent section is described by its angle and diameter, a straight one falls through to
        // its length. Folding sections show their length whatever the angle is, and corners give
        // an empty text.
        if (CircleAngle != 0) return angle + u" / " + Expression::FormatValue(CircleDiameter, Expression::Length);
        [[fallthrough]];
    case FoldingSection:
        return Expression::FormatValue(SectionLength, Expression::Length);
    case TriangularAngle:
    case RectangularAngle:
        return angle;
    default:
        return String::Empty();
    }
}

// --- changes ---

void Truss::NotifyPropertyChanged(uint32_t property, Change change) {
    // Without a project around it the truss passes the change on and leaves its body as it is.
    if (!IsAttached()) {
        StoredObject::NotifyPropertyChanged(property, change);
        return;
    }
    // After changes that don't shape it, this finds the model that it has.
    if (IsOwnProperty(property) || property == NodeChange::StructureChanged) BuildGeometry();
    // The base class hears of the change after the rebuild, so whoever it tells finds the body
    // that fits the new values.
    StoredObject::NotifyPropertyChanged(property, change);
    // All properties of the material share this identifier, so a new mapping changes the
    // appearance just as a new material does.
    if (property == Material.Material.GetIdentifier()) NotifyPropertyChanged(AppearanceChanged, change);
    // The comparison relies on the label's fields having the highest identifiers, from Annotation
    // at 0xA001F to TrimHeightUnit at 0xA0024. A new field numbered above them counts as part of
    // the label too.
    if (property == Part.GetIdentifier() || property == ShortName.GetIdentifier() ||
        (IsOwnProperty(property) && property >= Annotation.GetIdentifier())) {
        NotifyPropertyChanged(PlotAppearanceChanged, change);
    }
}

void Truss::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    StoredObject::NotifyChildChanged(child, property, change);
    if (!IsAttached()) return;
    // A new stored model means other geometry, which affects the look and, for a visible truss
    // that affects light, the lighting. A change within the material stops at the look.
    const bool hasNewBody = property == Body->StoredModel.GetIdentifier();
    if (hasNewBody || property == Base::Material::AppearanceChanged) NotifyPropertyChanged(AppearanceChanged, change);
    if (hasNewBody && AffectsLight && !IsHidden()) NotifyPropertyChanged(LightingChanged, change);
}

// --- visitors ---

bool Truss::AcceptChildren(ProjectVisitor& visitor) {
    // The visitor decides whether it wants the material of this truss; the other children are
    // offered to it either way.
    if (visitor.Passes(*this)) Material.Accept(visitor);
    return StoredObject::AcceptChildren(visitor);
}

// --- copies ---

void Truss::CopyProperties(const Object& source, uint32_t flags) {
    StoredObject::CopyProperties(source, flags);
    // Copies the material and label settings, and those just from another truss and when the state
    // is asked for. The sizes are left alone, so Clone has to copy them itself.
    if (source.GetObjectType() != ObjectType::Truss || !(flags & CopyState)) return;
    const auto& truss = static_cast<const Truss&>(source);
    Material.CopyFrom(truss.Material);
    Annotation.Assign(truss.Annotation);
    ShowType.Assign(truss.ShowType);
    ShowDimensions.Assign(truss.ShowDimensions);
    ShowTrimHeight.Assign(truss.ShowTrimHeight);
    TrimHeightPrecision.Assign(truss.TrimHeightPrecision);
    TrimHeightUnit.Assign(truss.TrimHeightUnit);
}

std::unique_ptr<Object> Truss::Clone(Project* target) const {
    auto copy = std::make_unique<Truss>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    copy->editable = editable;
    copy->library = library;
    // Make to BottomBracingCount are missing from CopyProperties. A new field that shapes the
    // truss belongs in this list as well as in GetShape, or clones would be built with its
    // default.
    CopyValues(*copy, *this, &Truss::Make, &Truss::Name, &Truss::Part, &Truss::ShortName, &Truss::Type, &Truss::Endings,
               &Truss::VerticalBracings, &Truss::TopBracings, &Truss::BottomBracings, &Truss::Weight, &Truss::Color,
               &Truss::TubeDiameter, &Truss::BraceDiameter, &Truss::SectionWidth, &Truss::SectionHeight,
               &Truss::SectionLength, &Truss::CircleAngle, &Truss::CircleDiameter, &Truss::CornerNorthLength,
               &Truss::CornerEastLength, &Truss::CornerSouthLength, &Truss::CornerWestLength, &Truss::CornerDownLength,
               &Truss::CornerUpLength, &Truss::VerticalBracingCount, &Truss::TopBracingCount,
               &Truss::BottomBracingCount);
    copy->BuildGeometry();
    return copy;
}

// --- storage ---

namespace {
constexpr uint32_t SchemeRevision = 4;

// Since these versions files have
constexpr uint32_t WholeCircles = 220000020; // the diameter over the section, not that of the centre line
constexpr uint32_t Arms = 2019000010;
constexpr uint32_t Bracings = 240000011;
} // namespace

// Describes a corner as older files do: twice its first arm as the length, and whether some arm is
// longer than its counterpart. Arms of 0.5 throughout give a length of 1 and no asymmetry. Types
// without arms keep their section length.
Truss::LegacyDimensions Truss::GetLegacyDimensions() const {
    const TrussType* type = TrussType::Find(Type);
    if (!type || !*type->arms) return {SectionLength, false};
    const TrussShape shape = GetShape();
    LegacyDimensions dimensions{2 * shape.arms[TrussType::ParseArm(*type->arms)], false};
    type->ForEachArm([&](TrussShape::Arm arm, TrussShape::Arm shorter) {
        dimensions.asymmetric |= shape.arms[arm] > shape.arms[shorter];
    });
    return dimensions;
}

// Works out the arms from the older form, for which Type, SectionLength and the section's sizes
// must be loaded. With a length of 1 and a width of 0.34, an asymmetric corner gets (1 + 0.34) / 2
// = 0.67 for a longer horizontal arm and 0.5 for a shorter one; a downward arm adds the height
// instead.
void Truss::SetLegacyArms(bool asymmetric) {
    const TrussType* type = TrussType::Find(Type);
    if (!type || !*type->arms) return;
    type->ForEachArm([&](TrussShape::Arm arm, TrussShape::Arm shorter) {
        const float section = arm == TrussShape::Down ? SectionHeight : SectionWidth;
        GetArmLength(arm).Load((SectionLength + (asymmetric && arm != shorter ? section : 0)) / 2);
    });
    // Cleared last, because the arms above are computed from it.
    SectionLength.Load(0);
}

void Truss::StreamFields(StreamArchive& archive) {
    // Taken before anything is read, so that writing an older version has the values at hand;
    // reading overwrites them. The order of the calls below is the file format.
    LegacyDimensions legacy = GetLegacyDimensions();
    archive.Since(Bracings, editable);
    library.StreamFields(archive, SchemeRevision);
    archive(Make);
    archive(Name);
    archive(Part);
    archive(ShortName);
    // Older files don't say whether the truss can be edited, so its make decides, which has to be
    // read by now.
    if (archive.IsReading() && !archive.Since(Bracings)) editable = Make.Get() == GenericMake;
    archive(Type);
    if (!archive.Since(Arms)) archive(legacy.asymmetric);
    archive.Since(Bracings, Endings);
    archive.Since(Bracings, VerticalBracings);
    archive.Since(Bracings, TopBracings);
    archive.Since(Bracings, BottomBracings);
    archive(Weight);
    archive(Color);
    archive(TubeDiameter);
    archive(BraceDiameter);
    archive(SectionWidth);
    archive(SectionHeight);
    if (!archive.Since(Arms)) {
        archive(legacy.length);
        if (archive.IsReading()) SectionLength.Load(legacy.length);
    } else {
        archive(SectionLength);
    }
    archive(CircleAngle);
    // Older files hold the diameter less this offset, and reading adds it again: with an offset of
    // 0.34, a stored 5.66 becomes 6. GetShape uses the fields as read so far, so type, section and
    // angle come first.
    const float offset = !archive.Since(WholeCircles) ? GetShape().GetCircleOffset() : 0;
    float diameter = CircleDiameter - offset;
    archive(diameter);
    if (archive.IsReading()) CircleDiameter.Load(diameter + offset);
    if (!archive.Since(Arms)) {
        // Possible from here on, as the type, both section sizes and the length have been loaded.
        if (archive.IsReading()) SetLegacyArms(legacy.asymmetric);
    } else {
        for (uint32_t arm = 0; arm < 6; ++arm) archive(GetArmLength(TrussShape::Arm(arm)));
    }
    archive.Since(2022000009, VerticalBracingCount);
    archive.Since(2022000009, TopBracingCount);
    archive.Since(2022000009, BottomBracingCount);
    archive.Since(240000019, Material);
    archive(Annotation);
    archive.Since(230000016, ShowType);
    archive(ShowDimensions);
    archive.Since(2019000007, ShowTrimHeight);
    if (archive.Since(2019001001)) archive.Enum(TrimHeightPrecision, LengthRounding::Coarse, LengthRounding::Fine);
    if (archive.Since(2022000010)) archive.Enum(TrimHeightUnit, LengthUnit::Inches, LengthUnit::Measurements);
    archive(*UnitAnnotation.Get());
}

void Truss::TreeFields(TreeArchive& archive) {
    const bool isReading = archive.IsReading();
    LegacyDimensions legacy = GetLegacyDimensions();
    library.TreeFields(archive, SchemeRevision);
    archive(u"Make"_s, Make);
    archive(u"Name"_s, Name);
    archive(u"Part"_s, Part);
    archive(u"ShortName"_s, ShortName);
    // If the tree has no such entry, the make decides as in StreamFields. Writing skips the lookup
    // and leaves the entry out.
    if (isReading && !archive(u"Editable"_s, editable)) editable = Make.Get() == GenericMake;
    archive(u"Type"_s, Type);
    archive.Bool32(u"Asymmetric"_s, legacy.asymmetric);
    // These entries are looked for when reading, but trees written here don't contain them.
    if (isReading) {
        archive(u"Endings"_s, Endings);
        archive(u"VerticalBracings"_s, VerticalBracings);
        archive(u"TopBracings"_s, TopBracings);
        archive(u"BottomBracings"_s, BottomBracings);
    }
    archive(u"Weight"_s, Weight);
    archive(u"Color"_s, Color);
    archive(u"TubeDiameter"_s, TubeDiameter);
    archive(u"BraceDiameter"_s, BraceDiameter);
    archive(u"SectionWidth"_s, SectionWidth);
    archive(u"SectionHeight"_s, SectionHeight);
    // Trees keep corners in the older form in both directions, so for them this is twice the first
    // arm rather than SectionLength.
    archive(u"SectionLength"_s, legacy.length);
    archive(u"CircleAngle"_s, CircleAngle);
    // Entries of the library have no version and the whole diameter.
    const float offset = archive.GetVersion() ? GetShape().GetCircleOffset() : 0;
    float centreLine = CircleDiameter - offset;
    archive(u"CircleDiameter"_s, centreLine);
    if (isReading) {
        // The length must be in place before SetLegacyArms, which halves it into arms and then
        // clears it. For types without arms that call changes nothing and the length stays.
        SectionLength.Load(legacy.length);
        CircleDiameter.Load(centreLine + offset);
        SetLegacyArms(legacy.asymmetric);
    }
    archive(u"Annotation"_s, Annotation);
    archive.Bool32(u"ShowDimensions"_s, ShowDimensions);
    UnitAnnotation->TreeFields(archive, u"UnitAnnotation"_s);
}

} // namespace Model::Base
