// The glowing balls of a group.
#include "Common/Clusters.glsl"
#include "Common/Shadows.glsl"

struct OmniLightSource {
    vec4 Color, Position, ShadowPosition;
    float LightRadius, MaxDistance, CutoffFadeStart, CutoffFadeRange;
    uint ImageIndex;
};
layout(BLOCK(8)) uniform LightSources { OmniLightSource spheres[128]; };
layout(binding = 22) uniform samplerCubeArray shadowMapArray_linearSampler;

vec3 GetSphereLight(uint sphere, float distance) {
    float radius = max(spheres[sphere].LightRadius, 0.000001);
    float fade = 1 - clamp((distance - spheres[sphere].CutoffFadeStart) / max(spheres[sphere].CutoffFadeRange, 0.000001), 0, 1);
    float falloff = 1 + max(distance - radius, 0) / radius;
    return spheres[sphere].Color.rgb * fade / (falloff * falloff);
}

float GetSphereVisibility(uint sphere, vec3 point) {
    vec3 toLight = spheres[sphere].ShadowPosition.xyz - point;  // each face of the map looks the other way
    vec2 moments = textureLod(shadowMapArray_linearSampler, vec4(toLight, spheres[sphere].ImageIndex), 0).rg;
    return GetVisibility(moments, length(toLight));
}

/// What reaches the point, and from where.
vec3 GetLampLight(uint sphere, vec3 point, out vec3 toLight) {
    toLight = spheres[sphere].Position.xyz - point;
    float distance = length(toLight);
    toLight /= distance;
    return GetSphereLight(sphere, distance) * GetSphereVisibility(sphere, point);
}
