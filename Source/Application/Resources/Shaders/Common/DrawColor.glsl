// The colour of one draw in the flat views and the overlays.
#include "Common/Stage.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    vec4 color;  // linear sRGB
    int colorSpace;
    int textureColoring;
};

// 0: an sRGB target, which encodes by itself. 2: a high-range display, whose paper white is 3. 3: high-range video in
// Rec. 2020 primaries.
vec4 GetOutputColor(vec4 value) {
    if (colorSpace == 2) return vec4(value.rgb * 3, value.a);
    if (colorSpace == 3) {
        return vec4(value.rgb * mat3(0.627404, 0.329283, 0.043313, 0.069097, 0.919540, 0.011362, 0.016391, 0.088013,
                                     0.895595),
                    value.a);
    }
    return value;
}
