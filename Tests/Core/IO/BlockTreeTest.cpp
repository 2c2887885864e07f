/*
 * Builds trees of named nodes, writes them to bytes and parses them back. A node is stored as its
 * name with a terminator, the size of its data, the number of its children, the data and then the
 * children in the same form. Values go in through typed Put methods and come out through Get
 * methods, which report damaged values to a streaming context. The later tests feed the parser
 * cut, oversized and deeply nested input, both from memory and through an inflating reader.
 */
#include "Core/IO/BlockTree.h"

#include "Core/IO/Buffer.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

#include <gtest/gtest.h>

#include <numeric>

using namespace Core;
using namespace Core::IO;
using namespace std::string_literals;
using Types::String;

namespace {

std::string ToBytes(std::span<const std::byte> bytes) {
    return std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size());
}

std::string Serialise(const BlockTree& tree) {
    Buffer buffer;
    MemoryStreamWriter writer(&buffer);
    tree.Write(&writer);
    return ToBytes(buffer.AsBytes());
}

// Reads count siblings and returns the last of them, or null. Without a parent the caller has to
// hold the result.
BlockTree* Parse(std::string_view bytes, BlockTree* parent = nullptr, uint32_t count = 1) {
    MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    return BlockTree::ParseFromStream(parent, count, &reader);
}

std::string Deflate(std::string_view bytes) {
    Buffer buffer;
    MemoryStreamWriter sink(&buffer);
    DeflateStreamWriter writer(&sink, 1);
    writer.Write(bytes.data(), uint32_t(bytes.size()));
    // The end of the deflated data is written only on closing, so the buffer is complete only
    // after this.
    writer.Close();
    return ToBytes(buffer.AsBytes());
}

class BlockTreeTest : public testing::Test {
  protected:
    Types::Ref<BlockTree> root = BlockTree::Create(u"Root"_s, nullptr);
    StreamingContext context;
};

} // namespace

TEST_F(BlockTreeTest, SerialisesNodesInTheStoredLayout) {
    Types::Ref<BlockTree> project = BlockTree::Create(u"Project"_s, nullptr);
    project->PutUInt32(&context, u"SoftwareVersion"_s, 0x01020304);
    // Project has no data (four zeros) and one child; SoftwareVersion has 4 bytes of data, lowest
    // byte first, and no children. The s suffix keeps the zeros inside the literal.
    std::string expected = "Project\0\0\0\0\0\x01\0\0\0SoftwareVersion\0\x04\0\0\0\x04\x03\x02\x01\0\0\0\0"s;
    EXPECT_EQ(Serialise(*project), expected);

    const uint8_t* cursor = reinterpret_cast<const uint8_t*>(expected.data());
    const uint8_t* end = cursor + expected.size();
    uint32_t remaining = uint32_t(expected.size());
    // Moves the cursor and lowers the remaining count as it reads. Both are checked below, so that
    // a parser that stops short is noticed.
    Types::Ref<BlockTree> parsed = BlockTree::ParseFromMemory(nullptr, 1, cursor, remaining);
    ASSERT_TRUE(parsed);
    EXPECT_EQ(cursor, end);
    EXPECT_EQ(remaining, 0u);
    uint32_t version = 0;
    EXPECT_TRUE(parsed->GetUInt32(&context, u"SoftwareVersion"_s, version));
    EXPECT_EQ(version, 0x01020304u);
}

TEST_F(BlockTreeTest, StoresEachKindOfValueInItsForm) {
    // Put adds a child at the end, so the last one holds the value just stored.
    auto expectLast = [&](const std::string& bytes) {
        EXPECT_EQ(ToBytes(root->GetChildren().GetLast()->GetData()), bytes);
    };
    root->PutBool(&context, u"bool"_s, true);
    expectLast("\x01");
    root->PutColour(&context, u"colour"_s, Types::Color(0x11, 0x22, 0x33, 0x44));
    expectLast("\x11\x22\x33\x44");
    root->PutUuid(&context, u"id"_s, Types::Uuid::Literal("61626364-6566-6768-696a-6b6c6d6e6f70"));
    expectLast("abcdefghijklmnop");
    root->PutVector3f(&context, u"vector"_s, {1, 2, -2});
    // Floats with the lowest byte first: 1 is 3F800000 and -2 is C0000000.
    expectLast("\0\0\x80\x3F\0\0\0\x40\0\0\0\xC0"s);
    root->PutString(&context, u"text"_s, u"a\u20AC"_s);
    // Text is stored in units of two bytes, lowest first, with a terminator of two zeros; 20AC
    // becomes AC 20.
    expectLast("a\0\xAC\x20\0\0"s);
    root->PutString(&context, u"empty"_s, String::Empty());
    expectLast("\0\0"s);
    Buffer object;
    object.Append("some bytes that are longer than the node itself holds", 53);
    root->PutStreamable(&context, u"object"_s, &object);
    expectLast("some bytes that are longer than the node itself holds");
    // A null text is not stored and leaves no node behind, while the empty one above is stored as
    // its terminator.
    EXPECT_FALSE(root->PutString(&context, u"null"_s, String()));
    EXPECT_FALSE(root->FindChild(u"null"_s));

    Types::Ref<BlockTree> copy = Parse(Serialise(*root));
    ASSERT_TRUE(copy);
    bool flag = false;
    Types::Color colour;
    Types::Uuid id;
    Types::Composite::Vector3f vector;
    String text, empty;
    Buffer readObject;
    EXPECT_TRUE(copy->GetBool(&context, u"bool"_s, flag) && flag);
    EXPECT_TRUE(copy->GetColour(&context, u"colour"_s, colour) && colour == Types::Color(0x11, 0x22, 0x33, 0x44));
    EXPECT_TRUE(copy->GetUuid(&context, u"id"_s, id));
    EXPECT_EQ(id, Types::Uuid::Literal("61626364-6566-6768-696a-6b6c6d6e6f70"));
    EXPECT_TRUE(copy->GetVector3f(&context, u"vector"_s, vector) && vector.z == -2);
    EXPECT_TRUE(copy->GetString(&context, u"text"_s, text) && text == u"a\u20AC");
    EXPECT_TRUE(copy->GetString(&context, u"empty"_s, empty) && empty == u"");
    EXPECT_TRUE(copy->GetStreamable(&context, u"object"_s, &readObject));
    EXPECT_EQ(ToBytes(readObject.AsBytes()), ToBytes(object.AsBytes()));
    EXPECT_FALSE(context.HasFailed());
}

TEST_F(BlockTreeTest, AMissingNameIsNoErrorAndAWrongSizeIs) {
    root->PutUInt16(&context, u"a"_s, 1);
    // Names may occur twice, and a lookup takes the first. That one has 2 bytes, so asking for 4
    // fails below, although the second would fit.
    root->PutUInt32(&context, u"a"_s, 2);
    uint16_t first = 0;
    EXPECT_TRUE(root->GetUInt16(&context, u"a"_s, first));
    EXPECT_EQ(first, 1u);
    uint32_t value = 7;
    // Names are matched with their case, so this one is missing: the result is false, but the
    // context stays clean and value keeps its 7.
    EXPECT_FALSE(root->GetUInt32(&context, u"A"_s, value));
    EXPECT_FALSE(context.HasFailed());
    EXPECT_FALSE(root->GetUInt32(&context, u"a"_s, value));
    EXPECT_TRUE(context.HasFailed());
    EXPECT_EQ(value, 7u);
}

TEST_F(BlockTreeTest, TextsWithoutATerminatorAreRefused) {
    // The text "a" without its terminator, no bytes at all, and odd lengths. The last has a
    // terminator in the middle, but its 7 bytes don't make whole units.
    for (const std::string& data : {""s, "\0"s, "a\0"s, "ab\0"s, "a\0\0"s, "a\0\0\0b\0\0"s}) {
        // A fresh context each time, as a failure stays in it.
        StreamingContext reading;
        Types::Ref<BlockTree> node = BlockTree::Create(u"node"_s, nullptr);
        node->PutData(&context, u"text"_s, data.data(), uint32_t(data.size()));
        String text = u"old"_s;
        EXPECT_FALSE(node->GetString(&reading, u"text"_s, text)) << testing::PrintToString(data);
        // Unlike a number, which keeps its old value on failure, the text is set to null.
        EXPECT_TRUE(text.IsNull() && reading.HasFailed());
    }
}

TEST_F(BlockTreeTest, ANodeWithoutANameStillWritesItsTerminator) {
    Types::Ref<BlockTree> node = BlockTree::Create(String(), nullptr);
    // One byte for the terminator of the name, four for the size and four for the number of
    // children.
    EXPECT_EQ(Serialise(*node), "\0\0\0\0\0\0\0\0\0"s);
}

TEST_F(BlockTreeTest, DeletedChildrenLeaveTheirParent) {
    // The parent takes up the new child, so the result can be dropped.
    for (const String& name : {u"a"_s, u"b"_s, u"c"_s}) BlockTree::Create(name, root.Get());
    delete root->FindChild(u"b"_s);
    String names = String::Empty();
    for (BlockTree* child : root->GetChildren()) names.Append(child->GetName());
    EXPECT_EQ(names, u"ac"_s);
    // Deletes the very child the loop stands on, so the iteration must not need it to find the
    // next.
    for (BlockTree* child : root->GetChildren()) delete child;
    EXPECT_TRUE(root->GetChildren().IsEmpty());
    BlockTree::Create(u"d"_s, root.Get());
    // Emptying the list must have reset both of its ends, or the new child would be tied to a
    // deleted one.
    EXPECT_EQ(root->GetChildren().GetFirst(), root->GetChildren().GetLast());
}

TEST_F(BlockTreeTest, CutDataLeavesNothingBehind) {
    BlockTree::CreateWithData(u"first"_s, root.Get(), "0123456789abcdefghij", 20);
    BlockTree* second = BlockTree::Create(u"second"_s, root.Get());
    BlockTree::CreateWithData(u"inner"_s, second, "xy", 2);
    // Two siblings in a row with no node around them, which is why they are parsed with a count of
    // 2.
    std::string bytes = Serialise(*root->GetChildren().GetFirst()) + Serialise(*second);

    Types::Ref<BlockTree> parent = BlockTree::Create(u"parent"_s, nullptr);
    BlockTree* before = BlockTree::Create(u"before"_s, parent.Get());
    // Cuts the data at each possible place. When the cut falls in the second node, the first has
    // already been read whole and still has to be taken out of the parent again.
    for (size_t length = 0; length < bytes.size(); ++length) {
        EXPECT_FALSE(Parse(bytes.substr(0, length), parent.Get(), 2)) << length;
        ASSERT_EQ(parent->GetChildren().GetLast(), before) << length;
    }
    BlockTree* last = Parse(bytes, parent.Get(), 2);
    EXPECT_EQ(last, parent->GetChildren().GetLast());
    // The node from before and the two just read.
    EXPECT_EQ(parent->GetChildren().GetCount(), 3u);
}

TEST_F(BlockTreeTest, ClaimedSizesAllocateNothing) {
    // After the name x comes a size of 0xFFFFFFF0, nearly 4 GB, followed by only 9 bytes.
    std::string claim = "x\0\xF0\xFF\xFF\xFF"s + "some data";
    EXPECT_FALSE(Parse(claim));
    // An inflating reader can't tell how much is left.
    std::string deflated = Deflate(claim);
    MemoryStreamReader source(deflated.data(), uint32_t(deflated.size()));
    InflateStreamReader reader(&source);
    // Here the size can't be compared with what is left, so memory may grow only with the bytes
    // that really arrive.
    EXPECT_FALSE(BlockTree::ParseFromStream(nullptr, 1, &reader));
}

TEST_F(BlockTreeTest, LargeDataOfUnknownLengthArrivesWhole) {
    for (int i = 0; i < 20000; ++i) BlockTree::Create(u"Empty"_s, root.Get()); // some on the borders of buffers
    std::vector<uint32_t> numbers(100000);
    std::iota(numbers.begin(), numbers.end(), 0);
    // 400,000 bytes in one node, which the parser has to gather without knowing beforehand whether
    // they will all come.
    root->PutData(&context, u"numbers"_s, numbers.data(), uint32_t(numbers.size() * 4));
    std::string deflated = Deflate(Serialise(*root));
    MemoryStreamReader source(deflated.data(), uint32_t(deflated.size()));
    InflateStreamReader reader(&source);
    Types::Ref<BlockTree> copy = BlockTree::ParseFromStream(nullptr, 1, &reader);
    ASSERT_TRUE(copy);
    // Comparing the written forms covers names, data, order and number of all nodes at once.
    EXPECT_EQ(Serialise(*copy), Serialise(*root));
}

TEST_F(BlockTreeTest, NestingEndsAtItsLimit) {
    auto nested = [](uint32_t depth) {
        std::string bytes;
        // One level is 9 bytes: no name, no data, one child. The loop adds depth - 1 of them and
        // the return closes with a childless node, so a depth of 3 gives 27 bytes.
        for (uint32_t i = 1; i < depth; ++i) bytes += "\0\0\0\0\0\x01\0\0\0"s;
        return bytes + "\0\0\0\0\0\0\0\0\0"s;
    };
    Types::Ref<BlockTree> deepest = Parse(nested(BlockTree::MaximumDepth));
    EXPECT_TRUE(deepest);
    EXPECT_FALSE(Parse(nested(BlockTree::MaximumDepth + 1)));
    // About 9 MB of nesting. The parser has to stop at its limit and not follow the data down.
    EXPECT_FALSE(Parse(nested(1000000)));
}
