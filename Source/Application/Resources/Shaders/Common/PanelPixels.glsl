vec2 CountLitPixels(vec2 place, float ratio) {
    return floor(place) * ratio + clamp(fract(place) - 0.5 + ratio / 2, 0, ratio);
}

/// The light of a panel at a place that runs from -1 to 1, for a number of pixels in both directions and the part of a
/// pixel's side that shines. Where pixels are too small to be seen, it is their mean.
float GetPanelLight(vec2 place, vec2 count, float ratio) {
    vec2 pixel = (place * 0.5 + 0.5) * count, width = max(fwidth(pixel), 0.000001);
    vec2 shares = (CountLitPixels(pixel + width / 2, ratio) - CountLitPixels(pixel - width / 2, ratio)) / width;
    return shares.x * shares.y;
}
