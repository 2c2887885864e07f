#pragma once

#include "Core/Imaging/Image.h"
#include "Model/Base/Views/SimulatorView.h"

#include <functional>

namespace UI::Gx {
class GlobalResources;
}

namespace UI::Support {

/// Draws still pictures of what a view sees, as well as the renderer can: the plot, or else the live scene, without
/// selection and icons. Takes the render lock and the document's read lock.
class RenderProducer final {
  public:
    using Vector2i = Core::Types::Composite::Vector2i;

    /// Hears how much is drawn, up to 1, under those locks. False gives the picture up.
    using Progress = std::function<bool(float)>;

    /// The time is that of the simulation, in milliseconds.
    RenderProducer(Gx::GlobalResources& resources, const Model::Base::SimulatorView& view, uint32_t time,
                   Progress progress = {})
        : resources_(resources)
        , view_(view)
        , time_(time)
        , progress_(std::move(progress)) {}

    /// As a display shows it; null when the graphics card failed or has no room, or when given up.
    Core::Types::Ref<Core::Imaging::Image> RenderPicture(Vector2i size) const;
    /// The light itself, before any camera, or a drawing: half floats red, green, blue, alpha in ACEScg, from the top
    /// row on. Empty on the same occasions.
    std::vector<uint16_t> RenderLight(Vector2i size) const;

  private:
    bool Render(Vector2i size, bool asLight, std::span<std::byte> pixels) const;

    Gx::GlobalResources& resources_;
    const Model::Base::SimulatorView& view_;
    const uint32_t time_;
    const Progress progress_;
};

} // namespace UI::Support
