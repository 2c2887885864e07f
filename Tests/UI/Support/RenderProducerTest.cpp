/*
 * Renders small offscreen pictures and checks two promises of the producer. Its 8-bit picture and
 * its half-float light must show the same colours once the light is converted for a display. Its
 * progress callback must get rising shares and be able to end the rendering early.
 */
#include "UI/Support/RenderProducer.h"

#include "Application/Resources/EmbeddedResources.h"
#include "Core/Types/ColourScience.h"
#include "Library/ExampleRig.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Wizards/Box.h"
#include "UI/Gx/Drawing/GlobalResources.h"

#include <bit>
#include <gtest/gtest.h>

using namespace Core::Types;
using Composite::Vector3f;

/// The same drawing for displays and for films.
TEST(RenderProducerTest, DrawingsKeepTheirColours) {
    constexpr Composite::Vector2i Size{320, 180};
    Core::Resources::SetTable(EmbeddedResources);
    const auto renderer = UI::Gx::Renderer::Create();
    ASSERT_TRUE(renderer);
    const auto resources = UI::Gx::GlobalResources::Create(*renderer);
    ASSERT_TRUE(resources);
    const auto project = Model::Base::Project::Create();
    auto layer = std::make_unique<Model::Base::Layer>(project.get());
    // Red far above blue, which is what the count of coloured pixels looks for further down.
    layer->ScreenColor.Load({250, 60, 10});
    auto box = std::make_unique<Model::Wizards::Box>(project.get());
    // Done while the unique_ptr still holds the layer, because it is moved into the project next.
    box->Layer.SetNode(layer.get(), false);
    project->Layers.Insert(std::move(layer));
    project->Objects.Insert(std::move(box));
    const auto view = Model::Base::SimulatorView::Create(project.get(), 1, {2, 2, 3}, {0, 0, 0});
    view->Type.Load(Model::Base::SimulatorView::Types::Wireframe);

    const UI::Support::RenderProducer producer(*resources, *view, 0);
    const Ref<Core::Imaging::Image> picture = producer.RenderPicture(Size);
    const std::vector<uint16_t> light = producer.RenderLight(Size);
    ASSERT_TRUE(picture);
    // Four values per pixel, of which the comparison reads the first three.
    ASSERT_EQ(light.size(), picture->GetPixels().size() * 4);
    int coloured = 0;
    for (size_t i = 0; i < picture->GetPixels().size(); ++i) {
        const Color color = picture->GetPixels()[i];
        // Each uint16_t holds the bits of a half float, so it is reinterpreted and not converted
        // as a number.
        auto get = [&](size_t channel) { return float(std::bit_cast<_Float16>(light[i * 4 + channel])); };
        const Vector3f shown = ColourScience::XyzToSrgb(ColourScience::AcesCgToXyz({get(0), get(1), get(2)}));
        // The light is brought from ACEScg through XYZ to sRGB and scaled to 255. Two steps of
        // tolerance leave room for rounding in both paths.
        ASSERT_NEAR(shown.x * 255, color.red, 2) << i;
        ASSERT_NEAR(shown.y * 255, color.green, 2) << i;
        ASSERT_NEAR(shown.z * 255, color.blue, 2) << i;
        coloured += color.red > color.blue + 50;
    }
    // Two empty pictures would agree as well, so some pixels must really carry the layer's colour.
    EXPECT_GT(coloured, 20);
}

TEST(RenderProducerTest, TellsHowFarItIsAndCanBeGivenUp) {
    Core::Resources::SetTable(EmbeddedResources);
    const auto renderer = UI::Gx::Renderer::Create();
    ASSERT_TRUE(renderer);
    const auto resources = UI::Gx::GlobalResources::Create(*renderer);
    ASSERT_TRUE(resources);
    const auto project = Library::MakeExampleRig();
    std::vector<float> shares;
    // Collects the shares of one rendering. The callback returns false from the call that reaches
    // the limit: with a limit of 2 the first call gives 1 < 2 and goes on, the second gives 2 < 2
    // and stops.
    auto render = [&](size_t limit) {
        shares.clear();
        UI::Support::RenderProducer(*resources, *project->SimulatorViews[0], 0, [&](float share) {
            shares.push_back(share);
            return shares.size() < limit;
        }).RenderPicture({320, 180});
    };
    render(SIZE_MAX);
    EXPECT_GT(shares.size(), 2u);
    EXPECT_TRUE(std::ranges::is_sorted(shares));
    EXPECT_LE(shares.back(), 1);
    render(2);
    // A third entry would mean that the producer went on after being told to stop.
    EXPECT_EQ(shares.size(), 2u);
}
