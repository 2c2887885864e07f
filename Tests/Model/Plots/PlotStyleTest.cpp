/*
 * Checks how plot styles are read from records of several versions and from a block tree, when
 * they announce changes and when they are shared. A record holds its values by position, so the
 * tests pass sizes that differ and look at which field each one reaches. Values that a format
 * lacks have to be filled in from others or from a default.
 */
#include "Model/Plots/PlotStyle.h"

#include "Model/Base/Project/Project.h"
#include "Model/ChangeCounter.h"
#include "Model/Record.h"

namespace Model::Plots {
namespace {

using namespace Core;

constexpr auto Identifier = Types::Uuid::Literal("00112233-4455-6677-8899-aabbccddeeff");

class PlotStyleTest : public testing::Test {
  protected:
    std::unique_ptr<Base::Project> project = Base::Project::Create();
};

TEST_F(PlotStyleTest, ReadsOldAndNewRecords) {
    // From focus on: one switch for filters and gobos.
    const Record oldSwitches(true, true, false, false, true, true, true, true, true, false, true);
    // This layout has only two sizes: 0.5 serves for text, measurement text and measurements, 0.25
    // for small text. It has no symbol scale, which becomes 1.
    auto style =
        ReadRecord<PlotStyle>(project.get(), 230000011, Record(Identifier, "Plan", 0.5f, 0.25f, true, oldSwitches));
    ASSERT_TRUE(style);
    EXPECT_EQ(style->GetIdentifier(), Identifier);
    EXPECT_TRUE(style->Name.Get() == u"Plan");
    EXPECT_EQ(style->TextSize, 0.5f);
    EXPECT_EQ(style->MeasurementTextSize, 0.5f);
    EXPECT_EQ(style->MeasurementSize, 0.5f);
    EXPECT_EQ(style->SmallTextSize, 0.25f);
    EXPECT_EQ(style->SymbolScale, 1);
    EXPECT_TRUE(style->TrussAnnotations);
    EXPECT_FALSE(style->LightingFixtureFocus);
    EXPECT_FALSE(style->LightingFixtureFilters);
    EXPECT_FALSE(style->LightingFixtureGobos);
    EXPECT_FALSE(style->LightingFixturePatch);
    EXPECT_TRUE(style->LightingFixtureCircuit);

    // The sizes are numbered by their place: the second is for measurements, the third for regular
    // text, the fifth is the symbol scale. The false after them switches off the measurement
    // annotations.
    style = ReadRecord<PlotStyle>(project.get(), 2019000013,
                                  Record(Identifier, "Plan", 1.f, 2.f, 3.f, 4.f, 5.f, false, oldSwitches));
    ASSERT_TRUE(style);
    EXPECT_EQ(style->MeasurementSize, 2);
    EXPECT_EQ(style->RegularTextSize, 3);
    EXPECT_EQ(style->SymbolScale, 5);
    EXPECT_FALSE(style->MeasurementAnnotations);

    // With six sizes, the one for measurements moves from second to third place. Filters and gobos
    // now have a switch each and can differ.
    style = ReadRecord<PlotStyle>(project.get(), 2021000026,
                                  Record(Identifier, "Plan", 1.f, 2.f, 3.f, 4.f, 5.f, 6.f, false, true, true, true,
                                         true, false, true, true, true, true, true, true, true, true));
    ASSERT_TRUE(style);
    EXPECT_EQ(style->MeasurementSize, 3);
    EXPECT_TRUE(style->MeasurementAnnotations);
    EXPECT_FALSE(style->LightingFixtureFilters);
    EXPECT_TRUE(style->LightingFixtureGobos);
}

TEST_F(PlotStyleTest, OldVersionsKnowOneSwitchForFiltersAndGobos) {
    PlotStyle style(project.get());
    style.LightingFixtureGobos.Set(false);
    EXPECT_FALSE(PassThrough(style, 2021000026)->LightingFixtureGobos);
    // One version earlier there is a single switch for both, so the gobos' own setting is lost and
    // they come back on.
    EXPECT_TRUE(PassThrough(style, 2021000025)->LightingFixtureGobos);
}

TEST_F(PlotStyleTest, BlockTreeTakesAMissingSlotSwitchForOff) {
    Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"PlotStyle"_s, nullptr);
    Base::ProjectDeserializationContext context;
    // The only value stored. The measurement size takes its 2 from here, while missing switches
    // differ: filters and gobos become off, optics on.
    node->PutFloat(&context, u"RegularTextSize"_s, 2);
    auto style = PlotStyle::ReadTree(context, *node, project.get());
    ASSERT_TRUE(style);
    EXPECT_EQ(style->MeasurementSize, 2);
    EXPECT_FALSE(style->LightingFixtureFilters);
    EXPECT_FALSE(style->LightingFixtureGobos);
    EXPECT_TRUE(style->LightingFixtureOptics);
}

TEST_F(PlotStyleTest, AnnouncesChangesOfItsContentOnly) {
    project->PlotStyles.Add(std::make_unique<PlotStyle>(project.get()));
    PlotStyle& style = *project->PlotStyles[0];
    ChangeCounter changes(style, PlotStyle::ContentChanged);
    style.Name.Set(u"Plan"_s);
    EXPECT_EQ(changes.Take(), 0);
    // Unlike the name, the size and the switch are content, and each counts once.
    style.TextSize.Set(1);
    style.LightingFixtureCircuit.Set(false);
    EXPECT_EQ(changes.Take(), 2);
}

TEST_F(PlotStyleTest, OldPlotsWithTheSameSwitchesShareAStyle) {
    PlotStyle::FixtureSwitches switches{true, false, true, true, true, true, true, true};
    PlotStyle* first = PlotStyle::FindOrCreate(*project, switches);
    EXPECT_FALSE(first->LightingFixtureGobos);
    EXPECT_EQ(PlotStyle::FindOrCreate(*project, switches), first);
    // One differing switch is enough for a new style. The final count of 2 also shows that the
    // repeated call above added none.
    switches.patch = false;
    EXPECT_NE(PlotStyle::FindOrCreate(*project, switches), first);
    EXPECT_EQ(project->PlotStyles.GetCount(), 2u);
}

} // namespace
} // namespace Model::Plots
