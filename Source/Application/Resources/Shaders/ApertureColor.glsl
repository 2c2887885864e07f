#include "Common/Stage.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec4 color; };
layout(location = 0) out vec4 target;

void main() {
    target = color;
}
