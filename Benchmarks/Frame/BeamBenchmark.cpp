/*
 * Times the drawing of lamps in haze on the GPU. Show holds a scene with its renderer, view and
 * lamps, one instance for each number of lamps, and Passes runs single drawing passes on the scene
 * of 64. Whole frames are compared with their passes alone, a moving lamp with a still one, 128
 * lamps with 64, and the haze program with one that computes its formulas for every sample.
 * Drawing ends with glFinish, so the time includes the work of the GPU.
 */
#include "Application/Resources/EmbeddedResources.h"
#include "Benchmarks/Measure.h"
#include "Core/Concurrency/WorkerThread.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Wizards/Box.h"
#include "Tests/UI/Gx/Lights/Lamps.h"
#include "UI/Gx/Drawing/ShaderPack.h"
#include "UI/Gx/Gpu/OpenGl.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Live/Exposure.h"
#include "UI/Gx/Passes/Passes.h"
#include "UI/Gx/ViewportRenderer.h"

using namespace UI::Gx;
using namespace Model::Base;
using enum LiveTexture;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t Width = 1280, Height = 720;

/// A floor and a wall in haze, and rows of lamps that cross their beams before them.
template<uint32_t Count>
struct Show {
    // Made on the first call, which the benchmarks place before their loops. Show<64> is shared by
    // several of them, so a lamp that DrawMovingLamp has turned stays turned for those that run
    // later.
    static Show& Get() {
        static Show show;
        return show;
    }

    // The resource table and the worker pool are set up before the renderer is made, and the view
    // and the target before the first Draw. That frame is drawn here so that its one-time work is
    // not measured.
    Show() {
        Core::Resources::SetTable(EmbeddedResources);
        Core::Concurrency::WorkerThread::StartPool();
        renderer = Renderer::Create();
        resources = GlobalResources::Create(*renderer);
        viewport = std::make_unique<ViewportRenderer>(*project, *resources);
        project->RenderingSettings->Quality.Load(Quality::Medium);
        AddBox({0, -0.1f, 0}, {30, 0.2f, 20});
        AddBox({0, 5, -8}, {30, 10, 0.2f});
        auto smoke = Smoke::Create(project.get());
        smoke->Width.Load(40);
        smoke->Height.Load(20);
        smoke->Depth.Load(40);
        project->Objects.Insert(std::move(smoke));
        view = SimulatorView::Create(project.get(), 1, {0, 3, 16}, {0, 4, 0});
        view->Type.Load(SimulatorView::Types::Live);
        target = renderer->CreateTexture({.format = TextureFormat::Bgra8Srgb, .width = Width, .height = Height});
        for (uint32_t i = 0; i < Count; ++i) {
            Object* housing = AddBox(GetPlace(i).GetTranslation() + Vector3f{0, 0.3f, 0}, {0.2f, 0.2f, 0.2f});
            LampDescription lamp;
            lamp.transformation = GetPlace(i);
            lamps.push_back(MakeLamp(lamp));
            Device::Scope scope(renderer->GetDevice());
            // Each housing gets a span of just the lamp added last, so every beam belongs to a box
            // of its own.
            GetScene().GetLights().SetBeams(*housing, std::span(&lamps.back(), 1));
        }
        Draw();
    }

    Object* AddBox(const Vector3f& position, const Vector3f& size) {
        auto box = std::make_unique<Model::Wizards::Box>(project.get());
        box->Width.Load(size.x);
        box->Height.Load(size.y);
        box->Depth.Load(size.z);
        box->Transformation.Load(Matrix4f::Translation(position));
        Object* added = box.get();
        project->Objects.Insert(std::move(box));
        return added;
    }

    // Sixteen columns, 1.2 apart, run from x = -9 to 9, in four rows 2 apart. Lamps from 64 on
    // stand half a row further, between the first ones: lamp 20 is in column 4 and row 1, at x =
    // -4.2 and z = -4, and lamp 84 is at the same x with z = -3. From 128 on the places would
    // repeat.
    static Matrix4f GetPlace(uint32_t lamp, float turn = 0) {
        const float column = float(lamp % 16), row = float(lamp / 16 % 4) + (lamp < 64 ? 0 : 0.5f);
        return Matrix4f::RotationX(0.5f * std::sin(column)) * Matrix4f::RotationZ(0.4f * std::cos(2 * column) + turn) *
               Matrix4f::Translation(column * 1.2f - 9, 8, row * 2 - 6);
    }
    void Move(uint32_t lamp, float turn) {
        // Starts from the parameters that the lamp has now, so that everything but its placement
        // is kept.
        LightBeamRealTimeParameters parameters = lamps[lamp]->GetRealTimeParameters();
        parameters.Transformation = GetPlace(lamp, turn);
        lamps[lamp]->SetRealTimeParameters(parameters);
    }

    ProjectRenderer& GetScene() { return ProjectRenderer::Get(*project, *resources); }

    void Draw() {
        // Each frame gets a new time, so no two frames are drawn for the same moment.
        ++options.time;
        viewport->Render(target, *view, options);
        Finish();
    }
    void Finish() {
        Device::Scope scope(renderer->GetDevice());
        // Blocks until the GPU has finished everything submitted so far. Without it the clock
        // would stop once the commands were queued.
        glFinish();
    }

    // Declared first and so destroyed last, after the resources, the target and the viewport that
    // were made with it. The viewport comes last in the list because it was given the project and
    // the resources.
    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<GlobalResources> resources;
    std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<SimulatorView> view;
    std::vector<Ref<LightBeam>> lamps;
    Ref<Texture> target;
    ViewportOptions options;
    std::unique_ptr<ViewportRenderer> viewport;
};

template<uint32_t Count>
void DrawFrame(benchmark::State& state) {
    auto& show = Show<Count>::Get();
    for (auto _ : state) show.Draw();
}

void DrawMovingLamp(benchmark::State& state) {
    auto& show = Show<64>::Get();
    float turn = 0;
    for (auto _ : state) {
        // One lamp of 64 turns a little further in every frame, so its beam is never the one drawn
        // before.
        show.Move(20, turn += 0.01f);
        show.Draw();
    }
}

/// Passes one by one, without a view around them.
struct Passes {
    // Prepares the scene, fits the textures to the size of the view and draws the scene once. The
    // measured loops do not repeat DrawScene and work with what it has left in the textures.
    explicit Passes(Show<64>& show)
        : show(show)
        , scope(show.renderer->GetDevice())
        , reading(show.project.get())
        , context(RenderingContext::Create(*show.view, {}, Width, Height))
        , exposure(*show.resources) {
        show.GetScene().Prepare(1);
        textures.Fit(*show.renderer, {Width, Height}, {.hasHaze = true});
        Run(DrawScene);
    }

    // Gives the pass a frame with a command buffer of its own, submits it and waits for the GPU,
    // so passes cannot overlap as they might within a whole frame.
    void Run(auto pass) {
        Frame frame{show.renderer->AcquireCommandBuffer(),
                    context,
                    show.GetScene(),
                    *show.resources,
                    textures,
                    {Width, Height}};
        pass(frame);
        frame.commandBuffer.Submit();
        glFinish();
    }

    Show<64>& show;
    // The members are initialised in the order they are declared, so the device scope and the read
    // lock are held before the context and the textures are made. They are given up in reverse,
    // after the textures and the exposure are gone.
    Device::Scope scope;
    Document::ReadTransactionLock reading;
    RenderingContext context;
    LiveTextures textures;
    Exposure exposure;
};

void DrawPassesAlone(benchmark::State& state) {
    Show<64>& show = Show<64>::Get();
    Passes passes(show);
    for (auto _ : state) {
        // These six share one signature and can stand in one list. The exposure and the smoothing
        // need an object or the target as well, so they follow as lambdas.
        for (auto pass : {DrawSurfaces, FindOpenness, LightSurfaces, DrawLuminousBodies, DrawHaze, AddBloom}) {
            passes.Run(pass);
        }
        passes.Run([&](Frame& frame) { passes.exposure.Apply(frame); });
        passes.Run([&](Frame& frame) { Smooth(frame, show.target); });
    }
}

void DrawHazeAlone(benchmark::State& state) {
    Passes passes(Show<64>::Get());
    for (auto _ : state) passes.Run(DrawHaze);
}

/// What the haze program computes, as its formulas say it and for every sample.
constexpr const char* PlainHaze = R"(
float GetPlainNoise(vec3 point) {
    float noise = GetNoise(point * 0.078125 + fogTime * vec3(-0.02, 0.05, 0.01)) +
                  0.9 * GetNoise(point.yxz * 0.1171875 + fogTime * vec3(-0.02, 0.02, -0.03)) +
                  0.81 * GetNoise(point.zyx * 0.2921875 + fogTime * vec3(0.05, 0.02, -0.02));
    return min(pow(4 * abs(0.369004 * noise), 2.5) + 0.1, 1);
}

float GetPlainHaze(vec3 point, float lampDistance) {
    float density = 0, noise = GetPlainNoise(point);
    for (int i = 0; i < smokeCount; ++i) {
        vec3 inBox = abs((smokeTransforms[i] * vec4(point, 1)).xyz);
        vec4 smoke = smokeParameters[i];
        vec3 shape = 1 - clamp((inBox - (1 - smoke.z)) / smoke.z, 0, 1);
        float plain = mix(smoke.y, 1, clamp((lampDistance - 25) * 0.01, 0, 1));
        density += shape.x * shape.y * shape.z * smoke.x * mix(noise, 0.5, plain);
    }
    return 0.01 * min(density, 1);
}

void AddPlainBeam(inout vec3 sum, uint beam, Ray ray) {
    vec2 segment = beams[beam].IsConeShape != 0 ? CrossCone(beam, ray) : CrossPyramid(beam, ray);
    if (segment.y <= max(segment.x, 0)) return;
    March march = GetMarch(ray, segment, beamSampleCount, 0.07);
    float level = max(float(beams[beam].MaskMapInvLodBase) - beamMaskTextureInvLod, 0);
    for (int i = 0; i < march.count; ++i) {
        vec3 point = ray.start + (march.first + march.step * i) * ray.direction;
        vec3 fromApex = point - beams[beam].Position.xyz;
        float range = length(fromApex), lensDistance = GetLensDistance(beam, fromApex, range);
        vec4 inShadowMap = vec4(point, 1) * beams[beam].ShadowTextureMatrixTranspose;
        vec4 inImage = vec4(point, 1) * beams[beam].ImageTextureMatrixTranspose;
        vec2 shadowPlace = inShadowMap.xy / inShadowMap.w;
        bool isLit = GetBeamVisibility(beam, shadowPlace, range) > 0.01 && inShadowMap.z > 0 &&
                     all(greaterThan(shadowPlace, vec2(0))) && all(lessThan(shadowPlace, vec2(1)));
        vec3 image = GetBeamImage(beam, inImage.xy / inImage.w, lensDistance, level);
        float phase = 0.40678 / pow(1.36 - 1.2 * dot(ray.direction, normalize(-fromApex)), 1.5);
        vec3 light = image * beams[beam].Color.rgb / ((lensDistance + 1) * (lensDistance + 1));
        light *= 23.3 * march.step * GetPlainHaze(point, lensDistance) * phase;
        if (isLit) sum += light;
    }
}

void main() {
    uvec2 tile = GetWholeTile(gl_FragCoord.xy / viewportSize);
    Ray ray;
    if (tile.y == 0 || !GetRay(ray)) discard;
    vec3 sum = vec3(0);
    for (uint i = 0; i < tile.y; ++i) AddPlainBeam(sum, clusterLights[tile.x + i], ray);
    target = vec4(sum, 1);
}
#endif
)";

// Builds a program from the first part of the real haze shader and PlainHaze, then draws with it
// what DrawHaze draws. PlainHaze calls functions such as CrossCone, GetMarch and GetBeamVisibility
// without defining them, so they have to come from the part that is kept.
void DrawPlainHaze(benchmark::State& state) {
    Passes passes(Show<64>::Get());
    const char* const defines[] = {"NO_TRANSP", "USE_SINGLE_APERTURE_ONLY", "DONT_USE_VORTEX"};
    // The 3 is the number of entries in defines and has to change with them.
    auto text = LoadShaderText(GetShaderResourceName("VolumetricBeamLightingFS", defines, 3));
    // Everything before AddBeam is kept, and PlainHaze supplies the rest with its own main. Its
    // closing #endif ends a condition that is still open at the cut. If AddBeam is renamed, the
    // search fails and the benchmark reports it instead of measuring something else.
    const size_t end = text ? text->find("void AddBeam(") : std::string::npos;
    if (end == std::string::npos) return state.SkipWithError("The program of the haze has changed");
    std::string error;
    // Compiled once, before the loop, so the time for that is not measured.
    const Ref<Shader> program = Shader::Create(passes.show.renderer->GetDevice(), ShaderKind::Fragment,
                                               text->substr(0, end) + PlainHaze, &error);
    if (!program) return state.SkipWithError(error.c_str());
    const LiveTextures& textures = passes.textures;
    for (auto _ : state) {
        passes.Run([&](Frame& frame) {
            for (const auto& group : frame.scene.GetLights().GetGroups()) {
                // One pass for each group of lights, at half the width and height, 640 by 360.
                // Blending adds the groups' light together; without it a later group would replace
                // the haze of an earlier one.
                RunPass(frame, {.program = program,
                                .inputs = {textures[HalfDepth], frame.resources.noise},
                                .parameters = GetVolumetricParameters(frame),
                                .target = textures[HalfHaze],
                                .size = frame.size / 2,
                                .blending = Blending::Add,
                                .lights = group->GetBuffer()});
            }
        });
    }
}

const ::Measure frame = ::Measure::AtMost("BeamFrame", 1.15, DrawFrame<64>, DrawPassesAlone);
const ::Measure haze = ::Measure::AtMost("BeamHaze", 0.75, DrawHazeAlone, DrawPlainHaze);
const ::Measure moving = ::Measure::AtMost("MovingLamp", 1.1, DrawMovingLamp, DrawFrame<64>);
// Twice the lamps with a limit of 2.1, so the cost may grow hardly faster than the number of
// beams.
const ::Measure more = ::Measure::AtMost("TwiceTheBeams", 2.1, DrawFrame<128>, DrawFrame<64>);

} // namespace
