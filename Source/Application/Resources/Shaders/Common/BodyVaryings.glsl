layout(location = 0) VARYING vec2 textureCoordinate;
layout(location = 1) VARYING vec3 worldPosition;
layout(location = 2) VARYING vec3 worldNormal;
#ifdef USE_TANGENT_SPACE
layout(location = 3) VARYING vec3 worldTangent;
layout(location = 4) VARYING vec3 worldBitangent;
#endif
