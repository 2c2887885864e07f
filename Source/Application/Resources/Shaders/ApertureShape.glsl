#include "Common/Stage.glsl"
#include "Common/PanelPixels.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 frameDepths;  // how far each blade is in, 1 at the middle of the beam: upper, left, lower, right
    vec4 frameAngles;  // radians, clockwise like the next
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

void main() {
    float light = 1;
    if (irisRadius > 0) light *= GetInside((length(place) - irisRadius) / 2);
    for (int i = 0; i < 4; ++i) {
        if (frameDepths[i] <= 0) continue;
        float side = i * 1.5707963 - framesAngle, edge = side - frameAngles[i];
        vec2 middle = vec2(-sin(side), cos(side)) * (1 - frameDepths[i]) / 2;
        light *= GetInside(dot(place / 2 - middle, vec2(-sin(edge), cos(edge))));
    }
    if (panelPixelCount > 0) light *= GetPanelLight(place, vec2(1, aspect) * panelPixelCount, panelPixelRatio);
    target = vec4(color * light, 1);
}
