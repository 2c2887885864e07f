/*
 * Takes textures to the GPU and back and compares what arrives with numbers worked out by hand.
 * Pixels get in as bytes, on creation or through Write, or as the clear color of a draw into one
 * slice. They come out through Read, or through Sample, which has a small fragment program fetch
 * the texture and write the result to a float target that clamps nothing.
 */
#include "UI/Gx/Gpu/GpuTest.h"

#include <numeric>

namespace UI::Gx::Gpu {
namespace {

class TextureTest : public GpuTest {
  protected:
    /// What a fragment program gets from the texture.
    static Vector4f Sample(Ref<Texture> texture, const std::string& expression, const char* type = "sampler2D") {
        // What is put into state.textures[0] below is what the program finds at binding 6, so the
        // two belong together.
        auto fragment =
            MakeFragment("layout(location = 0) out vec4 color;\nlayout(binding = 6) uniform " + std::string(type) +
                         " picture_pointSampler;\nvoid main() { color = " + expression + "; }\n");
        DrawItem item = MakeScreen(fragment);
        item.state.textures[0] = std::move(texture);
        Ref<Texture> target = MakeTarget(TextureFormat::Rgba32Float, 1);
        Draw(MakeOutput(target), {item});
        return Read<Vector4f>(*target)[0];
    }
};

TEST_F(TextureTest, KeepsPixelsOfEveryFormat) {
    // Relies on the format codes running from 1 to R8Uint without a gap; a format with a higher
    // code would not be tested.
    for (uint32_t code = 1; code <= uint32_t(TextureFormat::R8Uint); ++code) {
        SCOPED_TRACE(code);
        auto texture = Texture::Create(*device, {.format = TextureFormat(code), .width = 6, .height = 8});
        ASSERT_TRUE(texture);
        uint32_t size = texture->GetBytesPerPixel();
        std::vector<std::byte> pixels(6 * 8 * size);
        // Small numbers in every format: no infinities, which some formats can't tell apart.
        for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = std::byte(i % 61);
        ASSERT_TRUE(texture->Write(pixels));

        // The part covers columns 2 to 5 and rows 3 to 6, so it touches the right edge of the 6 by
        // 8 texture. Its first pixel is number 3 * 6 + 2 = 20, and its rows are packed without
        // padding.
        std::vector<std::byte> part(4 * 4 * size), expected;
        ASSERT_TRUE(texture->Read(part, 2, 3, 4, 4));
        for (uint32_t row = 3; row < 7; ++row) {
            auto start = pixels.begin() + (row * 6 + 2) * size;
            expected.insert(expected.end(), start, start + 4 * size);
        }
        EXPECT_EQ(part, expected);
        // Columns 3 to 6 would go one past the last column, 5, and the next buffer is one byte
        // short. Read has to refuse both.
        EXPECT_FALSE(texture->Read(part, 3, 3, 4, 4));
        EXPECT_FALSE(texture->Read(std::span(part).first(part.size() - 1), 2, 3, 4, 4));
    }
}

TEST_F(TextureTest, ShadersSeeLinearColors) {
    // 188 / 255 is 0.7373, which the sRGB curve turns into 0.5029, while 0 and 255 stay at the
    // ends and alpha, 51 / 255 = 0.2, is not converted. In the Bgra formats the first byte is
    // blue, so 188 appears in z.
    const uint8_t pixel[] = {188, 255, 0, 51};
    auto make = [&](TextureFormat format) {
        return Texture::Create(*device, {.format = format, .width = 1, .height = 1}, std::as_bytes(std::span(pixel)));
    };
    const std::pair<TextureFormat, Vector4f> cases[] = {
        {TextureFormat::Rgba8, {0.7373f, 1, 0, 0.2f}},
        {TextureFormat::Bgra8, {0, 1, 0.7373f, 0.2f}},
        {TextureFormat::Rgba8Srgb, {0.5029f, 1, 0, 0.2f}},
        {TextureFormat::Bgra8Srgb, {0, 1, 0.5029f, 0.2f}},
    };
    for (const auto& [format, expected] : cases) {
        SCOPED_TRACE(uint32_t(format));
        Vector4f color = Sample(make(format), "texture(picture_pointSampler, vec2(0.5))");
        EXPECT_NEAR(color.x, expected.x, 0.001);
        EXPECT_NEAR(color.y, expected.y, 0.001);
        EXPECT_NEAR(color.z, expected.z, 0.001);
        EXPECT_NEAR(color.w, expected.w, 0.001);

        // The way back gives the same bytes.
        Ref<Texture> target = MakeTarget(format, 1);
        DrawItem item = MakeScreen(MakeFragment("layout(location = 0) out vec4 color;\n"
                                                "layout(binding = 6) uniform sampler2D picture;\n"
                                                "void main() { color = texelFetch(picture, ivec2(0), 0); }\n"));
        // With an sRGB format the fetch decodes 188 to 0.5029 and the target encodes it again. A
        // conversion on one side only would change the bytes.
        item.state.textures[0] = make(format);
        Draw(MakeOutput(target), {item});
        EXPECT_EQ(Read(*target)[0], std::bit_cast<uint32_t>(pixel));
    }
}

TEST_F(TextureTest, MipmapsBelongToOneSlice) {
    for (TextureFormat format : {TextureFormat::R11G11B10Float, TextureFormat::R8, TextureFormat::Rgba8}) {
        SCOPED_TRACE(uint32_t(format));
        auto texture = Texture::Create(
            *device,
            {.kind = TextureKind::Array, .format = format, .width = 4, .height = 4, .mipCount = 0, .arraySize = 3});
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->GetMipCount(), 3u);
        OutputDescriptor output = MakeOutput(texture);
        for (uint32_t slice = 0; slice < 3; ++slice) {
            output.color[0].slice = slice;
            // The slices get 0, 0.5 and 1, so that a mipmap made from the wrong slice shows. A
            // draw without items only clears.
            output.color[0].clear = {float(slice) * 0.5f, 0, 0, 1};
            Draw(output, {});
        }
        for (uint32_t slice = 0; slice < 3; ++slice) texture->GenerateMipmaps(slice);
        output.color[0].slice = 1;
        output.color[0].clear = {1, 0, 0, 1};
        Draw(output, {}); // leaves the smaller levels
        auto sample = [&](const char* slice, const char* level) {
            return Sample(texture,
                          "textureLod(picture_pointSampler, vec3(0.5, 0.5, " + std::string(slice) + "), " + level + ")",
                          "sampler2DArray")
                .x;
        };
        EXPECT_NEAR(sample("1", "0"), 1, 0.003);
        // Level 2 still holds the 0.5 from before the last clear. In eight bits 0.5 becomes 127 or
        // 128 of 255, which is 0.002 off and within the tolerance.
        EXPECT_NEAR(sample("1", "2"), 0.5, 0.003);
        EXPECT_NEAR(sample("2", "2"), 1, 0.003);
        EXPECT_NEAR(sample("0", "1"), 0, 0.003);
    }
}

TEST_F(TextureTest, CubeFacesLieInTheirDirections) {
    auto cubes = Texture::Create(
        *device,
        {.kind = TextureKind::CubeArray, .format = TextureFormat::R32Float, .width = 2, .height = 2, .arraySize = 2});
    ASSERT_TRUE(cubes);
    OutputDescriptor output = MakeOutput(cubes);
    for (uint32_t face = 0; face < 12; ++face) {
        output.color[0].slice = face;
        output.color[0].clear = {float(face), 0, 0, 0};
        Draw(output, {});
    }
    const char* directions[] = {"1, 0, 0", "-1, 0, 0", "0, 1, 0", "0, -1, 0", "0, 0, 1", "0, 0, -1"};
    for (uint32_t face = 0; face < 6; ++face) {
        std::string place = "vec4(" + std::string(directions[face]) + ", 1)";
        // The fourth coordinate picks the second cube, whose faces are the slices 6 to 11 and were
        // cleared to these numbers. Looking along -y, direction 3, has to give 9.
        EXPECT_EQ(Sample(cubes, "texture(picture_pointSampler, " + place + ")", "samplerCubeArray").x, 6 + face);
    }
}

TEST_F(TextureTest, VolumesAreFilledSliceBySlice) {
    std::vector<float> values(2 * 2 * 2);
    std::iota(values.begin(), values.end(), 0.f);
    auto volume = Texture::Create(
        *device, {.kind = TextureKind::Volume, .format = TextureFormat::R32Float, .width = 2, .height = 2, .depth = 2},
        std::as_bytes(std::span(values)));
    ASSERT_TRUE(volume);
    // The values run along x first, then y, then z, so this texel holds 1 + 0 * 2 + 1 * 4 = 5.
    EXPECT_EQ(Sample(volume, "texelFetch(picture_pointSampler, ivec3(1, 0, 1), 0)", "sampler3D").x, 5);
}

TEST_F(TextureTest, ImpossibleTexturesAreNull) {
    // One byte short of 16 pixels with 4 bytes, and no whole number of bytes per pixel fits 63
    // either.
    std::vector<std::byte> pixels(63);
    EXPECT_FALSE(Texture::Create(*device, {.width = 4, .height = 4}, pixels));
}

} // namespace
} // namespace UI::Gx::Gpu
