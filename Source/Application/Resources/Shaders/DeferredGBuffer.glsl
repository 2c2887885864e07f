#include "Common/Material.glsl"
#include "Common/BodyVaryings.glsl"
#ifdef USE_REFLECTION_PLANE_FILTER
#include "Common/ReflectionPlane.glsl"
#endif

layout(location = 0) out vec4 baseColorTarget;
layout(location = 1) out vec4 normalTarget;
layout(location = 2) out vec4 materialTarget;

#ifdef USE_TEX_COORD_0
const bool HasTextureCoordinates = true;
#else
const bool HasTextureCoordinates = false;
#endif

void main() {
    vec4 base = vec4(material.baseColor.rgb, 1);
    vec3 normal = normalize(worldNormal);
    bool fluorescent = material.useFluorescenceTexture || material.fluorescence > 0;
    float first = fluorescent ? material.fluorescence : material.metallic;
    float roughness = material.roughness;
    float occlusion = 1;

    // Some devices read even the textures that a branch skips, so materials without any have a program of their own.
#ifndef PLAIN
    if (HasTextureCoordinates || material.generateTextureCoordinates) {
        if (material.useBaseColorTexture) {
            vec4 texel = texture(baseColorTexture, textureCoordinate);
            base *= vec4(GetPictureColor(texel.rgb), texel.a);
        }
        if (material.useMetallicTexture && !fluorescent) first *= texture(metallicTexture, textureCoordinate).r;
        if (material.useFluorescenceTexture) first *= texture(fluorescenceTexture, textureCoordinate).r;
        if (material.useRoughnessTexture) roughness *= texture(roughnessTexture, textureCoordinate).r;
        if (material.useOcclusionTexture) {
            occlusion = mix(1, texture(occlusionTexture, textureCoordinate).r, material.occlusionStrength);
        }
#ifdef USE_TANGENT_SPACE
        if (material.useNormalTexture) {
            vec3 bend = texture(normalTexture, textureCoordinate).xyz * 2 - 1;
            bend.xy *= material.normalScale;
            normal = normalize(mat3(normalize(worldTangent), normalize(worldBitangent), normal) * bend);
        }
#endif
    }
#endif
    // Back faces are drawn only where a material has two sides.
    if (!gl_FrontFacing) normal = -normal;

    // A cut-off of 1 belongs to materials without one.
    if (material.alphaCutoff < 1 && base.a < material.alphaCutoff) discard;
#ifdef USE_REFLECTION_PLANE_FILTER
    if (IsBehindReflectionPlane(worldPosition)) discard;
#endif
    baseColorTarget = vec4(base.rgb, 1);
    normalTarget = vec4(normal * 0.5 + 0.5, 1);
    materialTarget = vec4(first, roughness, occlusion, fluorescent);
}
