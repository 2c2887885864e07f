#pragma once

#include "Communication/Base/CommunicationManager.h"
#include "Core/Translation.h"
#include "Core/Windows/Controls/ListEditButtons.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "UI/Windows/ToolPaneWindow.h"
#include "UI/Windows/UniverseView.h"

namespace UI::Windows {

class ProjectWindows;
class UniverseRow;

/// The table of the project's universes, with a preview of the selected one.
class UniversesToolPane final : public ToolPaneWindow,
                                Core::Windows::Controls::PropertyTableHandler,
                                Model::Base::DocumentTriggerHandler,
                                Communication::Base::CommunicationManager::Handler {
  public:
    using Project = Model::Base::Project;
    using UserAction = Core::Windows::UserAction;

    static UniversesToolPane* Open(ProjectWindows& windows, Project& project);

    void StoreState() override;

    bool OnCreate(Event& event) override;
    void OnTimer(Event& event, uint32_t timer) override;
    void OnCommand(Event& event, WindowHandle control, uint16_t notification, uint16_t command) override;
    void OnDestroy(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  private:
    using PropertyTable = Core::Windows::Controls::PropertyTable;

    UniversesToolPane(ProjectWindows& windows, Project& project);
    void BuildTable(Core::Windows::BoxLayout& column);
    void BuildPreview(Core::Windows::BoxLayout& column);
    UniverseView::Options LoadViewOptions() const;
    void Rebuild(std::span<const Uuid> selection);
    /// Their names count on from the first.
    UniverseRow& Add(int32_t count, int32_t firstName);
    void AddMultiple();
    std::vector<UniverseRow*> GetSelectedRows() const;
    void Delete();
    void ResetExternalUniverses();
    void ResetLevels();

    void SelectionChanged(PropertyTable* table) override;
    void ContextMenu(PropertyTable* table, Core::Windows::Vector2i position) override;
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;
    void UniversesChanged() override;

    static UserAction MakeAction(const char16_t* section, const char16_t* phrase, bool enabled) {
        using Core::Types::String;
        return UserAction(Core::Translate(String::FromLiteral(section), String::FromLiteral(phrase)), enabled);
    }

    ProjectWindows& windows_;
    Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
    bool isAdding_ = false;
    bool isRefreshPending_ = false;
    UserAction add_ = MakeAction(u"Common", u"Add", true);
    UserAction addMultiple_ = MakeAction(u"UniversesToolPane", u"AddMultiple", true);
    UserAction delete_ = MakeAction(u"Common", u"Delete", false);
    UserAction resetExternalUniverse_ = MakeAction(u"UniversesToolPane", u"ResetExternalUniverse", false);
    UserAction resetLevels_ = MakeAction(u"UniversesToolPane", u"ResetLevels", false);
    UserAction configureMANet_ = MakeAction(u"UniversesToolPane", u"ConfigureMANet", false);
    PropertyTable* table_ = nullptr;
    Core::Windows::Controls::ListEditButtons* buttons_ = nullptr;
    UniverseView* view_ = nullptr;
    WindowHandle editButton_;
};

} // namespace UI::Windows
