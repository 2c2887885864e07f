// The beams of a group, and what light they send to a point. A beam is always named by its number.
#include "Common/Clusters.glsl"
#include "Common/Shadows.glsl"

struct BeamLightSource {
    uint BeamIndex, IntensityIndex, IsConeShape;
    float ConeHeight;
    vec4 Color, Position;
    vec3 ApertureCenter;
    vec4 Direction;
    float CosHalfFieldAngle, HalfFieldAngle, FieldScale, VortexBleedFrom, VortexBleedTo;
    float FieldSlope, PlainFieldSlope;  // tangents of half the angle, with and without the scale
    mat4 ImageTextureMatrixTranspose, ShadowTextureMatrixTranspose;
    uint ApertureCount;
    float ApertureModelSize;
    uint ApertureRound, CanUseSingleIntensity, ApertureDataStart, BoostVolumetricSampleCount;
    uint UseMaskMap, MaskMapInvLodBase, UseIntensityMap;
    vec4 FrustumPlanes[6];
    float InvCosMaxAngle, MaxAngleIntensity, AperturesArea;
    float ShadowReach;  // from the apex, beyond all bodies that the shadow map knows
};
layout(BLOCK(8)) uniform BeamLightSources { BeamLightSource beams[128]; };

layout(std430, binding = 3) readonly buffer ApertureData { vec4 apertures[]; };  // centre, size
layout(std430, binding = 4) readonly buffer ApertureColorData { vec4 apertureColors[]; };
layout(binding = 1) uniform sampler2DArray lightBeamTexture_linearZeroClampSampler;
layout(binding = 2) uniform sampler2DArray lightIntensityTexture_linearZeroClampSampler;
layout(binding = 22) uniform sampler2DArray shadowMapArray_linearSampler;

/// From the plane of the front lens along the ray, when the distance is that from the apex.
float GetLensDistance(vec3 lensFromApex, vec3 fromApex, float distance) {
    float square = dot(lensFromApex, lensFromApex);
    if (square < 0.000000000001) return distance;
    // The same offset, measured along a slanted ray.
    return max(distance - square * distance / max(dot(lensFromApex, fromApex), 0.000001), 0);
}
float GetLensDistance(uint beam, vec3 fromApex, float distance) {
    return GetLensDistance(beams[beam].ApertureCenter - beams[beam].Position.xyz, fromApex, distance);
}

/// How much light gets past the bodies; the place is one in the shadow map.
float GetBeamVisibility(uint beam, vec2 place, float distance) {
    vec2 moments = textureLod(shadowMapArray_linearSampler, vec3(place, beams[beam].BeamIndex), 0).rg;
    return GetVisibility(moments, min(distance, beams[beam].ShadowReach));
}

float GetProfile(uint beam, vec2 place, float level) {
    // Stored as square roots.
    float root = textureLod(lightIntensityTexture_linearZeroClampSampler, vec3(place, beams[beam].IntensityIndex), level).r;
    return root * root;
}

vec3 GetSingleImage(uint beam, vec2 place, float level) {
    return GetProfile(beam, place, level) *
           textureLod(lightBeamTexture_linearZeroClampSampler, vec3(place, beams[beam].BeamIndex), level).rgb;
}

/// Near the lamp every aperture shows its own light; far away all of them become one.
vec3 GetMultiImage(uint beam, vec2 place, float lensDistance, float level) {
    float spread = lensDistance * beams[beam].PlainFieldSlope;
    vec3 sum = vec3(0);
    for (uint i = 0; i < beams[beam].ApertureCount;) {
        uint entry = beams[beam].ApertureDataStart + i;
        vec2 center = apertures[entry].xy, size = apertures[entry].zw;
        vec4 color = apertureColors[entry];
        vec2 blend = spread / (size / 2 * beams[beam].ApertureModelSize + spread);
#ifdef USE_VORTEX
        if (color.a != 0) {
            // The beams are twisted about each other; one that leaves an edge comes back at the other.
            vec2 away = center - 0.5;
            vec2 across = length(away) > 0 ? normalize(vec2(-away.y, away.x)) : vec2(0);
            float from = beams[beam].VortexBleedFrom, to = beams[beam].VortexBleedTo;
            float twist = color.a * (from + to) / 2, beyond = max(abs(twist) - from, 0);
            float share = min(beyond / max(to - from, 0.000001), 1);
            vec2 step = lensDistance * beams[beam].FieldScale * across;
            vec2 moved = center + twist * step;
            vec2 inAperture = (place - moved) / size + 0.5;
            sum += color.rgb * (1 - share) * GetProfile(beam, mix(inAperture, place, blend), level);
            if (share > 0) {
                moved = center - sign(twist) * (to - beyond) * step;
                inAperture = (place - moved) / size + 0.5;
                sum += color.rgb * share * GetProfile(beam, mix(inAperture, place, blend), level);
            }
        } else
#endif
        {
            vec2 inAperture = (place - center) / size + 0.5;
            sum += color.rgb * GetProfile(beam, mix(inAperture, place, blend), level);
        }
        if (++i == beams[beam].ApertureCount) break;
    }
    return sum / max(beams[beam].ApertureCount, 1u);
}

/// What the beam projects onto a place of its picture, which is empty around 0 to 1.
vec3 GetBeamImage(uint beam, vec2 place, float lensDistance, float level) {
#ifdef USE_VORTEX
    float lens = beams[beam].ApertureModelSize / 2;
    place = (place - 0.5) * (lensDistance * beams[beam].FieldSlope + lens) /
                (lensDistance * beams[beam].PlainFieldSlope + lens) + 0.5;
#endif
#if defined(USE_SINGLE_APERTURE_ONLY)
    return GetSingleImage(beam, place, level);
#elif defined(USE_ANY_APERTURE)
    if (beams[beam].CanUseSingleIntensity != 0) return vec3(GetProfile(beam, place, level));
    return GetMultiImage(beam, place, lensDistance, level);
#elif defined(USE_EVERY_APERTURE)
    return beams[beam].UseMaskMap != 0 ? GetSingleImage(beam, place, level)
                                       : GetMultiImage(beam, place, lensDistance, level);
#else
    return GetMultiImage(beam, place, lensDistance, level);
#endif
}
