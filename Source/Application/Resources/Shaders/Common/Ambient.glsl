// What a surface sends to the camera of a light that comes from everywhere.
vec3 GetAmbientResponse(vec3 baseColor, vec3 normal, vec3 toCamera) {
    float glance = max(dot(reflect(-toCamera, normal), toCamera), 0);
    float light = 0.6 * max(dot(normal, toCamera), 0.66) + 0.1 * pow(glance, 16);
    return (baseColor * 0.977 + 0.0115467 * length(baseColor) + 0.0003) * light;
}
