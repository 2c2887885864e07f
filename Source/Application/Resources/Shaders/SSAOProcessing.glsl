// Smooths the openness in one direction and stops at edges.
#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec2 direction; };  // one texel
layout(binding = 6) uniform sampler2D depthBuffer_pointSampler;
layout(binding = 7) uniform sampler2D normalBuffer_pointSampler;
layout(binding = 8) uniform sampler2D occlusionBuffer_pointSampler;

layout(location = 0) out vec4 target;

vec3 ReadNormal(ivec2 pixel) {
    return texelFetch(normalBuffer_pointSampler, pixel, 0).xyz * 2 - 1;
}

void main() {
    // By the distance from the centre.
    const float bases[8] = float[](0.619, 0.599, 0.558, 0.524, 0.507, 0.501, 0.5, 0.5);
    ivec2 size = textureSize(depthBuffer_pointSampler, 0);
    ivec2 centre = ivec2(gl_FragCoord.xy), step = ivec2(direction * size + 0.5);
    float depth = texelFetch(depthBuffer_pointSampler, centre, 0).r;
    vec3 normal = ReadNormal(centre);
    float sum = texelFetch(occlusionBuffer_pointSampler, centre, 0).r;
    float weights = 0.619;
    for (int i = -7; i <= 7; ++i) {
        ivec2 pixel = clamp(centre + step * i, ivec2(0), size - 1);
        if (abs(texelFetch(depthBuffer_pointSampler, pixel, 0).r - depth) > 0.01) continue;
        if (dot(ReadNormal(pixel), normal) < 0.9) continue;
        float weight = mix(bases[abs(i)], 1, 0.15);
        sum += weight * texelFetch(occlusionBuffer_pointSampler, pixel, 0).r;
        weights += weight;
    }
    target = vec4(sum / weights);
}
