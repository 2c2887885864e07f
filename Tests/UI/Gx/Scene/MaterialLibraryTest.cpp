/*
 * Drives a MaterialLibrary with plain colours and with the material of a Prop, and checks the
 * records it returns. Equal materials have to share one record, while texture matrix and traits
 * have to follow the settings. The tests edit the material in place and call Get again, so Get has
 * to notice the current values.
 */
#include "UI/Gx/Scene/MaterialLibrary.h"

#include "UI/Gx/SceneFixture.h"

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Ref;
using Model::Base::Material;
using Model::Base::MaterialProperty;

class MaterialLibraryTest : public SceneFixture {
  protected:
    Material& AddMaterial() {
        prop.Material.Material.Set(std::make_unique<Material>(project.get()), false);
        return *prop.Material.Material.Get();
    }
    Vector2f GetTextureCoordinates(const Vector3f& place) {
        Vector3f point = Vector3f::TransformBy(place, library.Get(prop.Material)->description.textureMatrix);
        return {point.x, point.y};
    }

    TextureCache textures{*renderer, "Test"};
    MaterialLibrary library{*renderer, textures};
    Prop prop{project.get()};
    // Declared after prop, because AddMaterial puts the new material into it. The reference holds
    // only while that material stays in prop.
    Material& material = AddMaterial();
};

TEST_F(MaterialLibraryTest, SharesEqualMaterials) {
    Ref<MaterialRecord> grey = library.Get(Color(90, 90, 90), 0.5f, 0);
    EXPECT_EQ(library.Get(Color(90, 90, 90), 0.5f, 0), grey);
    EXPECT_NE(library.Get(Color(90, 90, 90), 0.5f, 1), grey);
    EXPECT_NE(library.Get(Color(90, 90, 91), 0.5f, 0), grey);
    // 90 / 255 is 0.1022 in linear light. The white of D65 is (0.9775, 1.0028, 1.0792) in ACEScg.
    EXPECT_NEAR(grey->description.baseColor.x, 0.0999f, 0.0002f);
    EXPECT_NEAR(grey->description.baseColor.z, 0.1103f, 0.0002f);

    Prop other(project.get());
    other.Material.Material.Set(material.Clone(project.get(), false), false);
    Ref<MaterialRecord> shared = library.Get(prop.Material);
    EXPECT_EQ(library.Get(other.Material), shared);
    other.Material.Material->Tint.Set(0.5f, false);
    EXPECT_NE(library.Get(other.Material), shared);

    Ref<MaterialResource> resource = grey->resource;
    // The local resource is a reference of its own, so a count of 1 after Trim means that neither
    // a record nor the library still holds it.
    grey = nullptr;
    library.Trim();
    EXPECT_EQ(resource->GetReferenceCount(), 1);
}

TEST_F(MaterialLibraryTest, LaysPicturesOntoSurfaces) {
    material.Width.Set(2, false);
    material.Height.Set(4, false);
    // A size of 2 by 4 puts (1, 1) at 1 / 2 and -1 / 4, as V runs against Y.
    EXPECT_EQ(GetTextureCoordinates({1, 1, 0}), Vector2f(0.5f, -0.25f));
    prop.Material.MappingTransformation.Set(Matrix4f::Translation(1, 2, 3), false);
    EXPECT_EQ(GetTextureCoordinates({1, 1, 0}), Vector2f(0.5f, -0.25f)) << "only counts when mapped by hand";
    prop.Material.MappingStyle.Set(MaterialProperty::MappingStyles::Manual, false);
    // The mapping is undone before the size counts: (3 - 1) / 2 = 1 and -(6 - 2) / 4 = -1.
    EXPECT_EQ(GetTextureCoordinates({3, 6, 0}), Vector2f(1, -1));
    EXPECT_TRUE(library.Get(prop.Material)->description.generateTextureCoordinates);
    // A scaling by 0 has no inverse and a height of 0 can't be a divisor, so the place itself is
    // expected, without the flip of V.
    prop.Material.MappingTransformation.Set(Matrix4f::Scaling(0, 0, 0), false);
    material.Height.Set(0, false);
    EXPECT_EQ(GetTextureCoordinates({3, 6, 0}), Vector2f(3, 6)) << "neither size nor mapping can be used";
}

TEST_F(MaterialLibraryTest, KnowsWhatNeedsSpecialPasses) {
    EXPECT_FALSE(library.Get(prop.Material)->traits.isTransparent);
    EXPECT_FALSE(library.Get(prop.Material)->IsLuminous());
    material.Luminance.Set(100, false);
    EXPECT_TRUE(library.Get(prop.Material)->IsLuminous());
    const std::function<void(float)> transparent[] = {
        [&](float value) { material.Transparency.Set(value, false); },
        [&](float value) { material.Backprojection.Set(value, false); },
        [&](float value) {
            material.AlphaMode.Set(value > 0 ? Material::AlphaModes::Blend : Material::AlphaModes::Mask, false);
        },
    };
    // Each setter goes back to an opaque value, so that the next one starts from an opaque
    // material.
    for (const auto& set : transparent) {
        set(0.5f);
        EXPECT_TRUE(library.Get(prop.Material)->traits.isTransparent);
        set(0);
        EXPECT_FALSE(library.Get(prop.Material)->traits.isTransparent);
    }
}

} // namespace UI::Gx
