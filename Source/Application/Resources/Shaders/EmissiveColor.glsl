#ifdef VERTEX
#include "Common/Vertex.glsl"
#else
#include "Common/ReflectionPlane.glsl"
#endif

layout(location = 0) VARYING vec3 worldPosition;

#ifdef VERTEX
void main() {
    gl_Position = GetClipPosition(position);
    worldPosition = (transform * vec4(position, 1)).xyz;
}
#else
layout(BLOCK(3)) uniform ParameterBuffer { vec4 Color; };

layout(location = 0) out vec4 target;

void main() {
    if (IsBehindReflectionPlane(worldPosition)) discard;
    target = Color;
}
#endif
