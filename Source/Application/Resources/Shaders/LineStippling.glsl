// Dashes that keep their length on the screen.
#ifdef VERTEX
#include "Common/Vertex.glsl"
#else
#include "Common/DrawColor.glsl"
#endif

layout(location = 0) VARYING flat vec2 lineEnd;  // pixels; any point of the line serves

#ifdef VERTEX
void main() {
    gl_Position = GetClipPosition(position);
    float w = abs(gl_Position.w) < 0.001 ? 0.001 : gl_Position.w;
    lineEnd = (vec2(gl_Position.x, -gl_Position.y) / w * 0.5 + 0.5) * viewportSize;
}
#else
layout(location = 0) out vec4 target;

void main() {
    if (mod(distance(gl_FragCoord.xy, lineEnd), 8) >= 5) discard;
    target = GetOutputColor(color);
}
#endif
