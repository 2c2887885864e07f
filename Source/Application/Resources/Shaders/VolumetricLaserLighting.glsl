// The rays of a laser in the air, drawn as thin sheets.
#ifdef VERTEX
#include "Common/Vertex.glsl"
#else
#include "Common/Beams.glsl"
#include "Common/Haze.glsl"

layout(BLOCK(4)) uniform LightIndex {
    uint lightIndex;  // the slot
};
layout(std430, binding = 21) readonly buffer ReverseIndexMapping { uint packedBeams[]; };
#endif

layout(location = 1) VARYING vec3 worldPosition;
layout(location = 2) VARYING vec3 color;

#ifdef VERTEX
void main() {
    worldPosition = (transform * vec4(position, 1)).xyz;
    gl_Position = projection * (view * vec4(worldPosition, 1));
    color = vertexColor.rgb;
}
#else
void main() {
    uint beam = packedBeams[lightIndex];
    if (beam == 0xFFFFFFFFu || IsBehindReflectionPlane(worldPosition)) discard;
    vec4 inShadowMap = vec4(worldPosition, 1) * beams[beam].ShadowTextureMatrixTranspose;
    vec3 fromApex = worldPosition - beams[beam].Position.xyz;
    float range = length(fromApex);
    vec3 shadowPlace = vec3(inShadowMap.xy / inShadowMap.w, beams[beam].BeamIndex);
    if (inShadowMap.z < 0 || range >= textureLod(shadowMapArray_linearSampler, shadowPlace, 0).r) discard;
    float lensDistance = GetLensDistance(beam, fromApex, range);
    float cosine = dot(normalize(beams[beam].Position.xyz - cameraPosition.xyz), -fromApex / range);
    const float RayWidth = 0.1;
    float haze = 0.125 * 2.33 * GetHaze(worldPosition, lensDistance, RayWidth) * GetPhase(cosine);
    vec4 light = vec4(beams[beam].Color.rgb * color * haze / ((lensDistance + 1) * (lensDistance + 1)), 1);
#ifdef TRANSP
    bool isInFront = gl_FragCoord.z < texelFetch(transparentDepthBuffer_pointSampler, ivec2(gl_FragCoord.xy), 0).r;
    frontTarget = isInFront ? light : vec4(0);
    target = isInFront ? vec4(0) : light;
#else
    target = light;
#endif
}
#endif
