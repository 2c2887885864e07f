// How far the first surface is from a lamp, which is where the view's camera stands, and the square of it. Blurred,
// the two tell how much of a place lies in shadow.
#ifdef VERTEX
#include "Common/Vertex.glsl"

layout(location = 0) out vec3 worldPosition;

void main() {
    vec4 world = transform * vec4(position, 1);
    gl_Position = projection * (view * world);
    worldPosition = world.xyz;
}
#else
#include "Common/Stage.glsl"

layout(location = 0) in vec3 worldPosition;
layout(location = 0) out vec4 target;

void main() {
    float range = distance(worldPosition, cameraPosition.xyz);
    // A slanted surface has more than one distance within a texel.
    vec2 slope = vec2(dFdx(range), dFdy(range));
    target = vec4(range, range * range + 0.25 * dot(slope, slope), 0, 1);
}
#endif
