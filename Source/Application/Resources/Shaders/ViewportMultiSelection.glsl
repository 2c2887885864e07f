// Marks in a map of all identifiers which have a pixel inside the rectangle and which have one outside.
#include "Common/Stage.glsl"

layout(BLOCK(3)) uniform ParameterBuffer {
    uint id2DX;
    uint id2DInsideY;
    uint id2DOutsideY;
    uint id;
};
layout(BLOCK(5)) uniform SelectionBuffer { vec4 rectangle; };  // left, top, right, bottom; whole pixels, all inside

// Targets and images share their numbers; 0 is the colour target.
layout(binding = 1, r8ui) uniform writeonly uimage2D activeIds;

layout(location = 0) out uint target;

void main() {
    vec2 pixel = floor(gl_FragCoord.xy);
    bool inside = all(greaterThanEqual(pixel, rectangle.xy)) && all(lessThanEqual(pixel, rectangle.zw));
    imageStore(activeIds, ivec2(id2DX, inside ? id2DInsideY : id2DOutsideY), uvec4(1));
    target = id;
}
