#pragma once

#include "UI/Support/SnapshotPlayback.h"
#include "UI/Windows/UniverseView.h"

#include <map>
#include <vector>

namespace Core {
class WindowThread;
}

namespace Model::Base {
class SimulatorView;
}

namespace UI::Windows {

struct Environment;
class SnapshotsToolPane;

/// The windows that show a project beside the main one. They go with this object.
class ProjectWindows {
  public:
    using DmxUniverse = Model::Base::DmxUniverse;
    using Project = Model::Base::Project;
    using WindowHandle = Core::Windows::WindowHandle;

    ProjectWindows(WindowHandle owner, Project& project)
        : owner_(owner)
        , project_(project)
        , playback_(project) {}
    ProjectWindows(const ProjectWindows&) = delete;
    ~ProjectWindows();

    WindowHandle GetOwner() const { return owner_; }
    /// The view that the main window shows.
    void SetView(Model::Base::SimulatorView* view) { view_ = view; }
    /// The view that the user worked in last: that one, or what a window of its own shows.
    Model::Base::SimulatorView* GetView() const;
    // What is open already comes to the top.
    enum class Pane : uint8_t {
        Universes,
        Layers,
        LayerSets,
        Scenes,
        MediaPlayers,
        VideoInputs,
        Materials,
        Snapshots,
        CameraCatalogs,
        FixtureGroups
    };
    static constexpr Pane Panes[] = {Pane::Universes,      Pane::Layers,       Pane::LayerSets, Pane::Scenes,
                                     Pane::MediaPlayers,   Pane::VideoInputs,  Pane::Materials, Pane::Snapshots,
                                     Pane::CameraCatalogs, Pane::FixtureGroups};
    void Show(Pane pane);
    std::vector<Pane> GetShown() const;
    void ShowUniverse(DmxUniverse& universe, UniverseView::Options options);
    /// Beside the main window's own.
    void ShowView(Model::Base::SimulatorView& view, const Environment& environment, Core::WindowThread& thread);
    /// Of all views that it has opened.
    void RequestFrames();

    Support::SnapshotPlayback& GetPlayback() { return playback_; }
    bool IsRecording() const;
    /// What is being recorded becomes a part of the project.
    void StopRecording();

    /// Before the project is saved.
    void StoreState();

  private:
    template<class F>
    void ForEach(F&& call) const;
    /// Null while the pane is closed.
    SnapshotsToolPane* GetSnapshots() const;

    WindowHandle owner_;
    Project& project_;
    Model::Base::SimulatorView* view_ = nullptr;
    Support::SnapshotPlayback playback_;
    WindowHandle panes_[std::size(Panes)];
    std::map<Core::Types::Uuid, WindowHandle> universeWindows_, viewWindows_;
};

} // namespace UI::Windows
