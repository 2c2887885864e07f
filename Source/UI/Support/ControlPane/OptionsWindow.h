#pragma once

#include "Model/Base/Document/DocumentProperty.h"
#include "UI/Support/ControlPane/LightCommand.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support::ControlPane {

class Pane;

/// The left column of the pane: what concerns all fixtures, and the pane itself. A grip at the top changes the height.
class OptionsWindow final : public GxUiWindow, private GxUiButtonHandler, private GxUiSliderHandler {
  public:
    OptionsWindow(Pane& pane, Model::Base::DocumentProperty<float>& ambientLight);

    /// After something of this has changed.
    void Update(bool canDriveFixtures, bool hasFixtures);

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    using Image = Ref<Core::Imaging::Image>;
    struct Drag {
        int32_t start; ///< in the view
        int32_t height;
    };

    Ref<GxUiLayout> AddRow(uint32_t spacing);
    Ref<GxUiButton> AddButton(GxUiLayout& row, uint32_t size, Image image, const String& hint = {});
    void AddLabel(const String& text);
    Rect GetGrip() const;
    void ButtonClicked(GxUiButton& button) override;
    void ValueChanged(GxUiSlider& slider, float value, bool isFirst) override;

    Pane& pane_;
    const Image expand_, collapse_, checked_, unchecked_;
    Ref<GxUiButton> close_, collapseButton_, byType_;
    std::vector<std::pair<Ref<GxUiButton>, LightCommand>> commands_;
    std::optional<Drag> drag_;
};

} // namespace UI::Support::ControlPane
