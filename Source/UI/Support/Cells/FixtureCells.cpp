/*
 * Lays out the property rows for lamps, shapes, motion fixtures and effects as constant tables.
 * GetFixtureCells picks a table by class code; the functions in it run later, once an object is at
 * hand, and a null from one of them means that this object has no such cell. Conditions and makers
 * cast the object without a check, so a table may only be applied to objects of the class it was
 * picked for.
 */
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "UI/Support/Cells/CellRows.h"
#include "UI/Support/Cells/StreamCell.h"

namespace UI::Support::CellRows {

using namespace Model::Base;

namespace {

// Relies on the order of Kinds: a source counts if its kind is VideoProjector or has a higher
// value, so reordering that enumeration changes which lamps get the stream and test card rows. One
// such source is enough.
bool ShowsPictures(Object& object) {
    return static_cast<LightingFixture&>(object).LightSources.AnyOf([](const LightingFixtureLightSource* source) {
        return source->Kind >= LightingFixtureLightSource::Kinds::VideoProjector;
    });
}
bool IsConventional(Object& object) {
    return static_cast<LightingFixture&>(object).Type == LightingFixture::Types::Conventional;
}
// Decides on the choice of an internal accessory, while HasIris decides on the InvertIris row. The
// two are asked separately, so either row can appear without the other.
bool TakesIris(Object& object) {
    return static_cast<LightingFixture&>(object).TakesIris();
}
bool HasIris(Object& object) {
    return static_cast<LightingFixture&>(object).HasIris();
}
bool MixesColors(Object& object) {
    return static_cast<LightingFixture&>(object).MixesColors();
}
/// Scrollers and yokes have no light of their own.
bool Shines(Object& object) {
    return !static_cast<LightingFixture&>(object).IsAccessory();
}
// Holds if the lamp's own range is not zero or one of its parts turns on the axis. A lamp with a
// PanRange of 0 thus still gets its pan rows when a part has Pan as its HostAxis.
template<LightingFixturePart::Axes Axis, float LightingFixture::*Range>
bool Moves(Object& object) {
    const auto& lamp = static_cast<LightingFixture&>(object);
    return lamp.*Range != 0 || lamp.Parts.AnyOf([](const auto* part) { return part->HostAxis == Axis; });
}
// When takes its condition as a template argument, so these have to be constants. Axis and range
// must match in each, since nothing else ties them together.
constexpr auto Pans = Moves<LightingFixturePart::Axes::Pan, &LightingFixture::PanRange>,
               Tilts = Moves<LightingFixturePart::Axes::Tilt, &LightingFixture::TiltRange>,
               Pitches = Moves<LightingFixturePart::Axes::Pitch, &LightingFixture::PitchRange>;
// Row hands a cell only its name and property, but a stream cell also needs the project, so this
// one is made by hand. The object must belong to a project.
constexpr ObjectCell LampStream{[](Object& object) -> Cell {
    return std::make_unique<StreamCell>(GetPhrase(u"VideoSource"_s), *object.GetProject(),
                                        static_cast<LightingFixture&>(object).VideoStream);
}};

// Offers the optics of the first light source that has at least two, and ignores the sources after
// it. With sources of 1, 3 and 2 optics, the cell is bound to the second one's ActiveOptics and
// offers the values 0, 1 and 2. Without such a source there is no cell.
constexpr ObjectCell Lens{[](Object& object) -> Cell {
    for (LightingFixtureLightSource* source : static_cast<LightingFixture&>(object).LightSources) {
        if (source->Optics.GetCount() < 2) continue;
        auto cell = std::make_unique<AlternativesUIProperty<int32_t>>(GetPhrase(u"Lens"_s), source->ActiveOptics);
        const bool isProjector = source->Kind == LightingFixtureLightSource::Kinds::VideoProjector;
        // Each choice's value is its position in Optics, so the numbers must run from 0 in the
        // order of that list, without gaps.
        int32_t number = 0;
        for (const LightingFixtureOptics* optics : source->Optics) {
            cell->AddAlternative(optics->GetDisplayText({.asThrowRatio = isProjector}), number++);
        }
        return cell;
    }
    return nullptr;
}};

// In these tables the number is the property's value and the phrase is a key for translation.
// Changing a number gives another meaning to values already set.
constexpr NamedValue InternalAccessories[] = {{0, u"None"}, {LightingFixture::IrisAccessory, u"Iris"}};
constexpr NamedValue ExternalAccessories[] = {{0, u"None"},          {LightingFixture::BarnDoors, u"BarnDoors"},
                                              {200, u"TopHat"},      {201, u"HalfTopHat"},
                                              {202, u"ShortTopHat"}, {205, u"Hood"}};
// Choices are added in the order of the table, not of their numbers, so this one starts with 2.
constexpr NamedValue SymbolUses[] = {{2, u"Always"}, {1, u"TopViewsOnly"}, {0, u"Never"}};
constexpr NamedValue SymbolSteps[] = {{0, u"AnyAngle"},    {1, u"Steps30"},  {2, u"Steps45"},     {3, u"Steps90"},
                                      {4, u"Steps90By45"}, {5, u"Steps180"}, {6, u"Steps180By90"}};

// Rows below the heading belong to it, so a new row for lamps in general goes above it. The unit
// also sets the bounds: as a percentage, IntensityScale stays within 0 to 1, while an angle gets 0
// for both bounds and so has none.
constexpr ObjectCell Lamps[] = {
    When<ShowsPictures, LampStream>,
    When<ShowsPictures, Row<u"DisplayTestCard", &LightingFixture::DisplayTestCard>>,
    Row<u"Channel", &Fixture::Channel, MaximumChannel>,
    Row<u"Circuit", &Fixture::Circuit>,
    Row<u"Purpose", &Fixture::Purpose>,
    Row<u"Location", &Object::Location>,
    When<Shines, Row<u"ThrowsLight", &LightingFixture::ThrowsLightOverride>>,
    When<Shines, Row<u"IntensityScale", &LightingFixture::IntensityScale, Expression::Percentage>>,
    When<Shines, Row<u"UsePhotometry", &LightingFixture::UsePhotometry>>,
    When<Shines, Row<u"SimulateFocus", &LightingFixture::SimulateFocus>>,
    Lens,
    When<TakesIris, ChoiceRow<u"InternalAccessory", &LightingFixture::InternalAccessory, InternalAccessories>>,
    When<IsConventional, ChoiceRow<u"ExternalAccessory", &LightingFixture::ExternalAccessory, ExternalAccessories>>,
    When<Pans, Row<u"InvertPan", &LightingFixture::InvertPan>>,
    When<Pans, Row<u"LimitPanStart", &LightingFixture::LimitPanStart, Expression::Angle>>,
    When<Pans, Row<u"LimitPanEnd", &LightingFixture::LimitPanEnd, Expression::Angle>>,
    When<Tilts, Row<u"InvertTilt", &LightingFixture::InvertTilt>>,
    When<Tilts, Row<u"LimitTiltStart", &LightingFixture::LimitTiltStart, Expression::Angle>>,
    When<Tilts, Row<u"LimitTiltEnd", &LightingFixture::LimitTiltEnd, Expression::Angle>>,
    When<Pitches, Row<u"InvertPitch", &LightingFixture::InvertPitch>>,
    When<Shines, Row<u"InvertZoom", &LightingFixture::InvertZoom>>,
    When<HasIris, Row<u"InvertIris", &LightingFixture::InvertIris>>,
    When<MixesColors, Row<u"InvertColorMix", &LightingFixture::InvertColorMix>>,
    Heading<u"OnPlots">,
    Row<u"SymbolScale", &Fixture::PlotSymbolScale, Expression::Number>,
    ChoiceRow<u"PlotSymbolUse", &LightingFixture::PlotSymbolUse, SymbolUses>,
    ChoiceRow<u"PlotSymbolSnap", &LightingFixture::PlotSymbolSnap, SymbolSteps>,
    Row<u"PlotSymbolColorByFilter", &LightingFixture::PlotSymbolColorByFilter>,
    Row<u"PlotSymbolShowOptics", &LightingFixture::PlotSymbolShowOptics>,
    Row<u"PlotSymbolShowWattage", &LightingFixture::PlotSymbolShowWattage>,
    Row<u"PlotSymbolFocus", &LightingFixture::PlotSymbolFocus>,
};

// Guards the diameter and the weight only; the other rows of a shape are there either way.
bool IsEditable(Object& object) {
    return static_cast<LightingShape&>(object).UserEditable;
}
/// At 0 it could not be found again.
constexpr ObjectCell ShapeDiameter{[](Object& object) -> Cell {
    // Row would allow a length from 0 to 1000, so the cell is made by hand to get its own bounds.
    return std::make_unique<ExpressionUIProperty>(GetPhrase(u"ShapeDiameter"_s),
                                                  static_cast<LightingShape&>(object).Diameter, Expression::Length,
                                                  0.001f, 100.0f);
}};
constexpr ObjectCell Shapes[] = {
    Row<u"Channel", &Fixture::Channel, MaximumChannel>,
    Row<u"Circuit", &Fixture::Circuit>,
    Row<u"Purpose", &Fixture::Purpose>,
    Row<u"Location", &Object::Location>,
    When<IsEditable, ShapeDiameter>,
    When<IsEditable, Row<u"Weight", &Fixture::Weight, Expression::Weight>>,
    Row<u"ThrowsLight", &LightingShape::ThrowsLight>,
    Row<u"Lumen", &LightingShape::Lumen, Expression::LuminousFlux>,
    Row<u"ColorTemperature", &LightingShape::ColorTemperature, Expression::ColourTemperature>,
};

// A fixture has one type, so at most one group of the rows below appears: a rotary one gets
// Channel, AlphaRange and AlphaOrigin.
template<MotionFixture::Types Kind>
bool IsMotion(Object& object) {
    return static_cast<MotionFixture&>(object).Type == Kind;
}
constexpr auto IsLinear = IsMotion<MotionFixture::Types::Linear>, IsRotary = IsMotion<MotionFixture::Types::Rotary>,
               IsTracked = IsMotion<MotionFixture::Types::Tracked>;
// SignedLength rather than Length, because MakeCell would keep a Length between 0 and 1000, and
// these may be negative.
constexpr ObjectCell Motions[] = {
    Row<u"Channel", &Fixture::Channel, MaximumChannel>,
    When<IsLinear, Row<u"XRange", &MotionFixture::XRange, Expression::SignedLength>>,
    When<IsLinear, Row<u"YRange", &MotionFixture::YRange, Expression::SignedLength>>,
    When<IsLinear, Row<u"ZRange", &MotionFixture::ZRange, Expression::SignedLength>>,
    When<IsRotary, Row<u"AlphaRange", &MotionFixture::AlphaRange, Expression::Angle>>,
    When<IsRotary, Row<u"AlphaOrigin", &MotionFixture::AlphaOrigin, Expression::Angle>>,
    When<IsTracked, Row<u"XOrigin", &MotionFixture::XOrigin, Expression::SignedLength>>,
    When<IsTracked, Row<u"YOrigin", &MotionFixture::YOrigin, Expression::SignedLength>>,
    When<IsTracked, Row<u"ZOrigin", &MotionFixture::ZOrigin, Expression::SignedLength>>,
};
// Effects have no conditions. Being plain lengths, all three measures, FloorOffset too, stay
// between 0 and 1000.
constexpr ObjectCell Effects[] = {
    Row<u"Channel", &Fixture::Channel, MaximumChannel>,
    Row<u"VerticalHeight", &EffectFixture::VerticalHeight, Expression::Length>,
    Row<u"Diameter", &EffectFixture::Diameter, Expression::Length>,
    Row<u"FloorOffset", &EffectFixture::FloorOffset, Expression::Length>,
    Row<u"PanRange", &EffectFixture::PanRange, Expression::Angle>,
    Row<u"TiltRange", &EffectFixture::TiltRange, Expression::Angle>,
};

} // namespace

// The spans point into constant tables that last as long as the program, so callers may keep them.
// Codes are compared for equality, so a class with any other code gets the empty span.
std::span<const ObjectCell> GetFixtureCells(uint32_t classCode) {
    if (classCode == LightingFixture::ClassCode) return Lamps;
    if (classCode == LightingShape::ClassCode) return Shapes;
    if (classCode == MotionFixture::ClassCode) return Motions;
    if (classCode == EffectFixture::ClassCode) return Effects;
    return {};
}

} // namespace UI::Support::CellRows
