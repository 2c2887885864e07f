/*
 * Feeds fixtures and filters one at a time into an Information and compares the text it makes of
 * them. Each fixture brings its channel, patch, layer and weight through VisitFixture, filters
 * come through AddFilter, and ToText sorts, merges and sums up what was gathered. The translation
 * source is replaced for each test, so the expected lines hold the bare phrases.
 */
#include "Model/Base/Project/Information.h"

#include "Core/Translation.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/Filter.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using namespace Core;
using Types::String;

class InformationTest : public testing::Test {
  protected:
    // Phrases instead of texts.
    InformationTest() {
        SetTranslationSource([](const String&, const String& phrase) { return phrase; });
    }
    // The source outlives the fixture, so it is reset here for the tests that run afterwards.
    ~InformationTest() override { SetTranslationSource(nullptr); }

    std::unique_ptr<EffectFixture> MakeFixture(int32_t channel) {
        auto fixture = std::make_unique<EffectFixture>(project.get());
        fixture->Channel.Load(channel);
        fixture->Weight.Load(10);
        return fixture;
    }

    std::unique_ptr<Project> project = Project::Create();
    Information information;
};

TEST_F(InformationTest, AnEmptySelectionUsesNothing) {
    EXPECT_EQ(information.ToText().ToNative(), "LayersUsed: No\nTotalWeight: No\nTotalRating: No");
}

TEST_F(InformationTest, SumsUpWhatFixturesUse) {
    std::vector<std::unique_ptr<DmxUniverse>> universes;
    for (int32_t number : {2, 1, 0}) {
        universes.push_back(std::make_unique<DmxUniverse>(project.get()));
        universes.back()->PatchBase.Load(number);
    }
    auto layers = {std::make_unique<Layer>(project.get()), std::make_unique<Layer>(project.get())};
    std::vector<std::unique_ptr<EffectFixture>> fixtures;
    // Universe is an index into the vector above, whose bases run 2, 1, 0, and addresses count
    // from 0: {3, 0, 0} gives 2.1, {1, 1, 16} gives 1.17, and {7, 2, 16} with base 0 is just 17.
    // Channel 0 is left out and the repeated 7 shows once.
    const struct {
        int32_t channel;
        int universe;
        uint16_t address;
    } cases[] = {{3, 0, 0}, {1, 1, 16}, {2, 1, 0}, {7, 2, 16}, {0, 1, 0}, {7, 2, 16}};
    for (const auto& sample : cases) {
        auto fixture = MakeFixture(sample.channel);
        auto controller = std::make_unique<FixtureController>(*fixture);
        controller->Patch.Set(universes[size_t(sample.universe)].get(), sample.address, false);
        fixture->Controllers.Add(std::move(controller));
        fixture->Layer.Set((layers.begin() + sample.universe % 2)->get(), false);
        information.VisitFixture(fixture.get());
        fixtures.push_back(std::move(fixture));
    }
    // Named after the visits, so the names have to be read when the text is made; 2 sorts before
    // 10 by number.
    layers.begin()[0]->Name.Load(u"Layer 10"_s);
    layers.begin()[1]->Name.Load(u"Layer 2"_s);
    // Equal codes count together whatever their names, and a name stands in for an empty code.
    for (const auto& [code, name] : {std::pair(u"", u"Red"), std::pair(u"L201", u"Blue"), std::pair(u"L201", u"")}) {
        Filter filter(project.get());
        filter.Code.Load(String::FromLiteral(code));
        filter.Name.Load(String::FromLiteral(name));
        information.AddFilter(filter);
    }
    EXPECT_EQ(information.ToText().ToNative(), "Fixtures: 6\nChannelsUsed: 1-3, 7\nPatchUsed: 17, 1.1, 1.17, 2.1\n"
                                               "LayersUsed: Layer 2, Layer 10\nFiltersUsed: L201 x 2, Red\n"
                                               "TotalWeight: 60kg\nTotalRating: No");
}

} // namespace
} // namespace Model::Base
