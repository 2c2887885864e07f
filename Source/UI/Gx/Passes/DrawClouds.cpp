/*
 * Draws particles, flames among them, as squares that face the camera. FindClouds turns each
 * visible source into a vertex buffer and keeps it in the frame, the farthest first;
 * DrawCloudDepth and DrawClouds draw from these buffers, for depth and for light. DrawClouds first
 * lays the clouds over Light with ambient light or their own glow, then AddLampLight adds what the
 * lamps contribute. That step overwrites BaseColor, so passes that read the surfaces' colours must
 * come before it.
 */
#include "Model/Base/Fixtures/EffectFixture.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Passes/Passes.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using Model::Base::EffectFixture;
using Model::RealTime::ParticleSource;

namespace {

// Goes to the card as it is: members and their order must match Layout in FindClouds, which counts
// three, two and one floats.
struct Vertex {
    Vector3f position;
    float u, v;
    float opacity;
};

/// Pictures that face the camera, the farthest first.
std::vector<Vertex> BuildVertices(ParticleSource::Cloud& cloud, const RenderingContext& context) {
    const Vector3f side = Cross(context.cameraDirection, context.cameraUp).Normalized();
    const Vector3f up = context.cameraUp.Normalized();
    auto getDistance = [&](const ParticleSource::Particle& particle) {
        return Dot(particle.position, context.cameraDirection);
    };
    // Measured from the world's origin instead of the camera, which shifts all distances alike and
    // keeps the order. Sorting changes the cloud handed in; FindClouds passes its own copy.
    std::ranges::sort(cloud.particles, std::greater(), getDistance);
    constexpr struct { float x, y; } Corners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, -1}, {1, 1}, {-1, 1}};
    std::vector<Vertex> vertices;
    vertices.reserve(cloud.particles.size() * std::size(Corners));
    for (const ParticleSource::Particle& particle : cloud.particles) {
        for (const auto& [x, y] : Corners) {
            // A corner lies half the size away along both directions. For a size of 2, corner (-1,
            // 1) is 1 against the side and 1 up, with u = 0 and v = 0, as v runs against y.
            vertices.push_back({particle.position + (side * x + up * y) * (particle.size / 2), (x + 1) / 2, (1 - y) / 2,
                                particle.alpha});
        }
    }
    return vertices;
}

bool IsFlame(const ParticleCloud& cloud) {
    return cloud.kind == ParticleSource::Kinds::Fire;
}

// Resets the whole state first, so whatever else a caller needs, such as blending or depth
// writing, has to be set afterwards.
void UseVertices(RenderCommandEncoder& encoder, const Frame& frame) {
    encoder.ResetState();
    encoder.state.depthCompare = Compare::Less;
    encoder.state.vertexProgram = frame.resources.particle.vertex;
}

/// Each particle covers those behind it, whatever light it sends.
template<class F>
void Draw(Frame& frame, std::span<const ParticleCloud> clouds, const OutputDescriptor::Color& target,
          const Core::Types::Ref<Shader>& program, const Core::Types::Ref<LightResources>& lights, F&& getLight) {
    OutputDescriptor output;
    output.color[0] = target;
    output.depth = {.texture = frame.textures[LiveTexture::Depth], .load = LoadAction::Keep};
    DrawBodies(frame, PassType::Transparent, output, [&](BodyPass&, RenderCommandEncoder& encoder) {
        UseVertices(encoder, frame);
        encoder.state.fragmentProgram = program;
        encoder.SetBlendState(Blending::Over);
        if (lights) encoder.EmptyDrawList().lights = lights;
        for (const ParticleCloud& cloud : clouds) {
            // Indexed by the kind, like the pictures below, so both need an entry for each kind in
            // the order of the enumeration.
            constexpr float Opacities[] = {0.6f, 0.8f, 1};
            const Vector3f light = getLight(cloud);
            encoder.SetParameters(ParameterSlot::Fragment0,
                                  Vector4f{light.x, light.y, light.z, Opacities[size_t(cloud.kind)]});
            encoder.state.textures[0] = frame.resources.particlePictures[size_t(cloud.kind)];
            encoder.state.vertexBuffer = cloud.vertices;
            encoder.Draw(PrimitiveKind::TriangleList, cloud.vertexCount);
        }
    });
}

/// What gas and water scatter. It gathers where the surfaces' colours are no longer needed.
void AddLampLight(Frame& frame, std::span<const ParticleCloud> clouds) {
    const Core::Types::Ref<Texture>& gathered = frame.textures[LiveTexture::BaseColor];
    for (const auto& group : frame.scene.GetLights().GetGroups()) {
        if (!group->HasLitMember()) continue;
        const auto& program = group->IsForSpheres()            ? frame.resources.particleOmniShading
                              : group->GetCategory().IsLaser() ? frame.resources.particleLaserShading
                                                               : frame.resources.particleBeamShading;
        // Within one group's light the clouds cover each other, but the groups add up. One blend
        // mode cannot do both, so each group starts from a cleared picture, which is then added to
        // Light.
        Draw(frame, clouds, {.texture = gathered, .load = LoadAction::Clear}, program, group->GetBuffer(),
             [](const ParticleCloud& cloud) {
                 // Flames take no lamp light, yet are drawn in black so that they still hide the
                 // lit particles behind them.
                 return IsFlame(cloud) ? Vector3f() : Vector3f{1, 1, 1};
             });
        RunPass(frame, {.program = frame.resources.bilinearInterpolation,
                        .inputs = {gathered},
                        .target = frame.textures[LiveTexture::Light],
                        .blending = Blending::Add});
    }
}

} // namespace

void FindClouds(Frame& frame) {
    static const VertexElementDescriptor Layout = VertexElementDescriptor()
                                                      .Add(VertexSemantic::Position, 3)
                                                      .Add(VertexSemantic::TexCoord, 2)
                                                      .Add(VertexSemantic::Color, 1);
    const RenderingContext& context = frame.context;
    for (const EffectFixture* fixture : frame.scene.GetEffects()) {
        const ParticleSource* source = fixture->GetSource();
        if (!source || !context.IsObjectVisible(*fixture, context.showsSelection && fixture->Selected)) continue;
        // Noted before the tests below, so an active source counts as moving even while it has no
        // particles or is out of sight.
        frame.isMoving |= source->IsActive();
        ParticleSource::Cloud cloud;
        source->CopyTo(cloud);
        if (cloud.particles.empty() ||
            context.frustum.Test(cloud.center, cloud.radius) == Core::Types::Composite::Frustum::Outside) {
            continue;
        }
        const std::vector<Vertex> vertices = BuildVertices(cloud, context);
        auto buffer = frame.resources.GetRenderer().CreateVertexBuffer(
            Layout, uint32_t(vertices.size() * sizeof(Vertex)), vertices.data());
        if (!buffer) continue;
        frame.clouds.push_back(
            {source->GetKind(), context.GetDistance(cloud.center), std::move(buffer), uint32_t(vertices.size())});
    }
    // Blending needs the farthest cloud first. Clouds are ordered as wholes by their centres;
    // particles of two clouds that overlap are not mixed.
    std::ranges::sort(frame.clouds, std::greater(), &ParticleCloud::depth);
}

// Draws all clouds of the frame into the caller's encoder and, unlike the light passes, writes
// depth.
void DrawCloudDepth(const Frame& frame, RenderCommandEncoder& encoder) {
    UseVertices(encoder, frame);
    encoder.state.depthWrite = true;
    encoder.state.fragmentProgram = frame.resources.particle.fragment;
    for (const ParticleCloud& cloud : frame.clouds) {
        encoder.state.vertexBuffer = cloud.vertices;
        encoder.Draw(PrimitiveKind::TriangleList, cloud.vertexCount);
    }
}

void DrawClouds(Frame& frame, std::span<const ParticleCloud> clouds) {
    const CameraViewParameters& camera = frame.context.camera;
    // White at an intensity of 0.5 gives 50 in each channel, against 10000 in the red of a flame.
    const Vector3f ambient = camera.ambientColor * (100 * camera.ambientIntensity);
    constexpr Vector3f Flame = Vector3f{1, 0.6f, 0.2f} * 10000; // cd/m2
    Draw(frame, clouds, {.texture = frame.textures[LiveTexture::Light], .load = LoadAction::Keep},
         frame.resources.particle.fragment, nullptr,
         [&](const ParticleCloud& cloud) { return IsFlame(cloud) ? Flame : ambient; });
    // With flames alone there is nothing for lamps to light, and BaseColor stays untouched. The
    // test also holds for an empty list.
    if (!std::ranges::all_of(clouds, IsFlame)) AddLampLight(frame, clouds);
}

} // namespace UI::Gx
