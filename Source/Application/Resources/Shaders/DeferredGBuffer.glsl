#include "Common/BodySurface.glsl"
#ifdef USE_REFLECTION_PLANE_FILTER
#include "Common/ReflectionPlane.glsl"
#endif

layout(location = 0) out vec4 baseColorTarget;
layout(location = 1) out vec4 normalTarget;
layout(location = 2) out vec4 materialTarget;

void main() {
    BodySurface surface = GetBodySurface();
    // A cut-off of 1 belongs to materials without one.
    if (material.alphaCutoff < 1 && surface.baseColor.a < material.alphaCutoff) discard;
#ifdef USE_REFLECTION_PLANE_FILTER
    if (IsBehindReflectionPlane(worldPosition)) discard;
#endif
    baseColorTarget = vec4(surface.baseColor.rgb, 1);
    normalTarget = vec4(surface.normal * 0.5 + 0.5, 1);
    materialTarget = vec4(surface.metallic, surface.roughness, surface.occlusion, surface.isFluorescent);
}
