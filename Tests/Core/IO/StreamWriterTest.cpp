/*
 * Bytes written through the memory and deflating writers are compared with the expected ones, for
 * deflated data after zlib has inflated them again. The deflating writer passes its output to
 * another writer, so it must be closed before the result is complete, and errors of that writer
 * come back through it.
 */
#include "Core/IO/StreamWriter.h"

#include "Core/IO/Buffer.h"

#include <gtest/gtest.h>
#include <zlib.h>

using namespace Core;
using namespace Core::IO;
using namespace std::string_literals;
using Types::String;

namespace {

std::string ToString(const Buffer& buffer) {
    return std::string(reinterpret_cast<const char*>(buffer.GetData()), buffer.GetLength());
}

/// Takes so many bytes and no more, like a full disk.
class FullSink final : public StreamWriter {
  public:
    uint32_t GetPosition() const override { return position_; }
    bool HasError() const override { return position_ > 100; }
    bool Write(const void*, uint32_t count) override {
        // Refused bytes count as well, so once past 100 the error stays.
        position_ += count;
        return !HasError();
    }
    void Flush() override {}

  private:
    uint32_t position_ = 0;
};

} // namespace

TEST(StreamWriterTest, WritesEachKindOfText) {
    Buffer buffer;
    MemoryStreamWriter writer(&buffer);
    // Compares what was written since the last check, then empties the buffer for the next.
    auto expect = [&](const std::string& bytes) {
        EXPECT_EQ(ToString(buffer), bytes);
        buffer.Clear();
    };
    writer.WriteString(String());
    expect("\0\0\0\0"s);
    writer.WriteString(String::Empty());
    expect("\x01\0\0\0"s);
    writer.WriteString(u"ab"_s);
    expect("\x03\0\0\0ab"s);
    writer.WriteText(u"ab"_s, true);
    expect("ab\0"s);
    writer.WriteText(u"ab"_s, false);
    expect("ab");
    // U+20AC has no place in Latin-1 and becomes a space.
    writer.WriteLatin1(u"\u00E9\u20AC"_s);
    expect("\xE9 \0"s);
    writer.WriteWide(u"\u20AC"_s);
    expect("\xAC\x20\0\0"s);
    // A null string writes nothing, not even the terminator it was asked for.
    writer.WriteText(String(), true);
    writer.WriteLatin1(String());
    writer.WriteWide(String());
    expect("");
    EXPECT_FALSE(writer.HasError());
}

TEST(StreamWriterTest, DeflatesOneCompleteStream) {
    std::string text;
    for (int i = 0; i < 20000; ++i) text += std::to_string(i * 7919);
    Types::Collections::ValBuffer<uint8_t> deflated;
    MemoryStreamWriter sink(&deflated);
    DeflateStreamWriter writer(&sink, 2);
    for (size_t at = 0, piece = 1; at < text.size(); at += piece, piece *= 5) {
        writer.Write(text.data() + at, uint32_t(std::min(piece, text.size() - at)));
    }
    EXPECT_EQ(writer.GetPosition(), text.size());
    writer.Close();
    uint32_t size = deflated.GetCount();
    writer.Close();
    EXPECT_EQ(deflated.GetCount(), size);

    // One byte of room to spare, so that a text too long would show up.
    std::string inflated(text.size() + 1, '\0');
    uLongf length = inflated.size();
    ASSERT_EQ(uncompress(reinterpret_cast<Bytef*>(inflated.data()), &length, deflated.GetData(), size), Z_OK);
    inflated.resize(length);
    EXPECT_EQ(inflated, text);

    EXPECT_FALSE(writer.HasError());
    // After Close the stream is finished: late bytes raise an error and don't reach the sink.
    writer.Write("late", 4);
    writer.Flush();
    EXPECT_TRUE(writer.HasError());
    EXPECT_EQ(deflated.GetCount(), size);
}

TEST(StreamWriterTest, LeavesCompressedBytesAlone) {
    const std::string text(50000, 't'), picture(300000, 'p');
    Types::Collections::ValBuffer<uint8_t> deflated;
    MemoryStreamWriter sink(&deflated);
    DeflateStreamWriter writer(&sink, 2);
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(writer.WriteCompressed(picture.data(), uint32_t(picture.size())));
        EXPECT_TRUE(writer.Write(text.data(), uint32_t(text.size())));
    }
    writer.Close();
    EXPECT_FALSE(writer.HasError());
    // The pictures as they are, and next to nothing for the text between them.
    EXPECT_GT(deflated.GetCount(), 2 * picture.size());
    // Deflate stores raw bytes in blocks of at most 65535 with 5 bytes of frame, so 300000 bytes
    // need at least 5 blocks and 25 bytes extra. The run of 'p' would shrink to very little if it
    // were compressed.
    EXPECT_LT(deflated.GetCount(), 2 * picture.size() + 2000);

    std::string inflated(2 * (picture.size() + text.size()), '\0');
    uLongf length = inflated.size();
    ASSERT_EQ(uncompress(reinterpret_cast<Bytef*>(inflated.data()), &length, deflated.GetData(), deflated.GetCount()),
              Z_OK);
    EXPECT_EQ(inflated, picture + text + picture + text);
}

TEST(StreamWriterTest, AFullSinkIsReported) {
    FullSink sink;
    DeflateStreamWriter writer(&sink, 0);
    std::string text(100000, 'x');
    // Write reports the failure at once, and Close doesn't wipe it out.
    EXPECT_FALSE(writer.Write(text.data(), uint32_t(text.size())));
    writer.Close();
    EXPECT_TRUE(writer.HasError());
}
