// What every program starts with. Matrices arrive as the processor stores them, row by row for row vectors, so a point
// is transformed by M * p here; a member that is named "...Transpose" by p * M.
//
// The name of a sampler ends in the filter that it wants: linearSampler, repeatingSampler, pointSampler, maskSampler,
// linearZeroClampSampler, anisotropicZeroClampSampler. The material's textures have no such ending.

#ifdef VERTEX
#define BLOCK(slot) std140, binding = slot
#define VARYING out
out gl_PerVertex { vec4 gl_Position; };
invariant gl_Position;  // some bodies are drawn once more by another program, and must hide nothing of themselves
#else
#define BLOCK(slot) std140, binding = 16 + slot
#define VARYING in
#endif

// Where the processor draws, it takes a few pixels at once through all that is in an `if`, and through a loop once more
// than any of them needs, only to find out that it is over. So loops with much in them are left at their end, and skip
// what doesn't concern a pixel before the work starts.

layout(BLOCK(0)) uniform ViewDataConstantBuffer {
    mat4 view;
    mat4 projection;
    mat4 viewProjectionInverse;
    mat4 projectionInverse;
    vec4 cameraPosition;
    vec2 viewportSize;   // pixels
    vec2 viewportScale;  // of the whole target
};

// Places in a view run from 0 at the upper left to 1, like texture coordinates.
vec3 GetWorldPosition(vec2 place, float depth) {
    vec4 position = viewProjectionInverse * vec4(place.x * 2 - 1, 1 - place.y * 2, depth, 1);
    return position.xyz / position.w;
}
