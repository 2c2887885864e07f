#pragma once

#include "Core/Windows/Window.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace Core::Windows {

/// A finished picture, top row first, four bytes a pixel without padding. The fourth byte is not looked at.
struct FrameImage {
    enum Format : uint8_t { Bgra, Rgba };
    uint32_t width = 0;
    uint32_t height = 0;
    Format format = Bgra;
    std::vector<uint8_t> pixels;
};

/// A window that the view thread draws. Its handlers run on the main thread between two frames, never during one:
/// see Concurrency::ViewGate. OnPaint is not called; the window shows the last picture whenever it is uncovered.
class GxWindow : public Window {
  public:
    enum Options : uint32_t { DepthBuffer = 1, HighDynamicRange = 2 };
    explicit GxWindow(uint32_t options)
        : options_(options) {}

    // From any thread.
    uint32_t GetOptions() const { return options_; }
    uint16_t GetWidth() const { return uint16_t(size_ >> 16); }
    uint16_t GetHeight() const { return uint16_t(size_); }
    /// Draws one frame; nothing while the window has no size. The caller holds the view gate as a frame.
    void RenderFrame();
    /// Shows the picture and leaves an older one in its place, whose memory the next frame can use.
    void Present(FrameImage& image);

    /// The last step of the window's creation; false makes it fail.
    virtual bool OnGxCreate() { return true; }
    virtual void Render() = 0;
    /// Whether the user writes in a text that it draws.
    virtual bool IsWriting() const { return false; }

    // Derived classes that override these call them.
    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;

  private:
    friend class WindowWidget;
    /// The newest picture; it stays unchanged until the next call.
    const FrameImage& TakePicture();

    uint32_t options_;
    std::atomic<uint32_t> size_ = 0; // width and height belong together
    std::mutex lock_;
    FrameImage presented_;
    bool fresh_ = false;
    FrameImage shown_; // main thread only
};

} // namespace Core::Windows
