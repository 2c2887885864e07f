#pragma once

#include "Core/IO/BlockTree.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
} // namespace Core::IO

namespace Core::Imaging {

/// A still picture: rows from top to bottom, alpha straight. Whoever fills it does so before others see it, or under
/// the lock of the object that shares it.
class Image final : public ReferenceCounted {
  public:
    using Color = Types::Color;
    using String = Types::String;
    using Uuid = Types::Uuid;
    template<class T>
    using Ref = Types::Ref<T>;
    template<class T>
    using ValBuffer = Types::Collections::ValBuffer<T>;

    /// Width times height, about 1 GiB: sizes come from files.
    static constexpr uint64_t MaximumPixels = uint64_t(1) << 28;

    /// Every byte 0. Null when there are more pixels than MaximumPixels, none, or no memory for them.
    static Ref<Image> Create(const Uuid& identifier, uint32_t width, uint32_t height, bool hasAlpha);
    static Ref<Image> CreateWithNewId(uint32_t width, uint32_t height, bool hasAlpha);

    const Uuid& GetIdentifier() const { return identifier_; }
    uint32_t GetWidth() const { return width_; }
    uint32_t GetHeight() const { return height_; }
    /// Whether alpha means something; a picture without it is opaque.
    bool HasAlpha() const { return hasAlpha_; }
    std::span<Color> GetPixels() { return {pixels_.get(), size_t(width_) * height_}; }
    std::span<const Color> GetPixels() const { return {pixels_.get(), size_t(width_) * height_}; }
    Color* GetRow(uint32_t y) { return &pixels_[size_t(y) * width_]; }
    const Color* GetRow(uint32_t y) const { return &pixels_[size_t(y) * width_]; }

    /// Producers of live pictures advance it when they have replaced the pixels, so that consumers look again.
    uint32_t GetRevision() const { return revision_; }
    void AdvanceRevision() { ++revision_; }

    /// False, with nothing changed, when the sizes differ.
    bool CopyTo(Image& target) const;
    /// Fills the picture from a frame of any size by nearest pixel and makes it opaque.
    void CopyScaledFrom(const void* pixels, uint32_t width, uint32_t height, uint32_t strideBytes);

    // PNG or JPEG, by content; null for anything else and for damaged data. Without alpha a PNG is laid on white. A
    // context lends the memory for the pixels before they are decoded; without enough there is no picture.
    static Ref<Image> Decode(const Uuid& identifier, std::span<const std::byte> bytes, bool withAlpha,
                             IO::StreamingContext* memory = nullptr);
    /// The picture keeps the file, so that it is stored again as it came.
    static Ref<Image> DecodeAndKeep(const Uuid& identifier, ValBuffer<uint8_t> file, bool withAlpha,
                                    IO::StreamingContext* memory = nullptr);
    /// The same, but its pixels come with the context's later work. Until then, and for good when the file is damaged,
    /// it is one white pixel; the file is kept all the same.
    static Ref<Image> DecodeLater(IO::StreamingContext& context, const Uuid& identifier, ValBuffer<uint8_t> file,
                                  bool withAlpha);
    /// Equal bytes get an equal identifier.
    static Ref<Image> LoadFromMemory(std::span<const std::byte> bytes, bool withAlpha,
                                     IO::StreamingContext* memory = nullptr);
    static Ref<Image> LoadFromFile(const String& path, bool withAlpha, bool keepSource,
                                   IO::StreamingContext* memory = nullptr);
    static Uuid IdentifierForData(std::span<const std::byte> bytes, bool withAlpha);

    /// The file that the picture was decoded from, when it was kept.
    std::span<const uint8_t> GetSourceBytes() const { return source_.AsSpan(); }

    /// BMP, JPEG or PNG by the end of the path; any other is refused.
    bool SaveToFile(const String& path) const;
    bool EncodeBmp(ValBuffer<uint8_t>& output) const;

    // Stored forms. Both hold an encoded file: the kept one, or a PNG of the pixels.
    IO::BlockTree* WriteTree(IO::StreamingContext& context, IO::BlockTree* parent, const String& name) const;
    /// A node of another name or without a picture is no error.
    static Ref<Image> ReadTree(IO::StreamingContext& context, const IO::BlockTree& node, const String& expectedName);
    bool WriteStream(IO::StreamWriter& writer) const;
    /// The identifier is delivered even when the picture can't be decoded, which alone is no error.
    static Ref<Image> ReadStream(IO::StreamingContext& context, IO::StreamReader& reader, Uuid* identifier = nullptr);

    /// A picture of one colour may take a million times what its file does.
    bool CountMemory(IO::StreamingContext& context) const { return context.TakeMemory(GetPixels().size_bytes()); }

  private:
    Image(const Uuid& identifier, uint32_t width, uint32_t height, bool hasAlpha, ReleaseMalloced<Color> pixels);

    /// The two compact encodings of old block trees: 1 is a palette, 100 run lengths.
    bool Decompress(uint32_t type, std::span<const std::byte> bytes);
    bool DecompressPalette(std::span<const std::byte> bytes);
    void DecompressRuns(std::span<const std::byte> bytes);

    Uuid identifier_;
    uint32_t width_;
    uint32_t height_;
    bool hasAlpha_;
    uint32_t revision_ = 0;
    ReleaseMalloced<Color> pixels_;
    ValBuffer<uint8_t> source_;
};

} // namespace Core::Imaging
