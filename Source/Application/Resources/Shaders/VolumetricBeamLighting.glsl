// The beams of a group in the air.
#include "Common/Beams.glsl"
#include "Common/Haze.glsl"

/// The part of the ray within a pyramid; empty when the second is smaller.
vec2 CrossPyramid(uint beam, Ray ray) {
    vec2 segment = vec2(0, 1e30);
    for (int i = 0; i < 6; ++i) {
        vec4 side = beams[beam].FrustumPlanes[i];
        float slope = dot(side.xyz, ray.direction), height = dot(side.xyz, ray.start) + side.w;
        if (slope > 0.000001) {
            segment.x = max(segment.x, -height / slope);
        } else if (slope < -0.000001) {
            segment.y = min(segment.y, -height / slope);
        } else if (height < 0) {
            return vec2(1, 0);
        }
    }
    return segment;
}

vec2 CrossCone(uint beam, Ray ray) {
    vec3 axis = beams[beam].Direction.xyz, fromApex = ray.start - beams[beam].Position.xyz;
    float c = beams[beam].CosHalfFieldAngle * beams[beam].CosHalfFieldAngle;
    float slope = dot(axis, ray.direction), height = dot(axis, fromApex);
    float A = slope * slope - c, B = slope * height - c * dot(ray.direction, fromApex);
    float C = height * height - c * dot(fromApex, fromApex);
    float cap = slope > 0.000001 ? (beams[beam].ConeHeight - height) / slope : 10000;
    vec2 crossings;
    if (abs(A) > 0.00000001) {
        float discriminant = B * B - A * C;
        if (discriminant < 0.00000001) return vec2(1, 0);
        float root = sqrt(discriminant);
        crossings = vec2(-B - root, -B + root) / A;
        if (A < 0) crossings = crossings.yx;
    } else if (abs(B) > 0.000001) {
        crossings = vec2(-C / (2 * B), sign(slope) * 10000);
    } else {
        return vec2(1, 0);
    }
    // Behind the apex lies the cone's mirror image.
    bool isFirst = height + crossings.x * slope > 0 && crossings.x < cap;
    bool isSecond = height + crossings.y * slope > 0 && crossings.y < cap;
    if (isFirst && isSecond) return vec2(min(crossings.x, crossings.y), max(crossings.x, crossings.y));
    if (!isFirst && !isSecond) return vec2(1, 0);
    float crossing = isFirst ? crossings.x : crossings.y;
    return slope > 0 ? vec2(crossing, max(crossing, cap)) : vec2(-1e30, crossing);
}

vec2 CrossBeam(uint beam, Ray ray) {
    if (beams[beam].IsConeShape == 0) return CrossPyramid(beam, ray);
    vec2 segment = CrossCone(beam, ray);
#ifndef USE_SINGLE_APERTURE_ONLY
    // The sides lie close around a batten, whose light is a sheet that few samples in the cone would hit.
    if (segment.y > max(segment.x, 0)) {
        vec2 sides = CrossPyramid(beam, ray);
        segment = vec2(max(segment.x, sides.x), min(segment.y, sides.y));
    }
#endif
    return segment;
}

void AddBeam(inout Sum sum, uint beam, Ray ray, vec2 segment) {
    int count = beams[beam].BoostVolumetricSampleCount != 0 ? beamBoostSampleCount : beamSampleCount;
    // Each step shows the edges of shadows in wide beams, which jitter would fray.
    bool isWide = beams[beam].CosHalfFieldAngle < 0.6;
    March march = GetMarch(ray, segment, count, isWide ? 0 : count < 3 ? 0.01 : 0.07);
    if (march.count == 0) return;

    // Places in textures move evenly along the ray until they are divided.
    vec4 start = vec4(ray.start, 1), step = vec4(ray.direction, 0);
    vec4 shadowStart = start * beams[beam].ShadowTextureMatrixTranspose;
    vec4 shadowStep = step * beams[beam].ShadowTextureMatrixTranspose;
    vec4 imageStart = start * beams[beam].ImageTextureMatrixTranspose;
    vec4 imageStep = step * beams[beam].ImageTextureMatrixTranspose;
    float level = beamMaskTextureInvLod < 0 ? 0 : max(float(beams[beam].MaskMapInvLodBase) - beamMaskTextureInvLod, 0);
    // Texels of the beam's picture that a pixel covers, where both are a metre away.
    float pixelSize = exp2(beams[beam].MaskMapInvLodBase) /
                      (projection[1][1] * viewportSize.y * beams[beam].FieldSlope);
    vec3 color = beams[beam].Color.rgb * (23.3 * march.step);
    vec3 startFromApex = ray.start - beams[beam].Position.xyz;
    vec3 lensFromApex = beams[beam].ApertureCenter - beams[beam].Position.xyz;
    float along = dot(ray.direction, startFromApex);
    for (int i = 0; i < march.count;) {
        float distance = march.first + march.step * i;
        vec4 inShadowMap = shadowStart + distance * shadowStep;
        vec2 shadowPlace = inShadowMap.xy / inShadowMap.w;
        vec3 fromApex = startFromApex + distance * ray.direction;
        float range = length(fromApex);
        if (inShadowMap.z > 0 && all(greaterThan(shadowPlace, vec2(0))) && all(lessThan(shadowPlace, vec2(1))) &&
            GetBeamVisibility(beam, shadowPlace, range) > 0.01) {
            vec4 inImage = imageStart + distance * imageStep;
            float lensDistance = GetLensDistance(lensFromApex, fromApex, range);
            // Finer texels than pixels would show as stripes.
            float coarsest = max(level, log2(pixelSize * distance / inImage.w));
            vec3 image = GetBeamImage(beam, inImage.xy / inImage.w, lensDistance, coarsest);
            if (image != vec3(0)) {
                vec3 point = ray.start + distance * ray.direction;
                float haze = GetHaze(point, lensDistance, march.step) * GetPhase(-(along + distance) / range);
                AddLight(sum, ray, distance, color * image * (haze / ((lensDistance + 1) * (lensDistance + 1))));
            }
        }
        if (++i == march.count) break;
    }
}

void main() {
    uvec2 tile = GetWholeTile(gl_FragCoord.xy / viewportSize);
    Ray ray;
    if (tile.y == 0 || !GetRay(ray)) discard;
    Sum sum = Sum(vec3(0), vec3(0));
    // Each pixel finds its own next beam, so that none waits while its neighbours look into others.
    for (uint next = 0; next < tile.y;) {
        uint beam = 0;
        vec2 segment = vec2(1, 0);
        for (; next < tile.y && segment.y <= max(segment.x, 0); ++next) {
            beam = clusterLights[tile.x + next];
            segment = CrossBeam(beam, ray);
            segment.y = min(segment.y, ray.end);  // the rest is hidden
        }
        if (segment.y > max(segment.x, 0)) AddBeam(sum, beam, ray, segment);
        if (next == tile.y) break;
    }
    Finish(sum);
}
