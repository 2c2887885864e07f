#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

/// The angle of a beam, to drag or to type.
class ZoomWell final : public Well, private GxUiSliderHandler, private GxUiEditBoxHandler {
  public:
    ZoomWell(FixtureWindow& window, uint32_t lightSource);

    void UpdateFixtures() override;
    void Refresh() override;
    void SetEnabled(bool enabled) override;

  private:
    void ValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void EditStarted(GxUiEditBox& box) override;
    bool Validate(GxUiEditBox& box) override;
    void Commit(GxUiEditBox& box) override;
    /// What has come meanwhile may differ from the text of before.
    void EditEnded(GxUiEditBox&) override { window_.RequestRefresh(); }
    void UpdateText();

    const uint32_t lightSource_;
    SharedValue minimum_, maximum_; // degrees
    Ref<GxUiEditBox> box_;
    Ref<GxUiSlider> slider_;
};

} // namespace UI::Support::ControlPane
