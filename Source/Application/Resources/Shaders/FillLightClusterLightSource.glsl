// The mean colour of what a lamp projects.
#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 color;
    int textureIndex;
    int textureLevel;
};
layout(binding = 6) uniform sampler2DArray pictures_linearSampler;

layout(location = 0) out vec4 target;

void main() {
    // Each sample lies between four texels.
    ivec2 count = max(textureSize(pictures_linearSampler, textureLevel).xy / 2, 1);
    vec3 sum = vec3(0);
    for (int y = 0; y < count.y; ++y) {
        for (int x = 0; x < count.x; ++x) {
            vec2 place = (vec2(x, y) + 0.5) / count;
            sum += textureLod(pictures_linearSampler, vec3(place, textureIndex), textureLevel).rgb;
        }
    }
    target = vec4(sum * color.rgb / (count.x * count.y), 1);
}
