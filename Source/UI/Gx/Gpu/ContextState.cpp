/*
 * Brings OpenGL from the state of the last draw to that of the next, with calls for the parts that
 * differ. Context::Apply compares the new DrawState with the one applied_ points at and hands
 * every differing group to a helper, which turns our codes into OpenGL's through the tables at the
 * top. With applied_ null it takes nothing as known and sets nearly everything. Samplers and the
 * vertex layout have caches of their own, boundSamplers_ and boundLayout_, which hold even when
 * applied_ is null, so nothing else may change those bindings without updating them.
 */
#include "UI/Gx/Gpu/Context.h"
#include "UI/Gx/Gpu/OpenGl.h"

#include <algorithm>

namespace UI::Gx::Gpu {

namespace {

// Indexed by BlendOperation. Off is 0 and GL_NONE merely holds its place, so that Add, which is 1,
// finds GL_FUNC_ADD.
constexpr GLenum BlendOperations[] = {GL_NONE, GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX};
// In the order of BlendFactor, where destination alpha comes before destination colour:
// InverseSourceAlpha is 5 and finds GL_ONE_MINUS_SRC_ALPHA.
constexpr GLenum BlendFactors[] = {GL_ZERO,
                                   GL_ONE,
                                   GL_SRC_COLOR,
                                   GL_ONE_MINUS_SRC_COLOR,
                                   GL_SRC_ALPHA,
                                   GL_ONE_MINUS_SRC_ALPHA,
                                   GL_DST_ALPHA,
                                   GL_ONE_MINUS_DST_ALPHA,
                                   GL_DST_COLOR,
                                   GL_ONE_MINUS_DST_COLOR,
                                   GL_SRC_ALPHA_SATURATE};
// Off and Always both give GL_ALWAYS, so a test that has to stay enabled with Off lets everything
// pass.
constexpr GLenum Compares[] = {GL_ALWAYS,  GL_ALWAYS, GL_NOTEQUAL, GL_LESS, GL_LEQUAL,
                               GL_GREATER, GL_GEQUAL, GL_EQUAL,    GL_NEVER};
// StencilOperation starts at 1, hence the unused entry in front.
constexpr GLenum StencilOperations[] = {GL_NONE, GL_KEEP,   GL_ZERO,      GL_REPLACE,  GL_INCR,
                                        GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};

// The enumerator's value is the index and isn't checked, so a new enumerator needs its entry at
// the same place in the table.
template<class T>
GLenum Translate(std::span<const GLenum> table, T code) {
    return table[size_t(code)];
}

void SetEnabled(GLenum capability, bool enabled) {
    enabled ? glEnable(capability) : glDisable(capability);
}

// The colour operation alone decides whether the target blends. Equations and factors are left as
// they were when it is off, because a later record that blends differs from this one and sets them
// all.
void ApplyBlend(uint32_t target, const BlendRecord& blend) {
    if (blend.colorOperation == BlendOperation::Off) {
        glDisablei(GL_BLEND, target);
        return;
    }
    glEnablei(GL_BLEND, target);
    glBlendEquationSeparatei(target, Translate(BlendOperations, blend.colorOperation),
                             Translate(BlendOperations, blend.alphaOperation));
    glBlendFuncSeparatei(target, Translate(BlendFactors, blend.sourceColor),
                         Translate(BlendFactors, blend.destinationColor), Translate(BlendFactors, blend.sourceAlpha),
                         Translate(BlendFactors, blend.destinationAlpha));
}

void ApplyScissor(const Scissor& scissor) {
    SetEnabled(GL_SCISSOR_TEST, scissor.enabled);
    if (scissor.enabled) {
        // OpenGL refuses a negative size and would keep the old rectangle. A width of -20 becomes
        // 0 instead, and an empty rectangle lets nothing through.
        glScissor(scissor.x, scissor.y, std::max(scissor.width, 0), std::max(scissor.height, 0));
    }
}

void ApplyDepth(Compare compare, bool write) {
    // OpenGL writes no depth while the test is disabled. Off with write therefore enables the test
    // with GL_ALWAYS: every fragment passes and leaves its depth.
    SetEnabled(GL_DEPTH_TEST, compare != Compare::Off || write);
    glDepthFunc(Translate(Compares, compare));
    glDepthMask(write);
}

void ApplyStencil(const StencilState& stencil) {
    SetEnabled(GL_STENCIL_TEST, stencil.enabled);
    // Sets the mask for both faces at once. Like the depth mask, it also limits clears, not just
    // draws.
    glStencilMask(stencil.writeMask);
    const std::pair<GLenum, const StencilFace&> faces[] = {{GL_FRONT, stencil.front}, {GL_BACK, stencil.back}};
    for (const auto& [side, face] : faces) {
        glStencilFuncSeparate(side, Translate(Compares, face.compare), stencil.reference, stencil.readMask);
        glStencilOpSeparate(side, Translate(StencilOperations, face.stencilFail),
                            Translate(StencilOperations, face.depthFail), Translate(StencilOperations, face.pass));
    }
}

void ApplyBias(const DrawState& state) {
    // Drops the fraction towards zero: 1.75 becomes 1, and 0.5 becomes 0, which without a slope
    // leaves the offset disabled.
    float bias = std::trunc(state.depthBias);
    SetEnabled(GL_POLYGON_OFFSET_FILL, bias != 0 || state.slopeScaledDepthBias != 0);
    glPolygonOffset(state.slopeScaledDepthBias, bias);
}

void ApplyFaces(bool frontCounterClockwise, CullMode cull) {
    // Matters without culling too, since the winding also selects which of the two stencil faces
    // applies.
    glFrontFace(frontCounterClockwise ? GL_CCW : GL_CW);
    SetEnabled(GL_CULL_FACE, cull != CullMode::None);
    glCullFace(cull == CullMode::Front ? GL_FRONT : GL_BACK);
}

} // namespace

// The primitive kind is not compared here because OpenGL takes it as an argument of the draw call.
// The state is remembered by address, so it must stay alive and unchanged until the next Apply, or
// applied_ must be reset first.
void Context::Apply(const DrawState& state) {
    const DrawState* last = applied_;
    auto changed = [&](auto... members) { return !last || ((state.*members != last->*members) || ...); };

    if (changed(&DrawState::vertexProgram, &DrawState::fragmentProgram)) ApplyPrograms(state);
    if (changed(&DrawState::vertexBuffer, &DrawState::vertexOffsets)) ApplyVertices(state);
    if (changed(&DrawState::indexBuffer)) {
        // The index buffer is part of the vertex array object; 0 detaches it.
        glVertexArrayElementBuffer(vertexArray_, state.indexBuffer ? state.indexBuffer->GetName() : 0);
    }
    // A draw without a material leaves the last one bound. The next draw that has one differs from
    // null and binds it again.
    if (changed(&DrawState::material) && state.material) ApplyMaterial(*state.material);
    for (uint32_t i = 0; i < ItemTextureCount; ++i) {
        // With no last state, a null texture is skipped on the assumption that its unit is empty.
        // Whoever resets applied_ must have unbound these units, or an old texture would stay
        // visible to the shader.
        if (last ? state.textures[i] == last->textures[i] : !state.textures[i]) continue;
        glBindTextureUnit(uint32_t(TextureUnit::Item0) + i, state.textures[i] ? state.textures[i]->GetName() : 0);
    }
    for (uint32_t i = 0; i < ParameterSlotCount; ++i) {
        // Blocks compare by address and size, not by content: equal bytes at two addresses are
        // written twice. Without a last state even empty slots are bound, so that they read zeros.
        if (!last || state.parameters[i] != last->parameters[i]) ApplyParameters(ParameterSlot(i), state.parameters[i]);
    }

    for (uint32_t i = 0; i < DrawState::ColorTargetCount; ++i) {
        if (!last || state.blend[i] != last->blend[i]) ApplyBlend(i, state.blend[i]);
    }
    if (changed(&DrawState::scissor)) ApplyScissor(state.scissor);
    if (changed(&DrawState::depthCompare, &DrawState::depthWrite)) ApplyDepth(state.depthCompare, state.depthWrite);
    if (changed(&DrawState::stencil)) ApplyStencil(state.stencil);
    if (changed(&DrawState::depthBias, &DrawState::slopeScaledDepthBias)) ApplyBias(state);
    if (changed(&DrawState::frontCounterClockwise, &DrawState::cull)) {
        ApplyFaces(state.frontCounterClockwise, state.cull);
    }
    applied_ = &state;
}

// Needs a vertex program. The fragment program may be null, and 0 then empties that stage so that
// the previous one doesn't go on running.
void Context::ApplyPrograms(const DrawState& state) {
    glUseProgramStages(pipeline_, GL_VERTEX_SHADER_BIT, state.vertexProgram->GetName());
    glUseProgramStages(pipeline_, GL_FRAGMENT_SHADER_BIT, state.fragmentProgram ? state.fragmentProgram->GetName() : 0);
    for (const Shader* shader : {state.vertexProgram.Get(), state.fragmentProgram.Get()}) {
        if (!shader) continue;
        for (auto [unit, kind] : shader->GetSamplers()) BindSampler(unit, kind);
    }
}

void Context::ApplyVertices(const DrawState& state) {
    if (!state.vertexBuffer) return;
    const VertexElementDescriptor& layout = state.vertexBuffer->GetLayout();
    for (uint32_t stream = 0; stream < VertexElementDescriptor::StreamCount; ++stream) {
        // A stream with stride 0 is passed over and its binding point stays as it was.
        if (layout.strides[stream] == 0) continue;
        glVertexArrayVertexBuffer(vertexArray_, stream, state.vertexBuffer->GetName(), state.vertexOffsets[stream],
                                  layout.strides[stream]);
    }
    // Formats depend on the layout alone. Two meshes with equal layouts differ just in the buffers
    // and offsets bound above, and end here.
    if (layout == boundLayout_) return;
    boundLayout_ = layout;
    for (uint32_t location = 0; location < VertexSemanticCount; ++location) {
        const VertexElementDescriptor::Element& element = layout.elements[location];
        // Without this, an attribute that the new layout lacks would still be fetched in the
        // format of the old one.
        if (element.componentCount == 0) {
            glDisableVertexArrayAttrib(vertexArray_, location);
            continue;
        }
        glVertexArrayAttribFormat(vertexArray_, location, element.componentCount, GL_FLOAT, false, element.offset);
        glVertexArrayAttribBinding(vertexArray_, location, element.stream);
        glEnableVertexArrayAttrib(vertexArray_, location);
    }
}

// Both stages read the same constants, each through its own binding point. Pixelated sampling wins
// over the anisotropic setting, and a change of that setting reaches the units when a material is
// next applied.
void Context::ApplyMaterial(const MaterialResource& material) {
    glBindBufferBase(GL_UNIFORM_BUFFER, uint32_t(VertexBlock::Material), material.constants->GetName());
    glBindBufferBase(GL_UNIFORM_BUFFER, uint32_t(FragmentBlock::Material), material.constants->GetName());
    SamplerKind sampler = material.sampling == MaterialResource::Sampling::Pixelated ? SamplerKind::PixelatedMaterial
                          : anisotropicMaterials_                                    ? SamplerKind::AnisotropicMaterial
                                                                                     : SamplerKind::Material;
    for (uint32_t i = 0; i < MaterialTextureCount; ++i) {
        uint32_t unit = uint32_t(TextureUnit::BaseColor) + i;
        // A missing texture unbinds the unit, or that of the previous material would show through.
        glBindTextureUnit(unit, material.textures[i] ? material.textures[i]->GetName() : 0);
        BindSampler(unit, sampler);
    }
}

void Context::ApplyParameters(ParameterSlot slot, const ParameterBlock& block) {
    // Shaders may declare more than the block has, and that reads 0.
    const auto [binding, size] = ParameterBindings[uint32_t(slot)];
    // An empty block uploads nothing and points at the stream's zeros. The slot's full size is
    // bound either way: a block of 48 bytes in a slot of 256 still binds 256.
    const uint32_t place = block.size ? stream_.Write({block.data, block.size}, size) : Stream::Zeros;
    glBindBufferRange(GL_UNIFORM_BUFFER, binding, stream_.GetName(), place, size);
}

// Programs and materials both choose samplers through here, so the cache sees either's choice. It
// starts at 0, which is also what a new context has bound.
void Context::BindSampler(uint32_t unit, SamplerKind kind) {
    uint32_t sampler = samplers_[uint32_t(kind)];
    if (boundSamplers_[unit] == sampler) return;
    boundSamplers_[unit] = sampler;
    glBindSampler(unit, sampler);
}

} // namespace UI::Gx::Gpu
