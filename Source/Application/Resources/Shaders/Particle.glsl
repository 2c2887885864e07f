#ifdef VERTEX
#include "Common/Vertex.glsl"
#else
#include "Common/ReflectionPlane.glsl"
#endif

layout(location = 0) VARYING vec3 worldPosition;
layout(location = 1) VARYING vec3 place;  // in the picture; the last component is the opacity

#ifdef VERTEX
void main() {
    gl_Position = GetClipPosition(position);
    worldPosition = position;
    place = vec3(texCoord, vertexColor.r);
}
#else
layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 light;  // what a wholly opaque white particle sends to the camera, and its opacity
};
layout(binding = 6) uniform sampler2D Picture_linearSampler;

layout(location = 0) out vec4 target;

void main() {
    if (IsBehindReflectionPlane(worldPosition)) discard;
    vec4 texel = texture(Picture_linearSampler, place.xy);
    target = vec4(light.rgb * texel.rgb, light.a * texel.a * place.z);
}
#endif
