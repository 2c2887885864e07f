#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Uuid.h"

namespace Core::IO {

class Buffer;

/// Accepts bytes; the other end of StreamReader. Close before destroying, or the last bytes are lost.
class StreamWriter : public Destructable {
  public:
    using String = Types::String;

    /// Bytes accepted, before any compression.
    virtual uint32_t GetPosition() const = 0;
    virtual bool HasError() const = 0;
    virtual bool Write(const void* bytes, uint32_t count) = 0;
    /// Bytes that are compressed already, so that trying once more would only take time.
    virtual bool WriteCompressed(const void* bytes, uint32_t count) { return Write(bytes, count); }
    virtual void Flush() = 0;
    virtual void Close() { Flush(); }

    template<class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>) bool WriteValue(T value) {
        return Write(&value, sizeof value);
    }
    bool WriteUuid(const Types::Uuid& value);
    /// Red, green, blue, alpha.
    bool WriteColour(Types::Color value);
    bool WriteString(const String& text);
    // The null string writes nothing.
    bool WriteText(const String& text, bool withTerminator);
    bool WriteLatin1(const String& text);
    bool WriteWide(const String& text);
};

class BufferedStreamWriter : public StreamWriter {
  public:
    uint32_t GetPosition() const override { return position_; }
    bool HasError() const override { return error_; }
    bool Write(const void* bytes, uint32_t count) override;
    void Flush() override;

  protected:
    static constexpr uint32_t BufferSize = 16384;

    virtual bool WriteSink(const void* bytes, uint32_t count) = 0;
    void SetError() { error_ = true; }

  private:
    std::unique_ptr<uint8_t[]> buffer_ = std::make_unique<uint8_t[]>(BufferSize);
    uint32_t fill_ = 0;
    uint32_t position_ = 0;
    bool error_ = false;
};

/// Deflates into another writer. What it produces is complete only after Close.
class DeflateStreamWriter final : public BufferedStreamWriter {
  public:
    DeflateStreamWriter(StreamWriter* sink, int32_t level);
    ~DeflateStreamWriter() override;
    bool HasError() const override;
    bool WriteCompressed(const void* bytes, uint32_t count) override;
    void Close() override;

  protected:
    bool WriteSink(const void* bytes, uint32_t count) override;

  private:
    struct Deflater;
    bool Deflate(const void* bytes, uint32_t count, bool finish);
    bool SetLevel(int32_t level);

    StreamWriter* sink_;
    int32_t level_;
    std::unique_ptr<Deflater> deflater_;
};

/// Appends to a buffer of the caller's.
class MemoryStreamWriter final : public StreamWriter {
  public:
    explicit MemoryStreamWriter(Buffer* target)
        : buffer_(target) {}
    explicit MemoryStreamWriter(Types::Collections::ValBuffer<uint8_t>* target)
        : bytes_(target) {}
    uint32_t GetPosition() const override { return position_; }
    bool HasError() const override { return error_; }
    bool Write(const void* bytes, uint32_t count) override;
    void Flush() override {}

  private:
    Buffer* buffer_ = nullptr;
    Types::Collections::ValBuffer<uint8_t>* bytes_ = nullptr;
    uint32_t position_ = 0;
    bool error_ = false;
};

} // namespace Core::IO
