#include "Common/Screen.glsl"
#include "Common/FourTaps.glsl"
#include "Common/Luminance.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { float bloomAmount; };
layout(binding = 6) uniform sampler2D input_linearSampler;

layout(location = 0) out vec4 target;

void main() {
    vec3 color = GetFourTaps(input_linearSampler, textureCoordinate, 2.0 / textureSize(input_linearSampler, 0)).rgb;
    // One bad pixel would spread over the whole picture.
    color = min(mix(color, vec3(0), isnan(color)), 65000);
    float brightest = max(max(color.r, color.g), color.b);
    if (brightest > 20000) color *= 20000 / brightest;
    target = vec4(color * clamp(GetLuminance(color) - 0.5, 0, 1) * bloomAmount, 1);
}
