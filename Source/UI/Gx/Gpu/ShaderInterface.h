#pragma once

#include "Core/Types/Composite.h"

#include <cstddef>

/// What the shaders and the renderer agree on: where everything is bound, and the uniform blocks that the renderer
/// itself fills. Matrices are copied by rows and GLSL reads columns, so a shader writes `matrix * point`.
namespace UI::Gx::Gpu {

/// Attribute locations, and the meaning of an element of a vertex. One that the mesh lacks reads (0, 0, 0, 1).
enum class VertexSemantic : uint8_t { Position, Normal, Tangent, Bitangent, TexCoord, Color };
constexpr uint32_t VertexSemanticCount = 6;
/// `in mat4 transform`: the model matrix, an attribute of every draw.
constexpr uint32_t TransformLocation = 6;

/// `layout(std140, binding = ...) uniform` of vertex programs.
enum class VertexBlock : uint32_t { ViewData = 0, Material = 2, Parameters0 = 3, Parameters1 = 4, Lights = 8 };
/// The same of fragment programs; both stages share one row of bindings.
enum class FragmentBlock : uint32_t {
    ViewData = 16,
    Material = 17,
    Parameters0 = 19,
    Parameters1 = 20,
    Global = 21,
    Lights = 24
};

/// The uniform blocks that belong to a draw. What the draw doesn't fill reads 0.
enum class ParameterSlot : uint32_t { Vertex0, Vertex1, Fragment0, Fragment1, Global };
struct ParameterBinding {
    uint32_t binding;
    uint32_t size; // the most that a block may have, in bytes
};
constexpr ParameterBinding ParameterBindings[] = {
    {uint32_t(VertexBlock::Parameters0), 1024},   {uint32_t(VertexBlock::Parameters1), 1024},
    {uint32_t(FragmentBlock::Parameters0), 2176}, {uint32_t(FragmentBlock::Parameters1), 2176},
    {uint32_t(FragmentBlock::Global), 1024},
};
constexpr uint32_t ParameterSlotCount = 5, MaximumParameterSize = 2176;

/// `layout(std430, binding = ...) readonly buffer`, the same in both stages.
enum class StorageBinding : uint32_t {
    ApertureData = 3,
    ApertureColorData = 4,
    ApertureShapeData = 5,
    ClusterTileData = 19,
    ClusterLightIndexList = 20,
    ReverseIndexMapping = 21
};

/// `layout(binding = ...) uniform sampler...`. The sampling follows from the end of the uniform's name:
/// `depth_pointSampler`. The names are linearSampler, repeatingSampler, pointSampler, anisotropicSampler, maskSampler,
/// linearZeroClampSampler and anisotropicZeroClampSampler; any other means pointSampler. The material's textures are
/// always sampled as the material wants.
enum class TextureUnit : uint32_t {
    LightBeam = 1,
    LightIntensity = 2,
    Item0 = 6, // six units for the textures of a draw
    BaseColor = 12,
    Metallic,
    Roughness,
    Normal,
    Emissive,
    Occlusion,
    Fluorescence,
    ShadowMapArray = 22
};
constexpr uint32_t TextureUnitCount = 23, ItemTextureCount = 6, MaterialTextureCount = 7;

// Images that a pass writes freely are bound to the units that follow its colour targets.

struct ViewDataConstantBuffer {
    Core::Types::Composite::Matrix4f view, projection;
    Core::Types::Composite::Matrix4f viewProjectionInverse, projectionInverse;
    Core::Types::Composite::Vector4f cameraPosition;
    Core::Types::Composite::Vector2f viewportSize;  // pixels
    Core::Types::Composite::Vector2f viewportScale; // the part of the output that the viewport covers
};
static_assert(sizeof(ViewDataConstantBuffer) == 288);

struct MaterialBuffer {
    Core::Types::Composite::Vector4f baseColor; // w is the opacity
    Core::Types::Composite::Vector4f emissiveColor;
    float roughness, metallic, emissivity, fluorescence, backprojection;
    uint32_t generateTextureCoordinates;
    uint32_t useBaseColorTexture, useNormalTexture;
    uint32_t forwardise;
    uint32_t useMetallicTexture, useRoughnessTexture, useOcclusionTexture, useEmissiveTexture, useFluorescenceTexture;
    Core::Types::Composite::Vector2f normalScale;
    float occlusionStrength, tint, frost, alphaCutoff;
    Core::Types::Composite::Matrix4f textureMatrix;
};
static_assert(sizeof(MaterialBuffer) == 176 && offsetof(MaterialBuffer, forwardise) == 64 &&
              offsetof(MaterialBuffer, normalScale) == 88 && offsetof(MaterialBuffer, textureMatrix) == 112);

/// An element of `BeamLightSources`. Members named "...Transpose" hold the transposed matrix: `point * matrix`.
struct BeamLightSource {
    uint32_t BeamIndex, IntensityIndex, IsConeShape;
    float ConeHeight;
    Core::Types::Composite::Vector4f Color, Position;
    alignas(16) Core::Types::Composite::Vector3f ApertureCenter;
    alignas(16) Core::Types::Composite::Vector4f Direction;
    float CosHalfFieldAngle, HalfFieldAngle, FieldScale, VortexBleedFrom, VortexBleedTo;
    float FieldSlope, PlainFieldSlope;
    alignas(16) Core::Types::Composite::Matrix4f ImageTextureMatrixTranspose;
    Core::Types::Composite::Matrix4f ShadowTextureMatrixTranspose;
    uint32_t ApertureCount;
    float ApertureModelSize;
    uint32_t ApertureRound, CanUseSingleIntensity, ApertureDataStart, BoostVolumetricSampleCount;
    uint32_t UseMaskMap, MaskMapInvLodBase, UseIntensityMap;
    alignas(16) Core::Types::Composite::Plane FrustumPlanes[6];
    float InvCosMaxAngle, MaxAngleIntensity, AperturesArea, ShadowReach;
};
static_assert(sizeof(BeamLightSource) == 400 && offsetof(BeamLightSource, VortexBleedTo) == 96 &&
              offsetof(BeamLightSource, ApertureCount) == 240 && offsetof(BeamLightSource, FrustumPlanes) == 288);

/// An element of `LightSources`.
struct OmniLightSource {
    Core::Types::Composite::Vector4f Color, Position, ShadowPosition;
    float LightRadius, MaxDistance, CutoffFadeStart, CutoffFadeRange;
    uint32_t ImageIndex;
    uint32_t padding[3];
};
static_assert(sizeof(OmniLightSource) == 80);

/// Both light blocks are arrays of this length.
constexpr uint32_t MaximumLightsPerBuffer = 128;

} // namespace UI::Gx::Gpu
