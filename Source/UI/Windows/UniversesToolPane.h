/*
 * Declares the pane that joins the table of universes to a preview and hears from the
 * communication manager when outside universes change. The constructor signs up with the manager
 * and OnDestroy signs off, while OnCreate builds the controls that the other methods rely on.
 */
#pragma once

#include "Communication/Base/CommunicationManager.h"
#include "UI/Windows/ItemsToolPane.h"
#include "UI/Windows/UniverseView.h"

namespace UI::Windows {

class ProjectWindows;

/// The table of the project's universes, with a preview of the selected one.
class UniversesToolPane final : public ItemsToolPane, Communication::Base::CommunicationManager::Handler {
  public:
    static UniversesToolPane* Open(ProjectWindows& windows, Project& project);

    // Adds the preview's options to what the base class stores, so it needs the view that OnCreate
    // builds.
    void StoreState() override;

    bool OnCreate(Event& event) override;
    void OnTimer(Event& event, uint32_t timer) override;
    void OnCommand(Event& event, WindowHandle control, uint16_t notification, uint16_t command) override;
    void OnDestroy(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  private:
    UniversesToolPane(ProjectWindows& windows, Project& project);
    void BuildPreview(BoxLayout& column);
    UniverseView::Options LoadViewOptions() const;
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void AddMultiple();
    void ResetExternalUniverses();
    void ResetLevels();

    void SelectionChanged(PropertyTable* table) override;
    // May come many times in a row, so it merely starts a timer; OnTimer does the work.
    void UniversesChanged() override;

    ProjectWindows& windows_;
    // True from the first change until the timer has fired.
    bool isRefreshPending_ = false;
    UserAction addMultiple_ = MakeAction(u"UniversesToolPane", u"AddMultiple", true);
    UserAction resetExternalUniverse_ = MakeAction(u"UniversesToolPane", u"ResetExternalUniverse", false);
    UserAction resetLevels_ = MakeAction(u"UniversesToolPane", u"ResetLevels", false);
    UserAction configureMANet_ = MakeAction(u"UniversesToolPane", u"ConfigureMANet", false);
    // Null until BuildPreview has run.
    UniverseView* view_ = nullptr;
    WindowHandle editButton_;
};

} // namespace UI::Windows
