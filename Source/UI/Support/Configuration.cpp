/*
 * Gives each setting its name, default and limits, loads what was stored for it, and writes it
 * back when it changes. The constructor loads the properties from settings_ and then registers
 * itself as their handler, so that from there on OnPropertyChanged saves the one that changed.
 */
#include "UI/Support/Configuration.h"

#include "Core/Constants.h"

namespace UI::Support {

using namespace Core;
using Types::Color;
using Types::Property;
using Types::String;

// The numbers are the default, then the lowest and the highest value: the anchor angle starts at
// 15 and goes from 2 to 30.
Configuration::Configuration()
    : Measurements(u"Measurements"_s, OfTheLocale, OfTheLocale, Imperial)
    , SelectionColor(u"SelectionColor"_s, Color::FromRgb(0xFF0000))
    , HighlightColor(u"HighlightColor"_s, Color::FromRgb(0x8C54FF))
    , LabelColor(u"LabelColor"_s, Color::FromRgb(0x9BFF00))
    , NavigatorColor(u"NavigatorColor"_s, Color::FromRgb(0xFF0000))
    , DrawingInformationColor(u"DrawingInformationColor"_s, Color::FromRgb(0x9BFF00))
    , InvertZoom(u"InvertZoom"_s, 0, 0, 1)
    , ZoomToCursor(u"ZoomToCursor"_s, 1, 0, 1)
    , FreeFlightNavigation(u"FreeFlightNavigation"_s, 0, 0, 1)
    , SlidingEdges(u"SlidingEdges"_s, 1, 0, 1)
    , RotationAnchorAngle(u"RotationAnchorAngle"_s, Types::Expression::Angle, 15, 2, 30)
    , RotationAnchorLength(u"RotationAnchorLength"_s, Types::Expression::Number, 100, 5, 300)
    , RotationSnapAngle(u"RotationSnapAngle"_s, Types::Expression::Angle, 5, 0.1f, 45)
    , SoftwareRenderingPatience(u"SoftwareRenderingPatience"_s, 2, 1, 100)
    , MostRecentProject(u"MostRecentProject"_s, String::Empty())
    , settings_(String::FromLiteral(Constants::MakerName), u"Lumivex"_s, true, u"Configuration"_s) {
    // A property missing from this list is neither loaded nor saved.
    for (Property* property : std::initializer_list<Property*>{
             &Measurements, &SelectionColor, &HighlightColor, &LabelColor, &NavigatorColor, &DrawingInformationColor,
             &InvertZoom, &ZoomToCursor, &FreeFlightNavigation, &SlidingEdges, &RotationAnchorAngle,
             &RotationAnchorLength, &RotationSnapAngle, &SoftwareRenderingPatience, &MostRecentProject}) {
        // Loading comes before the handler is added, so that it can't lead to saving the same
        // value again.
        property->Load(settings_, property->GetName());
        property->AddHandler(this);
    }
}

void Configuration::OnPropertyChanged(Property* property) {
    property->Save(settings_, property->GetName());
}

} // namespace UI::Support
