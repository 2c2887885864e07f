// The vertices of a body that is drawn with its material.
#include "Common/Vertex.glsl"
#include "Common/Material.glsl"
#include "Common/BodyVaryings.glsl"
#ifdef PANEL
#include "Common/Panel.glsl"
#endif

void main() {
    vec4 world = transform * vec4(position, 1);
    gl_Position = projection * (view * world);
    worldPosition = world.xyz;
    worldNormal = TransformNormal(normal);
#ifdef USE_TANGENT_SPACE
    worldTangent = mat3(transform) * tangent;
    worldBitangent = mat3(transform) * bitangent;
#endif
    vec4 place = material.generateTextureCoordinates ? vec4(position, 1) : vec4(texCoord, 0, 1);
    textureCoordinate = (material.textureMatrix * place).xy;
#ifdef PANEL
    cellCoordinate = (cellTransform * vec4(texCoord, 0, 1)).xy;
#endif
}
