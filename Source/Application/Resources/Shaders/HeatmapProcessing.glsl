// Shows amounts of light as colours, from blue over green to red.
#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    vec2 Scaling;  // the used part of the amounts
    float Min;
    float Max;
};
layout(binding = 6) uniform sampler2D input_pointSampler;

layout(location = 0) out vec4 target;

void main() {
    vec4 amount = texture(input_pointSampler, textureCoordinate * Scaling);
    if (amount.a == 0) discard;
    float place = clamp((amount.r - Min) / (Max - Min), 0, 1) * 4;
    target = vec4(clamp(vec3(place - 2, min(place, 4 - place), 2 - place), 0, 1), 1);
}
