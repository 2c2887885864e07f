// The glowing balls of a group in the air.
#include "Common/Haze.glsl"
#include "Common/Spheres.glsl"

void AddSphere(inout Sum sum, uint sphere, Ray ray) {
    vec3 fromCenter = ray.start - spheres[sphere].Position.xyz;
    float range = spheres[sphere].MaxDistance, b = dot(ray.direction, fromCenter);
    float discriminant = b * b - dot(fromCenter, fromCenter) + range * range;
    if (discriminant <= 0) return;
    float root = sqrt(discriminant);
    vec2 segment = vec2(max(-b - root, 0), -b + root);
    if (segment.y <= 0) return;
    March march = GetMarch(ray, segment, omniSampleCount, 0.07);
    for (int i = 0; i < march.count; ++i) {
        float distance = march.first + march.step * i;
        vec3 point = ray.start + distance * ray.direction, toLight = spheres[sphere].Position.xyz - point;
        float lampDistance = length(toLight);
        if (GetSphereVisibility(sphere, point) <= 0.01) continue;
        float haze = GetHaze(point, lampDistance, march.step) * GetPhase(dot(ray.direction, toLight) / lampDistance);
        AddLight(sum, ray, distance, GetSphereLight(sphere, lampDistance) * (23.3 * march.step * haze));
    }
}

void main() {
    uvec2 tile = GetWholeTile(gl_FragCoord.xy / viewportSize);
    Ray ray;
    if (tile.y == 0 || !GetRay(ray)) discard;
    Sum sum = Sum(vec3(0), vec3(0));
    for (uint i = 0; i < tile.y; ++i) AddSphere(sum, clusterLights[tile.x + i], ray);
    Finish(sum);
}
