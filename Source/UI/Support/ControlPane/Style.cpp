#include "UI/Support/ControlPane/Style.h"

#include "UI/Gx/Drawing/EmbeddedImage.h"

namespace UI::Support::ControlPane {

using Blending = Gx::PrimitiveBuffer::Blending;

Style::Image Style::LoadImage(const char* name) {
    return Gx::LoadEmbeddedImage("ControlPane/" + std::string(name) + ".png");
}

void Style::DrawFrame(Gx::PrimitiveBuffer& buffer, GxUiWindow::DrawState& state, const GxUiWindow& window) const {
    float width = float(window.GetWidth()), height = float(window.GetHeight());
    state.blending = Blending::Alpha;
    auto fill = [&](Color color, float x, float y, float w, float h) {
        state.color = color;
        state.color.alpha = uint8_t(opacity * 255);
        buffer.AddRectangle(state, x, y, w, h);
    };
    fill(background, 0, 0, width, height);
    ++state.layer;
    fill(lightEdge, 0, 0, width, 1);
    fill(lightEdge, width - 1, 0, 1, height);
    fill(darkEdge, 0, 0, 1, height);
    fill(darkEdge, 0, height - 1, width, 1);
    ++state.layer;
    state.blending = Blending::Off;
}

void IconWindow::OnDraw(Buffer& buffer, DrawState state) {
    if (!image_) return;
    state.blending = Blending::Alpha;
    state.picture = image_.Get();
    float size = float(ToPixels(size_));
    buffer.AddRectangle(state, 0, 0, size, size);
}

} // namespace UI::Support::ControlPane
