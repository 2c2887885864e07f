/*
 * Measures the light that reaches a white floor from things other than a lamp's direct beam:
 * glowing panels, and what comes back of a lamp that shines upwards. GetLightAt looks down on one
 * place of the floor with fill lighting switched on and returns the green part of the middle
 * pixel. The tests compare this with a computed value or with another measurement of the same
 * scene.
 */
#include "Model/Base/Geometry/ImageStore.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Lights/StageFixture.h"

namespace UI::Gx {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Wizards::Panel;

/// A white floor under whatever throws light back.
class FillLightsTest : public StageFixture {
  protected:
    void SetUp() override { AddBox(21, {0, -0.1f, 0}, {40, 0.2f, 40}); }

    static constexpr Core::Types::Color Black{0, 0, 0};

    float GetLightAt(const Vector3f& place) {
        // The eye is 1.5 m above the place and a millimetre aside, so that the view isn't exactly
        // vertical.
        auto view = MakeView(place + Vector3f{0, 1.5f, 0.001f}, place);
        view->Camera->FillLighting.Load(true);
        return Look(*view, {32, 32}).At(16, 16).y;
    }

    /// Two metres wide, with a picture whose left half is white; the picture has `size` metres.
    Panel& AddPanel(float size) {
        auto picture = Core::Imaging::Image::CreateWithNewId(2, 2, false);
        std::ranges::copy(std::array{White, Black, White, Black}, picture->GetPixels().begin());
        auto material = std::make_unique<Model::Base::Material>(project.get());
        material->Image.Load(Model::Base::ImageStoredImage::Create(picture, project->GetImageStore()));
        material->BaseColor.Load(White);
        material->Width.Load(size);
        material->Height.Load(size);
        auto panel = std::make_unique<Panel>(project.get());
        // Stays valid after the move below, which hands on the pointer and leaves the panel where
        // it is.
        Panel& added = *panel;
        added.Width.Load(2);
        added.Height.Load(2);
        added.Luminance.Load(1000);
        added.Transformation.Load(Matrix4f::Translation(0, 2, 0));
        added.Face->Material.Material.Set(std::move(material), false);
        project->Objects.Insert(std::move(panel));
        added.BuildBody();
        return added;
    }
};

TEST_F(FillLightsTest, PanelsShineOnTheStage) {
    Panel& panel = AddPanel(4);
    // As if from five metres before the panel: 4 m2 of 1000 cd/m2, of which the white floor throws on its share.
    const float facing = (2 + 0.8f) / 3.24f, white = 1.0028f;
    // Comes to about 8.54, where 4000 is the 2 m by 2 m of the panel times its luminance of 1000.
    // The tolerance is then about 0.34.
    const float expected = 4000 * 0.378f / 49 * white * facing * white / 3.14159f;
    EXPECT_NEAR(GetLightAt({0, 0, 5}), expected, expected * 0.04f) << "its part of the picture is white";
    // At 4 m the picture was twice as wide as the panel, which showed only white. At 2 m it fits,
    // and half of the panel is black.
    panel.Face->Material.Material->Width.Set(2, false);
    panel.Face->Material.Material->Height.Set(2, false);
    EXPECT_NEAR(GetLightAt({0, 0, 5}), expected / 2, expected * 0.04f) << "half of all of it";
    // With gaps the panel counts as a transparent body, as checked below, and has to shine on the
    // floor as before.
    panel.PixelStripGapHeight.Set(0.001f, false);
    EXPECT_NEAR(GetLightAt({0, 0, 5}), expected / 2, expected * 0.1f) << "with gaps";
    EXPECT_FALSE(GetScene().GetBodies().GetTransparent().empty());
    panel.Hidden.Set(true, false);
    EXPECT_EQ(GetLightAt({0, 0, 5}), 0);
}

TEST_F(FillLightsTest, OnlyWhatItsCellsShineComesBackOfALamp) {
    // Shines away from the floor, which only gets what comes back.
    auto getLight = [&](float other) {
        LampDescription lamp = {.lumen = 100000, .transformation = PlaceLamp({0, 0.5f, 0}, 3.14159f)};
        lamp.source.configurations = {{.Center = {-0.2f, 0}, .DimA = 0.1f, .Cell = 1},
                                      {.Center = {0.2f, 0}, .DimA = 0.1f, .Cell = 2}};
        lamp.change = [&](Parameters& p) {
            // Changes the color of the second lens only, as Cell counts from 1 and CellColors from
            // 0. With 0.5 the lamp gives (1 + 0.5) / 2 = 0.75 of its full light, with 0 half of
            // it.
            p.CellColors[1] = {other, other, other};
            p.UsedCellCount = 2;
        };
        Prop* object = AddLamp(lamp);
        const float light = GetLightAt({0, 0, 3});
        project->Objects.Remove(object);
        return light;
    };
    const float all = getLight(1);
    EXPECT_GT(all, 0);
    EXPECT_NEAR(getLight(0.5f), all * 0.75f, all * 0.03f);
    EXPECT_NEAR(getLight(0), all * 0.5f, all * 0.03f);
}

} // namespace
} // namespace UI::Gx
