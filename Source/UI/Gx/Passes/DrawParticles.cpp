/*
 * Turns the particles of visible effect fixtures into camera-facing squares and blends them into
 * the Light texture. FindEffects copies, culls and sorts the clouds and builds their vertices
 * once; each later call of Draw reuses them. The first call gives flames a fixed light and the
 * other kinds the ambient light. If a cloud is not a flame, AddLampLight draws all of them again
 * for each lit lamp group, using BaseColor as a scratch texture. So this must run after the last
 * pass that still reads the surfaces' base colour.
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

// Its bytes are handed to the encoder as they are, so the members must keep the order and sizes of
// the layout in Draw: three floats, two floats, one float.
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
        // The camera's position is not subtracted: that would shift each value by the same amount
        // and leave the order as it is.
        return Dot(particle.position, context.cameraDirection);
    };
    // Blending depends on the order, so this must come before the vertices are written. It
    // reorders the cloud that the caller passes in.
    std::ranges::sort(cloud.particles, std::greater(), getDistance);
    // Two triangles for each square, so six vertices a particle. Corner (-1, -1) gets the picture
    // coordinates (0, 1) and corner (1, 1) gets (1, 0), since v runs downwards. The size is a
    // whole edge: with size 2 the corners lie 1 to each side of the centre.
    constexpr struct { float x, y; } Corners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, -1}, {1, 1}, {-1, 1}};
    std::vector<Vertex> vertices;
    vertices.reserve(cloud.particles.size() * std::size(Corners));
    for (const ParticleSource::Particle& particle : cloud.particles) {
        for (const auto& [x, y] : Corners) {
            vertices.push_back({particle.position + (side * x + up * y) * (particle.size / 2), (x + 1) / 2, (1 - y) / 2,
                                particle.alpha});
        }
    }
    return vertices;
}

struct Effect {
    ParticleSource::Kinds kind;
    ParticleSource::Cloud cloud;
    std::vector<Vertex> vertices = {};

    bool IsFlame() const { return kind == ParticleSource::Kinds::Fire; }
    float GetOpacity() const {
        // Indexed by the number of the kind, so the entries must follow the order of Kinds, and a
        // further kind needs an entry here.
        constexpr float Opacities[] = {0.6f, 0.8f, 1};
        return Opacities[size_t(kind)];
    }
};

/// Those that the view sees, the farthest first.
std::vector<Effect> FindEffects(Frame& frame) {
    std::vector<Effect> effects;
    const RenderingContext& context = frame.context;
    for (const EffectFixture* fixture : frame.scene.GetEffects()) {
        const ParticleSource* source = fixture->GetSource();
        if (!source || !context.IsObjectVisible(*fixture, context.showsSelection && fixture->Selected)) continue;
        Effect effect{source->GetKind(), {}};
        source->CopyTo(effect.cloud);
        // Noted before the tests below, so that an active source counts as moving even while its
        // cloud is empty or out of view.
        frame.isMoving |= source->IsActive();
        const ParticleSource::Cloud& cloud = effect.cloud;
        if (cloud.particles.empty() ||
            context.frustum.Test(cloud.center, cloud.radius) == Core::Types::Composite::Frustum::Outside) {
            continue;
        }
        effect.vertices = BuildVertices(effect.cloud, context);
        effects.push_back(std::move(effect));
    }
    // Whole clouds are ordered by their centres. Particles of two clouds that overlap are not
    // mixed with each other.
    std::ranges::sort(effects, std::greater(),
                      [&](const Effect& effect) { return Dot(effect.cloud.center, context.cameraDirection); });
    return effects;
}

/// Each particle covers those behind it, whatever light it sends.
template<class F>
void Draw(Frame& frame, std::span<const Effect> effects, const OutputDescriptor::Color& target,
          const Core::Types::Ref<Shader>& program, const Core::Types::Ref<LightResources>& lights, F&& getLight) {
    OutputDescriptor output;
    output.color[0] = target;
    output.depth = {.texture = frame.textures[LiveTexture::Depth], .load = LoadAction::Keep};
    DrawBodies(frame, PassType::Transparent, output, [&](BodyPass&, RenderCommandEncoder& encoder) {
        encoder.ResetState();
        encoder.state.depthCompare = Compare::Less;
        encoder.state.vertexProgram = frame.resources.particle.vertex;
        encoder.state.fragmentProgram = program;
        // Colour is weighted by alpha and what is there by the rest: light 4 with alpha 0.25 over
        // 8 gives 0.25 * 4 + 0.75 * 8 = 7. Hence the sorting from far to near.
        encoder.SetBlendState(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha, BlendFactor::InverseSourceAlpha,
                              BlendFactor::InverseSourceAlpha);
        static const VertexElementDescriptor layout = VertexElementDescriptor()
                                                          .Add(VertexSemantic::Position, 3)
                                                          .Add(VertexSemantic::TexCoord, 2)
                                                          .Add(VertexSemantic::Color, 1);
        // The ambient call passes no lights and leaves the list unset.
        if (lights) encoder.EmptyDrawList().lights = lights;
        for (const Effect& effect : effects) {
            const Vector3f light = getLight(effect);
            encoder.SetParameters(ParameterSlot::Fragment0, Vector4f{light.x, light.y, light.z, effect.GetOpacity()});
            encoder.state.textures[0] = frame.resources.particlePictures[size_t(effect.kind)];
            encoder.SetVertexData(layout, effect.vertices.data(), uint32_t(effect.vertices.size() * sizeof(Vertex)));
            encoder.Draw(PrimitiveKind::TriangleList, uint32_t(effect.vertices.size()));
        }
    });
}

/// What gas and water scatter. It gathers where the surfaces' colours are no longer needed.
void AddLampLight(Frame& frame, std::span<const Effect> effects) {
    const Core::Types::Ref<Texture>& gathered = frame.textures[LiveTexture::BaseColor];
    for (const auto& group : frame.scene.GetLights().GetGroups()) {
        if (!group->HasLitMember()) continue;
        const auto& program = group->IsForSpheres()            ? frame.resources.particleOmniShading
                              : group->GetCategory().IsLaser() ? frame.resources.particleLaserShading
                                                               : frame.resources.particleBeamShading;
        // Each group starts from a cleared texture, and only the result is added to Light.
        // Blending straight into Light would let the particles cover the scene behind them once
        // more for each group.
        Draw(frame, effects, {.texture = gathered, .load = LoadAction::Clear}, program, group->GetBuffer(),
             [](const Effect& effect) {
                 // Flames scatter nothing but are still drawn, in black, so that they cover the
                 // lit gas behind them.
                 return effect.IsFlame() ? Vector3f() : Vector3f{1, 1, 1};
             });
        RunPass(frame, {.program = frame.resources.bilinearInterpolation,
                        .inputs = {gathered},
                        .target = frame.textures[LiveTexture::Light],
                        .adds = true});
    }
}

} // namespace

void DrawParticles(Frame& frame) {
    const std::vector<Effect> effects = FindEffects(frame);
    if (effects.empty()) return;
    const CameraViewParameters& camera = frame.context.camera;
    // The same formula as for surfaces and transparent bodies, so that gas matches them. It must
    // stay equal in all three places.
    const Vector3f ambient = camera.ambientColor * (100 * camera.ambientIntensity);
    constexpr Vector3f Flame = Vector3f{1, 0.6f, 0.2f} * 10000; // cd/m2
    Draw(frame, effects, {.texture = frame.textures[LiveTexture::Light], .load = LoadAction::Keep},
         frame.resources.particle.fragment, nullptr,
         [&](const Effect& effect) { return effect.IsFlame() ? Flame : ambient; });
    // With flames alone, each group would add only black, so the passes are spared.
    if (!std::ranges::all_of(effects, &Effect::IsFlame)) AddLampLight(frame, effects);
}

} // namespace UI::Gx
