// The vertex attributes; those that a mesh lacks read (0, 0, 0, 1).
#include "Common/Stage.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 tangent;
layout(location = 3) in vec3 bitangent;
layout(location = 4) in vec2 texCoord;
layout(location = 5) in vec4 vertexColor;
layout(location = 6) in mat4 transform;  // one for each instance

vec4 GetClipPosition(vec3 point) {
    return projection * (view * (transform * vec4(point, 1)));
}

// Keeps normals upright under uneven scales.
vec3 TransformNormal(vec3 direction) {
    vec3 x = transform[0].xyz, y = transform[1].xyz, z = transform[2].xyz;
    mat3 cofactors = mat3(cross(y, z), cross(z, x), cross(x, y));
    return cofactors * direction * sign(dot(x, cofactors[0]));
}
