/*
 * Makes pictures, blank or from encoded bytes, and saves them as files. The loading functions go
 * through Decode, which picks the codec by the first bytes, and the codecs come back to Create for
 * their pixels, so its size limit holds for them too. DecodeLater hands out a placeholder at once
 * and moves the real pixels into it from work given to the context. LoadFromMemory and
 * LoadFromFile derive the identifier from the bytes, the others are told it.
 */
#include "Core/Imaging/Image.h"

#include "Core/Constants.h"
#include "Core/IO/File.h"
#include "Core/IO/StreamReader.h"
#include "Core/Imaging/Jpeg.h"
#include "Core/Imaging/Png.h"
#include "Core/Imaging/Resize.h"
#include "Core/Types/Hash.h"

namespace Core::Imaging {

Image::Image(const Uuid& identifier, uint32_t width, uint32_t height, bool hasAlpha, ReleaseMalloced<Color> pixels)
    : identifier_(identifier)
    , width_(width)
    , height_(height)
    , hasAlpha_(hasAlpha)
    , pixels_(std::move(pixels)) {}

Types::Ref<Image> Image::Create(const Uuid& identifier, uint32_t width, uint32_t height, bool hasAlpha) {
    // Widened before it is multiplied: in 32 bits 65537 by 65536 would come to 65536, pass the
    // limit, and leave rows far outside the allocation.
    uint64_t count = uint64_t(width) * height;
    if (count == 0 || count > MaximumPixels) return nullptr;
    // calloc's pages cost nothing until they are written, so a damaged file that promises a huge picture stays cheap.
    ReleaseMalloced<Color> pixels(static_cast<Color*>(std::calloc(count, sizeof(Color))));
    if (!pixels) return nullptr;
    return new Image(identifier, width, height, hasAlpha, std::move(pixels));
}

Types::Ref<Image> Image::CreateWithNewId(uint32_t width, uint32_t height, bool hasAlpha) {
    return Create(Uuid::Create(), width, height, hasAlpha);
}

// The target keeps its own identifier and alpha flag. Its revision advances only after the copy,
// so a refused copy makes no consumer look again.
bool Image::CopyTo(Image& target) const {
    if (target.width_ != width_ || target.height_ != height_) return false;
    std::ranges::copy(GetPixels(), target.pixels_.get());
    target.AdvanceRevision();
    return true;
}

void Image::CopyScaledFrom(const void* pixels, uint32_t width, uint32_t height, uint32_t strideBytes) {
    // One source position for each target column and row, worked out once so that the loops only
    // look them up.
    std::vector<uint32_t> columns = NearestPositions(width, width_);
    std::vector<uint32_t> rows = NearestPositions(height, height_);
    for (uint32_t y = 0; y < height_; ++y) {
        const uint8_t* source = static_cast<const uint8_t*>(pixels) + size_t(rows[y]) * strideBytes;
        Color* target = GetRow(y);
        for (uint32_t x = 0; x < width_; ++x) {
            const uint8_t* pixel = source + size_t(columns[x]) * 4;
            // The source has blue first and a fourth byte that is ignored. The revision stays as
            // it is, unlike in CopyTo, so the caller advances it.
            target[x] = Color(pixel[2], pixel[1], pixel[0]);
        }
    }
}

Types::Ref<Image> Image::Decode(const Uuid& identifier, std::span<const std::byte> bytes, bool withAlpha,
                                IO::StreamingContext* memory) {
    if (Png::IsPng(bytes)) return Png::Decode(identifier, bytes, withAlpha, memory);
    // JPEG has no alpha, so withAlpha isn't passed on and the picture comes out without it.
    if (Jpeg::IsJpeg(bytes)) return Jpeg::Decode(identifier, bytes, memory);
    return nullptr;
}

Types::Ref<Image> Image::DecodeAndKeep(const Uuid& identifier, ValBuffer<uint8_t> file, bool withAlpha,
                                       IO::StreamingContext* memory) {
    Ref<Image> image = Decode(identifier, std::as_bytes(file.AsSpan()), withAlpha, memory);
    // Moved only now, because the decoder reads from this buffer.
    if (image) image->source_ = std::move(file);
    return image;
}

Types::Ref<Image> Image::DecodeLater(IO::StreamingContext& context, const Uuid& identifier, ValBuffer<uint8_t> file,
                                     bool withAlpha) {
    const auto bytes = std::as_bytes(file.AsSpan());
    // Only the first bytes are looked at here, so other formats are refused at once, while damage
    // further in shows up later.
    if (!Png::IsPng(bytes) && !Jpeg::IsJpeg(bytes)) return nullptr;
    Ref<Image> image = Create(identifier, 1, 1, withAlpha);
    image->pixels_[0] = Color::White();
    image->source_ = std::move(file);
    // The work holds a reference to the picture but not to the context, which must live until it
    // has run. It takes the bytes from source_, since the parameter has been moved from.
    context.RunLater([&context, image] {
        if (context.HasFailed()) return;
        Ref<Image> decoded =
            Decode(image->identifier_, std::as_bytes(image->source_.AsSpan()), image->hasAlpha_, &context);
        // Damaged data doesn't fail the context, but pixels beyond its memory limit do, through
        // TakeMemory.
        if (!decoded) return;
        image->width_ = decoded->width_;
        image->height_ = decoded->height_;
        image->hasAlpha_ = decoded->hasAlpha_;
        image->pixels_ = std::move(decoded->pixels_);
    });
    return image;
}

Types::Ref<Image> Image::LoadFromMemory(std::span<const std::byte> bytes, bool withAlpha,
                                        IO::StreamingContext* memory) {
    return Decode(IdentifierForData(bytes, withAlpha), bytes, withAlpha, memory);
}

Types::Ref<Image> Image::LoadFromFile(const String& path, bool withAlpha, bool keepSource,
                                      IO::StreamingContext* memory) {
    IO::File file(path);
    IO::FileStreamReader reader(&file);
    ValBuffer<uint8_t> bytes;
    uint32_t size = reader.GetRemaining();
    if (size == 0 || size == IO::StreamReader::Unknown || !reader.ReadBlock(bytes, size)) return nullptr;
    if (!keepSource) return LoadFromMemory(std::as_bytes(bytes.AsSpan()), withAlpha, memory);
    // Hashed before the buffer is moved into the picture.
    Uuid identifier = IdentifierForData(std::as_bytes(bytes.AsSpan()), withAlpha);
    return DecodeAndKeep(identifier, std::move(bytes), withAlpha, memory);
}

Types::Uuid Image::IdentifierForData(std::span<const std::byte> bytes, bool withAlpha) {
    uint32_t hash = Types::Hash::Seed;
    Types::Hash::AddBytes(hash, bytes.data(), int64_t(bytes.size()));
    // Alpha counts as well, because one file decoded with and without it gives different pixels.
    Types::Hash::Value(hash, uint8_t(withAlpha));
    return Uuid::CreateFromName(Constants::DataImages, hash);
}

bool Image::SaveToFile(const String& path) const {
    String lower = path.ToLower();
    ValBuffer<uint8_t> bytes;
    bool encoded = lower.EndsWith(u"bmp")                              ? EncodeBmp(bytes)
                   : lower.EndsWith(u"jpg") || lower.EndsWith(u"jpeg") ? Jpeg::Encode(*this, bytes)
                   : lower.EndsWith(u"png")                            ? Png::Encode(*this, bytes)
                                                                       : false;
    // Nothing is written when encoding fails or the ending is unknown, so the path is not touched
    // then.
    return encoded && IO::File(path).Write(bytes.GetData(), bytes.GetCount());
}

bool Image::EncodeBmp(ValBuffer<uint8_t>& output) const {
    // Rows run from bottom to top and end on a multiple of 4 bytes.
    constexpr uint32_t headerSize = 54;
    // Three bytes a pixel plus width mod 4 always gives a multiple of 4: a width of 5 takes 15 + 1
    // = 16 bytes, a width of 3 takes 9 + 3 = 12.
    uint32_t padding = width_ % 4;
    uint64_t size = headerSize + (uint64_t(width_) * 3 + padding) * height_;
    uint32_t start = output.GetCount();
    // Counts what the buffer already holds, since the file is appended and its counts have 32
    // bits.
    if (start + size > 0xFFFFFFFF) return false;
    output.Reserve(uint32_t(start + size));

    // Lowest byte first, as BMP wants: put(54, 4) appends 54, 0, 0, 0.
    auto put = [&](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) output.Append(uint8_t(value >> 8 * i));
    };
    put('B' | 'M' << 8, 2);
    put(uint32_t(size), 4);
    put(0, 4);
    put(headerSize, 4);
    put(40, 4); // length of what follows, up to the pixels
    put(width_, 4);
    put(height_, 4);
    put(1, 2);                             // planes
    put(24, 2);                            // bits a pixel
    for (int i = 0; i < 6; ++i) put(0, 4); // no compression, no resolution, no palette
    // Tested before it is lowered, so y runs from height_ - 1 down to 0 without using a wrapped
    // value.
    for (uint32_t y = height_; y-- > 0;) {
        for (const Color& pixel : std::span(GetRow(y), width_)) {
            const uint8_t bytes[] = {pixel.blue, pixel.green, pixel.red};
            output.AppendRange(bytes, sizeof bytes);
        }
        put(0, int(padding));
    }
    return true;
}

} // namespace Core::Imaging
