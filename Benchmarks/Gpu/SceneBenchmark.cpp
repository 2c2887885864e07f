/*
 * Measures what it costs to keep the scene up to date when one of 2,000 boxes in a project moves.
 * DrawProject does the same work in both cases, except that with isMoving it changes the last box
 * before each frame. The scene is then prepared under a read lock, its bodies are recorded into
 * the G-buffer, and glFinish waits for the GPU. The frame with nothing moving is the reference.
 */
#include "Application/Resources/EmbeddedResources.h"
#include "Benchmarks/Measure.h"
#include "Model/Base/Project/Project.h"
#include "Model/Wizards/Box.h"
#include "UI/Gx/Gpu/OpenGl.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

using namespace UI::Gx;
using Core::Types::Composite::Matrix4f;

namespace {

/// The G-buffer of a project with 2,000 boxes, one of which may move in every frame.
void DrawProject(benchmark::State& state, bool isMoving) {
    constexpr uint32_t Width = 1280, Height = 720;
    Core::Resources::SetTable(EmbeddedResources);
    std::unique_ptr<Renderer> renderer = Renderer::Create();
    std::unique_ptr<GlobalResources> resources = GlobalResources::Create(*renderer);
    std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();

    OutputDescriptor output;
    for (int i = 0; i < 3; ++i) {
        output.color[i].texture =
            renderer->CreateTexture({.format = i == 2 ? TextureFormat::Rgba8 : TextureFormat::R11G11B10Float,
                                     .width = Width,
                                     .height = Height});
    }
    output.depth.texture =
        renderer->CreateTexture({.format = TextureFormat::Depth32Float, .width = Width, .height = Height});

    Model::Wizards::Box* last = nullptr;
    for (int i = 0; i < 2000; ++i) {
        auto box = std::make_unique<Model::Wizards::Box>(project.get());
        // Stays valid after the move below, which hands over ownership but leaves the box where it
        // is in memory.
        last = box.get();
        // Two layers of 50 by 20 boxes, with no place taken twice. Box 1234 gets x = 34 - 25 = 9,
        // y = 1 and z = 24 % 20 - 15 = -11.
        last->Transformation.Load(Matrix4f::Translation(float(i % 50 - 25), float(i / 1000), float(i / 50 % 20 - 15)));
        for (auto* side : {&last->Width, &last->Height, &last->Depth}) side->Load(1);
        project->Objects.Add(std::move(box));
    }

    float height = 2;
    for (auto _ : state) {
        // A new height each time, so that no frame finds the box where it was. The change is made
        // before the read lock is taken.
        if (isMoving) last->Transformation.Set(Matrix4f::Translation(0, height += 0.001f, 0), false);
        Device::Scope scope(renderer->GetDevice());
        Model::Base::Document::ReadTransactionLock reading(project.get());
        ProjectRenderer& scene = ProjectRenderer::Get(*project, *resources);
        // Inside the loop on purpose: taking in the changed box is the cost in question.
        scene.Prepare(0);
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(buffer, output);
        encoder.EmptyDrawList().sorted = encoder.EmptyDrawList().instanced = true;
        encoder.SetTransforms(Matrix4f::LookAt({0, 12, 30}, {0, 0, 0}, {0, 1, 0}),
                              {{1, 0, 0, 0, 0, 1.78f, 0, 0, 0, 0, -1.00005f, -1, 0, 0, -0.1f, 0}});
        encoder.state.depthCompare = Compare::Less;
        encoder.state.depthWrite = true;
        for (const auto& instance : scene.GetBodies().GetInstances()) {
            const BodyRenderer::SurfacePrograms& programs = scene.GetBodies().GetSurfacePrograms(*instance->GetMesh());
            encoder.state.vertexProgram = programs.gBufferVertex;
            encoder.state.fragmentProgram = programs.gBufferFragment;
            encoder.state.material = instance->GetMaterial()->resource;
            encoder.model = instance->GetWorldMatrix();
            instance->GetMesh()->DrawSurfaces(encoder);
        }
        buffer.Submit();
        glFinish();
    }
}

// One moving box may add at most a tenth to the frame. The lambdas capture nothing, so they
// convert to the plain function pointers that Measure takes.
const Measure moving = Measure::AtMost(
    "ProjectWithOneOf2000BodiesMoving", 1.1, [](benchmark::State& state) { DrawProject(state, true); },
    [](benchmark::State& state) { DrawProject(state, false); });

} // namespace
