#pragma once

#include "Core/Registry/Settings.h"
#include "Core/Types/Property.h"

namespace UI::Support {

/// The user's settings of the whole program. Every change is stored at once.
class Configuration final : public Core::Types::PropertyHandler {
  public:
    /// With what was stored before.
    Configuration();

    enum MeasurementSystems : int32_t { OfTheLocale, Metric, Imperial };
    Core::Types::IntProperty Measurements;
    Core::Types::ColorProperty SelectionColor, HighlightColor;
    Core::Types::ColorProperty LabelColor;
    /// Of what the mouse draws into views.
    Core::Types::ColorProperty NavigatorColor;
    /// Of the view's own controls.
    Core::Types::ColorProperty DrawingInformationColor;
    // Switches: 0 or 1.
    Core::Types::IntProperty InvertZoom;
    Core::Types::IntProperty ZoomToCursor;
    /// Dragging moves the camera; otherwise it orbits.
    Core::Types::IntProperty FreeFlightNavigation;
    /// Flat views go along when the selection is dragged to their edge.
    Core::Types::IntProperty SlidingEdges;
    // The slice by which the selection is turned, in degrees and pixels, and the steps that Shift keeps to, in degrees.
    Core::Types::ExpressionProperty RotationAnchorAngle, RotationAnchorLength, RotationSnapAngle;
    /// Without a graphics card, live views of automatic quality may take this many times longer for a picture, rather
    /// than become coarser.
    Core::Types::IntProperty SoftwareRenderingPatience;
    Core::Types::StringProperty MostRecentProject;

    void OnPropertyChanged(Core::Types::Property* property) override;

  private:
    Core::Registry::Settings settings_;
};

} // namespace UI::Support
