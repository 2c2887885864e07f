// The four texels around a place, in the order (0, 0), (1, 0), (0, 1), (1, 1), and their weights.
struct Texels {
    ivec2 places[4];
    float weights[4];
};

Texels GetTexels(vec2 place, ivec2 size) {
    vec2 position = place * size - 0.5;
    ivec2 first = ivec2(floor(position));
    vec2 part = position - first;
    Texels texels;
    for (int i = 0; i < 4; ++i) {
        ivec2 step = ivec2(i & 1, i >> 1);
        texels.places[i] = clamp(first + step, ivec2(0), size - 1);
        vec2 weight = mix(1 - part, part, vec2(step));
        texels.weights[i] = weight.x * weight.y;
    }
    return texels;
}
