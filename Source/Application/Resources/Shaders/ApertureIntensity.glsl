#include "Common/Stage.glsl"

// A is the narrow end of the zoom, B the wide one.
layout(BLOCK(3)) uniform ParameterBuffer { float intensityTextureAFactor, intensityTextureBFactor; };
layout(binding = 6) uniform sampler2D intensityTextureA_linearZeroClampSampler;
layout(binding = 7) uniform sampler2D intensityTextureB_linearZeroClampSampler;

layout(location = 1) in vec2 textureCoordinate;
layout(location = 0) out vec4 target;

void main() {
    target = vec4(intensityTextureAFactor * texture(intensityTextureA_linearZeroClampSampler, textureCoordinate).r +
                  intensityTextureBFactor * texture(intensityTextureB_linearZeroClampSampler, textureCoordinate).r);
}
