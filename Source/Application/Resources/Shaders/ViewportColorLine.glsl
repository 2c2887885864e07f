// Widens a line to a rectangle on the screen. The six vertices of a line A-B hold one end and the other end, in the
// order AB, BA, BA, BA, AB, AB.
#include "Common/Vertex.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { float lineWidth; };  // pixels

// Cuts the part before the near plane off, beyond which points are mirrored.
vec4 ClipNear(vec4 end, vec4 other) {
    return end.z < 0 && other.z > end.z ? mix(end, other, end.z / (end.z - other.z)) : end;
}

void main() {
    const float sides[6] = float[](1, -1, 1, 1, -1, 1);
    vec4 end = GetClipPosition(position), other = GetClipPosition(normal);
    vec4 here = ClipNear(end, other), there = ClipNear(other, end);
    vec2 along = (there.xy / there.w - here.xy / here.w) * viewportSize;
    along = dot(along, along) > 0 ? normalize(along) : vec2(1, 0);
    // Both ends reach out by half the width, so that the edges of a face meet.
    vec2 offset = vec2(-along.y, along.x) * sides[gl_VertexID % 6] - along;
    here.xy += offset * max(lineWidth, 1) / viewportSize * here.w;
    gl_Position = here;
}
