/*
 * Passes finished pictures to the main thread by swapping: Present exchanges the caller's image
 * with presented_, and TakePicture exchanges that with shown_, so the buffers circulate without
 * copying pixels.
 */
#include "Core/Windows/GxWindow.h"

#include "Core/Concurrency/ViewGate.h"
#include "Core/Windows/Native.h"

namespace Core::Windows {

bool GxWindow::OnCreate(Event& event) {
    return OnGxCreate();
}

void GxWindow::OnSize(Event& event, uint16_t width, uint16_t height) {
    event.handled = false;
    // One atomic write for both halves: 800 by 600 is stored as 0x03200258.
    size_ = uint32_t(width) << 16 | height;
}

void GxWindow::RenderFrame() {
    assert(Concurrency::ViewGate::Get().IsHeldByThisThread());
    if (GetWidth() && GetHeight()) Render();
}

void GxWindow::Present(FrameImage& image) {
    assert(image.pixels.size() >= size_t(image.width) * image.height * 4);
    {
        std::lock_guard guard(lock_);
        std::swap(presented_, image);
        fresh_ = true;
    }
    Native::RequestRepaint(*this);
}

const FrameImage& GxWindow::TakePicture() {
    std::lock_guard guard(lock_);
    // Without a new picture a swap would bring back an older one.
    if (std::exchange(fresh_, false)) std::swap(presented_, shown_);
    return shown_;
}

} // namespace Core::Windows
