#ifdef VERTEX
#include "Common/Vertex.glsl"
#else
#include "Common/DrawColor.glsl"
#endif

layout(location = 0) VARYING vec2 textureCoordinate;

#ifdef VERTEX
void main() {
    gl_Position = GetClipPosition(position);
    textureCoordinate = texCoord;
}
#else
layout(binding = 6) uniform sampler2D Texture_linearSampler;

layout(location = 0) out vec4 target;

void main() {
    // 1: a glyph, which only lends its shape. Drawn smaller than it is, it would be soft without the bias.
    bool isGlyph = textureColoring == 1;
    vec4 texel = texture(Texture_linearSampler, textureCoordinate, isGlyph ? -0.75 : 0);
    if (isGlyph) texel.rgb = vec3(1);
    target = GetOutputColor(color * texel);
}
#endif
