// A surface of pixels: one cell of its grid is 1 wide.
layout(BLOCK(3)) uniform PanelParameterBuffer {
    mat4 cellTransform;
    float luminance;  // cd/m2, of a lit pixel
};
layout(location = 5) VARYING vec2 cellCoordinate;
#ifndef VERTEX
layout(binding = 6) uniform sampler2D mask_repeatingSampler;
#endif
