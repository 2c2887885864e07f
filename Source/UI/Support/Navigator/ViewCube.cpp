#include "UI/Support/Navigator/ViewCube.h"

#include "Core/Translation.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

using Core::Types::Pi;
using Core::operator""_s;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

static constexpr float CameraDistance = 4.6f; // the cube reaches from -1 to 1

void ViewCube::OnDraw(Buffer& buffer, DrawState state) {
    constexpr float Quarter = Pi / 2;
    static constexpr float FocalFactor = 2.4142136f; // 45 degrees
    // Into this window's part of the picture. The drawing is flat, so that it leaves the depths of the scene alone.
    const float centreX = float(GetWidth()) / 2, centreY = float(GetHeight()) / 2;
    Matrix4f perspective;
    perspective[0] = FocalFactor * centreX;
    perspective[5] = -FocalFactor * centreY;
    perspective[10] = 0;
    perspective[11] = -1;
    perspective[15] = 0;
    Matrix4f toWindow = Matrix4f::Translation(centreX, centreY, 0) * state.transform;
    // A translation behind a perspective division moves by parts of w.
    state.projection = Matrix4f::Translation(0, 0, -CameraDistance) * perspective * toWindow * state.projection;

    Matrix4f orientation = orientation_;
    orientation.SetTranslation({});
    const struct {
        const char16_t* label;
        Matrix4f turn;
    } faces[] = {
        {u"CubeFront", {}},
        {u"CubeLeft", Matrix4f::RotationY(Quarter)},
        {u"CubeBack", Matrix4f::RotationY(2 * Quarter)},
        {u"CubeRight", Matrix4f::RotationY(3 * Quarter)},
        {u"CubeTop", Matrix4f::RotationX(-Quarter)},
        {u"CubeBottom", Matrix4f::RotationX(Quarter)},
    };
    for (const auto& [label, turn] : faces) {
        Matrix4f placed = turn * orientation;
        // Of a cube, the faces turned to the eye hide all others.
        Vector3f normal = placed.GetAxis(2);
        if (Dot(normal, Vector3f{0, 0, CameraDistance} - normal) <= 0) continue;
        DrawFace(buffer, state, Matrix4f::Translation(0, 0, 1) * placed,
                 Core::Translate(u"Navigator"_s, String::FromLiteral(label)));
    }
}

void ViewCube::DrawFace(Buffer& buffer, DrawState state, const Matrix4f& turn, const String& label) {
    state.transform = turn;
    state.color = Core::Types::Colour::Scale(color_.GetValue(), 0.15f);
    buffer.AddRectangle(state, -1, -1, 2, 2);
    ++state.layer;
    state.color = color_.GetValue();
    buffer.AddRectangleOutline(state, -1, -1, 2, 2);
    Gx::PrimitiveFont* font = GetSpace().GetFont();
    if (!font) return;
    const float scale = 1.6f / std::max(font->MeasureText(label.View(), 1), float(font->GetHeight()));
    state.transform = Matrix4f::Scaling(scale, -scale, 1) * turn;
    font->DrawCenteredText(buffer, state, label.View(), {0, -float(font->GetHeight()) / 2}, 1);
}

} // namespace UI::Support
