#pragma once

#include "Core/Imaging/Image.h"
#include "UI/Gx/Drawing/Renderer.h"

#include <map>

namespace UI::Gx {

/// One texture for each picture, however many things show it. A picture that changes keeps its texture while its size
/// stays. Used under the render lock; whoever keeps a texture may let go of it anywhere.
class TextureCache final {
  public:
    /// What the shader gets of the pixels: colours, their plain numbers, or one channel of these.
    enum class Content : uint8_t { Color, Numbers, Blue, Green, Red };
    enum class Mipmaps : bool { No, Yes };

    /// For how long a texture stays that nobody keeps and nobody asks for.
    static constexpr uint32_t Lifetime = 20000; // ms
    /// Larger pictures are reduced to this on their longer side.
    static constexpr uint32_t MaximumSize = 8192;

    /// The name is for debuggers.
    TextureCache(Renderer& renderer, const char* name)
        : renderer_(renderer)
        , name_(name) {}

    /// Null when the card is full.
    Core::Types::Ref<Texture> Get(const Core::Imaging::Image& image, Content content = Content::Color,
                                  Mipmaps mipmaps = Mipmaps::Yes);

    /// Once a frame, with Platform::GetMilliseconds: drops one texture at most, so that many at once hold up nobody.
    void Trim(uint32_t now);

  private:
    struct Key {
        Core::Types::Uuid image;
        Content content;
        Mipmaps mipmaps;
        auto operator<=>(const Key&) const = default;
    };
    struct Entry {
        Core::Types::Ref<Texture> texture;
        uint32_t width = 0, height = 0, revision = 0;
        uint32_t lastUse = 0;
    };

    Renderer& renderer_;
    const char* name_;
    std::map<Key, Entry> entries_;
    uint32_t now_ = 0;
};

} // namespace UI::Gx
