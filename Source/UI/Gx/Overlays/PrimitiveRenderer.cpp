/*
 * Draws the triangles and lines collected in a PrimitiveBuffer with as few draws and changes of
 * colour as their order allows. Upload sorts the calls of either kind, joins equal neighbours and
 * sends the vertices in the new order. Render then walks both lists side by side, one layer at a
 * time, and has ApplyStyle set up the encoder before a draw. The lists must be sorted by layer for
 * this walk, so the uploads come first, and the buffer is emptied only at the end.
 */
#include "UI/Gx/Overlays/PrimitiveRenderer.h"

#include "Platform/Clock.h"
#include "UI/Gx/Drawing/GlobalResources.h"
#include "UI/Gx/Drawing/RenderCommandEncoder.h"

namespace UI::Gx {

using Style = PrimitiveBuffer::Style;

namespace {

/// Within a layer, equal colours follow each other, and areas without a picture lie below those with one.
auto GetOrder(const Style& style) {
    // The layer must stay in front, since Render relies on it. Parts of the style that are missing
    // here, such as the clip or the projection, don't affect the order but still keep calls from
    // being joined.
    return std::tuple(style.layer, style.color.red, style.color.green, style.color.blue, style.color.alpha,
                      style.coloring, style.lineWidth, style.picture != nullptr);
}

} // namespace

PrimitiveRenderer::PrimitiveRenderer(const GlobalResources& resources)
    : resources_(resources)
    , textures_(resources.GetRenderer(), "Primitive Renderer") {
    lines_.layout.Add(VertexSemantic::Position, 3).Add(VertexSemantic::Normal, 3);
    triangles_.layout.Add(VertexSemantic::Position, 3).Add(VertexSemantic::TexCoord, 2);
}

/// Sorts the calls, and their vertices with them, so that equal ones become one draw.
template<class Vertex>
void PrimitiveRenderer::Upload(RenderCommandEncoder& encoder, VertexStream& stream, std::vector<DrawCall>& calls,
                               std::vector<Vertex>& vertices) {
    if (calls.empty()) return;
    // Stable, so that calls which compare equal are drawn in the order they were added.
    std::ranges::stable_sort(calls, {}, [](const DrawCall& call) { return GetOrder(call.style); });
    std::vector<std::byte> sorted; // as the command takes them
    sorted.reserve(vertices.size() * sizeof(Vertex));
    size_t last = 0;
    for (size_t i = 0; i < calls.size(); ++i) {
        DrawCall call = calls[i];
        const auto part = std::as_bytes(std::span(vertices).subspan(call.firstVertex, call.vertexCount));
        // Counts from the start of the sorted vertices. Calls of one style with vertices 0 to 5
        // and 9 to 14, and another with 6 to 8, become one call of 12 from 0 and one of 3 from 12.
        call.firstVertex = uint32_t(sorted.size() / sizeof(Vertex));
        sorted.insert(sorted.end(), part.begin(), part.end());
        if (i > 0 && calls[last].style == call.style) {
            // The vertices were appended right behind those of the last call, so a larger count is
            // enough.
            calls[last].vertexCount += call.vertexCount;
        } else {
            // The joined calls are written over the front of the list; last never passes i, so no
            // unread call is lost.
            calls[last = i > 0 ? last + 1 : 0] = call;
        }
    }
    calls.resize(last + 1);

    uint32_t size = uint32_t(sorted.size());
    // A buffer that is large enough is kept, and a new one has room for at least 1024 vertices. If
    // none can be created, Render leaves these calls out.
    if (!stream.buffer || stream.buffer->GetSize() < size) {
        stream.buffer =
            resources_.GetRenderer().CreateVertexBuffer(stream.layout, std::max(size, uint32_t(1024 * sizeof(Vertex))));
    }
    if (stream.buffer) encoder.SetVertexBufferData(stream.buffer, std::move(sorted));
}

void PrimitiveRenderer::ApplyStyle(RenderCommandEncoder& encoder, const Style& style, const Picking* picking) {
    encoder.state.scissor = style.clip.enabled ? style.clip : encoder.defaultScissor;
    encoder.model = style.projection;
    encoder.state.depthWrite = style.depthWrite;
    encoder.state.depthCompare = style.depthCompare;
    auto use = [&](const ProgramPair& programs) {
        encoder.state.vertexProgram = programs.vertex;
        encoder.state.fragmentProgram = programs.fragment;
    };
    // Numbers must reach the target unmixed, so the style's blending is not used. Programs are
    // chosen here for picking, while otherwise Render chooses them afterwards.
    if (picking) {
        encoder.SetBlendState(Blending::Off);
        if (picking->marksGrid) {
            use(resources_.viewportMultiSelection);
            encoder.state.depthWrite = true;
            encoder.state.depthCompare = Compare::Off;
            encoder.SetFragmentParameterGrid(picking->gridColumns, style.pick);
        } else {
            use(resources_.viewportSelection);
            encoder.SetFragmentParameterInt(int32_t(style.pick));
        }
        return;
    }
    encoder.SetBlendState(style.blending);
}

void PrimitiveRenderer::Render(RenderCommandEncoder& encoder, PrimitiveBuffer& buffer, int32_t colorSpace,
                               const Picking* picking) {
    textures_.Trim(Platform::GetMilliseconds());
    Upload(encoder, triangles_, buffer.triangleCalls_, buffer.triangles_);
    Upload(encoder, lines_, buffer.lineCalls_, buffer.lines_);
    encoder.ResetState();
    encoder.SetTransforms({}, {});
    encoder.EmptyDrawList().sorted = false;
    encoder.EmptyDrawList().instanced = false;

    // Points into the buffer's calls, which stay unchanged until Clear.
    const Style* colored = nullptr;
    auto apply = [&](const Style& style, const ProgramPair& programs) {
        ApplyStyle(encoder, style, picking);
        if (picking) return;
        encoder.state.vertexProgram = programs.vertex;
        encoder.state.fragmentProgram = programs.fragment;
        // Sorting has put equal colours of a layer next to each other, so this is often skipped.
        if (!colored || colored->color != style.color || colored->coloring != style.coloring) {
            encoder.SetColorParameters(style.color, colorSpace, int32_t(style.coloring));
        }
        colored = &style;
    };
    auto triangles = buffer.triangleCalls_.begin(), trianglesEnd = buffer.triangleCalls_.end();
    auto lines = buffer.lineCalls_.begin(), linesEnd = buffer.lineCalls_.end();
    // Without a vertex buffer the list counts as finished, and the other is still drawn.
    if (!triangles_.buffer) triangles = trianglesEnd;
    if (!lines_.buffer) lines = linesEnd;
    for (;;) {
        // The hidden layer also stands for the end of a list. With triangles in layers 1 and 3 and
        // lines in 2 and 3, the rounds are 1, 2 and 3. Calls in the hidden layer end the loop
        // undrawn.
        uint32_t layer = PrimitiveBuffer::HiddenLayer;
        if (triangles != trianglesEnd) layer = triangles->style.layer;
        if (lines != linesEnd) layer = std::min(layer, lines->style.layer);
        if (layer == PrimitiveBuffer::HiddenLayer) break;

        encoder.state.vertexBuffer = triangles_.buffer;
        for (; triangles != trianglesEnd && triangles->style.layer == layer; ++triangles) {
            const Style& style = triangles->style;
            apply(style, style.picture ? resources_.uiTexture : resources_.uiColor);
            encoder.state.textures[0] = style.picture ? textures_.Get(*style.picture) : nullptr;
            encoder.Draw(PrimitiveKind::TriangleList, triangles->vertexCount, triangles->firstVertex);
        }
        // Keeps the last picture from staying bound for the lines.
        encoder.state.textures[0] = nullptr;

        encoder.state.vertexBuffer = lines_.buffer;
        for (; lines != linesEnd && lines->style.layer == layer; ++lines) {
            const Style& style = lines->style;
            // The flag holds for the whole buffer: its lines are then drawn as triangles, whose
            // vertex program needs the width, and stippling is not applied.
            if (buffer.hasWideLines_) {
                apply(style, resources_.viewportColorLine);
                // It widens lines when picking, too.
                encoder.state.vertexProgram = resources_.viewportColorLine.vertex;
                encoder.SetVertexParameterFloat(style.lineWidth);
            } else {
                apply(style, style.stippled ? resources_.lineStippling : resources_.uiColor);
            }
            encoder.Draw(buffer.hasWideLines_ ? PrimitiveKind::TriangleList : PrimitiveKind::LineList,
                         lines->vertexCount, lines->firstVertex);
        }
    }
    buffer.Clear();
    encoder.ResetState();
}

} // namespace UI::Gx
