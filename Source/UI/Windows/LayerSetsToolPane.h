#pragma once

#include "Core/Windows/Controls/PropertyList.h"
#include "UI/Windows/ItemsToolPane.h"

namespace UI::Windows {

/// The table of the project's layer sets, with the layers and universes that the selected one shows.
class LayerSetsToolPane final : public ItemsToolPane {
  public:
    static LayerSetsToolPane* Open(WindowHandle owner, Project& project);

    bool OnCreate(Event& event) override;
    void OnDestroy(Event& event) override;

  private:
    explicit LayerSetsToolPane(Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void SelectionChanged(PropertyTable* table) override;

    /// Hears of layers and universes that come and go.
    class MembersHandler final : public Model::Base::DocumentTriggerHandler {
      public:
        explicit MembersHandler(LayerSetsToolPane& pane)
            : pane_(pane) {}

      private:
        void TriggerFired(Model::Base::DocumentTrigger*, uint8_t) override {
            pane_.PostCallback([&pane = pane_] { pane.SelectionChanged(pane.table_); });
        }
        LayerSetsToolPane& pane_;
    };
    MembersHandler handler_{*this};
    Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
    Core::Windows::Controls::PropertyList* members_ = nullptr;
};

} // namespace UI::Windows
