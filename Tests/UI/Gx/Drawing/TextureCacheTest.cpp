/*
 * Hands images to a TextureCache and reads its textures back to see when it uploads, converts,
 * shrinks or drops them. An entry depends on the image's identifier, its revision and the content
 * asked for; Trim moves the cache's clock on. Several tests change pixels without advancing the
 * revision, since the old color then tells that the texture was kept.
 */
#include "UI/Gx/Drawing/TextureCache.h"

#include "UI/Gx/Shaders/ShaderRunner.h"

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;
using Content = TextureCache::Content;

class TextureCacheTest : public ShaderRunner {
  protected:
    static Ref<Image> MakeImage(uint32_t width, uint32_t height, Color color) {
        // Each image gets an identifier of its own, so the cache can't take it for an earlier one.
        Ref<Image> image = Image::CreateWithNewId(width, height, true);
        std::ranges::fill(image->GetPixels(), color);
        return image;
    }
    static Color ReadColor(const Texture& texture) {
        Color color;
        EXPECT_TRUE(texture.Read(std::as_writable_bytes(std::span(&color, 1)), 0, 0, 1, 1));
        return color;
    }
    TextureCache cache{*renderer, "Test"};
};

TEST_F(TextureCacheTest, KeepsATextureWhileItsPictureChanges) {
    Ref<Image> image = MakeImage(2, 2, Color(10, 20, 30, 40));
    Ref<Texture> texture = cache.Get(*image);
    EXPECT_EQ(ReadColor(*texture), Color(10, 20, 30, 40));
    EXPECT_EQ(texture->GetMipCount(), 2u);

    std::ranges::fill(image->GetPixels(), Color::White());
    EXPECT_EQ(ReadColor(*cache.Get(*image)), Color(10, 20, 30, 40)) << "nobody said that it changed";
    image->AdvanceRevision();
    // A new revision is written into the same texture, so those who hold it see the change.
    EXPECT_EQ(cache.Get(*image), texture);
    EXPECT_EQ(ReadColor(*texture), Color::White());

    // Same identifier but another size: the old 2 by 2 texture can't serve, and the cache gives
    // one that fits.
    Ref<Image> larger = Image::Create(image->GetIdentifier(), 4, 1, true);
    EXPECT_EQ(cache.Get(*larger)->GetWidth(), 4u);
}

TEST_F(TextureCacheTest, GivesShadersTheChannelsTheyWant) {
    Ref<Image> image = MakeImage(1, 1, Color(10, 20, 30, 40));
    const std::pair<Content, uint8_t> channels[] = {{Content::Red, 10}, {Content::Green, 20}, {Content::Blue, 30}};
    for (auto [content, expected] : channels) {
        uint8_t value = 0;
        EXPECT_TRUE(cache.Get(*image, content)->Read(std::as_writable_bytes(std::span(&value, 1)), 0, 0, 1, 1));
        EXPECT_EQ(value, expected);
    }
    // Numbers are read as they are stored, while colors are converted from sRGB on sampling. One
    // image can have a texture for each content.
    EXPECT_EQ(cache.Get(*image, Content::Numbers)->GetFormat(), TextureFormat::Bgra8);
    EXPECT_EQ(cache.Get(*image, Content::Color)->GetFormat(), TextureFormat::Bgra8Srgb);
}

TEST_F(TextureCacheTest, ReducesWhatIsTooLarge) {
    const struct {
        uint32_t width, height, expectedWidth, expectedHeight;
    } cases[] = {{8192, 1, 8192, 1}, {9000, 3, 8192, 2}, {2, 16384, 1, 8192}, {20000, 1, 8192, 1}};
    for (const auto& size : cases) {
        for (Content content : {Content::Color, Content::Numbers, Content::Red}) {
            Ref<Texture> texture = cache.Get(*MakeImage(size.width, size.height, Color(7, 7, 7, 7)), content);
            EXPECT_EQ(texture->GetWidth(), size.expectedWidth);
            EXPECT_EQ(texture->GetHeight(), size.expectedHeight);
        }
    }
}

TEST_F(TextureCacheTest, DropsWhatNobodyHasWantedForAWhile) {
    // Ages stay right over the wrap as unsigned differences: from here to a clock of 10 is 5011.
    uint32_t start = 0xFFFFFFFF - 5000; // the clock starts again in between
    cache.Trim(start);
    Ref<Image> images[] = {MakeImage(1, 1, Color::White()), MakeImage(1, 1, Color::White()),
                           MakeImage(1, 1, Color::White())};
    // Alive, because the image is uploaded again only when its texture is gone.
    auto isAlive = [&](const Ref<Image>& image) {
        std::ranges::fill(image->GetPixels(), Color::Black());
        return ReadColor(*cache.Get(*image)) == Color::White();
    };
    Ref<Texture> kept = cache.Get(*images[0]);
    cache.Get(*images[1]);
    cache.Get(*images[2]);
    // The third image is wanted again at this time, so it is 1 old at the last Trim, while the
    // second is past its lifetime. The first is as old as the second but is still held by kept.
    cache.Trim(start + TextureCache::Lifetime);
    cache.Get(*images[2]);
    cache.Trim(start + TextureCache::Lifetime + 1);
    EXPECT_TRUE(isAlive(images[0]));
    EXPECT_FALSE(isAlive(images[1]));
    EXPECT_TRUE(isAlive(images[2]));
}

} // namespace UI::Gx
