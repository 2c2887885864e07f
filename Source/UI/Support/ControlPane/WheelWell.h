#pragma once

#include "UI/Support/ControlPane/Well.h"

namespace Model::Base {
class FrameList;
}

namespace UI::Support::ControlPane {

/// Shows the frames of a wheel in a ring, to click at.
class WheelWell final : public Well {
  public:
    WheelWell(FixtureWindow& window, uint32_t wheel);

    void UpdateFixtures() override;
    void Refresh() override;
    void SetEnabled(bool enabled) override;

    /// Null when the leading fixture has no such wheel, or nothing on it any more.
    static const Model::Base::FrameList* FindFrames(const Model::Base::Fixture& fixture, uint32_t wheel);

  private:
    class Ring;

    const Model::Base::FrameList* FindFrames() const;
    void Select(uint32_t frame);

    const uint32_t wheel_;
    Ref<GxUiLabel> name_;
    Ref<Ring> ring_;
};

} // namespace UI::Support::ControlPane
