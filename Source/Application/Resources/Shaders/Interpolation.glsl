#include "Common/Screen.glsl"

#ifdef POINT
layout(binding = 6) uniform sampler2D input_pointSampler;
#define input_linearSampler input_pointSampler
#else
layout(binding = 6) uniform sampler2D input_linearSampler;
#endif

#ifdef MULTIPLY_ADD
layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 multiply;
    vec4 add;
};
#endif

#ifdef SCALING
layout(BLOCK(3)) uniform ParameterBuffer {
    vec2 Scaling;
    vec2 Clamp;
};
#endif

layout(location = 0) out vec4 target;

void main() {
    vec2 place = textureCoordinate;
#ifdef SCALING
    place = min(place * Scaling, Clamp);
#endif
    target = texture(input_linearSampler, place);
#ifdef MULTIPLY_ADD
    target = target * multiply + add;
#endif
#ifdef HALF_FLOATS
    target = min(target, 65504);  // instead of infinity
#endif
}
