/*
 * Draws the grid and the two axes through the origin for views without perspective. The lines are
 * worked out anew on each call, in the camera's own space: just the shift of the world's origin is
 * taken from the view matrix, and the default matrix stands in its place while drawing. Grid and
 * axes are gathered in separate lists because each list is drawn in one colour.
 */
#include "UI/Gx/Overlays/ViewGrid.h"

#include "UI/Gx/Scene/RenderingContext.h"

#include <cmath>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Vector3f;

namespace {

// More would only paint the view in one colour; sizes come from the project.
constexpr float MaximumLineCount = 4096;
/// In pixels; closer lines would grey the view.
constexpr float MinimumSpacing = 4;

class LineList {
  public:
    // Six vertices, each holding its own end and then the other one, which travels as the normal:
    // (a, b), (b, a), (b, a) and (b, a), (a, b), (a, b).
    void Add(const Vector3f& a, const Vector3f& b) {
        points_.insert(points_.end(), {a, b, b, a, b, a, b, a, a, b, a, b}); // as ViewportColorLineVS wants it
    }
    void Draw(RenderCommandEncoder& encoder, const RenderingContext& context, Color color) const {
        if (points_.empty()) return;
        encoder.SetColorParameters(color, int32_t(context.output.colors), 0);
        encoder.SetVertexData(VertexElementDescriptor().Add(VertexSemantic::Position, 3).Add(VertexSemantic::Normal, 3),
                              points_.data(), uint32_t(points_.size() * sizeof(Vector3f)));
        // Two points make a vertex, so the 12 points of one line count as 6.
        encoder.Draw(PrimitiveKind::TriangleList, uint32_t(points_.size() / 2));
    }

  private:
    std::vector<Vector3f> points_;
};

} // namespace

void DrawViewGrid(RenderCommandEncoder& encoder, const RenderingContext& context, const GlobalResources& resources,
                  const GridColors& colors) {
    if (!context.view.grid || context.view.projection == Model::Base::PlotView::Perspective) return;
    float width = context.orthoWidth / 2, height = context.orthoHeight / 2;
    // The camera stands in the middle of the view.
    Vector3f origin = context.viewMatrix.GetTranslation();

    const float pixelsPerMetre = float(context.width) / context.orthoWidth;
    LineList lines, axes;
    auto addLines = [&](float cell, float visible, float offset, auto&& add) {
        if (!(cell > 0)) return;
        // At 50 pixels per metre a cell of 0.01 is half a pixel wide; one step makes it 0.1 and 5
        // pixels.
        for (int i = 0; i < 4 && cell * pixelsPerMetre < MinimumSpacing; ++i) cell *= 10;
        float count = 2 * visible / cell;
        // Put this way round, the test also turns away NaN, and the count fits an int32_t below.
        if (!(count < MaximumLineCount)) return;
        // The first line at or after the lower edge. With visible 5, offset 0.3 and cell 2 it is
        // -3.7, and the last of the six, 6.3, falls outside the view.
        float first = std::ceil((-visible - offset) / cell) * cell + offset;
        for (int32_t i = 0; i <= int32_t(count); ++i) add(first + float(i) * cell);
    };
    addLines(context.view.gridWidth, width, origin.x, [&](float x) { lines.Add({x, -height, 0}, {x, height, 0}); });
    addLines(context.view.gridHeight, height, origin.y, [&](float y) { lines.Add({-width, y, 0}, {width, y, 0}); });
    axes.Add({-width, origin.y, 0}, {width, origin.y, 0});
    axes.Add({origin.x, -height, 0}, {origin.x, height, 0});

    encoder.ResetState();
    encoder.SetTransforms({}, context.projectionMatrix);
    encoder.state.vertexProgram = resources.viewportColorLine.vertex;
    encoder.state.fragmentProgram = resources.viewportColorLine.fragment;
    encoder.SetVertexParameterFloat(context.pixelsPerPoint);
    lines.Draw(encoder, context, colors.lines);
    axes.Draw(encoder, context, colors.axes);
    encoder.ResetState();
    encoder.SetTransforms(context.viewMatrix, context.projectionMatrix);
}

} // namespace UI::Gx
