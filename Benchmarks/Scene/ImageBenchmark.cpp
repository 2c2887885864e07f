/*
 * Times the program's own resizing and its PNG and JPEG decoding against libswscale, libpng and
 * libjpeg on one generated picture of 1600 by 1200. GetPicture makes the picture once and GetFile
 * keeps it encoded per format, so the two decoders of a pair read the same bytes. The pairs meet
 * in the constants at the end, where the own function stands first, the library's second, and the
 * number is the limit.
 */
#include "Benchmarks/Measure.h"
#include "Core/Imaging/Jpeg.h"
#include "Core/Imaging/Png.h"
#include "Core/Imaging/Resize.h"
#include "Core/Types/Random.h"

#include <csetjmp>
#include <cstdio>

#include <jpeglib.h>
#include <png.h>
extern "C" {
#include <libswscale/swscale.h>
}

using namespace Core;
using namespace Core::Imaging;
using Types::Collections::ValBuffer;

namespace {

constexpr uint32_t Width = 1600, Height = 1200;

/// Soft shapes with a little grain, like a photograph.
const Image& GetPicture() {
    static const Types::Ref<Image> picture = [] {
        // The fixed seed gives the same grain in each run, so results stay comparable.
        Types::Random random(1);
        Types::Ref<Image> image = Image::CreateWithNewId(Width, Height, false);
        for (uint32_t y = 0; y < Height; ++y) {
            for (uint32_t x = 0; x < Width; ++x) {
                uint32_t grain = random.Next() % 8;
                // The channels fit a byte: 199 + 7 = 206 at most. The third wraps from 199 to 0
                // where x + y reaches 2400, which draws a diagonal edge.
                image->GetRow(y)[x] = Types::Color(uint8_t(x * 200 / Width + grain), uint8_t(y * 200 / Height + grain),
                                                   uint8_t((x + y) / 12 % 200 + grain));
            }
        }
        return image;
    }();
    return *picture;
}

void ResizeHere(benchmark::State& state) {
    std::vector<Types::Color> target(size_t(600) * 450);
    for (auto _ : state) {
        ResizeBgra(GetPicture().GetPixels().data(), {Width, Height}, target.data(), {600, 450});
        benchmark::DoNotOptimize(target.data());
    }
}

void ResizeWithSwscale(benchmark::State& state) {
    std::vector<Types::Color> target(size_t(600) * 450);
    // Made outside the loop, so that only the scaling is timed.
    SwsContext* context =
        sws_getContext(Width, Height, AV_PIX_FMT_BGRA, 600, 450, AV_PIX_FMT_BGRA, SWS_AREA, nullptr, nullptr, nullptr);
    for (auto _ : state) {
        const uint8_t* source[] = {reinterpret_cast<const uint8_t*>(GetPicture().GetPixels().data())};
        // Strides are in bytes: 6400 for a source row and 2400 for a target row, with no padding
        // between rows.
        const int sourceStride[] = {Width * 4}, targetStride[] = {600 * 4};
        uint8_t* targets[] = {reinterpret_cast<uint8_t*>(target.data())};
        sws_scale(context, source, sourceStride, 0, Height, targets, targetStride);
        benchmark::DoNotOptimize(target.data());
    }
    sws_freeContext(context);
}

std::span<const std::byte> GetFile(bool (*encode)(const Image&, ValBuffer<uint8_t>&)) {
    static ValBuffer<uint8_t> files[2];
    // The comparison gives 1 for PNG and 0 for another encoder, so two encoders other than PNG
    // would share a slot.
    ValBuffer<uint8_t>& file = files[encode == Png::Encode];
    // Encodes on the first call, outside the timed loops; the buffer is static, so the span stays
    // valid after the return.
    if (file.IsEmpty()) encode(GetPicture(), file);
    return std::as_bytes(std::span<const uint8_t>(file.AsSpan()));
}

void DecodePng(benchmark::State& state) {
    std::span<const std::byte> file = GetFile(Png::Encode);
    for (auto _ : state) benchmark::DoNotOptimize(Png::Decode(Types::Uuid(), file, false));
}

void DecodeWithLibpng(benchmark::State& state) {
    std::span<const std::byte> file = GetFile(Png::Encode);
    for (auto _ : state) {
        png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        // The read callback cuts this view down as it goes; a new one per pass starts at the
        // file's beginning.
        std::span<const std::byte> rest = file;
        png_set_read_fn(png, &rest, [](png_structp reader, png_bytep destination, size_t count) {
            auto& bytes = *static_cast<std::span<const std::byte>*>(png_get_io_ptr(reader));
            std::memcpy(destination, bytes.data(), count);
            bytes = bytes.subspan(count);
        });
        png_read_info(png, info);
        size_t stride = png_get_rowbytes(png, info);
        // The memory is left unset, so that no time goes into clearing what the decoder
        // overwrites.
        auto pixels = std::make_unique_for_overwrite<uint8_t[]>(stride * Height);
        for (uint32_t y = 0; y < Height; ++y) png_read_row(png, &pixels[y * stride], nullptr);
        png_destroy_read_struct(&png, &info, nullptr);
        benchmark::DoNotOptimize(pixels.get());
    }
}

void DecodeJpeg(benchmark::State& state) {
    std::span<const std::byte> file = GetFile(Jpeg::Encode);
    for (auto _ : state) benchmark::DoNotOptimize(Jpeg::Decode(Types::Uuid(), file));
}

void DecodeWithLibjpeg(benchmark::State& state) {
    std::span<const std::byte> file = GetFile(Jpeg::Encode);
    for (auto _ : state) {
        jpeg_decompress_struct codec{};
        jpeg_error_mgr errors;
        // libjpeg reports errors through this table, so it must be in place before the
        // decompressor is created.
        codec.err = jpeg_std_error(&errors);
        jpeg_create_decompress(&codec);
        jpeg_mem_src(&codec, reinterpret_cast<const unsigned char*>(file.data()), file.size());
        jpeg_read_header(&codec, TRUE);
        jpeg_start_decompress(&codec);
        auto pixels = std::make_unique_for_overwrite<uint8_t[]>(size_t(Width) * Height * 3);
        while (codec.output_scanline < Height) {
            JSAMPROW row = &pixels[size_t(codec.output_scanline) * Width * 3];
            jpeg_read_scanlines(&codec, &row, 1);
        }
        jpeg_finish_decompress(&codec);
        jpeg_destroy_decompress(&codec);
        benchmark::DoNotOptimize(pixels.get());
    }
}

const Measure resize = Measure::AtMost("ResizeBgra", 2, ResizeHere, ResizeWithSwscale);
const Measure png = Measure::AtMost("Png::Decode", 1.15, DecodePng, DecodeWithLibpng);
const Measure jpeg = Measure::AtMost("Jpeg::Decode", 1.15, DecodeJpeg, DecodeWithLibjpeg);

} // namespace
