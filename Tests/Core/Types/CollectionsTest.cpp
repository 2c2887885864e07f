/*
 * Checks who owns, orders and indexes the elements of the list, slot, gap and map containers. Most
 * tests fill them with Items, which count themselves in the global living. After each test body
 * the fixture expects that count to be 0, so a leaked Item shows up there, as does one destroyed
 * twice if the count goes negative.
 */
#include "Core/Types/Collections.h"

#include "Core/Types/Random.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Types::Collections;

namespace {

int living = 0;

// Takes the first place in Item, so a pointer to Item and one to its ReferenceCounted part hold
// different addresses. A container that converts between them without adjusting the pointer would
// fail.
struct Other {
    virtual ~Other() = default;
    int padding = 0;
};

/// Its Destructable base is not the first one.
struct Item : Other, ReferenceCounted {
    explicit Item(int v)
        : value(v) {
        ++living;
    }
    Item(const Item& other)
        : Other(other)
        , ReferenceCounted(other)
        , value(other.value) {
        ++living;
    }
    ~Item() override { --living; }
    int value;
};

template<class List>
std::vector<int> Values(const List& list) {
    std::vector<int> result;
    for (const Item* item : list) result.push_back(item->value);
    return result;
}

// Compares the tens only: 12 and 11 count as equal, which makes a change in their order visible.
const FunctionComparer<Item> ByTens([](const Item* a, const Item* b) { return a->value / 10 - b->value / 10; });

} // namespace

class CollectionsTest : public testing::Test {
  protected:
    void TearDown() override { EXPECT_EQ(living, 0); }
};

TEST_F(CollectionsTest, PtrListOwnsWhatItWasGivenToOwn) {
    Item outside(3);
    PtrList<Item> list;
    // Appending null adds no node and returns null.
    EXPECT_EQ(list.Append(nullptr, nullptr), nullptr);
    auto* first = list.Append(new Item(1));
    list.Append(new Item(2));
    list.AppendUnowned(&outside);
    PtrList<Item> copy = list;
    // The copy duplicates the two owned items but shares the unowned one: outside, two originals
    // and two duplicates.
    EXPECT_EQ(living, 5);
    list.Remove(first);
    EXPECT_EQ(Values(list), (std::vector{2, 3}));
    // The loop has to survive the removal of the very item it stands on.
    for (Item* item : list) list.RemoveItem(item);
    EXPECT_TRUE(!list.GetFirst() && !list.GetLast() && list.GetCount() == 0);
    EXPECT_EQ(Values(copy), (std::vector{1, 2, 3}));
    // Assigning a list to itself must not empty it first.
    copy = *&copy;
    EXPECT_EQ(copy.GetCount(), 3);
}

TEST_F(CollectionsTest, SortingKeepsTheOrderOfEqualItems) {
    PtrList<Item> list;
    PtrArrayList<Item> array;
    for (int value : {31, 12, 32, 11, 5}) {
        list.Append(new Item(value));
        array.Append(new Item(value));
    }
    list.Sort(ByTens);
    array.Sort(ByTens);
    // The tens are 3, 1, 3, 1, 0, so 5 comes first, then 12 before 11 and 31 before 32, as they
    // were appended.
    EXPECT_EQ(Values(list), (std::vector{5, 12, 11, 31, 32}));
    // Sorting must repair the backward links as well.
    EXPECT_EQ(list.GetLast()->GetPrevious()->GetItem()->value, 31);
    EXPECT_EQ(Values(array), (std::vector{5, 12, 11, 31, 32}));
}

TEST_F(CollectionsTest, RefListKeepsARemovedItemUntilTheLoopMovesOn) {
    RefList<Item> list;
    for (int value : {1, 2, 3}) list.Append(new Item(value));
    int sum = 0;
    for (RefList<Item>::Iterator i(list); i.GetNode(); i.Next()) {
        // This drops the list's hold on the node; the iterator has to keep node and item alive
        // until Next, as the following line reads the item.
        list.Remove(i.GetNode());
        sum += i.GetItem()->value;
    }
    EXPECT_EQ(sum, 6);
    EXPECT_TRUE(list.IsEmpty());
}

TEST_F(CollectionsTest, PtrArrayListHandsItemsBack) {
    PtrArrayList<Item> list;
    for (int value : {1, 2, 3, 4}) list.Append(new Item(value));
    // RemoveAt passes ownership to the caller, while DeleteAt destroys the item. That leaves
    // taken, 3 and 4 alive.
    std::unique_ptr<Item> taken(list.RemoveAt(1));
    EXPECT_EQ(taken->value, 2);
    list.DeleteAt(0);
    EXPECT_EQ(living, 3);
    EXPECT_EQ(Values(list), (std::vector{3, 4}));
}

TEST_F(CollectionsTest, SlotsKeepTheirIndexAndAreReusedLate) {
    PtrLinkedArrayList<int> slots;
    int items[20];
    for (uint32_t i = 0; i < 3; ++i) EXPECT_EQ(slots.Add(&items[i]), i);
    slots.Remove(&items[1]);
    EXPECT_EQ(slots.GetItem(1), nullptr);
    slots.Remove(&items[2]);
    EXPECT_EQ(slots.GetHighestUsed(), 0u);
    // Slots 1 and 2 are free, yet the next new index is handed out. Freed slots are used again
    // only when the capacity of 16 is exhausted, and the array grows once they are filled too.
    EXPECT_EQ(slots.Add(&items[3]), 3u);
    for (uint32_t i = 4; i < 16; ++i) EXPECT_EQ(slots.Add(&items[i]), i);
    EXPECT_EQ(slots.Add(&items[16]), 1u);
    EXPECT_EQ(slots.Add(&items[17]), 2u);
    EXPECT_EQ(slots.GetCapacity(), 16u);
    EXPECT_EQ(slots.Add(&items[18]), 16u);
    EXPECT_EQ(slots.GetCapacity(), 32u);
    // Used slots are linked in the order of adding, not by index: slot 0 is followed by slot 3,
    // though slot 1 is occupied again.
    uint32_t second = slots.GetNextUsed(slots.GetFirstUsed());
    EXPECT_EQ(slots.GetItem(second), &items[3]);
}

TEST_F(CollectionsTest, TheGapIsNeverSeen) {
    // Compares GapArray with a std::vector after each of 300 insertions and 300 removals. All
    // values differ, so Find has exactly one right answer.
    GapArray<int> array;
    std::vector<int> expected;
    Types::Random random(1);
    for (int i = 0; i < 600; ++i) {
        // Grows, then shrinks to nothing, with changes side by side and far apart.
        const auto count = uint32_t(expected.size());
        // Of five steps, two work in the middle, two at the end and one at a random place, so
        // changes fall both next to each other and far apart.
        const uint32_t at = i % 5 < 2 ? count / 2 : i % 5 < 4 ? count : random.Next() % (count + 1);
        if (i < 300) {
            array.Insert(at, i);
            expected.insert(expected.begin() + at, i);
        } else {
            // An insertion may go behind the last element, but a removal may not, hence the limit.
            const uint32_t taken = std::min(at, uint32_t(expected.size()) - 1);
            EXPECT_EQ(array.Take(taken), expected[taken]);
            expected.erase(expected.begin() + taken);
        }
        ASSERT_EQ(array.GetCount(), expected.size());
        for (uint32_t k = 0; k < expected.size(); ++k) {
            ASSERT_EQ(array[k], expected[k]);
            ASSERT_EQ(array.Find(expected[k]), k);
        }
        ASSERT_EQ(array.Find(-1), array.None);
    }
}

TEST_F(CollectionsTest, TheFirstOfEqualKeysWins) {
    ValPtrMap<int, Item> map;
    // The keys are 10, 0 and 10, so the items 10 and 30 share one.
    for (int value : {10, 20, 30}) map.Insert(value % 20, new Item(value));
    EXPECT_EQ(map.Find(10)->value, 10);
    std::vector<int> order;
    map.ForEach([&](int, Item* item) { order.push_back(item->value); });
    // ForEach follows the order of insertion; by key, 20 would come first.
    EXPECT_EQ(order, (std::vector{10, 20, 30}));
    EXPECT_TRUE(map.Remove(10));
    // Remove took away just the first of the equal keys, which uncovers the second.
    EXPECT_EQ(map.Find(10)->value, 30);
    EXPECT_FALSE(map.Remove(5));
}

TEST_F(CollectionsTest, ListsOrderThemselves) {
    struct ByValue : List {
        int32_t Compare(const Destructable* a, const Destructable* b) const override {
            return dynamic_cast<const Item*>(a)->value - dynamic_cast<const Item*>(b)->value;
        }
    } list;
    Item borrowed(2);
    list.Append(new Item(3));
    // True marks the item as borrowed. It lives on the stack, so the list must not delete it.
    list.Append(&borrowed, true);
    list.Append(new Item(1));
    list.Sort();
    EXPECT_EQ(list.GetAt(1), &borrowed);
    // An index past the end gives null.
    EXPECT_EQ(list.GetAt(3), nullptr);
}
