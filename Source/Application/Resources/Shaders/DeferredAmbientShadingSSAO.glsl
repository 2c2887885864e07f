// What surfaces send to the camera of the light that comes from all around: the camera's own, and what other surfaces
// throw back.
#include "Common/Ambient.glsl"
#include "Common/GBuffer.glsl"
#include "Common/FillLights.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec4 ambientLightColor; };
layout(binding = 10) uniform sampler2D occlusionBuffer_linearSampler;

layout(location = 0) out vec4 target;

vec3 GetFillLight(Surface surface) {
    vec3 sum = vec3(0);
    for (int i = 0; i < fillCount; ++i) {
        vec3 toLight = fillPositions[i].xyz - surface.position;
        // The light comes from all around the point, so that it reaches far behind the edge of shadow.
        float facing = max(clamp((dot(surface.normal, toLight) + 0.8) * 0.308642, 0, 1), 0.15);
        const float Reach = 7;
        sum += GetFillColor(i) * (facing * min(Reach * Reach / dot(toLight, toLight), 1));
    }
    return sum * fillAmount;
}

void main() {
    Surface surface = ReadSurface();
    vec3 toCamera = normalize(cameraPosition.xyz - surface.position);

    // Both buffers are used in the same part, so the share of the whole texture is the place in the other.
    vec2 place = gl_FragCoord.xy / textureSize(depthBuffer_pointSampler, 0);
    float openness = textureLod(occlusionBuffer_linearSampler, place, 0).r;
    vec3 ambient = GetAmbientResponse(surface.baseColor, surface.normal, toCamera) * ambientLightColor.rgb;
    vec3 fill = surface.baseColor * (1 - surface.properties.x) * 0.31831 * GetFillLight(surface);
    target = vec4((ambient * (0.6 + 0.4 * openness) + fill * openness) * surface.properties.z, 1);
}
