#pragma once

#include "UI/Gx/Drawing/Renderer.h"

namespace UI::Gx {

/// What a window's frames are drawn into. The window shows each finished frame as a picture.
class WindowSurface final {
  public:
    explicit WindowSurface(Renderer& renderer)
        : renderer_(renderer) {}

    /// From any thread, without waiting for a frame that is being drawn; the next one has this size.
    void Resize(uint32_t width, uint32_t height);

    /// Under the render lock, before anything is recorded: the target of this frame. Null when the window has no area
    /// or the device has failed.
    Core::Types::Ref<Texture> BeginFrame();
    /// After the frame was submitted; null when it can't be read.
    Core::Types::Ref<Core::Imaging::Image> ReadFrame() const;

  private:
    Renderer& renderer_;
    std::atomic<uint64_t> size_ = 0; // width and height in one piece
    Core::Types::Ref<Texture> target_;
};

} // namespace UI::Gx
