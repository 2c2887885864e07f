// How much of what lies behind a transparent body is seen through it.
#include "Common/Transparent.glsl"

void main() {
    BodySurface surface = GetTransparentSurface();
    target = vec4(GetTransmittance(surface) * (1 - clamp(material.frost, 0, 1)), 1);
}
