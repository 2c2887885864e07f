#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite.h"
#include "Model/Base/Views/RenderingSettings.h"

#include <optional>

namespace UI::Gx {

struct GridColors {
    Core::Types::Color lines, axes;
};

/// The colours of what has none in the project.
struct ViewPalette {
    Core::Types::Color selection{255, 128, 0};
    Core::Types::Color highlight{0, 160, 255};
    Core::Types::Color statusText{255, 0, 0};
    /// Of what fixtures tell, and of frames around selected objects.
    Core::Types::Color label{155, 255, 0};
    GridColors screenGrid{{40, 40, 40}, {96, 96, 96}};
    GridColors paperGrid{{232, 232, 232}, {176, 176, 176}};
    /// How much of its colour an object keeps where a plot shows its unadjusted place.
    float plotOriginStrength = 0.3f;
};

/// What a window asks of its pictures besides what its view says.
struct ViewportOptions {
    using Matrix4f = Core::Types::Composite::Matrix4f;

    /// In place of the project's.
    std::optional<Model::Base::RenderingSettings::Qualities> quality;
    /// How many times longer pictures of the automatic qualities may take where the processor draws them.
    float softwarePatience = 2;
    bool hasInput = false;  ///< the user is doing something here, so that quick pictures matter more than sharp ones
    float displayScale = 1; ///< pixels for each 1/96 inch
    uint32_t time = 0;      ///< of the simulation, in milliseconds
    /// A picture to keep: of the plot, or else of the live scene, and without icons.
    bool isStill = false;
    bool showsSelection = true; ///< selected, highlighted and marked objects look different
    bool hidesMarked = false;
    bool hidesTrusses = false;
    bool hidesTitle = false; ///< of the project, where something else stands in its place
    /// Live views tell what they had to leave out, and how fast they are if the project asks for it.
    bool showsStatus = false;
    bool showsStatistics = false; ///< in place of that how fast they are, whatever the project asks for

    /// What shows the pictures.
    struct Output {
        enum class Colors : int32_t { Display, WideDisplay, HighRangeDisplay, HighRangeVideo };

        Colors colors = Colors::Display;
        float middleLuminance = 7.5f, peakLuminance = 100; ///< cd/m2
        float brightness = 1;                              ///< of white in the target

        /// These want a target of format Rgba16Float, whose values are linear.
        bool HasHighRange() const { return colors >= Colors::HighRangeDisplay; }

        /// So many times brighter than an ordinary one.
        static Output MakeHighRangeDisplay(float brightness) {
            return {Colors::HighRangeDisplay, 7.5f * ((brightness - 1) * 0.1111f + 1), 100 * brightness, brightness};
        }
    } output;

    /// Where selected or marked objects would go, while the user moves them.
    struct Preview {
        bool movesSelected = false, movesMarked = false, movesPlotOrigins = false;
        Matrix4f transformation;
    } preview;

    enum class FocusPlanes : uint8_t { Off, Grid, Solid, Heatmap };
    FocusPlanes focusPlanes = FocusPlanes::Off;
    bool showsAllFocusPlanes = false; ///< otherwise only selected ones

    /// Which of their pictures fixtures show, by bits.
    uint8_t fixtureOverlays = 0;

    /// Selected objects show where their material's picture lies.
    bool showsMaterialMapping = false;
    /// A part of the picture, from its upper left at 0 to its lower right at 1.
    struct Region {
        float left, top, right, bottom;
    };
    std::optional<Region> mappingRegion;

    ViewPalette palette;
};

} // namespace UI::Gx
