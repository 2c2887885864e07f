// Enlarges a picture; texels at another depth than the pixel hardly count, which keeps edges sharp. SMOOTH looks
// further around, so that slanted edges within a very coarse picture show no steps.
#include "Common/Screen.glsl"
#include "Common/Bilinear.glsl"

#ifdef SMOOTH
layout(BLOCK(3)) uniform ParameterBuffer {
    vec2 Scaling;
    vec2 HighResScaling;
};
#else
const vec2 Scaling = vec2(1), HighResScaling = vec2(1);
#endif
layout(binding = 6) uniform sampler2D colorBuffer_pointSampler;
layout(binding = 7) uniform sampler2D lowDepthBuffer_pointSampler;
layout(binding = 8) uniform sampler2D highDepthBuffer_pointSampler;

layout(location = 0) out vec4 target;

void main() {
    float depth = textureLod(highDepthBuffer_pointSampler, textureCoordinate * HighResScaling, 0).r;
    vec4 sum = vec4(0);
    float weights = 0;
    ivec2 size = textureSize(colorBuffer_pointSampler, 0);
    ivec2 last = ivec2(viewportScale * Scaling * size + 0.5) - 1;  // what lies beyond is left over from other pictures
#ifdef SMOOTH
    vec2 position = textureCoordinate * Scaling * size, part = fract(position) - 0.5;
    vec2 shares[3] = vec2[](0.5 * (0.5 - part) * (0.5 - part), 0.75 - part * part, 0.5 * (0.5 + part) * (0.5 + part));
    for (int i = 0; i < 9; ++i) {
        ivec2 step = ivec2(i % 3, i / 3);
        ivec2 place = clamp(ivec2(position) + step - 1, ivec2(0), last);
        float share = shares[step.x].x * shares[step.y].y;
#else
    Texels texels = GetTexels(textureCoordinate * Scaling, size);
    for (int i = 0; i < 4; ++i) {
        ivec2 place = min(texels.places[i], last);
        float share = texels.weights[i];
#endif
        float apart = abs(texelFetch(lowDepthBuffer_pointSampler, place, 0).r - depth);
        float weight = share * min(1 / (333.333 * apart + 0.000001), 1);
        sum += weight * texelFetch(colorBuffer_pointSampler, place, 0);
        weights += weight;
    }
    target = sum / weights;
}
