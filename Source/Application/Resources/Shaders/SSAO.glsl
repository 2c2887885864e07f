// How much of the space before a surface is open, at half resolution: 1 is all of it.
#include "Common/Stage.glsl"
#include "Common/OcclusionKernel.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec2 inputSize; };  // the used part of the buffers
layout(binding = 6) uniform sampler2D depthBuffer_pointSampler;
layout(binding = 7) uniform sampler2D normalBuffer_pointSampler;

layout(location = 0) out vec4 target;

// For a near plane of 0.1 and a far one of 2000.
float GetViewDepth(float depth) {
    return 0.100005 / (1.00005 - depth);
}

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    vec3 normal = texelFetch(normalBuffer_pointSampler, pixel, 0).xyz * 2 - 1;
    target = vec4(1);
    if (dot(normal, normal) < 0.001) return;
    vec2 place = gl_FragCoord.xy / (inputSize * textureSize(depthBuffer_pointSampler, 0));
    vec3 origin = GetWorldPosition(place, texelFetch(depthBuffer_pointSampler, pixel, 0).r);

    mat4 viewProjection = projection * view;
    vec4 projectedOrigin = viewProjection * vec4(origin, 1);
    int start = int(157 * gl_FragCoord.x) + int(74 * gl_FragCoord.y);
    float occluded = 0;
    for (int i = 0; i < 16; ++i) {
        int entry = start + 7 * i;
        vec3 offset = OcclusionKernel[entry & 127].xyz * OcclusionKernel[entry + i * (pixel.x & 3) & 127].w;
        if (dot(offset, normal) < 0) offset = -offset;
        vec4 point = projectedOrigin + mat3x4(viewProjection) * offset;
        point.xyz /= point.w;
        vec2 there = vec2(point.x, -point.y) * 0.5 + 0.5;
        if (any(lessThan(there, vec2(0))) || any(greaterThan(there, vec2(1)))) continue;
        float depth = textureLod(depthBuffer_pointSampler, there * inputSize, 0).r;
        float behind = GetViewDepth(point.z) - GetViewDepth(depth);
        if (behind >= 0.5) {
            float far = (behind - 0.5) / 9.5;
            occluded += max(1 - far * far, 0);
        } else if (behind >= 0.05) {
            occluded += 1;
        }
    }
    float open = max(1 - 0.10625 * occluded, 0);
    target = vec4(open * open);
}
