/*
 * Makes the cells with which the properties of objects are edited. For the fixed properties of a
 * class, GetCells picks a table by class code, and each entry builds its cell when it is given an
 * object. Wizards carry their own list of parameters, so those cells are made by index, with the
 * unit or the choices looked up by the parameter's key. A maker may return null, which means that
 * there is no such row for this object. Materials take another way: GetSurfaces lists what can be
 * covered, and MaterialCell assigns through an operation on the selection instead of writing to
 * the property.
 */
#include "UI/Support/ObjectCells.h"

#include "Core/Translation.h"
#include "Model/Base/Camera.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/FocusPlane.h"
#include "Model/Base/Layer.h"
#include "Model/Base/Measure.h"
#include "Model/Base/Project.h"
#include "Model/Base/ReflectionPlane.h"
#include "Model/Base/ReportItem.h"
#include "Model/Base/Smoke.h"
#include "Model/Base/Snapper.h"
#include "Model/Base/Static.h"
#include "Model/Base/Symbol.h"
#include "Model/Base/Truss.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/Polygon.h"
#include "UI/Support/ReferenceUIProperty.h"
#include "UI/Support/StreamCell.h"

namespace UI::Support {

using namespace Model::Base;
using Core::operator""_s;
using Core::Translate;
using Core::Types::Expression;
using Core::Types::String;
using Model::Wizards::Parameter;
using Model::Wizards::ParameterBase;
using Model::Wizards::Wizard;
using Cell = std::unique_ptr<UIProperty>;

// Labels and choices in this file are looked up in the same group of translations, so one key has
// one wording wherever it appears.
static String GetPhrase(const String& phrase) {
    return Translate(u"Object"_s, phrase);
}

// --- values ---

namespace {

// Also the limit for the numbers of report items, so changing it affects more than channels.
constexpr int32_t MaximumChannel = 65'535;

// The type of the property chooses the overload. Text has no use for the last argument, but takes
// it so that Row can call all overloads alike.
Cell MakeCell(const String& name, DocumentProperty<String>& property, int32_t) {
    return std::make_unique<StringUIProperty>(name, property);
}
Cell MakeCell(const String& name, DocumentProperty<bool>& property, int32_t) {
    return std::make_unique<CheckBoxUIProperty>(name, property);
}
// The last argument is the upper bound and 0 the lower one: the category of a report item, with 2,
// takes 0 to 2.
Cell MakeCell(const String& name, DocumentProperty<int32_t>& property, int32_t maximum) {
    return std::make_unique<Int32UIProperty>(name, property, 0, maximum, nullptr, true);
}
// Percentages are kept as fractions, so 50% is 0.5 and the bounds are 0 and 1. Other units pass 0
// twice and stay unbounded, also below zero.
Cell MakeCell(const String& name, DocumentProperty<float>& property, int32_t unit) {
    const float maximum = unit == Expression::Percentage ? 1 : 0; // equal bounds are none
    return std::make_unique<ExpressionUIProperty>(name, property, unit, 0.0f, maximum);
}

// Needs no body, since it is used only within decltype. It tells which class declares a member:
// &Fixture::Channel gives Fixture, even in a table for lamps.
template<class Owner, class T>
std::type_identity<Owner> GetOwner(DocumentProperty<T> Owner::*);

// Lets a literal be a template argument, which a plain pointer to one can't be. The text holds 23
// letters and the closing zero; a longer name doesn't compile, because the copy would run past the
// array.
struct Phrase {
    char16_t text[24] = {};
    template<size_t Size>
    constexpr Phrase(const char16_t (&literal)[Size]) {
        std::copy_n(literal, Size, text);
    }
};

/// For a number, the last argument is its maximum, for physical values their unit.
template<Phrase Name, auto Member, int32_t Kind = 0>
constexpr ObjectCell Row{[](Object& object) {
    using Owner = typename decltype(GetOwner(Member))::type;
    // The cast isn't checked at run time, so a row may only be used on objects of the owner's
    // class. GetCells sees to that by class code. The label is translated each time a cell is
    // made.
    return MakeCell(GetPhrase(String::FromLiteral(Name.text)), static_cast<Owner&>(object).*Member, Kind);
}};

// These are reached through Object itself, so they fit whatever class the object has.
constexpr ObjectCell AnyObject[] = {
    Row<u"Unit", &Object::Unit>,
    Row<u"Note", &Object::Note>,
    Row<u"Hidden", &Object::Hidden>,
    Row<u"AffectsLight", &Object::AffectsLight>,
    Row<u"IncludeInScenes", &Object::IncludeInScenes>,
};
/// Only of those that project pictures.
constexpr ObjectCell LampStream{[](Object& object) -> Cell {
    auto& lamp = static_cast<LightingFixture&>(object);
    // Relies on the order of the enumeration: VideoProjector and all kinds after it count as
    // projecting pictures. One such source in the lamp is enough.
    const bool showsPictures = lamp.LightSources.AnyOf([](const LightingFixtureLightSource* source) {
        return source->Kind >= LightingFixtureLightSource::Kinds::VideoProjector;
    });
    if (!showsPictures) return nullptr;
    return std::make_unique<StreamCell>(GetPhrase(u"VideoSource"_s), *object.GetProject(), lamp.VideoStream);
}};

// Of the physical values here only the intensity has bounds, 0 to 1. The limits of pan and tilt
// are angles and so take negative values too.
constexpr ObjectCell Lamps[] = {
    LampStream,
    Row<u"Channel", &Fixture::Channel, MaximumChannel>,
    Row<u"Circuit", &Fixture::Circuit>,
    Row<u"Purpose", &Fixture::Purpose>,
    Row<u"Location", &Object::Location>,
    Row<u"IntensityScale", &LightingFixture::IntensityScale, Expression::Percentage>,
    Row<u"InvertPan", &LightingFixture::InvertPan>,
    Row<u"LimitPanStart", &LightingFixture::LimitPanStart, Expression::Angle>,
    Row<u"LimitPanEnd", &LightingFixture::LimitPanEnd, Expression::Angle>,
    Row<u"InvertTilt", &LightingFixture::InvertTilt>,
    Row<u"LimitTiltStart", &LightingFixture::LimitTiltStart, Expression::Angle>,
    Row<u"LimitTiltEnd", &LightingFixture::LimitTiltEnd, Expression::Angle>,
};
// The first four rows repeat those of Lamps. A row meant for several kinds of fixture has to be
// added to each of their tables.
constexpr ObjectCell Shapes[] = {
    Row<u"Channel", &Fixture::Channel, MaximumChannel>,
    Row<u"Circuit", &Fixture::Circuit>,
    Row<u"Purpose", &Fixture::Purpose>,
    Row<u"Location", &Object::Location>,
    Row<u"ThrowsLight", &LightingShape::ThrowsLight>,
    Row<u"Lumen", &LightingShape::Lumen, Expression::LuminousFlux>,
    Row<u"ColorTemperature", &LightingShape::ColorTemperature, Expression::ColourTemperature>,
};
constexpr ObjectCell Motions[] = {
    Row<u"Channel", &Fixture::Channel, MaximumChannel>,
    Row<u"XRange", &MotionFixture::XRange, Expression::SignedLength>,
    Row<u"YRange", &MotionFixture::YRange, Expression::SignedLength>,
    Row<u"ZRange", &MotionFixture::ZRange, Expression::SignedLength>,
    Row<u"AlphaRange", &MotionFixture::AlphaRange, Expression::Angle>,
    Row<u"AlphaOrigin", &MotionFixture::AlphaOrigin, Expression::Angle>,
};
constexpr ObjectCell Effects[] = {
    Row<u"Channel", &Fixture::Channel, MaximumChannel>,
    Row<u"VerticalHeight", &EffectFixture::VerticalHeight, Expression::Length>,
    Row<u"Diameter", &EffectFixture::Diameter, Expression::Length>,
    Row<u"FloorOffset", &EffectFixture::FloorOffset, Expression::Length>,
};
// Length, Width and Height are labels for the members of the section, so the names to search for
// differ from what the user reads.
constexpr ObjectCell Trusses[] = {
    Row<u"Length", &Truss::SectionLength, Expression::Length>,
    Row<u"Width", &Truss::SectionWidth, Expression::Length>,
    Row<u"Height", &Truss::SectionHeight, Expression::Length>,
    Row<u"TubeDiameter", &Truss::TubeDiameter, Expression::Length>,
    Row<u"BraceDiameter", &Truss::BraceDiameter, Expression::Length>,
    Row<u"CircleAngle", &Truss::CircleAngle, Expression::Angle>,
    Row<u"CircleDiameter", &Truss::CircleDiameter, Expression::Length>,
    Row<u"Weight", &Truss::Weight, Expression::Weight>,
};
// The last three are fractions from 0 to 1, while the lengths have no bounds.
constexpr ObjectCell Hazes[] = {
    Row<u"AutoSize", &Smoke::AutoSize>,
    Row<u"Width", &Smoke::Width, Expression::Length>,
    Row<u"Height", &Smoke::Height, Expression::Length>,
    Row<u"Depth", &Smoke::Depth, Expression::Length>,
    Row<u"Density", &Smoke::Density, Expression::Percentage>,
    Row<u"Variation", &Smoke::Variation, Expression::Percentage>,
    Row<u"EdgeSoftness", &Smoke::EdgeSoftness, Expression::Percentage>,
};
constexpr ObjectCell Measures[] = {
    Row<u"SegmentLength", &Measure::SegmentLength, Expression::Length>,
    Row<u"CableType", &Measure::CableType>,
    Row<u"CableExtra", &Measure::CableExtra, Expression::Length>,
};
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
    // Row would leave a length without bounds, so this cell is made by hand with its own.
    return std::make_unique<ExpressionUIProperty>(GetPhrase(u"DrawingUnit"_s), static_cast<Static&>(object).DrawingUnit,
                                                  Expression::Length, 0.0001f, 1000.0f);
}};
constexpr ObjectCell Statics[] = {DrawingUnit};

// Row has no overload for enumerations, so the choices are listed here. A style that is added to
// the enumeration can't be chosen until it has a line below.
constexpr ObjectCell CoordinateStyle{[](Object& object) -> Cell {
    using Styles = Symbol::CoordinateStyles;
    auto cell = std::make_unique<AlternativesUIProperty<Styles>>(GetPhrase(u"CoordinateStyle"_s),
                                                                 static_cast<Symbol&>(object).CoordinateStyle);
    cell->AddAlternative(GetPhrase(u"CoordinateXYZ"_s), Styles::XYZ);
    cell->AddAlternative(GetPhrase(u"CoordinateXZ"_s), Styles::XZ);
    cell->AddAlternative(GetPhrase(u"CoordinateStage"_s), Styles::Stage);
    cell->AddAlternative(GetPhrase(u"CoordinateHouse"_s), Styles::House);
    return cell;
}};
// The labels SymbolScale and SymbolText stand for PlotSymbolScale and Annotation. The scale is a
// plain number without bounds.
constexpr ObjectCell Symbols[] = {
    Row<u"SymbolScale", &Symbol::PlotSymbolScale, Expression::Number>,
    Row<u"SymbolText", &Symbol::Annotation>,
    Row<u"ShowCoordinate", &Symbol::ShowCoordinate>,
    CoordinateStyle,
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
    return std::make_unique<ExpressionUIProperty>(GetPhrase(u"VerticalFieldOfView"_s),
                                                  static_cast<Camera&>(object).VerticalFieldOfView, Expression::Angle,
                                                  0.1f, 120.0f);
}};
// Made by hand like CoordinateStyle, for the same reason. The ratios go through the translation
// too, so 4:3 and 16:9 are keys as well as labels.
constexpr ObjectCell AspectRatio{[](Object& object) -> Cell {
    using Ratios = Camera::AspectRatios;
    auto cell = std::make_unique<AlternativesUIProperty<Ratios>>(GetPhrase(u"AspectRatio"_s),
                                                                 static_cast<Camera&>(object).AspectRatio);
    cell->AddAlternative(GetPhrase(u"ViewControlled"_s), Ratios::ViewControlled);
    cell->AddAlternative(GetPhrase(u"4:3"_s), Ratios::Aspect4x3);
    cell->AddAlternative(GetPhrase(u"16:9"_s), Ratios::Aspect16x9);
    return cell;
}};
constexpr ObjectCell Cameras[] = {
    FieldOfView,
    AspectRatio,
    Row<u"AmbientLighting", &Camera::AmbientLighting, Expression::Percentage>,
    Row<u"AutomaticExposure", &Camera::AutomaticExposure>,
    Row<u"ExposureAdjustment", &Camera::ExposureAdjustment, Expression::ExposureValue>,
    Row<u"WhiteBalance", &Camera::WhiteBalance, Expression::ColourTemperature>,
    Row<u"BloomAmount", &Camera::BloomAmount, Expression::Percentage>,
    Row<u"FillLighting", &Camera::FillLighting>,
    Row<u"FillLightingAdjustment", &Camera::FillLightingAdjustment>,
    Row<u"LaserFlickerEffect", &Camera::LaserFlickerEffect>,
};

// Ties each class to its table. The spans point to the constant arrays above, which last as long
// as the program, so callers may keep them. A new table has no effect until it is entered here.
constexpr struct {
    uint32_t classCode;
    std::span<const ObjectCell> cells;
} Kinds[] = {
    {LightingFixture::ClassCode, Lamps},
    {LightingShape::ClassCode, Shapes},
    {MotionFixture::ClassCode, Motions},
    {EffectFixture::ClassCode, Effects},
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

// Null asks for the rows that all objects share. For an object the result holds only the rows of
// its class, so a caller who wants both has to ask twice.
std::span<const ObjectCell> GetCells(const Object* object) {
    if (!object) return AnyObject;
    for (const auto& [classCode, cells] : Kinds) {
        // Codes have to be equal. A derived class with a code of its own doesn't inherit the rows
        // of its base.
        if (classCode == object->GetClassCode()) return cells;
    }
    // A class without a table has no rows of its own, which is no error.
    return {};
}

// --- parameters ---

namespace {

/// Those that are no lengths.
constexpr struct {
    // Compared with the key of the parameter before it is translated. A new parameter that is no
    // length needs an entry here, or it would be edited as one.
    const char16_t* key;
    Expression::UnitKind unit;
} Units[] = {
    {u"Rotation", Expression::Angle},
    {u"HeightRotation", Expression::Angle},
    {u"HeightRotationOffset", Expression::Angle},
    {u"ArchAngle", Expression::Angle},
    {u"Ovality", Expression::Percentage},
    {u"CutAway", Expression::Percentage},
    {u"Intensity", Expression::Percentage},
    {u"Weight", Expression::Weight},
    {u"Rating", Expression::Power},
    {u"Luminance", Expression::Luminance},
};

/// Numbers that stand for something. The choices are phrases, or as many poses.
constexpr struct {
    const char16_t* key;
    // The position is the value: for HairStyle, 0 is NoHair and 2 is LongHair. Reordering the
    // phrases would change what stored numbers mean.
    std::initializer_list<const char16_t*> phrases;
    // For poses without names, which are shown by number. It stays 0 where there are phrases.
    int32_t count = 0;
} Choices[] = {
    {u"HairStyle", {u"NoHair", u"ShortHair", u"LongHair"}},  {u"ShoeType", {u"PlainShoes", u"HighHeels"}},
    {u"AspectRatio", {u"4:3", u"16:10", u"16:9"}},           {u"ArmsPose", {}, Model::Wizards::Actor::ArmsPoseCount},
    {u"LegsPose", {}, Model::Wizards::Actor::LegsPoseCount},
};

/// Typed as "x; z | x; z | ..".
class CornersCell final : public ValueUIProperty<Model::Wizards::Polygon::Points> {
  public:
    using Points = Model::Wizards::Polygon::Points;

    CornersCell(const String& name, DocumentProperty& bound)
        : ValueUIProperty(name, bound, nullptr) {}

  private:
    Editors GetBoundEditor() const override { return Editors::Text; }
    // Writes the form that TakeText reads, with a bar between corners and a semicolon within each.
    // An empty list gives an empty text.
    String GetBoundText() const override {
        String text = String::Empty();
        for (Core::Types::Composite::Vector2f point : bound_.Get()) {
            if (!text.IsEmpty()) text.Append(u" | ");
            text.Append(Expression::FormatValue(point.x, Expression::SignedLength)).Append(u"; ");
            // The second coordinate of the point holds what is typed as z.
            text.Append(Expression::FormatValue(point.y, Expression::SignedLength));
        }
        return text;
    }
    // Takes all or nothing: the corners gather in a list of their own, and the property is touched
    // only by Enter at the end. Each false before that leaves the old polygon as it was.
    bool TakeText(const String& text) override {
        constexpr uint32_t Fewest = 3, Most = 1000;
        Points points;
        int32_t status = Expression::Valid;
        auto corners = text.Split(u'|');
        for (const String* corner : *corners) {
            const size_t middle = corner->View().find(u';');
            // A piece without a semicolon, an empty one included, rejects the whole text.
            if (middle == std::u16string_view::npos) return false;
            auto evaluate = [&](std::u16string_view part) {
                return Expression::Evaluate(String::FromView(part), Expression::SignedLength, status);
            };
            const float x = evaluate(corner->View().substr(0, middle)), z = evaluate(corner->View().substr(middle + 1));
            // One test for both numbers: if either is infinite or not a number, the sum isn't
            // finite.
            if (status != Expression::Valid || !std::isfinite(x + z)) return false;
            points.Append({x, z});
        }
        // Fewer than three corners enclose no area, so "0; 0 | 2; 0" is refused.
        if (points.GetCount() < Fewest || points.GetCount() > Most) return false;
        Enter(points);
        return true;
    }
};

// The key finds the choices, while the name is only the translated label. Numbers without an entry
// in Choices become plain integer cells.
Cell MakeNumberCell(const String& name, const String& key, DocumentProperty<int32_t>& property) {
    for (const auto& [choiceKey, phrases, count] : Choices) {
        if (key != choiceKey) continue;
        auto cell = std::make_unique<AlternativesUIProperty<int32_t>>(name, property);
        int32_t value = 0;
        for (const char16_t* phrase : phrases) cell->AddAlternative(GetPhrase(String::FromLiteral(phrase)), value++);
        // Goes on where the phrases ended. Without phrases, a count of 3 offers 1, 2 and 3 for the
        // values 0, 1 and 2.
        for (; value < count; ++value) cell->AddAlternative(String::FromInteger(value + 1), value);
        return cell;
    }
    // Treated as a number of sections, so it starts at 1, unlike the numbers in the tables above.
    return std::make_unique<Int32UIProperty>(name, property, 1, int32_t(BodyModelBuilder::MaximumSections));
}

} // namespace

// Other objects report 0, so a loop up to this count doesn't reach MakeParameterCell, which casts
// to Wizard without a check.
size_t CountParameters(const Object& object) {
    if (object.GetObjectType() != ObjectType::Wizard) return 0;
    return static_cast<const Wizard&>(object).GetParameters().size();
}

// The object has to be a wizard and the index below CountParameters. The result can be null, so
// callers have to test it before they add a row.
Cell MakeParameterCell(Object& object, size_t index) {
    ParameterBase* parameter = static_cast<Wizard&>(object).GetParameters()[index];
    // Trees don't know the weight of all kinds.
    const String key = parameter->GetKey().IsEmpty() ? u"Weight"_s : parameter->GetKey();
    if (key == u"DeckShape") return nullptr; // there is but one
    const String name = GetPhrase(key);
    // The type of the value is known only at run time, so the casts try one after the other. The
    // cell is then bound to the parameter itself and edits it directly.
    if (auto* value = dynamic_cast<Parameter<float>*>(parameter)) {
        auto unit = std::ranges::find_if(Units, [&](const auto& each) { return key == each.key; });
        // Ovality, for example, is found as a percentage and gets bounds from 0 to 1, while a key
        // that isn't listed becomes an unbounded length.
        return MakeCell(name, *value, unit == std::end(Units) ? Expression::Length : unit->unit);
    }
    if (auto* number = dynamic_cast<Parameter<int32_t>*>(parameter)) return MakeNumberCell(name, key, *number);
    if (auto* flag = dynamic_cast<Parameter<bool>*>(parameter)) return MakeCell(name, *flag, 0);
    if (auto* text = dynamic_cast<Parameter<String>*>(parameter)) return MakeCell(name, *text, 0);
    if (auto* corners = dynamic_cast<Parameter<CornersCell::Points>*>(parameter)) {
        return std::make_unique<CornersCell>(name, *corners);
    }
    // A parameter of another type gets no row until a branch for it is added above.
    return nullptr;
}

// Fixtures can have several controllers, each with a mode of its own. An index past the last one
// gives null, so callers may count up until then.
Cell MakeModeCell(Fixture& fixture, uint32_t index) {
    if (index >= fixture.Controllers.GetCount()) return nullptr;
    FixtureController& controller = *fixture.Controllers[index];
    auto cell = std::make_unique<AlternativesUIProperty<int32_t>>(GetPhrase(u"Mode"_s), controller.ActiveMode);
    int32_t number = 0;
    for (const FixtureControllerMode& mode : controller.modes) {
        // The value is the position within the modes, which is what ActiveMode holds, so no mode
        // may be left out of this loop.
        cell->AddAlternative(mode.displayNameWithChannels, number++);
    }
    return cell;
}

Cell MakeLayerCell(Object& object) {
    // The choices come from the project of the object, which therefore has to belong to one. The
    // last argument names the choice of no layer.
    return std::make_unique<ReferenceUIProperty<Layer>>(GetPhrase(u"Layer"_s), object.Layer,
                                                        object.GetProject()->Layers, GetPhrase(u"None"_s));
}

// --- materials ---

std::vector<Surface> GetSurfaces(Object& object) {
    // The entries point into the object and its parts, so the list mustn't outlive them.
    std::vector<Surface> surfaces;
    // With a single surface there is nothing to tell apart, so the role is 0.
    if (object.GetObjectType() == ObjectType::Static) surfaces.push_back({&static_cast<Static&>(object).Material, 0});
    if (object.GetObjectType() == ObjectType::Truss) surfaces.push_back({&static_cast<Truss&>(object).Material, 0});
    if (object.GetObjectType() == ObjectType::Wizard) {
        for (Model::Wizards::WizardPart* part : static_cast<Wizard&>(object).GetParts()) {
            // Parts that take no material are left out. Parts with the same role aren't merged, so
            // a role can appear more than once.
            if (part->TakesMaterial()) surfaces.push_back({&part->Material, part->GetRole()});
        }
    }
    return surfaces;
}

// Several roles can share a name: 0x210001 and 0x280001 are both the floor. Names are therefore
// only for display and don't identify a part.
String GetPartName(uint32_t role) {
    static constexpr struct {
        uint32_t role;
        const char16_t* phrase;
    } Names[] = {
        {0x1F0001, u"Hair"},    {0x1F0002, u"Skin"},    {0x1F0005, u"Shirt"},  {0x1F0006, u"Pants"},
        {0x1F0007, u"Shoes"},   {0x210001, u"Floor"},   {0x280001, u"Floor"},  {0x210002, u"Walls"},
        {0x280002, u"Walls"},   {0x290001, u"Cabinet"}, {0x290002, u"Front"},  {0x2B0001, u"Deck"},
        {0x2B0002, u"Support"}, {0x510001, u"Top"},     {0x510002, u"Bottom"}, {0x510003, u"Side"},
    };
    for (const auto& name : Names) {
        if (name.role == role) return GetPhrase(String::FromLiteral(name.phrase));
    }
    // Also reached by role 0, which GetSurfaces gives to statics and trusses.
    return GetPhrase(u"Surface"_s);
}

std::vector<UIProperty::Choice> MaterialCell::GetChoices() const {
    return GetItemChoices(project_.Materials, GetPhrase(u"None"_s));
}

// -1 stands for no material, as in Choose, and is also the answer when nothing is bound.
int32_t MaterialCell::GetChoice() const {
    if (!IsBound() || !material_.Material) return -1;
    return FindItemChoice(project_.Materials, [this](const Material& material) {
        // Compared by identifier rather than by address, so a different instance of the same
        // material is found as well.
        return material.GetIdentifier() == material_.Material->GetIdentifier();
    });
}

// Takes the position in the project's materials, or a negative value for none. It doesn't write to
// material_: the operation is run for the selected objects with the role of this cell, so the
// change can reach more than the object shown.
void MaterialCell::Choose(int32_t value) {
    const Material* material = value < 0 ? nullptr : project_.Materials[uint32_t(value)];
    Model::Operations::SetMaterialOperation::Run(project_, StateFilter::Selected, material, role_);
}

String MaterialCell::GetBoundText() const {
    return material_.Material ? material_.Material->Name.Get() : GetPhrase(u"None"_s);
}

// Without a material the colour is the default of body models, so there is always something to
// paint.
Core::Types::Color GetColor(const MaterialProperty& material) {
    return material.Material ? material.Material->BaseColor.Get().ToRgba() : BodyModel::DefaultColor;
}

} // namespace UI::Support
