// How a surface answers to light.
#include "Common/GBuffer.glsl"

const float Pi = 3.14159265;

struct Material {
    vec3 baseColor;
    float metallic, fluorescence, roughness;
};

Material GetMaterial(Surface surface) {
    bool isFluorescent = surface.properties.w > 0.5;
    return Material(surface.baseColor, isFluorescent ? 0 : surface.properties.x, isFluorescent ? surface.properties.x : 0,
                    max(surface.properties.y, 0.02));
}

/// The share of light from a direction that goes to the camera.
vec3 GetResponse(Material material, vec3 normal, vec3 toCamera, vec3 toLight) {
    vec3 between = normalize(toLight + toCamera);
    float lit = clamp(dot(normal, toLight), 0, 1), mirrored = clamp(dot(normal, between), 0, 1);
    float seen = max(abs(dot(normal, toCamera)), 0.1), glance = 1 - clamp(dot(toLight, between), 0, 1);
    float alpha = material.roughness * material.roughness, k = alpha / 2, squared = alpha * alpha;
    vec3 facing = 0.04 + material.metallic * (material.baseColor - 0.04);
    float spread = mirrored * mirrored * (squared - 1) + 1;
    float highlight = squared / (Pi * spread * spread);
    vec3 reflected = facing + (1 - facing) * glance * glance * glance * glance * glance;
    return (1 - material.metallic) * material.baseColor * lit / Pi
#ifndef MATT_ONLY
           + reflected * highlight * lit / ((seen * (1 - k) + k) * (lit * (1 - k) + k))
#endif
        ;
}

/// A fluorescent surface turns light into longer waves of its own colour.
vec3 Fluoresce(Material material, vec3 light) {
    vec3 c = material.baseColor;
    vec3 excited = vec3(0.666667 * c.r, 0.433333 * c.r + 0.666667 * c.g, 0.133333 * c.r + 0.433333 * c.g + 0.666667 * c.b);
    return mix(light, vec3(dot(light, excited)), material.fluorescence);
}
