/*
 * Turns calls into commands of a command buffer, with draws gathered in draw lists. Each draw
 * copies the public state and model into the current list, while view, projection, lights and
 * flags hold for a whole list. Changing one of those opens a new list if the current one has
 * draws. Viewport changes, buffer writes and mipmaps are commands of their own, with a new list
 * after them, so the order of the calls is kept.
 */
#include "UI/Gx/Drawing/RenderCommandEncoder.h"

#include "Core/Types/ColourScience.h"
#include "UI/Gx/Drawing/Renderer.h"

namespace UI::Gx {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;

// The output command has to come before the first list, which draws into it. The list is made at
// once because NewDrawList and Record rely on there being a current one.
RenderCommandEncoder::RenderCommandEncoder(CommandBuffer& commandBuffer, const OutputDescriptor& output)
    : commandBuffer_(commandBuffer) {
    commandBuffer.Append(SetOutputCommand{output});
    drawList_ = &commandBuffer.NewDrawList();
}

void RenderCommandEncoder::ResetState() {
    // Copied out first, because the next line clears all parameter blocks.
    ParameterBlock global = state.GetParameters(ParameterSlot::Global);
    state = {};
    state.GetParameters(ParameterSlot::Global) = global;
    state.scissor = defaultScissor;
    state.stencil = defaultStencil;
    model = {};
}

// Carries over what holds for a list, but not its draws. The old list is read after the new one is
// added, so adding must leave earlier lists where they are in memory.
void RenderCommandEncoder::NewDrawList() {
    DrawListCommand& list = commandBuffer_.NewDrawList();
    list.lights = drawList_->lights;
    list.sorted = drawList_->sorted;
    list.instanced = drawList_->instanced;
    list.view = drawList_->view;
    list.projection = drawList_->projection;
    drawList_ = &list;
}

DrawListCommand& RenderCommandEncoder::EmptyDrawList() {
    // Looking at the items is enough: Record adds to the copies only when there is an item
    // already.
    if (!drawList_->items.empty()) NewDrawList();
    return *drawList_;
}

void RenderCommandEncoder::SortDraws() {
    DrawListCommand& list = EmptyDrawList();
    // The second flag lets Record merge equal draws. Later lists inherit both flags.
    list.sorted = list.instanced = true;
}

void RenderCommandEncoder::SetTransforms(const Matrix4f& view, const Matrix4f& projection) {
    DrawListCommand& list = EmptyDrawList();
    list.view = view;
    list.projection = projection;
}

void RenderCommandEncoder::SetViewport(float x, float y, float width, float height) {
    commandBuffer_.Append(SetViewportCommand{x, y, width, height});
    // Needed even when the current list is empty: that list stands before the command, so draws
    // put into it would run too early.
    NewDrawList();
}

void RenderCommandEncoder::SetVertexBufferData(Ref<VertexBuffer> buffer, std::vector<std::byte> data) {
    commandBuffer_.Append(SetVertexBufferDataCommand{std::move(buffer), std::move(data)});
    NewDrawList();
}

void RenderCommandEncoder::GenerateMipmaps(Ref<Texture> texture, uint32_t slice) {
    if (!texture) return;
    commandBuffer_.Append(GenerateMipmapsCommand{std::move(texture), slice});
    NewDrawList();
}

void RenderCommandEncoder::SetVertexData(const VertexElementDescriptor& layout, const void* data, uint32_t size) {
    state.vertexBuffer = commandBuffer_.GetRenderer().CreateVertexBuffer(layout, size, data);
    // Offsets chosen for an earlier buffer would point to the wrong place in this new one.
    state.vertexOffsets = {};
}

// The source factor serves colour and alpha alike; only the destination factors differ. The last
// record multiplies the target's colour by the source's and leaves the target's alpha as it is.
void RenderCommandEncoder::SetBlendState(Blending blending) {
    using enum BlendFactor;
    auto add = [](BlendFactor source, BlendFactor color, BlendFactor alpha) {
        return BlendRecord{.colorOperation = BlendOperation::Add,
                           .alphaOperation = BlendOperation::Add,
                           .sourceColor = source,
                           .sourceAlpha = source,
                           .destinationColor = color,
                           .destinationAlpha = alpha};
    };
    // By Blending.
    const BlendRecord records[] = {BlendRecord(), add(One, One, One), add(SourceAlpha, One, One),
                                   add(SourceAlpha, InverseSourceAlpha, InverseSourceAlpha),
                                   add(Zero, SourceColor, One)};
    // The value of the enum is the index, so the records must stay in its order.
    std::ranges::fill(state.blend, records[size_t(blending)]);
}

void RenderCommandEncoder::Record(PrimitiveKind primitive, const DrawRange& range) {
    // Items and copies count together towards the limit. A fresh list has no items, so the draw
    // that opens it can't be merged with an earlier one.
    if (drawList_->items.size() + drawList_->copies.size() == DrawListCommand::MaximumCount) NewDrawList();
    state.primitive = primitive;
    auto& items = drawList_->items;
    auto& copies = drawList_->copies;
    // Only the draw just before is compared, so equal draws merge when they follow each other. The
    // model isn't compared, as it is what may differ between copies.
    if (drawList_->instanced && !items.empty() && items.back().range == range && items.back().state == state) {
        ++items.back().copyCount;
        copies.push_back(model);
        return;
    }
    // The first model stays in the item; the last value is where its further models begin. Draws
    // A, A, A, B leave two models in copies, and B's item starts at 2.
    items.push_back({state, range, model, uint32_t(copies.size())});
}

void RenderCommandEncoder::Draw(PrimitiveKind primitive, uint32_t vertexCount, uint32_t firstVertex) {
    Record(primitive, {.vertexCount = vertexCount, .firstVertex = firstVertex});
}

void RenderCommandEncoder::DrawIndexed(PrimitiveKind primitive, uint32_t indexCount, uint32_t firstIndex,
                                       uint32_t baseVertex) {
    Record(primitive, {.firstVertex = baseVertex, .indexCount = indexCount, .firstIndex = firstIndex});
}

void RenderCommandEncoder::SetColorParameters(Core::Types::Color color, int32_t a, int32_t b) {
    Vector3f linear =
        Core::Types::ColourScience::SrgbDecode(Vector3f{float(color.red), float(color.green), float(color.blue)} / 255);
    struct {
        Vector4f color;
        int32_t a, b;
    } block = {{linear.x, linear.y, linear.z, float(color.alpha) / 255}, a, b};
    SetParameters(ParameterSlot::Fragment0, block);
}

uint32_t RenderCommandEncoder::SetFragmentParameterGrid(uint32_t columns, uint32_t index) {
    // With 4 columns, index 6 gives {2, 1, 5, 6} and returns 5. The number of columns must not be
    // 0.
    uint32_t row = index / columns;
    SetParameters(ParameterSlot::Fragment0, std::array{index % columns, row, columns + row, index});
    return columns + row;
}

void RenderCommandEncoder::SetPixelScaleParameters(Vector2f size, float value) {
    struct {
        Matrix4f scaling;
        float value;
    } block = {{}, value};
    if (size.x != 0 && size.y != 0) block.scaling = Matrix4f::Scaling(1 / size.x, -1 / size.y, 1);
    SetParameters(ParameterSlot::Vertex0, block);
    // Both slots refer to the one block, so it is copied into the command buffer only once.
    state.GetParameters(ParameterSlot::Fragment0) = state.GetParameters(ParameterSlot::Vertex0);
}

} // namespace UI::Gx
