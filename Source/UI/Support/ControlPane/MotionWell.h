#pragma once

#include "UI/Support/ControlPane/Well.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace Model::Base {
class MotionFixture;
}

namespace UI::Support::ControlPane {

/// Moves motion fixtures along their ways, or turns them: a slider and a value to type for each way.
class MotionWell final : public Well, private GxUiSliderHandler, private GxUiEditBoxHandler {
  public:
    using MotionFixture = Model::Base::MotionFixture;
    enum class Kind : uint8_t { Ways, Rotation };
    MotionWell(FixtureWindow& window, Kind kind);

    void UpdateFixtures() override;
    void Refresh() override;
    void SetEnabled(bool enabled) override;

  private:
    /// What the ends of a slider stand for.
    struct Ends {
        float from, to;
    };
    struct Way {
        Control control;
        SharedValue from = {}, to = {};
        Ref<GxUiEditBox> box = {};
        Ref<GxUiSlider> slider = {};
    };

    void AddWay(Control control, const char16_t* title);
    std::vector<MotionFixture*> GetMotionFixtures() const;
    static float GetRange(const MotionFixture& fixture, Control control);
    static Ends GetEnds(const MotionFixture& fixture, Control control);
    int32_t GetUnit() const;
    Way& FindWay(const GxUiWindow& part);
    void UpdateText(const Way& way);

    void ValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void EditStarted(GxUiEditBox& box) override;
    bool Validate(GxUiEditBox& box) override;
    void Commit(GxUiEditBox& box) override;
    /// What has come meanwhile may differ from the text of before.
    void EditEnded(GxUiEditBox&) override { window_.RequestRefresh(); }

    const Kind kind_;
    std::vector<Way> ways_;
};

} // namespace UI::Support::ControlPane
