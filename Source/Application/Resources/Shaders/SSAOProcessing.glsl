// Smooths the openness in one direction and stops at edges.
#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec2 direction; };  // one texel
layout(binding = 6) uniform sampler2D depthBuffer_linearSampler;
layout(binding = 7) uniform sampler2D normalBuffer_linearSampler;
layout(binding = 8) uniform sampler2D occlusionBuffer_linearSampler;

layout(location = 0) out vec4 target;

vec3 ReadNormal(vec2 place) {
    return textureLod(normalBuffer_linearSampler, place, 0).xyz * 2 - 1;
}

void main() {
    // By the distance from the centre.
    const float bases[8] = float[](0.619, 0.599, 0.558, 0.524, 0.507, 0.501, 0.5, 0.5);
    float depth = textureLod(depthBuffer_linearSampler, textureCoordinate, 0).r;
    vec3 normal = ReadNormal(textureCoordinate);
    float sum = textureLod(occlusionBuffer_linearSampler, textureCoordinate, 0).r;
    float weights = 0.619;
    for (int i = -7; i <= 7; ++i) {
        vec2 place = textureCoordinate + direction * i;
        if (abs(textureLod(depthBuffer_linearSampler, place, 0).r - depth) > 0.01) continue;
        if (dot(ReadNormal(place), normal) < 0.9) continue;
        float weight = mix(bases[abs(i)], 1, 0.15);
        sum += weight * textureLod(occlusionBuffer_linearSampler, place, 0).r;
        weights += weight;
    }
    target = vec4(sum / weights);
}
