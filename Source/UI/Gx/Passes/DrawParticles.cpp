#include "Model/Base/Fixtures/EffectFixture.h"
#include "UI/Gx/Passes/Passes.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using Model::Base::EffectFixture;
using Model::RealTime::ParticleSource;

namespace {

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
    std::ranges::sort(cloud.particles, std::greater(), getDistance);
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

/// Flames shine by themselves. Gas and water show the light around them.
Vector4f GetLight(ParticleSource::Kinds kind, const RenderingContext& context) {
    constexpr Vector3f Flame = Vector3f{1, 0.6f, 0.2f} * 10000; // cd/m2
    const Vector3f ambient = context.camera.ambientColor * (100 * context.camera.ambientIntensity);
    const Vector3f light = kind == ParticleSource::Kinds::Fire ? Flame : ambient;
    constexpr float Opacities[] = {0.6f, 0.8f, 1};
    return {light.x, light.y, light.z, Opacities[size_t(kind)]};
}

} // namespace

void DrawParticles(Frame& frame) {
    struct Effect {
        ParticleSource::Kinds kind;
        ParticleSource::Cloud cloud;
    };
    std::vector<Effect> effects;
    const RenderingContext& context = frame.context;
    for (const EffectFixture* fixture : frame.scene.GetEffects()) {
        const ParticleSource* source = fixture->GetSource();
        if (!source || !context.IsObjectVisible(*fixture, context.showsSelection && fixture->Selected)) continue;
        Effect effect{source->GetKind(), {}};
        source->CopyTo(effect.cloud);
        frame.isMoving |= source->IsActive();
        const ParticleSource::Cloud& cloud = effect.cloud;
        if (cloud.particles.empty() ||
            context.frustum.Test(cloud.center, cloud.radius) == Core::Types::Composite::Frustum::Outside) {
            continue;
        }
        effects.push_back(std::move(effect));
    }
    if (effects.empty()) return;
    std::ranges::sort(effects, std::greater(),
                      [&](const Effect& effect) { return Dot(effect.cloud.center, context.cameraDirection); });

    OutputDescriptor output;
    output.color[0] = {.texture = frame.textures[LiveTexture::Light], .load = LoadAction::Keep};
    output.depth = {.texture = frame.textures[LiveTexture::Depth], .load = LoadAction::Keep};
    DrawBodies(frame, PassType::Transparent, output, [&](BodyPass&, RenderCommandEncoder& encoder) {
        encoder.ResetState();
        encoder.state.depthCompare = Compare::Less;
        encoder.state.vertexProgram = frame.resources.particle.vertex;
        encoder.state.fragmentProgram = frame.resources.particle.fragment;
        encoder.SetBlendState(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha, BlendFactor::InverseSourceAlpha,
                              BlendFactor::InverseSourceAlpha);
        static const VertexElementDescriptor layout = VertexElementDescriptor()
                                                          .Add(VertexSemantic::Position, 3)
                                                          .Add(VertexSemantic::TexCoord, 2)
                                                          .Add(VertexSemantic::Color, 1);
        for (Effect& effect : effects) {
            const std::vector<Vertex> vertices = BuildVertices(effect.cloud, context);
            encoder.SetParameters(ParameterSlot::Fragment0, GetLight(effect.kind, context));
            encoder.state.textures[0] = frame.resources.particlePictures[size_t(effect.kind)];
            encoder.SetVertexData(layout, vertices.data(), uint32_t(vertices.size() * sizeof(Vertex)));
            encoder.Draw(PrimitiveKind::TriangleList, uint32_t(vertices.size()));
        }
    });
}

} // namespace UI::Gx
