/*
 * Draws transparent bodies and clouds into Light in alternating runs, from far to near.
 * DrawTransparentBodies merges the two sorted lists and opens a pass for each run; TransparentPass
 * then draws each body in several layers. If a body has frost, BlurScene first makes a small
 * blurred copy of Light, which the ambient layer reads. The copy is made once, before the first
 * run, so it shows none of the bodies and clouds drawn here.
 */
#include "UI/Gx/Drawing/GaussianBlur.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Passes/Passes.h"
#include "UI/Gx/Scene/BodyPass.h"

namespace UI::Gx {

using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;

namespace {

/// Frosted glass shows what lies behind it like this.
void BlurScene(Frame& frame) {
    // A picture of 1920 by 1080 is blurred at 480 by 270.
    const PictureSize quarter = frame.size / 4;
    const Ref<Texture>& blurred = frame.textures[BlurredLight];
    RunPass(frame, {.program = frame.resources.bilinearInterpolation,
                    .inputs = {frame.textures[Light]},
                    .target = blurred,
                    .load = LoadAction::Clear,
                    .size = quarter});
    // Source and destination are the same texture, so the temporary one must be another.
    Blur(frame.commandBuffer, frame.resources,
         {.source = blurred,
          .temporary = frame.textures[QuarterBloomBlur],
          .destination = blurred,
          .radius = 7,
          .width = quarter.width,
          .height = quarter.height,
          .clampsToHalfFloats = true});
}

/// One body after the other: what it lets through, then its own glow, then the light on it.
class TransparentPass {
  public:
    TransparentPass(Frame& frame, RenderCommandEncoder& encoder)
        : frame_(frame)
        , encoder_(encoder) {}

    void Draw(const BodyRenderInstance& instance, BodyPass& pass) {
        // Instances with pixels leave here, before material and mesh are read.
        if (instance.GetPixels()) return pass.DrawPixels(instance);
        const MaterialRecord& material = *instance.GetMaterial();
        // The private methods below draw this mesh, so it must be set before any of them is
        // called.
        mesh_ = instance.GetMesh();
        encoder_.state.material = material.resource;
        // Depth stays that of the bodies drawn earlier, so that one transparent body does not hide
        // another or its own further layers.
        encoder_.state.depthWrite = false;
        encoder_.state.vertexProgram = frame_.scene.GetBodies().GetSurfacePrograms(*mesh_).gBufferVertex;

        // Dimming must come first, or it would also dim the body's own light. With 8 behind, half
        // let through and a glow of 1, this order gives 8 * 0.5 + 1 = 5; the other would give 4.5.
        encoder_.SetBlendState(Blending::Multiply);
        Draw("TransparentObscuringFS");

        if (material.IsLuminous()) {
            encoder_.SetBlendState(Blending::AddByAlpha);
            encoder_.state.fragmentProgram = frame_.resources.emissiveMaterial.fragment;
            mesh_->DrawSurfaces(encoder_);
        }
        // Stays set for the ambient light and for all lamp groups, as neither sets a blending of
        // its own.
        encoder_.SetBlendState(Blending::Add);
        DrawAmbientLight();
        for (const auto& group : frame_.scene.GetLights().GetGroups()) {
            if (!group->HasLitMember()) continue;
            encoder_.EmptyDrawList().lights = group->GetBuffer();
            Draw(group->IsForSpheres()            ? "TransparentOmniShadingFS"
                 : group->GetCategory().IsLaser() ? "TransparentLaserShadingFS"
                                                  : "TransparentBeamShadingFS");
        }
    }

  private:
    void Draw(const char* program) {
        // The variant must read only what the mesh supplies. A mesh with tangents but no texture
        // coordinates gets USE_TANGENT_SPACE and DONT_USE_TEX_COORD_0.
        const char* const defines[] = {mesh_->HasTangents() ? "USE_TANGENT_SPACE" : "DONT_USE_TANGENT_SPACE",
                                       mesh_->HasTextureCoordinates() ? "USE_TEX_COORD_0" : "DONT_USE_TEX_COORD_0"};
        encoder_.state.fragmentProgram = frame_.scene.GetResources().variants.GetVariant(
            {.kind = ShaderKind::Fragment, .name = program, .defines = defines, .defineCount = 2});
        mesh_->DrawSurfaces(encoder_);
    }

    void DrawAmbientLight() {
        const CameraViewParameters& camera = frame_.context.camera;
        const Vector3f light = camera.ambientColor * (100 * camera.ambientIntensity);
        const struct {
            Vector4f light;
            Vector2f usedPart;
        } parameters = {{light.x, light.y, light.z, 0}, frame_.GetUsedPart()};
        encoder_.SetParameters(ParameterSlot::Fragment0, parameters);
        encoder_.state.textures[0] = frame_.textures[BlurredLight];
        Draw("TransparentShadingBasePassFS");
        // The encoder keeps its state between draws, so the picture is taken out before the lamp
        // programs follow.
        encoder_.state.textures[0] = nullptr;
    }

    Frame& frame_;
    RenderCommandEncoder& encoder_;
    BodyMesh* mesh_ = nullptr;
};

void DrawBodies(Frame& frame, std::span<const BodyRenderInstance* const> bodies) {
    OutputDescriptor output;
    output.color[0] = {.texture = frame.textures[Light], .load = LoadAction::Keep};
    output.depth = {.texture = frame.textures[Depth], .load = LoadAction::Keep};
    DrawBodies(frame, PassType::Transparent, output, [&](BodyPass& pass, RenderCommandEncoder& encoder) {
        TransparentPass transparent(frame, encoder);
        for (const BodyRenderInstance* body : bodies) {
            if (pass.Place(*body)) transparent.Draw(*body, pass);
        }
    });
}

} // namespace

void DrawTransparentBodies(Frame& frame) {
    // Set before sorting, because the sort is given this context. It stays set after the return.
    frame.context.pass = PassType::Transparent;
    const BodyRenderer::Instances bodies = frame.scene.GetBodies().SortTransparent(frame.context);
    if (std::ranges::any_of(bodies, [](const auto* body) { return body->GetMaterial()->description.frost > 0; })) {
        BlurScene(frame);
    }
    // At equal distance the body does not count as before the cloud, so it is drawn first and the
    // cloud over it.
    auto isBefore = [&](const BodyRenderInstance* body, const ParticleCloud& cloud) {
        return frame.context.GetDistance(body->GetWorldBounds().center) < cloud.depth;
    };
    auto body = bodies.begin();
    // Both lists must run from far to near. Bodies at 9, 5 and 2 with clouds at 7 and 3 are drawn
    // as 9, 7, 5, 3, 2. Each round moves on: if no body lies behind the next cloud, that cloud
    // lies behind the next body and is drawn. When one list ends, the rest of the other goes in a
    // single run.
    for (auto cloud = frame.clouds.begin(); body != bodies.end() || cloud != frame.clouds.end();) {
        // As many of one kind as lie behind the next of the other.
        const auto lastBody =
            cloud == frame.clouds.end()
                ? bodies.end()
                : std::find_if(body, bodies.end(), [&](const auto* b) { return isBefore(b, *cloud); });
        if (body != lastBody) DrawBodies(frame, {body, lastBody});
        body = lastBody;
        const auto lastCloud = body == bodies.end() ? frame.clouds.end()
                                                    : std::find_if(cloud, frame.clouds.end(),
                                                                   [&](const auto& c) { return !isBefore(*body, c); });
        if (cloud != lastCloud) DrawClouds(frame, {cloud, lastCloud});
        cloud = lastCloud;
    }
}

} // namespace UI::Gx
