#pragma once

#include "UI/Gx/Drawing/TextureCache.h"

#include <unordered_map>

namespace Model::Base {
class MaterialProperty;
}

namespace UI::Gx {

/// What drawing needs to know of a material besides what the shaders read.
struct MaterialTraits {
    bool isTwoSided = true;
    bool isTransparent = false; ///< lets light through, or is blended with what lies behind
    bool isLive = false;        ///< its picture comes from a stream or a generator
    friend bool operator==(const MaterialTraits&, const MaterialTraits&) = default;
};

/// A material that bodies share. Never changes, except for the picture of a live one.
struct MaterialRecord final : Core::ReferenceCounted {
    MaterialDescription description;
    MaterialTraits traits;
    Core::Types::Ref<MaterialResource> resource;

    bool IsLuminous() const { return description.emissivity > 0; }
    bool HasTextures() const {
        return std::ranges::any_of(resource->textures, [](const auto& texture) { return bool(texture); });
    }
};

/// Makes a document's materials and colours known to the graphics card, equal ones once. Used under the render lock,
/// with the document locked for reading; whoever has a record may let go of it anywhere.
class MaterialLibrary final {
  public:
    MaterialLibrary(Renderer& renderer, TextureCache& textures)
        : renderer_(renderer)
        , textures_(textures) {}

    TextureCache& GetTextures() { return textures_; }

    // Null when the card is full.

    /// The property has a material. One that is live must be asked for in every frame, which updates its picture.
    Core::Types::Ref<MaterialRecord> Get(const Model::Base::MaterialProperty& property);
    Core::Types::Ref<MaterialRecord> Get(Core::Types::Color color, float roughness, float metallic);

    /// Forgets the records that nobody has any more.
    void Trim();

  private:
    Core::Types::Ref<MaterialRecord> Get(const MaterialDescription& description, MaterialTraits traits);

    Renderer& renderer_;
    TextureCache& textures_;
    std::unordered_multimap<uint32_t, Core::Types::Ref<MaterialRecord>> records_; // by a hash of their looks
};

} // namespace UI::Gx
