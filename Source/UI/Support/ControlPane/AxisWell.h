#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// Points the fixtures: a slider for each axis. A range spreads them along the row in which they hang.
class AxisWell final : public Well {
  public:
    explicit AxisWell(FixtureWindow& window);

    void UpdateFixtures() override;
    void Refresh() override;
    void SetEnabled(bool enabled) override;

  private:
    class Axis;
    std::vector<std::unique_ptr<Axis>> axes_;
};

} // namespace UI::Support::ControlPane
