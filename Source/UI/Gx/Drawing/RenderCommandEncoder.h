#pragma once

#include "UI/Gx/Drawing/CommandBuffer.h"

namespace UI::Gx {

/// Records one pass. Set up `state` and `model`, draw, change what differs, draw again: every draw takes a copy.
class RenderCommandEncoder final {
  public:
    RenderCommandEncoder(CommandBuffer& commandBuffer, const OutputDescriptor& output);
    RenderCommandEncoder(const RenderCommandEncoder&) = delete;

    DrawState state;
    Core::Types::Composite::Matrix4f model;
    // What ResetState puts into the state.
    Scissor defaultScissor;
    StencilState defaultStencil;

    /// Everything to its start, except the global parameters.
    void ResetState();

    // A draw list orders draws against everything else, so all that isn't part of a draw's state belongs to a list.
    // These open a new one, like the last except for what they change, when the last has draws.

    /// For setting the list's flags and lights.
    DrawListCommand& EmptyDrawList();
    /// The draws may run in any order, and equal ones at once.
    void SortDraws();
    void SetTransforms(const Core::Types::Composite::Matrix4f& view,
                       const Core::Types::Composite::Matrix4f& projection);
    void SetViewport(float x, float y, float width, float height);
    /// Earlier draws see the old contents.
    void SetVertexBufferData(Core::Types::Ref<VertexBuffer> buffer, std::vector<std::byte> data);
    void GenerateMipmaps(Core::Types::Ref<Texture> texture, uint32_t slice = 0);

    /// Vertices for the next draws only, in a buffer of their own.
    void SetVertexData(const VertexElementDescriptor& layout, const void* data, uint32_t size);

    /// The same for all targets.
    void SetBlendState(Blending blending);

    void Draw(PrimitiveKind primitive, uint32_t vertexCount, uint32_t firstVertex = 0);
    void DrawIndexed(PrimitiveKind primitive, uint32_t indexCount, uint32_t firstIndex = 0, uint32_t baseVertex = 0);

    /// A uniform block of the programs; it stays until it is replaced or the state is reset.
    template<class T>
    void SetParameters(ParameterSlot slot, const T& block) {
        state.GetParameters(slot) = commandBuffer_.CopyParameters(block);
    }
    // The common ones, all in place 0.

    /// {linear colour with straight alpha, a, b} for the fragment program.
    void SetColorParameters(Core::Types::Color color, int32_t a, int32_t b);
    void SetVertexParameterFloat(float value) { SetParameters(ParameterSlot::Vertex0, value); }
    void SetFragmentParameterInt(int32_t value) { SetParameters(ParameterSlot::Fragment0, value); }
    /// The place of an index in a grid, {column, row, columns + row, index}; returns columns + row.
    uint32_t SetFragmentParameterGrid(uint32_t columns, uint32_t index);
    /// {scaling by 1 / width and -1 / height, value} for both programs; no scaling when a side is 0.
    void SetPixelScaleParameters(Core::Types::Composite::Vector2f size, float value);

  private:
    void NewDrawList();
    void Record(PrimitiveKind primitive, const DrawRange& range);

    CommandBuffer& commandBuffer_;
    DrawListCommand* drawList_;
};

} // namespace UI::Gx
