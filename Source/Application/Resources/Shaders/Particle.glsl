#if defined(BEAMS)
#include "Common/BeamLight.glsl"
#elif defined(SPHERES)
#include "Common/Spheres.glsl"
#endif
#ifdef VERTEX
#include "Common/Vertex.glsl"
#else
#include "Common/ReflectionPlane.glsl"
#endif

layout(location = 0) VARYING vec3 worldPosition;
layout(location = 1) VARYING vec3 place;  // in the picture; the last component is the opacity

#ifdef VERTEX
void main() {
    gl_Position = GetClipPosition(position);
    worldPosition = position;
    place = vec3(texCoord, vertexColor.r);
}
#else
layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 light;  // what a wholly opaque white particle sends to the camera, and its opacity
};
layout(binding = 6) uniform sampler2D Picture_linearSampler;

layout(location = 0) out vec4 target;

/// What the particle itself sends, or what it scatters of the group's lamps.
vec3 GetLight() {
#if defined(BEAMS) || defined(SPHERES)
    uvec2 cluster = GetCluster(gl_FragCoord.xy / viewportSize, gl_FragCoord.z);
    vec3 sum = vec3(0), toLight;
    for (uint i = 0; i < cluster.y; ++i) sum += GetLampLight(clusterLights[cluster.x + i], worldPosition, toLight);
    return light.rgb * sum / (4 * 3.14159265);  // to all sides alike
#else
    return light.rgb;
#endif
}

void main() {
    if (IsBehindReflectionPlane(worldPosition)) discard;
    vec4 texel = texture(Picture_linearSampler, place.xy);
    target = vec4(GetLight() * texel.rgb, light.a * texel.a * place.z);
}
#endif
