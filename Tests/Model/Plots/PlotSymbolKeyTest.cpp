/*
 * Checks how a plot's symbol key gathers a project's fixtures into rows, and which changes the key
 * passes on. The fixture class builds two layers, a filter set and four lighting fixtures around
 * one key, and Rows() turns the key's rows into a string, so that a test compares them all in one
 * step. Most tests start with RefreshSymbolsFromProject(), since adding fixtures does not fill the
 * key by itself. The last two tests leave the key alone and read single rows back from binary
 * versions and from a block tree.
 */
#include "Model/Plots/PlotSymbolKey.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/ChangeCounter.h"
#include "Model/Record.h"

namespace Model::Plots {
namespace {

using namespace Core;
using Types::Color;
using Types::String;
using DisplayOptions = PlotSymbolKey::DisplayOptions;

class PlotSymbolKeyTest : public testing::Test {
  protected:
    // Layers come first, because the filter set and the fixtures refer to them by index.
    void SetUp() override {
        for (uint8_t i = 0; i < 2; ++i) {
            project->Layers.Add(std::make_unique<Base::Layer>(project.get()));
            // The layer's index becomes the red of its paper colour, so the number after the slash
            // in Rows() tells which layer a row comes from.
            project->Layers[i]->PaperColor.Load(Color(i, 0, 0, 9));
        }
        project->FilterSets.Add(std::make_unique<Base::FilterSet>(project.get()));
        // The set holds layer 1, so filtering by it leaves the spots and the profile and drops the
        // wash.
        project->FilterSets[0]->Add(*project->Layers[1], false);
        auto plot = std::make_unique<Plot>(project.get());
        plot->Items.Add(PlotSymbolKey::Create(plot.get(), {}, {}));
        // A plain pointer into the plot, which owns the item. It stays good when the plot moves
        // into the project below, since just the owning pointer moves.
        key = static_cast<PlotSymbolKey*>(plot->Items[0]);
        project->Plots.Add(std::move(plot));
        Add(u"Wash"_s, 0);
        Add(u"Spot"_s, 1);
        Add(u"Profile"_s, 1);
        Add(u"Spot"_s, 1);
        // With the setup's own steps gone, a single Undo() in a test takes back what the test did
        // and not a fixture.
        project->GetUndo().Clear();
    }

    void Add(const String& type, uint32_t layer) {
        auto fixture = std::make_unique<Base::LightingFixture>(project.get());
        fixture->Make.Load(u"Fennmark"_s); // which keys don't tell
        fixture->Name.Load(type);
        // Each fixture gets its own clone of one symbol, so they differ in name and layer but not
        // in what they are grouped by.
        fixture->PlotSymbol.Set(symbol.Clone(project.get()), false);
        fixture->Layer.Set(project->Layers[layer], false);
        project->Objects.Add(std::move(fixture));
    }
    /// "names count/first part of the outline's colour;" for each row.
    std::string Rows() const {
        // Two spots and a profile on layer 1 give "Profile, Spot 3/1;", and a key without rows
        // gives an empty string.
        std::string rows;
        for (const auto* row : key->Configurations) {
            rows += row->NamesText.Get().ToNative() + ' ' + std::to_string(row->Count) + '/' +
                    std::to_string(row->OutlineColor.Get().red) + ';';
        }
        return rows;
    }

    std::unique_ptr<Base::Project> project = Base::Project::Create();
    Base::PlotSymbol symbol{project.get()};
    PlotSymbolKey* key = nullptr;
};

TEST_F(PlotSymbolKeyTest, CountsFixturesBySymbolAndColour) {
    key->RefreshSymbolsFromProject();
    // The two spots share one name in the list but both count: 1 profile + 2 spots = 3. The names
    // are sorted, although the spot was added first.
    EXPECT_EQ(Rows(), "Profile, Spot 3/1;Wash 1/0;");
    EXPECT_EQ(key->Configurations[0]->PlotSymbol->libraryIdentifier, symbol.libraryIdentifier);
    EXPECT_TRUE(key->Configurations[0]->CustomText.Get() == u"Profile, Spot");
    // One step takes back the whole refresh, all rows together.
    project->GetUndo().Undo();
    EXPECT_EQ(Rows(), "");

    project->Objects.Clear();
    key->RefreshSymbolsFromProject();
    EXPECT_EQ(Rows(), "");
}

TEST_F(PlotSymbolKeyTest, RowsThatStayKeepTheirLabels) {
    key->RefreshSymbolsFromProject();
    for (auto* row : key->Configurations) {
        row->DisplayOption.Set(DisplayOptions::Hidden);
        row->CustomText.Set(u"Mine"_s);
    }
    // The beam lands on layer 0 and joins the wash, which turns the names "Wash" into "Beam,
    // Wash". That row then starts afresh with default labels, while the untouched row keeps what
    // the user set.
    Add(u"Beam"_s, 0);
    key->RefreshSymbolsFromProject();
    EXPECT_EQ(Rows(), "Profile, Spot 3/1;Beam, Wash 2/0;");
    EXPECT_EQ(key->Configurations[0]->DisplayOption.Get(), DisplayOptions::Hidden);
    EXPECT_TRUE(key->Configurations[0]->CustomText.Get() == u"Mine");
    EXPECT_EQ(key->Configurations[1]->DisplayOption.Get(), DisplayOptions::NamesWithCount);
    EXPECT_TRUE(key->Configurations[1]->CustomText.Get() == u"Beam, Wash");
}

TEST_F(PlotSymbolKeyTest, RowsFollowTheLayerSetAndUndo) {
    key->RefreshSymbolsFromProject();
    const std::string all = Rows(), filtered = "Profile, Spot 3/1;";
    // Setting the layer set refreshes the rows without a call to RefreshSymbolsFromProject(), and
    // both go back in one undo step.
    key->LayerSet.Set(project->FilterSets[0]);
    EXPECT_EQ(Rows(), filtered);
    project->GetUndo().Undo();
    EXPECT_EQ(Rows(), all);
    EXPECT_FALSE(key->LayerSet);
    project->GetUndo().Redo();
    EXPECT_EQ(Rows(), filtered);

    // The set goes, comes back, and goes again with all that depends on it.
    project->FilterSets.Remove(project->FilterSets[0]);
    EXPECT_EQ(Rows(), all);
    project->GetUndo().Undo();
    // Rows have to follow undo and redo without recording steps of their own. An extra step would
    // change this count and cut off the redo that comes next.
    const uint32_t steps = project->GetUndo().GetUndoCount();
    // The second round starts from what the first one restored, which shows that nothing is used
    // up on the way.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Rows(), filtered);
        EXPECT_EQ(key->LayerSet.Get(), project->FilterSets[0]);
        EXPECT_EQ(project->GetUndo().GetUndoCount(), steps);
        project->GetUndo().Redo();
        EXPECT_EQ(Rows(), all);
        EXPECT_FALSE(key->LayerSet);
        project->GetUndo().Undo();
    }
}

TEST_F(PlotSymbolKeyTest, AnnouncesWhatItsRowsShow) {
    key->RefreshSymbolsFromProject();
    ChangeCounter changes(*key, PlotItem::ContentChanged);
    auto& row = *key->Configurations[0];
    // The count and the symbol's scale are not announced. The three settings further down are, one
    // change for each.
    row.Count.Set(7);
    row.PlotSymbol->Scale.Set(2);
    EXPECT_EQ(changes.Take(), 0);
    row.CustomText.Set(u"Mine"_s);
    row.SolidColor.Set(Color(1, 2, 3));
    key->Title.Set(u"Symbols"_s);
    EXPECT_EQ(changes.Take(), 3);
}

TEST_F(PlotSymbolKeyTest, SymbolsOfRowsFollowAnEdit) {
    key->RefreshSymbolsFromProject();
    // The edited fixture is the wash on layer 0, while the row checked is that of layer 1. The
    // edit thus reaches symbols of the same kind in other rows too.
    static_cast<Base::LightingFixture*>(project->Objects[0])->PlotSymbol->Scale.Set(3);
    EXPECT_EQ(key->Configurations[0]->PlotSymbol->Scale, 3);
}

// Every version has its own numbers for the labels, and lacks some.
TEST_F(PlotSymbolKeyTest, OldVersionsGetTheNearestLabel) {
    using enum DisplayOptions;
    // The label at read[option] is what that option's number comes back as, once written and read
    // for the version.
    struct Case {
        uint32_t version;
        DisplayOptions read[5];
    };
    // Where a label is lacking, the nearest one without a count steps in: option 0 reads as Names
    // at 230000016 and as NamesWithCount from 230000017, and option 4 falls back to CustomText
    // until 240000013.
    for (const Case& expected : {
             Case{230000016, {Names, Names, CustomText, Hidden, CustomText}},
             Case{230000017, {NamesWithCount, Names, CustomText, Hidden, CustomText}},
             Case{240000012, {NamesWithCount, Names, CustomText, Hidden, CustomText}},
             Case{240000013, {NamesWithCount, Names, CustomText, Hidden, CustomTextWithCount}},
         }) {
        for (uint32_t option = 0; option < 5; ++option) {
            PlotSymbolKey::SymbolConfiguration row(project.get());
            row.DisplayOption.Load(DisplayOptions(option));
            EXPECT_EQ(PassThrough(row, expected.version)->DisplayOption.Get(), expected.read[option])
                << expected.version << ' ' << option;
        }
    }
}

TEST_F(PlotSymbolKeyTest, OldestRowsNameASymbol) {
    Types::Ref<IO::BlockTree> node = IO::BlockTree::Create(u"PlotSymbolConfiguration"_s, nullptr);
    auto read = [&] {
        Base::ProjectDeserializationContext context;
        auto row = PlotSymbolKey::SymbolConfiguration::ReadTree(context, *node, project.get());
        // The context has to report a failure exactly when no row comes back.
        EXPECT_EQ(context.HasFailed(), !row);
        return row;
    };
    EXPECT_FALSE(read()) << "neither a symbol nor a name";
    // The type number alone is enough for a row, whose symbol then takes that type.
    node->PutUInt32(nullptr, u"SymbolType"_s, 22004);
    auto row = read();
    ASSERT_TRUE(row);
    EXPECT_EQ(row->PlotSymbol->type, 22004u);
}

} // namespace
} // namespace Model::Plots
