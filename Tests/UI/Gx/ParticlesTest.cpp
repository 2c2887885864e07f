/*
 * Lets fire, gas and water run for a while on an invented clock and compares the brightness of
 * single pixels before and after. PassTime moves the clock and carries the live data into the
 * project, and Render then draws the view as it stands, so an effect needs both calls to be seen
 * at work. The camera's automatic exposure is off, as it would adapt to the flame and make two
 * pictures incomparable. Nearly all checks look at the pixel in the middle, row 45 and column 80
 * of 160 by 90.
 */
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/Lights/Lamps.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/SceneFixture.h"
#include "UI/Gx/ViewportRenderer.h"

namespace UI::Gx {

using namespace Model::Base;
using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;

namespace {

class ParticlesTest : public SceneFixture {
  protected:
    void SetUp() override {
        view = SimulatorView::Create(project.get(), 1, {0, 1.5f, 8}, {0, 1.5f, 0});
        view->Type.Load(SimulatorView::Types::Live);
        view->Camera->AutomaticExposure.Load(false);
        viewport = std::make_unique<ViewportRenderer>(*project, *resources);
    }
    EffectFixture* AddEffect(EffectFixture::Effects type) {
        project->Objects.Insert(std::make_unique<EffectFixture>(project.get(), type));
        // The project owns the effect now; it is found again as the last object, which relies on
        // Insert appending.
        auto* effect = static_cast<EffectFixture*>(project->Objects[project->Objects.GetCount() - 1]);
        effect->SetControl(FixtureControl::MotionRotation, 0, 1, false, nullptr);
        effect->Diameter.Set(0.3f);
        return effect;
    }
    void PassTime(uint32_t milliseconds) {
        // Goes in steps of 20 ms, so 800 ms are 40 updates. A time that is no multiple of 20 is
        // rounded up: 50 becomes 60.
        for (uint32_t end = now + milliseconds; now < end;) {
            manager.SetFixedTime(now += 20);
            manager.Update();
            manager.ApplyLiveData(*project);
        }
    }
    Ref<Image> Render() {
        Device::Scope scope(renderer->GetDevice());
        WindowSurface surface(*renderer);
        surface.Resize(160, 90);
        isMoving = viewport->Render(surface.BeginFrame(), *view, {});
        return surface.ReadFrame();
    }
    // From 0 for black to 765 for white.
    static int Brightness(Color color) { return color.red + color.green + color.blue; }

    Model::RealTime::RealTimeManager manager;
    std::unique_ptr<SimulatorView> view;
    std::unique_ptr<ViewportRenderer> viewport;
    uint32_t now = 1000;
    bool isMoving = false;
};

TEST_F(ParticlesTest, AFlameShinesInTheDark) {
    // Taken before there is a flame, as the measure for all that follows.
    Ref<Image> before = Render();
    EffectFixture* flame = AddEffect(EffectFixture::Effects::Fire);
    PassTime(800);
    Ref<Image> burning = Render();
    EXPECT_TRUE(isMoving);
    Color center = burning->GetRow(45)[80], corner = burning->GetRow(5)[5];
    EXPECT_GT(Brightness(center), Brightness(before->GetRow(45)[80]) + 100);
    EXPECT_GT(center.red, center.blue);
    EXPECT_LT(std::abs(Brightness(corner) - Brightness(before->GetRow(5)[5])), 60) << "but for its glow";

    flame->Hidden.Set(true);
    // No time passes here: hiding alone has to bring back the first picture.
    EXPECT_LT(std::abs(Brightness(Render()->GetRow(45)[80]) - Brightness(before->GetRow(45)[80])), 10);
}

TEST_F(ParticlesTest, AFlameShowsItsWholeSizeInAMirror) {
    // Looks down at 45 degrees. The middle ray meets the floor at z = 2 and, mirrored, rises to a
    // height of 1.5 at z = 0.5, where the flame is placed. The middle pixel therefore shows the
    // flame by its reflection, not directly.
    view = SimulatorView::Create(project.get(), 1, {0, 4, 6}, {0, 0, 2});
    view->Type.Load(SimulatorView::Types::Live);
    view->Camera->AutomaticExposure.Load(false);
    Material polish(project.get());
    polish.Roughness.Load(0.05f);
    polish.Metallic.Load(1);
    Prop* floor = AddCube();
    floor->Material.SetMaterial(&polish, false);
    floor->Transformation.Load(Matrix4f::Scaling(8, 0.01f, 8));
    auto mirror = ReflectionPlane::Create(project.get());
    mirror->Width.Load(8);
    mirror->Depth.Load(8);
    mirror->Transformation.Load(Matrix4f::Translation(0, 0.01f, 0));
    project->Objects.Insert(std::move(mirror));
    const int before = Brightness(Render()->GetRow(45)[80]);
    AddEffect(EffectFixture::Effects::Fire)->Transformation.Set(Matrix4f::Translation(0, 0, 0.5f));
    PassTime(800);
    EXPECT_GT(Brightness(Render()->GetRow(45)[80]), before + 100);
}

TEST_F(ParticlesTest, GasShowsTheLightAroundIt) {
    AddEffect(EffectFixture::Effects::Gas);
    PassTime(500);
    int dark = Brightness(Render()->GetRow(45)[80]);
    // Only the ambient light changes between the two pictures, and no time passes, so the gas
    // itself is the same in both.
    view->Camera->AmbientLighting.Set(1, false);
    EXPECT_GT(Brightness(Render()->GetRow(45)[80]), dark + 30);
}

TEST_F(ParticlesTest, ShowsWhetherAFlameBurnsBeforeGlassOrBehindIt) {
    AddEffect(EffectFixture::Effects::Fire);
    PassTime(800);
    // A flame so bright that it turns white would have as much blue as red, and the comparisons
    // below could not tell anything.
    view->Camera->ExposureAdjustment.Set(-4, false);
    Material glass(project.get());
    glass.BaseColor.Load(Color(20, 20, 255));
    glass.Transparency.Load(0.9f);
    glass.Tint.Load(1);
    Prop* pane = AddCube({0, 1.5f, 0});
    pane->Material.SetMaterial(&glass, false);
    auto getFlame = [&](float z) {
        // The camera stands at z = 8 and the flame at 0, so a pane at -2 is behind the flame and
        // one at 2 is in front of it. Scaling comes first and leaves that distance as it is.
        pane->Transformation.Set(Matrix4f::Scaling(6, 6, 0.01f) * Matrix4f::Translation(0, 1.5f, z), false);
        return Render()->GetRow(45)[80];
    };
    // Named after the flame's place, not the pane's: the blue glass takes away red only when the
    // flame is behind it.
    const Color before = getFlame(-2), behind = getFlame(2);
    EXPECT_GT(before.red, before.blue + 30);
    EXPECT_GT(before.red, behind.red + 30);
}

TEST_F(ParticlesTest, LampsLightGasAndWater) {
    Ref<Model::Base::LightBeam> lamp = MakeLamp({.lumen = 100000, .transformation = Matrix4f::Translation(0, 6, 0)});
    GetScene().GetLights().SetBeams(*AddCube({0, -100, 0}), std::span(&lamp, 1));
    view->Camera->AmbientLighting.Set(0, false);
    for (EffectFixture::Effects type : {EffectFixture::Effects::Gas, EffectFixture::Effects::Water}) {
        // Measured anew for each effect; the previous one has been removed at the end of its turn.
        const int before = Brightness(Render()->GetRow(45)[80]);
        EffectFixture* effect = AddEffect(type);
        PassTime(1000);
        Ref<Image> lit = Render();
        EXPECT_GT(Brightness(lit->GetRow(45)[80]), before + 30);
        EXPECT_LT(Brightness(lit->GetRow(45)[5]), 30) << "beside the jet";
        project->Objects.Remove(effect);
    }
}

} // namespace
} // namespace UI::Gx
