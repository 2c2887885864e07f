#include "Common/Stage.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 frameDepths;  // how far each blade is in, in diameters: upper, left, lower, right
    vec4 frameAngles;  // radians
    float framesAngle;
    float frameFadeRange;
    float irisRadius;  // 0 for none
    float panelPixelCount;
    float panelPixelRatio;  // of a pixel that shines
    float aspect;           // height through width
    layout(offset = 64) vec3 color;
};

layout(location = 0) in vec2 place;
layout(location = 0) out vec4 target;

float GetInside(float distance) {
    return 1 - smoothstep(-frameFadeRange, 0, distance);
}

/// From 0 to a place: a small picture shows only the mean of its many pixels.
vec2 CountLitPixels(vec2 place) {
    return floor(place) * panelPixelRatio + clamp(fract(place) - 0.5 + panelPixelRatio / 2, 0, panelPixelRatio);
}

void main() {
    float light = 1;
    if (irisRadius > 0) light *= GetInside((length(place) - irisRadius) / 2);
    for (int i = 0; i < 4; ++i) {
        if (frameDepths[i] <= 0) continue;
        float side = framesAngle + i * 1.5707963, edge = side + frameAngles[i];
        vec2 middle = vec2(-sin(side), cos(side)) * (0.5 - frameDepths[i]);
        light *= GetInside(dot(place / 2 - middle, vec2(-sin(edge), cos(edge))));
    }
    if (panelPixelCount > 0) {
        vec2 pixel = (place * 0.5 + 0.5) * vec2(1, aspect) * panelPixelCount, width = fwidth(pixel);
        vec2 shares = (CountLitPixels(pixel + width / 2) - CountLitPixels(pixel - width / 2)) / width;
        light *= shares.x * shares.y;
    }
    target = vec4(color * light, 1);
}
