#pragma once

#include "UI/Gx/Drawing/TextureCache.h"
#include "UI/Gx/Overlays/PrimitiveBuffer.h"

namespace UI::Gx {

class GlobalResources;
class RenderCommandEncoder;

/// Draws primitive buffers. Used under the render lock; each owner of an overlay has one.
class PrimitiveRenderer final {
  public:
    explicit PrimitiveRenderer(const GlobalResources& resources);

    /// Instead of colours, the buffer's numbers are drawn. A grid marks those within and outside a rectangle.
    struct Picking {
        bool marksGrid = false;
        uint32_t gridColumns = 1;
    };
    /// Draws everything by layers, in each areas before lines, and empties the buffer. The encoder has neither a state
    /// nor transforms of its own afterwards. The colour space is that of the rendering context.
    void Render(RenderCommandEncoder& encoder, PrimitiveBuffer& buffer, int32_t colorSpace = 0,
                const Picking* picking = nullptr);

  private:
    using DrawCall = PrimitiveBuffer::DrawCall;
    /// Grows as needed.
    struct VertexStream {
        VertexElementDescriptor layout;
        Core::Types::Ref<VertexBuffer> buffer;
    };

    template<class Vertex>
    void Upload(RenderCommandEncoder& encoder, VertexStream& stream, std::vector<DrawCall>& calls,
                std::vector<Vertex>& vertices);
    void ApplyStyle(RenderCommandEncoder& encoder, const PrimitiveBuffer::Style& style, const Picking* picking);

    const GlobalResources& resources_;
    TextureCache textures_;
    VertexStream lines_, triangles_;
};

} // namespace UI::Gx
