// The lit pixels of a surface, each with the colour of the material's picture behind it.
#include "Common/Material.glsl"
#include "Common/BodyVaryings.glsl"
#include "Common/Panel.glsl"
#include "Common/ReflectionPlane.glsl"

layout(location = 0) out vec4 target;

void main() {
    if (IsBehindReflectionPlane(worldPosition)) discard;
    // A material that doesn't glow has its picture in the base colour.
    vec3 picture = material.baseColor.rgb;
    if (material.emissivity > 0) {
        picture = GetEmission(textureCoordinate) / material.emissivity;
    } else if (material.useBaseColorTexture) {
        picture *= GetPictureColor(texture(baseColorTexture, textureCoordinate).rgb);
    }
    target = vec4(picture * texture(mask_repeatingSampler, cellCoordinate).r * luminance, 1);
}
