/*
 * Runs the main window around one project at a time, with a drawing thread that ticks real time
 * beside it. Each way to get a project, whether new, opened, copied or found at the start, ends in
 * SetProject, which tears down what refers to the old one and builds the menu, view and panes
 * anew. The thread and the window share project_, so the window swaps it only while it holds the
 * view gate. Document triggers post a refresh of title and menu, and leaving a project goes
 * through MayLeaveProject, which may save first.
 */
#include "UI/Windows/PresentationWindow.h"

#include "Core/Concurrency/ViewGate.h"
#include "Core/Translation.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Platform/Environment.h"
#include "UI/Dialogs/AboutDialog.h"
#include "UI/Dialogs/OptionsDialog.h"
#include "UI/Dialogs/PatchDialogs.h"
#include "UI/Dialogs/ProjectRequest.h"
#include "UI/Dialogs/ProjectSettingsDialogs.h"
#include "UI/Dialogs/VideoCardIssuesDialog.h"
#include "UI/Support/Configuration.h"

namespace UI::Windows {

using namespace Core;
using namespace Core::Windows;
using namespace Model::Base;
using Concurrency::ViewGate;
using Dialogs::ProjectRequest;
using Platform::FileStamp;

/// What the menu, the title and the playback depend on: undo and redo, what is selected, and what plays.
static constexpr DocumentPropertiesTrigger::Property MenuStates[] = {
    {0, NodeChange::UndoStateChanged}, {0, Selectable::SelectedProperty}, {0, Project::PlayedSnapshotProperty}};

static constexpr uint32_t DeviceTimer = 102;

/// What is asked of a pane gives the keyboard back to it: Delete means a row there, and here the selected objects.
static WindowHandle GetAsking(const Window& window) {
    // When no window has the focus the handle is null, and the main window asks instead.
    const WindowHandle focused = WindowHandle::GetFocus().GetTopLevel();
    return focused ? focused : window.GetWindowHandle();
}

static std::unique_ptr<Project> CreateProject() {
    std::unique_ptr<Project> project = Project::Create();
    project->AddDefaultSmoke();
    project->AddDefaultSimulatorViews();
    // There are no lamps yet.
    for (SimulatorView* view : project->SimulatorViews) view->Camera->AmbientLighting.Load(1);
    return project;
}

PresentationWindow* PresentationWindow::Open(const Environment& environment, std::function<void()> closed) {
    auto* window = Create(std::make_unique<PresentationWindow>(environment, std::move(closed)), WindowHandle(),
                          u"Lumivex"_s, StatusBar, Default, Default, 1280, 800);
    if (!window) return nullptr;
    window->Show();
    window->BringToTop();
    return window;
}

PresentationWindow::PresentationWindow(const Environment& environment, std::function<void()> closed)
    : environment_(environment)
    , closed_(std::move(closed))
    , menuTrigger_(new DocumentPropertiesTrigger(this, MenuStates))
    , thread_(u"Simulator views"_s, 60, [this] {
        // Runs on the drawing thread. The gate is held during the whole tick because SetProject
        // replaces project_ under the same gate.
        ViewGate::Frame frame;
        environment_.realTime.Tick(project_.get());
    }) {}

PresentationWindow::~PresentationWindow() {
    if (project_) menuTrigger_->UnregisterAll();
}

bool PresentationWindow::OnCreate(Event&) {
    // The project comes before the thread starts, so the first tick already finds one. SetProject
    // also hands the thread to the view that it creates.
    SetProject(CreateProject());
    StartTimer(DeviceTimer, 1000);
    return thread_.Start();
}

void PresentationWindow::OnDestroy(Event& event) {
    {
        // Has to be in place before the join: a frame that waits for the gate would never end, and
        // the join would wait for it forever.
        ViewGate::Released released; // the last frame may be waiting for it
        thread_.Join();
    }
    event.handled = false;
    // Comes last, when the thread has ended and nothing ticks the project any more.
    closed_();
}

void PresentationWindow::OnSize(Event&, uint16_t width, uint16_t height) {
    // There is no view until SetProject has made the first one, and a size may arrive before that.
    if (view_) view_->Move(0, 0, width, height);
}

void PresentationWindow::OnFocusChanged(Event& event) {
    event.handled = false;
    // The main window has no use for the keyboard itself, so it passes the focus on to the view
    // inside it.
    if (HasFocus() && view_) view_->SetFocus();
}

void PresentationWindow::OnTimer(Event&, uint32_t) {
    const Gx::Device& device = environment_.resources.GetRenderer().GetDevice();
    // A failure is reported once per window. While a modal dialog is open the flag stays unset, so
    // a later tick tries again.
    if (device.IsHealthy() || hasReportedDevice_ || GetModalDepth()) return;
    // Set before the dialog runs, as the timer may go on ticking while it is open.
    hasReportedDevice_ = true;
    Dialogs::VideoCardIssuesDialog::Run(*this, device.GetLastError(), device.HasFailedWhileRendering());
}

// --- projects and views ---

void PresentationWindow::SetProject(std::unique_ptr<Project> project) {
    // Playback belongs to windows_ and works on the old project, so it stops while both still
    // exist.
    if (windows_) windows_->GetPlayback().Stop();
    ViewGate::Input gate;
    if (view_) view_->Destroy();
    std::vector<ProjectWindows::Pane> panes;
    // Noted before windows_ goes, because its destructor closes the panes. They are opened again
    // below for the new project.
    if (windows_) panes = windows_->GetShown();
    windows_ = nullptr;
    // Must precede the next assignment, which frees the project that the trigger is registered
    // with.
    menuTrigger_->UnregisterAll();
    project_ = std::move(project);
    // ShowView(0) below needs at least one view.
    if (project_->SimulatorViews.IsEmpty()) project_->AddDefaultSimulatorViews();
    menuTrigger_->Register(project_.get());
    // Those that no console runs begin by themselves.
    for (Model::Base::MediaPlayer* player : project_->MediaPlayers) {
        if (!player->Playlist.IsEmpty() && !player->Patch.Universe) player->SelectPlaylistEntry(0);
    }
    // Comes after the default views and the started playlists, so that these don't make a freshly
    // opened project look changed.
    project_->GetUndo().SetSaved();
    lampsLeftOut_.clear();
    // Without a file the old stamp stays, which does no harm: Save compares stamps only when the
    // project has a file.
    if (project_->file) fileStamp_ = FileStamp::Of(project_->file->GetPath().ToNative());

    auto menu = std::make_unique<MainMenu>(*project_, environment_.library);
    // The window gets the new menu before the assignment to menu_ frees the old one.
    SetMenu(menu.get());
    menu_ = std::move(menu);
    view_ = CreateOnThread(std::make_unique<SimulatorViewWindow>(environment_, *project_), &thread_, *this, String(),
                           Child | Borderless | NoErase);
    windows_ = std::make_unique<ProjectWindows>(*this, *project_);
    for (ProjectWindows::Pane pane : panes) windows_->Show(pane);
    ShowView(0);
    Vector2i size = GetClientSize();
    view_->Move(0, 0, size.x, size.y);
    view_->Show();
    view_->SetFocus();
    UpdateTitle();
    RequestUserActionUpdate();
}

void PresentationWindow::ShowView(uint32_t number) {
    // SetProject calls this while it holds the gate already, so one thread enters it twice. The
    // number has to be a valid index into SimulatorViews.
    ViewGate::Input gate;
    view_->SetView(project_->SimulatorViews[number]);
    // ProjectWindows falls back to this view when no view window has been used last.
    windows_->SetView(view_->GetView());
    view_->NoteUse();
    RequestUserActionUpdate(); // what the mouse can do there is another thing
}

void PresentationWindow::OpenFirst(const String& path) {
    // A path that was given settles the matter: if it can't be opened, the window keeps the new
    // project from OnCreate and asks for no other.
    if (!path.IsNull()) {
        OpenProject(path);
        return;
    }
    if (std::unique_ptr<Project> companion = ProjectFile::OpenCompanion()) return SetProject(std::move(companion));
    ChooseProject();
}

/// The one before is offered first, or its folder when it has gone.
void PresentationWindow::ChooseProject() {
    String path = environment_.configuration.MostRecentProject.GetValue();
    // For a missing "shows/a.q7p" the dialog gets "shows/", a folder without a file name. A path
    // that was never set stays empty.
    if (!path.IsEmpty() && !IO::File::Exists(path)) path = IO::File::GetDirectory(path) + u"/";
    if (ProjectRequest::ChooseFile(GetAsking(*this), path)) OpenProject(path);
}

void PresentationWindow::OpenCopy(const String& path) {
    std::unique_ptr<Project> project = ProjectRequest::Open(*this, path);
    if (!project) return;
    // Called while the project still knows its file, which the next line takes away.
    Model::Base::MediaPlayer::KeepFiles(*project);
    // Without a file, Save asks for a target and the title shows the name of a new project. The
    // original is thus not overwritten by a plain Save.
    project->file = nullptr;
    SetProject(std::move(project));
}

bool PresentationWindow::OpenProject(const String& path) {
    std::unique_ptr<Project> project = ProjectRequest::Open(GetAsking(*this), path);
    if (!project) return false;
    SetProject(std::move(project));
    // Remembered only after success, so a file that can't be read doesn't replace the last good
    // one.
    environment_.configuration.MostRecentProject.SetValue(path);
    return true;
}

String PresentationWindow::GetProjectName() const {
    return project_->file ? IO::File::GetFileName(project_->file->GetPath())
                          : Translate(u"ProjectFile"_s, u"NewProject"_s);
}

void PresentationWindow::UpdateTitle() {
    SetText((project_->GetUndo().IsChanged() ? u"*"_s : String::Empty()) + GetProjectName() + u" - Lumivex");
}

void PresentationWindow::TriggerFired(DocumentTrigger*, uint8_t) {
    // Posted, so the work is done after the change that fired and not in the middle of it. The
    // function reads windows_ and project_ when it runs, so after a switch it refreshes for the
    // new project.
    PostCallback([this] {
        windows_->GetPlayback().StopIfOver();
        UpdateTitle();
        RequestUserActionUpdate();
    });
}

bool PresentationWindow::MayLeaveProject() {
    // What is being recorded is a change, too.
    if (!project_->GetUndo().IsChanged() && !windows_->IsRecording()) return true;
    ProjectRequest::Answer answer = ProjectRequest::AskAboutChanges(GetAsking(*this), GetProjectName());
    // Stopping makes the recording a part of the project, so it has to happen before Save writes.
    // A discarded recording is left as it is.
    if (answer == ProjectRequest::Answer::Save) windows_->StopRecording();
    // A save that fails or is cancelled gives false too, so the project stays and nothing is lost.
    return answer == ProjectRequest::Answer::Discard || (answer == ProjectRequest::Answer::Save && Save(false));
}

/// Where a new project is offered to be saved: beside the one before.
String PresentationWindow::GetFirstPath() const {
    String folder = IO::File::GetDirectory(environment_.configuration.MostRecentProject.GetValue());
    // Covers both a folder that has gone and a setting that is still empty.
    if (!IO::Directory::Exists(folder)) folder = String::FromNative(Platform::GetHomeFolder());
    return IO::File::CombinePath(folder, GetProjectName() + u".q7p");
}

bool PresentationWindow::Save(bool underNewName) {
    using Dialogs::LightWithoutAddressRequest;
    const WindowHandle owner = GetAsking(*this);
    // lampsLeftOut_ is kept from one save to the next and cleared by SetProject, so the request
    // can tell which lamps the user knows about.
    if (!LightWithoutAddressRequest::Run(owner, *project_, LightWithoutAddressRequest::Purpose::Save, &lampsLeftOut_))
        return false;
    String path = project_->file ? project_->file->GetPath() : GetFirstPath();
    // A stamp that differs from the one last read or written means that something else changed the
    // file. A file that was deleted raises no question and is simply written again. Under a new
    // name the old file isn't touched, so its stamp doesn't matter.
    if (project_->file && !underNewName && IO::File::Exists(path) && FileStamp::Of(path.ToNative()) != fileStamp_) {
        using Answer = ProjectRequest::ReplaceAnswer;
        Answer answer = ProjectRequest::AskAboutForeignChanges(owner, GetProjectName());
        if (answer == Answer::Cancel) return false;
        // SaveAs here leads into the choice of a target below, as if the user had asked for a new
        // name at once.
        underNewName = answer == Answer::SaveAs;
    }
    if ((!project_->file || underNewName) && !ProjectRequest::ChooseTarget(owner, path)) return false;
    // Waits until the user can no longer cancel, and comes before the writing so that the state
    // gets into the file.
    windows_->StoreState();
    if (!ProjectRequest::Save(owner, *project_, path)) return false;
    project_->GetUndo().SetSaved();
    // Taken again after the writing, or the next save would take this one for a change by someone
    // else.
    fileStamp_ = FileStamp::Of(path.ToNative());
    environment_.configuration.MostRecentProject.SetValue(path);
    UpdateTitle();
    return true;
}

// --- commands ---

void PresentationWindow::OnClose(Event& event) {
    // Marking the event as handled keeps the window open; otherwise closing goes on as usual.
    event.handled = !MayLeaveProject();
}

void PresentationWindow::UpdateUserActions(Event& event, Window* menuWindow) {
    Window::UpdateUserActions(event, menuWindow);
    menu_->Update([this](MainMenu::Choice choice) { return GetState(choice); });
    menu_->NameEdits(project_->GetUndo());
}

// Serves the same commands as HandleUserAction. A command added to one needs its case in the
// other, or it is offered and does nothing, or works but is never offered.
MainMenu::State PresentationWindow::GetState(MainMenu::Choice choice) const {
    switch (choice.command) {
    case Command::New:
    case Command::Open:
    case Command::Save:
    case Command::SaveAs:
    case Command::ProjectInformation:
    case Command::Options:
    case Command::RenderingSettings:
    case Command::Quit:
    case Command::ToolPane:
    case Command::About:
        return MainMenu::Enabled;
    case Command::Undo:
        return project_->GetUndo().GetUndoCount() ? MainMenu::Enabled : MainMenu::Disabled;
    case Command::Redo:
        return project_->GetUndo().GetRedoCount() ? MainMenu::Enabled : MainMenu::Disabled;
    case Command::OpenView:
        return MainMenu::Enabled;
    case Command::ShowView:
        // Compares with the view in the main window only; views in windows of their own get no
        // check mark.
        return project_->SimulatorViews[size_t(choice.number)] == view_->GetView() ? MainMenu::Checked
                                                                                   : MainMenu::Enabled;
    default:
        return MainMenu::NotServed;
    }
}

bool PresentationWindow::HandleUserAction(UserAction* action) {
    auto [command, number] = MainMenu::GetChoice(*action);
    switch (command) {
    case Command::New:
        if (MayLeaveProject()) SetProject(CreateProject());
        return true;
    case Command::Open:
        if (MayLeaveProject()) ChooseProject();
        return true;
    case Command::Save:
    case Command::SaveAs:
        Save(command == Command::SaveAs);
        return true;
    case Command::ProjectInformation:
        Dialogs::ProjectInformationDialog::Run(*this, *project_);
        return true;
    case Command::Options:
        Dialogs::OptionsDialog::Run(*this, environment_.configuration);
        // Options may change how views look, so the main view and the separate view windows are
        // all drawn again.
        view_->RequestFrame();
        windows_->RequestFrames();
        return true;
    case Command::RenderingSettings:
        Dialogs::RenderingSettingsDialog::Run(*this, *project_);
        return true;
    case Command::Quit:
        if (MayLeaveProject()) Destroy();
        return true;
    case Command::Undo:
        project_->GetUndo().Undo();
        // The next edit forgets what was undone, and may come before anything that is posted.
        windows_->GetPlayback().StopIfOver();
        return true;
    case Command::Redo:
        project_->GetUndo().Redo();
        return true;
    case Command::ToolPane:
        windows_->Show(ProjectWindows::Pane(number));
        return true;
    case Command::About:
        Dialogs::AboutDialog::Run(*this, environment_.resources.GetRenderer().GetDevice());
        return true;
    case Command::OpenView:
        windows_->ShowView(*project_->SimulatorViews[size_t(number)], environment_, thread_);
        return true;
    case Command::ShowView:
        ShowView(uint32_t(number));
        return true;
    default:
        return false;
    }
}

} // namespace UI::Windows
