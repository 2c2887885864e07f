// What glows, at a quarter of the size.
#include "Common/Screen.glsl"
#include "Common/Luminance.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { float bloomAmount; };
layout(binding = 6) uniform sampler2D input_pointSampler;

layout(location = 0) out vec4 target;

void main() {
    // Texel by texel, because a filter makes a broken pixel of an infinitely bright one, and the blur would spread it.
    ivec2 first = 4 * ivec2(gl_FragCoord.xy) + 1, last = textureSize(input_pointSampler, 0) - 1;
    vec3 color = vec3(0);
    for (int i = 0; i < 16; ++i) {
        vec3 texel = texelFetch(input_pointSampler, min(first + ivec2(i & 3, i >> 2), last), 0).rgb;
        color += min(mix(texel, vec3(0), isnan(texel)), 65000) / 16;
    }
    float brightest = max(max(color.r, color.g), color.b);
    if (brightest > 20000) color *= 20000 / brightest;
    target = vec4(color * clamp(GetLuminance(color) - 0.5, 0, 1) * bloomAmount, 1);
}
