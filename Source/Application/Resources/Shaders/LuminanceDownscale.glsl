#include "Common/Screen.glsl"
#include "Common/FourTaps.glsl"

layout(binding = 6) uniform sampler2D input_linearSampler;

layout(location = 0) out vec4 target;

void main() {
#ifdef FINAL
    float mean = GetFourTaps(input_linearSampler, textureCoordinate, vec2(0.5)).r;
    target = vec4(clamp(exp(mean), 0.01, 0.1));
#else
    target = GetFourTaps(input_linearSampler, textureCoordinate, 2.0 / textureSize(input_linearSampler, 0));
#endif
}
