/*
 * Turns the bytes of a file, a zlib stream or a memory block into strings, colours, identifiers
 * and raw blocks. The typed reads rest on ReadBytes, GetBuffered and ReadText, which the buffered
 * and the memory readers implement separately. A buffered reader holds its unread bytes between
 * index_ and fill_ and refills through ReadSource, supplied by the file and inflating readers; the
 * latter draws on another reader in turn, so readers can be chained. As errors stick, a caller can
 * read several values and test HasError once afterwards.
 */
#include "Core/IO/StreamReader.h"

#include "Core/IO/File.h"

#include <algorithm>
#include <zlib.h>

namespace Core::IO {

using Types::Color;
using Types::String;
using Types::Uuid;
using Types::Collections::ValBuffer;

namespace {

// A few bytes inflate to any amount; no text of ours comes near this.
constexpr uint32_t LongestCollectedText = 1 << 26;

std::string_view AsCharacters(std::span<const uint8_t> text) {
    return {reinterpret_cast<const char*>(text.data()), text.size()};
}

String DecodeLatin1(std::span<const uint8_t> text) {
    if (text.empty()) return String::Empty();
    return String::FromLatin1(AsCharacters(text).data(), int32_t(std::min<size_t>(text.size(), INT32_MAX)));
}

String DecodeUtf8(std::span<const uint8_t> text) {
    return String::FromUtf8(AsCharacters(text));
}

// Copies, because the bytes may lie at an odd address where char16_t can't be read directly. An
// odd last byte is dropped.
std::u16string CopyUnits(std::span<const uint8_t> text) {
    std::u16string units(text.size() / 2, u'\0');
    if (!units.empty()) std::memcpy(units.data(), text.data(), units.size() * 2);
    return units;
}

String DecodeWide(std::span<const uint8_t> text) {
    return String::FromView(CopyUnits(text));
}

String DecodeUtf16(std::span<const uint8_t> text) {
    return String::FromUtf16(CopyUnits(text).c_str());
}

uint16_t GetUnit(const uint8_t* at, uint32_t unitSize) {
    return unitSize == 1 ? at[0] : uint16_t(at[0] | at[1] << 8);
}

} // namespace

// A stored 6 announces five bytes. A length that can't be read comes back as 0 and so gives the
// null string.
String StreamReader::ReadString() {
    uint32_t length = ReadUInt32();
    if (length == 0) return String();
    if (length == 1) return String::Empty();
    --length;
    // A text that lies wholly in memory is decoded in place, before it is consumed: a later refill
    // would overwrite the bytes. Others are gathered by ReadBlock first.
    if (std::span<const uint8_t> ready = GetBuffered(); ready.size() >= length) {
        String text = DecodeUtf8(ready.first(length));
        ReadBytes(nullptr, length);
        return text;
    }
    ValBuffer<uint8_t> bytes;
    return ReadBlock(bytes, length) ? DecodeUtf8(bytes.AsSpan()) : String();
}

String StreamReader::ReadLatin1() {
    Text text = ReadText(1, TextEnd::Nul);
    return text ? DecodeLatin1(*text) : String();
}
String StreamReader::ReadWide() {
    Text text = ReadText(2, TextEnd::Nul);
    return text ? DecodeWide(*text) : String();
}
String StreamReader::ReadUtf8() {
    Text text = ReadText(1, TextEnd::Nul);
    return text ? DecodeUtf8(*text) : String();
}
String StreamReader::ReadLatin1Line() {
    Text text = ReadText(1, TextEnd::Line);
    return text ? DecodeLatin1(*text) : String();
}
String StreamReader::ReadWideLine() {
    Text text = ReadText(2, TextEnd::Line);
    return text ? DecodeWide(*text) : String();
}
String StreamReader::ReadUtf8Line() {
    Text text = ReadText(1, TextEnd::Line);
    return text ? DecodeUtf8(*text) : String();
}
String StreamReader::ReadUtf16Line() {
    Text text = ReadText(2, TextEnd::Line);
    return text ? DecodeUtf16(*text) : String();
}

Uuid StreamReader::ReadUuid() {
    std::array<uint8_t, 16> bytes{};
    ReadBytes(bytes.data(), sizeof bytes);
    return HasError() ? Uuid() : Uuid::FromBytes(bytes);
}

Color StreamReader::ReadColour() {
    uint8_t bytes[4] = {};
    ReadBytes(bytes, sizeof bytes);
    return HasError() ? Color() : Color(bytes[0], bytes[1], bytes[2], bytes[3]);
}

// With an unknown remainder the first piece is at most 64 KiB, and later ones at most as large as
// what has arrived: 1,000,000 bytes come as 65,536, 65,536, 131,072, 262,144 and 475,712. A false
// length therefore costs little memory before the data runs out.
bool StreamReader::ReadBlock(ValBuffer<uint8_t>& destination, uint32_t count) {
    destination.Clear();
    while (destination.GetCount() < count && !HasError()) {
        uint32_t have = destination.GetCount();
        uint32_t piece = count - have;
        uint32_t remaining = GetRemaining();
        if (remaining == Unknown) piece = std::min(piece, std::max(have, 1u << 16));
        // A piece longer than the known remainder is skipped without memory being reserved for it.
        // The skip runs into the end and sets the error flag, which ends the loop.
        bool enough = piece <= remaining && destination.Resize(have + piece);
        ReadBytes(enough ? destination.GetData() + have : nullptr, piece);
    }
    return !HasError();
}

// Buffered readers

uint32_t BufferedStreamReader::GetRemaining() {
    uint32_t source = GetSourceRemaining();
    // Summed in 64 bits, since source and buffer together can exceed 32, and capped one below
    // Unknown so that a known amount is never taken for an unknown one.
    return source == Unknown ? Unknown : uint32_t(std::min<uint64_t>(uint64_t(source) + fill_ - index_, Unknown - 1));
}

// Goes forward only, by reading and discarding. At position 100, an absolute 150 skips 50 bytes,
// while 40 gives a distance of -60 and an error.
void BufferedStreamReader::Seek(int64_t offset, bool absolute) {
    int64_t distance = absolute ? offset - position_ : offset;
    if (distance < 0 || distance > UINT32_MAX) {
        SetError();
    } else {
        ReadBytes(nullptr, uint32_t(distance));
    }
}

void BufferedStreamReader::ReadBytes(void* destination, uint32_t count) {
    // Nearly all reads are small, and end here.
    if (destination && !HasError() && count <= fill_ - index_ && count <= UINT32_MAX - position_) {
        std::memcpy(destination, buffer_.get() + index_, count);
        index_ += count;
        position_ += count;
        return;
    }
    // A read that falls short has still consumed what there was.
    if (Read(destination, count) < count) SetError();
}

uint32_t BufferedStreamReader::Read(void* destination, uint32_t count) {
    if (HasError()) return 0;
    // Positions end here; what lies beyond can't be reached.
    count = std::min(count, UINT32_MAX - position_);
    uint32_t total = 0;
    while (total < count) {
        // With the buffer empty, large requests go straight to the destination and save a copy. Of
        // 200,000 bytes with 1,000 buffered, the 1,000 are copied first and the source is then
        // asked for 199,000. It may deliver fewer, hence the loop; only 0 means the end.
        if (destination && index_ == fill_ && count - total >= BufferSize) {
            uint32_t got = ReadSource(static_cast<uint8_t*>(destination) + total, count - total);
            total += got;
            if (got == 0) break;
            continue;
        }
        if (!Fill(1)) break;
        uint32_t piece = std::min(count - total, fill_ - index_);
        if (destination) std::memcpy(static_cast<uint8_t*>(destination) + total, buffer_.get() + index_, piece);
        index_ += piece;
        total += piece;
    }
    position_ += total;
    return total;
}

// May have to wait for the source when the buffer is empty. The span holds until the next call
// that refills the buffer.
std::span<const uint8_t> BufferedStreamReader::GetBuffered() {
    if (HasError() || !Fill(1)) return {};
    return {buffer_.get() + index_, fill_ - index_};
}

// Asking for more than is left sets the lasting error flag, so this is no test for the end of the
// data.
bool BufferedStreamReader::Peek(void* destination, uint32_t count) {
    if (HasError() || count > BufferSize || !Fill(count)) {
        SetError();
        return false;
    }
    std::memcpy(destination, buffer_.get() + index_, count);
    return true;
}

// Moves the unread bytes to the front to make room behind them, so pointers into the buffer are
// stale afterwards. If one byte of a two-byte unit is left at index 65,535, it moves to 0 and the
// other half is read in behind it. The count must not exceed BufferSize, or a full buffer would
// ask the source for 0 bytes and look like its end.
bool BufferedStreamReader::FillFromSource(uint32_t count) {
    std::memmove(buffer_.get(), buffer_.get() + index_, fill_ - index_);
    fill_ -= index_;
    index_ = 0;
    while (fill_ < count) {
        uint32_t got = ReadSource(buffer_.get() + fill_, BufferSize - fill_);
        if (got == 0) return false;
        fill_ += got;
    }
    return true;
}

// The source must already stand at this position. The error flag stays as it is.
void BufferedStreamReader::RestartAt(uint32_t position) {
    fill_ = index_ = 0;
    position_ = position;
}

// Collects the text in text_, because it may span several refills of the buffer. An empty line
// gives an empty text, whereas a line asked for at the end of the data gives none and sets the
// error flag. A 0 unit ends a line too.
StreamReader::Text BufferedStreamReader::ReadText(uint32_t unitSize, TextEnd end) {
    text_.clear();
    if (HasError()) return std::nullopt;
    bool isLine = end == TextEnd::Line;
    if (isLine && !Fill(unitSize)) {
        SetError();
        return std::nullopt;
    }
    auto skip = [&] { index_ += unitSize, position_ += unitSize; };
    while (Fill(unitSize)) {
        const uint8_t* at = buffer_.get() + index_;
        uint16_t unit = GetUnit(at, unitSize);
        if (unit == 0 || (isLine && (unit == '\n' || unit == '\r'))) {
            skip();
            // Fill may move the buffer, so the next unit is looked up afresh and not through the
            // old pointer. A CR at the very end of the data still ends its line.
            if (unit == '\r' && Fill(unitSize) && GetUnit(buffer_.get() + index_, unitSize) == '\n') skip();
            return text_;
        }
        // The limit counts bytes, so two-byte texts reach it at half as many units.
        if (text_.size() >= LongestCollectedText) {
            SetError();
            return std::nullopt;
        }
        text_.insert(text_.end(), at, at + unitSize);
        skip();
    }
    if (isLine) return text_;
    if (unitSize == 2) SetError();
    return std::nullopt;
}

// Files

bool FileStreamReader::Open() {
    // Tried once: after a failure the state stays Failed, and later calls don't touch the file
    // again.
    if (state_ == Unopened) {
        // The largest value stands for any failure and fails the test below. A size equal to
        // Unknown is refused as well, as it could not be told from an unknown remainder.
        uint64_t size = file_->OpenRead() && file_->Seek(0) ? file_->GetOpenSize() : UINT64_MAX;
        state_ = size < Unknown ? Opened : Failed;
        fileSize_ = state_ == Opened ? uint32_t(size) : 0;
    }
    return state_ == Opened;
}

void FileStreamReader::Seek(int64_t offset, bool absolute) {
    if (!Open() || HasError()) return;
    int64_t target = absolute ? offset : GetPosition() + offset;
    // Short steps forward are read through, which keeps the buffer, and impossible targets are
    // left to the base, where they end in an error. From position 1,000, a seek to 1,500 skips 500
    // bytes, while 200 or 100,000 moves the file and drops the buffer.
    if (target < 0 || target > UINT32_MAX || (target >= GetPosition() && target - GetPosition() <= BufferSize)) {
        BufferedStreamReader::Seek(target, true);
    } else if (file_->Seek(target)) {
        RestartAt(uint32_t(target));
        filePosition_ = uint32_t(target);
    } else {
        SetError();
    }
}

uint32_t FileStreamReader::GetSourceRemaining() {
    // A seek may have gone past the end; without the comparison the subtraction would wrap to a
    // huge remainder.
    return Open() && filePosition_ < fileSize_ ? fileSize_ - filePosition_ : 0;
}

uint32_t FileStreamReader::ReadSource(void* destination, uint32_t count) {
    // The file's Read tells only success or failure, so the count is first cut to what is certain
    // to be there by the size taken at opening.
    count = std::min(count, GetSourceRemaining());
    if (count == 0) return 0;
    if (!file_->Read(destination, count)) {
        state_ = Failed;
        return 0;
    }
    filePosition_ += count;
    return count;
}

// Inflating

struct InflateStreamReader::Inflater {
    z_stream stream{};
    enum { Running, Ended, Failed } state = Running;
};

InflateStreamReader::InflateStreamReader(StreamReader* source, StreamingContext* context)
    : source_(source)
    , context_(context)
    , inflater_(std::make_unique<Inflater>()) {
    if (inflateInit(&inflater_->stream) != Z_OK) inflater_->state = Inflater::Failed;
}

InflateStreamReader::~InflateStreamReader() {
    inflateEnd(&inflater_->stream);
}

uint32_t InflateStreamReader::GetSourceRemaining() {
    // The inflated size can't be known beforehand, so ReadBlock grows its memory step by step for
    // this reader.
    return inflater_->state == Inflater::Running && source_->GetRemaining() ? Unknown : 0;
}

// Inflates straight from the source's buffer into the destination. Failing here only stops the
// delivery; the error flag follows when ReadBytes, for one, comes up short.
uint32_t InflateStreamReader::ReadSource(void* destination, uint32_t count) {
    z_stream& stream = inflater_->stream;
    stream.next_out = static_cast<Bytef*>(destination);
    stream.avail_out = count;
    while (inflater_->state == Inflater::Running && stream.avail_out) {
        std::span<const uint8_t> input = source_->GetBuffered();
        stream.next_in = const_cast<Bytef*>(input.data());
        stream.avail_in = uint32_t(input.size());
        int result = inflate(&stream, Z_NO_FLUSH);
        // Consumes just what zlib took: with 65,536 bytes offered and 536 left over, the source
        // advances by 65,000. Whatever follows the compressed stream thus stays unread in the
        // source.
        source_->ReadBytes(nullptr, uint32_t(input.size()) - stream.avail_in);
        if (result == Z_STREAM_END) {
            inflater_->state = Inflater::Ended;
        } else if (result == Z_BUF_ERROR) {
            // The data ends early. What came so far is delivered, the next call fails.
            if (stream.avail_out == count) inflater_->state = Inflater::Failed;
            break;
        } else if (result != Z_OK) {
            // Damaged data or a wrong checksum: what this call has inflated is dropped, though
            // earlier calls have delivered theirs.
            inflater_->state = Inflater::Failed;
            return 0;
        }
    }
    const uint32_t inflated = count - stream.avail_out;
    // Charged after the fact: the piece that exceeds the allowance is still delivered, but nothing
    // after it.
    if (context_ && !context_->TakeMemory(inflated)) inflater_->state = Inflater::Failed;
    return inflated;
}

// Memory

void MemoryStreamReader::Seek(int64_t offset, bool absolute) {
    int64_t target = absolute ? offset : position_ + offset;
    if (HasError() || target < 0 || target > size_) {
        SetError();
    } else {
        position_ = uint32_t(target);
    }
}

void MemoryStreamReader::ReadBytes(void* destination, uint32_t count) {
    // The flag is set first, so that Read then does nothing: unlike in the buffered readers, a
    // read that is too long leaves the position alone.
    if (count > GetRemaining()) SetError();
    Read(destination, count);
}

uint32_t MemoryStreamReader::Read(void* destination, uint32_t count) {
    if (HasError()) return 0;
    count = std::min(count, GetRemaining());
    // An empty block may have a null pointer, which memcpy must not get even for 0 bytes.
    if (destination && count) std::memcpy(destination, data_ + position_, count);
    position_ += count;
    return count;
}

// The text is a view of the caller's block, so nothing is copied and no limit on its length is
// needed.
StreamReader::Text MemoryStreamReader::ReadText(uint32_t unitSize, TextEnd end) {
    bool isLine = end == TextEnd::Line;
    if (HasError() || (isLine && GetRemaining() < unitSize)) return std::nullopt;
    uint32_t start = position_, at = position_;
    auto take = [&](uint16_t unit) {
        bool found = size_ - at >= unitSize && GetUnit(data_ + at, unitSize) == unit;
        if (found) at += unitSize;
        return found;
    };
    for (; size_ - at >= unitSize; at += unitSize) {
        uint32_t length = at - start;
        // The length was taken before, as take moves past the terminator. The last part accepts a
        // CR with or without LF: "ab\r\ncd" gives length 2 and position 4.
        if (isLine ? take('\n') || (take('\r') && (take('\n') || true)) : take(0)) {
            position_ = at;
            return Text({data_ + start, length});
        }
    }
    if (!isLine) {
        SetError();
        return std::nullopt;
    }
    // The end of the data closes the last line. With two-byte units an odd last byte stays unread,
    // and the next call finds no line.
    position_ = at;
    return Text({data_ + start, at - start});
}

String MemoryStreamReader::ReadUtf8Bytes(uint32_t count) {
    if (count > GetRemaining()) SetError();
    if (HasError()) return String();
    String text = DecodeUtf8({data_ + position_, count});
    position_ += count;
    return text;
}

} // namespace Core::IO
