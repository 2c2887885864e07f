#include "Common/GBuffer.glsl"
#include "Common/FillLights.glsl"

layout(binding = 10) uniform sampler2D occlusionBuffer_linearSampler;

layout(location = 0) out vec4 target;

void main() {
    Surface surface = ReadSurface();
    vec3 sum = vec3(0);
    for (int i = 0; i < fillCount; ++i) {
        vec3 toLight = fillPositions[i].xyz - surface.position;
        // The light comes from all around the point, so that it reaches far behind the edge of shadow.
        float facing = max(clamp((dot(surface.normal, toLight) + 0.8) * 0.308642, 0, 1), 0.15);
        const float Reach = 7;
        sum += GetFillColor(i) * (facing * min(Reach * Reach / dot(toLight, toLight), 1));
    }
    vec2 place = gl_FragCoord.xy / textureSize(depthBuffer_pointSampler, 0);
    float openness = textureLod(occlusionBuffer_linearSampler, place, 0).r * surface.properties.z;
    vec3 color = surface.baseColor * (1 - surface.properties.x) * 0.31831;
    target = vec4(sum * color * (fillAmount * openness), 1);
}
