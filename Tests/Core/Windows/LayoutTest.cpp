/*
 * Checks how box and table layouts measure themselves and share out the room that they are given.
 * Items are empty spaces or windows without a handle, so Measure and Arrange run without anything
 * on the screen, and the tests read back the resulting rectangles. Fixed cases pin down the exact
 * arithmetic; random trees check only that nothing gets a negative size or leaves its room by more
 * than rounding.
 */
#include "Core/Windows/TableLayout.h"

#include <gtest/gtest.h>
#include <random>

using namespace Core::Windows;

// The tests pass only leaves from AddSpace and AddWindow, for which the cast holds.
static Rect GetBounds(LayoutItem* item) {
    return static_cast<LayoutWindowItem*>(item)->GetBounds();
}

TEST(LayoutTest, BoxSharesItsLength) {
    struct Item {
        int32_t preferred, weight, expected;
    };
    // In the fourth case 50 is fixed, and 360 are left for a total weight of 4, or 90 each. The
    // second item needs 200 and takes them, so that 160 remain for a weight of 3: 53 and 107 after
    // rounding. The last case gives no room at all.
    struct {
        int32_t available;
        std::vector<Item> items;
    } cases[] = {
        {300, {{100, 1, 100}, {100, 2, 200}}},                        // by weight, whatever the preferences
        {120, {{100, 0, 80}, {50, 1, 40}}},                           // too little: all shrink alike
        {150, {{100, 1, 100}, {10, 1, 50}}},                          // one needs more than its share, the other pays
        {410, {{50, 0, 50}, {200, 1, 200}, {0, 1, 53}, {0, 2, 107}}}, // and several pay by weight
        {0, {{10, 0, 0}, {0, 1, 0}}},
    };
    for (const auto& test : cases) {
        for (Orientation orientation : {Orientation::Horizontal, Orientation::Vertical}) {
            bool isRow = orientation == Orientation::Horizontal;
            BoxLayout box(orientation, 0);
            box.SetSpacing(0);
            std::vector<LayoutItem*> items;
            for (const Item& item : test.items) {
                // The same numbers for both axes let one set of cases serve rows and columns.
                items.push_back(box.AddSpace({item.preferred, item.preferred}, {item.weight, item.weight}));
            }
            box.Arrange(WindowHandle(), 0, 0, isRow ? test.available : 33, isRow ? 33 : test.available);
            int32_t position = 0;
            for (size_t i = 0; i < items.size(); ++i) {
                Rect bounds = GetBounds(items[i]);
                EXPECT_EQ(isRow ? bounds.GetWidth() : bounds.GetHeight(), test.items[i].expected)
                    << test.available << i;
                EXPECT_EQ(isRow ? bounds.GetHeight() : bounds.GetWidth(), 33);
                EXPECT_EQ(isRow ? bounds.left : bounds.top, position);
                position += test.items[i].expected;
            }
        }
    }
}

TEST(LayoutTest, BoxLeavesNoRoomForHiddenItems) {
    BoxLayout box(Orientation::Horizontal);
    box.AddSpace({20, 10});
    LayoutItem* middle = box.AddSpace({30, 50});
    LayoutItem* last = box.AddSpace({40, 15});
    // Margins of 12 on both sides and gaps of 6: a hidden item takes its gap along, so that one
    // gap remains below instead of two.
    EXPECT_EQ(box.Measure(WindowHandle()), (Vector2i{24 + 90 + 12, 24 + 50}));
    middle->SetHidden(true);
    EXPECT_EQ(box.Measure(WindowHandle()), (Vector2i{24 + 60 + 6, 24 + 15}));
    box.Arrange(WindowHandle(), 100, 200, 90, 39);
    EXPECT_EQ(GetBounds(last), Rect::FromSize(100 + 12 + 20 + 6, 212, 40, 15));
    box.SetHidden(true);
    EXPECT_EQ(box.Measure(WindowHandle()), Vector2i());
    EXPECT_TRUE(last->IsHidden());
}

TEST(LayoutTest, TableAlignsCells) {
    TableLayout table(2, 2);
    // The gap of 7 counts even while the cells are empty.
    EXPECT_EQ(table.Measure(WindowHandle()), (Vector2i{24 + 7, 24 + 7}));
    LayoutItem* label = table.AddWindow(WindowHandle(), {50, 20}, {0, 0}, 0, 0);
    table.AddWindow(WindowHandle(), {1000, 20}, {1, 0}, 1, 0);
    LayoutItem* edit = table.AddWindow(WindowHandle(), {30, 25}, {1, 0}, 1, 0); // takes the place of the wide one
    LayoutItem* below = table.AddWindow(WindowHandle(), {60, 10}, {0, 1}, 0, 1);
    EXPECT_EQ(table.Measure(WindowHandle()), (Vector2i{24 + 7 + 60 + 30, 24 + 7 + 25 + 10}));

    // Only the second column and the second row have weight, so they take the whole 100 extra: 30
    // becomes 130, and 10 becomes 110.
    table.Arrange(WindowHandle(), 0, 0, 221, 166); // 100 more than needed both ways
    EXPECT_EQ(GetBounds(label), Rect::FromSize(12, 12, 60, 25));
    EXPECT_EQ(GetBounds(edit), Rect::FromSize(12 + 60 + 7, 12, 130, 25));
    EXPECT_EQ(GetBounds(below), Rect::FromSize(12, 12 + 25 + 7, 60, 110));
}

TEST(LayoutTest, AnyTreeStaysInItsRoom) {
    // The seed is fixed, so that a failing round comes again.
    std::mt19937 random(7);
    auto upTo = [&](int32_t limit) { return int32_t(random() % uint32_t(limit + 1)); };
    for (int round = 0; round < 500; ++round) {
        BoxLayout root(Orientation(round % 2), 0);
        std::vector<LayoutItem*> items;
        BoxLayout* box = &root;
        for (int depth = 0; depth < 3; ++depth) {
            for (int i = upTo(3); i >= 0; --i) {
                items.push_back(box->AddSpace({upTo(200), upTo(200)}, {upTo(2), upTo(2)}));
            }
            box->SetSpacing(0);
            box = box->AddBoxLayout(Orientation(upTo(1)));
        }
        box->AddSpace({});
        int32_t width = upTo(500), height = upTo(500);
        root.Arrange(WindowHandle(), 0, 0, width, height);
        for (LayoutItem* item : items) {
            Rect bounds = GetBounds(item);
            ASSERT_GE(bounds.GetWidth(), 0);
            ASSERT_GE(bounds.GetHeight(), 0);
            // Each of up to five neighbours may round up by half a pixel, on three levels.
            ASSERT_LE(bounds.right, width + 7);
            ASSERT_LE(bounds.bottom, height + 7);
        }
    }
}
