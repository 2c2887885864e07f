// The mean of four bilinear taps that lie a step apart, to the right and below the place.
vec4 GetFourTaps(sampler2D source, vec2 place, vec2 step) {
    return 0.25 * (textureLod(source, place, 0) + textureLod(source, place + vec2(step.x, 0), 0) +
                   textureLod(source, place + vec2(0, step.y), 0) + textureLod(source, place + step, 0));
}
