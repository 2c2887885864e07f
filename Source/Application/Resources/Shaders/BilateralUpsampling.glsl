// Enlarges a picture; texels at another depth than the pixel hardly count, which keeps edges sharp.
#include "Common/Screen.glsl"
#include "Common/Bilinear.glsl"

#ifdef SCALING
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
    Texels texels = GetTexels(textureCoordinate * Scaling, textureSize(colorBuffer_pointSampler, 0));
    vec4 sum = vec4(0);
    float weights = 0;
    for (int i = 0; i < 4; ++i) {
        float apart = abs(texelFetch(lowDepthBuffer_pointSampler, texels.places[i], 0).r - depth);
        float weight = texels.weights[i] * min(1 / (333.333 * apart + 0.000001), 1);
        sum += weight * texelFetch(colorBuffer_pointSampler, texels.places[i], 0);
        weights += weight;
    }
    target = sum / weights;
}
