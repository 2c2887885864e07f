// A fragment program that is drawn over the whole screen.
#include "Common/Stage.glsl"

layout(location = 0) in vec2 textureCoordinate;
