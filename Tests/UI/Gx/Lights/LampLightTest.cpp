/*
 * Lights a floor and a wall with lamps and checks the result in two ways. ExpectStage renders the
 * scene through a ViewportRenderer into a window surface and compares the frame with the picture
 * of the given name. Look returns pixels as numbers, which other tests hold against photometric
 * formulas or against a second rendering that should look the same. Everything that shines adds to
 * a measurement, so loops that measure lamp by lamp remove each one before they add the next.
 */
#include "Core/Types/Random.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/Lights/StageFixture.h"
#include "UI/Gx/Picture.h"
#include "UI/Gx/ViewportRenderer.h"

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

/// A floor and a wall behind it.
class LampLight : public StageFixture {
  protected:
    void SetUp() override {
        AddBox(21, {0, -0.1f, 0}, {12, 0.2f, 8});
        AddBox(22, {0, 3, -4}, {12, 6, 0.2f});
    }

    void ExpectStage(const char* name, ViewportOptions options = {}) {
        auto view = SimulatorView::Create(project.get(), 1, {1, 2.5f, 11}, {0, 2.5f, 0});
        view->Widgets.Load(false);
        view->Type.Load(SimulatorView::Types::Live);
        // Without ambient light the picture shows only what the test itself lets shine.
        view->Camera->AmbientLighting.Load(0);
        ViewportRenderer viewport(*project, *resources);
        Device::Scope scope(renderer->GetDevice());
        // Locals are destroyed in reverse order, so the surface goes while the device scope is
        // still open. It has to stay below the scope.
        WindowSurface surface(*renderer);
        surface.Resize(640, 360);
        // Replaces whatever quality the caller has set; the other options pass through unchanged.
        options.quality = Quality::Medium;
        viewport.Render(surface.BeginFrame(), *view, options);
        ExpectPicture(surface.ReadFrame(), name);
    }

    /// What a camera right below the lamp sees of the floor.
    Vector4f GetLightBelow(float height) {
        // The eye is half a metre below the lamp, so that the lamp isn't in the way, and the tiny
        // shift of the target keeps the view from being exactly vertical. Pixel 32 of 64 lies at
        // the middle.
        return Look(*MakeView({0, height - 0.5f, 0}, {0, 0, 0.0001f}), {64, 64}).At(32, 32);
    }
};

TEST_F(LampLight, LooksLikeAStage) {
    AddHaze();
    AddBox(24, {0, 0.5f, 0}, {1, 1, 1});
    AddLamp({.angle = 15,
             .change =
                 [](Parameters& p) {
                     p.SlotFrames[0] = MakeFilter({1, 0.1f, 0.05f});
                 },
             .transformation = PlaceLamp({-4, 6, 1}, 0.3f, -0.8f)});
    AddLamp({.angle = 15,
             .change =
                 [](Parameters& p) {
                     p.SlotFrames[0] = MakeFilter({0.05f, 0.1f, 1});
                 },
             .transformation = PlaceLamp({4, 6, 1}, 0.3f, 0.8f)});
    AddLamp({.angle = 25, .transformation = PlaceLamp({0, 6, 0}, 0)});
    ExpectStage("Beams");
}

TEST_F(LampLight, LasersDrawInTheAir) {
    AddHaze();
    // A triangle and, beside it, a dot.
    using Vertex = Communication::Base::LaserImage::RawVertex;
    // Each vertex has a place and the color of the line that leads to it. The first two are black
    // and start at a corner, then red, green and blue close the triangle. The sixth moves unseen
    // to (0.9, 0.5), and the last lights up on the same spot, which makes the dot.
    const Vertex figure[] = {{0.3f, 0.3f, 0, 0, 0},      {0.3f, 0.3f, 0, 0, 0},   {0.6f, 0.3f, 255, 0, 0},
                             {0.45f, 0.6f, 0, 255, 0},   {0.3f, 0.3f, 0, 0, 255}, {0.9f, 0.5f, 0, 0, 0},
                             {0.9f, 0.5f, 255, 255, 255}};
    auto laser = Communication::Base::LaserImage::Create(16);
    laser->SetPoints(figure);
    Ref<LightBeam> lamp = MakeLamp({.angle = 40,
                                    .lumen = 3000,
                                    .source = {.apertureType = 0,
                                               .configurations = {{.DimA = 0.01f, .Cell = 1}},
                                               .emission = LightBeam::Emission::Laser},
                                    .transformation = PlaceLamp({0, 5, 0}, 0)});
    lamp->SetPictures(nullptr, laser);
    AddLamp(lamp);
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
    // The polished box reaches up to 0.02, so the mirror plane lies 5 mm above it and the two
    // don't share a depth.
    mirror->Transformation.Load(Matrix4f::Translation(0, 0.025f, 0));
    project->Objects.Insert(std::move(mirror));
    AddBox(24, {0, 0.5f, 0}, {1, 1, 1});
    AddLamp({.angle = 15, .transformation = PlaceLamp({-2, 5, 0}, 0.3f)});
    AddLamp({.angle = 15,
             .change =
                 [](Parameters& p) {
                     p.SlotFrames[0] = MakeFilter({0.05f, 0.1f, 1});
                 },
             .transformation = PlaceLamp({2, 5, 0}, -0.3f)});
    ExpectStage("LitMirror");
}

TEST_F(LampLight, ShinesOnAndThroughGlass) {
    AddHaze();
    Model::Base::Material glass(project.get());
    glass.BaseColor.Load(Core::Types::Color(60, 200, 90));
    glass.Transparency.Load(0.6f);
    glass.Tint.Load(1);
    AddBox(25, {0, 1.5f, 1}, {2, 3, 0.1f})->Material.SetMaterial(&glass, false);
    // Seen from the camera at z = 11, this lamp hangs behind the pane at z = 1 and the next one
    // before it.
    AddLamp({.angle = 25, .transformation = PlaceLamp({0, 6, 0}, 0)});
    AddLamp({.angle = 15, .transformation = PlaceLamp({0, 5, 6}, 0.9f)});
    ExpectStage("LitGlass");
}

TEST_F(LampLight, ShowsAsColoursHowMuchFallsOnAFocusPlane) {
    auto plane = Model::Base::FocusPlane::Create(project.get());
    Model::Base::FocusPlane* added = plane.get();
    project->Objects.Insert(std::move(plane));
    {
        Device::Scope scope(renderer->GetDevice());
        GetScene().GetBodies().Add({.object = added, .body = added->Body.Get()});
    }
    // Six metres below, a cone of 40 degrees has a radius of 6 * tan(20 degrees) = 2.2 m. The
    // lamps are 1.5 m off the middle, so their light overlaps there and the map has to add it up.
    AddLamp({.angle = 40, .transformation = PlaceLamp({-1.5f, 6, 0}, 0)});
    AddLamp({.angle = 40, .transformation = PlaceLamp({1.5f, 6, 0}, 0)});
    ViewportOptions options;
    options.focusPlanes = ViewportOptions::FocusPlanes::Heatmap;
    options.showsAllFocusPlanes = true;
    ExpectStage("HeatMap", options);
}

TEST_F(LampLight, TheHeatMapSumsUpToTheLampsLumensAtAnyHeight) {
    auto plane = Model::Base::FocusPlane::Create(project.get());
    plane->Width.Load(30);
    plane->Depth.Load(30);
    project->Objects.Insert(std::move(plane));
    LampDescription batten, cluster;
    batten.source.configurations.clear();
    for (uint16_t i = 0; i < 12; ++i) {
        batten.source.configurations.push_back({.Center = {(float(i) - 5.5f) / 12, 0}, .DimA = 0.07f, .Cell = 1});
    }
    cluster.source.configurations.clear();
    for (float x : {-0.05f, 0.05f}) {
        for (float y : {-0.05f, 0.05f})
            cluster.source.configurations.push_back({.Center = {x, y}, .DimA = 0.08f, .Cell = 1});
    }
    // Only the profile makes the light of several lenses round.
    Ref<Model::Base::PhotometricDataImage> disc = new Model::Base::PhotometricDataImage;
    disc->identifier = Core::Types::Uuid::Create();
    // A disc that just fits into a square covers Pi / 4 of it. This has to agree with the pixels
    // filled in below, where 255 counts as 1.
    disc->mean = Pi / 4;
    for (uint32_t i = 0; i < disc->Size * disc->Size; ++i) {
        const float radius = float(disc->Size) / 2, x = float(i % disc->Size), y = float(i / disc->Size);
        disc->pixels.push_back(std::hypot(x + 0.5f - radius, y + 0.5f - radius) < radius ? 255 : 0);
    }
    for (LampDescription lamp : {LampDescription(), batten, cluster}) {
        lamp.change = [&](Parameters& p) {
            p.MaxZoomPhotometry.EdgeImage = p.MaxZoomPhotometry.OuterImage = disc;
            // Both ends of the zoom get the same profile, so it doesn't matter where the zoom
            // stands. The copy has to come after the images are set.
            p.MinZoomPhotometry = p.MaxZoomPhotometry;
        };
        for (float height : {1.0f, 6.0f}) {
            lamp.transformation = Matrix4f::Translation(0, height, 0);
            Prop* object = AddLamp(lamp);
            const Seen seen =
                Look(*MakeView({0, 4, 0}, {0, 0, 0.0001f}), {256, 256}, Quality::Offline, LiveTexture::HeatMap);
            // Two points a metre apart in x are projected, and one over their distance in pixels
            // is the width of a pixel in metres. If they are 25 pixels apart, a pixel is 0.04 m
            // wide and covers 0.0016 m2. Lux times this area, summed over the picture, gives
            // lumens, provided that the picture holds all of the light.
            const float pixel =
                1 / std::abs(seen.context.ProjectToScreen({1, 0, 1})->x - seen.context.ProjectToScreen({})->x);
            float sum = 0;
            for (const Vector4f& lux : seen.pixels) sum += lux.x * pixel * pixel;
            EXPECT_NEAR(sum, lamp.lumen, lamp.lumen * 0.05f)
                << lamp.source.configurations.size() << " lenses from " << height;
            project->Objects.Remove(object);
        }
    }
}

TEST_F(LampLight, LensesGlowAlsoWhereTheyThrowNoLight) {
    auto getGlow = [&](LightBeam::Emission emission) {
        LampDescription lamp = {.transformation = Matrix4f::Translation(0, 4, 0)};
        lamp.source.emission = emission;
        Prop* object = AddLamp(lamp);
        // Looks up at the lens from half a metre beside the lamp's axis. What the camera sees is
        // the lens itself, which has to be as bright with Emission::None, when nothing is thrown
        // on the stage.
        const float light = Look(*MakeView({0.5f, 3, 0}, {0, 4, 0}), {64, 64}).At(32, 32).y;
        project->Objects.Remove(object);
        return light;
    };
    const float lit = getGlow(LightBeam::Emission::Light);
    EXPECT_GT(lit, 0);
    EXPECT_NEAR(getGlow(LightBeam::Emission::None), lit, lit * 0.1f);
}

bool IsFinite(const Core::Types::Composite::Vector4f& p) {
    // Leaves out w, so the tests that use this say nothing about alpha.
    return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z);
}

/// A single number that isn't finite would spread over the picture and stay in the exposure.
TEST_F(LampLight, StaysFiniteWhateverTheSceneHolds) {
    for (int i = 0; i < 5; ++i) AddHaze();
    // The mirrors lie over each other, a millimetre apart, and one of them has no width and so no
    // area.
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
    // Each lamp has one extreme: a cone without width, no light at all, a cone as wide as a half
    // space, a billion lumens, and a matrix that squeezes everything into one point and so has no
    // inverse.
    const LampDescription lamps[] = {
        {.angle = 0}, {.lumen = 0}, {.angle = 180}, {.lumen = 1e9f}, {.transformation = Matrix4f::Scaling(0, 0, 0)}};
    for (const LampDescription& lamp : lamps) AddLamp(lamp);
    EXPECT_TRUE(
        std::ranges::all_of(Look(*MakeView({1, 2.5f, 11}, {0, 2.5f, 0}), {64, 64}, Quality::Minimal).pixels, IsFinite));
    // The same scene also goes through a whole viewport. There the check is not on the pixels but
    // on the device, which must report no error.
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

TEST_F(LampLight, TakesMoreLensesAndPointsThanItCanShow) {
    AddHaze();
    LampDescription many;
    many.source.configurations.assign(600, {.Center = {}, .DimA = 0.01f, .DimB = 0, .DimC = 0, .DimD = 0, .Cell = 1});
    AddLamp(many);
    std::vector<Communication::Base::LaserImage::RawVertex> points(100000, {0.5f, 0.5f, 255, 255, 255});
    // Every second point moves to an x between 0 and 0.998 while those between stay at 0.5, so
    // nearly all neighbours lie apart and the 100000 points make about as many lines.
    for (size_t i = 0; i < points.size(); i += 2) points[i].x = float(i % 1000) / 1000;
    auto figure = Communication::Base::LaserImage::Create(uint32_t(points.size()));
    figure->SetPoints(points);
    LampDescription laser;
    laser.source.emission = LightBeam::Emission::Laser;
    Ref<LightBeam> beam = MakeLamp(laser);
    beam->SetPictures(nullptr, figure);
    AddLamp(beam);
    EXPECT_TRUE(
        std::ranges::all_of(Look(*MakeView({1, 2.5f, 11}, {0, 2.5f, 0}), {64, 64}, Quality::Minimal).pixels, IsFinite));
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
        Prop* object = AddLamp(beam);
        // A cone with the full angle a covers 2 Pi (1 - cos(a / 2)), which equals 4 Pi sin(a / 4)
        // squared. For 20 degrees that is 0.0955 sr, so 10000 lm give about 104800 cd. At 8 m,
        // with the metre added to the distance, this makes 104800 / 81 = 1293 lux.
        const float solidAngle = 4 * Pi * std::pow(std::sin(lamp.angle * Pi / 180 / 4), 2.0f);
        const float illuminance = lamp.lumen / solidAngle / ((lamp.height + 1) * (lamp.height + 1));
        const Vector4f light = GetLightBelow(lamp.height);
        // White as screens have it is a little bluish in ACEScg. The faint gloss of any surface is not.
        const Vector3f white = {0.98037f, 0.97222f, 1.08972f};
        auto getRatio = [&](float seen, float white, float color) {
            // A matt surface sends back the illuminance times its reflectance / Pi, here also
            // times the filter's color, so the ratio is 1 if the rendering agrees. The parameter
            // `white` is a single component and hides the vector outside.
            return seen / (illuminance * (white + 0.04f) / Pi * color);
        };
        // The textures on the way have 6 bits for the fraction of red and green, 5 for blue.
        EXPECT_NEAR(getRatio(light.x, white.x, lamp.color.x), 1, 0.03f);
        EXPECT_NEAR(getRatio(light.y, white.y, lamp.color.y), 1, 0.03f);
        EXPECT_NEAR(getRatio(light.z, white.z, lamp.color.z), 1, 0.05f);
        project->Objects.Remove(object);
    }
}

TEST_F(LampLight, FiltersWhatAllCellsShineHoweverTheyDiffer) {
    for (float other : {1.0f, 0.5f, 0.0f}) {
        LampDescription lamp = {.transformation = Matrix4f::Translation(0, 4, 0)};
        lamp.source.configurations = {{.Center = {-0.2f, 0}, .DimA = 0.1f, .Cell = 1},
                                      {.Center = {0.2f, 0}, .DimA = 0.1f, .Cell = 2}};
        lamp.change = [&](Parameters& p) {
            // The second cell goes from white to black while both cells shine through the same red
            // filter. That lets no blue through, so z has to be exactly 0 and not just small.
            p.SlotFrames[0] = MakeFilter({1, 0, 0});
            p.CellColors[1] = {other, other, other};
            p.UsedCellCount = 2;
        };
        Prop* object = AddLamp(lamp);
        const Vector4f light = GetLightBelow(4);
        EXPECT_GT(light.x, 0) << other;
        EXPECT_EQ(light.z, 0) << other;
        project->Objects.Remove(object);
    }
}

TEST_F(LampLight, ABallThrowsShadowsToAllSides) {
    const Vector3f ball = {0, 50, 0};
    Ref<Model::Base::LightSphere> sphere = new Model::Base::LightSphere(true);
    sphere->SetParameters({Matrix4f::Translation(ball), {1, 1, 1}, 100000, 0.1f});
    // The box that carries the sphere is 150 m below the ball, where it can't throw a shadow on
    // the walls.
    GetScene().GetLights().SetSphere(*AddBox(23, {0, -100, 0}, {0.1f, 0.1f, 0.1f}), sphere);
    // Before each wall something stands aside, but never opposite to what stands before the other one.
    const struct {
        Vector3f to, aside, wall;
    } axes[] = {{{1, 0, 0}, {0, 1, 0}, {0.1f, 8, 8}},
                {{0, 1, 0}, {0, 0, 1}, {8, 0.1f, 8}},
                {{0, 0, 1}, {1, 0, 0}, {8, 8, 0.1f}}};
    uint32_t key = 30;
    for (const auto& [to, aside, wall] : axes) {
        for (float side : {-1.0f, 1.0f}) {
            AddBox(key, ball + to * (6 * side), wall);
            AddBox(40, ball + to * (2 * side) + aside, {0.8f, 0.8f, 0.8f});
        }
        // The two walls of an axis have the same size and share a key; the next axis has another
        // size and gets a new one.
        ++key;
    }
    for (const auto& [to, aside, wall] : axes) {
        for (float side : {-1.0f, 1.0f}) {
            auto getLight = [&](float distance) {
                // The obstacle stands 2 m out and 1 m aside, and the wall is three times as far,
                // so the middle of the shadow lies 3 m aside. At -3 m the same wall is lit from
                // the same distance, which gives the measure.
                const Vector3f place = ball + to * (6 * side) + aside * distance;
                // One metre before the wall and so beyond the obstacle, which ends 2.4 m from the
                // ball. The small shift keeps the view from being exactly vertical at the walls
                // above and below.
                const Vector3f eye = place - to * side + Vector3f{0.001f, 0, 0.001f};
                return Look(*MakeView(eye, place), {16, 16}).At(8, 8).y;
            };
            EXPECT_LT(getLight(3), getLight(-3) * 0.05f) << to.x * side << ' ' << to.y * side << ' ' << to.z * side;
        }
    }
}

/// All that leaves the lens arrives on the floor, however the lamp shapes it.
TEST_F(LampLight, LosesNoLightOnTheWay) {
    using Model::Base::GoboFacets;
    const FrameDescription prism = {.kind = FrameDescription::Kind::Gobo,
                                    .goboType = 12,
                                    .facets = new GoboFacets({{.offset = 1}, {.offset = 1, .direction = Pi}})};
    // Zoom 0 stands for the values of MaxZoomPhotometry and zoom 1 for those of MinZoomPhotometry.
    // Between them the lumens blend, so half way from 10000 to 5000 the lamp has to give 7500.
    const struct {
        float zoom, lumen;
        FrameDescription frame = {};
    } cases[] = {{0, 10000}, {0.5f, 7500}, {1, 5000}, {1, 10000}, {1, 5000, prism}};
    constexpr float Height = 4;
    for (const auto& lamp : cases) {
        Prop* object = AddLamp({.change =
                                    [&](Parameters& p) {
                                        p.Zoom = lamp.zoom;
                                        p.MaxZoomPhotometry.EdgeAngle = p.MaxZoomPhotometry.OuterAngle = 40;
                                        p.MinZoomPhotometry.EdgeAngle = p.MinZoomPhotometry.OuterAngle = 12;
                                        p.MaxZoomPhotometry.Lumen = 10000;
                                        p.MinZoomPhotometry.Lumen = lamp.zoom < 1 ? 5000 : lamp.lumen;
                                        p.SlotFrames[0] = lamp.frame;
                                    },
                                .transformation = Matrix4f::Translation(0, Height, 0)});
        const Seen seen = Look(*MakeView({0, 3.5f, 0}, {0, 0, 0.0001f}), {256, 256});
        const Vector3f corner = *seen.context.ProjectToScreen({1, 0, 1}), center = *seen.context.ProjectToScreen({});
        const float pixel = 1 / std::abs(corner.x - center.x);
        // The last instance is the lamp of this round, as the one before has been removed.
        const auto& beam = *GetScene().GetLights().GetInstances().back()->beams.front();
        float sum = 0;
        for (uint32_t y = 0; y < 256; ++y) {
            for (uint32_t x = 0; x < 256; ++x) {
                const float aside = std::hypot(float(x) + 0.5f - 128, float(y) + 0.5f - 128) * pixel;
                const float height = Height + beam.GetApexOffset(), distance = std::hypot(aside, height);
                // The ray from the apex to the floor crosses the level of the lens, and by similar
                // triangles Height / height of it lies below. With an apex 1 m above the lens, 4 /
                // 5 of the ray would count.
                const float fromLens = distance * Height / height;
                // Light grows weaker with the distance from the lens plus a metre, but spreads from the apex.
                const float strength = (fromLens + 1) / distance;
                // Turns the light seen back into illuminance, with the green part of white and the
                // gloss as in IlluminatesAsPhotometryHasIt. The square of `strength` replaces the
                // lamp's own falloff by the inverse square from the apex, and the square of
                // `pixel` is the area in m2, so the sum is in lumens.
                sum += seen.At(x, y).y * Pi / (0.97222f + 0.04f) * strength * strength * pixel * pixel;
            }
        }
        EXPECT_NEAR(sum, lamp.lumen, lamp.lumen * (lamp.frame.facets ? 0.06f : 0.03f)) << lamp.zoom;
        project->Objects.Remove(object);
    }
}

TEST_F(LampLight, ListsLeaveOutOnlyLampsThatDontReach) {
    AddHaze();
    // The fixed seed gives the same lamps and views in each run, so that a failure can be
    // repeated.
    Core::Types::Random random(7);
    auto pick = [&](float from, float to) { return from + (to - from) * float(random.Next() % 1000) / 1000; };
    for (int i = 0; i < 24; ++i) {
        const bool isBlack = i % 7 == 0;
        LampDescription lamp = {.angle = pick(5, 60),
                                .change =
                                    [&](Parameters& p) {
                                        if (isBlack) p.IntensityScale = 0;
                                    },
                                .transformation =
                                    PlaceLamp({pick(-5, 5), pick(2, 6), pick(-3, 4)}, pick(-1, 1), pick(-3, 3))};
        // The different remainders mix the states: lamps 0, 7, 14 and 21 are black, every fifth
        // throws no light and every sixth is hidden. Lit and visible lamps are therefore not the
        // same set.
        lamp.source.throwsLight = i % 5 != 0;
        AddLamp(lamp)->Hidden.Load(i % 6 == 0);
    }
    for (int i = 0; i < 3; ++i) {
        auto view = MakeView({pick(-6, 6), pick(1, 6), pick(3, 10)}, {pick(-2, 2), pick(0, 3), 0});
        const Seen seen = Look(*view, {128, 72});
        // The lists stay as they are while the view does.
        for (const auto& group : GetScene().GetLights().GetGroups()) {
            if (!group->HasLitMember()) continue;
            std::vector<uint32_t> all;
            uint32_t place = 0;
            for (const LightBeamInstance* beam : group->GetBeams()) {
                // An index counts the visible lamps of the group, but only lit ones are listed.
                // For a visible dark lamp, a lit one, a hidden one and another lit one the list is
                // 1, 2.
                if (beam->IsLit()) all.push_back(place);
                place += beam->IsVisible();
            }
            // Each range starts at 0 and spans the whole list, so every tile considers every lit
            // lamp. The second Look below works with these lists and must give exactly the same
            // pixels; a difference means that the first lists left out a lamp that reaches.
            const std::vector<LightClusterGrid::Range> ranges(
                (LightClusterGrid::Slices + 1) * LightClusterGrid::TileCount, {0, uint32_t(all.size())});
            Device::Scope scope(renderer->GetDevice());
            group->GetBuffer()->clusterTileData->Write(ranges.data(), uint32_t(std::span(ranges).size_bytes()));
            group->GetBuffer()->clusterLightIndexList->Write(all.data(), uint32_t(std::span(all).size_bytes()));
        }
        auto isSame = [](const Vector4f& a, const Vector4f& b) { return a.x == b.x && a.y == b.y && a.z == b.z; };
        EXPECT_TRUE(std::ranges::equal(Look(*view, {128, 72}).pixels, seen.pixels, isSame)) << i;
    }
}

/// Haze before a pillar and a pane of glass, drawn at a quarter of the size and at the whole one.
TEST_F(LampLight, LooksTheSameWithCoarseHaze) {
    AddHaze();
    Model::Base::Material glass(project.get());
    glass.BaseColor.Load(Core::Types::Color(60, 200, 90));
    glass.Transparency.Load(0.6f);
    glass.Tint.Load(1);
    AddBox(25, {2.5f, 1.5f, 1}, {2, 3, 0.1f})->Material.SetMaterial(&glass, false);
    AddBox(26, {-1, 2, 2}, {0.3f, 4, 0.3f});
    AddLamp({.angle = 25, .transformation = PlaceLamp({-3, 5, 0}, 0, 0)});
    AddLamp({.angle = 15, .transformation = PlaceLamp({4, 5, 3}, 0.9f, -1)});
    auto view = MakeView({1, 2.5f, 9}, {0, 2.5f, 0});
    const Seen fine = Look(*view, {320, 184}), coarse = Look(*view, {320, 184}, Quality::High);
    double sum = 0, difference = 0;
    for (size_t i = 0; i < fine.pixels.size(); ++i) {
        sum += fine.pixels[i].y;
        // Absolute values, so that places too bright and places too dark don't cancel out.
        // Together they may make up 3% of the light in the fine picture.
        difference += std::abs(fine.pixels[i].y - coarse.pixels[i].y);
    }
    EXPECT_LT(difference, 0.03 * sum);
}

/// Few samples of the light along each ray must not show, whatever there is to miss.
TEST_F(LampLight, LooksLikeAStillWhileItIsLive) {
    AddHaze(1);
    const auto bars = Core::Imaging::Image::CreateWithNewId(256, 256, false);
    for (uint32_t i = 0; i < 256 * 256; ++i) {
        // As 256 is a multiple of 32, the remainder is the same in every row, which gives upright
        // stripes of 16 pixels.
        const uint8_t light = i % 32 < 16 ? 255 : 0;
        bars->GetPixels()[i] = {light, light, light};
    }
    LampDescription gobo = {.angle = 5, .transformation = PlaceLamp({0, 12, 0}, 0)};
    gobo.change = [&](Parameters& p) { p.SlotFrames[0] = {.kind = FrameDescription::Kind::Gobo, .image = bars}; };
    LampDescription batten = {.angle = 6, .transformation = PlaceLamp({0, 6, 0}, 0)};
    batten.source.configurations.clear();
    for (uint16_t i = 0; i < 10; ++i) {
        // The centres run from -0.45 to 0.45, and each lens has a cell of its own, from 1 to 10.
        batten.source.configurations.push_back(
            {.Center = {0.1f * float(i) - 0.45f, 0}, .DimA = 0.07f, .Cell = uint16_t(i + 1)});
    }
    const struct {
        const char* name;
        LampDescription lamp;
        PictureSize size;
        Quality quality;
        Vector3f eye, target;
        double limit;
    } cases[] = {
        {"flood",
         {.angle = 110, .transformation = PlaceLamp({0, 6, -2}, -0.4f)},
         {432, 240},
         Quality::AutomaticPerformance,
         {0, 2, 12},
         {0, 3, 0},
         0.18},
        {"gobo", gobo, {640, 360}, Quality::High, {0, 8, 25}, {0, 8, 0}, 0.1},
        {"batten", batten, {640, 360}, Quality::High, {0.5f, 5, 2.5f}, {0, 5.2f, 0}, 0.127},
    };
    for (const auto& [name, lamp, size, quality, eye, target, limit] : cases) {
        Prop* object = AddLamp(lamp);
        auto view = MakeView(eye, target);
        const Seen still = Look(*view, size), live = Look(*view, size, quality);
        // What is finer than a block may blur, and the whole may be a little brighter or darker.
        constexpr uint32_t BlockSize = 8;
        // The sizes above are multiples of 8, such as 640 / 8 = 80 and 360 / 8 = 45. With a
        // remainder the index below would lead into the wrong block or past the end.
        const uint32_t columns = size.width / BlockSize, rows = size.height / BlockSize;
        std::vector<double> more(columns * rows);
        double sum = 0, falseBorders = 0;
        for (uint32_t y = 0; y < size.height; ++y) {
            for (uint32_t x = 0; x < size.width; ++x) {
                sum += still.At(x, y).y;
                // Keeps the sign, so that light which only moves within a block cancels out. Pixel
                // (17, 9) of a picture 640 wide goes to block 1 * 80 + 2 = 82.
                more[y / BlockSize * columns + x / BlockSize] += live.At(x, y).y - still.At(x, y).y;
            }
        }
        for (size_t i = columns; i < more.size(); ++i) {
            // Compares the error of a block with that of the block before it and of the one above,
            // which is why the loop starts in the second row. An error alike in all blocks adds
            // nothing, while one that jumps between neighbours, as a false edge does, counts in
            // full.
            falseBorders += std::abs(more[i] - more[i - 1]) + std::abs(more[i] - more[i - columns]);
        }
        EXPECT_LT(falseBorders, limit * sum) << name;
        project->Objects.Remove(object);
    }
}

} // namespace
} // namespace UI::Gx
