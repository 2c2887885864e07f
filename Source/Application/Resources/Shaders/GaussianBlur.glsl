#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    int BlurSamples;
    layout(offset = 16) vec2 BlurDirection;
    layout(offset = 32) vec4 BlurOffsetsAndWeights[63];
};
layout(binding = 6) uniform sampler2D input_pointSampler;

layout(location = 0) out vec4 target;

void main() {
    vec3 sum = vec3(0);
    for (int i = 0; i < BlurSamples; ++i) {
        vec4 entry = BlurOffsetsAndWeights[i];
        vec3 color = textureLod(input_pointSampler, textureCoordinate + entry.x * BlurDirection, 0).rgb;
#ifdef CLAMP
        color = min(color, 65000);
#endif
        sum += entry.y * color;
    }
    target = vec4(sum, 1);
}
