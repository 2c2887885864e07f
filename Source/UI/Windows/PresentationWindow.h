#pragma once

#include "Core/WindowThread.h"
#include "Platform/FileStamp.h"
#include "UI/Windows/MainMenu.h"
#include "UI/Windows/ProjectWindows.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <set>

namespace UI::Windows {

/// The main window: a project, the view through which it is seen, and the thread that draws.
class PresentationWindow final : public Core::Windows::Window, public Model::Base::DocumentTriggerHandler {
  public:
    using Project = Model::Base::Project;

    /// Opens with a new project. Calls back when the window has been closed.
    static PresentationWindow* Open(const Environment& environment, std::function<void()> closed);
    PresentationWindow(const Environment& environment, std::function<void()> closed);
    ~PresentationWindow() override;

    /// The project at the start: the one at the path if there is one, else the one beside the program, else the
    /// user's choice.
    void OpenFirst(const Core::Windows::String& path);
    /// As a new project, which has yet to get a name.
    void OpenCopy(const Core::Windows::String& path);
    /// False when it can't be read; the window then keeps what it has.
    bool OpenProject(const Core::Windows::String& path);
    void SetProject(std::unique_ptr<Project> project);
    Project& GetProject() const { return *project_; }
    void ShowView(uint32_t number);

    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;
    void OnFocusChanged(Event& event) override;
    void OnTimer(Event& event, uint32_t timer) override;
    void OnClose(Event& event) override;
    void OnDestroy(Event& event) override;
    void UpdateUserActions(Event& event, Window* menuWindow) override;
    bool HandleUserAction(Core::Windows::UserAction* action) override;

  private:
    MainMenu::State GetState(MainMenu::Choice choice) const;
    Core::Windows::String GetProjectName() const;
    void UpdateTitle();
    /// Asks about changes. False when the project has to stay.
    bool MayLeaveProject();
    bool Save(bool underNewName);
    void ChooseProject();
    Core::Windows::String GetFirstPath() const;

    Environment environment_;
    std::function<void()> closed_;
    std::unique_ptr<Project> project_;
    std::set<Core::Types::Uuid> lampsLeftOut_; ///< not saved, as the user knows, for want of an address
    Platform::FileStamp fileStamp_;            ///< of the project's file, as last read or written
    bool hasReportedDevice_ = false;
    Core::Types::Ref<Model::Base::DocumentTrigger> menuTrigger_;
    std::unique_ptr<MainMenu> menu_;
    SimulatorViewWindow* view_ = nullptr;
    std::unique_ptr<ProjectWindows> windows_;
    Core::WindowThread thread_;
};

} // namespace UI::Windows
