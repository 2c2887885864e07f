#pragma once

#include "UI/Gx/Scene/ViewportOptions.h"
#include "UI/Support/Navigator/NavigatorButton.h"
#include "UI/Support/Navigator/NavigatorHandler.h"

#include <span>

namespace UI::Support {

class Navigator;

/// A row of round buttons: those of the view, or those that follow the selection.
class NavigatorButtonStrip final : public GxUiWindow, private NavigatorButtonHandler {
  public:
    NavigatorButtonStrip(Navigator& navigator, bool isAtSelection, const Core::Types::ColorProperty& tint);

    /// Shows the buttons that these allow. The strip then has the size that it prefers.
    void Update(uint32_t capabilities);
    /// What dragging without a modifier does.
    void SetNavigationType(NavigationType type);

  private:
    struct Role;
    static std::span<const Role> GetRoles(bool isAtSelection);
    const Role& GetRole(const NavigatorButton& button) const;

    void ButtonClicked(NavigatorButton& button) override;
    void ButtonDragStarted(NavigatorButton& button, uint32_t modifiers) override;
    void ButtonDragged(NavigatorButton& button, Vector2i delta) override;
    void ButtonDragEnded(NavigatorButton& button) override;
    void ButtonDraggedOut(NavigatorButton& button) override;

    Navigator& navigator_;
    const bool isAtSelection_;
    std::vector<Ref<NavigatorButton>> buttons_; // one for each role
    NavigationType type_ = NavigationType::Orbit;
};

/// How the selection is edited and shown.
class NavigatorOptionsStrip final : public GxUiWindow, private NavigatorOptionsButtonHandler {
  public:
    using FocusPlanes = Gx::ViewportOptions::FocusPlanes;

    NavigatorOptionsStrip(Navigator& navigator, const Core::Types::ColorProperty& tint);

    void Update(uint32_t capabilities);
    /// Transforms change the plot alone.
    bool IsPlotOnly() const { return paper_->GetSelected() == 1; }
    FocusPlanes GetFocusPlanes() const { return FocusPlanes(focusPlanes_->GetSelected()); }

  private:
    void OptionChosen(NavigatorOptionsButton& button, int32_t option) override;

    Navigator& navigator_;
    Ref<NavigatorOptionsButton> paper_, focusPlanes_;
};

} // namespace UI::Support
