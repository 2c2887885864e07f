/*
 * Drives a growable array through appending, inserting, removing, resizing and storing in a tree
 * node, comparing contents as vectors and capacity apart from them.
 */
#include "Core/Types/ValBuffer.h"

#include "Core/IO/BlockTree.h"

#include <gtest/gtest.h>

using Core::Types::Collections::ValBuffer;

namespace {

std::vector<int> Elements(const ValBuffer<int>& buffer) {
    return {buffer.begin(), buffer.end()};
}

} // namespace

TEST(ValBufferTest, GrowsToPowersOfTwo) {
    ValBuffer<int> buffer;
    EXPECT_EQ(buffer.GetData(), nullptr);
    for (uint32_t expected : {1, 2, 4, 4, 8}) {
        buffer.Append(0);
        EXPECT_EQ(buffer.GetCapacity(), expected);
    }
    ValBuffer<int> reserved;
    reserved.Reserve(5);
    // Reserving takes the exact number, and a smaller one does not shrink it; appending a sixth
    // element then rounds up to 8.
    reserved.Reserve(3);
    EXPECT_EQ(reserved.GetCapacity(), 5u);
    const int five[] = {1, 2, 3, 4, 5};
    reserved.AppendRange(five);
    EXPECT_EQ(reserved.GetCapacity(), 5u);
    reserved.Append(6);
    EXPECT_EQ(reserved.GetCapacity(), 8u);
}

TEST(ValBufferTest, TakesItsOwnElements) {
    ValBuffer<int> buffer;
    buffer.Append(1);
    buffer.Append(2);
    // The buffer is full at 2, so this append must grow while its argument still refers to the old
    // storage. The AppendRange below does the same at 4.
    buffer.Append(buffer[0]);
    buffer.Append(4);
    buffer.AppendRange(buffer.GetData() + 1, 3);
    EXPECT_EQ(Elements(buffer), (std::vector{1, 2, 1, 4, 2, 1, 4}));
}

TEST(ValBufferTest, InsertsAndRemoves) {
    ValBuffer<int> buffer;
    for (int i : {1, 2, 4, 5}) buffer.Append(i);
    buffer.InsertAt(3, 2);
    // An index equal to the count, here 5, appends.
    buffer.InsertAt(6, 5);
    EXPECT_EQ(Elements(buffer), (std::vector{1, 2, 3, 4, 5, 6}));
    buffer.RemoveRange(1, 3);
    EXPECT_EQ(Elements(buffer), (std::vector{1, 5, 6}));
    EXPECT_EQ(buffer.GetCapacity(), 8u);
    buffer.Resize(5);
    EXPECT_EQ(Elements(buffer), (std::vector{1, 5, 6, 0, 0}));
    buffer.Release();
    EXPECT_EQ(buffer.GetCapacity(), 0u);
}

TEST(ValBufferTest, RefusesMoreThanItCanCount) {
    ValBuffer<uint8_t> buffer;
    buffer.Append(1);
    // 1 + 0xFFFFFFFF wraps to 0 in 32 bits, so the call must fail before it touches the null
    // source.
    EXPECT_FALSE(buffer.AppendRange(nullptr, 0xFFFFFFFF));
    EXPECT_EQ(buffer.GetCount(), 1u);
}

TEST(ValBufferTest, StoresWholeElements) {
    using Core::IO::BlockTree;
    std::unique_ptr<BlockTree> node(BlockTree::Create(Core::Types::String::Empty(), nullptr));
    ValBuffer<int> buffer;
    buffer.Append(7);
    buffer.Append(-1);
    ASSERT_TRUE(buffer.WriteTo(nullptr, node.get()));
    EXPECT_EQ(node->GetSize(), 8u);
    // Ten bytes, counting the literal's closing zero, are two whole ints and two bytes over, which
    // are ignored. The old 7 and -1 are replaced.
    node->SetData("\1\0\0\0\2\0\0\0\3", 10);
    ASSERT_TRUE(buffer.ReadFrom(nullptr, node.get()));
    EXPECT_EQ(Elements(buffer), (std::vector{1, 2}));
}
