#include "Common/Vertex.glsl"

void main() {
    gl_Position = GetClipPosition(position);
}
