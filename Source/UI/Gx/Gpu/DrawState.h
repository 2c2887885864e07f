#pragma once

#include "UI/Gx/Gpu/Buffer.h"
#include "UI/Gx/Gpu/Shader.h"
#include "UI/Gx/Gpu/Texture.h"

#include <algorithm>
#include <array>

namespace UI::Gx::Gpu {

/// A material as shaders see it. Never changes; a changed material is a new one.
struct MaterialResource final : Core::ReferenceCounted {
    enum class Sampling : uint8_t { Smooth, Pixelated };

    Core::Types::Ref<Buffer> constants;                       // MaterialBuffer
    Core::Types::Ref<Texture> textures[MaterialTextureCount]; // in the order of their units
    Sampling sampling = Sampling::Smooth;
};

/// What a draw list's light programs read; null where the lights have no such thing.
struct LightResources : Core::ReferenceCounted {
    Core::Types::Ref<Buffer> lights;
    Core::Types::Ref<Buffer> apertureData, apertureColorData, apertureShapeData;
    Core::Types::Ref<Buffer> clusterTileData, clusterLightIndexList, reverseIndexMapping;
    Core::Types::Ref<Texture> beamImages, beamIntensities, shadowMaps;
};

enum class PrimitiveKind : uint8_t { TriangleList = 1, TriangleStrip, LineList };

enum class BlendOperation : uint8_t { Off, Add, Subtract, ReverseSubtract, Minimum, Maximum };
enum class BlendFactor : uint8_t {
    Zero,
    One,
    SourceColor,
    InverseSourceColor,
    SourceAlpha,
    InverseSourceAlpha,
    DestinationAlpha,
    InverseDestinationAlpha,
    DestinationColor,
    InverseDestinationColor,
    SourceAlphaSaturated
};
/// What becomes of the colours that are there.
enum class Blending : uint8_t {
    Off,
    Add,
    AddByAlpha, ///< as much as the alpha says
    Over,       ///< covers them as far as the alpha says
    Multiply
};

struct BlendRecord {
    BlendOperation colorOperation = BlendOperation::Off, alphaOperation = BlendOperation::Off;
    BlendFactor sourceColor = BlendFactor::Zero, sourceAlpha = BlendFactor::Zero;
    BlendFactor destinationColor = BlendFactor::Zero, destinationAlpha = BlendFactor::Zero;
    friend bool operator==(const BlendRecord&, const BlendRecord&) = default;
};

/// Off passes everything, like Always.
enum class Compare : uint8_t { Off, Always, NotEqual, Less, LessOrEqual, Greater, GreaterOrEqual, Equal, Never };

enum class StencilOperation : uint8_t {
    Keep = 1,
    Zero,
    Replace,
    IncrementAndClamp,
    DecrementAndClamp,
    Invert,
    IncrementAndWrap,
    DecrementAndWrap
};
struct StencilFace {
    StencilOperation stencilFail = StencilOperation::Keep, depthFail = StencilOperation::Keep;
    StencilOperation pass = StencilOperation::Keep;
    Compare compare = Compare::Always;
    friend bool operator==(const StencilFace&, const StencilFace&) = default;
};
struct StencilState {
    bool enabled = false;
    StencilFace front = {}, back = {};
    uint8_t readMask = 0xFF, writeMask = 0xFF;
    uint8_t reference = 0;
    friend bool operator==(const StencilState&, const StencilState&) = default;
};

enum class CullMode : uint8_t { None, Front, Back };

struct Scissor {
    bool enabled = false;
    int32_t x = 0, y = 0, width = 0, height = 0;
    friend bool operator==(const Scissor&, const Scissor&) = default;
};

/// A uniform block that belongs to a draw. The bytes lie in the command buffer.
struct ParameterBlock {
    const std::byte* data = nullptr;
    uint32_t size = 0;
    friend bool operator==(const ParameterBlock&, const ParameterBlock&) = default;
};

/// Everything that decides how a draw looks, except where it stands. Equal neighbours become one instanced draw.
struct DrawState {
    static constexpr uint32_t ColorTargetCount = 4;

    Core::Types::Ref<Shader> vertexProgram, fragmentProgram;
    PrimitiveKind primitive = PrimitiveKind::TriangleList;

    Core::Types::Ref<VertexBuffer> vertexBuffer;
    std::array<uint32_t, VertexElementDescriptor::StreamCount> vertexOffsets = {}; // bytes
    Core::Types::Ref<IndexBuffer> indexBuffer;
    Core::Types::Ref<MaterialResource> material;
    Core::Types::Ref<Texture> textures[ItemTextureCount];
    ParameterBlock parameters[ParameterSlotCount]; // by ParameterSlot

    BlendRecord blend[ColorTargetCount];
    Scissor scissor;
    Compare depthCompare = Compare::Off;
    bool depthWrite = false;
    float depthBias = 0, slopeScaledDepthBias = 0;
    StencilState stencil;
    bool frontCounterClockwise = false;
    CullMode cull = CullMode::None;

    ParameterBlock& GetParameters(ParameterSlot slot) { return parameters[uint32_t(slot)]; }
    bool HasParameters() const {
        return std::ranges::any_of(parameters, [](const ParameterBlock& block) { return block.size != 0; });
    }
    friend bool operator==(const DrawState&, const DrawState&) = default;
};

struct DrawRange {
    uint32_t vertexCount = 0, firstVertex = 0; // the first vertex is added to every index
    uint32_t indexCount = 0, firstIndex = 0;   // no indices: the vertices in their order
    friend bool operator==(const DrawRange&, const DrawRange&) = default;
};

struct DrawItem {
    DrawState state;
    DrawRange range;
    Core::Types::Composite::Matrix4f model;
    uint32_t firstCopy = 0, copyCount = 0; // the same again, at places that the list keeps
};

/// Draws that share a view. A sorted list may be drawn in any order, those without parameters first; an instanced one
/// merges equal neighbours.
struct DrawListCommand {
    static constexpr uint32_t MaximumCount = 512; ///< of items and copies together

    Core::Types::Ref<LightResources> lights;
    bool sorted = false, instanced = false;
    Core::Types::Composite::Matrix4f view, projection;
    std::vector<DrawItem> items;
    std::vector<Core::Types::Composite::Matrix4f> copies;
};

enum class LoadAction : uint8_t { Keep, Clear = 2 };

/// The targets of one pass. Everything is cleared unless the caller says otherwise.
struct OutputDescriptor {
    struct Color {
        Core::Types::Ref<Texture> texture = {};
        Core::Types::Ref<Texture> resolveTarget = {}; // gets the finished picture of a multisampled texture
        uint32_t slice = 0;                           // of an array; faces of a cube array count one by one
        LoadAction load = LoadAction::Clear;
        Core::Types::Composite::Vector4f clear = {0, 0, 0, 1};
    };
    Color color[DrawState::ColorTargetCount];

    struct Depth {
        Core::Types::Ref<Texture> texture = {};
        LoadAction load = LoadAction::Clear;
        float clear = 1;
    } depth;

    /// The same texture as depth, or one in its place.
    struct Stencil {
        Core::Types::Ref<Texture> texture = {};
        LoadAction load = LoadAction::Clear;
        uint8_t clear = 0;
    } stencil;

    /// Fragment programs write these at any place, as images.
    struct Image {
        Core::Types::Ref<Texture> texture = {};
        LoadAction load = LoadAction::Clear;
        uint32_t clear[4] = {};
    } images[2];
};

} // namespace UI::Gx::Gpu
