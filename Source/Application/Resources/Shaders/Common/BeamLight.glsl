// The light of a beam on its way to a surface.
#include "Common/Beams.glsl"

#ifdef LASER
/// From the point to those of the next pixels, for lines as thin as a laser's break where texels are left out. A program
/// sets them before it branches.
vec3 pixelSteps[2] = vec3[](vec3(0), vec3(0));

vec3 GetLaserImage(uint beam, vec3 point, vec2 place) {
    vec2 fromCenter = abs(place - 0.5);
    bool isInside = beams[beam].ApertureRound != 0 ? length(fromCenter) <= 0.5 : max(fromCenter.x, fromCenter.y) <= 0.5;
    if (!isInside) return vec3(0);
    vec2 steps[2];
    for (int i = 0; i < 2; ++i) {
        vec4 next = vec4(point + pixelSteps[i], 1) * beams[beam].ImageTextureMatrixTranspose;
        steps[i] = clamp(next.xy / next.w - place, -1, 1);
    }
    // The mean of the pixel's place in the picture, which is long on slanted surfaces.
    const int MaximumSampleCount = 8;
    float size = textureSize(lightBeamTexture_linearZeroClampSampler, 0).x;
    bool isFirstLonger = length(steps[0]) > length(steps[1]);
    vec2 along = isFirstLonger ? steps[0] : steps[1];
    float longer = length(along) * size, shorter = length(isFirstLonger ? steps[1] : steps[0]) * size;
    float width = max(max(shorter, longer / MaximumSampleCount), 1);
    int count = clamp(int(ceil(longer / width)), 1, MaximumSampleCount);
    vec3 sum = vec3(0);
    for (int i = 0; i < count; ++i) {
        vec2 there = place + along * ((i + 0.5) / count - 0.5);
        sum += textureLod(lightBeamTexture_linearZeroClampSampler, vec3(there, beams[beam].BeamIndex), log2(width)).rgb;
    }
    return sum / count;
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
    vec3 image = GetLaserImage(beam, point, inImage.xy / inImage.w);
#else
    vec3 image = GetBeamImage(beam, inImage.xy / inImage.w, lensDistance, 0);
#endif
    return image * beams[beam].Color.rgb * visibility / ((lensDistance + 1) * (lensDistance + 1));
}
