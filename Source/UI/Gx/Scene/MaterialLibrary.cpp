/*
 * Translates the document's materials and plain colours into descriptions for the graphics card
 * and shares one record among equal ones. Both public ways to get a record fill in a description
 * and end in the private Get, which looks for an equal record before it creates one. Records stay
 * in the table until Trim finds that nobody else holds them.
 */
#include "UI/Gx/Scene/MaterialLibrary.h"

#include "Core/Types/ColourScience.h"
#include "Core/Types/Hash.h"
#include "Model/Base/Surfaces/MaterialProperty.h"

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Hash;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Material;
using Model::Base::MaterialProperty;

namespace {

Vector3f ToVector(const Core::Types::AcesCgColor& color) {
    return {color.red, color.green, color.blue};
}

/// From the surface to the repeats of the pictures.
Matrix4f GetTextureMatrix(const MaterialProperty& property) {
    const Material& material = *property.Material.Get();
    Matrix4f matrix;
    // A size of zero would divide by zero, so such a material gets no scaling.
    if (material.Width != 0 && material.Height != 0) {
        // One repeat spans the material's size: with a width of 2, a point at 2 lands on 1. The
        // minus turns the vertical direction round.
        matrix = Matrix4f::Scaling(1 / material.Width, -1 / material.Height, 1);
    }
    Matrix4f mapping = property.MappingTransformation;
    bool isManual = property.MappingStyle == MaterialProperty::MappingStyles::Manual;
    // Invert works in place and tells whether it succeeded, so it must run before the product. A
    // mapping that can't be inverted is ignored, and the size alone counts.
    return isManual && mapping.Invert() ? mapping * matrix : matrix;
}

} // namespace

Ref<MaterialRecord> MaterialLibrary::Get(Color color, float roughness, float metallic) {
    namespace Science = Core::Types::ColourScience;
    Vector3f encoded = Vector3f{float(color.red), float(color.green), float(color.blue)} / 255;
    MaterialDescription description;
    description.baseColor = Science::XyzToAcesCg(Science::SrgbToXyz(encoded));
    description.roughness = roughness;
    description.metallic = metallic;
    description.occlusionStrength = 1;
    description.alphaCutoff = 1;
    description.normalScale = {1, 1};
    // The default traits: two-sided, opaque and not live.
    return Get(description, {});
}

Ref<MaterialRecord> MaterialLibrary::Get(const MaterialProperty& property) {
    using Content = TextureCache::Content;
    const Material& material = *property.Material.Get();
    auto getTexture = [&](const Material::ImageProperty& image, Content content) {
        return image.Get() ? textures_.Get(*image.Get()->GetImage(), content) : nullptr;
    };
    MaterialTraits traits;
    traits.isTwoSided = material.DoubleSided;
    // A mask isn't transparent in this sense: it is handled by the cutoff below, and its body
    // stays out of the transparent list.
    traits.isTransparent =
        material.Transparency > 0 || material.Backprojection > 0 || material.AlphaMode == Material::AlphaModes::Blend;
    traits.isLive = material.VideoStream.Get().name.GetLength() != 0 || material.TextureGenerator;

    MaterialDescription description;
    description.baseColor = ToVector(material.BaseColor.Get().ToAcesCg());
    description.emissiveColor = ToVector(material.LuminanceColor.Get().ToAcesCg());
    description.roughness = material.Roughness;
    description.metallic = material.Metallic;
    description.emissivity = material.Luminance;
    description.transparency = material.Transparency;
    description.backprojection = material.Backprojection;
    description.occlusionStrength = material.OcclusionStrength;
    description.fluorescence = material.Fluorescence;
    description.tint = material.Tint;
    description.frost = material.Frost;
    description.forwardise = material.Forwardise;
    // The material's own cutoff only matters in mask mode. With 1 for the others, materials that
    // differ merely in an unused cutoff can still share a record.
    description.alphaCutoff = material.AlphaMode == Material::AlphaModes::Mask ? material.AlphaCutoff : 1.0f;
    // Flipping Y negates the second scale, so a scale of 0.5 becomes {0.5, -0.5}.
    description.normalScale = {material.NormalScale,
                               material.NormalYFlip ? -material.NormalScale : material.NormalScale};

    if (Ref<Core::Imaging::Image> picture = material.GetShadingTexture()) {
        description.baseColorTexture = textures_.Get(*picture);
    }
    // Each of these pictures may hold the others' values in its other channels.
    description.metallicTexture = getTexture(material.MetallicTexture, Content::Blue);
    description.roughnessTexture = getTexture(material.RoughnessTexture, Content::Green);
    description.occlusionTexture = getTexture(material.OcclusionTexture, Content::Red);
    description.fluorescenceTexture = getTexture(material.FluorescenceTexture, Content::Red);
    description.normalTexture = getTexture(material.NormalTexture, Content::Numbers);
    description.emissiveTexture = getTexture(material.LuminanceTexture, Content::Color);
    // Without a picture of its own, the emission follows the base picture, which must therefore be
    // set before this.
    if (!description.emissiveTexture) description.emissiveTexture = description.baseColorTexture;
    if (material.HasGeneratedTexture()) description.sampling = MaterialResource::Sampling::Pixelated;
    description.generateTextureCoordinates = property.MappingStyle == MaterialProperty::MappingStyles::Manual;
    description.textureMatrix = GetTextureMatrix(property);
    return Get(description, traits);
}

// The hash covers just a few fields and only narrows the search; the full comparison decides.
// Materials that differ in frost alone share a hash but get separate records. A field that enters
// the hash must also be part of the comparison, or equal materials would miss each other.
Ref<MaterialRecord> MaterialLibrary::Get(const MaterialDescription& description, MaterialTraits traits) {
    uint32_t hash = Hash::Seed;
    Hash::Point(hash, description.baseColor);
    Hash::Value(hash, description.roughness);
    Hash::Value(hash, description.metallic);
    Hash::Value(hash, uintptr_t(description.baseColorTexture.Get()));
    for (auto [at, end] = records_.equal_range(hash); at != end; ++at) {
        if (at->second->traits == traits && at->second->description == description) return at->second;
    }
    Ref<MaterialRecord> record = new MaterialRecord;
    record->description = description;
    record->traits = traits;
    record->resource = renderer_.CreateMaterial(description);
    // A failure isn't stored, so the next request tries again.
    if (!record->resource) return nullptr;
    records_.emplace(hash, record);
    return record;
}

void MaterialLibrary::Trim() {
    // A count of one is the table's own reference. A record that a body still uses has more and
    // stays.
    std::erase_if(records_, [](const auto& item) { return item.second->GetReferenceCount() == 1; });
}

} // namespace UI::Gx
