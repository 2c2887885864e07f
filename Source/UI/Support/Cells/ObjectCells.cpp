/*
 * Describes, as constant tables, which values of an object the user can edit, and makes the cells
 * for them. GetCells picks a table by the object's class code, and each entry's make function then
 * turns an object into a cell, or null where the row doesn't fit it. Most row functions and
 * conditions cast the object without a test, so a table must go only with objects of the class it
 * is listed for in Kinds. Modes, addresses, layers and materials have makers of their own further
 * down. A change of mode or material runs as a model operation instead of being written to the
 * property by the cell.
 */
#include "UI/Support/Cells/ObjectCells.h"

#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Labels/ReportItem.h"
#include "Model/Base/Labels/Snapper.h"
#include "Model/Base/Labels/Symbol.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/ChangeModeOperation.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Wizards/Wizard.h"
#include "UI/Support/Cells/CellRows.h"
#include "UI/Support/Cells/MotionFixtureCell.h"
#include "UI/Support/Cells/PatchUIProperty.h"
#include "UI/Support/Cells/ReferenceUIProperty.h"

namespace UI::Support {

using namespace Model::Base;
using namespace CellRows;
using Model::Wizards::Wizard;

// --- values ---

namespace {

// Guards ShowLabel, which dereferences the label without a test and so may stand in a table only
// behind this condition.
bool HasLabel(Object& object) {
    return object.GetLabel();
}
constexpr ObjectCell ShowLabel{[](Object& object) -> Cell {
    return std::make_unique<CheckBoxUIProperty>(GetPhrase(u"ShowLabel"_s), object.GetLabel()->Visible);
}};
// The numbers are what Annotation::Style holds, so each has to stay with its phrase.
constexpr NamedValue LabelStyles[] = {{0, u"Transparent"}, {1, u"Opaque"}};
/// Other labels always have a frame.
constexpr ObjectCell LabelStyle{[](Object& object) -> Cell {
    // The cast gives null for a missing label as well as for one of another class, so LabelStyle
    // needs no HasLabel in front of it.
    auto* label = dynamic_cast<FixtureAnnotation*>(object.GetLabel());
    // The row is made for the label and not for the object that carries it, because Style is a
    // member of Annotation.
    return label ? ChoiceRow<u"LabelStyle", &Annotation::Style, LabelStyles>.make(*label) : nullptr;
}};

// Rows for members of Object itself and its label, so they hold for whatever class the object has.
// MotionFixtureCell::Make already has the signature of ObjectCell::make and needs no wrapper.
constexpr ObjectCell AnyObject[] = {
    Row<u"Unit", &Object::Unit>,
    Row<u"Note", &Object::Note>,
    When<HasLabel, ShowLabel>,
    LabelStyle,
    {MotionFixtureCell::Make},
    Row<u"Hidden", &Object::Hidden>,
    Row<u"AffectsLight", &Object::AffectsLight>,
    Row<u"IncludeInScenes", &Object::IncludeInScenes>,
};

// Shared by the trim height of trusses, the distances of measures and the coordinates of symbols.
// A number changed here changes its meaning in all three.
constexpr NamedValue Precisions[] = {
    {0, u"PrecisionFull"}, {1, u"PrecisionCentimeterOrInch"}, {2, u"PrecisionDecimeterOrFoot"}};

// --- trusses ---

constexpr NamedValue Endings[] = {{0, u"BraceFrame"},      {1, u"CrossBraces"},  {2, u"TubeFrame"},
                                  {3, u"BarFrame"},        {4, u"CornerPlates"}, {5, u"SidePlates"},
                                  {6, u"TopBottomPlates"}, {7, u"AllEdgePlates"}};
// One list for the vertical, top and bottom bracings, so a new entry turns up in each of these
// rows.
constexpr NamedValue Bracings[] = {
    {0, u"Zigzag"}, {1, u"Rungs"}, {2, u"ZigzagWithRungs"}, {3, u"AlternatingRungs"}, {4, u"None"}};

// Being a template over the arm, it gives a separate plain function for each direction, which is
// what When takes as its condition. A type that Find doesn't know has no arms, so none of the
// corner lengths is offered for it.
template<TrussShape::Arm Arm>
constexpr bool HasArm(Object& object) {
    const TrussType* type = TrussType::Find(static_cast<Truss&>(object).Type);
    return type && type->HasArm(Arm);
}
// A type is straight when the first entry of its arms is zero. Unknown types count as straight
// too, so such a truss still gets its Length, CircleAngle and CircleDiameter rows, while HasArm
// denies it the corner lengths.
bool IsStraight(Object& object) {
    const TrussType* type = TrussType::Find(static_cast<Truss&>(object).Type);
    return !type || !*type->arms;
}
/// Of rectangular sections and corners.
bool HasEndings(Object& object) {
    // The range test rests on the order of Truss::Types. A type inserted in that enum between
    // these two gets the Endings row without any change here.
    const Truss::Types type = static_cast<Truss&>(object).Type;
    return type >= Truss::Types::RectangularSection && type <= Truss::Types::RectangularAngle;
}
// The fold compares Type with each listed value in turn. IsTruss<A, B> reads as Type == A || Type
// == B, and an empty list would give false.
template<Truss::Types... Types>
constexpr bool IsTruss(Object& object) {
    return ((static_cast<Truss&>(object).Type == Types) || ...);
}
/// Those of other types are fixed.
constexpr auto HasBracings = IsTruss<Truss::Types::RectangularSection, Truss::Types::TriangularSection,
                                     Truss::Types::TriangularSectionIn, Truss::Types::TriangularSectionOut>,
               HasBottomBracings = IsTruss<Truss::Types::RectangularSection>;
// Asks for the text itself and not for a list of types, so the switch is offered just where there
// is something to show.
bool HasDimensions(Object& object) {
    return !static_cast<Truss&>(object).GetDimensionsText().IsEmpty();
}

// The conditions look at the truss handed to make, so the rows fit the Type it has at that moment;
// after a change of type they have to be made anew. Rows below the Label heading concern the drawn
// text, so a new measure of the body belongs above it.
constexpr ObjectCell Trusses[] = {
    When<IsStraight, Row<u"Length", &Truss::SectionLength, Expression::Length>>,
    Row<u"Width", &Truss::SectionWidth, Expression::Length>,
    Row<u"Height", &Truss::SectionHeight, Expression::Length>,
    When<HasArm<TrussShape::North>, Row<u"CornerNorthLength", &Truss::CornerNorthLength, Expression::Length>>,
    When<HasArm<TrussShape::East>, Row<u"CornerEastLength", &Truss::CornerEastLength, Expression::Length>>,
    When<HasArm<TrussShape::South>, Row<u"CornerSouthLength", &Truss::CornerSouthLength, Expression::Length>>,
    When<HasArm<TrussShape::West>, Row<u"CornerWestLength", &Truss::CornerWestLength, Expression::Length>>,
    When<HasArm<TrussShape::Down>, Row<u"CornerDownLength", &Truss::CornerDownLength, Expression::Length>>,
    When<HasArm<TrussShape::Up>, Row<u"CornerUpLength", &Truss::CornerUpLength, Expression::Length>>,
    Row<u"TubeDiameter", &Truss::TubeDiameter, Expression::Length>,
    Row<u"BraceDiameter", &Truss::BraceDiameter, Expression::Length>,
    When<HasEndings, ChoiceRow<u"Endings", &Truss::Endings, Endings>>,
    When<HasBracings, ChoiceRow<u"VerticalBracings", &Truss::VerticalBracings, Bracings>>,
    When<HasBracings, ChoiceRow<u"TopBracings", &Truss::TopBracings, Bracings>>,
    When<HasBottomBracings, ChoiceRow<u"BottomBracings", &Truss::BottomBracings, Bracings>>,
    When<IsStraight, Row<u"CircleAngle", &Truss::CircleAngle, Expression::Angle>>,
    When<IsStraight, Row<u"CircleDiameter", &Truss::CircleDiameter, Expression::Length>>,
    Row<u"Weight", &Truss::Weight, Expression::Weight>,
    Heading<u"Label">,
    Row<u"SymbolText", &Truss::Annotation>,
    Row<u"ShowType", &Truss::ShowType>,
    When<HasDimensions, Row<u"ShowDimensions", &Truss::ShowDimensions>>,
    Row<u"ShowTrimHeight", &Truss::ShowTrimHeight>,
    ChoiceRow<u"TrimHeightPrecision", &Truss::TrimHeightPrecision, Precisions>,
};

// --- what has no body ---

constexpr ObjectCell Hazes[] = {
    Row<u"AutoSize", &Smoke::AutoSize>,
    Row<u"Width", &Smoke::Width, Expression::Length>,
    Row<u"Height", &Smoke::Height, Expression::Length>,
    Row<u"Depth", &Smoke::Depth, Expression::Length>,
    Row<u"Density", &Smoke::Density, Expression::Percentage>,
    Row<u"Variation", &Smoke::Variation, Expression::Percentage>,
    Row<u"EdgeSoftness", &Smoke::EdgeSoftness, Expression::Percentage>,
};
// The counterpart of IsTruss for measures: true when the measure's type is one of those listed.
template<Measure::Types... Types>
constexpr bool IsMeasure(Object& object) {
    return ((static_cast<Measure&>(object).type == Types) || ...);
}
// These decide which rows of Measures remain. A Line matches HasDashes alone and gets the single
// row LineStyle, a Cable gets its six own rows and LineStyle, and a Ruler gets two.
constexpr auto IsRuler = IsMeasure<Measure::Types::Ruler>, IsCable = IsMeasure<Measure::Types::Cable>,
               IsDistance = IsMeasure<Measure::Types::Distance>,
               HasDashes = IsMeasure<Measure::Types::Line, Measure::Types::Cable>;
// The numbers jump from 0 to 10, so they are stored values and not positions in the list.
constexpr NamedValue LineStyles[] = {
    {0, u"Solid"}, {10, u"ShortDashes"}, {11, u"MediumDashes"}, {12, u"LongDashes"}, {13, u"MixedDashes"}};
// Used for the lengths of distances and for the coordinates of symbols, so both have to understand
// every number in it.
constexpr NamedValue LengthUnits[] = {
    {0, u"OwnUnits"}, {1, u"Metres"}, {2, u"Millimetres"}, {3, u"Feet"}, {4, u"Inches"}};
// Starts at 1, unlike the other lists here that have a 0. The RulerStart row writes these to
// Measure::Alignment.
constexpr NamedValue Alignments[] = {{1, u"Left"}, {2, u"Centre"}, {3, u"Right"}};
constexpr ObjectCell Measures[] = {
    When<IsRuler, Row<u"SegmentLength", &Measure::SegmentLength, Expression::Length>>,
    When<IsRuler, ChoiceRow<u"RulerStart", &Measure::Alignment, Alignments>>,
    When<IsDistance, Row<u"Cumulative", &Measure::Cumulative>>,
    When<IsDistance, ChoiceRow<u"Precision", &Measure::Precision, Precisions>>,
    When<IsCable, Row<u"CableType", &Measure::CableType>>,
    When<IsCable, Row<u"ShowCableType", &Measure::ShowCableType>>,
    When<IsCable, Row<u"CableStart", &Measure::CableStart>>,
    When<IsCable, Row<u"CableEnd", &Measure::CableEnd>>,
    When<IsCable, Row<u"CableExtra", &Measure::CableExtra, Expression::Length>>,
    When<IsCable, Row<u"CableRounding", &Measure::CableRounding, Expression::Length>>,
    When<IsDistance, ChoiceRow<u"LengthUnit", &Measure::LengthUnit, LengthUnits>>,
    When<HasDashes, ChoiceRow<u"LineStyle", &Measure::LineStyle, LineStyles>>,
};
// The size of the plane and that of its grid are separate values; none of these rows depends on
// another, so there are no conditions.
constexpr ObjectCell FocusPlanes[] = {
    Row<u"Width", &FocusPlane::Width, Expression::Length>,
    Row<u"Depth", &FocusPlane::Depth, Expression::Length>,
    Row<u"GridWidth", &FocusPlane::GridWidth, Expression::Length>,
    Row<u"GridDepth", &FocusPlane::GridDepth, Expression::Length>,
};
constexpr ObjectCell Reflections[] = {
    Row<u"Width", &ReflectionPlane::Width, Expression::Length>,
    Row<u"Depth", &ReflectionPlane::Depth, Expression::Length>,
};

/// At 0 the object could not be found again.
constexpr ObjectCell DrawingUnit{[](Object& object) -> Cell {
    // Written out instead of using Row, because this value needs limits of its own: 0.0001 is the
    // least that can be entered and 1000 the most.
    return std::make_unique<ExpressionUIProperty>(GetPhrase(u"DrawingUnit"_s), static_cast<Static&>(object).DrawingUnit,
                                                  Expression::Length, 0.0001f, 1000.0f);
}};
constexpr ObjectCell Statics[] = {
    DrawingUnit,
    Row<u"DrawingName", &Static::DrawingName>,
    Row<u"DrawingBlock", &Static::DrawingBlock>,
};

constexpr NamedValue CoordinateStyles[] = {
    {0, u"CoordinateXYZ"}, {1, u"CoordinateXZ"}, {2, u"CoordinateStage"}, {3, u"CoordinateHouse"}};
// The text, the coordinate and its format are separate properties. The format rows have no
// condition and so are offered even while ShowCoordinate is off.
constexpr ObjectCell Symbols[] = {
    Row<u"SymbolScale", &Symbol::PlotSymbolScale, Expression::Number>,
    Row<u"SymbolText", &Symbol::Annotation>,
    Row<u"ShowCoordinate", &Symbol::ShowCoordinate>,
    ChoiceRow<u"CoordinateStyle", &Symbol::CoordinateStyle, CoordinateStyles>,
    ChoiceRow<u"Precision", &Symbol::CoordinatePrecision, Precisions>,
    ChoiceRow<u"LengthUnit", &Symbol::CoordinateUnit, LengthUnits>,
};
constexpr ObjectCell Snappers[] = {Row<u"Match", &Snapper::Match>};
constexpr ObjectCell ReportItems[] = {
    Row<u"Category", &ReportItem::Category, 2>,
    Row<u"FirstText", &ReportItem::FirstText>,
    Row<u"SecondText", &ReportItem::SecondText>,
    Row<u"FirstNumber", &ReportItem::FirstNumber, MaximumChannel>,
    Row<u"SecondNumber", &ReportItem::SecondNumber, MaximumChannel>,
    Row<u"ThirdNumber", &ReportItem::ThirdNumber, MaximumChannel>,
};

/// Narrower or wider ones show nothing.
constexpr ObjectCell FieldOfView{[](Object& object) -> Cell {
    // Made by hand for the sake of its limits, like DrawingUnit; the other angles of a camera use
    // plain rows.
    return std::make_unique<ExpressionUIProperty>(GetPhrase(u"VerticalFieldOfView"_s),
                                                  static_cast<Camera&>(object).VerticalFieldOfView, Expression::Angle,
                                                  0.1f, 120.0f);
}};
constexpr NamedValue Ratios[] = {{0, u"ViewControlled"}, {1, u"4:3"}, {2, u"16:9"}};
// The entries run 4, 5, 0, 1, 2, 3, so position and number differ here. Moving a line changes just
// the order of the list, but changing its number would give stored modes another meaning.
constexpr NamedValue CameraModes[] = {{4, u"CameraStandard"},     {5, u"CameraExtended"}, {0, u"Camera8Bit"},
                                      {1, u"Camera8BitExtended"}, {2, u"Camera16Bit"},    {3, u"Camera16BitExtended"}};
/// Placed cameras make no picture.
bool IsOfView(Object& object) {
    // Rows about the picture, from AmbientLighting to LaserFlickerEffect, stand behind this
    // condition.
    return static_cast<Camera&>(object).IsViewCamera();
}
// The field of view, the aspect ratio and everything below the Dmx heading have no condition, so
// placed cameras get these rows as well.
constexpr ObjectCell Cameras[] = {
    FieldOfView,
    ChoiceRow<u"AspectRatio", &Camera::AspectRatio, Ratios>,
    When<IsOfView, Row<u"AmbientLighting", &Camera::AmbientLighting, Expression::Percentage>>,
    When<IsOfView, Row<u"AmbientLightingColor", &Camera::AmbientLightingColor>>,
    When<IsOfView, Row<u"AutomaticExposure", &Camera::AutomaticExposure>>,
    When<IsOfView, Row<u"ExposureAdjustment", &Camera::ExposureAdjustment, Expression::ExposureValue>>,
    When<IsOfView, Row<u"WhiteBalance", &Camera::WhiteBalance, Expression::ColourTemperature>>,
    When<IsOfView, Row<u"HueClamp", &Camera::HueClamp, Expression::Percentage>>,
    When<IsOfView, Row<u"BloomAmount", &Camera::BloomAmount, Expression::Percentage>>,
    When<IsOfView, Row<u"FillLighting", &Camera::FillLighting>>,
    When<IsOfView, Row<u"FillLightingAdjustment", &Camera::FillLightingAdjustment>>,
    When<IsOfView, Row<u"LaserFlickerEffect", &Camera::LaserFlickerEffect>>,
    Heading<u"Dmx">,
    ChoiceRow<u"Mode", &Camera::PatchMode, CameraModes>,
    Row<u"PatchPositionRange", &Camera::PatchPositionRange, Expression::Length>,
    Row<u"PatchAngleRange", &Camera::PatchAngleRange, Expression::Angle>,
    Row<u"PatchMinVerticalFoV", &Camera::PatchMinVerticalFoV, Expression::Angle>,
    Row<u"PatchMaxVerticalFoV", &Camera::PatchMaxVerticalFoV, Expression::Angle>,
};

// Ties each table to the class whose members its rows use. The pairing is what makes the
// static_casts above valid: HasArm, for instance, reads Truss::Type from whatever object it is
// given, so Trusses must stand beside Truss::ClassCode. The spans refer to constant arrays of
// static storage and stay valid after GetCells returns them.
constexpr struct {
    uint32_t classCode;
    std::span<const ObjectCell> cells;
} Kinds[] = {
    {Truss::ClassCode, Trusses},
    {Smoke::ClassCode, Hazes},
    {Measure::ClassCode, Measures},
    {FocusPlane::ClassCode, FocusPlanes},
    {ReflectionPlane::ClassCode, Reflections},
    {Camera::ClassCode, Cameras},
    {Static::ClassCode, Statics},
    {Symbol::ClassCode, Symbols},
    {Snapper::ClassCode, Snappers},
    {ReportItem::ClassCode, ReportItems},
};

} // namespace

// The rows for all objects come only with null and aren't part of the other results, so the full
// set for an object takes two calls, one with null and one with the object.
std::span<const ObjectCell> GetCells(const Object* object) {
    if (!object) return AnyObject;
    for (const auto& [classCode, cells] : Kinds) {
        // Only an equal class code matches; being derived from a listed class isn't enough.
        if (classCode == object->GetClassCode()) return cells;
    }
    // Whatever has no entry in Kinds ends up here, fixtures among them, and is looked up by its
    // class code once more.
    return GetFixtureCells(object->GetClassCode());
}

// --- modes and layers ---

namespace {

// Changes the mode of one controller together with those of the cells that follow it. The cell the
// user acts on becomes the leader: it notes its own change, lets each follower add one to the same
// list through ApplyFrom, and then runs a single operation for the whole list. Followers therefore
// never set a mode themselves.
class ModeCell final : public AlternativesUIProperty<int32_t> {
  public:
    // Binds the base class to ActiveMode, while the controller itself is kept because a Change
    // names the controller and not the property.
    ModeCell(const String& name, FixtureController& controller)
        : AlternativesUIProperty(name, controller.ActiveMode)
        , controller_(controller) {}

    // The number chosen is at once the index of the mode and the position in GetChoices, because
    // MakeModeCell adds the alternatives in order from 0.
    void Choose(int32_t value) override {
        if (!IsBound()) return;
        // Held to the end of the method, so gathering the changes and running them happen under
        // one lock.
        const Document::WriteTransactionLock lock(GetDocument());
        // Followers look for this label, so it has to be set before ApplyToFollowers.
        chosen_ = GetChoices()[size_t(value)].label;
        // Assigning starts the list afresh with the leader's own change; followers append theirs
        // behind it.
        together_ = {{&controller_, value}};
        ApplyToFollowers();
        // The exchange hands the list to the operation and leaves an empty one, so no controller
        // pointers linger in the cell afterwards.
        Model::Operations::ChangeModeOperation::Run(std::exchange(together_, {}));
    }
    /// Those that share an address have to change at once. Other types may have a mode of the same name.
    void ApplyFrom(const UIProperty& other, bool) override {
        // Matches by label and not by number, since the same mode can stand elsewhere in another
        // controller's list. If the leader chose number 2 and its label is number 0 here, the
        // change added is 0. Without an equal label nothing is added and this controller keeps its
        // mode.
        auto* leader = dynamic_cast<const ModeCell*>(&other);
        if (!leader || !IsBound()) return;
        for (const Choice& choice : GetChoices()) {
            // Returns at the first match, so a controller enters the list once even if two of its
            // modes share a label.
            if (choice.label == leader->chosen_) return leader->together_.push_back({&controller_, choice.value});
        }
    }

  private:
    // Its address goes into the list of changes, so the controller must outlive the cell.
    FixtureController& controller_;
    // While the user chooses.
    String chosen_;
    // Mutable because a follower receives its leader as a const reference and still has to add to
    // this list.
    mutable std::vector<Model::Operations::ChangeModeOperation::Change> together_;
};

} // namespace

/// With the controller's name where the fixture has several.
static String GetCaption(const FixtureController& controller, const String& phrase) {
    // With two controllers, one of them named "Wash", the phrase "Mode" becomes the translation of
    // "ControllerMode" with "Wash" filled in. A single controller, or one without a name, gets the
    // plain phrase.
    if (controller.GetFixture().Controllers.GetCount() < 2 || controller.name.IsEmpty()) return GetPhrase(phrase);
    return GetPhrase(u"Controller"_s + phrase).Arg(controller.name);
}

Cell MakeAddressCell(FixtureController& controller) {
    return std::make_unique<UniversePatchUIProperty>(GetCaption(controller, u"Address"_s), controller.Patch);
}

// The index is unsigned, so this one comparison covers every value that has no controller.
Cell MakeModeCell(Fixture& fixture, uint32_t index) {
    if (index >= fixture.Controllers.GetCount()) return nullptr;
    FixtureController& controller = *fixture.Controllers[index];
    auto cell = std::make_unique<ModeCell>(GetCaption(controller, u"Mode"_s), controller);
    // Counts along with controller.modes, so each alternative's number is the index of its mode.
    // ModeCell::Choose depends on this when it looks up the label.
    int32_t number = 0;
    for (const FixtureControllerMode& mode : controller.modes) {
        cell->AddAlternative(mode.displayNameWithChannels, number++);
    }
    return cell;
}

// The project is dereferenced for its layers, so the object has to belong to one already.
Cell MakeLayerCell(Object& object) {
    return std::make_unique<ReferenceUIProperty<Layer>>(GetPhrase(u"Layer"_s), object.Layer,
                                                        object.GetProject()->Layers, GetPhrase(u"None"_s));
}

// --- materials ---

std::vector<Surface> GetSurfaces(Object& object) {
    // The entries point at material properties inside the object or its parts, so the list must
    // not be kept longer than these live. Objects that are neither drawings, trusses nor wizards
    // give an empty list.
    std::vector<Surface> surfaces;
    auto add = [&](MaterialProperty& material, uint32_t role, const char16_t* name) {
        surfaces.push_back({&material, role, GetPhrase(String::FromLiteral(name))});
    };
    if (auto* drawing = As<Static>(&object)) add(drawing->Material, Static::ClassCode, u"Surface");
    if (auto* truss = As<Truss>(&object)) add(truss->Material, Truss::ClassCode, u"Surface");
    // A wizard gives one entry for each part that takes a material, with the part's role to tell
    // it from the others, so the list may also be empty.
    if (object.GetObjectType() == ObjectType::Wizard) {
        for (Model::Wizards::WizardPart* part : static_cast<Wizard&>(object).GetParts()) {
            if (part->TakesMaterial()) add(part->Material, part->GetRole(), part->GetName());
        }
    }
    return surfaces;
}

// Materials are numbered by their position in the project's list, which is how Choose reads the
// number back.
std::vector<UIProperty::Choice> MaterialCell::GetChoices() const {
    return GetItemChoices(project_.Materials, GetPhrase(u"None"_s));
}

// Gives -1 both when unbound and when there is no material; Choose in turn takes any negative
// number as none. Materials are compared by identifier, so the bound one need not be the same
// instance as that in the project's list.
int32_t MaterialCell::GetChoice() const {
    if (!IsBound() || !material_.Material) return -1;
    return FindItemChoice(project_.Materials, [this](const Material& material) {
        return material.GetIdentifier() == material_.Material->GetIdentifier();
    });
}

// The number is used as an index, so it has to come from GetChoices while the project's list is
// still the same. The cell's own material_ isn't written here: the operation gets the selection
// filter and role_ and finds the properties itself.
void MaterialCell::Choose(int32_t value) {
    const Material* material = value < 0 ? nullptr : project_.Materials[uint32_t(value)];
    Model::Operations::SetMaterialOperation::Run(project_, StateFilter::Selected, material, role_);
}

String MaterialCell::GetBoundText() const {
    return material_.Material ? material_.Material->Name.Get() : GetPhrase(u"None"_s);
}

// Without a material the surface gets the body model's default colour, so callers always have one
// to draw.
Core::Types::Color GetColor(const MaterialProperty& material) {
    return material.Material ? material.Material->BaseColor.Get().ToRgba() : BodyModel::DefaultColor;
}

} // namespace UI::Support
