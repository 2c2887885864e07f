/*
 * Times how long the live view takes to draw an example project, and how long the way from nothing
 * to the first picture is. DrawFrame goes through ViewportRenderer as the program does, while
 * DrawPasses records the G-buffer, ambient light, bloom, exposure and antialiasing by hand as the
 * reference. Both share one Stage, which has to exist before the timed loop, and both end each
 * frame with glFinish so that the GPU's work counts too. ShowFirstPicture builds a Stage of its
 * own in every pass. The constants at the end register the measures before main runs.
 */
#include "Application/Resources/EmbeddedResources.h"
#include "Benchmarks/Measure.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "UI/Gx/Drawing/GaussianBlur.h"
#include "UI/Gx/Gpu/OpenGl.h"
#include "UI/Gx/Live/ToneScale.h"
#include "UI/Gx/Scene/BodyPass.h"
#include "UI/Gx/ViewportRenderer.h"

using namespace UI::Gx;
using namespace Model::Base;
using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector4f;

namespace {

constexpr uint32_t Width = 1280, Height = 720;

/// The example, as its first view shows it.
struct Stage {
    /// Made once, because that takes longer than all the frames.
    static Stage& Get() {
        // Built on the first call and shared by DrawFrame and DrawPasses, which run in the same
        // process. Both therefore draw the same project with the same renderer.
        static Stage stage;
        return stage;
    }

    Stage() {
        Core::Resources::SetTable(EmbeddedResources);
        renderer = Renderer::Create();
        resources = GlobalResources::Create(*renderer);
        ProjectDeserializationContext context;
        LoadResult result;
        project = ProjectFile::Load(context, Core::Types::String::FromUtf8("Examples/Stage.q7p"), result);
        // The path is relative to the working folder. After a failed load, view and target stay
        // null, so callers must check project before they touch either.
        if (!project) return;
        project->RenderingSettings->Quality.Load(Quality::Medium);
        view = project->SimulatorViews[0];
        view->Type.Load(SimulatorView::Types::Live);
        view->Camera->AmbientLighting.Load(1);
        target = renderer->CreateTexture({.format = TextureFormat::Bgra8Srgb, .width = Width, .height = Height});
    }

    // The order of the members matters: they are destroyed from the last to the first, so the
    // target, the project and the resources go before the renderer they were made with.
    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<GlobalResources> resources;
    std::unique_ptr<Project> project;
    SimulatorView* view = nullptr;
    Ref<Texture> target;
};

void DrawFrame(benchmark::State& state) {
    Stage& stage = Stage::Get();
    if (!stage.project) return state.SkipWithError("Run it in the folder that holds Examples");
    // Made outside the loop, so its construction isn't timed and one viewport serves all frames.
    ViewportRenderer viewport(*stage.project, *stage.resources);
    for (auto _ : state) {
        viewport.Render(stage.target, *stage.view);
        Device::Scope scope(stage.renderer->GetDevice());
        // Waits until the GPU has finished. Without it the loop would time little more than the
        // recording and handing over of commands.
        glFinish();
    }
}

/// The same programs over the same surfaces, with nothing around them.
void DrawPasses(benchmark::State& state) {
    Stage& stage = Stage::Get();
    if (!stage.project) return state.SkipWithError("Run it in the folder that holds Examples");
    const GlobalResources& programs = *stage.resources;
    ProjectRenderer& scene = ProjectRenderer::Get(*stage.project, *stage.resources);
    Device::Scope scope(stage.renderer->GetDevice());
    // The scene is prepared and the view's matrices are computed once, before the loop, so the
    // reference time holds neither.
    scene.Prepare(0);
    const RenderingContext context = RenderingContext::Create(*stage.view, {}, Width, Height);
    auto create = [&](TextureFormat format) {
        return stage.renderer->CreateTexture({.format = format, .width = Width, .height = Height, .sampleCount = 4});
    };
    // Both have four samples per pixel, while stage.target is created without a sample count. That
    // is why the frame ends with a resolve.
    const Ref<Texture> picture = create(TextureFormat::Bgra8Srgb), pictureDepth = create(TextureFormat::Depth32Float);
    LiveTextures textures;

    // Handed to the exposure pass as one block, so the order of the fields counts. The four
    // scalars take 16 bytes, which puts whiteBalance at offset 16. With isAutomatic at 0, the pass
    // gets null as its second input.
    struct {
        float exposure = 0;
        uint32_t isAutomatic = 0;
        int32_t colorSpace = 0;
        float hueClamp = 0;
        Matrix4f whiteBalance;
        ToneScale::Parameters toneScale = ToneScale(7.5f, 100).GetParameters();
    } exposure;

    for (auto _ : state) {
        CommandBuffer& commandBuffer = stage.renderer->AcquireCommandBuffer();
        textures.Fit(*stage.renderer, {Width, Height}, {});
        {
            // The braces end the encoder's life before the first screen pass is recorded into the
            // same command buffer.
            OutputDescriptor output;
            output.color[0].texture = textures[BaseColor];
            output.color[1] = {.texture = textures[Normals], .clear = {0.5f, 0.5f, 0.5f, 1}};
            output.color[2].texture = textures[Properties];
            output.depth.texture = textures[Depth];
            RenderCommandEncoder encoder(commandBuffer, output);
            encoder.SetTransforms(context.viewMatrix, context.projectionMatrix);
            encoder.EmptyDrawList().sorted = encoder.EmptyDrawList().instanced = true;
            encoder.state.depthCompare = Compare::Less;
            encoder.state.depthWrite = true;
            for (const auto& instance : scene.GetBodies().GetInstances()) {
                // Instances can lack a mesh, and the lines below dereference it.
                if (!instance->GetMesh()) continue;
                const MaterialRecord& material = *instance->GetMaterial();
                // The choice of programs depends on the mesh and on whether the material has
                // textures, so it is made anew for each instance.
                const auto& surface =
                    scene.GetBodies().GetSurfacePrograms(*instance->GetMesh(), material.HasTextures());
                encoder.state.vertexProgram = surface.gBufferVertex;
                encoder.state.fragmentProgram = surface.gBufferFragment;
                encoder.state.material = material.resource;
                encoder.model = instance->GetWorldMatrix();
                instance->GetMesh()->DrawSurfaces(encoder);
            }
        }
        // Records one screen pass. The parameters can be of any type the pass accepts, from a
        // plain 0 to the exposure block. The inputs are copied to the front of pass.inputs without
        // a check of their number, so a call must not list more than fit there.
        auto run = [&](const Ref<Shader>& program, std::initializer_list<Ref<Texture>> inputs,
                       const Ref<Texture>& target, const auto& parameters, Blending blending = Blending::Off,
                       const Ref<Texture>& bodies = nullptr) {
            ScreenPass pass{
                .program = program, .parameters = parameters, .target = target, .bodies = bodies, .blending = blending};
            std::ranges::copy(inputs, pass.inputs);
            pass.view = context.viewMatrix;
            pass.projection = context.projectionMatrix;
            RunPass(commandBuffer, programs, pass);
        };
        // The result replaces the source, so the temporary has to be another texture: a pass can't
        // reliably read the texture it is writing.
        auto blur = [&](LiveTexture texture, LiveTexture temporary, uint32_t radius) {
            Blur(commandBuffer, programs,
                 {.source = textures[texture],
                  .temporary = textures[temporary],
                  .destination = textures[texture],
                  .radius = radius,
                  .width = Width,
                  .height = Height,
                  .clampsToHalfFloats = true});
        };
        const Vector4f whole{1, 1, 1, 1};
        run(programs.depthBufferDownsamplingPoint, {textures[Depth]}, textures[HalfDepth], 0);
        run(programs.pointInterpolation, {textures[Normals]}, textures[HalfNormals], 0);
        run(programs.ssao, {textures[HalfDepth], textures[HalfNormals]}, textures[Openness], whole);
        // Smooths the openness in two steps, first along x into OpennessBlur, then along y back
        // into Openness, which the ambient pass reads. The offset is two pixels of the full
        // picture, 2 / 1280 = 0.0015625 across, which is one texel at half the width.
        run(programs.ssaoProcessing, {textures[HalfDepth], textures[HalfNormals], textures[Openness]},
            textures[OpennessBlur], Vector4f{2.0f / Width, 0, 0, 0});
        run(programs.ssaoProcessing, {textures[HalfDepth], textures[HalfNormals], textures[OpennessBlur]},
            textures[Openness], Vector4f{0, 2.0f / Height, 0, 0});
        // The ambient pass adds to Light, so anything left there would end up in the sum. Setting
        // this output first, without LoadAction::Keep, lets each frame start from dark.
        OutputDescriptor dark;
        dark.color[0].texture = textures[Light];
        commandBuffer.Append(SetOutputCommand{dark});
        run(programs.deferredAmbientShadingSSAO,
            {textures[Depth], textures[BaseColor], textures[Normals], textures[Properties], textures[Openness]},
            textures[Light], Vector4f{100, 100, 100, 0}, Blending::Add, textures[Depth]);
        // The bloom goes down and up again. EighthBloom is taken from QuarterBloom before either
        // is blurred; then the eighth is added to the quarter, and the quarter to Light. Exposure
        // comes after that, so it sees the light with its bloom.
        run(programs.postBloomDownscale, {textures[Light]}, textures[QuarterBloom], 0.05f);
        run(programs.bilinearInterpolation, {textures[QuarterBloom]}, textures[EighthBloom], 0);
        blur(QuarterBloom, QuarterBloomBlur, 10);
        blur(EighthBloom, EighthBloomBlur, 10);
        run(programs.bilinearInterpolationMAD, {textures[EighthBloom]}, textures[QuarterBloom], whole, Blending::Add);
        run(programs.bilinearInterpolation, {textures[QuarterBloom]}, textures[Light], 0, Blending::Add);
        run(programs.postExposure, {textures[Light], nullptr}, textures[Exposed], exposure);
        run(programs.fxaa, {textures[Exposed]}, picture, 1.0f);
        run(programs.bilinearDepthInterpolation, {textures[Depth]}, pictureDepth, whole);
        OutputDescriptor output;
        // Nothing is drawn to this output. It is there to resolve the four samples into
        // stage.target, and it must keep the contents because picture already holds the finished
        // frame.
        output.color[0] = {.texture = picture, .resolveTarget = stage.target, .load = LoadAction::Keep};
        commandBuffer.Append(SetOutputCommand{output});
        commandBuffer.Submit();
        glFinish();
    }
}

/// From nothing to the example on the screen, apart from the window itself.
void ShowFirstPicture(benchmark::State& state) {
    for (auto _ : state) {
        // Not Stage::Get(), since loading the project and creating the renderer are part of what
        // is timed here. The stage is also destroyed within the pass, after the scope declared
        // below it has ended.
        Stage stage;
        if (!stage.project) return state.SkipWithError("Run it in the folder that holds Examples");
        ViewportRenderer(*stage.project, *stage.resources).Render(stage.target, *stage.view);
        Device::Scope scope(stage.renderer->GetDevice());
        glFinish();
    }
}

const ::Measure start = ::Measure::Time("start to first picture", ShowFirstPicture);
// A frame may take 1.3 times as long as the bare passes: with a reference of 2 ms, 2.6 ms still
// holds, and anything above is printed as short.
const ::Measure frame = ::Measure::AtMost("LiveFrame", 1.3, DrawFrame, DrawPasses);

} // namespace
