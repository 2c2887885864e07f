// The light of a beam on its way to a surface.
#include "Common/Beams.glsl"

#ifdef LASER
vec3 GetLaserImage(uint beam, vec2 place) {
    vec2 fromCenter = abs(place - 0.5);
    bool isInside = beams[beam].ApertureRound != 0 ? length(fromCenter) <= 0.5 : max(fromCenter.x, fromCenter.y) <= 0.5;
    if (!isInside) return vec3(0);
    return textureLod(lightBeamTexture_linearZeroClampSampler, vec3(place, beams[beam].BeamIndex), 0).rgb;
}
#endif

bool IsInCone(uint beam, vec3 point) {
    vec3 fromApex = point - beams[beam].Position.xyz;
    return beams[beam].IsConeShape == 0 ||
           dot(beams[beam].Direction.xyz, fromApex) > beams[beam].CosHalfFieldAngle * length(fromApex);
}

/// What reaches the point, and from where.
vec3 GetLampLight(uint beam, vec3 point, out vec3 toLight) {
    vec3 fromApex = point - beams[beam].Position.xyz;
    float distance = length(fromApex);
    toLight = -fromApex / distance;
    if (!IsInCone(beam, point)) return vec3(0);
    vec4 inShadowMap = vec4(point, 1) * beams[beam].ShadowTextureMatrixTranspose;
    if (inShadowMap.z < 0) return vec3(0);
    float visibility = GetBeamVisibility(beam, inShadowMap.xy / inShadowMap.w, distance);
    if (visibility < 0.01) return vec3(0);

    vec4 inImage = vec4(point, 1) * beams[beam].ImageTextureMatrixTranspose;
    float lensDistance = GetLensDistance(beam, fromApex, distance);
#ifdef LASER
    vec3 image = GetLaserImage(beam, inImage.xy / inImage.w);
#else
    vec3 image = GetBeamImage(beam, inImage.xy / inImage.w, lensDistance, 0);
#endif
    return image * beams[beam].Color.rgb * visibility / ((lensDistance + 1) * (lensDistance + 1));
}
