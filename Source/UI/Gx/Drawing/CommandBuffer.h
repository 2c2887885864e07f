#pragma once

#include "Core/Imaging/Image.h"
#include "UI/Gx/Gpu/DrawState.h"
#include "UI/Gx/Gpu/Timer.h"

#include <deque>
#include <variant>

namespace UI::Gx {

using namespace Gpu;

class Renderer;

/// Opens a pass, which lasts until the next one or the end of the buffer.
struct SetOutputCommand {
    OutputDescriptor output;
};

struct SetViewportCommand {
    float x, y, width, height; // pixels from the top left
};

struct SetVertexBufferDataCommand {
    Core::Types::Ref<VertexBuffer> buffer;
    std::vector<std::byte> data;
};

/// Uploads the picture as it is when the command runs. Nothing happens when the sizes differ.
struct SetTextureDataCommand {
    Core::Types::Ref<Texture> texture;
    Core::Types::Ref<Core::Imaging::Image> image;
};

struct GenerateMipmapsCommand {
    Core::Types::Ref<Texture> texture;
    uint32_t slice;
};

struct InsertTimestampCommand {
    Core::Types::Ref<Timer> timer;
    uint32_t index;
};

/// Lets the graphics card get to work on what has been recorded so far.
struct FlushCommand {};

/// Recorded drawing, used by one thread at a time. Comes from Renderer::AcquireCommandBuffer and goes back with Submit.
/// Everything that a command names stays alive until it has run.
class CommandBuffer final {
  public:
    using Command = std::variant<SetOutputCommand, SetViewportCommand, DrawListCommand, SetVertexBufferDataCommand,
                                 SetTextureDataCommand, GenerateMipmapsCommand, InsertTimestampCommand, FlushCommand>;

    Renderer& GetRenderer() const { return renderer_; }
    const std::deque<Command>& GetCommands() const { return commands_; }

    /// The command stays where it is until the buffer is submitted.
    template<class T>
    T& Append(T command) {
        return std::get<T>(commands_.emplace_back(std::move(command)));
    }
    DrawListCommand& NewDrawList();

    /// Keeps a copy of a uniform block for the draws to come.
    ParameterBlock CopyParameters(const void* data, uint32_t size);
    template<class T>
    ParameterBlock CopyParameters(const T& block) {
        return CopyParameters(&block, sizeof block);
    }

    /// Runs everything on this thread, under the render lock. What a pass drew can be read right after; the buffer may
    /// not be touched any more.
    void Submit();

  private:
    friend class Renderer;
    static constexpr uint32_t ChunkSize = 16384;

    explicit CommandBuffer(Renderer& renderer)
        : renderer_(renderer) {}
    void Clear();

    Renderer& renderer_;
    std::deque<Command> commands_;
    // Memory of earlier uses, so that recording allocates next to nothing.
    std::vector<std::vector<DrawItem>> spareItems_;
    std::vector<std::unique_ptr<std::byte[]>> chunks_;
    size_t chunksUsed_ = 0;
    uint32_t bytesUsed_ = ChunkSize; // of the last used chunk
};

} // namespace UI::Gx
