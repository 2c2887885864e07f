#include "Common/Stage.glsl"
#include "Common/PictureColor.glsl"

#ifdef VIDEO
layout(location = 0) in vec3 place;  // times the weight that keeps straight lines straight, which is the third
#else
layout(location = 1) in vec2 textureCoordinate;
#endif
layout(binding = 6) uniform sampler2D picture_linearZeroClampSampler;

layout(location = 0) out vec4 target;

void main() {
#ifdef VIDEO
    vec2 textureCoordinate = place.xy / place.z;
#endif
    target = vec4(GetPictureColor(texture(picture_linearZeroClampSampler, textureCoordinate).rgb), 1);
}
