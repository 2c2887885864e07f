#pragma once

#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Scene/RenderingContext.h"

namespace UI::Gx {

/// Draws the bodies of a project as the context's pass wants them. The encoder has the view's transforms.
class BodyPass final {
  public:
    BodyPass(RenderCommandEncoder& encoder, const RenderingContext& context, ProjectRenderer& scene)
        : encoder_(encoder)
        , context_(context)
        , scene_(scene)
        , resources_(scene.GetResources()) {
        ResetState();
    }

    /// Depth bias: they often lie right on the floor, and must be seen there.
    static constexpr float FocusPlaneBias = -2;

    void Draw();

    /// Prepares the encoder for a body's surfaces: its place, and which sides are drawn. False when the view doesn't
    /// show it.
    bool Place(const BodyRenderInstance& instance);
    /// The light of a surface that has pixels.
    void DrawPixels(const BodyRenderInstance& instance);

  private:
    using Color = Core::Types::Color;

    void ResetState();
    void DrawInstance(const BodyRenderInstance& instance);
    void DrawToGBuffer(const BodyRenderInstance& instance);
    void DrawLuminous(const BodyRenderInstance& instance);
    void DrawFocusPlanes();

    void DrawForSelection(const BodyRenderInstance& instance);
    void DrawForRectangle(const BodyRenderInstance& instance);
    /// The shape that the view shows, which is what a click meets.
    void DrawNumber(const BodyRenderInstance& instance, const ProgramPair& program);

    void DrawDesign(const BodyRenderInstance& instance);
    void DrawAllLines(BodyMesh& mesh, Color color, float width);
    void DrawSolidWithEdges(BodyMesh& mesh, Color fill, Color line, float width);
    void DrawOutlined(BodyMesh& mesh, Color fill, Color line, float width);
    void DrawMaterialMapping(const BodyRenderInstance& instance);

    void UseProgram(const ProgramPair& program);
    BodyMesh::LineStyle UseLines(Color color, float width);
    void DrawColoredSurfaces(const BodyMesh& mesh, Color color);

    bool IsPlot() const { return context_.view.modelSpace == Model::Base::ModelSpace::Plot; }

    RenderCommandEncoder& encoder_;
    const RenderingContext& context_;
    ProjectRenderer& scene_;
    const GlobalResources& resources_;
};

} // namespace UI::Gx
