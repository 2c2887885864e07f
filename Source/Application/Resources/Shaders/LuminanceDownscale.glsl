#include "Common/Screen.glsl"

layout(binding = 6) uniform sampler2D input_linearSampler;

layout(location = 0) out vec4 target;

// The mean of four bilinear taps that lie a step apart, to the right and below the place.
float GetMean(vec2 place, vec2 step) {
    return 0.25 * (textureLod(input_linearSampler, place, 0).r +
                   textureLod(input_linearSampler, place + vec2(step.x, 0), 0).r +
                   textureLod(input_linearSampler, place + vec2(0, step.y), 0).r +
                   textureLod(input_linearSampler, place + step, 0).r);
}

void main() {
#ifdef FINAL
    target = vec4(clamp(exp(GetMean(textureCoordinate, vec2(0.5))), 0.01, 0.1));
#else
    target = vec4(GetMean(textureCoordinate, 2.0 / textureSize(input_linearSampler, 0)));
#endif
}
