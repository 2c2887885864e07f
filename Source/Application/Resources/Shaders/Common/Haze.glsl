// The haze that makes light visible in the air, and the rays along which it is looked for.
#include "Common/ReflectionPlane.glsl"
#include "Common/Screen.glsl"

const int MaximumSmokeCount = 4;

layout(BLOCK(3)) uniform VolumetricParams {
    float fogTime;
    float maxRange;  // metres from the camera to the end of all haze
    int smokeCount;
    int omniSampleCount, beamSampleCount, beamBoostSampleCount;
    int beamMaskTextureInvLod;  // how coarse the pictures of beams may be; -1 for not at all
    layout(offset = 32) mat4 smokeTransforms[MaximumSmokeCount];  // to the cube from -1 to 1
    vec4 smokeParameters[MaximumSmokeCount];  // density, 1 - variation, width of the edges
};
layout(binding = 6) uniform sampler2D depthBuffer_pointSampler;
layout(binding = 7) uniform sampler3D noise_repeatingSampler;
#ifdef TRANSP
layout(binding = 8) uniform sampler2D transparentDepthBuffer_pointSampler;
layout(location = 1) out vec4 frontTarget;  // what lies before the transparent bodies
#endif
layout(location = 0) out vec4 target;

float GetNoise(vec3 place) {
    return textureLod(noise_repeatingSampler, place, 0).r * 2 - 1;
}

/// Its density, for light from a lamp that is so far away: structure shows only near the lamp. The density stands for
/// the length of a step, and where that is long the structure evens out.
float GetHaze(vec3 point, float lampDistance, float step) {
    float density = 0, structured = 0;
    for (int i = 0; i < smokeCount; ++i) {
        vec3 inBox = abs((smokeTransforms[i] * vec4(point, 1)).xyz);
        vec4 smoke = smokeParameters[i];
        vec3 shape = 1 - clamp((inBox - (1 - smoke.z)) / smoke.z, 0, 1);
        float amount = shape.x * shape.y * shape.z * smoke.x;
        float plain = clamp((lampDistance - 25) * 0.01, 0, 1) * (1 - smoke.y) + smoke.y;
        density += amount * plain * 0.5;
        structured += amount * (1 - plain);
    }
    if (structured > 0) {
        float noise = GetNoise(point * 0.078125 + fogTime * vec3(-0.02, 0.05, 0.01)) +
                      0.9 * GetNoise(point.yxz * 0.1171875 + fogTime * vec3(-0.02, 0.02, -0.03)) +
                      0.81 * GetNoise(point.zyx * 0.2921875 + fogTime * vec3(0.05, 0.02, -0.02));
        float strength = 4 * 0.369004 * abs(noise);
        const float Mean = 0.42, LongestFineStep = 1.5;
        density += structured * mix(Mean, min(strength * strength * sqrt(strength) + 0.1, 1),
                                    sqrt(min(LongestFineStep / step, 1)));
    }
    return 0.01 * min(density, 1);
}

/// The share of light that haze throws on towards the camera; most of it goes nearly straight on.
float GetPhase(float cosine) {
    float x = 1.36 - 1.2 * cosine;
    return 0.40678 / (x * sqrt(x));
}

struct Ray {
    vec3 start, direction;
    float end;         // where the first surface lies
    float frontEnd;    // where the first transparent one lies
    float jitter;
};

/// From the camera, or from the mirror whose picture is drawn. False when there is no air on the way.
bool GetRay(out Ray ray) {
    vec2 place = gl_FragCoord.xy / viewportSize;
    ivec2 pixel = ivec2(gl_FragCoord.xy);
    ray.start = cameraPosition.xyz;
    ray.direction = normalize(GetWorldPosition(place, 1) - ray.start);
    ray.end = distance(GetWorldPosition(place, texelFetch(depthBuffer_pointSampler, pixel, 0).r), ray.start);
    ray.frontEnd = 0;
#ifdef TRANSP
    ray.frontEnd = distance(GetWorldPosition(place, texelFetch(transparentDepthBuffer_pointSampler, pixel, 0).r), ray.start);
#endif
    ray.jitter = fract(sin(dot(place * 128, vec2(12.9898, 78.233))) * 43758.5);
    if (enabled != 0) {
        float slope = dot(plane.xyz, ray.direction);
        float mirror = abs(slope) < 0.000001 ? 99999 : -(dot(plane.xyz, ray.start) + plane.w) / slope;
        ray.start += mirror * ray.direction;
        ray.end -= mirror;
        ray.frontEnd -= mirror;
    }
    return ray.end > 0;
}

/// Where to look for light between two places of a ray.
struct March {
    float first, step;
    int count;
};
March GetMarch(Ray ray, vec2 segment, int count, float jitter) {
    float from = max(segment.x, 0);
    float length = min(min(ray.end, segment.y) - from, maxRange);
    if (length < 0.00000001) return March(0, 0, 0);
    float step = length / count;
    return March(from + step * (0.5 + jitter * ray.jitter), step, count);
}

struct Sum {
    vec3 back, front;
};
void AddLight(inout Sum sum, Ray ray, float distance, vec3 light) {
#ifdef TRANSP
    if (distance < ray.frontEnd) {
        sum.front += light;
        return;
    }
#endif
    sum.back += light;
}
void Finish(Sum sum) {
    target = vec4(sum.back, 1);
#ifdef TRANSP
    frontTarget = vec4(sum.front, 1);
#endif
}
