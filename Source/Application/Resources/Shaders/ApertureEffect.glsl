// Blurs the picture of an aperture in one direction, or copies it for every facet of a prism.
#include "Common/Stage.glsl"

struct Facet {
    float offset, direction, size, padding;
};
layout(BLOCK(3)) uniform ParameterBuffer {
    vec2 frost;
    float prismScale;
    float prismRotation;
    int prismFacetCount;
    layout(offset = 32) Facet prismFacets[32];
};
layout(binding = 6) uniform sampler2D picture_linearZeroClampSampler;

layout(location = 1) in vec2 textureCoordinate;
layout(location = 0) out vec4 target;

vec3 Blur() {
    const int Samples = 24;
    vec3 sum = vec3(0);
    float weights = 0;
    for (int i = -Samples; i <= Samples; ++i) {
        float deviations = 2.5 * i / Samples;
        float weight = exp(-0.5 * deviations * deviations);
        sum += weight * textureLod(picture_linearZeroClampSampler, textureCoordinate + 0.12 * deviations * frost, 0).rgb;
        weights += weight;
    }
    return sum / weights;
}

vec3 Multiply() {
    vec3 sum = vec3(0);
    for (int i = 0; i < prismFacetCount; ++i) {
        Facet facet = prismFacets[i];
        float direction = facet.direction + prismRotation;
        vec2 middle = facet.offset * vec2(cos(direction), sin(direction));
        vec2 place = (prismScale * (textureCoordinate - 0.5) - middle) / facet.size + 0.5;
        sum += textureLod(picture_linearZeroClampSampler, place, 0).rgb;
    }
    return sum / prismFacetCount;  // they share the light
}

void main() {
    target = vec4(prismFacetCount > 0 ? Multiply() : Blur(), 1);
}
