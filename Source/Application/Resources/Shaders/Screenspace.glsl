// One triangle that covers the viewport behind everything, from no vertex data.
#include "Common/Stage.glsl"

layout(location = 0) out vec2 textureCoordinate;

void main() {
    vec2 corner = vec2(gl_VertexID << 1 & 2, gl_VertexID & 2);
    gl_Position = vec4(corner.x * 2 - 1, 1 - corner.y * 2, 1, 1);
    textureCoordinate = corner * viewportScale;
}
