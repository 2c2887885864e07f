/*
 * Creates, fills and frees buffers on the card. A constructor can't return null, so a failed one
 * leaves the name at 0, and the Create methods turn such an object into null through OrNull.
 */
#include "UI/Gx/Gpu/Buffer.h"

#include "UI/Gx/Gpu/OpenGl.h"

namespace UI::Gx::Gpu {

using Core::Types::Ref;

namespace {

template<class T>
Ref<T> OrNull(Ref<T> buffer) {
    return buffer->GetName() ? buffer : nullptr;
}

} // namespace

Buffer::Buffer(Device& device, uint32_t size, const void* data)
    : device_(&device)
    , size_(size) {
    if (size == 0) return;
    Device::Scope scope(device);
    glCreateBuffers(1, &name_);
    // The storage's size is fixed from here on. The flag is what permits Write to change the bytes
    // later.
    glNamedBufferStorage(name_, size, data, GL_DYNAMIC_STORAGE_BIT);
    // Lack of memory shows up only as an error here, not in the name, which is already set. It
    // goes back to 0 so that OrNull and the destructor see that there is no buffer.
    if (glGetError() == GL_NO_ERROR) return;
    glDeleteBuffers(1, &name_);
    name_ = 0;
}

Ref<Buffer> Buffer::Create(Device& device, uint32_t size, const void* data) {
    return OrNull(Ref<Buffer>(new Buffer(device, size, data)));
}

Buffer::~Buffer() {
    if (name_) device_->Release(Device::ObjectKind::Buffer, name_);
}

bool Buffer::Write(const void* data, uint32_t size, uint32_t offset) {
    // Added in 64 bits: in 32, an offset of 4294967295 and a size of 2 would wrap to 1 and pass.
    if (uint64_t(offset) + size > size_) return false;
    Device::Scope scope(*device_);
    glNamedBufferSubData(name_, offset, size, data);
    return true;
}

VertexBuffer::VertexBuffer(Device& device, const VertexElementDescriptor& layout, uint32_t size, const void* data)
    : Buffer(device, size, data)
    , layout_(layout) {}

Ref<VertexBuffer> VertexBuffer::Create(Device& device, const VertexElementDescriptor& layout, uint32_t size,
                                       const void* data) {
    return OrNull(Ref<VertexBuffer>(new VertexBuffer(device, layout, size, data)));
}

IndexBuffer::IndexBuffer(Device& device, IndexFormat format, uint32_t size, const void* data)
    : Buffer(device, size, data)
    , format_(format) {}

Ref<IndexBuffer> IndexBuffer::Create(Device& device, IndexFormat format, uint32_t size, const void* data) {
    return OrNull(Ref<IndexBuffer>(new IndexBuffer(device, format, size, data)));
}

} // namespace UI::Gx::Gpu
