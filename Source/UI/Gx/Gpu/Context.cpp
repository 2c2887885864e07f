/*
 * Carries out recorded drawing with OpenGL. BeginOutput finishes the previous output, attaches the
 * new targets and clears them; each Draw then puts the view and the model matrices into a shared
 * stream buffer, orders the items and merges equal neighbours into instanced draws. EndOutput
 * resolves the targets and lets go of them. One framebuffer, vertex array and program pipeline
 * stay bound throughout, and applied_ is reset wherever bindings can no longer be relied on.
 */
#include "UI/Gx/Gpu/Context.h"

#include "UI/Gx/Gpu/OpenGl.h"

#include <algorithm>
#include <array>
#include <tuple>

namespace UI::Gx::Gpu {

using Core::Types::Composite::Matrix4f;

namespace {

/// Streams of the draw's vertices come first.
constexpr uint32_t TransformStream = VertexElementDescriptor::StreamCount;

struct SamplerDescription {
    GLenum minification, magnification, wrap;
    float anisotropy;
};

/// By SamplerKind.
constexpr SamplerDescription SamplerDescriptions[] = {
    {GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE, 1},
    {GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_REPEAT, 1},
    {GL_NEAREST_MIPMAP_NEAREST, GL_NEAREST, GL_CLAMP_TO_EDGE, 1},
    {GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE, 16},
    {GL_NEAREST_MIPMAP_LINEAR, GL_NEAREST, GL_REPEAT, 1},
    {GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_CLAMP_TO_BORDER, 1},
    {GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_CLAMP_TO_BORDER, 16},
    {GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_REPEAT, 1},
    {GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_REPEAT, 16},
    {GL_LINEAR_MIPMAP_LINEAR, GL_NEAREST, GL_REPEAT, 1},
};

// The border colour matters only with GL_CLAMP_TO_BORDER, where reads outside the texture give
// opaque black. An anisotropy of 1 means none.
GLuint CreateSampler(const SamplerDescription& description) {
    GLuint sampler;
    glCreateSamplers(1, &sampler);
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, description.minification);
    glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, description.magnification);
    for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R}) {
        glSamplerParameteri(sampler, axis, description.wrap);
    }
    glSamplerParameterf(sampler, GL_TEXTURE_MAX_ANISOTROPY, description.anisotropy);
    const float border[] = {0, 0, 0, 1};
    glSamplerParameterfv(sampler, GL_TEXTURE_BORDER_COLOR, border);
    return sampler;
}

void BindTexture(TextureUnit unit, const Texture* texture) {
    glBindTextureUnit(uint32_t(unit), texture ? texture->GetName() : 0);
}

/// Level 0 of the texture, or of its slice.
void Attach(GLuint framebuffer, GLenum attachment, const Texture* texture, uint32_t slice) {
    if (!texture) {
        glNamedFramebufferTexture(framebuffer, attachment, 0, 0);
    } else if (texture->GetKind() == TextureKind::Plain) {
        glNamedFramebufferTexture(framebuffer, attachment, texture->GetName(), 0);
    } else {
        glNamedFramebufferTextureLayer(framebuffer, attachment, texture->GetName(), 0, slice);
    }
}

} // namespace

Context::Context(Device& device)
    : device_(&device)
    , stream_(device) {
    Device::Scope scope(device);
    glCreateProgramPipelines(1, &pipeline_);
    glBindProgramPipeline(pipeline_);
    glCreateFramebuffers(1, &framebuffer_);
    glCreateFramebuffers(1, &resolveFramebuffer_);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    // Created in the table's order, so a SamplerKind is also the index into samplers_.
    for (const SamplerDescription& description : SamplerDescriptions) samplers_.push_back(CreateSampler(description));

    glCreateVertexArrays(1, &vertexArray_);
    glBindVertexArray(vertexArray_);
    glVertexArrayVertexBuffer(vertexArray_, TransformStream, stream_.GetName(), 0, sizeof(Matrix4f));
    // Divisor 1 moves on by one matrix for each instance instead of each vertex. It also makes a
    // draw's base instance choose the first matrix, which DrawInstances relies on.
    glVertexArrayBindingDivisor(vertexArray_, TransformStream, 1);
    // An attribute holds four floats at most, so a matrix takes four locations in a row, at bytes
    // 0, 16, 32 and 48.
    for (uint32_t row = 0; row < 4; ++row) {
        uint32_t location = TransformLocation + row;
        glVertexArrayAttribFormat(vertexArray_, location, 4, GL_FLOAT, false, row * 16);
        glVertexArrayAttribBinding(vertexArray_, location, TransformStream);
        glEnableVertexArrayAttrib(vertexArray_, location);
    }
}

Context::~Context() {
    Device::Scope scope(*device_);
    glDeleteSamplers(GLsizei(samplers_.size()), samplers_.data());
    glDeleteVertexArrays(1, &vertexArray_);
    const GLuint framebuffers[] = {framebuffer_, resolveFramebuffer_};
    glDeleteFramebuffers(2, framebuffers);
    glDeleteProgramPipelines(1, &pipeline_);
}

void Context::BeginOutput(const OutputDescriptor& output) {
    // Comes first, because resolving still needs the old attachments, output_, width_ and height_.
    EndOutput();
    output_ = output;
    // What becomes a target must not be read any more.
    glBindTextures(0, TextureUnitCount, nullptr);

    const Texture* first = nullptr;
    GLenum buffers[DrawState::ColorTargetCount];
    uint32_t count = 0;
    for (uint32_t i = 0; i < DrawState::ColorTargetCount; ++i) {
        const Texture* texture = output.color[i].texture.Get();
        Attach(framebuffer_, GL_COLOR_ATTACHMENT0 + i, texture, output.color[i].slice);
        buffers[i] = texture ? GL_COLOR_ATTACHMENT0 + i : GL_NONE;
        // Counts up to the last slot in use, gaps included: targets in slots 0 and 2 give 3, with
        // GL_NONE in the middle.
        if (texture) count = i + 1;
        if (!first) first = texture;
    }
    glNamedFramebufferDrawBuffers(framebuffer_, count, buffers);
    // A stencil's texture takes precedence and is attached for depth as well, so a pass that only
    // tests the stencil needs no depth of its own.
    const Texture* depth = (output.stencil.texture ? output.stencil.texture : output.depth.texture).Get();
    AttachDepth(depth);
    for (const OutputDescriptor::Image& image : output.images) {
        if (!image.texture) continue;
        // Images are numbered on from the colour targets: after targets in slots 0 and 1 the first
        // image gets unit 2. An empty image slot uses up no unit.
        glBindImageTexture(count++, image.texture->GetName(), 0, false, 0, GL_READ_WRITE,
                           image.texture->GetStorageFormat());
    }

    if (!first) first = depth;
    width_ = first ? first->GetWidth() : 0;
    height_ = first ? first->GetHeight() : 0;
    SetViewport(0, 0, float(width_), float(height_));
    Clear();
}

// A format without stencil bits can't be attached as stencil; the framebuffer would be incomplete.
// Null detaches what an earlier output left there.
void Context::AttachDepth(const Texture* texture) {
    bool hasStencil = texture && texture->GetFormat() == TextureFormat::Depth32FloatStencil8;
    Attach(framebuffer_, GL_DEPTH_ATTACHMENT, texture, 0);
    Attach(framebuffer_, GL_STENCIL_ATTACHMENT, hasStencil ? texture : nullptr, 0);
}

void Context::Clear() {
    // Clearing honours these.
    glDisable(GL_SCISSOR_TEST);
    glDepthMask(true);
    glStencilMask(0xFF);
    for (uint32_t i = 0; i < DrawState::ColorTargetCount; ++i) {
        const OutputDescriptor::Color& color = output_.color[i];
        if (!color.texture || color.load != LoadAction::Clear) continue;
        TextureFormat format = color.texture->GetFormat();
        // Integer targets need the integer clear, as the result of the float one is undefined for
        // them. Only x is used, cut to a whole number.
        if (format == TextureFormat::R32Uint || format == TextureFormat::R8Uint) {
            const GLuint value[] = {GLuint(color.clear.x), 0, 0, 0};
            glClearNamedFramebufferuiv(framebuffer_, GL_COLOR, i, value);
        } else {
            glClearNamedFramebufferfv(framebuffer_, GL_COLOR, i, &color.clear.x);
        }
    }
    if (output_.depth.texture && output_.depth.load == LoadAction::Clear) {
        glClearNamedFramebufferfv(framebuffer_, GL_DEPTH, 0, &output_.depth.clear);
    }
    if (output_.stencil.texture && output_.stencil.load == LoadAction::Clear) {
        GLint value = output_.stencil.clear;
        glClearNamedFramebufferiv(framebuffer_, GL_STENCIL, 0, &value);
    }
    // Images aren't attached to the framebuffer, so they are cleared by name.
    for (const OutputDescriptor::Image& image : output_.images) {
        if (!image.texture || image.load != LoadAction::Clear) continue;
        glClearTexImage(image.texture->GetName(), 0, GL_RED_INTEGER, GL_UNSIGNED_INT, image.clear);
    }
}

// Hands the commands to the card and returns, whereas Finish waits until they are done.
void Context::Flush() {
    glFlush();
}

void Context::Finish() {
    glFinish();
}

void Context::EndOutput() {
    applied_ = nullptr;
    // Writes to images aren't ordered with later reads by themselves, unlike those to attachments.
    if (output_.images[0].texture || output_.images[1].texture) glMemoryBarrier(GL_ALL_BARRIER_BITS);
    for (uint32_t i = 0; i < DrawState::ColorTargetCount; ++i) {
        const Texture* target = output_.color[i].resolveTarget.Get();
        if (!target) continue;
        // A blit is cut to the scissor too, which the last draw may have left on.
        glDisable(GL_SCISSOR_TEST);
        Attach(resolveFramebuffer_, GL_COLOR_ATTACHMENT0, target, 0);
        glNamedFramebufferReadBuffer(framebuffer_, GL_COLOR_ATTACHMENT0 + i);
        // Both rectangles are the same, as OpenGL demands when it resolves samples.
        glBlitNamedFramebuffer(framebuffer_, resolveFramebuffer_, 0, 0, width_, height_, 0, 0, width_, height_,
                               GL_COLOR_BUFFER_BIT, GL_NEAREST);
        Attach(resolveFramebuffer_, GL_COLOR_ATTACHMENT0, nullptr, 0);
    }
    // Drops the references to the textures, and keeps a second EndOutput from resolving again.
    output_ = {};
}

void Context::SetViewport(float x, float y, float width, float height) {
    glViewportIndexedf(0, x, y, width, height);
    // The size is in whole pixels, while the scale is the viewport's share of the target: 960 of
    // 1920 gives 0.5.
    viewportSize_ = {std::trunc(width), std::trunc(height)};
    viewportScale_ = {width / float(width_), height / float(height_)};
}

// The order of steps matters. Room in the stream comes before anything is written to it, and
// sorting comes before UploadTransforms, because the loop finds each item's matrices by counting
// through order_.
void Context::Draw(const DrawListCommand& list) {
    if (list.items.empty() || width_ == 0 || !stream_.IsOpen()) return;
    PrepareStream(list);
    UploadView(list);
    if (list.lights) BindLights(*list.lights);

    order_.clear();
    for (const DrawItem& item : list.items) order_.push_back(&item);
    if (list.sorted) {
        // By names, not by addresses: the same scene is drawn the same way every time.
        auto getKey = [](const DrawItem* item) {
            const DrawState& state = item->state;
            // Items without parameters come first, then those that share a material and a vertex
            // buffer stand together, which saves bindings and lets equal ones merge.
            return std::tuple(state.HasParameters(), state.material ? state.material->constants->GetName() : 0,
                              state.vertexBuffer ? state.vertexBuffer->GetName() : 0);
        };
        // Stable, so that items with equal keys keep the order in which they were recorded.
        std::ranges::stable_sort(order_, {}, getKey);
    }

    uint32_t transform = UploadTransforms(list);
    for (size_t i = 0; i < order_.size();) {
        const DrawItem& item = *order_[i];
        uint32_t count = 0;
        // An item stands for itself and its copies. One with two copies, followed by an equal one
        // with none, gives a single draw of 4 instances. Without instancing the loop ends after
        // one item, but its copies are still drawn together.
        do count += 1 + order_[i++]->copyCount;
        while (list.instanced && i < order_.size() && order_[i]->range == item.range && order_[i]->state == item.state);
        if (item.state.vertexProgram) {
            Apply(item.state);
            DrawInstances(item, count, transform);
        }
        // Also after an item that has no vertex program, since its matrices were uploaded like the
        // others.
        transform += count;
    }
}

void Context::PrepareStream(const DrawListCommand& list) {
    // The most a list can take: the view, every kind of parameter block for each item, and a
    // matrix for each item and each copy.
    constexpr auto GetRoom = [](size_t items, size_t copies) {
        uint32_t parameters = 0;
        for (const ParameterBinding& binding : ParameterBindings) parameters += Stream::GetRoom(binding.size);
        return Stream::GetRoom(sizeof(ViewDataConstantBuffer)) + uint32_t(items) * parameters +
               Stream::GetRoom(uint32_t((items + copies) * sizeof(Matrix4f)));
    };
    // So a list of the greatest length, without copies, fits into one part of the stream.
    static_assert(GetRoom(DrawListCommand::MaximumCount, 0) <= Stream::PartSize);
    if (!stream_.Prepare(GetRoom(list.items.size(), list.copies.size()))) return;
    // So the next draw binds everything anew, as in a new pass.
    applied_ = nullptr;
    glBindTextures(uint32_t(TextureUnit::Item0), ItemTextureCount, nullptr);
}

void Context::UploadView(const DrawListCommand& list) {
    ViewDataConstantBuffer data;
    data.view = list.view;
    data.projection = list.projection;
    // Vectors are rows here, so the view is applied first and stands on the left.
    data.viewProjectionInverse = list.view * list.projection;
    data.viewProjectionInverse.Invert();
    data.projectionInverse = list.projection;
    data.projectionInverse.Invert();
    Matrix4f camera = list.view;
    camera.Invert();
    // The inverse of the view places the camera in the world, and its last row is the camera's
    // position.
    data.cameraPosition = {camera[12], camera[13], camera[14], 1};
    data.viewportSize = viewportSize_;
    data.viewportScale = viewportScale_;
    const uint32_t place = stream_.Write(std::as_bytes(std::span(&data, 1)), sizeof data);
    // Both stages read the same bytes, but each has its own binding number for the block.
    for (uint32_t binding : {uint32_t(VertexBlock::ViewData), uint32_t(FragmentBlock::ViewData)}) {
        glBindBufferRange(GL_UNIFORM_BUFFER, binding, stream_.GetName(), place, sizeof data);
    }
}

void Context::BindLights(const LightResources& lights) {
    BindTexture(TextureUnit::LightBeam, lights.beamImages.Get());
    BindTexture(TextureUnit::LightIntensity, lights.beamIntensities.Get());
    BindTexture(TextureUnit::ShadowMapArray, lights.shadowMaps.Get());
    auto bind = [](GLenum target, uint32_t binding, const Buffer* buffer) {
        // A missing buffer binds 0, so the one from an earlier list doesn't stay in its place.
        glBindBufferBase(target, binding, buffer ? buffer->GetName() : 0);
    };
    bind(GL_UNIFORM_BUFFER, uint32_t(VertexBlock::Lights), lights.lights.Get());
    bind(GL_UNIFORM_BUFFER, uint32_t(FragmentBlock::Lights), lights.lights.Get());
    const std::pair<StorageBinding, const Buffer*> buffers[] = {
        {StorageBinding::ApertureData, lights.apertureData.Get()},
        {StorageBinding::ApertureColorData, lights.apertureColorData.Get()},
        {StorageBinding::ApertureShapeData, lights.apertureShapeData.Get()},
        {StorageBinding::ClusterTileData, lights.clusterTileData.Get()},
        {StorageBinding::ClusterLightIndexList, lights.clusterLightIndexList.Get()},
        {StorageBinding::ReverseIndexMapping, lights.reverseIndexMapping.Get()},
    };
    for (auto [binding, buffer] : buffers) bind(GL_SHADER_STORAGE_BUFFER, uint32_t(binding), buffer);
}

// Writes the matrices in the order of drawing, each item's own followed by its copies, and returns
// the index of the first one in the stream buffer.
uint32_t Context::UploadTransforms(const DrawListCommand& list) {
    std::array<Matrix4f, DrawListCommand::MaximumCount> transforms;
    uint32_t count = 0;
    for (const DrawItem* item : order_) {
        transforms[count++] = item->model;
        std::copy_n(list.copies.begin() + item->firstCopy, item->copyCount, transforms.begin() + count);
        count += item->copyCount;
    }
    static_assert(Stream::Alignment % sizeof(Matrix4f) == 0);
    const uint32_t size = count * sizeof(Matrix4f);
    // From bytes to matrices: place 512 is index 8. The assertion above makes the division exact,
    // as places in the stream are aligned.
    return stream_.Write(std::as_bytes(std::span(transforms)).first(size), size) / sizeof(Matrix4f);
}

void Context::DrawInstances(const DrawItem& item, uint32_t count, uint32_t firstInstance) {
    ++drawCount_;
    constexpr GLenum Modes[] = {GL_NONE, GL_TRIANGLES, GL_TRIANGLE_STRIP, GL_LINES};
    GLenum mode = Modes[uint32_t(item.state.primitive)];
    const DrawRange& range = item.range;
    // Without indices the vertices are drawn in sequence. With them, firstVertex is added to each
    // index instead.
    if (range.indexCount == 0) {
        glDrawArraysInstancedBaseInstance(mode, range.firstVertex, range.vertexCount, count, firstInstance);
    } else if (const IndexBuffer* indices = item.state.indexBuffer.Get()) {
        bool wide = indices->GetFormat() == IndexFormat::Bits32;
        // OpenGL wants the offset in bytes: index 6 is at 12 with 16 bits and at 24 with 32. It is
        // widened before multiplying so that a large index doesn't overflow.
        auto offset = reinterpret_cast<const void*>(uintptr_t(range.firstIndex) * (wide ? 4 : 2));
        glDrawElementsInstancedBaseVertexBaseInstance(mode, range.indexCount,
                                                      wide ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT, offset, count,
                                                      range.firstVertex, firstInstance);
    }
}

} // namespace UI::Gx::Gpu
