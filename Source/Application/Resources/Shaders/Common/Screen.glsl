// A fragment program that is drawn over the whole screen.
#include "Common/Stage.glsl"

layout(location = 0) in vec2 textureCoordinate;

/// Up to half a step of eight bits, another for each pixel: a gradient that is rounded with it shows no bands.
float GetRoundingNoise() {
    return (fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5) / 255;
}
