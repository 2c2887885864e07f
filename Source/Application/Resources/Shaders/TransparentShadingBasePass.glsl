// Ambient light on a transparent body, and through frosted glass the blurred scene.
#include "Common/Ambient.glsl"
#include "Common/Transparent.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 ambientLightColor;
    vec2 viewportScaling;  // the used part of the blurred scene
};
layout(binding = 6) uniform sampler2D frostedBuffer_linearSampler;

void main() {
    BodySurface surface = GetTransparentSurface();
    vec3 toCamera = normalize(cameraPosition.xyz - worldPosition);
    vec3 light = GetAmbientResponse(surface.baseColor.rgb, surface.normal, toCamera) * ambientLightColor.rgb *
                 (GetOpacity(surface) * surface.occlusion);
    if (material.frost > 0) {
        vec2 place = gl_FragCoord.xy / viewportSize * viewportScaling;
        light += GetTransmittance(surface) * min(material.frost, 1) * textureLod(frostedBuffer_linearSampler, place, 0).rgb;
    }
    target = vec4(light, 1);
}
