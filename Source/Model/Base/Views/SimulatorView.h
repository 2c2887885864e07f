#pragma once

#include "Model/Base/Views/Camera.h"

#include <optional>

namespace Model::Base {

/// How a view wants its project drawn. The renderer takes it over once a frame.
struct ViewSettings {
    PlotView projection = PlotView::Perspective;
    ModelSpace modelSpace = ModelSpace::Screen;
    bool solidFaces = false;
    bool grid = false;
    float gridWidth = 1, gridHeight = 1; ///< of a cell, in metres
    bool fixtureInformation = false;
    bool widgets = true;
    bool hiddenObjects = false;
    bool projectInformation = false;
    bool laserFlicker = true;
    const Camera* camera = nullptr;
    /// Null lets everything through.
    const FilterSet* layerSet = nullptr;
    const Plots::PlotStyle* plotStyle = nullptr;
};

struct Ray {
    Core::Types::Composite::Vector3f origin;
    Core::Types::Composite::Vector3f direction; ///< of any length
};

/// One way of looking at the project: a camera of its own, what it lets through and how it is drawn.
class SimulatorView final : public Stored<SimulatorView, ProjectItem> {
  public:
    using String = Core::Types::String;
    using Vector2i = Core::Types::Composite::Vector2i;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t ClassCode = 0x70000;
    static constexpr auto TreeName = u"SimulatorView";

    enum class Types : uint32_t { Wireframe, Plot, Live, Custom };
    enum class Projections : uint32_t { Orthographic, Perspective };
    enum class FaceStyles : uint32_t { Wireframe, Solid };

    /// Without a camera; use Create.
    explicit SimulatorView(Project* project);
    static std::unique_ptr<SimulatorView> Create(Project* project, uint32_t nameIndex, const Vector3f& eye,
                                                 const Vector3f& target);

    DocumentProperty<Types> Type{this, 0x70001, Types::Wireframe};
    // For custom views alone; ask the operations below.
    DocumentProperty<Projections> CustomProjection{this, 0x70002, Projections::Perspective};
    DocumentProperty<FaceStyles> CustomFaceStyle{this, 0x70003, FaceStyles::Solid};
    DocumentProperty<ModelSpace> CustomModelSpace{this, 0x70004, ModelSpace::Screen};
    DocumentNodeProperty<Base::Camera> Camera{this, 0x70005};
    DocumentNodeReferenceProperty<FilterSet> LayerSet{this, 0x70006};
    DocumentNodeReferenceProperty<Plots::PlotStyle> PlotStyle{this, 0x70007};
    DocumentProperty<bool> Widgets{this, 0x70008, true};
    /// Hidden objects are drawn all the same.
    DocumentProperty<bool> HiddenObjects{this, 0x70009, false};
    DocumentProperty<bool> ProjectInformation{this, 0x7000A, true};
    DocumentProperty<bool> FixtureInformation{this, 0x7000B, false};
    DocumentProperty<bool> SelectionNavigator{this, 0x7000D, true};
    DocumentProperty<bool> ViewNavigator{this, 0x7000E, true};
    DocumentProperty<bool> Grid{this, 0x7000F, true};
    DocumentProperty<float> GridWidth;
    DocumentProperty<float> GridHeight;

    /// 1 to 3 are the alpha, beta and gamma views.
    uint32_t nameIndex = 0;
    String GetName() const;

    bool IsPerspective() const;
    bool HasSolidFaces() const;
    ModelSpace GetModelSpace() const;
    /// Perspective, the axis along which an orthographic view looks, or Free.
    PlotView GetAlignedViewAxis() const;
    bool IsTopView() const { return GetAlignedViewAxis() == PlotView::Top; }
    bool IsFrontView() const { return GetAlignedViewAxis() == PlotView::Front; }
    bool IsSectionView() const { return GetAlignedViewAxis() == PlotView::Section; }
    bool IsAxisAligned() const { return GetAlignedViewAxis() < PlotView::Perspective; }
    /// How the view shows the objects, labels in the font of those metrics.
    ExtentView GetExtentView(const TextMetrics& textMetrics) const;
    /// The placement that belongs to the axis; Scene without one.
    Placement GetAlignedPlacement() const;
    /// Which placement an edit in this view changes while plots are adjusted.
    Placement GetEditedPlacement(bool plotAdjustments) const;

    ViewSettings FillViewSettings() const;

    /// Through the centre of a pixel, counted from the top left.
    Ray GetPickRay(Vector2i pixel, uint32_t width, uint32_t height) const;
    /// Where the picture shows the point, in pixels; none behind the camera.
    std::optional<Core::Types::Composite::Vector2f> GetPixel(const Vector3f& point, uint32_t width,
                                                             uint32_t height) const;
    /// Where that ray meets the plane through the point that faces the camera, or none.
    std::optional<Vector3f> IntersectViewPlane(Vector2i pixel, uint32_t width, uint32_t height,
                                               const Vector3f& point) const;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
    void FinishReading();
};

} // namespace Model::Base
