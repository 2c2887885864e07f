// Fast approximate anti-aliasing: finds the ends of a staircase's step and moves the pixel's reading place towards the
// neighbour by the share of the step that belongs to it. Brightness is in the alpha channel, all in gamma 2.2.
#include "Common/Screen.glsl"

layout(BLOCK(3)) uniform ParameterBuffer { float outputScale; };
layout(binding = 6) uniform sampler2D input_linearSampler;

layout(location = 0) out vec4 target;

const float SmallestContrast = 1.0 / 32;
const float RelativeContrast = 0.125;
const float Softness = 0.75;
const int StepCount = 10;
const float Steps[StepCount] = float[](1, 1, 1, 1, 1.5, 2, 2, 2, 4, 8);

// Only the part of the viewport's size is drawn, and what lies beyond is old.
vec4 Read(vec2 place) {
    return textureLod(input_linearSampler, min(place, (viewportSize - 0.5) / textureSize(input_linearSampler, 0)), 0);
}

float ReadLuma(vec2 place) {
    return Read(place).a;
}

vec2 FindReadingPlace() {
    vec2 texel = 1.0 / textureSize(input_linearSampler, 0);
    float luma[9];
    ivec2 last = ivec2(viewportSize) - 1;
    for (int i = 0; i < 9; ++i) {
        ivec2 pixel = clamp(ivec2(gl_FragCoord.xy) + ivec2(i % 3 - 1, i / 3 - 1), ivec2(0), last);
        luma[i] = texelFetch(input_linearSampler, pixel, 0).a;
    }
    float centre = luma[4], up = luma[1], left = luma[3], right = luma[5], down = luma[7];
    float darkest = min(centre, min(min(up, down), min(left, right)));
    float brightest = max(centre, max(max(up, down), max(left, right)));
    float contrast = brightest - darkest;
    if (contrast < max(SmallestContrast, brightest * RelativeContrast)) return textureCoordinate;

    float bendDown = abs(luma[0] + luma[6] - 2 * left) + 2 * abs(up + down - 2 * centre) +
                     abs(luma[2] + luma[8] - 2 * right);
    float bendRight = abs(luma[0] + luma[2] - 2 * up) + 2 * abs(left + right - 2 * centre) +
                      abs(luma[6] + luma[8] - 2 * down);
    bool horizontal = bendDown >= bendRight;
    vec2 along = horizontal ? vec2(texel.x, 0) : vec2(0, texel.y);
    vec2 across = horizontal ? vec2(0, texel.y) : vec2(texel.x, 0);
    float before = horizontal ? up : left, after = horizontal ? down : right;
    bool edgeBefore = abs(before - centre) >= abs(after - centre);
    if (edgeBefore) across = -across;
    float neighbour = edgeBefore ? before : after;

    // Walks along the border between the two rows until their mean changes.
    float mean = (centre + neighbour) / 2;
    float enough = abs(neighbour - centre) / 4;
    float distances[2], differences[2];
    // Not a constant, because an unrolled loop takes all its steps for every pixel on some devices.
    int stepCount = min(StepCount, last.x + 1);
    for (int side = 0; side < 2; ++side) {
        distances[side] = 0;
        for (int i = 0; i < stepCount; ++i) {
            distances[side] += Steps[i];
            vec2 place = textureCoordinate + across / 2 + along * (side == 0 ? -distances[side] : distances[side]);
            differences[side] = ReadLuma(place) - mean;
            if (abs(differences[side]) >= enough) break;
        }
    }
    int nearest = distances[0] <= distances[1] ? 0 : 1;
    float shift = 0;
    if (differences[nearest] < 0 != centre < mean) {
        shift = 0.5 - distances[nearest] / (distances[0] + distances[1]);
    }

    // Single pixels have no step; they are softened by how much they stand out.
    float around = (2 * (up + down + left + right) + luma[0] + luma[2] + luma[6] + luma[8]) / 12;
    float alone = smoothstep(0, 1, min(abs(around - centre) / contrast, 1));
    return textureCoordinate + across * max(shift, alone * alone * Softness);
}

void main() {
    vec3 color = max(Read(FindReadingPlace()).rgb + GetRoundingNoise(), 0);
    target = vec4(pow(color, vec3(2.2)) * outputScale, 1);
}
