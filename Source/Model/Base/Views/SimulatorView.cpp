/*
 * Answers what kind of view a simulator view is, converts between its pixels and the world, and
 * stores it. Type decides projection, faces and model space, and the Custom properties count only
 * when it is Custom; the other methods build on these answers instead of reading the properties.
 * Picking and GetPixel share one pixel scale, so they must change together. There are two
 * encodings: the stream keeps all view types, the tree only an axis and a model space, from which
 * reading works out the type.
 */
#include "Model/Base/Views/SimulatorView.h"

#include "Core/Translation.h"
#include "Core/Types/Expression.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using namespace Core;
using Types::Degree;

namespace {

// In metres: a foot or a metre.
float GetDefaultCellSize() {
    return Core::Types::Expression::UseImperialUnits ? 0.3048f : 1.0f;
}

} // namespace

SimulatorView::SimulatorView(Project* project)
    : Stored(project, ClassCode)
    , GridWidth(this, 0x70010, GetDefaultCellSize())
    , GridHeight(this, 0x70011, GetDefaultCellSize()) {}

std::unique_ptr<SimulatorView> SimulatorView::Create(Project* project, uint32_t nameIndex, const Vector3f& eye,
                                                     const Vector3f& target) {
    auto view = std::make_unique<SimulatorView>(project);
    view->nameIndex = nameIndex;
    auto camera = std::make_unique<Base::Camera>(project);
    ViewPlacement placement = camera->GetViewPlacement();
    placement.LookAt(eye, target);
    camera->SetViewPlacement(placement);
    view->Camera.Set(std::move(camera), false);
    return view;
}

Core::Types::String SimulatorView::GetName() const {
    constexpr const char16_t* Phrases[] = {u"DefaultName", u"AlphaName", u"BetaName", u"GammaName"};
    // An index beyond the list gets the default name.
    return Translate(u"SimulatorView"_s, String::FromLiteral(Phrases[nameIndex < std::size(Phrases) ? nameIndex : 0]));
}

// --- what kind of view it is ---

bool SimulatorView::IsPerspective() const {
    if (Type != Types::Custom) return Type == Types::Live;
    // A custom view with solid faces in live space is in perspective even if Orthographic is
    // chosen.
    return CustomProjection == Projections::Perspective || (HasSolidFaces() && GetModelSpace() == ModelSpace::Live);
}

bool SimulatorView::HasSolidFaces() const {
    return Type == Types::Custom ? CustomFaceStyle == FaceStyles::Solid : Type == Types::Live;
}

ModelSpace SimulatorView::GetModelSpace() const {
    switch (Type) {
    case Types::Wireframe:
        return ModelSpace::Screen;
    case Types::Plot:
        return ModelSpace::Plot;
    case Types::Live:
        return ModelSpace::Live;
    default:
        return CustomModelSpace;
    }
}

// The camera's direction matters only to an orthographic view; one in perspective has no axis even
// when it looks straight down.
PlotView SimulatorView::GetAlignedViewAxis() const {
    return IsPerspective() ? PlotView::Perspective : Camera->GetAlignment();
}

ExtentView SimulatorView::GetExtentView(const TextMetrics& textMetrics) const {
    return {.view = GetAlignedViewAxis(),
            .space = GetModelSpace(),
            .plotAdjustments = true,
            .style = PlotStyle.Get(),
            .textMetrics = &textMetrics};
}

Placement SimulatorView::GetAlignedPlacement() const {
    // The check also keeps the index within the table, as Perspective and Free lie beyond the
    // axes.
    return IsAxisAligned() ? PlotPlacements[int(GetAlignedViewAxis())] : Placement::Scene;
}

Placement SimulatorView::GetEditedPlacement(bool plotAdjustments) const {
    return plotAdjustments && GetModelSpace() == ModelSpace::Plot ? GetAlignedPlacement() : Placement::Scene;
}

// The pointers stay owned by the project and its view, so the settings are of use only as long as
// those objects live.
ViewSettings SimulatorView::FillViewSettings() const {
    return {.projection = GetAlignedViewAxis(),
            .modelSpace = GetModelSpace(),
            .solidFaces = HasSolidFaces(),
            .grid = Grid,
            .gridWidth = GridWidth,
            .gridHeight = GridHeight,
            .fixtureInformation = FixtureInformation && GetModelSpace() != ModelSpace::Plot,
            .widgets = Widgets,
            .hiddenObjects = HiddenObjects,
            .projectInformation = ProjectInformation,
            .laserFlicker = Camera->LaserFlickerEffect,
            .camera = Camera.Get(),
            .layerSet = LayerSet.Get(),
            .plotStyle = PlotStyle.Get()};
}

// --- picking ---

/// How far away a pixel is as wide as it is in the world.
static float GetPixelDepth(const Camera& camera, uint32_t height) {
    // Counted in pixels: a height of 1080 at 45 degrees gives 540 / tan(22.5°), about 1304.
    return 0.5f * float(height) / std::tan(camera.VerticalFieldOfView * Degree * 0.5f);
}

Ray SimulatorView::GetPickRay(Vector2i pixel, uint32_t width, uint32_t height) const {
    const Core::Types::Composite::Matrix4f& camera = Camera->Transformation;
    // Measured from the middle of the picture to the middle of the pixel: in a width of 4, pixels
    // 0 and 3 lie at -1.5 and 1.5. Below, y is turned round, since pixels count downwards.
    float x = float(pixel.x) + 0.5f - 0.5f * float(width);
    float y = 0.5f * float(height) - float(pixel.y) - 0.5f;
    Vector3f offset = camera.GetAxis(0) * x + camera.GetAxis(1) * y;
    float depth = GetPixelDepth(*Camera.Get(), height);
    // In perspective all rays leave the eye and differ in direction.
    if (IsPerspective()) return {camera.GetTranslation(), offset - camera.GetAxis(2) * depth};
    // Orthographic rays are parallel and differ in origin. The scale makes the picture as large as
    // perspective would show it at the focal distance, so zooming works by changing that distance.
    return {camera.GetTranslation() + offset * (Camera->focalDistance / depth), -camera.GetAxis(2)};
}

std::optional<Core::Types::Composite::Vector2f> SimulatorView::GetPixel(const Vector3f& point, uint32_t width,
                                                                        uint32_t height) const {
    Vector3f seen = Vector3f::TransformBy(point, Camera->GetViewMatrix());
    // The camera looks along -Z, so what lies in front has a negative z. An orthographic view has
    // the same scale at any depth and also gives pixels for points behind the camera.
    float distance = IsPerspective() ? -seen.z : Camera->focalDistance;
    if (distance <= 0) return std::nullopt;
    float scale = GetPixelDepth(*Camera.Get(), height) / distance;
    // The reverse of GetPickRay, but in continuous coordinates: the centre of pixel 0 comes out as
    // 0.5.
    return Core::Types::Composite::Vector2f{0.5f * float(width) + seen.x * scale,
                                            0.5f * float(height) - seen.y * scale};
}

std::optional<SimulatorView::Vector3f> SimulatorView::IntersectViewPlane(Vector2i pixel, uint32_t width,
                                                                         uint32_t height, const Vector3f& point) const {
    Vector3f normal = Camera->Transformation.Get().GetAxis(2).Normalized();
    Ray ray = GetPickRay(pixel, width, height);
    float slope = Dot(ray.direction, normal);
    // A ray almost parallel to the plane has no usable meeting point. Written with a negation so
    // that NaN ends here too.
    if (!(std::abs(slope) >= 1e-6f)) return std::nullopt;
    // Dividing by the slope allows for a direction of any length. The factor may be negative,
    // which puts the point behind the ray's origin.
    return ray.origin + ray.direction * (Dot(point - ray.origin, normal) / slope);
}

// --- storage ---

void SimulatorView::StreamFields(StreamArchive& archive) {
    archive(nameIndex);
    // Older records have one 64-bit zero in place of the four kinds, which then keep their
    // defaults.
    if (!archive.Since(220000004)) {
        archive.Constant(uint64_t(0));
    } else {
        archive.Enum(Type, Types::Custom, Types::Wireframe);
        archive.Enum(CustomProjection, Projections::Perspective, Projections::Perspective);
        archive.Enum(CustomFaceStyle, FaceStyles::Solid, FaceStyles::Solid);
        archive.Enum(CustomModelSpace, ModelSpace::Live, ModelSpace::Screen);
    }
    archive.Reference(LayerSet, GetProject()->FilterSets);
    archive.Reference(PlotStyle, GetProject()->PlotStyles);
    archive(Widgets);
    archive(HiddenObjects);
    archive(ProjectInformation);
    archive(FixtureInformation);
    if (archive.Since(2020000008)) {
        archive(SelectionNavigator);
    } else {
        archive.Constant(false);
    }
    archive.Since(2021000021, ViewNavigator);
    archive(Grid);
    archive(GridWidth);
    archive(GridHeight);
    Base::Camera::OwnedField(archive, Camera);
}

void SimulatorView::TreeFields(TreeArchive& archive) {
    // This encoding knows the axis and the model space; what is custom about a view has no place.
    PlotView axis = PlotView::Top;
    ModelSpace space = ModelSpace::Screen;
    // Writing fills the two from the view; reading fills them from the archive and turns them into
    // a type at the end.
    if (!archive.IsReading()) {
        axis = GetAlignedViewAxis();
        space = GetModelSpace();
    }
    archive(u"Name"_s, nameIndex);
    archive(u"Type"_s, axis);
    archive(u"Mode"_s, space);
    archive.Reference(u"LayerSet"_s, LayerSet, GetProject()->FilterSets);
    archive.Reference(u"PlotStyle"_s, PlotStyle, GetProject()->PlotStyles);
    archive.Bool32(u"Cameras"_s, Widgets);
    archive.Bool32(u"HiddenObjects"_s, HiddenObjects);
    archive.Bool32(u"ProjectInformation"_s, ProjectInformation);
    archive.Bool32(u"FixtureInformation"_s, FixtureInformation);
    archive.Bool32(u"Grid"_s, Grid);
    archive(u"GridWidth"_s, GridWidth);
    archive(u"GridHeight"_s, GridHeight);
    // Writing ends with the camera's own record; everything below is for reading.
    if (!archive.IsReading()) {
        if (!Camera->WriteRecordTree(archive.GetWritingContext(), archive.GetWritableNode())) archive.SetFailed();
        return;
    }
    for (const IO::BlockTree* node : archive.GetNode().GetChildren()) {
        std::unique_ptr<Base::Camera> camera = Base::Camera::ReadTree(archive.GetReadingContext(), *node, GetProject());
        if (!camera) continue;
        // A second camera marks the reading as failed, though it still replaces the first.
        if (Camera) archive.SetFailed();
        Camera.Set(std::move(camera), false);
    }
    if (!Camera) {
        archive.SetFailed();
        return;
    }
    // Screen space along an axis needs no case, as a new view is already a Wireframe. In
    // perspective or with a free direction it becomes Custom, whose default projection is
    // Perspective.
    if (space == ModelSpace::Plot) {
        Type.Load(Types::Plot);
    } else if (space == ModelSpace::Live) {
        Type.Load(Types::Live);
    } else if (axis == PlotView::Perspective || axis == PlotView::Free) {
        Type.Load(Types::Custom);
    }
    // The axis isn't stored in the view but derived from its camera, so the camera has to be
    // turned to match.
    if (axis >= PlotView::Top && axis <= PlotView::Section) Camera->SwingTo(axis);
}

void SimulatorView::FinishReading() {
    for (DocumentProperty<float>* size : {&GridWidth, &GridHeight}) {
        // Zero, negative and NaN sizes all fail this test and give way to the default.
        if (!(size->Get() > 0)) size->Load(GetDefaultCellSize());
    }
}

void Project::AddDefaultSimulatorViews() {
    // From above, along -Z and along X, each 20 m from the origin, which is also the default focal
    // distance. The names start at 1, as 0 is the default name.
    constexpr Vector3f Eyes[] = {{0, 20, 0}, {0, 0, 20}, {-20, 0, 0}};
    for (uint32_t i = 0; i < std::size(Eyes); ++i) SimulatorViews.Add(SimulatorView::Create(this, i + 1, Eyes[i], {}));
}

} // namespace Model::Base
