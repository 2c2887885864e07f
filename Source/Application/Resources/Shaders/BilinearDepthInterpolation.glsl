#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec2 Scaling; };
layout(binding = 6) uniform sampler2D depthBuffer_linearSampler;

void main() {
    gl_FragDepth = texture(depthBuffer_linearSampler, textureCoordinate * Scaling).r;
}
