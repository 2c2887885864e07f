/*
 * Draws the view grid alone into 20 by 20 pixels and turns the upper row into a string, in which
 * the places of lines and axes can be read. Draw sets the size and projection anew each time,
 * while a test sets the grid, the kind of view and the view matrix beforehand.
 */
#include "UI/Gx/Overlays/ViewGrid.h"

#include "UI/Gx/Scene/RenderingContext.h"
#include "UI/Gx/SceneFixture.h"

#include <limits>

namespace UI::Gx {

using Core::Types::Color;

class ViewGridTest : public SceneFixture {
  protected:
    /// 20 by 20 pixels that show 10 by 10 metres.
    Pixels Draw() {
        context.view.grid = true;
        context.orthoWidth = context.orthoHeight = 10;
        context.width = context.height = 20;
        context.projectionMatrix = Matrix4f::Scaling(0.2f, 0.2f, -0.001f);
        Device::Scope scope(renderer->GetDevice());
        OutputDescriptor output;
        output.color[0].texture = MakeTarget(20, 20);
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        DrawViewGrid(encoder, context, *resources, {Color(255, 0, 0), Color(0, 255, 0)});
        commandBuffer.Submit();
        return Read(*output.color[0].texture);
    }
    /// Of the upper row, r being a line and g an axis.
    std::string DrawRow() {
        std::string row;
        Pixels pixels = Draw();
        // The axis is asked for first, so it wins where it shares a pixel with a line.
        for (int x = 0; x < 20; ++x) row += pixels[x].y > 0.5f ? 'g' : pixels[x].x > 0.5f ? 'r' : '.';
        return row;
    }
    RenderingContext context;
};

TEST_F(ViewGridTest, StaysWithTheWorld) {
    context.pixelsPerPoint = 1;
    context.view.gridWidth = 2;
    // So far apart that no horizontal line crosses the upper row.
    context.view.gridHeight = 100;
    context.view.projection = Model::Base::PlotView::Front;
    // Half a pixel further, so that lines lie on the centres of pixels.
    context.viewMatrix = Matrix4f::Translation(0.25f, 0.25f, -50);
    EXPECT_EQ(DrawRow(), "..r...r...g...r...r.");
    context.viewMatrix = Matrix4f::Translation(0.25f - 3, 0.25f, -50);
    // 3 metres are 6 pixels, so the axis moves from 10 to 4 and the lines go with it.
    EXPECT_EQ(DrawRow(), "r...g...r...r...r...");
    context.view.gridWidth = 0.2f; // too fine to tell its lines apart
    EXPECT_EQ(DrawRow(), "r...g...r...r...r...");
    context.view.projection = Model::Base::PlotView::Perspective;
    EXPECT_EQ(DrawRow(), std::string(20, '.'));
}

TEST_F(ViewGridTest, SurvivesAnySize) {
    context.pixelsPerPoint = 1;
    context.view.projection = Model::Base::PlotView::Top;
    context.viewMatrix = Matrix4f::Translation(0.25f, 0.25f, -50);
    // Sizes that give no usable spacing leave the axis alone.
    for (float size :
         {0.0f, -1.0f, 1e-30f, std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        context.view.gridWidth = context.view.gridHeight = size;
        EXPECT_EQ(DrawRow(), "..........g.........") << size;
    }
    context.view.gridWidth = context.view.gridHeight = 0.01f;
    context.viewMatrix = Matrix4f::Translation(1e9f, 1e9f, 0);
    // The origin is 1e11 spacings away, more than 32 bits can count. Drawing just has to come to
    // an end; the pixels don't matter.
    Draw();
}

} // namespace UI::Gx
