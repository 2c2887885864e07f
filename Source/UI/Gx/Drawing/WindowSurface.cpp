/*
 * Keeps one texture of the window's size as the target of its frames. Resize only stores the
 * wanted size; BeginFrame compares it with the target and replaces that when they differ, and
 * ReadFrame copies out whatever target the last BeginFrame left.
 */
#include "UI/Gx/Drawing/WindowSurface.h"

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Types::Ref;

void WindowSurface::Resize(uint32_t width, uint32_t height) {
    size_ = uint64_t(width) << 32 | height;
}

Ref<Texture> WindowSurface::BeginFrame() {
    // Read once, so that width and height belong to the same Resize even if another comes in
    // meanwhile.
    uint64_t size = size_;
    uint32_t width = uint32_t(size >> 32), height = uint32_t(size);
    if (width == 0 || height == 0 || !renderer_.GetDevice().IsHealthy()) {
        target_ = nullptr;
    } else if (!target_ || target_->GetWidth() != width || target_->GetHeight() != height) {
        target_ = nullptr; // makes room first
        target_ = renderer_.CreateTexture(
            {.name = "Window", .format = TextureFormat::Bgra8Srgb, .width = width, .height = height});
    }
    return target_;
}

Ref<Image> WindowSurface::ReadFrame() const {
    if (!target_) return nullptr;
    uint32_t width = target_->GetWidth(), height = target_->GetHeight();
    // A new identifier for each frame, so that caches which go by it don't take this one for an
    // earlier picture.
    Ref<Image> image = Image::CreateWithNewId(width, height, false);
    if (!image || !target_->Read(std::as_writable_bytes(image->GetPixels()), 0, 0, width, height)) return nullptr;
    return image;
}

} // namespace UI::Gx
