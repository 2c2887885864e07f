#include "Common/Stage.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { uint Id; };

layout(location = 0) out uint target;

void main() {
    target = Id;
}
