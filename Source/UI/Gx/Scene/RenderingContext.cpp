/*
 * Gathers what a frame or a pick has to know of its view, and answers which objects a pass shows,
 * how far they are shifted and where points fall in the picture. Create settles options, quality
 * and size first, since the projections read them, and takes the frustum last, from the finished
 * matrices. Points are row vectors, so in view times projection the view applies first. Visibility
 * and shift depend on the pass, which the drawing code changes as it goes along.
 */
#include "UI/Gx/Scene/RenderingContext.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Live/LiveTextures.h"

namespace UI::Gx {

using Core::Types::Degree;
using Model::Base::Layer;
using Model::Base::ModelSpace;
using Model::Base::PlotView;

RenderingContext RenderingContext::Create(const Model::Base::SimulatorView& view, const ViewportOptions& options,
                                          uint32_t width, uint32_t height) {
    const Model::Base::Project& project = *view.GetProject();
    RenderingContext context;
    static_cast<ViewportOptions&>(context) = options;
    context.view = view.FillViewSettings();
    if (context.isStill) {
        if (context.view.modelSpace != ModelSpace::Plot) context.view.modelSpace = ModelSpace::Live;
        context.view.widgets = false;
    }
    context.camera = GetCameraViewParameters(*view.Camera.Get());
    if (context.isStill) {
        // A wider view keeps its sides.
        const float slope = std::tan(context.camera.verticalFieldOfView * Degree / 2);
        // A camera of aspect 2 in a picture of 1000 by 1000 pixels gives 2: the slope doubles, and
        // the picture reaches as far to the sides as the camera does. Pictures wider than the
        // camera would give less than 1 and keep the field of view as it is.
        const float widening = std::max(context.camera.aspectRatio * float(height) / float(width), 1.0f);
        context.camera.verticalFieldOfView = 2 * std::atan(slope * widening) / Degree;
    }
    context.width = width;
    context.height = height;
    // A point is 1/72 inch, so a scale of 1.5 pixels for each 1/96 inch gives 2 pixels.
    context.pixelsPerPoint = options.displayScale * 4 / 3;
    if (!context.quality) context.quality = project.RenderingSettings->Quality;
    context.layers = LayerFilter(project, context.view.layerSet);
    if (context.view.projection == PlotView::Perspective) {
        context.SetPerspective();
    } else {
        context.SetOrthographic();
    }
    context.frustum = Frustum::FromMatrix(context.viewMatrix * context.projectionMatrix);
    return context;
}

void RenderingContext::SetPerspective() {
    constexpr float Near = 0.1f;
    float far = camera.farDistance;
    float focalLength = 1 / std::tan(camera.verticalFieldOfView * Degree / 2);
    float aspect = quality == FullHd ? 16 / 9.0f : height ? float(width) / float(height) : 1;
    // Brings the near distance to depth 0 and the far one to 1, once divided by w, which is -z.
    float depthScale = far / (Near - far);
    depthRange = far - Near;
    projectionMatrix = {
        {focalLength / aspect, 0, 0, 0, 0, focalLength, 0, 0, 0, 0, depthScale, -1, 0, 0, Near * depthScale, 0}};
    cameraPosition = camera.position;
    cameraDirection = -camera.transformation.GetAxis(2).Normalized();
    cameraUp = camera.up;
    viewMatrix = Matrix4f::LookAt(cameraPosition, cameraPosition + cameraDirection, cameraUp);
}

void RenderingContext::SetOrthographic() {
    // By PlotView. The camera may look past the axis by half a degree, which the picture doesn't show.
    constexpr struct {
        Vector3f direction, up;
    } Axes[] = {{{0, -1, 0}, {0, 0, -1}}, {{0, 0, -1}, {0, 1, 0}}, {{1, 0, 0}, {0, 1, 0}}};
    // The table has three entries, so PlotView has to keep the aligned projections first, with
    // Section as the last of them.
    bool isAligned = view.projection <= PlotView::Section;
    cameraDirection =
        isAligned ? Axes[size_t(view.projection)].direction : -camera.transformation.GetAxis(2).Normalized();
    cameraUp = isAligned ? Axes[size_t(view.projection)].up : camera.up;

    // As high as the perspective is at the target: 20 m for a target 10 m away and an angle of 90
    // degrees.
    orthoHeight = 2 * (camera.target - camera.position).GetLength() * std::tan(camera.verticalFieldOfView * Degree / 2);
    orthoWidth = height ? orthoHeight * float(width) / float(height) : 1;
    // Leaves one third for each layer priority; GetShift and ViewportRenderer::PickPoint count on
    // that.
    depthRange = 3 * camera.farDistance;
    projectionMatrix = Matrix4f::Scaling(2 / orthoWidth, 2 / orthoHeight, -1 / depthRange);

    // The eye stands so far away that the origin lies in the middle of the depth.
    Vector3f center = isAligned ? camera.target : camera.position;
    // Without its part along the view direction, center lies in the plane through the origin. For
    // a far distance of 100 m the depth is 300 m, the eye stands 150 m before that plane, and the
    // origin gets depth 0.5. cameraPosition keeps the camera's own depth and so differs from the
    // eye of viewMatrix.
    center -= cameraDirection * Dot(cameraDirection, center);
    cameraPosition = center + cameraDirection * Dot(cameraDirection, camera.position);
    viewMatrix = Matrix4f::LookAt(center - cameraDirection * (depthRange / 2), center, cameraUp);
}

std::optional<RenderingContext::Vector3f> RenderingContext::ProjectToScreen(const Vector3f& point) const {
    const Matrix4f matrix = viewMatrix * projectionMatrix;
    // The sum is w: the distance before the camera in perspective, but 1 in orthographic views,
    // where nothing counts as behind.
    if (point.x * matrix[3] + point.y * matrix[7] + point.z * matrix[11] + matrix[15] < 0) return std::nullopt;
    Vector3f place = matrix.TransformProjective(point);
    return Vector3f{(place.x * 0.5f + 0.5f) * float(width), (0.5f - place.y * 0.5f) * float(height), place.z};
}

std::optional<float> RenderingContext::GetScreenScale(const Vector3f& point) const {
    constexpr Vector3f Half{0.035f, 0.035f, 0.035f};
    std::optional<Vector3f> a = ProjectToScreen(point - Half), b = ProjectToScreen(point + Half);
    if (!a || !b) return std::nullopt;
    return (*b - *a).GetLength() * 10;
}

bool RenderingContext::IsAlignedPlot() const {
    return view.modelSpace == ModelSpace::Plot && view.projection <= PlotView::Section;
}

bool RenderingContext::IsObjectVisible(const Object& object, bool isSelected) const {
    if (!view.hiddenObjects && object.IsHidden()) return false;
    if (hidesMarked && object.Marked) return false;
    if (hidesTrusses && object.GetObjectType() == Model::Base::ObjectType::Truss) return false;
    if (!layers.Passes(object)) return false;
    const bool isPicking = pass == PassType::Selection || pass == PassType::RectangleSelection;
    if (isPicking && !picksUnselectable && object.Layer && object.Layer->Unselectable) return false;
    if (pass == PassType::SelectionOutline) return isSelected || (showsSelection && object.Highlighted);
    if (pass != PassType::PlotOrigins) return true;
    // Where the plot has the object at its own transformation, both pictures would coincide, so it
    // is left out.
    return isSelected && IsAlignedPlot() &&
           object.GetPlotTransformation(view.projection, view.modelSpace, true) != object.Transformation.Get();
}

bool RenderingContext::HasPaperPriorities() const {
    return view.modelSpace == ModelSpace::Plot && view.projection != PlotView::Perspective;
}

RenderingContext::Matrix4f RenderingContext::GetShift(const Object& object) const {
    Matrix4f shift;
    if (showsSelection && (pass != PassType::PlotOrigins || preview.movesPlotOrigins) &&
        ((preview.movesSelected && object.Selected) || (preview.movesMarked && object.Marked))) {
        shift = preview.transformation;
    }
    // Layers of low priority lie behind everything on paper, those of high priority before it.
    const Layer* layer = object.Layer.Get();
    if (layer && HasPaperPriorities()) {
        const int32_t priority = layer->PaperPriority;
        const float back = priority == Layer::BehindPriority ? 1 : priority == Layer::InFrontPriority ? -1 : 0;
        // Multiplied last, so that a preview which turns the object doesn't turn this step too.
        // Behind means along the view direction: at a depth of 300 m the object moves 100 m away,
        // one whole third.
        if (back != 0) shift = shift * Matrix4f::Translation(cameraDirection * (back * depthRange / 3));
    }
    return shift;
}

} // namespace UI::Gx
