#pragma once

#include "UI/Gx/Live/LiveRenderer.h"
#include "UI/Gx/Overlays/PrimitiveFont.h"
#include "UI/Gx/Overlays/PrimitiveRenderer.h"

namespace UI::Gx {

/// Tells in the upper right corner of a live view how fast and how finely it is drawn, and what it had to leave out.
class StatusTexts final {
  public:
    explicit StatusTexts(const GlobalResources& resources)
        : renderer_(resources) {}

    void Draw(RenderCommandEncoder& encoder, const RenderingContext& context, const ProjectRenderer& scene,
              const LiveRenderer& live);

  private:
    PrimitiveBuffer buffer_;
    PrimitiveRenderer renderer_;
    Core::Types::Ref<PrimitiveFont> font_;
};

} // namespace UI::Gx
