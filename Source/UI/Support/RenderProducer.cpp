/*
 * Renders one still picture of a view into a texture and reads it back, either as a display image
 * or as half floats. RenderPicture and RenderLight provide the buffer and pass it as bytes to
 * Render, whose asLight flag picks the texture format that must match it. A false from Render
 * becomes a null image or an empty vector.
 */
#include "UI/Support/RenderProducer.h"

#include "Core/Types/ColourScience.h"
#include "UI/Gx/Drawing/DrawingProgress.h"
#include "UI/Gx/ViewportRenderer.h"

#include <bit>

namespace UI::Support {

using Core::Imaging::Image;
using Core::Types::Ref;

bool RenderProducer::Render(Vector2i size, bool asLight, std::span<std::byte> pixels) const {
    Gx::Renderer& renderer = resources_.GetRenderer();
    // Lasts until the return, so that health check, drawing and reading back share one scope.
    Gx::Device::Scope rendering(renderer.GetDevice());
    if (!renderer.GetDevice().IsHealthy()) return false;
    const auto width = uint32_t(size.x), height = uint32_t(size.y);
    Ref<Gx::Texture> target =
        renderer.CreateTexture({.name = "Render producer",
                                .format = asLight ? Gx::TextureFormat::Rgba16Float : Gx::TextureFormat::Bgra8Srgb,
                                .width = width,
                                .height = height});
    Gx::ViewportOptions options;
    options.quality = Gx::Quality::Offline;
    options.isStill = true;
    options.showsSelection = false;
    options.time = time_;
    // Relative to a picture 1080 rows high: 2160 rows give 2, and 540 give 0.5.
    options.displayScale = float(height) / 1080;
    // A renderer of its own looks at the scene with fresh eyes.
    Gx::ViewportRenderer viewport(*view_.GetProject(), resources_);
    // Declared outside the condition because it must live through the drawing and answer the
    // question after it.
    std::optional<Gx::DrawingProgress> progress;
    if (progress_) progress.emplace(progress_);
    viewport.Render(target, view_, options);
    if (progress && !progress->IsWanted()) return false;
    // Read comes last, so the caller's pixels stay untouched unless the picture is complete and
    // the device survived the drawing.
    return viewport.IsComplete() && renderer.GetDevice().IsHealthy() && target->Read(pixels, 0, 0, width, height);
}

Ref<Image> RenderProducer::RenderPicture(Vector2i size) const {
    Ref<Image> image = Image::CreateWithNewId(uint32_t(size.x), uint32_t(size.y), false);
    if (!image || !Render(size, false, std::as_writable_bytes(image->GetPixels()))) return nullptr;
    return image;
}

/// Drawings have the colours of the display.
static void ConvertFromSrgb(std::span<uint16_t> pixels) {
    using Core::Types::Composite::Vector3f;
    namespace Science = Core::Types::ColourScience;
    // The conversion is taken as linear, so the three primaries are converted once and each pixel
    // is their sum, weighted by its red, green and blue. A pixel of (0.5, 0, 1) becomes half of
    // red plus blue.
    auto get = [](const Vector3f& primary) { return Science::XyzToAcesCg(Science::SrgbToXyz(primary)); };
    const Vector3f red = get({1, 0, 0}), green = get({0, 1, 0}), blue = get({0, 0, 1});
    // Four values make a pixel; the alpha at i + 3 is left as it is.
    for (size_t i = 0; i < pixels.size(); i += 4) {
        auto read = [&](size_t channel) { return float(std::bit_cast<_Float16>(pixels[i + channel])); };
        const Vector3f color = red * read(0) + green * read(1) + blue * read(2);
        pixels[i] = std::bit_cast<uint16_t>(_Float16(color.x));
        pixels[i + 1] = std::bit_cast<uint16_t>(_Float16(color.y));
        pixels[i + 2] = std::bit_cast<uint16_t>(_Float16(color.z));
    }
}

std::vector<uint16_t> RenderProducer::RenderLight(Vector2i size) const {
    std::vector<uint16_t> pixels(size_t(size.x) * size_t(size.y) * 4);
    if (!Render(size, true, std::as_writable_bytes(std::span(pixels)))) pixels.clear();
    const bool isPlot = view_.GetModelSpace() == Model::Base::ModelSpace::Plot;
    // Plots and views without solid faces count as drawings. After a failure the vector is empty
    // and the loop has nothing to do.
    if (isPlot || !view_.HasSolidFaces()) ConvertFromSrgb(pixels);
    return pixels;
}

} // namespace UI::Support
