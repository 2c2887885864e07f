// The points that stand for the light that comes back from lit surfaces.
layout(BLOCK(4)) uniform FillParameters {
    vec4 fillPositions[16];  // and the slice of the colour
    int fillCount;
    float fillAmount;
};
layout(binding = 11) uniform sampler2DArray fillColors_pointSampler;

vec3 GetFillColor(int light) {
    return texelFetch(fillColors_pointSampler, ivec3(0, 0, int(fillPositions[light].w)), 0).rgb;
}
