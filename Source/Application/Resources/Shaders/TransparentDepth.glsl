// Leaves only depth behind.
#include "Common/Material.glsl"
#include "Common/BodyVaryings.glsl"

void main() {
    if (material.useBaseColorTexture && texture(baseColorTexture, textureCoordinate).a < 0.01) discard;
}
