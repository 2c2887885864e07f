// A picture's linear sRGB in ACEScg. White stays (1, 1, 1), for the colour that it is multiplied with has the white
// point.
vec3 GetPictureColor(vec3 color) {
    return color * mat3(0.613097, 0.339523, 0.047379, 0.070194, 0.916354, 0.013452, 0.020616, 0.109570, 0.869815);
}
