#pragma once

#include "UI/Windows/ItemsToolPane.h"

namespace Model::Base {
class Camera;
class CameraPosition;
class CameraPositionCatalog;
} // namespace Model::Base

namespace UI::Windows {

class ProjectWindows;

/// The table of the catalogues from which consoles recall camera positions, with those of the selected one. A new
/// position is where the shown view stands.
class CameraCatalogsToolPane final : public ItemsToolPane {
  public:
    static CameraCatalogsToolPane* Open(ProjectWindows& windows, Project& project);

    bool OnCreate(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  private:
    CameraCatalogsToolPane(ProjectWindows& windows, Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void SelectionChanged(PropertyTable* table) override;
    void DeleteSelected(PropertyTable* table) override;
    void ContextMenu(PropertyTable* table, Core::Windows::Vector2i position) override;

    /// Null unless a single one is selected.
    Model::Base::CameraPositionCatalog* GetCatalog() const;
    Model::Base::CameraPosition* GetPosition() const;
    /// Of the view that the main window shows.
    Model::Base::Camera& GetCamera() const;
    void ShowPositions();
    void UpdatePositionActions();
    void AddPosition();
    void DeletePositions();

    ProjectWindows& windows_;
    UserAction addPosition_ = MakeAction(u"CameraCatalogsToolPane", u"AddPosition", false);
    UserAction deletePositions_ = MakeAction(u"CameraCatalogsToolPane", u"DeletePositions", false);
    UserAction goThere_ = MakeAction(u"CameraCatalogsToolPane", u"GoThere", false);
    UserAction storeAgain_ = MakeAction(u"CameraCatalogsToolPane", u"StoreAgain", false);
    PropertyTable* positions_ = nullptr;
    Core::Windows::Controls::ListEditButtons* positionButtons_ = nullptr;
};

} // namespace UI::Windows
