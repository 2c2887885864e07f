/*
 * Translates between PNG files and rows of blue, green, red, alpha by way of libpng. Decode checks
 * the chunk lengths, lets Reader take in the header, creates a picture of that size, counts its
 * memory and only then reads the rows. Encode appends to a buffer that the caller owns. Errors,
 * those of the two data callbacks included, jump back into the function that called libpng, which
 * then returns false.
 */
#include "Core/Imaging/Png.h"

#include <png.h>

namespace Core::Imaging::Png {

namespace {

// libpng reports errors by a jump to the last setjmp. Functions that call setjmp own nothing with a destructor.

void Silence(png_structp, png_const_charp) {}

// libpng doesn't allow its error handler to return. ReadHeader, ReadPixels and Write each call
// setjmp anew, because a jump into a function that has already returned is undefined.
void JumpOut(png_structp png, png_const_charp) {
    png_longjmp(png, 1);
}

struct Input {
    const std::byte* at;
    size_t remaining;
};

void ReadInput(png_structp png, png_bytep destination, size_t count) {
    auto& input = *static_cast<Input*>(png_get_io_ptr(png));
    // png_error doesn't come back, so nothing is copied and remaining can't wrap below 0.
    if (count > input.remaining) png_error(png, "too short");
    std::memcpy(destination, input.at, count);
    input.at += count;
    input.remaining -= count;
}

// ReadHeader must succeed before the size is asked for or ReadPixels is called. libpng keeps a
// pointer to input_, so a Reader can't be copied, and the bytes must outlive it.
class Reader {
  public:
    explicit Reader(std::span<const std::byte> bytes)
        : input_{bytes.data(), bytes.size()}
        , png_(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpOut, Silence))
        , info_(png_ ? png_create_info_struct(png_) : nullptr) {}
    // libpng accepts null pointers here, so a constructor that got only half way needs no special
    // case.
    ~Reader() { png_destroy_read_struct(&png_, &info_, nullptr); }
    Reader(const Reader&) = delete;

    /// Asks for blue, green, red, alpha of 8 bits, whatever the file has.
    bool ReadHeader(bool withAlpha) {
        // info_ is null when either structure could not be made, so this one test covers both.
        if (!info_ || setjmp(png_jmpbuf(png_))) return false;
        png_set_read_fn(png_, &input_, ReadInput);
        png_read_info(png_, info_);
        // Palettes become colours, small gray depths become 8 bits and a transparent colour
        // becomes alpha; the calls below build on that.
        png_set_expand(png_);
        png_set_scale_16(png_);
        png_set_gray_to_rgb(png_);
        png_set_bgr(png_);
        if (!withAlpha) {
            png_color_16 white{};
            white.red = white.green = white.blue = white.gray = 255;
            png_set_background(png_, &white, PNG_BACKGROUND_GAMMA_SCREEN, 0, 1.0);
        }
        // Pixels without alpha get a fourth byte of 255, so that a row fits an array of Color.
        png_set_filler(png_, 0xFF, PNG_FILLER_AFTER);
        passes_ = png_set_interlace_handling(png_);
        png_read_update_info(png_, info_);
        // ReadPixels writes straight into the picture's rows, so a row of any other length must
        // stop here.
        return png_get_rowbytes(png_, info_) == size_t(GetWidth()) * 4;
    }

    uint32_t GetWidth() const { return png_get_image_width(png_, info_); }
    uint32_t GetHeight() const { return png_get_image_height(png_, info_); }

    bool ReadPixels(Image& image) {
        if (setjmp(png_jmpbuf(png_))) return false;
        // An interlaced file goes over the rows several times, each pass adding pixels to those
        // already there; other files need one pass. The picture must have the header's size.
        for (int pass = 0; pass < passes_; ++pass) {
            for (uint32_t y = 0; y < image.GetHeight(); ++y) {
                png_read_row(png_, reinterpret_cast<png_bytep>(image.GetRow(y)), nullptr);
            }
        }
        return true;
    }

  private:
    Input input_;
    png_structp png_;
    png_infop info_;
    int passes_ = 1;
};

void AppendOutput(png_structp png, png_bytep bytes, size_t count) {
    auto& output = *static_cast<Types::Collections::ValBuffer<uint8_t>*>(png_get_io_ptr(png));
    // The jump ends in Write. Bytes appended before it stay in the buffer.
    if (!output.AppendRange(bytes, count)) png_error(png, "too long");
}

bool Write(png_structp png, png_infop info, const Image& image, Types::Collections::ValBuffer<uint8_t>& output) {
    if (!info || setjmp(png_jmpbuf(png))) return false;
    png_set_write_fn(png, &output, AppendOutput, [](png_structp) {});
    png_set_IHDR(png, info, image.GetWidth(), image.GetHeight(), 8,
                 image.HasAlpha() ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    // Set after the header is written, as these describe the rows in memory and not the file. For
    // a picture without alpha the filler makes libpng drop each fourth byte.
    png_set_bgr(png);
    if (!image.HasAlpha()) png_set_filler(png, 0, PNG_FILLER_AFTER);
    for (uint32_t y = 0; y < image.GetHeight(); ++y) {
        png_write_row(png, reinterpret_cast<png_const_bytep>(image.GetRow(y)));
    }
    png_write_end(png, nullptr);
    return true;
}

} // namespace

bool IsPng(std::span<const std::byte> bytes) {
    // Fewer than 8 bytes are compared as far as they go, so a cut-off signature passes here and
    // fails in ReadInput.
    return !bytes.empty() &&
           png_sig_cmp(reinterpret_cast<png_const_bytep>(bytes.data()), 0, std::min<size_t>(bytes.size(), 8)) == 0;
}

/// libpng makes room for the length that a chunk names before it reads any of it.
static bool ChunksFit(std::span<const std::byte> bytes) {
    constexpr size_t signature = 8, head = 8, checksum = 4; // the head is the length and the type
    for (size_t at = signature; at + head <= bytes.size();) {
        size_t length = png_get_uint_32(reinterpret_cast<png_const_bytep>(&bytes[at]));
        if (std::memcmp(&bytes[at + 4], "IEND", 4) == 0) break; // real files have other bytes behind it
        // The loop's condition keeps the subtraction from wrapping. A chunk at 8 with 13 bytes
        // leads to 8 + 8 + 13 + 4 = 33; a missing checksum is left for libpng to find.
        if (length > bytes.size() - at - head) return false;
        at += head + length + checksum;
    }
    return true;
}

Types::Ref<Image> Decode(const Types::Uuid& identifier, std::span<const std::byte> bytes, bool withAlpha,
                         IO::StreamingContext* memory) {
    if (!ChunksFit(bytes)) return nullptr;
    Reader reader(bytes);
    if (!reader.ReadHeader(withAlpha)) return nullptr;
    Types::Ref<Image> image = Image::Create(identifier, reader.GetWidth(), reader.GetHeight(), withAlpha);
    // The order matters: the memory is counted before the first row is written.
    if (!image || (memory && !image->CountMemory(*memory)) || !reader.ReadPixels(*image)) return nullptr;
    return image;
}

bool Encode(const Image& image, Types::Collections::ValBuffer<uint8_t>& output) {
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpOut, Silence);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    bool written = Write(png, info, image, output);
    // Done here and not in Write, so that it also happens after a jump.
    png_destroy_write_struct(&png, &info);
    return written;
}

} // namespace Core::Imaging::Png
