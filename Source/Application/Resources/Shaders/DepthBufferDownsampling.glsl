// Keeps near and far depths in a checkerboard, so that a later enlargement finds both sides of an edge. POINT takes the
// depth as it is.
#include "Common/Screen.glsl"
#include "Common/Bilinear.glsl"

#ifdef SCALING
layout(BLOCK(3)) uniform ParameterBuffer { vec2 Scaling; };
#else
const vec2 Scaling = vec2(1);
#endif
layout(binding = 6) uniform sampler2D depthBuffer_pointSampler;

void main() {
    vec2 place = textureCoordinate * Scaling;
#ifdef POINT
    float depth = textureLod(depthBuffer_pointSampler, place, 0).r;
#else
    Texels texels = GetTexels(place, textureSize(depthBuffer_pointSampler, 0));
    float depths[4];
    for (int i = 0; i < 4; ++i) depths[i] = texelFetch(depthBuffer_pointSampler, texels.places[i], 0).r;
    float others = min(min(depths[1], depths[2]), depths[3]);
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    float depth = ((pixel.x + pixel.y) & 1) == 0 ? min(depths[0], others) : max(depths[0], others);
#endif
    gl_FragDepth = depth;
}
