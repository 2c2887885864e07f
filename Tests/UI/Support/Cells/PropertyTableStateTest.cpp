/*
 * Hands blobs of hand-written 32-bit words to a table's state through a settings object and checks
 * what is taken over and what stays at its defaults. A blob is a version, a number of columns and
 * three lists, each led by its length in bytes: widths, sort keys and ids of selected rows.
 */
#include "UI/Support/Cells/PropertyTableState.h"

#include <gtest/gtest.h>

using namespace Core;
using UI::Support::PropertyTableState;

static const std::vector<uint32_t> Defaults = {70, 80};

static PropertyTableState Load(std::initializer_list<uint32_t> words, bool& loaded) {
    Model::Base::UISettings settings;
    settings.SetBlob(u"Table"_s, {reinterpret_cast<const uint8_t*>(words.begin()), words.size() * 4});
    // Two default widths make a table of two columns, so a blob whose second word is 3 is refused.
    PropertyTableState state{.widths = Defaults, .sortKeys = {1}};
    loaded = state.Load(settings, u"Table"_s);
    return state;
}

TEST(PropertyTableStateTest, ReadsWhatWasStored) {
    bool loaded;
    PropertyTableState state =
        Load({1, 2, 8, 100, 50, 4, 2, 16, 0xA17A1233, 0x460044F8, 0xEA9FB480, 0xAA18F78D}, loaded);
    EXPECT_TRUE(loaded);
    EXPECT_EQ(state.widths, (std::vector<uint32_t>{100, 50}));
    EXPECT_EQ(state.sortKeys, std::vector<int32_t>{2});
    ASSERT_EQ(state.selection.size(), 1u);
    EXPECT_EQ(state.selection[0], Types::Uuid::Literal("A17A1233-44F8-4600-80B4-9FEA8DF718AA"));

    Model::Base::UISettings settings;
    state.Save(settings, u"Again"_s);
    PropertyTableState again{.widths = Defaults};
    EXPECT_TRUE(again.Load(settings, u"Again"_s));
    EXPECT_EQ(again.widths, state.widths);
    EXPECT_EQ(again.selection, state.selection);
}

TEST(PropertyTableStateTest, KeepsItsDefaultsOtherwise) {
    bool loaded;
    EXPECT_EQ(Load({2, 2, 8, 100, 50, 0, 0}, loaded).widths, Defaults) << "newer";
    EXPECT_FALSE(loaded);
    EXPECT_EQ(Load({1, 3, 12, 100, 50, 20, 0, 0}, loaded).widths, Defaults) << "other columns";
    EXPECT_FALSE(loaded);
    // The sort keys claim 0xFFFFFFF0 bytes with one word left. Loading still succeeds: the widths
    // before them count, the keys stay {1}.
    PropertyTableState cut = Load({1, 2, 8, 100, 50, 0xFFFFFFF0, 2}, loaded);
    EXPECT_TRUE(loaded);
    EXPECT_EQ(cut.widths[0], 100u);
    EXPECT_EQ(cut.sortKeys, std::vector<int32_t>{1});
}
