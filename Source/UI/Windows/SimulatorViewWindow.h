#pragma once

#include "Core/Windows/GxWindow.h"
#include "Model/Base/Document/DocumentTrigger.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/ViewportRenderer.h"
#include "UI/Windows/Environment.h"
#include "UI/Windows/MainMenu.h"
#include "UI/Windows/SelectionDropTarget.h"
#include "UI/Windows/SimulatorViewCommands.h"
#include "UI/Windows/SimulatorViewNavigatorHandler.h"
#include "UI/Windows/ViewWidgets.h"

namespace UI::Windows {

/// Shows a project through one of its views.
class SimulatorViewWindow final : public Core::Windows::GxWindow,
                                  public Model::RealTime::RealTimeRenderer,
                                  public Model::Base::DocumentTriggerHandler {
  public:
    using SimulatorView = Model::Base::SimulatorView;

    SimulatorViewWindow(const Environment& environment, Model::Base::Project& project);
    ~SimulatorViewWindow() override;

    /// To be called before the window is shown. The view belongs to the project.
    void SetView(SimulatorView* view);
    SimulatorView* GetView() const { return view_; }
    Model::Base::Project& GetProject() const { return project_; }
    Support::Navigator& GetNavigator() const { return widgets_.GetNavigator(); }
    /// What transforms in this view change: where the selection stands, or only where the plot shows it.
    Model::Base::Placement GetEditedPlacement() const { return view_->GetEditedPlacement(GetNavigator().IsPlotOnly()); }
    const ViewWidgets& GetWidgets() const { return widgets_; }
    /// Where the user worked last, or null if that is closed. The keyboard alone doesn't tell: a click into the main
    /// window's menu takes it there.
    static const SimulatorViewWindow* GetLastUsed() { return static_cast<SimulatorViewWindow*>(FromHandle(lastUsed_)); }
    void NoteUse() { lastUsed_ = *this; }
    /// From any thread.
    void RequestFrame() { isOutdated_ = true; }

    /// As the mouse asks: what lies under a point, or in the rectangle between two. Whether the selection changed.
    bool Select(Core::Windows::Vector2i from, Core::Windows::Vector2i to, Model::Base::Selection::PickMode mode,
                Support::DominantAxis axis);
    /// What a click there selects, or null.
    Model::Base::Object* PickObject(Core::Windows::Vector2i position);
    /// Of the scene, under a pixel.
    std::optional<Core::Types::Composite::Vector3f> PickPoint(Core::Windows::Vector2i position);
    void Run(Command command, int32_t number = 0);
    /// A part of the main menu, at the mouse.
    void ShowMenu(MainMenu::Part part);
    void ToggleControlPane();
    bool IsMappingMaterial() const { return widgets_.IsMappingMaterial(); }
    void SetMappingMaterial(bool isMapping) { widgets_.SetMappingMaterial(isMapping); }

    void BeginFrame() override {}
    void Refresh(bool suppressContinuous) override;
    void EndFrame() override {}
    void Render() override;
    bool IsWriting() const override { return widgets_.IsWriting(); }
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;

    void OnMouse(Event& event, Core::Windows::MouseEvent kind, const Core::Windows::Vector2i& position,
                 const Core::Windows::Vector2f& wheel, uint32_t modifiers) override;
    void OnKey(Event& event, uint32_t key, bool down, uint32_t modifiers) override;
    void OnChar(Event& event, char16_t character) override;
    void OnSize(Event& event, uint16_t width, uint16_t height) override;
    Core::Windows::DropEffect QueryDrop(Core::Windows::DragAndDrop* drag, Core::Windows::Vector2i position,
                                        uint32_t modifiers) override;
    void Drop(Core::Windows::DragAndDrop* drag, Core::Windows::Vector2i position, uint32_t modifiers) override;
    void DragLeave() override;
    void UpdateUserActions(Event& event, Window* menuWindow) override;
    bool HandleUserAction(Core::Windows::UserAction* action) override;

  private:
    static inline WindowHandle lastUsed_;

    Gx::ViewportOptions GetOptions() const;
    Core::Types::Composite::Vector3f FindInsertionPoint();
    std::optional<Core::Types::Composite::Vector3f> FindLevelSurface(const Model::Base::SimulatorView& view,
                                                                     bool hidesTrusses = false);
    SimulatorViewCommands::Context GetCommandContext();
    void ChooseMappingRegion();
    void ShapeCamera();
    void ShowHint();

    Environment environment_;
    Model::Base::Project& project_;
    SimulatorView* view_ = nullptr;
    Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
    SimulatorViewNavigatorHandler navigatorHandler_;
    std::atomic<bool> isOutdated_ = true;
    std::atomic<bool> hasInput_ = false; // since the last picture
    ViewWidgets widgets_;
    Core::Types::String mouseHint_;
    SelectionDropTarget dropTarget_;
    const Model::Base::Object* levelBeforeClick_ = nullptr; // only to compare: it may be gone
    Gx::ViewportRenderer viewport_;
    Gx::WindowSurface surface_;
    Core::Windows::FrameImage picture_;
};

} // namespace UI::Windows
