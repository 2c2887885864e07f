#include "Common/GBuffer.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec4 ambientLightColor; };
layout(binding = 10) uniform sampler2D occlusionBuffer_linearSampler;

layout(location = 0) out vec4 target;

void main() {
    Surface surface;
    if (!ReadSurface(surface)) discard;
    vec3 toCamera = normalize(cameraPosition.xyz - surface.position);
    float facing = dot(surface.normal, toCamera);
    float glance = max(dot(reflect(-toCamera, surface.normal), toCamera), 0);
    float light = 0.6 * max(facing, 0.66) + 0.1 * pow(glance, 16);

    // Both buffers are used in the same part, so the share of the whole texture is the place in the other.
    vec2 place = gl_FragCoord.xy / textureSize(depthBuffer_pointSampler, 0);
    float openness = 0.6 + 0.4 * textureLod(occlusionBuffer_linearSampler, place, 0).r;
    vec3 color = surface.baseColor * 0.977 + 0.0115467 * length(surface.baseColor) + 0.0003;
    target = vec4(color * ambientLightColor.rgb * (light * openness * surface.properties.z), 1);
}
