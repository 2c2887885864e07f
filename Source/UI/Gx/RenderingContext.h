#pragma once

#include "Model/Base/SimulatorView.h"

namespace UI::Gx {

/// What a pass draws of the scene.
enum class PassType : uint8_t {
    GBuffer,
    ShadowCasters,
    Selection,          ///< the number of the object in each pixel
    RectangleSelection, ///< which objects lie within a rectangle
    Depth,              ///< for finding the point under a pixel
    PlotOrigins,        ///< where selected objects would stand in a plot that nobody had adjusted
    Design,
    DesignTransparent,
    SelectionOutline,
    Forward,
    TransparentDepth,
    Billboards,
    Heatmap
};

/// What everything that draws into a view has to know. Lives for one frame or one picking request, which changes the
/// pass, and in mirrors the camera, as it goes along.
struct RenderingContext {
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Object = Model::Base::Object;

    Model::Base::ViewSettings view;
    PassType pass = PassType::Design;

    Matrix4f viewMatrix, projectionMatrix;
    Core::Types::Composite::Frustum frustum; ///< of both matrices
    Vector3f cameraPosition, cameraDirection, cameraUp;
    float depthRange = 0;                  ///< metres that the projection reaches
    float orthoWidth = 0, orthoHeight = 0; ///< metres that an orthographic view shows
    float pixelsPerPoint = 4.0f / 3;       ///< of line widths, in pixels of the picture

    /// What the view lets through, by place in the project's lists; empty lets all through.
    std::vector<bool> layers, universes;
    bool showsSelection = true; ///< selected, highlighted and marked objects look different
    bool hidesMarked = false;
    bool picksUnselectable = false;
    const Object* excludedObject = nullptr; ///< a lamp throws no shadow of itself

    /// Where selected or marked objects would go, while the user moves them.
    struct Preview {
        bool movesSelected = false, movesMarked = false, movesPlotOrigins = false;
        Matrix4f transformation;
    } preview;

    enum class FocusPlanes : uint8_t { Off, Grid, Solid, Heatmap };
    FocusPlanes focusPlanes = FocusPlanes::Off;
    bool showsAllFocusPlanes = false; ///< otherwise only selected ones

    bool IsAlignedPlot() const;
    /// The object passes the view's filters and has a part in the pass. Labels are selected with what they belong to.
    bool IsObjectVisible(const Object& object, bool isSelected) const;
};

} // namespace UI::Gx
