#pragma once

#include "UI/Gx/Gpu/Device.h"
#include "UI/Gx/Gpu/ShaderInterface.h"

#include <span>

namespace UI::Gx::Gpu {

/// Memory that shaders read. All operations enter the device.
class Buffer : public Core::ReferenceCounted {
  public:
    /// Without data the contents are undefined. Null when the size is 0 or there is no memory.
    static Core::Types::Ref<Buffer> Create(Device& device, uint32_t size, const void* data = nullptr);
    ~Buffer() override;

    uint32_t GetName() const { return name_; }
    uint32_t GetSize() const { return size_; }

    /// Draws recorded earlier see the old bytes. False, with nothing written, when the range isn't within the buffer.
    bool Write(const void* data, uint32_t size, uint32_t offset = 0);

  protected:
    Buffer(Device& device, uint32_t size, const void* data);

  private:
    Core::Types::Ref<Device> device_;
    uint32_t name_ = 0;
    uint32_t size_;
};

/// What a vertex consists of: floats, one element for each semantic. A mesh may split its vertices into streams that
/// follow each other in one buffer.
struct VertexElementDescriptor {
    static constexpr uint32_t StreamCount = 3;
    struct Element {
        uint8_t componentCount = 0; // 0 when there is no such element
        uint8_t stream = 0;
        uint16_t offset = 0;
        friend bool operator==(const Element&, const Element&) = default;
    };
    Element elements[VertexSemanticCount]; // by semantic
    uint32_t strides[StreamCount] = {};

    /// Appends an element to the stream's vertex.
    VertexElementDescriptor& Add(VertexSemantic semantic, uint8_t componentCount, uint8_t stream = 0) {
        elements[uint32_t(semantic)] = {componentCount, stream, uint16_t(strides[stream])};
        strides[stream] += componentCount * 4;
        return *this;
    }
    friend bool operator==(const VertexElementDescriptor&, const VertexElementDescriptor&) = default;
};

class VertexBuffer final : public Buffer {
  public:
    static Core::Types::Ref<VertexBuffer> Create(Device& device, const VertexElementDescriptor& layout, uint32_t size,
                                                 const void* data = nullptr);
    const VertexElementDescriptor& GetLayout() const { return layout_; }

  private:
    VertexBuffer(Device& device, const VertexElementDescriptor& layout, uint32_t size, const void* data);
    VertexElementDescriptor layout_;
};

enum class IndexFormat : uint8_t { Bits16, Bits32 };

class IndexBuffer final : public Buffer {
  public:
    static Core::Types::Ref<IndexBuffer> Create(Device& device, IndexFormat format, uint32_t size,
                                                const void* data = nullptr);
    IndexFormat GetFormat() const { return format_; }

  private:
    IndexBuffer(Device& device, IndexFormat format, uint32_t size, const void* data);
    IndexFormat format_;
};

} // namespace UI::Gx::Gpu
