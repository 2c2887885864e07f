// The opaque scene as the deferred passes read it, all at the pixel's own place.
#include "Common/Stage.glsl"

layout(binding = 6) uniform sampler2D depthBuffer_pointSampler;
layout(binding = 7) uniform sampler2D baseColorBuffer_pointSampler;
layout(binding = 8) uniform sampler2D normalBuffer_pointSampler;
layout(binding = 9) uniform sampler2D materialBuffer_pointSampler;

struct Surface {
    vec3 position;
    vec3 baseColor;
    vec3 normal;     // length about 1
    vec4 properties; // metallic or fluorescence, roughness, occlusion, whether it is fluorescent
};

// Passes that call it are drawn only where bodies are.
Surface ReadSurface() {
    Surface surface;
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    surface.normal = texelFetch(normalBuffer_pointSampler, pixel, 0).xyz * 2 - 1;
    surface.baseColor = texelFetch(baseColorBuffer_pointSampler, pixel, 0).rgb;
    surface.properties = texelFetch(materialBuffer_pointSampler, pixel, 0);
    surface.position =
        GetWorldPosition(gl_FragCoord.xy / viewportSize, texelFetch(depthBuffer_pointSampler, pixel, 0).r);
    return surface;
}
