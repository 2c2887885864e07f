#include "Common/DrawColor.glsl"

layout(location = 0) out vec4 target;

void main() {
    target = GetOutputColor(color);
}
