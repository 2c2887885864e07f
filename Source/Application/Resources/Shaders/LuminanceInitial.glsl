#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec2 Scaling; };
layout(binding = 6) uniform sampler2D input_pointSampler;

layout(location = 0) out vec4 target;

void main() {
    vec3 color = textureLod(input_pointSampler, textureCoordinate * Scaling, 0).rgb;
    float luminance = dot(color, vec3(0.2125, 0.7154, 0.0721));
    // One bad pixel would stay in the adapted value for good.
    luminance = isnan(luminance) ? 0 : min(luminance, 65000);
    target = vec4(log(0.001 * luminance + 0.01));
}
