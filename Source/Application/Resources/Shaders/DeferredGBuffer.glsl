#include "Common/BodySurface.glsl"
#ifdef USE_REFLECTION_PLANE_FILTER
#include "Common/ReflectionPlane.glsl"
#endif

layout(location = 0) out vec4 baseColorTarget;
layout(location = 1) out vec4 normalTarget;
layout(location = 2) out vec4 materialTarget;

void main() {
    BodySurface surface = GetBodySurface();
    vec3 color = surface.baseColor.rgb;
    if (material.alphaCutoff < 1) {
        if (surface.baseColor.a < material.alphaCutoff) discard;
    } else if (material.emissivity == 0) {  // the body's own colour shows where a picture has none, but not on screens
        color = mix(material.baseColor.rgb, color, surface.baseColor.a);
    }
#ifdef USE_REFLECTION_PLANE_FILTER
    if (IsBehindReflectionPlane(worldPosition)) discard;
#endif
    baseColorTarget = vec4(color, 1);
    normalTarget = vec4(surface.normal * 0.5 + 0.5, 1);
    materialTarget = vec4(surface.metallic, surface.roughness, surface.occlusion, surface.isFluorescent);
}
