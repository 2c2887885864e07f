/*
 * Shows a project's media players in a table, with the files of the selected one in a second
 * table, and edits that playlist. Selecting a player rebuilds the file rows through ShowFiles, and
 * so do followed changes to playlists, whether they come from here or elsewhere. A row's index is
 * also the file's index in the playlist, so GetFile's result goes straight to the player.
 * UpdateFileActions enables the commands only where they have a file to work on, and the handlers
 * count on that.
 */
#include "UI/Windows/MediaPlayersToolPane.h"

#include "Core/IO/File.h"
#include "Core/Windows/Controls/Static.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "UI/Dialogs/MediaRequest.h"
#include "UI/Support/Cells/CountCell.h"
#include "UI/Support/Cells/LabelProperty.h"
#include "UI/Support/Cells/PatchUIProperty.h"
#include "UI/Support/Cells/StreamCell.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows::Controls;
using namespace Model::Base;
using Types::Property;
using Types::String;

namespace {

// The paths are followed as well as the lists, because MoveFile changes only the paths and leaves
// the list's entries in place.
constexpr PostedTrigger::Property FileLists[] = {{0, MediaPlayer::PlaylistProperty},
                                                 {0, MediaPlayer::PlaylistEntry::MediaFileProperty}};

constexpr int32_t HighestLaserRate = 240; // frames per second

// The document stores a code for the size, and MediaPlayer translates it into width and height.
// The choices carry the codes themselves as their values, and -1 stands for an unbound cell.
class SizeCell final : public Support::ValueUIProperty<uint32_t> {
  public:
    SizeCell(const String& name, DocumentProperty& bound, PropertyHandler* handler)
        : ValueUIProperty(name, bound, handler) {}

    std::vector<Choice> GetChoices() const override {
        std::vector<Choice> choices;
        for (const auto& [code, size] : MediaPlayer::GetOutputSizes())
            choices.push_back({Describe(code), int32_t(code)});
        return choices;
    }
    int32_t GetChoice() const override { return IsBound() ? int32_t(bound_.Get()) : -1; }
    void Choose(int32_t value) override { Enter(uint32_t(value)); }

  private:
    static String Describe(uint32_t code) {
        const Model::RealTime::Video::Size size = MediaPlayer::GetOutputSize(code);
        return u"{0} × {1}"_s.Arg(int32_t(size.width)).Arg(int32_t(size.height));
    }
    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override { return Describe(bound_); }
    // Sorts by the number of pixels, since the codes need not follow it: 1280 × 720 has 921,600
    // and comes before 1920 × 1080 with 2,073,600. Sizes with equally many pixels compare as
    // equal.
    int CompareValues(const uint32_t& a, const uint32_t& b) const override {
        auto count = [](uint32_t code) {
            const Model::RealTime::Video::Size size = MediaPlayer::GetOutputSize(code);
            return size.width * size.height;
        };
        return count(a) < count(b) ? -1 : count(a) > count(b);
    }
};

/// The number that consoles choose it by, its name, and whether it is there.
class FileRow final : public PropertyTableRow {
  public:
    FileRow(const Project& project, int32_t number, const MediaPlayer::PlaylistEntry& entry)
        : identifier_(entry.GetIdentifier())
        , number_(String::FromInteger(number))
        , name_(IO::File::GetFileName(IO::File::FromForeignPath(entry.MediaFile))) {
        // Looked up once, when the row is made. A file that appears or vanishes later shows only
        // after ShowFiles has built the rows again.
        if (MediaPlayer::ResolveMediaPath(&project, entry.MediaFile).IsEmpty()) {
            name_.SetText(Translate(u"MediaPlayersToolPane"_s, u"Missing"_s).Arg(name_.GetText()));
        }
    }

    Types::Uuid GetIdentifier() const override { return identifier_; }
    // Column 0 is the number, any other the name. The method is const but must hand out a mutable
    // property, hence the cast.
    Property* GetProperty(uint32_t column) const override {
        return const_cast<Support::LabelProperty*>(column ? &name_ : &number_);
    }

  private:
    const Types::Uuid identifier_;
    Support::LabelProperty number_, name_;
};

} // namespace

MediaPlayersToolPane* MediaPlayersToolPane::Open(WindowHandle owner, Project& project) {
    std::unique_ptr<MediaPlayersToolPane> pane(new MediaPlayersToolPane(project));
    return ToolPaneWindow::Open(std::move(pane), owner, Translate(u"MediaPlayersToolPane"_s, u"Title"_s), 860, 320);
}

MediaPlayersToolPane::MediaPlayersToolPane(Project& project)
    : ItemsToolPane(project, u"MediaPlayersToolPane"_s, project.MediaPlayers) {
    // Passing the current row keeps the selection at its place when the list is rebuilt.
    Follow(FileLists, [this] { ShowFiles(GetFile()); });
}

// The file table and its buttons come before FillTable, because selecting a player leads to
// ShowFiles and UpdateFileActions, which use them.
bool MediaPlayersToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_};
    BuildTable(adding, {});
    BoxLayout& column = AddColumn();
    Static* label = Static::Create(*this, Translate(name_, u"Files"_s));
    column.AddWindow(*label, label->GetPreferredSize());
    // The pane is the handler for this table, too, so the methods below compare the table they get
    // with files_.
    files_ = PropertyTable::Create(*this, this);
    const PropertyTableColumn columns[] = {{u"#"_s, 30}, {Translate(u"Common"_s, u"Name"_s), 240}};
    files_->SetColumns(columns, false);
    column.AddWindow(*files_, {200, 100}, {1, 1});
    UserAction* const addingFiles[] = {&addFile_};
    UserAction* const more[] = {&playFile_, nullptr, &moveUp_, &moveDown_};
    fileButtons_ = ListEditButtons::CreateWithActions(*this, {}, addingFiles, &deleteFiles_,
                                                      Translate(u"Common"_s, u"More"_s), more);
    column.AddWindow(*fileButtons_, fileButtons_->GetPreferredSize());
    const String titles[] = {Translate(u"Common"_s, u"Name"_s), Translate(u"Object"_s, u"Address"_s),
                             Translate(name_, u"Size"_s), Translate(name_, u"LaserRate"_s)};
    FillTable(titles, {150, 90, 90, 70});
    return true;
}

// The cells follow the order of the titles in OnCreate.
std::unique_ptr<ItemRow> MediaPlayersToolPane::MakeRow(DocumentNode& item) {
    auto& player = static_cast<MediaPlayer&>(item);
    auto row = std::make_unique<ItemRow>(player);
    row->AddCell<Support::StreamNameCell>(player.Name);
    row->AddCell<Support::UniversePatchUIProperty>(player.Patch);
    row->AddCell<SizeCell>(player.OutputResolution);
    row->AddCell<Support::CountCell>(player.ILDAFrameRate, HighestLaserRate);
    return row;
}

// --- files ---

MediaPlayer* MediaPlayersToolPane::GetPlayer() const {
    std::vector<ItemRow*> rows = GetSelectedRows();
    return rows.size() == 1 ? static_cast<MediaPlayer*>(&rows[0]->item) : nullptr;
}

// With several files selected this is the first of them: the second and fourth give 1.
int32_t MediaPlayersToolPane::GetFile() const {
    const auto& rows = files_->GetRows();
    auto found = std::ranges::find_if(rows, [](const auto& row) { return row->IsSelected(); });
    return found == rows.end() ? -1 : int32_t(found - rows.begin());
}

// Rebuilds the rows and selects one, moving the wanted index into range. If the last of three
// files is deleted, 2 becomes 1, the new last one; -1 becomes 0. Without a player the table stays
// empty, but the buttons still need updating.
void MediaPlayersToolPane::ShowFiles(int32_t selected) {
    files_->RemoveAllRows();
    if (const MediaPlayer* player = GetPlayer()) {
        int32_t number = 0;
        for (const auto* entry : player->Playlist) {
            // Numbers shown start at 1, indexes at 0.
            files_->AddRow(std::make_unique<FileRow>(project_, ++number, *entry));
        }
        // An empty playlist has no row to select, and clamp would get an upper bound of -1 below
        // its lower one.
        if (number) files_->SelectOnly(*files_->GetRows()[size_t(std::clamp(selected, 0, number - 1))]);
    }
    UpdateFileActions();
}

void MediaPlayersToolPane::SelectionChanged(PropertyTable* table) {
    // A selection among the files changes only what can be done with them. Going on would rebuild
    // the very table that reports it.
    if (table == files_) return UpdateFileActions();
    ItemsToolPane::SelectionChanged(table);
    int32_t played = 0;
    if (const MediaPlayer* player = GetPlayer()) {
        Document::ReadTransactionLock lock(&project_); // a console may choose another
        played = player->GetSelectedPlaylistEntry();
    }
    // Opens the list at the entry the player has selected. The lock is released by now, as it is
    // needed only for reading that entry.
    ShowFiles(played);
}

// Moving needs a single file with a neighbor on that side. Of three files, the second has index 1
// and can go both ways; the third has index 2, which is not below 3 - 1, so it can only go up.
void MediaPlayersToolPane::UpdateFileActions() {
    const uint32_t selected = files_->CountSelected();
    const int32_t file = GetFile(), count = int32_t(files_->GetRows().size());
    addFile_.SetEnabled(GetPlayer());
    deleteFiles_.SetEnabled(selected);
    playFile_.SetEnabled(selected == 1);
    moveUp_.SetEnabled(selected == 1 && file > 0);
    moveDown_.SetEnabled(selected == 1 && file < count - 1);
}

void MediaPlayersToolPane::DeleteSelected(PropertyTable* table) {
    if (table != files_) return ItemsToolPane::DeleteSelected(table);
    // Takes the same way as the button, so both end in DeleteFiles.
    HandleUserAction(&deleteFiles_);
}

void MediaPlayersToolPane::ContextMenu(PropertyTable* table, Core::Windows::Vector2i position) {
    if (table != files_) return ItemsToolPane::ContextMenu(table, position);
    if (table->CountSelected()) fileButtons_->ShowSecondaryMenu(*this);
}

// --- commands ---

void MediaPlayersToolPane::AddItem() {
    // An empty path means that nothing was chosen, and no player is added.
    if (const String path = Dialogs::MediaRequest::Run(*this); !path.IsEmpty()) {
        Dialogs::MediaRequest::AddPlayer(project_, path);
    }
}

bool MediaPlayersToolPane::HandleUserAction(UserAction* action) {
    if (action == &addFile_) {
        AddFile();
    } else if (action == &deleteFiles_) {
        DeleteFiles();
    } else if (action == &playFile_) {
        // GetPlayer is used unchecked here and in the move and delete handlers: a selected file
        // row implies a selected player, as ShowFiles adds rows for nothing else.
        GetPlayer()->PlayNow(GetFile());
    } else if (action == &moveUp_ || action == &moveDown_) {
        MoveFile(action == &moveUp_ ? -1 : 1);
    } else {
        return ItemsToolPane::HandleUserAction(action);
    }
    return true;
}

void MediaPlayersToolPane::AddFile() {
    const String path = Dialogs::MediaRequest::Run(*this);
    // Fetched after the dialog has closed, so it is the player selected then, or null. The new row
    // comes with the followed change to the playlist.
    MediaPlayer* player = GetPlayer();
    if (!path.IsEmpty() && player) player->AddFile(path);
}

// Swaps the paths of two neighbors, while the entries keep their places and identifiers. Moving
// index 2 up gives from = 2 and by = -1, so entries 2 and 1 trade paths and row 1 is selected. The
// caller must make sure that from + by is in the list.
void MediaPlayersToolPane::MoveFile(int32_t by) {
    MediaPlayer& player = *GetPlayer();
    const int32_t from = GetFile();
    auto &file = player.Playlist[size_t(from)]->MediaFile, &other = player.Playlist[size_t(from + by)]->MediaFile;
    {
        // Both changes belong to one transaction, which the block ends before the rows are
        // rebuilt.
        Document::WriteTransactionLock lock(&project_);
        // A copy, because file refers to the property itself, whose old path is gone after the
        // first Set.
        const String path = file;
        file.Set(other);
        other.Set(path);
    }
    // Selects the file at its new place; the followed change alone would keep the old index
    // selected.
    ShowFiles(from + by);
}

void MediaPlayersToolPane::DeleteFiles() {
    files_->SetFocus(); // before its button is disabled, and the focus goes to the table of players
    MediaPlayer& player = *GetPlayer();
    Document::WriteTransactionLock lock(&project_);
    // Goes from the end, so that a removal does not shift the files still to come. With indexes 1
    // and 3 selected, 3 goes first and 1 stays valid; the other way round, 3 would have become 2.
    // The rows must stay unchanged during the loop, as they tell what is selected.
    for (size_t i = files_->GetRows().size(); i-- > 0;) {
        if (files_->GetRows()[i]->IsSelected()) player.RemoveFile(int32_t(i));
    }
}

} // namespace UI::Windows
