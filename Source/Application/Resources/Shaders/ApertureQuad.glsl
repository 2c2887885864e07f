// A rectangle, which the transform lays over the picture of an aperture.
#include "Common/Vertex.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { mat4 textureTransform; };

layout(location = 0) out vec2 place;  // -1 to 1, up
layout(location = 1) out vec2 textureCoordinate;

void main() {
    place = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2 - 1;
    gl_Position = vec4((transform * vec4(place, 0, 1)).xy, 0, 1);
    textureCoordinate = (textureTransform * vec4(0.5 + 0.5 * place.x, 0.5 - 0.5 * place.y, 0, 1)).xy;
}
