#pragma once

#include "UI/Windows/ItemsToolPane.h"

namespace UI::Windows {

/// The table of the project's scenes. A new one begins with the arrangement on stage and is the current one.
class ScenesToolPane final : public ItemsToolPane {
  public:
    static ScenesToolPane* Open(WindowHandle owner, Project& project);

    bool OnCreate(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  private:
    explicit ScenesToolPane(Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void SelectionChanged(PropertyTable* table) override;

    UserAction switchTo_ = MakeAction(u"ScenesToolPane", u"SwitchTo", false);
};

} // namespace UI::Windows
