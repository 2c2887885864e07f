/*
 * Loads the pictures of the pane and draws the frames and icons its boxes share. DrawFrame changes
 * the state it is given, so that the caller can go on drawing above the frame.
 */
#include "UI/Support/ControlPane/Style.h"

#include "UI/Gx/Drawing/EmbeddedImage.h"

#include <cmath>

namespace UI::Support::ControlPane {

using Blending = Gx::PrimitiveBuffer::Blending;

Style::Image Style::LoadImage(const char* name) {
    return Gx::LoadEmbeddedImage("ControlPane/" + std::string(name) + ".png");
}

void Style::DrawFrame(Gx::PrimitiveBuffer& buffer, GxUiWindow::DrawState& state, const GxUiWindow& window) const {
    float width = float(window.GetWidth()), height = float(window.GetHeight());
    state.blending = Blending::Over;
    // Light is mixed as light: a quarter of white paper would look half as bright as the paper, and white texts vanish.
    const auto alpha = uint8_t((1 - std::pow(1 - opacity, 2.2f)) * 255);
    auto fill = [&](Color color, float x, float y, float w, float h) {
        state.color = color;
        state.color.alpha = alpha;
        buffer.AddRectangle(state, x, y, w, h);
    };
    fill(background, 0, 0, width, height);
    ++state.layer;
    fill(lightEdge, 0, 0, width, 1);
    fill(lightEdge, width - 1, 0, 1, height);
    fill(darkEdge, 0, 0, 1, height);
    fill(darkEdge, 0, height - 1, width, 1);
    // What the caller draws next lies above the edges. Blending is off again, but the colour is
    // still that of the last edge, so the caller sets its own.
    ++state.layer;
    state.blending = Blending::Off;
}

void IconWindow::OnDraw(Buffer& buffer, DrawState state) {
    // Without a picture the window stays blank but keeps its place in the row.
    if (!image_) return;
    state.blending = Blending::Over;
    state.picture = image_.Get();
    float size = float(ToPixels(size_));
    buffer.AddRectangle(state, 0, 0, size, size);
}

} // namespace UI::Support::ControlPane
