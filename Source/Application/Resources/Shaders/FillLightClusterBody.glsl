// The mean colour of what panels show of a picture.
#include "Common/Screen.glsl"
#include "Common/PictureColor.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 color;
    int panelCount;
    layout(offset = 32) vec4 panels[64];  // the middle, the level whose texels are as large as the panel, the brightness
};
layout(binding = 6) uniform sampler2D picture_repeatingSampler;

layout(location = 0) out vec4 target;

void main() {
    vec3 sum = vec3(0);
    for (int i = 0; i < panelCount; ++i) {
        sum += GetPictureColor(textureLod(picture_repeatingSampler, panels[i].xy, panels[i].z).rgb) * panels[i].w;
    }
    target = vec4(sum * color.rgb, 1);
}
