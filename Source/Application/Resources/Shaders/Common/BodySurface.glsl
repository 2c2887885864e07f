// A body's material at a pixel, with its pictures.
#include "Common/Material.glsl"
#include "Common/BodyVaryings.glsl"

#ifdef USE_TEX_COORD_0
const bool HasTextureCoordinates = true;
#else
const bool HasTextureCoordinates = false;
#endif

struct BodySurface {
    vec4 baseColor;
    vec3 normal;
    float metallic;  // or fluorescence
    float roughness, occlusion;
    bool isFluorescent;
};

BodySurface GetBodySurface() {
    BodySurface surface;
    surface.baseColor = vec4(material.baseColor.rgb, 1);
    surface.normal = normalize(worldNormal);
    surface.isFluorescent = material.useFluorescenceTexture || material.fluorescence > 0;
    surface.metallic = surface.isFluorescent ? material.fluorescence : material.metallic;
    surface.roughness = material.roughness;
    surface.occlusion = 1;

    // Some devices read even the textures that a branch skips, so materials without any have a program of their own.
#ifndef PLAIN
    if (HasTextureCoordinates || material.generateTextureCoordinates) {
        if (material.useBaseColorTexture) {
            vec4 texel = texture(baseColorTexture, textureCoordinate);
            surface.baseColor *= vec4(GetPictureColor(texel.rgb), texel.a);
        }
        if (material.useMetallicTexture && !surface.isFluorescent) {
            surface.metallic *= texture(metallicTexture, textureCoordinate).r;
        }
        if (material.useFluorescenceTexture) surface.metallic *= texture(fluorescenceTexture, textureCoordinate).r;
        if (material.useRoughnessTexture) surface.roughness *= texture(roughnessTexture, textureCoordinate).r;
        if (material.useOcclusionTexture) {
            surface.occlusion = mix(1, texture(occlusionTexture, textureCoordinate).r, material.occlusionStrength);
        }
#ifdef USE_TANGENT_SPACE
        if (material.useNormalTexture) {
            vec3 bend = texture(normalTexture, textureCoordinate).xyz * 2 - 1;
            bend.xy *= material.normalScale;
            mat3 tangentSpace = mat3(normalize(worldTangent), normalize(worldBitangent), surface.normal);
            surface.normal = normalize(tangentSpace * bend);
        }
#endif
    }
#endif
    // Back faces are drawn only where a material has two sides.
    if (!gl_FrontFacing) surface.normal = -surface.normal;
    return surface;
}
