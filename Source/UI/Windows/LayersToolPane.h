#pragma once

#include "UI/Windows/ItemsToolPane.h"

namespace UI::Windows {

/// The table of the project's layers. The selected one takes what is selected in the views, and new objects.
class LayersToolPane final : public ItemsToolPane {
  public:
    static LayersToolPane* Open(WindowHandle owner, Project& project);

    bool OnCreate(Event& event) override;
    void OnFocusWithinChanged(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  private:
    explicit LayersToolPane(Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void SelectionChanged(PropertyTable* table) override;
    /// Null unless a single one is selected.
    Model::Base::Layer* GetSelectedLayer() const;

    UserAction moveSelection_ = MakeAction(u"LayersToolPane", u"MoveSelection", false);
    UserAction drawHere_ = MakeAction(u"LayersToolPane", u"DrawHere", false);
};

} // namespace UI::Windows
