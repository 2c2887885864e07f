#include "Core/Imaging/Jpeg.h"

#include "Core/Imaging/SrgbProfile.h"

#include <csetjmp>
#include <cstdio>

#include <jerror.h>
#include <jpeglib.h>

namespace Core::Imaging::Jpeg {

namespace {

// Memory for one picture's coefficients: a few bytes can promise a huge progressive picture.
constexpr long MaximumMemory = 1L << 30;

/// libjpeg reports errors by a call that must not return. Functions that call setjmp own nothing with a destructor.
struct ErrorManager {
    jpeg_error_mgr base; // first, as the library's pointer is cast back
    std::jmp_buf exit;

    template<class Codec>
    void Attach(Codec& codec) {
        codec.err = jpeg_std_error(&base);
        base.error_exit = [](j_common_ptr info) { std::longjmp(reinterpret_cast<ErrorManager*>(info->err)->exit, 1); };
        base.output_message = [](j_common_ptr) {};
    }
};

class Reader {
  public:
    explicit Reader(std::span<const std::byte> bytes)
        : bytes_(bytes) {
        errors_.Attach(codec_);
    }
    ~Reader() { jpeg_destroy_decompress(&codec_); }
    Reader(const Reader&) = delete;

    bool ReadHeader() {
        if (setjmp(errors_.exit)) return false;
        jpeg_create_decompress(&codec_);
        codec_.mem->max_memory_to_use = MaximumMemory;
        jpeg_mem_src(&codec_, reinterpret_cast<const unsigned char*>(bytes_.data()), bytes_.size());
        // The library's own source would make up the end of a file that is cut off.
        codec_.src->fill_input_buffer = [](j_decompress_ptr info) -> boolean {
            ERREXIT(info, JERR_INPUT_EMPTY);
            return FALSE;
        };
        return jpeg_read_header(&codec_, TRUE) == JPEG_HEADER_OK;
    }

    uint32_t GetWidth() const { return codec_.image_width; }
    uint32_t GetHeight() const { return codec_.image_height; }

    bool ReadPixels(Image& image) {
        if (setjmp(errors_.exit)) return false;
        codec_.out_color_space = JCS_EXT_BGRA;
        jpeg_start_decompress(&codec_);
        while (codec_.output_scanline < codec_.output_height) {
            auto* row = reinterpret_cast<JSAMPROW>(image.GetRow(codec_.output_scanline));
            jpeg_read_scanlines(&codec_, &row, 1);
        }
        return jpeg_finish_decompress(&codec_);
    }

  private:
    std::span<const std::byte> bytes_;
    ErrorManager errors_;
    jpeg_decompress_struct codec_{};
};

// An sRGB picture with an empty thumbnail. Offsets count from the byte after "Exif\0\0".
constexpr uint8_t ExifMarker[] = {
    'E',  'x',  'i',  'f',  0, 0,                    //
    'I',  'I',  42,   0,    8, 0, 0, 0,              // little-endian, first directory at 8
    1,    0,                                         // one entry:
    0x69, 0x87, 4,    0,    1, 0, 0, 0, 26, 0, 0, 0, // the Exif directory is at 26
    44,   0,    0,    0,                             // the thumbnail's directory is at 44
    1,    0,                                         // one entry:
    0x01, 0xA0, 3,    0,    1, 0, 0, 0, 1,  0, 0, 0, // the colour space is sRGB
    0,    0,    0,    0,                             //
    0,    0,    0,    0,    0, 0,                    // nothing about the thumbnail,
    0xFF, 0xD8, 0xFF, 0xD9,                          // which has no pixels
};
static_assert(sizeof ExifMarker == 60);

class Writer {
  public:
    explicit Writer(Types::Collections::ValBuffer<uint8_t>& output) {
        errors_.Attach(codec_);
        target_.output = &output;
        target_.base.init_destination = Restart;
        target_.base.empty_output_buffer = [](j_compress_ptr info) -> boolean {
            Append(info, sizeof Target::buffer);
            Restart(info);
            return TRUE;
        };
        target_.base.term_destination = [](j_compress_ptr info) {
            Append(info, sizeof Target::buffer - info->dest->free_in_buffer);
        };
    }
    ~Writer() { jpeg_destroy_compress(&codec_); }
    Writer(const Writer&) = delete;

    bool Write(const Image& image, const std::string& iccMarker) {
        if (setjmp(errors_.exit)) return false;
        jpeg_create_compress(&codec_);
        codec_.dest = &target_.base;
        codec_.image_width = image.GetWidth();
        codec_.image_height = image.GetHeight();
        codec_.input_components = 4;
        codec_.in_color_space = JCS_EXT_BGRX;
        jpeg_set_defaults(&codec_);
        jpeg_set_quality(&codec_, 80, TRUE);
        jpeg_start_compress(&codec_, TRUE);
        jpeg_write_marker(&codec_, JPEG_APP0 + 1, ExifMarker, sizeof ExifMarker);
        jpeg_write_marker(&codec_, JPEG_APP0 + 2, reinterpret_cast<const JOCTET*>(iccMarker.data()),
                          unsigned(iccMarker.size()));
        while (codec_.next_scanline < codec_.image_height) {
            // The library only reads it.
            auto* row = reinterpret_cast<JSAMPROW>(const_cast<Types::Color*>(image.GetRow(codec_.next_scanline)));
            jpeg_write_scanlines(&codec_, &row, 1);
        }
        jpeg_finish_compress(&codec_);
        return true;
    }

  private:
    struct Target {
        jpeg_destination_mgr base; // first, as the library's pointer is cast back
        Types::Collections::ValBuffer<uint8_t>* output;
        uint8_t buffer[2048];
    };
    static Target& GetTarget(j_compress_ptr info) { return *reinterpret_cast<Target*>(info->dest); }
    static void Restart(j_compress_ptr info) {
        info->dest->next_output_byte = GetTarget(info).buffer;
        info->dest->free_in_buffer = sizeof Target::buffer;
    }
    static void Append(j_compress_ptr info, size_t count) {
        if (!GetTarget(info).output->AppendRange(GetTarget(info).buffer, count)) ERREXIT(info, JERR_FILE_WRITE);
    }

    ErrorManager errors_;
    Target target_{};
    jpeg_compress_struct codec_{};
};

} // namespace

bool IsJpeg(std::span<const std::byte> bytes) {
    return bytes.size() >= 2 && bytes[0] == std::byte{0xFF} && bytes[1] == std::byte{0xD8};
}

Types::Ref<Image> Decode(const Types::Uuid& identifier, std::span<const std::byte> bytes,
                         IO::StreamingContext* memory) {
    Reader reader(bytes);
    if (!reader.ReadHeader()) return nullptr;
    Types::Ref<Image> image = Image::Create(identifier, reader.GetWidth(), reader.GetHeight(), false);
    if (!image || (memory && !image->CountMemory(*memory)) || !reader.ReadPixels(*image)) return nullptr;
    return image;
}

bool Encode(const Image& image, Types::Collections::ValBuffer<uint8_t>& output) {
    const std::string iccMarker = std::string("ICC_PROFILE\0\1\1", 14) + MakeSrgbProfile(); // part 1 of 1
    return Writer(output).Write(image, iccMarker);
}

} // namespace Core::Imaging::Jpeg
