/*
 * The same expectations run against readers over memory, a file and a deflated stream, so that
 * callers can swap one for another. Source builds the reader for the test's parameter and keeps
 * alive what it reads from. Where the kinds differ, the expectation names the kind. The tests at
 * the end cover what belongs to one reader alone.
 */
#include "Core/IO/StreamReader.h"

#include "Core/IO/File.h"
#include "Core/IO/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <zlib.h>

using namespace Core;
using namespace Core::IO;
using namespace std::string_literals;

namespace {

std::string Compress(const std::string& bytes) {
    std::string result(compressBound(bytes.size()), '\0');
    uLongf size = result.size();
    compress(reinterpret_cast<Bytef*>(result.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
             bytes.size());
    result.resize(size);
    return result;
}

/// The same bytes behind each kind of reader.
class Source {
  public:
    enum Kind { Memory, InFile, Deflated };

    Source(Kind kind, const std::string& bytes)
        : bytes_(kind == Deflated ? Compress(bytes) : bytes)
        , memory_(bytes_.data(), uint32_t(bytes_.size())) {
        if (kind == InFile) {
            file_ = new File(folder_ / "data");
            file_->Write(bytes_.data(), uint32_t(bytes_.size()));
            reader_ = std::make_unique<FileStreamReader>(file_.Get());
        } else if (kind == Deflated) {
            reader_ = std::make_unique<InflateStreamReader>(&memory_);
        }
    }
    // Only a file or deflated source needs reader_; for Memory it stays null and memory_ itself is
    // handed out.
    StreamReader& operator*() { return reader_ ? *reader_ : static_cast<StreamReader&>(memory_); }
    StreamReader* operator->() { return &**this; }

  private:
    // The order of members counts: memory_ points into bytes_, and going in reverse, the reader is
    // destroyed before its file and the file before its folder.
    TemporaryFolder folder_;
    std::string bytes_;
    MemoryStreamReader memory_;
    Types::Ref<File> file_;
    std::unique_ptr<StreamReader> reader_;
};

class StreamReaderTest : public testing::TestWithParam<Source::Kind> {};
INSTANTIATE_TEST_SUITE_P(Sources, StreamReaderTest, testing::Values(Source::Memory, Source::InFile, Source::Deflated));

// Three times 64 KiB and five bytes more. The text repeats every 23 letters, and 65536 % 23 is 9,
// so a block in the wrong place shows.
constexpr uint32_t Large = 3 * 65536 + 5;
std::string MakeLargeText() {
    std::string text(Large, '\0');
    for (uint32_t i = 0; i < Large; ++i) text[i] = char('a' + i % 23);
    return text;
}

} // namespace

TEST_P(StreamReaderTest, ReadsStoredValues) {
    // Strings carry a little-endian length that is one too large, which leaves 0 for null and 1
    // for empty: 3 means "ab".
    Source source(GetParam(), "\0\0\0\0\x01\0\0\0\x03\0\0\0ab"
                              "\x00\x11\x22\x33\x44\x55\x66\x77\x88\x99\xAA\xBB\xCC\xDD\xEE\xFF"
                              "\x02\x34\x12\0\0\x80\x3F\x11\x22\x33\x44\x01\0"s);
    EXPECT_TRUE(source->ReadString().IsNull());
    EXPECT_EQ(source->ReadString(), u"");
    EXPECT_EQ(source->ReadString(), u"ab");
    EXPECT_EQ(source->ReadUuid(), Types::Uuid::Literal("00112233-4455-6677-8899-aabbccddeeff"));
    // The stored byte is 2, which still counts as true.
    EXPECT_TRUE(source->ReadValue<bool>());
    EXPECT_EQ(source->ReadValue<int16_t>(), 0x1234);
    EXPECT_EQ(source->ReadValue<float>(), 1.0f);
    EXPECT_EQ(source->ReadColour(), Types::Color(0x11, 0x22, 0x33, 0x44));
    EXPECT_FALSE(source->HasError());
    EXPECT_EQ(source->ReadUInt32(), 0u);
    EXPECT_TRUE(source->HasError());
    EXPECT_FALSE(source->ReadUuid().IsValid());
}

TEST_P(StreamReaderTest, ReadsTextsUpToTheirTerminator) {
    Source source(GetParam(), "\0\0\0\xE9\0\xC3\xA9\0\xAC\x20\x01\0\0\0cut"s);
    EXPECT_EQ(source->ReadLatin1(), u"");
    EXPECT_EQ(source->ReadWide(), u"");
    EXPECT_EQ(source->ReadLatin1(), u"\u00E9");
    EXPECT_EQ(source->ReadUtf8(), u"\u00E9");
    // The units are AC 20, 01 00 and 00 00: a search for two zero bytes that ignored the pairing
    // would stop in the middle of U+0001.
    EXPECT_EQ(source->ReadWide(), u"\u20AC\u0001");
    EXPECT_TRUE(source->ReadUtf8().IsNull());
    // Text cut off by the end is null for each kind, but only the memory reader calls it an error.
    EXPECT_EQ(source->HasError(), GetParam() == Source::Memory);
}

TEST_P(StreamReaderTest, ReadsLinesOfEveryEnding) {
    Source source(GetParam(), "a\r\nb\n\nc\rd\r"s);
    // \r\n ends one line, \n\n makes an empty one, and a lone \r ends a line too.
    for (const char16_t* line : {u"a", u"b", u"", u"c", u"d"}) EXPECT_EQ(source->ReadUtf8Line(), line);
    EXPECT_FALSE(source->HasError());
    EXPECT_TRUE(source->ReadUtf8Line().IsNull());
    // Past the last line it is the other way round: the memory reader returns null without an
    // error.
    EXPECT_EQ(source->HasError(), GetParam() != Source::Memory);

    Source wide(GetParam(), "x\0\r\0\n\0\x3D\xD8\x00\xDE\n\0\x0D\x0A\n\0z\0"s);
    EXPECT_EQ(wide->ReadWideLine(), u"x");
    EXPECT_EQ(wide->ReadUtf16Line(), u"\uFFFD");
    // 0D 0A is one unit here, U+0A0D, and not a line ending.
    EXPECT_EQ(wide->ReadWideLine(), u"\u0A0D");
    EXPECT_EQ(wide->ReadWideLine(), u"z");
}

TEST_P(StreamReaderTest, ServesMoreThanItsBufferAtOnceAndPiecewise) {
    std::string text = MakeLargeText();
    Source source(GetParam(), text);
    std::string read(Large, '\0');
    uint32_t at = 0;
    for (uint32_t piece = 1; at < Large; piece = piece * 3 + 1) {
        uint32_t got = source->Read(read.data() + at, std::min(piece, Large - at));
        ASSERT_EQ(got, std::min(piece, Large - at));
        at += got;
    }
    EXPECT_EQ(read, text);
    EXPECT_EQ(source->GetPosition(), Large);
    EXPECT_EQ(source->GetRemaining(), 0u);
    EXPECT_EQ(source->Read(read.data(), 1), 0u);
    EXPECT_FALSE(source->HasError());
}

TEST_P(StreamReaderTest, SeeksForward) {
    std::string text = MakeLargeText();
    Source source(GetParam(), text);
    source->Seek(20000, true);
    EXPECT_EQ(source->ReadValue<char>(), text[20000]);
    // Relative to 20001, as the read before took one byte.
    source->Seek(9, false);
    EXPECT_EQ(source->ReadValue<char>(), text[20010]);
    source->Seek(Large, true);
    EXPECT_FALSE(source->HasError());
    EXPECT_EQ(source->GetRemaining(), 0u);
    source->Seek(-1, true);
    EXPECT_TRUE(source->HasError());
}

TEST_P(StreamReaderTest, AClaimedLengthAllocatesNothing) {
    Source text(GetParam(), "\xFF\xFF\xFF\xFF"s + "abc");
    EXPECT_TRUE(text->ReadString().IsNull());
    EXPECT_TRUE(text->HasError());

    Source block(GetParam(), "abc");
    Types::Collections::ValBuffer<uint8_t> bytes;
    // Just three bytes follow, so memory may grow only with what arrives, not with the claim.
    EXPECT_FALSE(block->ReadBlock(bytes, 0xFFFFFFF0));
    EXPECT_LT(bytes.GetCapacity(), 1u << 20);
}

TEST(FileStreamReaderTest, SeeksBackwardsAndPeeks) {
    std::string text = MakeLargeText();
    Source source(Source::InFile, text);
    auto& reader = static_cast<BufferedStreamReader&>(*source);
    reader.Seek(190000, true);
    char bytes[4];
    // Peeks at the last four bytes before 16384 after a jump back, then checks that the position
    // hasn't moved.
    reader.Seek(16380, true);
    EXPECT_TRUE(reader.Peek(bytes, 4));
    EXPECT_EQ(std::string(bytes, 4), text.substr(16380, 4));
    EXPECT_EQ(reader.GetPosition(), 16380u);
    EXPECT_EQ(reader.GetRemaining(), Large - 16380);
    reader.Seek(Large - 2, true);
    EXPECT_FALSE(reader.Peek(bytes, 4));
    EXPECT_TRUE(reader.HasError());
}

TEST(FileStreamReaderTest, AMissingFileIsAnError) {
    TemporaryFolder folder;
    Types::Ref<File> file = new File(folder / "missing");
    FileStreamReader reader(file.Get());
    EXPECT_FALSE(reader.HasError());
    reader.ReadUInt32();
    EXPECT_TRUE(reader.HasError());
}

TEST(MemoryStreamReaderTest, SeeksWithinItsBlockAndNeverReadsInPart) {
    MemoryStreamReader reader("abcd", 4);
    reader.Seek(4, true);
    // From the end back to 1, so "bc" is next and one byte remains, too little for the two asked
    // for below.
    reader.Seek(-3, false);
    EXPECT_EQ(reader.ReadUtf8Bytes(2), u"bc");
    char bytes[2] = {'x', 'y'};
    reader.ReadBytes(bytes, 2);
    EXPECT_TRUE(reader.HasError());
    EXPECT_EQ(bytes[0], 'x');
    MemoryStreamReader other("abcd", 4);
    other.Seek(5, true);
    EXPECT_TRUE(other.HasError());
}

TEST(InflateStreamReaderTest, KnowsItsEndAndTakesNothingBeyond) {
    std::string deflated = Compress(std::string(100000, 'a')) + "next";
    MemoryStreamReader source(deflated.data(), uint32_t(deflated.size()));
    InflateStreamReader reader(&source);
    reader.ReadBytes(nullptr, 1);
    EXPECT_EQ(reader.GetRemaining(), StreamReader::Unknown);
    reader.Seek(99999, true);
    EXPECT_EQ(reader.ReadValue<char>(), 'a');
    EXPECT_EQ(reader.GetRemaining(), 0u);
    // The inflater may not swallow bytes after its stream, as the source goes on from there.
    EXPECT_EQ(source.ReadUtf8Bytes(4), u"next");
}

TEST(InflateStreamReaderTest, CutDataIsDeliveredAndDamagedDataIsNot) {
    std::string deflated = Compress(MakeLargeText());
    char bytes[64];

    MemoryStreamReader half(deflated.data(), uint32_t(deflated.size() / 2));
    InflateStreamReader cut(&half);
    EXPECT_EQ(cut.Read(bytes, sizeof bytes), sizeof bytes);
    // Seeking forward has to inflate its way there and runs out of data.
    cut.Seek(Large, true);
    EXPECT_TRUE(cut.HasError());

    // The first byte names the method: 0x78 becomes 0x2D, whose low four bits are 13 and no longer
    // 8 for deflate.
    deflated[0] ^= 0x55;
    MemoryStreamReader source(deflated.data(), uint32_t(deflated.size()));
    InflateStreamReader damaged(&source);
    EXPECT_EQ(damaged.Read(bytes, sizeof bytes), 0u);
}
