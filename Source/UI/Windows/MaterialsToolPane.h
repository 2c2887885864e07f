#pragma once

#include "Core/Windows/Controls/PropertyList.h"
#include "UI/Windows/ItemsToolPane.h"

namespace Model::Base {
class Material;
}

namespace UI::Windows {

/// The table of the project's materials, with all that the selected one is made of. Whatever has the material changes
/// with it.
class MaterialsToolPane final : public ItemsToolPane {
  public:
    static MaterialsToolPane* Open(WindowHandle owner, Project& project);

    bool OnCreate(Event& event) override;
    void OnFocusWithinChanged(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  private:
    explicit MaterialsToolPane(Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void SelectionChanged(PropertyTable* table) override;

    /// Null unless a single one is selected.
    Model::Base::Material* GetMaterial() const;
    void UpdateActions();
    void ShowProperties();
    void ChoosePicture();
    /// Lets a console light the surface, or no longer.
    void SwitchMatrix();

    UserAction apply_ = MakeAction(u"MaterialsToolPane", u"Apply", false);
    UserAction choosePicture_ = MakeAction(u"MaterialsToolPane", u"ChoosePicture", false);
    UserAction removePicture_ = MakeAction(u"MaterialsToolPane", u"RemovePicture", false);
    UserAction matrix_ = MakeAction(u"MaterialsToolPane", u"Matrix", false);
    Core::Windows::Controls::PropertyList* properties_ = nullptr;
};

} // namespace UI::Windows
