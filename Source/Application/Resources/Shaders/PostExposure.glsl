// From scene light to display values: exposure, white balance and the tone scale of the Academy Color Encoding System.
#include "Common/Screen.glsl"
#include "Common/Luminance.glsl"

struct ToneScale {
    float log10_minX;
    float log10_minY;
    float minY;
    float minSlope;
    float log10_midX;
    float log10_maxX;
    float log10_maxY;
    float maxY;
    float maxSlope;
    vec4 coefs[6];  // x below the middle, y above it
};

layout(BLOCK(3)) uniform ParameterBuffer {
    float exposureCompensation;
    uint autoExposure;
    int colorSpace;
    float hueClamp;
    mat4 whiteBalanceTransform;
    ToneScale tsParams;
};
layout(binding = 6) uniform sampler2D input_pointSampler;
layout(binding = 7) uniform sampler2D adaptedLuminance_pointSampler;

layout(location = 0) out vec4 target;

// Matrices are written row by row and stand on the right: color * matrix is each row's product with the colour.
const mat3 Ap1ToAp0 = mat3(0.6954522414, 0.1406786965, 0.1638690622, 0.0447945634, 0.8596711185, 0.0955343182,
                           -0.0055258826, 0.0040252103, 1.0015006723);
const mat3 Ap0ToAp1 = mat3(1.4514393161, -0.2365107469, -0.2149285693, -0.0765537734, 1.1762296998, -0.0996759264,
                           0.0083161484, -0.0060324498, 0.9977163014);
// Saturated blue lamps would otherwise turn violet and clip.
const mat3 BlueLightFix = mat3(0.9404372683, -0.0183068787, 0.0778696104, 0.0083786969, 0.8286599939, 0.1629613092,
                               0.0005471261, -0.0008833746, 1.0003362486);

vec3 ToOutputPrimaries(vec3 color) {
    switch (colorSpace) {
    case 0:
    case 2:
        return color * mat3(1.73106, -0.603969, -0.080145, -0.131437, 1.13477, -0.00869, -0.024528, -0.125756, 1.06568);
    case 1:
        return color *
               mat3(1.40034, -0.295287, -0.067418, -0.069784, 1.07714, -0.011051, -0.002325, -0.042667, 0.968498);
    case 3:
        return color * mat3(1.04171, -0.0107407, -0.00696132, -0.00168317, 1.00038, -0.00140824, -0.0052108,
                            -0.0226463, 0.952507);
    }
    return vec3(0);
}

float Log10(float value) {
    return log2(value) * 0.30103;
}

// Below and above the middle a quadratic B-spline of three pieces, straight outside.
float ApplyToneScale(float value) {
    float x = Log10(value), y;
    if (x <= tsParams.log10_minX) {
        y = tsParams.log10_minY + tsParams.minSlope * (x - tsParams.log10_minX);
    } else if (x >= tsParams.log10_maxX) {
        y = tsParams.log10_maxY + tsParams.maxSlope * (x - tsParams.log10_maxX);
    } else {
        bool low = x < tsParams.log10_midX;
        float from = low ? tsParams.log10_minX : tsParams.log10_midX;
        float to = low ? tsParams.log10_midX : tsParams.log10_maxX;
        float place = 3 * (x - from) / (to - from);
        int piece = min(int(place), 2);
        float t = place - piece;
        vec2 points[3];
        for (int i = 0; i < 3; ++i) points[i] = tsParams.coefs[piece + i].xy;
        vec2 ends = 0.5 * (points[0] + points[1]), slopes = points[1] - points[0];
        vec2 values = (0.5 * (points[0] + points[2]) - points[1]) * t * t + slopes * t + ends;
        y = low ? values.x : values.y;
    }
    return (exp2(y / 0.30103) - tsParams.minY) / (tsParams.maxY - tsParams.minY);
}

void main() {
    vec3 color = min(textureLod(input_pointSampler, textureCoordinate, 0).rgb, 60000);
    float exposure = exposureCompensation;
    if (autoExposure != 0) {
        exposure += log2(max(1 / texelFetch(adaptedLuminance_pointSampler, ivec2(0), 0).r, 0.00001));
    } else {
        exposure += 4.90689;
    }
    color = mat3(whiteBalanceTransform) * (color * 0.00018 * exp2(exposure));
    vec3 balanced = color;

    color = color * Ap1ToAp0;
    color = mix(color, color * BlueLightFix, 0.2);
    color = clamp(color * Ap0ToAp1, 0, 65504);
    color = max(mix(vec3(GetLuminance(color)), color, 0.96), 1.0 / 16384);
    color = vec3(ApplyToneScale(color.r), ApplyToneScale(color.g), ApplyToneScale(color.b));
    vec3 sameHue = balanced * (GetLuminance(color) / (GetLuminance(balanced) + 0.000001));
    color = clamp(ToOutputPrimaries(mix(color, sameHue, hueClamp)), 0, 1);

    // The smoothing of edges reads the brightness from the alpha channel.
    target = pow(vec4(color, dot(color, vec3(0.299, 0.587, 0.114))), vec4(1 / 2.2));
    target.rgb += GetRoundingNoise();
}
