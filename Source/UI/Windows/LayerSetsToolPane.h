#pragma once

#include "Core/Windows/Controls/PropertyList.h"
#include "UI/Windows/ItemsToolPane.h"

namespace UI::Windows {

/// The table of the project's layer sets, with the layers and universes that the selected one shows.
class LayerSetsToolPane final : public ItemsToolPane {
  public:
    static LayerSetsToolPane* Open(WindowHandle owner, Project& project);

    bool OnCreate(Event& event) override;

  private:
    explicit LayerSetsToolPane(Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void SelectionChanged(PropertyTable* table) override;

    Core::Windows::Controls::PropertyList* members_ = nullptr;
};

} // namespace UI::Windows
