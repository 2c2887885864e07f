#pragma once

#include "UI/Support/SnapshotRecording.h"
#include "UI/Windows/ItemsToolPane.h"

namespace UI::Windows {

class ProjectWindows;

/// The table of the project's snapshots: looks and pieces of a show, recorded and played here.
class SnapshotsToolPane final : public ItemsToolPane {
  public:
    static SnapshotsToolPane* Open(ProjectWindows& windows, Project& project);

    bool OnCreate(Event& event) override;
    void OnClose(Event& event) override;
    void OnDestroy(Event& event) override;
    bool HandleUserAction(UserAction* action) override;
    /// What has been recorded becomes a snapshot.
    void StopRecording();
    bool IsRecording() const { return recording_ != nullptr; }

  private:
    SnapshotsToolPane(ProjectWindows& windows, Project& project);
    std::unique_ptr<ItemRow> MakeRow(Model::Base::DocumentNode& item) override;
    /// What was recorded since StartRecording, else how everything looks now.
    void AddItem() override;
    void SelectionChanged(PropertyTable* table) override;
    /// How everything looks now. Null when a snapshot would keep nothing of it, which the user has been told.
    std::unique_ptr<Model::Base::Snapshot> RecordLook();
    void StartRecording();
    void TogglePlaying();
    /// Also tells which one plays.
    void UpdateLengths();

    ProjectWindows& windows_;
    std::unique_ptr<Support::SnapshotRecording> recording_;
    UserAction recordLook_ = MakeAction(u"SnapshotsToolPane", u"RecordLook", true);
    UserAction startRecording_ = MakeAction(u"SnapshotsToolPane", u"StartRecording", true);
    UserAction stopRecording_ = MakeAction(u"SnapshotsToolPane", u"StopRecording", false);
    UserAction play_ = MakeAction(u"SnapshotsToolPane", u"Play", false);
};

} // namespace UI::Windows
