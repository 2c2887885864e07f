#include "Model/Base/FocusPlane.h"
#include "Model/Base/ReflectionPlane.h"
#include "Model/Base/Smoke.h"
#include "UI/Gx/Lights/Lamps.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Passes/Passes.h"
#include "UI/Gx/Picture.h"
#include "UI/Gx/SceneFixture.h"
#include "UI/Gx/ViewportRenderer.h"
#include "UI/Gx/WindowSurface.h"

#include <numbers>

namespace UI::Gx {
namespace {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::FrameDescription;
using Model::Base::LightBeam;
using Model::Base::SimulatorView;
using Parameters = Model::Base::LightBeamRealTimeParameters;

constexpr float Pi = std::numbers::pi_v<float>;

/// A floor and a wall behind it, matt and white.
class LampLight : public SceneFixture {
  protected:
    void SetUp() override {
        AddBox(21, {0, -0.1f, 0}, {12, 0.2f, 8});
        AddBox(22, {0, 3, -4}, {12, 6, 0.2f});
    }

    Prop* AddBox(uint32_t key, const Vector3f& position, const Vector3f& size) {
        auto prop = std::make_unique<Prop>(project.get());
        Prop* added = prop.get();
        ShareGeometry(*added->Body.Get(), Model::Base::GeometryKey(key), [&](auto& builder) { builder.AddBox(size); });
        added->Transformation.Load(Matrix4f::Translation(position));
        project->Objects.Insert(std::move(prop));
        Device::Scope scope(renderer->GetDevice());
        GetScene().GetBodies().Add({.object = added,
                                    .body = added->Body.Get(),
                                    .material = &added->Material,
                                    .color = &White,
                                    .roughness = 1});
        return added;
    }
    void AddLamp(const LampDescription& description) {
        Ref<LightBeam> lamp = MakeLamp(description);
        GetScene().GetLights().SetBeams(*AddBox(23, {0, -100, 0}, {0.1f, 0.1f, 0.1f}), std::span(&lamp, 1));
    }
    void AddHaze() {
        auto smoke = Model::Base::Smoke::Create(project.get());
        smoke->Width.Load(30);
        smoke->Height.Load(20);
        smoke->Depth.Load(30);
        smoke->Variation.Load(0);
        project->Objects.Insert(std::move(smoke));
    }

    void ExpectStage(const char* name, ViewportOptions options = {}) {
        auto view = SimulatorView::Create(project.get(), 1, {1, 2.5f, 11}, {0, 2.5f, 0});
        view->Widgets.Load(false);
        view->Type.Load(SimulatorView::Types::Live);
        view->Camera->AmbientLighting.Load(0);
        ViewportRenderer viewport(*project, *resources);
        Device::Scope scope(renderer->GetDevice());
        WindowSurface surface(*renderer);
        surface.Resize(640, 360);
        options.quality = Quality::Medium;
        viewport.Render(surface.BeginFrame(), *view, options);
        ExpectPicture(surface.ReadFrame(), name);
    }

    /// What a camera right below the lamp sees of the floor, before it is exposed.
    Vector3f GetLightBelow(float height) {
        auto view = SimulatorView::Create(project.get(), 1, {0, height - 0.5f, 0}, {0, 0, 0.0001f});
        view->Widgets.Load(false);
        view->Type.Load(SimulatorView::Types::Live);
        view->Camera->AmbientLighting.Load(0);
        view->Camera->FillLighting.Load(false);
        ProjectRenderer& scene = PrepareScene();
        Device::Scope scope(renderer->GetDevice());
        Model::Base::Document::ReadTransactionLock reading(project.get());
        ViewportOptions options;
        options.quality = Quality::Offline;
        RenderingContext context = RenderingContext::Create(*view, options, 64, 64);
        LiveTextures textures;
        EXPECT_TRUE(textures.Fit(*renderer, {64, 64}, {.isOffline = true, .hasTransparentBodies = true}));
        Frame frame{renderer->AcquireCommandBuffer(), context, scene, *resources, textures, {64, 64}};
        DrawScene(frame);
        frame.commandBuffer.Submit();
        uint16_t halfs[4] = {};
        EXPECT_TRUE(textures[LiveTexture::Light]->Read(std::as_writable_bytes(std::span(halfs)), 32, 32, 1, 1));
        auto toFloat = [](uint16_t half) {
            if ((half >> 10 & 31) == 31) return INFINITY;
            return std::ldexp(float(1024 + (half & 1023)), (half >> 10) - 25);
        };
        return {toFloat(halfs[0]), toFloat(halfs[1]), toFloat(halfs[2])};
    }

    static constexpr Core::Types::Color White{255, 255, 255};
};

/// Turned from straight down about X, then about Y.
Matrix4f Place(const Vector3f& position, float tilt, float pan = 0) {
    return Matrix4f::RotationX(tilt) * Matrix4f::RotationY(pan) * Matrix4f::Translation(position);
}

FrameDescription MakeFilter(const Vector3f& color) {
    return {.kind = FrameDescription::Kind::Filter, .color = color};
}

TEST_F(LampLight, LooksLikeAStage) {
    AddHaze();
    AddBox(24, {0, 0.5f, 0}, {1, 1, 1});
    AddLamp({.angle = 15,
             .change =
                 [](Parameters& p) {
                     p.SlotFrames[0] = MakeFilter({1, 0.1f, 0.05f});
                 },
             .transformation = Place({-4, 6, 1}, 0.3f, -0.8f)});
    AddLamp({.angle = 15,
             .change =
                 [](Parameters& p) {
                     p.SlotFrames[0] = MakeFilter({0.05f, 0.1f, 1});
                 },
             .transformation = Place({4, 6, 1}, 0.3f, 0.8f)});
    AddLamp({.angle = 25, .transformation = Place({0, 6, 0}, 0)});
    ExpectStage("Beams");
}

TEST_F(LampLight, LasersDrawInTheAir) {
    AddHaze();
    // A triangle and, beside it, a dot.
    using Vertex = Communication::Base::LaserImage::RawVertex;
    const Vertex figure[] = {{0.3f, 0.3f, 0, 0, 0},      {0.3f, 0.3f, 0, 0, 0},   {0.6f, 0.3f, 255, 0, 0},
                             {0.45f, 0.6f, 0, 255, 0},   {0.3f, 0.3f, 0, 0, 255}, {0.9f, 0.5f, 0, 0, 0},
                             {0.9f, 0.5f, 255, 255, 255}};
    auto laser = Communication::Base::LaserImage::Create(16);
    laser->SetPoints(figure);
    Ref<LightBeam> lamp = MakeLamp({.angle = 40,
                                    .lumen = 30,
                                    .source = {.apertureType = 0,
                                               .configurations = {{.DimA = 0.01f, .Cell = 1}},
                                               .emission = LightBeam::Emission::Laser},
                                    .transformation = Place({0, 5, 0}, 0)});
    lamp->SetPictures(nullptr, laser);
    GetScene().GetLights().SetBeams(*AddBox(23, {0, -100, 0}, {0.1f, 0.1f, 0.1f}), std::span(&lamp, 1));
    ExpectStage("Laser");
}

TEST_F(LampLight, ShowsInMirrors) {
    AddHaze();
    Model::Base::Material polish(project.get());
    polish.BaseColor.Load(Core::Types::Color(150, 150, 150));
    polish.Roughness.Load(0.05f);
    polish.Metallic.Load(1);
    AddBox(26, {0, 0.01f, 0}, {10, 0.02f, 6})->Material.SetMaterial(&polish, false);
    auto mirror = Model::Base::ReflectionPlane::Create(project.get());
    mirror->Width.Load(10);
    mirror->Depth.Load(6);
    mirror->Transformation.Load(Matrix4f::Translation(0, 0.025f, 0));
    project->Objects.Insert(std::move(mirror));
    AddBox(24, {0, 0.5f, 0}, {1, 1, 1});
    AddLamp({.angle = 15, .transformation = Place({-2, 5, 0}, 0.3f)});
    AddLamp({.angle = 15,
             .change =
                 [](Parameters& p) {
                     p.SlotFrames[0] = MakeFilter({0.05f, 0.1f, 1});
                 },
             .transformation = Place({2, 5, 0}, -0.3f)});
    ExpectStage("LitMirror");
}

TEST_F(LampLight, ShinesOnAndThroughGlass) {
    AddHaze();
    Model::Base::Material glass(project.get());
    glass.BaseColor.Load(Core::Types::Color(60, 200, 90));
    glass.Transparency.Load(0.6f);
    glass.Tint.Load(1);
    AddBox(25, {0, 1.5f, 1}, {2, 3, 0.1f})->Material.SetMaterial(&glass, false);
    AddLamp({.angle = 25, .transformation = Place({0, 6, 0}, 0)});
    AddLamp({.angle = 15, .transformation = Place({0, 5, 6}, 0.9f)});
    ExpectStage("LitGlass");
}

TEST_F(LampLight, ShowsAsColoursHowMuchFallsOnAFocusPlane) {
    auto plane = Model::Base::FocusPlane::Create(project.get());
    plane->Transformation.Load(Matrix4f::Translation(0, 0.2f, 0));
    Model::Base::FocusPlane* added = plane.get();
    project->Objects.Insert(std::move(plane));
    {
        Device::Scope scope(renderer->GetDevice());
        GetScene().GetBodies().Add({.object = added, .body = added->Body.Get()});
    }
    AddLamp({.angle = 40, .transformation = Place({-1.5f, 6, 0}, 0)});
    AddLamp({.angle = 40, .transformation = Place({1.5f, 6, 0}, 0)});
    ViewportOptions options;
    options.focusPlanes = ViewportOptions::FocusPlanes::Heatmap;
    options.showsAllFocusPlanes = true;
    ExpectStage("HeatMap", options);
}

/// A single number that isn't finite would spread over the picture and stay in the exposure.
TEST_F(LampLight, StaysFiniteWhateverTheSceneHolds) {
    for (int i = 0; i < 5; ++i) AddHaze();
    for (int i = 0; i < 17; ++i) {
        auto mirror = Model::Base::ReflectionPlane::Create(project.get());
        mirror->Transformation.Load(Matrix4f::Translation(0, 0.001f * float(i), 0));
        if (i == 3) mirror->Width.Load(0);
        project->Objects.Insert(std::move(mirror));
    }
    Model::Base::Material glass(project.get());
    glass.Transparency.Load(1);
    glass.Frost.Load(1);
    glass.Roughness.Load(0);
    AddBox(25, {0, 1, 0}, {2, 0.1f, 2})->Material.SetMaterial(&glass, false);
    const LampDescription lamps[] = {
        {.angle = 0}, {.lumen = 0}, {.angle = 180}, {.lumen = 1e9f}, {.transformation = Matrix4f::Scaling(0, 0, 0)}};
    for (const LampDescription& lamp : lamps) AddLamp(lamp);
    const Vector3f light = GetLightBelow(3);
    EXPECT_TRUE(std::isfinite(light.x) && std::isfinite(light.y) && std::isfinite(light.z));
    ViewportRenderer viewport(*project, *resources);
    auto view = SimulatorView::Create(project.get(), 1, {1, 2.5f, 11}, {0, 2.5f, 0});
    view->Widgets.Load(false);
    view->Type.Load(SimulatorView::Types::Live);
    Device::Scope scope(renderer->GetDevice());
    WindowSurface surface(*renderer);
    surface.Resize(64, 64);
    ViewportOptions options;
    options.quality = Quality::AutomaticSimple;
    viewport.Render(surface.BeginFrame(), *view, options);
    EXPECT_TRUE(renderer->GetDevice().GetLastError().IsNull());
}

TEST_F(LampLight, IlluminatesAsPhotometryHasIt) {
    const struct {
        float lumen, angle, height;
        Vector3f color;
    } cases[] = {{10000, 20, 8, {1, 1, 1}}, {20000, 20, 8, {1, 1, 1}}, {10000, 60, 4, {1, 0.5f, 0.25f}}};
    for (const auto& lamp : cases) {
        Ref<LightBeam> beam = MakeLamp({.angle = lamp.angle,
                                        .lumen = lamp.lumen,
                                        .change = [&](Parameters& p) { p.SlotFrames[0] = MakeFilter(lamp.color); },
                                        .transformation = Matrix4f::Translation(0, lamp.height, 0)});
        Prop* object = AddBox(23, {0, -100, 0}, {0.1f, 0.1f, 0.1f});
        GetScene().GetLights().SetBeams(*object, std::span(&beam, 1));
        const float solidAngle = 4 * Pi * std::pow(std::sin(lamp.angle * Pi / 180 / 4), 2.0f);
        const float illuminance = lamp.lumen / solidAngle / ((lamp.height + 1) * (lamp.height + 1));
        const Vector3f light = GetLightBelow(lamp.height);
        // White as screens have it is a little bluish in ACEScg. The faint gloss of any surface is not.
        const Vector3f white = {0.98037f, 0.97222f, 1.08972f};
        auto getRatio = [&](float Vector3f::*component) {
            float reflected = (white.*component + 0.04f) / Pi;
            return light.*component / (illuminance * reflected * lamp.color.*component);
        };
        // The textures on the way have 6 bits for the fraction of red and green, 5 for blue.
        EXPECT_NEAR(getRatio(&Vector3f::x), 1, 0.03f);
        EXPECT_NEAR(getRatio(&Vector3f::y), 1, 0.03f);
        EXPECT_NEAR(getRatio(&Vector3f::z), 1, 0.05f);
        project->Objects.Remove(object);
    }
}

} // namespace
} // namespace UI::Gx
