#pragma once

#include "UI/Windows/SimulatorViewWindow.h"
#include "UI/Windows/ToolPaneWindow.h"

namespace UI::Windows {

/// Another view of the project beside the main window's, for a second screen or to see plan and stage at once. The main
/// window's menu serves it.
class ViewWindow final : public ToolPaneWindow {
  public:
    using SimulatorView = Model::Base::SimulatorView;

    static ViewWindow* Open(WindowHandle owner, const Environment& environment, SimulatorView& view,
                            Core::WindowThread& thread);

    void RequestFrame() { picture_->RequestFrame(); }

    bool OnCreate(Event& event) override;
    void OnFocusChanged(Event& event) override;
    void OnFocusWithinChanged(Event& event) override;

  private:
    ViewWindow(const Environment& environment, SimulatorView& view, Core::WindowThread& thread);

    const Environment environment_;
    SimulatorView& view_;
    Core::WindowThread& thread_;
    SimulatorViewWindow* picture_ = nullptr;
};

} // namespace UI::Windows
