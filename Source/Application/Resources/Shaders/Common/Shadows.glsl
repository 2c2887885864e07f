/// How much light reaches a distance, from the mean of the distances of the bodies in its way and of their squares.
float GetVisibility(vec2 moments, float distance) {
    if (distance <= moments.x) return 1;
    float variance = max(moments.y - moments.x * moments.x, 0.00001), beyond = distance - moments.x;
    // Cut off below, where light leaks through one body onto the next.
    return clamp(2 * variance / (variance + beyond * beyond) - 1, 0, 1);
}
