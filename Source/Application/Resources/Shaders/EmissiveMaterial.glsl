#include "Common/Material.glsl"
#include "Common/BodyVaryings.glsl"
#include "Common/ReflectionPlane.glsl"

layout(location = 0) out vec4 target;

void main() {
    target = vec4(GetEmission(textureCoordinate), 1);
    if (IsBehindReflectionPlane(worldPosition)) discard;
}
