#pragma once

#include "UI/Windows/ItemsToolPane.h"

namespace Model::Base {
class MediaPlayer;
}

namespace UI::Windows {

/// The table of the project's media players, with the files that the selected one plays.
class MediaPlayersToolPane final : public ItemsToolPane {
  public:
    static MediaPlayersToolPane* Open(WindowHandle owner, Project& project);

    bool OnCreate(Event& event) override;
    bool HandleUserAction(UserAction* action) override;

  private:
    explicit MediaPlayersToolPane(Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    void AddItem() override;
    void NameNew(ItemRow&) override {} // it has the name of its file
    void SelectionChanged(PropertyTable* table) override;
    void DeleteSelected(PropertyTable* table) override;
    void ContextMenu(PropertyTable* table, Core::Windows::Vector2i position) override;

    /// Null unless a single one is selected.
    Model::Base::MediaPlayer* GetPlayer() const;
    /// Of the selected one; -1 for none.
    int32_t GetFile() const;
    void ShowFiles(int32_t selected);
    void UpdateFileActions();
    void AddFile();
    void MoveFile(int32_t by);
    void DeleteFiles();

    UserAction addFile_ = MakeAction(u"MediaPlayersToolPane", u"AddFile", false);
    UserAction deleteFiles_ = MakeAction(u"MediaPlayersToolPane", u"DeleteFiles", false);
    UserAction playFile_ = MakeAction(u"MediaPlayersToolPane", u"PlayFile", false);
    UserAction moveUp_ = MakeAction(u"MediaPlayersToolPane", u"MoveUp", false);
    UserAction moveDown_ = MakeAction(u"MediaPlayersToolPane", u"MoveDown", false);
    PropertyTable* files_ = nullptr;
    Core::Windows::Controls::ListEditButtons* fileButtons_ = nullptr;
};

} // namespace UI::Windows
