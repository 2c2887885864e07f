// What the beams of a group add to the surfaces.
#include "Common/Beams.glsl"
#include "Common/Response.glsl"

layout(location = 0) out vec4 target;

#ifdef LASER
vec3 GetLaserImage(uint beam, vec2 place) {
    vec2 fromCenter = abs(place - 0.5);
    bool isInside = beams[beam].ApertureRound != 0 ? length(fromCenter) <= 0.5 : max(fromCenter.x, fromCenter.y) <= 0.5;
    if (!isInside) return vec3(0);
    return textureLod(lightBeamTexture_linearZeroClampSampler, vec3(place, beams[beam].BeamIndex), 0).rgb;
}
#endif

vec3 GetLight(uint beam, vec3 point) {
    vec3 fromApex = point - beams[beam].Position.xyz;
    float distance = length(fromApex);
    if (beams[beam].IsConeShape != 0 &&
        dot(beams[beam].Direction.xyz, fromApex) <= beams[beam].CosHalfFieldAngle * distance) {
        return vec3(0);
    }
    vec4 inShadowMap = vec4(point, 1) * beams[beam].ShadowTextureMatrixTranspose;
    if (inShadowMap.z < 0) return vec3(0);
    float visibility = GetBeamVisibility(beam, inShadowMap.xy / inShadowMap.w, distance);
    if (visibility < 0.01) return vec3(0);

    vec4 inImage = vec4(point, 1) * beams[beam].ImageTextureMatrixTranspose;
    float lensDistance = GetLensDistance(beam, fromApex, distance);
#ifdef LASER
    vec3 image = GetLaserImage(beam, inImage.xy / inImage.w);
#else
    vec3 image = GetBeamImage(beam, inImage.xy / inImage.w, lensDistance, 0);
#endif
    return image * beams[beam].Color.rgb * visibility / ((lensDistance + 1) * (lensDistance + 1));
}

void main() {
    Surface surface;
    if (!ReadSurface(surface)) discard;
    vec2 place = gl_FragCoord.xy / viewportSize;
    uvec2 cluster = GetCluster(place, texelFetch(depthBuffer_pointSampler, ivec2(gl_FragCoord.xy), 0).r);
    if (cluster.y == 0) discard;

    Material material = GetMaterial(surface);
    vec3 normal = normalize(surface.normal), toCamera = normalize(cameraPosition.xyz - surface.position);
    vec3 sum = vec3(0);
    for (uint i = 0; i < cluster.y; ++i) {
        uint beam = clusterLights[cluster.x + i];
        vec3 toLight = normalize(beams[beam].Position.xyz - surface.position);
        if (dot(normal, toLight) <= 0) continue;
        vec3 light = GetLight(beam, surface.position);
        if (light == vec3(0)) continue;
        sum += GetResponse(material, normal, toCamera, toLight) * Fluoresce(material, light);
    }
    target = vec4(sum, 1);
}
