// What a mirror shows on the surfaces that lie in it.
#include "Common/GBuffer.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { vec4 plane; };
layout(binding = 10) uniform sampler2D reflections_linearSampler;

layout(location = 0) out vec4 target;

void main() {
    Surface surface = ReadSurface();
    // Fades over the three centimetres above the mirror.
    float above = abs(dot(plane, vec4(surface.position, 1))) / length(plane.xyz);
    float nearness = min(1 - (above - 0.01) * 33.3333, 1);
    if (nearness < 0) discard;

    // How much a surface reflects of what lies all around, for its roughness and the angle.
    float roughness = max(surface.properties.y, 0.02), metallic = surface.properties.x, smoothness = 1 - roughness;
    float facing = abs(dot(surface.normal, normalize(cameraPosition.xyz - surface.position)));
    vec3 straight = 0.04 + metallic * (surface.baseColor - 0.04);
    float glancing = min(exp2(-9.28 * facing), 0.475 * smoothness);
    float offset = 1.04167 * smoothness * glancing + 0.0182292 * smoothness - 0.015625;
    float scale = 0.25 * smoothness + 0.75 - offset;
    vec3 strength = clamp(straight * scale + offset, 0, 1) * clamp(1 - 4 * (roughness - 0.25), 0, 1);

    vec2 place = gl_FragCoord.xy / textureSize(reflections_linearSampler, 0);
    target = vec4(strength * textureLod(reflections_linearSampler, place, 0).rgb * nearness, 1);
}
