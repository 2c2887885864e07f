/*
 * Draws a square into the three colour targets of the geometry pass and checks one pixel or the
 * pattern of all four. The tests vary a material or a model matrix and hand it to Draw, which
 * records, submits and reads back 2 by 2 pixels a target. Normals are stored as n * 0.5 + 0.5, so
 * a surface facing the viewer gives (0.5, 0.5, 1).
 */
#include "UI/Gx/Shaders/ShaderRunner.h"

#include <cmath>

namespace UI::Gx {

class GBuffer : public ShaderRunner {
  protected:
    struct Layers {
        Pixels baseColor, normal, material;
    };

    /// A square that fills the view, as seen from +Z; the model matrix may turn it. Its texture's upper left is at the
    /// upper left.
    static Layers Draw(const MaterialDescription& material, const Matrix4f& model = {}, bool filtered = false) {
        // Fourteen floats a vertex, in the order of the layout below: 3 + 3 + 3 + 3 + 2. The
        // strip's first triangle is counterclockwise as seen from +Z, which must agree with
        // frontCounterClockwise.
        const float vertices[4][14] = {
            {-1, 1, 0, 0, 0, 1, 1, 0, 0, 0, 1, 0, 0, 0},
            {-1, -1, 0, 0, 0, 1, 1, 0, 0, 0, 1, 0, 0, 1},
            {1, 1, 0, 0, 0, 1, 1, 0, 0, 0, 1, 0, 1, 0},
            {1, -1, 0, 0, 0, 1, 1, 0, 0, 0, 1, 0, 1, 1},
        };
        VertexElementDescriptor layout;
        layout.Add(VertexSemantic::Position, 3).Add(VertexSemantic::Normal, 3).Add(VertexSemantic::Tangent, 3);
        layout.Add(VertexSemantic::Bitangent, 3).Add(VertexSemantic::TexCoord, 2);

        Device::Scope scope(renderer->GetDevice());
        OutputDescriptor output;
        for (int i = 0; i < 3; ++i) {
            output.color[i].texture = MakeTarget(2, 2);
            // The tests expect values from 0 to 1 of drawn pixels, so -1 marks those left
            // untouched.
            output.color[i].clear = {-1, -1, -1, -1};
        }
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        // Depth becomes 0.5 - 0.5 * z: the square at z = 0 gets 0.5, and points up to 1 before or
        // behind it stay in view when a model matrix tilts it.
        encoder.SetTransforms({}, Matrix4f::Scaling(1, 1, -0.5f) * Matrix4f::Translation(0, 0, 0.5f));
        encoder.state.vertexProgram = LoadProgram("DeferredGBufferVS", {"USE_TANGENT_SPACE", "USE_TEX_COORD_0"});
        encoder.state.fragmentProgram = LoadProgram(
            "DeferredGBufferFS", {filtered ? "USE_REFLECTION_PLANE_FILTER" : "DONT_USE_REFLECTION_PLANE_FILTER",
                                  "USE_TANGENT_SPACE", "USE_TEX_COORD_0"});
        encoder.state.frontCounterClockwise = true;
        encoder.state.material = renderer->CreateMaterial(material);
        encoder.SetVertexData(layout, vertices, sizeof vertices);
        // The mirror's plane is x = 0. The filtered variant drops what lies at negative x, the
        // left half.
        struct {
            Vector4f plane = {1, 0, 0, 0};
            uint32_t enabled = 1;
        } right;
        encoder.SetParameters(ParameterSlot::Global, right);
        encoder.model = model;
        encoder.Draw(PrimitiveKind::TriangleStrip, 4);
        commandBuffer.Submit();
        return {Read(*output.color[0].texture), Read(*output.color[1].texture), Read(*output.color[2].texture)};
    }

    static void ExpectNear(const Vector4f& a, const Vector4f& b, const char* what) {
        EXPECT_NEAR(a.x, b.x, 0.001) << what;
        EXPECT_NEAR(a.y, b.y, 0.001) << what;
        EXPECT_NEAR(a.z, b.z, 0.001) << what;
        EXPECT_NEAR(a.w, b.w, 0.001) << what;
    }

    static MaterialDescription MakeMaterial() {
        MaterialDescription material;
        material.baseColor = {0.5f, 0.25f, 0.125f};
        material.roughness = 0.3f;
        material.metallic = 0.6f;
        material.occlusionStrength = 1;
        material.alphaCutoff = 1;
        material.normalScale = {1, 1};
        return material;
    }
};

TEST_F(GBuffer, HoldsWhatTheMaterialSays) {
    MaterialDescription material = MakeMaterial();
    Layers plain = Draw(material);
    ExpectNear(plain.baseColor[0], {0.5f, 0.25f, 0.125f, 1}, "base colour");
    ExpectNear(plain.normal[0], {0.5f, 0.5f, 1, 1}, "normal");
    ExpectNear(plain.material[0], {0.6f, 0.3f, 1, 0}, "metallic, roughness, occlusion");

    material.fluorescence = 0.4f;
    material.metallicTexture = MakeTexture(1, 1, {{0.5f}}); // fluorescent surfaces have no metallic value
    material.occlusionTexture = MakeTexture(1, 1, {{0.5f}});
    material.occlusionStrength = 0.5f;
    material.normalTexture = MakeTexture(1, 1, {{0.8f, 0.5f, 0.9f, 1}}); // (0.6, 0, 0.8)
    Layers rich = Draw(material);
    ExpectNear(rich.normal[0], {0.8f, 0.5f, 0.9f, 1}, "normal from the texture");
    // Fluorescence takes the first channel and the fourth turns to 1. Occlusion is blended by its
    // strength: 1 + 0.5 * (0.5 - 1) = 0.75.
    ExpectNear(rich.material[0], {0.4f, 0.3f, 0.75f, 1}, "fluorescence, roughness, occlusion");
}

TEST_F(GBuffer, TurnsNormalsOfBackFacesToTheViewer) {
    // Half a turn points the normal to -Z, yet the stored one must look to +Z again.
    Layers back = Draw(MakeMaterial(), Matrix4f::RotationY(float(M_PI)));
    ExpectNear(back.normal[0], {0.5f, 0.5f, 1, 1}, "back face");
}

TEST_F(GBuffer, KeepsNormalsUprightUnderUnevenScales) {
    // A slope of tan(0.2), four times as steep after the scaling.
    Layers steep = Draw(MakeMaterial(), Matrix4f::RotationX(0.2f) * Matrix4f::Scaling(1, 1, 4));
    float slope = 4 * std::tan(0.2f);
    // About 0.811 / 1.287 = 0.63. A normal scaled like a position would give about 0.05 instead.
    // The sign is left open.
    EXPECT_NEAR(std::abs(steep.normal[0].y * 2 - 1), slope / std::sqrt(1 + slope * slope), 0.001);
}

TEST_F(GBuffer, LeavesOutWhatIsCutOffOrBehindAMirror) {
    MaterialDescription material = MakeMaterial();
    // Opaque, half, almost clear and clear, of a pure white.
    material.baseColorTexture = MakeTexture(2, 2, {{1, 1, 1, 1}, {1, 1, 1, 0.5f}, {1, 1, 1, 0.1f}, {1, 1, 1, 0}});
    // Gives each of the four pixels one texel; blended alphas would blur the pattern.
    material.sampling = MaterialResource::Sampling::Pixelated;
    auto getDrawn = [](const Layers& layers) {
        std::string drawn;
        for (const Vector4f& pixel : layers.baseColor) drawn += pixel.w == 1 ? '#' : '.';
        return drawn;
    };
    // A cutoff of 1 keeps even the clear texel.
    EXPECT_EQ(getDrawn(Draw(material)), "####");
    ExpectNear(Draw(material).baseColor[0], {0.5f, 0.25f, 0.125f, 1}, "white changes nothing");
    material.alphaCutoff = 0.4f;
    EXPECT_EQ(getDrawn(Draw(material)), "##..");
    // The right pixels have their centres at x = 0.5 and stay; the left ones, at -0.5, are
    // dropped.
    EXPECT_EQ(getDrawn(Draw(MakeMaterial(), {}, true)), ".#.#");
}

} // namespace UI::Gx
