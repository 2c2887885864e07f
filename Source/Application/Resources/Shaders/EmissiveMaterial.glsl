#include "Common/Material.glsl"
#include "Common/BodyVaryings.glsl"
#include "Common/ReflectionPlane.glsl"

layout(location = 0) out vec4 target;

void main() {
    float opacity = material.useBaseColorTexture ? texture(baseColorTexture, textureCoordinate).a : 1;
    target = vec4(GetEmission(textureCoordinate), opacity);
    if (material.alphaCutoff < 1 && opacity < material.alphaCutoff) discard;
    if (IsBehindReflectionPlane(worldPosition)) discard;
}
