#pragma once

#include "Core/IO/Streamable.h"
#include "Core/Types/Color.h"
#include "Core/Types/Uuid.h"

#include <bit>
#include <optional>
#include <vector>

namespace Core::IO {

static_assert(std::endian::native == std::endian::little, "stored numbers are copied as they are");

/// Reads one kind of source. Nothing clears the error flag: once it is set, every read delivers nothing.
/// Positions and lengths have 32 bits, so files end below 4 GiB.
class StreamReader : public Destructable {
  public:
    using String = Types::String;

    /// What GetRemaining says when more may follow.
    static constexpr uint32_t Unknown = 0xFFFFFFFF;

    virtual uint32_t GetPosition() const = 0;
    virtual uint32_t GetRemaining() = 0;
    bool HasError() const { return error_; }
    virtual void Seek(int64_t offset, bool absolute) = 0;

    /// A u32 that counts a terminator, then UTF-8 without it; 0 is the null string.
    String ReadString();
    // Up to a 0 unit, which is consumed.
    String ReadLatin1();
    String ReadWide();
    String ReadUtf8();
    // Up to LF, CR or CR LF, or the end of the data.
    String ReadLatin1Line();
    String ReadWideLine();
    String ReadUtf8Line();
    String ReadUtf16Line();

    /// All of them, or the error flag. A null destination skips.
    virtual void ReadBytes(void* destination, uint32_t count) = 0;
    /// As many as there are.
    virtual uint32_t Read(void* destination, uint32_t count) = 0;
    /// The next bytes as far as they lie in memory, without consuming them; none only at the end or after an error.
    virtual std::span<const uint8_t> GetBuffered() = 0;

    /// Zero when it can't be read. Bools, colours and identifiers have their own form.
    template<class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) T ReadValue() {
        if constexpr (std::is_same_v<T, bool>) {
            return ReadValue<uint8_t>() != 0;
        } else {
            T value{};
            ReadBytes(&value, sizeof value);
            return HasError() ? T{} : value;
        }
    }
    uint32_t ReadUInt32() { return ReadValue<uint32_t>(); }
    Types::Uuid ReadUuid();
    /// Red, green, blue, alpha.
    Types::Color ReadColour();

    /// A block whose length comes from the data itself: memory grows only as bytes arrive. False sets no flag beyond
    /// the stream's own.
    bool ReadBlock(Types::Collections::ValBuffer<uint8_t>& destination, uint32_t count);

  protected:
    enum class TextEnd { Nul, Line };
    using Text = std::optional<std::span<const uint8_t>>;
    /// The bytes of a text whose units have one or two, valid until the next call.
    virtual Text ReadText(uint32_t unitSize, TextEnd end) = 0;

    void SetError() { error_ = true; }

  private:
    bool error_ = false;
};

/// Serves small reads from a buffer that a source fills.
class BufferedStreamReader : public StreamReader {
  public:
    uint32_t GetPosition() const override { return position_; }
    uint32_t GetRemaining() override;
    void Seek(int64_t offset, bool absolute) override;
    void ReadBytes(void* destination, uint32_t count) override;
    uint32_t Read(void* destination, uint32_t count) override;
    std::span<const uint8_t> GetBuffered() override;

    /// Copies the next bytes without consuming them.
    bool Peek(void* destination, uint32_t count);

  protected:
    // Inflating in smaller pieces costs zlib a noticeable share of its time.
    static constexpr uint32_t BufferSize = 65536;

    Text ReadText(uint32_t unitSize, TextEnd end) override;
    virtual uint32_t GetSourceRemaining() = 0;
    /// 0 means nothing more.
    virtual uint32_t ReadSource(void* destination, uint32_t count) = 0;

    /// Forgets what is buffered and goes on from there.
    void RestartAt(uint32_t position);

  private:
    /// False when the source ends before that many unread bytes are held.
    bool Fill(uint32_t count) { return fill_ - index_ >= count || FillFromSource(count); }
    bool FillFromSource(uint32_t count);

    std::unique_ptr<uint8_t[]> buffer_ = std::make_unique<uint8_t[]>(BufferSize);
    uint32_t fill_ = 0;
    uint32_t index_ = 0;
    uint32_t position_ = 0;
    std::vector<uint8_t> text_;
};

class File;

/// Opens the file on the first read. The file is the caller's.
class FileStreamReader final : public BufferedStreamReader {
  public:
    explicit FileStreamReader(File* file)
        : file_(file) {}
    void Seek(int64_t offset, bool absolute) override;

  protected:
    uint32_t GetSourceRemaining() override;
    uint32_t ReadSource(void* destination, uint32_t count) override;

  private:
    bool Open();

    File* file_;
    enum { Unopened, Opened, Failed } state_ = Unopened;
    uint32_t filePosition_ = 0;
    uint32_t fileSize_ = 0;
};

/// Inflates what another reader delivers, with zlib's own header and checksum.
class InflateStreamReader final : public BufferedStreamReader {
  public:
    /// What comes out counts as the context's memory.
    explicit InflateStreamReader(StreamReader* source, StreamingContext* context = nullptr);
    ~InflateStreamReader() override;

  protected:
    uint32_t GetSourceRemaining() override;
    uint32_t ReadSource(void* destination, uint32_t count) override;

  private:
    struct Inflater;
    StreamReader* source_;
    StreamingContext* context_;
    std::unique_ptr<Inflater> inflater_;
};

/// Reads a block that the caller keeps alive.
class MemoryStreamReader final : public StreamReader {
  public:
    MemoryStreamReader(const void* data, uint32_t size)
        : data_(static_cast<const uint8_t*>(data))
        , size_(size) {}
    explicit MemoryStreamReader(std::span<const std::byte> data)
        : MemoryStreamReader(data.data(), uint32_t(data.size())) {}

    uint32_t GetPosition() const override { return position_; }
    uint32_t GetRemaining() override { return size_ - position_; }
    void Seek(int64_t offset, bool absolute) override;
    void ReadBytes(void* destination, uint32_t count) override;
    uint32_t Read(void* destination, uint32_t count) override;
    std::span<const uint8_t> GetBuffered() override { return {data_ + position_, size_ - position_}; }
    String ReadUtf8Bytes(uint32_t count);

  private:
    Text ReadText(uint32_t unitSize, TextEnd end) override;

    const uint8_t* data_;
    uint32_t size_;
    uint32_t position_ = 0;
};

} // namespace Core::IO
