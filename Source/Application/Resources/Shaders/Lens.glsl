// The lenses of a lamp: six vertices for each aperture. In the surfaces they are dark glass, and what shines out of
// them is added to the light.
#ifdef VERTEX
#include "Common/Vertex.glsl"
layout(std430, binding = 3) readonly buffer ApertureData { vec4 apertures[]; };  // centre, size
#else
#include "Common/Beams.glsl"
#include "Common/PanelPixels.glsl"
#include "Common/ReflectionPlane.glsl"
layout(std430, binding = 5) readonly buffer ApertureShapeData { vec4 apertureShapes[]; };  // inner share, start, end
layout(std430, binding = 21) readonly buffer ReverseIndexMapping { uint packedBeams[]; };
#endif

#ifdef VERTEX
layout(BLOCK(3)) uniform ParameterBuffer {
#else
layout(BLOCK(3)) uniform LensBuffer {
#endif
    vec2 emitterSize;  // metres
    int lightIndex;    // the slot
    int apertureDataStart;
    int lensShape;     // 0 round, 1 rectangular, 2 a ring
    float lensRipples;  // rings of a stepped lens, 0 for a smooth one
    uint showsPicture;  // is a screen
    float panelPixelRatio;  // of a pixel that shines
    vec2 panelPixelCount;   // 0 for a lens
};

layout(location = 0) VARYING vec2 place;  // -1 to 1
layout(location = 1) VARYING vec3 worldPosition;
layout(location = 2) flat VARYING int entry;
layout(location = 3) flat VARYING vec3 lensNormal;

#ifdef VERTEX
void main() {
    const vec2 corners[6] = vec2[](vec2(-1, -1), vec2(1, -1), vec2(-1, 1), vec2(-1, 1), vec2(1, -1), vec2(1, 1));
    entry = apertureDataStart + gl_VertexID / 6;
    place = corners[gl_VertexID % 6];
    vec2 inLens = (apertures[entry].xy - 0.5 + place / 2 * apertures[entry].zw) * emitterSize;
    // Pictures count downwards.
    worldPosition = (transform * vec4(inLens.x, -inLens.y, 0, 1)).xyz;
    lensNormal = normalize(transform[2].xyz);
    gl_Position = projection * (view * vec4(worldPosition, 1));
}
#else
bool IsInLens() {
    float radius = length(place);
    if (lensShape == 0) return radius <= 1;
    if (lensShape == 1) return true;
    vec4 shape = apertureShapes[entry];
    float angle = mod(atan(place.y, place.x) - shape.y, 2 * 3.14159265);
    return radius <= 1 && radius >= shape.x && angle <= shape.z - shape.y;
}

#ifdef GBUFFER
layout(location = 0) out vec4 baseColorTarget;
layout(location = 1) out vec4 normalTarget;
layout(location = 2) out vec4 materialTarget;

void main() {
    // Before any pixel is left out, because derivatives need its neighbours.
    float radius = length(place);
    vec3 outwards = dFdx(worldPosition) * dFdx(radius) + dFdy(worldPosition) * dFdy(radius);
    if (!IsInLens() || IsBehindReflectionPlane(worldPosition)) discard;
    vec3 normal = lensNormal;
    if (lensRipples > 0 && outwards != vec3(0)) {
        normal = normalize(normal + 0.4 * (fract(radius * lensRipples) - 0.5) * normalize(outwards));
    }
    baseColorTarget = vec4(0.03, 0.03, 0.03, 1);
    normalTarget = vec4(normal * 0.5 + 0.5, 1);
    materialTarget = vec4(0, 0.1, 1, 0);
}
#else
layout(location = 0) out vec4 target;

void main() {
    // Here too, what needs the neighbours comes first.
    vec2 inPicture = place / 2 + 0.5, right = dFdx(inPicture), down = dFdy(inPicture);
    float panelLight = 1;
    if (panelPixelCount.x > 0) {
        panelLight = GetPanelLight(place, panelPixelCount, panelPixelRatio) / (panelPixelRatio * panelPixelRatio);
    }
    uint beam = packedBeams[lightIndex];
    if (beam == 0xFFFFFFFFu || !IsInLens() || IsBehindReflectionPlane(worldPosition)) discard;
    vec3 toCamera = normalize(cameraPosition.xyz - worldPosition);
    float cosine = dot(lensNormal, toCamera);
    if (cosine <= 0) discard;

    vec3 color = apertureColors[entry].rgb * panelLight;
    if (beams[beam].UseMaskMap != 0) {
        if (showsPicture != 0 && beams[beam].ApertureCount == 1) {
            vec3 picture = vec3(inPicture, beams[beam].BeamIndex);
            color *= textureGrad(lightBeamTexture_linearZeroClampSampler, picture, right, down).rgb;
        } else {
            // About the mean, so that a picture that is dark in the middle doesn't hide the lens.
            vec3 sum = vec3(0);
            for (int i = 0; i < 9; ++i) {
                vec3 part = vec3((vec2(i % 3, i / 3) + 0.5) / 3, beams[beam].BeamIndex);
                sum += textureLod(lightBeamTexture_linearZeroClampSampler, part, float(beams[beam].MaskMapInvLodBase)).rgb;
            }
            color *= sum / 9;
        }
    }
    // What reaches the eye, and the light that strays around the beam.
    vec4 inImage = vec4(cameraPosition.xyz, 1) * beams[beam].ImageTextureMatrixTranspose;
    float intensity = 0;
    if (inImage.w > 0 && beams[beam].UseIntensityMap != 0) intensity = GetProfile(beam, inImage.xy / inImage.w, 0);
    float stray = max(1 - (1 - cosine) / max(beams[beam].InvCosMaxAngle, 0.000001), 0);
    intensity = max(intensity, beams[beam].MaxAngleIntensity * stray * stray);
    vec3 light = beams[beam].Color.rgb * color * (intensity / max(beams[beam].AperturesArea, 0.000001));
    // Even a lamp that shines elsewhere is seen to be lit.
    light += 0.0001 * cosine * beams[beam].Color.rgb * color / max(beams[beam].AperturesArea, 0.000001);
    float brightest = max(max(light.r, light.g), light.b);
    target = vec4(light * min(60000 / max(brightest, 0.000001), 1), 1);
}
#endif
#endif
