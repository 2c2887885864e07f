#pragma once

// The library exports every function of OpenGL 4.5, so no loader is needed. Only this folder's .cpp files include this.
#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>
