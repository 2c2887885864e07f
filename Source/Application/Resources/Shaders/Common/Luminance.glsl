// Of an ACEScg colour.
float GetLuminance(vec3 color) {
    return dot(color, vec3(0.2722287, 0.6740818, 0.0536895));
}
