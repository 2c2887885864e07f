#include "Common/Ambient.glsl"
#include "Common/GBuffer.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec4 ambientLightColor; };
layout(binding = 10) uniform sampler2D occlusionBuffer_linearSampler;

layout(location = 0) out vec4 target;

void main() {
    Surface surface = ReadSurface();
    vec3 toCamera = normalize(cameraPosition.xyz - surface.position);

    // Both buffers are used in the same part, so the share of the whole texture is the place in the other.
    vec2 place = gl_FragCoord.xy / textureSize(depthBuffer_pointSampler, 0);
    float openness = 0.6 + 0.4 * textureLod(occlusionBuffer_linearSampler, place, 0).r;
    vec3 color = GetAmbientResponse(surface.baseColor, surface.normal, toCamera);
    target = vec4(color * ambientLightColor.rgb * (openness * surface.properties.z), 1);
}
