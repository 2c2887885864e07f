/*
 * Encodes strings, colours and identifiers as bytes and passes them to a memory target or, through
 * a buffer, to a sink. Every typed write ends in the virtual Write. The buffered writer hands full
 * buffers to WriteSink, which the deflating writer implements by compressing into a further
 * writer. Errors stick and later writes are refused; a deflating writer needs Close to bring out
 * its last bytes.
 */
#include "Core/IO/StreamWriter.h"

#include "Core/IO/Buffer.h"

#include <algorithm>
#include <zlib.h>

namespace Core::IO {

bool StreamWriter::WriteUuid(const Types::Uuid& value) {
    return Write(value.ToBytes().data(), sizeof value);
}

bool StreamWriter::WriteColour(Types::Color value) {
    const uint8_t bytes[] = {value.red, value.green, value.blue, value.alpha};
    return Write(bytes, sizeof bytes);
}

// The length from ToUtf8 includes the terminator, which is counted but not written: five bytes of
// text are stored as 6 and the five bytes. Lengths 0 and 1 stand alone.
bool StreamWriter::WriteString(const String& text) {
    uint32_t length = 0;
    ReleaseMalloced<char> bytes = text.ToUtf8(&length);
    return WriteValue(length) && (length <= 1 || Write(bytes.get(), length - 1));
}

bool StreamWriter::WriteText(const String& text, bool withTerminator) {
    uint32_t length = 0;
    ReleaseMalloced<char> bytes = text.ToUtf8(&length);
    return !bytes || Write(bytes.get(), withTerminator ? length : length - 1);
}

bool StreamWriter::WriteLatin1(const String& text) {
    ReleaseMalloced<char> bytes = text.ToLatin1();
    return !bytes || Write(bytes.get(), text.GetLength() + 1);
}

bool StreamWriter::WriteWide(const String& text) {
    // Two bytes for each unit and two for the terminator, so three units take 8 bytes.
    return text.IsNull() || Write(text.GetText(), text.GetLength() * 2 + 2);
}

// Sends the buffer on as soon as it is full, so there is room at each start. With 16,000 bytes
// held, 20,000 more go in as 384, 16,384 and 3,232. Success may mean only that the bytes are
// buffered; a failing sink shows at a later flush.
bool BufferedStreamWriter::Write(const void* bytes, uint32_t count) {
    if (count > UINT32_MAX - position_) SetError();
    const uint8_t* at = static_cast<const uint8_t*>(bytes);
    while (count && !error_) {
        uint32_t piece = std::min(count, BufferSize - fill_);
        std::memcpy(buffer_.get() + fill_, at, piece);
        fill_ += piece;
        position_ += piece;
        at += piece;
        count -= piece;
        if (fill_ == BufferSize) BufferedStreamWriter::Flush();
    }
    return !error_;
}

void BufferedStreamWriter::Flush() {
    if (error_ || fill_ == 0) return;
    if (WriteSink(buffer_.get(), fill_)) {
        fill_ = 0;
    } else {
        SetError();
    }
}

struct DeflateStreamWriter::Deflater {
    z_stream stream{};
    enum { Running, Finished, Failed } state = Running;
    uint8_t output[BufferSize];
};

DeflateStreamWriter::DeflateStreamWriter(StreamWriter* sink, int32_t level)
    : sink_(sink)
    , level_(level)
    , deflater_(std::make_unique<Deflater>()) {
    if (deflateInit(&deflater_->stream, level) != Z_OK) deflater_->state = Deflater::Failed;
}

DeflateStreamWriter::~DeflateStreamWriter() {
    deflateEnd(&deflater_->stream);
}

bool DeflateStreamWriter::HasError() const {
    return deflater_->state == Deflater::Failed || BufferedStreamWriter::HasError() || sink_->HasError();
}

bool DeflateStreamWriter::WriteSink(const void* bytes, uint32_t count) {
    // Nothing can follow the end of the compressed stream.
    if (deflater_->state != Deflater::Running) deflater_->state = Deflater::Failed;
    return !HasError() && Deflate(bytes, count, false);
}

// Level 0 stores the bytes without trying to compress them, and the stream remains one that any
// inflater reads. Afterwards the usual level returns.
bool DeflateStreamWriter::WriteCompressed(const void* bytes, uint32_t count) {
    return SetLevel(0) && Write(bytes, count) && SetLevel(level_);
}

/// For what is written from now on.
bool DeflateStreamWriter::SetLevel(int32_t level) {
    // What is still buffered was written under the old level and must reach zlib before the
    // change.
    Flush();
    if (deflater_->state != Deflater::Running || HasError()) return false;
    z_stream& stream = deflater_->stream;
    stream.avail_in = 0;
    int result;
    do { // what was written before comes out first, and may need more room
        stream.next_out = deflater_->output;
        stream.avail_out = BufferSize;
        result = deflateParams(&stream, level, Z_DEFAULT_STRATEGY);
        uint32_t produced = BufferSize - stream.avail_out;
        if (produced && !sink_->Write(deflater_->output, produced)) return false;
    } while (result == Z_BUF_ERROR);
    return result == Z_OK;
}

void DeflateStreamWriter::Close() {
    if (deflater_->state != Deflater::Running || HasError()) return;
    // Must come while the state is Running, as WriteSink refuses bytes after that. The sink is
    // flushed at the end but not closed, and a second Close does nothing.
    Flush();
    if (HasError() || !Deflate(nullptr, 0, true)) return;
    deflater_->state = Deflater::Finished;
    sink_->Flush();
}

bool DeflateStreamWriter::Deflate(const void* bytes, uint32_t count, bool finish) {
    z_stream& stream = deflater_->stream;
    stream.next_in = static_cast<Bytef*>(const_cast<void*>(bytes));
    stream.avail_in = count;
    do {
        stream.next_out = deflater_->output;
        stream.avail_out = BufferSize;
        deflate(&stream, finish ? Z_FINISH : Z_NO_FLUSH);
        uint32_t produced = BufferSize - stream.avail_out;
        if (produced && !sink_->Write(deflater_->output, produced)) return false;
    } while (stream.avail_out == 0);
    return true;
}

// Both failures, a position beyond 32 bits and a target that can't grow, are final. The position
// counts what this writer has appended, not what the target held before.
bool MemoryStreamWriter::Write(const void* bytes, uint32_t count) {
    if (error_) return false;
    bool written =
        count <= UINT32_MAX - position_ && (buffer_  ? buffer_->Append(bytes, count)
                                            : bytes_ ? bytes_->AppendRange(static_cast<const uint8_t*>(bytes), count)
                                                     : false);
    if (written) {
        position_ += count;
    } else {
        error_ = true;
    }
    return written;
}

} // namespace Core::IO
