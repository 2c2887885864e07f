// Bodies lit from where the viewer stands.
#ifdef VERTEX
#include "Common/Vertex.glsl"
#else
#include "Common/DrawColor.glsl"
#endif

layout(location = 0) VARYING vec3 viewNormal;

#ifdef VERTEX
void main() {
    gl_Position = GetClipPosition(position);
    viewNormal = mat3(view) * TransformNormal(normal);
}
#else
layout(location = 0) out vec4 target;

void main() {
    float facing = abs(normalize(viewNormal).z);
    target = GetOutputColor(vec4(color.rgb * mix(0.15, 1, facing * facing), color.a));
}
#endif
