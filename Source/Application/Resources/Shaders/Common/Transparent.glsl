#include "Common/BodySurface.glsl"
#include "Common/ReflectionPlane.glsl"

layout(location = 0) out vec4 target;

BodySurface GetTransparentSurface() {
    BodySurface surface = GetBodySurface();
    if (IsBehindReflectionPlane(worldPosition)) discard;
    return surface;
}

float GetOpacity(BodySurface surface) {
    return material.baseColor.a * surface.baseColor.a;
}

/// Tinted glass lets light of its own colour through.
vec3 GetTransmittance(BodySurface surface) {
    return (1 - GetOpacity(surface)) * mix(vec3(1), surface.baseColor.rgb, material.tint);
}
