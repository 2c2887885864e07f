// What the lamps of a group add to a transparent body.
#include "Common/Transparent.glsl"
#include "Common/Response.glsl"
#ifdef SPHERES
#include "Common/Spheres.glsl"
#else
#include "Common/BeamLight.glsl"
#endif

void main() {
#ifdef LASER
    pixelSteps = vec3[](dFdx(worldPosition), dFdy(worldPosition));
#endif
    BodySurface surface = GetTransparentSurface();
    uvec2 cluster = GetCluster(gl_FragCoord.xy / viewportSize, gl_FragCoord.z);
    if (cluster.y == 0) discard;

    // Where its picture has a hole, there is nothing that could shine.
    Material body = Material(surface.baseColor.rgb * material.baseColor.a, surface.isFluorescent ? 0 : surface.metallic,
                             surface.isFluorescent ? surface.metallic : 0, max(surface.roughness, 0.02));
    // Screens for projection from behind show the light of the other side.
    vec3 throughout = surface.baseColor.rgb * (max(material.backprojection, 0) / Pi);
    vec3 toCamera = normalize(cameraPosition.xyz - worldPosition), sum = vec3(0);
    for (uint i = 0; i < cluster.y; ++i) {
        uint lamp = clusterLights[cluster.x + i];
        vec3 toLight, light = GetLampLight(lamp, worldPosition, toLight);
        if (light == vec3(0)) continue;
        float facing = dot(surface.normal, toLight);
        sum += facing > 0 ? GetResponse(body, surface.normal, toCamera, toLight) * Fluoresce(body, light)
                          : throughout * -facing * light;
    }
    target = vec4(sum * surface.baseColor.a, 1);
}
