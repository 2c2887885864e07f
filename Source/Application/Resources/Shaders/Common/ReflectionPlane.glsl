#include "Common/Stage.glsl"

layout(BLOCK(5)) uniform ReflectionParameterBuffer {
    vec4 plane;
    uint enabled;
};

// While a mirror's picture is drawn, only what stands before the mirror belongs there, and not the mirror itself.
bool IsBehindReflectionPlane(vec3 point) {
    return enabled != 0 && dot(plane, vec4(point, 1)) < 0.01 * length(plane.xyz);
}
