#pragma once

#include "UI/Support/ControlPane/FixtureWindow.h"
#include "UI/Support/ControlPane/LightCommand.h"
#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiScrollView.h"

namespace Model::Base {
class Project;
}

namespace UI::Support::ControlPane {

class OptionsWindow;

/// Drives the selected fixtures by hand, in the lower left corner of a 3-D view. Hidden at first.
class Pane final : public GxUiWindow {
  public:
    /// All of them outlive the pane. The slider of the options sets the ambient light.
    Pane(GxUiSpace& space, Model::Base::Project& project, FixtureFeaturesCache& cache,
         Model::Base::DocumentProperty<float>& ambientLight);
    ~Pane() override;

    const Style& GetStyle() const { return style_; }

    /// It opens with all fixtures in sight.
    void Show(bool shown);
    /// Where it may stand.
    void SetArea(const Rect& area);
    int32_t GetAreaHeight() const { return area_.GetHeight(); }
    void SetPaneHeight(int32_t height);

    /// Another selection, or the fixtures have other features. A hidden pane catches up when it is shown.
    void UpdateSelection();
    /// What names and limits the fixtures has changed.
    void UpdateFixtures();
    /// Before each frame, while the document is read: follows the levels that arrive. True when it may look different.
    bool Refresh();
    void SetExternalControl(bool isExternal);

    bool IsByType() const { return isByType_; }
    void SetByType(bool isByType);
    bool IsExpanded() const { return scrollView_->IsVisible(); }
    void SetExpanded(bool isExpanded) { scrollView_->SetVisible(isExpanded); }
    void SetOpacity(float opacity) { style_.opacity = opacity; }
    void Apply(LightCommand command);

    const std::vector<Ref<FixtureWindow>>& GetFixtureWindows() const { return windows_; }

    bool OnMouse(MouseEvent kind, Vector2i, Vector2f, uint32_t) override { return kind == MouseEvent::Wheel; }

  private:
    void Update();
    void Place();
    void UpdateOptions();

    Model::Base::Project& project_;
    FixtureFeaturesCache& cache_;
    Style style_;
    Ref<OptionsWindow> options_;
    Ref<GxUiScrollView> scrollView_;
    Ref<GxUiLayout> content_;
    std::vector<Ref<FixtureWindow>> windows_;
    Rect area_;
    int32_t height_ = 400; ///< pixels
    uint32_t lastLevelChange_ = 0;
    bool isByType_ = true;
    bool isExternal_ = false;
    bool isOutdated_ = false;
};

} // namespace UI::Support::ControlPane
