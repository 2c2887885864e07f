// What is seen through the holes between the strips of a surface.
#include "Common/Stage.glsl"
#include "Common/BodyVaryings.glsl"
#include "Common/Panel.glsl"
#include "Common/ReflectionPlane.glsl"

layout(location = 0) out vec4 target;

void main() {
    if (IsBehindReflectionPlane(worldPosition)) discard;
    target = vec4(vec3(1 - texture(mask_repeatingSampler, cellCoordinate).r), 1);
}
