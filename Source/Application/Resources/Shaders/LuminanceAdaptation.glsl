// The eye follows the picture's brightness with a time constant of 0.825 s.
#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { float DeltaTime; };  // seconds
layout(binding = 6) uniform sampler2D averageLuminanceTexture_pointSampler;
layout(binding = 7) uniform sampler2D previousAdaptedLuminanceTexture_pointSampler;

layout(location = 0) out vec4 target;

void main() {
    float average = texelFetch(averageLuminanceTexture_pointSampler, ivec2(0), 0).r;
    float previous = texelFetch(previousAdaptedLuminanceTexture_pointSampler, ivec2(0), 0).r;
    target = vec4(mix(previous, average, 1 - exp2(-1.748779 * DeltaTime)));
}
