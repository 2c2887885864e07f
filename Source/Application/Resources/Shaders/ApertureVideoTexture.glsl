#include "Common/Stage.glsl"

layout(location = 0) in vec3 position;
layout(location = 4) in vec3 texCoord;
layout(location = 0) out vec3 place;

void main() {
    gl_Position = vec4(position.xy, 0, 1);
    place = texCoord;
}
