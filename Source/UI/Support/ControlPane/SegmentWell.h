#pragma once

#include "UI/Support/ControlPane/Well.h"

namespace UI::Support::ControlPane {

/// Which part of its media picture a screen shows. A click asks for another.
class SegmentWell final : public Well {
  public:
    explicit SegmentWell(FixtureWindow& window);
    void Refresh() override;

    /// See Dialogs::MediaSegmentDialog.
    struct Segment {
        float offsetX = 0, offsetY = 0, scaleX = 1, scaleY = 1;
    };

  private:
    class Preview;
    void Send(const Segment& segment);

    Ref<Preview> preview_;
};

} // namespace UI::Support::ControlPane
