#pragma once

#include "UI/Windows/ToolPaneWindow.h"
#include "UI/Windows/UniverseView.h"

namespace UI::Windows {

/// One universe in a window of its own, for as long as the project has it.
class UniverseWindow final : public ToolPaneWindow, Model::Base::DocumentTriggerHandler {
  public:
    using DmxUniverse = Model::Base::DmxUniverse;

    static UniverseWindow* Open(WindowHandle owner, DmxUniverse& universe, UniverseView::Options options);

    bool OnCreate(Event& event) override;
    void OnDestroy(Event& event) override;

  private:
    UniverseWindow(DmxUniverse& universe, UniverseView::Options options);
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;
    void FollowUniverse();

    Core::Types::Ref<Model::Base::NodeLife> universe_;
    const UniverseView::Options options_;
    Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
};

} // namespace UI::Windows
