#pragma once

#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Scene/CameraViewParameters.h"
#include "UI/Gx/Scene/LayerFilter.h"
#include "UI/Gx/Scene/ViewportOptions.h"

namespace UI::Gx {

struct ObjectPicks;

/// What a pass draws of the scene.
enum class PassType : uint8_t {
    GBuffer,
    Selection,          ///< the number of the object in each pixel
    RectangleSelection, ///< which objects lie within a rectangle
    Depth,              ///< for finding the point under a pixel
    PlotOrigins,        ///< where selected objects would stand in a plot that nobody had adjusted
    Design,
    DesignTransparent,
    SelectionOutline,
    Forward,
    Transparent,
    TransparentDepth,
    Billboards,
    Heatmap
};

/// What everything that draws into a view has to know. Lives for one frame or one picking request, which changes the
/// pass, and in mirrors the camera, as it goes along.
struct RenderingContext : ViewportOptions {
    using Vector3f = Core::Types::Composite::Vector3f;
    using Frustum = Core::Types::Composite::Frustum;
    using Object = Model::Base::Object;

    /// For a picture of this size. The document is locked for reading, or its own thread calls.
    static RenderingContext Create(const Model::Base::SimulatorView& view, const ViewportOptions& options,
                                   uint32_t width, uint32_t height);

    Model::Base::ViewSettings view;
    CameraViewParameters camera;
    uint32_t width = 0, height = 0;  ///< of the picture
    float pixelsPerPoint = 4.0f / 3; ///< of line widths
    PassType pass = PassType::Design;
    float hazeTime = 0; ///< seconds that the haze has drifted; its structure comes back after 100
    float timeStep = 0; ///< seconds since the view's last picture, or a usual step after a pause

    Matrix4f viewMatrix, projectionMatrix;
    Frustum frustum; ///< of both matrices
    Vector3f cameraPosition, cameraDirection, cameraUp;
    /// While the picture in a mirror is drawn: which one by the marks in the stencil, and what lies before it. The view
    /// then turns all around.
    struct Mirror {
        uint8_t mark = 0; ///< 0 for none
        Core::Types::Composite::Plane plane;
        Region region = {0, 0, 1, 1}; ///< of the picture, around the mirror
    } mirror;
    float depthRange = 0;                  ///< metres that the projection reaches
    float orthoWidth = 0, orthoHeight = 0; ///< metres that an orthographic view shows

    LayerFilter layers;
    bool picksUnselectable = false;
    ObjectPicks* picks = nullptr; ///< of the picking passes
    Frustum pickFrustum;          ///< of the rectangle

    /// Where a live view draws light instead of lines.
    bool IsLit() const { return view.modelSpace == Model::Base::ModelSpace::Live && view.solidFaces; }
    bool IsAlignedPlot() const;
    /// Whether layers are drawn in the order of these: each a third of the depth before the next, see GetShift.
    bool HasPaperPriorities() const;
    bool IsFocusPlaneShown(const Object& plane) const {
        return showsAllFocusPlanes || (showsSelection && plane.Selected);
    }
    /// The object passes the view's filters and has a part in the pass. Labels are selected with what they belong to.
    bool IsObjectVisible(const Object& object, bool isSelected) const;

    /// From where a plot has the object to where the picture shows it, moved by the user's preview and by its layer.
    Matrix4f GetShift(const Object& object) const;

    /// Metres before the camera.
    float GetDistance(const Vector3f& point) const { return -Vector3f::TransformBy(point, viewMatrix).z; }
    /// Pixels from the top left, and the depth. None for what lies behind the camera.
    std::optional<Vector3f> ProjectToScreen(const Vector3f& point) const;
    /// How large things appear at the point: ten times the pixels that the diagonal of a cube of 7 cm covers.
    std::optional<float> GetScreenScale(const Vector3f& point) const;

  private:
    void SetPerspective();
    void SetOrthographic();
};

} // namespace UI::Gx
