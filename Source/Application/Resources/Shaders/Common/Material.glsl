#include "Common/Stage.glsl"
#include "Common/PictureColor.glsl"

#ifdef VERTEX
layout(BLOCK(2)) uniform MaterialBuffer {
#else
layout(BLOCK(1)) uniform MaterialBuffer {
#endif
    vec4 baseColor;  // ACEScg; the fourth component is the opacity
    vec4 emissiveColor;
    float roughness;
    float metallic;
    float emissivity;
    float fluorescence;
    float backprojection;
    bool generateTextureCoordinates;
    bool useBaseColorTexture;
    bool useNormalTexture;
    bool forwardise;
    bool useMetallicTexture;
    bool useRoughnessTexture;
    bool useOcclusionTexture;
    bool useEmissiveTexture;
    bool useFluorescenceTexture;
    vec2 normalScale;
    float occlusionStrength;
    float tint;
    float frost;
    float alphaCutoff;
    mat4 textureMatrix;
} material;

#ifndef VERTEX
layout(binding = 12) uniform sampler2D baseColorTexture;
layout(binding = 13) uniform sampler2D metallicTexture;
layout(binding = 14) uniform sampler2D roughnessTexture;
layout(binding = 15) uniform sampler2D normalTexture;
layout(binding = 16) uniform sampler2D emissiveTexture;
layout(binding = 17) uniform sampler2D occlusionTexture;
layout(binding = 18) uniform sampler2D fluorescenceTexture;

vec3 GetEmission(vec2 place) {
    vec3 emission = material.emissiveColor.rgb * material.emissivity;
    if (material.useEmissiveTexture) emission *= GetPictureColor(texture(emissiveTexture, place).rgb);
    return emission;
}
#endif
