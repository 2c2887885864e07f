// The light that comes back from lit surfaces, in the air.
#include "Common/Haze.glsl"
#include "Common/FillLights.glsl"

/// Far from any lamp, haze shows no structure.
float GetPlainHaze(vec3 point) {
    float density = 0;
    for (int i = 0; i < smokeCount; ++i) {
        vec3 inBox = abs((smokeTransforms[i] * vec4(point, 1)).xyz);
        vec4 smoke = smokeParameters[i];
        vec3 shape = 1 - clamp((inBox - (1 - smoke.z)) / smoke.z, 0, 1);
        density += shape.x * shape.y * shape.z * smoke.x * (1 - 0.5 * smoke.y);
    }
    return 0.01 * min(density, 1);
}

void main() {
    const int SampleCount = 16;
    Ray ray;
    if (!GetRay(ray)) discard;
    March march = GetMarch(ray, vec2(0, 1e30), SampleCount, 0.07);
    Sum sum = Sum(vec3(0), vec3(0));
    vec3 colors[fillPositions.length()];
    for (int i = 0; i < fillCount; ++i) colors[i] = GetFillColor(i);
    for (int i = 0; i < march.count; ++i) {
        float distance = march.first + march.step * i;
        vec3 point = ray.start + distance * ray.direction;
        float haze = GetPlainHaze(point) * 2.5 * fillAmount * 23.3 * march.step;
        if (haze == 0) continue;
        vec3 light = vec3(0);
        for (int j = 0; j < fillCount; ++j) {
            vec3 toLight = fillPositions[j].xyz - point;
            float nearness = min(inversesqrt(dot(toLight, toLight)), 0.2);
            light += colors[j] * ((0.2 + nearness) * nearness);
        }
        AddLight(sum, ray, distance, light * haze);
    }
    Finish(sum);
}
