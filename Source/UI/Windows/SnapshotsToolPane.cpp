/*
 * Records, lists and plays a project's snapshots in a table pane. Taking a look and ending a
 * recording both lead to AddItem, which finishes the running recording_ if there is one and
 * otherwise captures a single frame, then names and inserts the result. Playback belongs to
 * ProjectWindows; the pane follows the project's PlayedSnapshot to keep the row texts and the play
 * action current.
 */
#include "UI/Windows/SnapshotsToolPane.h"

#include "Core/Windows/Dialogs/MessageBox.h"
#include "Model/Base/Project/Snapshot.h"
#include "UI/Dialogs/PatchDialogs.h"
#include "UI/Support/Cells/LabelProperty.h"
#include "UI/Windows/ProjectWindows.h"

namespace UI::Windows {

using namespace Core;
using namespace Model::Base;
using Model::Operations::RecordSnapshotOperation;
using Types::Expression;
using Types::String;

constexpr Phrases GetPhrase{u"SnapshotsToolPane"};

namespace {

class SnapshotRow final : public ItemRow {
  public:
    explicit SnapshotRow(Snapshot& snapshot)
        : ItemRow(snapshot) {
        AddCell<Support::StringUIProperty>(snapshot.Name);
        auto length = std::make_unique<Support::LabelProperty>(String::Empty(), this);
        // Kept for Update, which sets the text later; cells_ takes over the ownership on the next
        // line.
        length_ = length.get();
        cells_.push_back(std::move(length));
    }
    void Update(bool isPlaying) {
        if (!HasItem()) return;
        const uint32_t duration = static_cast<Snapshot&>(item).Duration;
        // A Duration of 2500 is formatted as 2.5; zero stands for a single look, which gets a word
        // instead of a time.
        String text = duration ? Expression::FormatValue(float(duration) / 1000, Expression::Time) : GetPhrase(u"Look");
        length_->SetText(isPlaying ? GetPhrase(u"Playing").Arg(text) : text);
    }

  private:
    Support::LabelProperty* length_;
};

} // namespace

SnapshotsToolPane* SnapshotsToolPane::Open(ProjectWindows& windows, Project& project) {
    std::unique_ptr<SnapshotsToolPane> pane(new SnapshotsToolPane(windows, project));
    return ToolPaneWindow::Open(std::move(pane), windows.GetOwner(), GetPhrase(u"Title"), 400, 320);
}

SnapshotsToolPane::SnapshotsToolPane(ProjectWindows& windows, Project& project)
    : ItemsToolPane(project, u"SnapshotsToolPane"_s, project.Snapshots)
    , windows_(windows) {}

bool SnapshotsToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&recordLook_, &startRecording_, &stopRecording_};
    UserAction* const more[] = {&play_};
    BuildTable(adding, more);
    const String titles[] = {Translate(u"Common"_s, u"Name"_s), GetPhrase(u"Length")};
    FillTable(titles, {200, 120});
    static constexpr PostedTrigger::Property Played[] = {{0, Project::PlayedSnapshotProperty}};
    Follow(Played, [this] {
        UpdateLengths();
        // The play action depends on PlayedSnapshot as well, so it has to be worked out again
        // although the selection is the same.
        SelectionChanged(table_);
    });
    return true;
}

/// What is being recorded would be lost.
void SnapshotsToolPane::OnClose(Event& event) {
    if (recording_) AddItem();
    event.handled = false;
}

void SnapshotsToolPane::OnDestroy(Event& event) {
    // Drops what is still being recorded without making a snapshot of it; OnClose has emptied this
    // already if it ran first.
    recording_ = nullptr;
    ItemsToolPane::OnDestroy(event);
}

std::unique_ptr<ItemRow> SnapshotsToolPane::MakeRow(DocumentNode& item) {
    auto& snapshot = static_cast<Snapshot&>(item);
    auto row = std::make_unique<SnapshotRow>(snapshot);
    row->Update(&snapshot == project_.PlayedSnapshot.Get());
    return row;
}

void SnapshotsToolPane::UpdateLengths() {
    const Snapshot* played = project_.PlayedSnapshot.Get();
    for (const auto& row : table_->GetRows()) {
        auto* shown = static_cast<SnapshotRow*>(row.get());
        shown->Update(&shown->item == played);
    }
}

void SnapshotsToolPane::SelectionChanged(PropertyTable* table) {
    ItemsToolPane::SelectionChanged(table);
    // While a snapshot plays, the action stays enabled whatever is selected, because it can then
    // stop the playback.
    play_.SetEnabled(project_.PlayedSnapshot.Get() || table->CountSelected() == 1);
}

// --- commands ---

void SnapshotsToolPane::AddItem() {
    // Moving it out leaves recording_ null, so IsRecording turns false even if no snapshot comes
    // of it.
    std::unique_ptr<Support::SnapshotRecording> recording = std::move(recording_);
    std::unique_ptr<Snapshot> snapshot = recording ? recording->Finish() : RecordLook();
    if (!snapshot) return;
    // Locked only here, after RecordLook, which may have waited for the user in a dialog.
    Document::WriteTransactionLock lock(&project_);
    snapshot->Name.Load(GetNewName());
    project_.Snapshots.Insert(std::move(snapshot));
}

std::unique_ptr<Snapshot> SnapshotsToolPane::RecordLook() {
    using Dialogs::LightWithoutAddressRequest;
    if (!LightWithoutAddressRequest::Run(*this, project_, LightWithoutAddressRequest::Purpose::Record)) return nullptr;
    RecordSnapshotOperation operation(project_);
    operation.RecordFrame(0);
    std::unique_ptr<Snapshot> snapshot = operation.Finish();
    const Snapshot::Frame& frame = snapshot->Frames[0];
    // One frame was recorded, so index 0 is the whole look. It counts if it holds DMX levels or
    // media streams; either is enough.
    if (!frame.DmxLevelsRecords.empty() || !frame.MediaStreamRecords.empty()) return snapshot;
    using Core::Windows::Dialogs::MessageBox;
    MessageBox::Show(*this, GetPhrase(u"Title"), GetPhrase(u"NothingLive"), MessageBox::Icon::Information,
                     {Translate(u"Common"_s, u"Ok"_s)});
    return nullptr;
}

void SnapshotsToolPane::StartRecording() {
    // This look is thrown away. It is taken so that a recording doesn't start when the user
    // declines the request or there is nothing to capture.
    if (!RecordLook()) return;
    recording_ = std::make_unique<Support::SnapshotRecording>(project_);
    recordLook_.SetEnabled(false);
    startRecording_.SetEnabled(false);
    stopRecording_.SetEnabled(true);
    SetText(GetPhrase(u"Recording"));
}

void SnapshotsToolPane::StopRecording() {
    // Takes the way of the user action, so that the actions and the title are reset along with the
    // recording.
    if (recording_) HandleUserAction(&stopRecording_);
}

void SnapshotsToolPane::TogglePlaying() {
    Support::SnapshotPlayback& playback = windows_.GetPlayback();
    const std::vector<ItemRow*> rows = GetSelectedRows();
    auto* selected = rows.size() == 1 ? static_cast<Snapshot*>(&rows[0]->item) : nullptr;
    // With A playing, selecting just B starts B, while selecting A, nothing or several rows stops
    // the playback.
    if (!selected || selected == project_.PlayedSnapshot.Get()) {
        playback.Stop();
    } else {
        playback.Start(*selected);
    }
}

bool SnapshotsToolPane::HandleUserAction(UserAction* action) {
    if (action == &startRecording_) {
        StartRecording();
        return true;
    }
    if (action == &play_) {
        TogglePlaying();
        return true;
    }
    if (action != &recordLook_ && action != &stopRecording_) return ItemsToolPane::HandleUserAction(action);
    recordLook_.SetEnabled(true);
    startRecording_.SetEnabled(true);
    stopRecording_.SetEnabled(false);
    SetText(GetPhrase(u"Title"));
    // Both remaining actions go on as the base's add action; recording_ tells AddItem which of the
    // two it was.
    return ItemsToolPane::HandleUserAction(&add_);
}

} // namespace UI::Windows
