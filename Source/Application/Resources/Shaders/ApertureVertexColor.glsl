#ifdef VERTEX
#include "Common/Vertex.glsl"
#else
#include "Common/Stage.glsl"
#endif

layout(location = 0) VARYING vec4 color;

#ifdef VERTEX
void main() {
    gl_Position = vec4((transform * vec4(position, 1)).xy, 0, 1);
    color = vertexColor;
}
#else
layout(location = 0) out vec4 target;

void main() {
    target = color;
}
#endif
