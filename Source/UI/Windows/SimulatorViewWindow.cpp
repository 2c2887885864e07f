/*
 * Draws a 3-D view into a window and passes the window's input on to its widgets and commands.
 * Changes in the project, new sizes and the navigator's handler ask for a frame, and Refresh
 * renders it while the window is visible. Render draws into a texture, reads the pixels back and
 * presents them. Drawing and picking share the options from GetOptions, so a pick sees the picture
 * as it is shown, with a previewed move. Commands get their surroundings from GetCommandContext.
 * SetView has to come before frames, picks and commands, which use view_ without a test.
 */
#include "UI/Windows/SimulatorViewWindow.h"

#include "Core/Concurrency/ViewGate.h"
#include "Core/Translation.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Operations/GetExtentOperation.h"
#include "UI/Dialogs/RenderImageDialog.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"
#include "UI/Support/Configuration.h"
#include "UI/Support/SelectablesDragAndDrop.h"
#include "UI/Windows/MouseHint.h"
#include "UI/Windows/SimulatorViewCommands.h"

namespace UI::Windows {

using namespace Core::Windows;
using Core::operator""_s;
using Core::Types::Ref;
using Core::Types::Composite::Vector3f;
using namespace Model::Base;

namespace {

/// Whatever changes in the project may change the picture.
class AnyChangeTrigger final : public DocumentTrigger {
  public:
    using DocumentTrigger::DocumentTrigger;
    bool MatchesClassAndProperty(uint32_t, uint32_t) const override { return true; }
};

} // namespace

SimulatorViewWindow::SimulatorViewWindow(const Environment& environment, Project& project)
    : GxWindow(DepthBuffer)
    , environment_(environment)
    , project_(project)
    , trigger_(new AnyChangeTrigger(this))
    , navigatorHandler_(*this, environment.configuration)
    , widgets_(*this, project, environment.resources, environment.configuration, navigatorHandler_,
               [this] { RequestFrame(); })
    , dropTarget_(project)
    , viewport_(project, environment.resources)
    , surface_(environment.resources.GetRenderer()) {
    // Registered only now that the members stand, since TriggerFired and Refresh reach into
    // widgets_ and viewport_.
    trigger_->Register(&project_);
    environment_.realTime.AddRenderer(this);
}

SimulatorViewWindow::~SimulatorViewWindow() {
    // Both registrations end here, so that no frame and no trigger reaches members that are being
    // destroyed.
    environment_.realTime.RemoveRenderer(this);
    trigger_->UnregisterAll();
    Gx::FrameTimes::Disturb();
}

void SimulatorViewWindow::SetView(SimulatorView* view) {
    view_ = view;
    // The view may not be null. OnSize is then called by hand with the present size, because it
    // gives the new camera its shape and asks for a frame.
    widgets_.SetView(*view);
    Event event{*this};
    OnSize(event, GetWidth(), GetHeight());
}

void SimulatorViewWindow::TriggerFired(DocumentTrigger*, uint8_t) {
    widgets_.NoteChange();
    RequestFrame();
}

// A hidden window doesn't get as far as the exchange, so its mark stays until it is visible again.
// The mark is cleared before the frame is rendered, so a request that comes while drawing counts
// for the next call.
void SimulatorViewWindow::Refresh(bool) {
    // The widgets come first, as they may ask for a frame through the callback that the
    // constructor gave them.
    if (IsVisible()) widgets_.Refresh();
    // Objects that are moved by others tell no trigger.
    if (!IsVisible() || !(isOutdated_.exchange(false) || viewport_.IsOutdated())) return;
    RenderFrame();
}

Gx::ViewportOptions SimulatorViewWindow::GetOptions() const {
    Gx::ViewportOptions options;
    options.displayScale = GetDpiScale();
    options.time = environment_.realTime.GetTime();
    options.softwarePatience = float(environment_.configuration.SoftwareRenderingPatience.GetValue());
    options.showsStatus = true;
    options.hidesTitle = widgets_.IsControlPaneShown();
    if (const auto& preview = navigatorHandler_.GetPreview()) {
        options.preview = {.movesSelected = true,
                           .movesPlotOrigins = GetEditedPlacement() == Placement::Scene,
                           .transformation = *preview};
    }
    options.showsMaterialMapping = IsMappingMaterial();
    if (IsMappingMaterial()) {
        // The region is read under this lock. Without a valid rectangle, mappingRegion keeps its
        // default.
        Document::ReadTransactionLock lock(&project_);
        const MappingRegion* region = widgets_.GetMappingRegion();
        const MappingRegion::NormalizedRect rect =
            region ? region->GetNormalizedRect() : MappingRegion::NormalizedRect();
        if (rect.valid) options.mappingRegion = {rect.left, rect.top, rect.right, rect.bottom};
    }
    options.focusPlanes = GetNavigator().GetFocusPlanes();
    options.palette.statusText = environment_.configuration.NavigatorColor.GetValue();
    options.palette.selection = environment_.configuration.SelectionColor.GetValue();
    options.palette.label = environment_.configuration.LabelColor.GetValue();
    options.palette.highlight = environment_.configuration.HighlightColor.GetValue();
    return options;
}

void SimulatorViewWindow::Render() {
    Gx::Device::Scope rendering(environment_.resources.GetRenderer().GetDevice());
    Ref<Gx::Texture> target = surface_.BeginFrame();
    // Without a target there is no frame, and hasInput_ stays set for the next one.
    if (!target) return;
    // Makes its matrices from the size of the target, so the widgets are laid over the scene as it
    // is drawn there. It refers to locals of this call and must not be kept beyond it.
    auto overlay = [&](Gx::RenderCommandEncoder& encoder) {
        auto context = Gx::RenderingContext::Create(*view_, {}, target->GetWidth(), target->GetHeight());
        widgets_.Draw(encoder, context.viewMatrix * context.projectionMatrix);
    };
    Gx::ViewportOptions options = GetOptions();
    // Reading clears the mark, so input counts for one frame.
    options.hasInput = hasInput_.exchange(false);
    if (viewport_.Render(target, *view_, options, overlay)) RequestFrame();
    picture_.width = target->GetWidth();
    picture_.height = target->GetHeight();
    // The width is widened before it is multiplied, so the product can't overflow an int. With
    // four values for a pixel, 1920 by 1080 make 8294400. If the target can't be read into them,
    // nothing is presented.
    picture_.pixels.resize(size_t(picture_.width) * picture_.height * 4);
    if (!target->Read(std::as_writable_bytes(std::span(picture_.pixels)), 0, 0, picture_.width, picture_.height)) {
        return;
    }
    Present(picture_);
}

bool SimulatorViewWindow::Select(Vector2i from, Vector2i to, Selection::PickMode mode, Support::DominantAxis axis) {
    Selection::Pick pick{.hits = {},
                         .mode = mode,
                         .isPoint = from == to,
                         .promote = mode == Selection::PickMode::Replace || mode == Selection::PickMode::Add,
                         .view = view_->GetExtentView(Gx::PrimitiveFontTextMetrics::Get()),
                         .leftToRight = axis == Support::DominantAxis::Horizontal,
                         .isPlotOnly = GetEditedPlacement() != Placement::Scene};
    pick.view.matrix = view_->Camera->GetViewMatrix();
    Vector2i size = GetClientSize();
    // A click on nothing still goes to SelectPicked, without hits, so that the mode decides what
    // becomes of the selection.
    if (pick.isPoint) {
        Object* object = PickObject(from);
        if (object) pick.hits.push_back({object, 0});
        // Takes the level that the click before found and leaves this one's in its place. OnMouse
        // clears it at LeftDown, so a level is handed on only if no LeftDown lies between two
        // clicks, as with the second half of a double-click.
        pick.level = std::exchange(levelBeforeClick_, Selection::FindLevel(object));
    } else {
        // These pairs hold references to the coordinates of from and to, which last as long as
        // this call.
        auto [left, right] = std::minmax(from.x, to.x);
        auto [top, bottom] = std::minmax(from.y, to.y);
        // Drawn to the right, the rectangle takes only what lies wholly in it.
        bool wholly = to.x > from.x;
        for (Object* object : viewport_.PickObjects(*view_, GetOptions(), size, {left, top, right, bottom}, wholly)) {
            pick.hits.push_back({object, 0});
        }
    }
    return Selection::SelectPicked(project_, std::move(pick));
}

// --- input ---

void SimulatorViewWindow::OnMouse(Event&, MouseEvent kind, const Vector2i& position, const Vector2f& wheel,
                                  uint32_t modifiers) {
    hasInput_ = true;
    // Handles take the first click of some double-clicks for themselves.
    if (kind == MouseEvent::LeftDown) levelBeforeClick_ = nullptr;
    if (kind == MouseEvent::LeftDown || kind == MouseEvent::MiddleDown || kind == MouseEvent::RightDown) SetFocus();
    if (kind != MouseEvent::Move) NoteUse();
    // A copy, to be compared after the widgets have handled the event and may have changed their
    // hint.
    const Core::Types::String hint = widgets_.GetHint();
    widgets_.OnMouse(kind, position, wheel, modifiers);
    if (widgets_.GetHint() != hint) ShowHint();
}

void SimulatorViewWindow::OnKey(Event& event, uint32_t key, bool down, uint32_t modifiers) {
    hasInput_ = true;
    // A key that the widgets don't take stays unhandled.
    event.handled = widgets_.OnKey(key, down, modifiers);
}

void SimulatorViewWindow::OnChar(Event& event, char16_t character) {
    event.handled = widgets_.OnCharacter(character);
}

void SimulatorViewWindow::OnSize(Event& event, uint16_t width, uint16_t height) {
    GxWindow::OnSize(event, width, height);
    surface_.Resize(width, height);
    widgets_.SetSize(width, height);
    // Before SetView there is no camera to shape; SetView calls this method again.
    if (view_) ShapeCamera();
    RequestFrame();
}

/// What a command frames has to fit into this window, also when another one shows the same view.
void SimulatorViewWindow::ShapeCamera() {
    // 1600 by 900 gives 1.78. A window without height gets 1 instead of a division by zero.
    view_->Camera->viewportAspectRatio = GetHeight() ? float(GetWidth()) / float(GetHeight()) : 1;
}

DropEffect SimulatorViewWindow::QueryDrop(DragAndDrop* drag, Vector2i position, uint32_t) {
    const auto* selection = Support::SelectablesDragAndDrop::From(drag);
    if (!selection) return DropEffect::Refused;
    // With an old preview still in the options, PickObject would find the selection where it was
    // last shown.
    navigatorHandler_.CancelMoveSnap();
    // The drop target has the first say. If it takes the drag, PreviewDrop isn't reached and no
    // preview exists, from which Drop knows which of the two is meant. A selection from another
    // project can't be moved here, so it has just the first way.
    const bool isTaken = dropTarget_.Hover(*selection, PickObject(position)) ||
                         (&selection->GetProject() == &project_ && navigatorHandler_.PreviewDrop(position));
    return isTaken ? DropEffect::AcceptedAHere : DropEffect::NotAsked;
}

void SimulatorViewWindow::Drop(DragAndDrop* drag, Vector2i, uint32_t) {
    const auto* selection = Support::SelectablesDragAndDrop::From(drag);
    if (!selection) return;
    if (navigatorHandler_.GetPreview()) return navigatorHandler_.Drop();
    dropTarget_.Drop(*selection);
}

void SimulatorViewWindow::DragLeave() {
    // Either of the two may have answered the last QueryDrop, so both are ended.
    dropTarget_.Leave();
    navigatorHandler_.CancelMoveSnap();
}

/// Of the button below the mouse, or what the mouse can do beside it.
void SimulatorViewWindow::ShowHint() {
    const Core::Types::String& hint = widgets_.GetHint();
    if (Window* window = FromHandle(GetTopLevel())) window->SetStatusText(hint.IsNull() ? mouseHint_ : hint);
}

// --- commands ---

void SimulatorViewWindow::UpdateUserActions(Event& event, Window* menuWindow) {
    GxWindow::UpdateUserActions(event, menuWindow);
    // Held while the menu asks for its states, as these and the mask are read from the project.
    Document::ReadTransactionLock lock(&project_);
    SimulatorViewCommands::Mask mask = SimulatorViewCommands::GetMask(project_, *view_, GetNavigator().IsPlotOnly());
    mouseHint_ = GetMouseHint(project_, *view_, mask);
    ShowHint();
    // The menu has to be a MainMenu, since the cast doesn't check it. The commands answered here
    // are those that HandleUserAction runs by itself, so a new one needs both places.
    static_cast<MainMenu*>(menuWindow->GetMenu())->Update([&](MainMenu::Choice choice) {
        if (choice.command == Command::ControlPane) {
            return widgets_.IsControlPaneShown() ? MainMenu::Checked : MainMenu::Enabled;
        }
        if (choice.command == Command::RenderImage) return MainMenu::Enabled;
        if (choice.command == Command::SelectMappingRegion) {
            const bool canMap = mask.IsEnabled(Model::Operations::SelectionCommand::MapMaterial);
            return canMap && !project_.MappingRegions.IsEmpty() ? MainMenu::Enabled : MainMenu::Disabled;
        }
        return SimulatorViewCommands::GetState(project_, *view_, mask, choice, GetNavigator().IsPlotOnly());
    });
}

bool SimulatorViewWindow::HandleUserAction(UserAction* action) {
    // The window's own commands come first, and the rest goes to SimulatorViewCommands. False
    // tells the caller that the command belongs to neither.
    MainMenu::Choice choice = MainMenu::GetChoice(*action);
    if (choice.command == Command::ControlPane) {
        ToggleControlPane();
        return true;
    }
    if (choice.command == Command::RenderImage) {
        // Its camera then has the window's shape, whose sides the picture keeps.
        Dialogs::RenderImageDialog::Run(*this, environment_, GetCommandContext().view, *GetThread());
        return true;
    }
    if (choice.command == Command::SelectMappingRegion) {
        ChooseMappingRegion();
        return true;
    }
    if (!SimulatorViewCommands::Run(GetCommandContext(), choice)) return false;
    // Compares by the order of Command, so a new command about the view has to stand at ViewType
    // or after it.
    if (choice.command >= Command::ViewType) NoteUse(); // the others are about objects, whichever view has the menu
    if (choice.command == Command::MapMaterial) SetMappingMaterial(true);
    return true;
}

/// The navigator then holds that part of the selected objects' textures.
void SimulatorViewWindow::ChooseMappingRegion() {
    const MappingRegion* current = widgets_.GetMappingRegion();
    // Owns the actions, to which the menu has bare pointers. The menu is declared later and is
    // therefore destroyed first.
    std::vector<std::pair<std::unique_ptr<UserAction>, const MappingRegion*>> items;
    auto add = [&](const Core::Types::String& name, const MappingRegion* region) {
        items.emplace_back(std::make_unique<UserAction>(name, true), region);
        items.back().first->SetChecked(region == current);
    };
    add(Core::Translate(u"SimulatorView"_s, u"WholeTexture"_s), nullptr);
    for (const MappingRegion* region : project_.MappingRegions) add(region->Name, region);
    Menu menu;
    for (const auto& item : items) menu.AddAction(item.first.get());
    const UserAction* chosen = menu.Show(*this);
    for (const auto& [action, region] : items) {
        if (action.get() != chosen) continue;
        // The command runs with the region that was current until now; the chosen one is set after
        // it. Run doesn't switch to mapping as HandleUserAction does, so the next line has to. If
        // no item was chosen, none matches and nothing changes.
        Run(Command::MapMaterial, 0);
        widgets_.SetMappingMaterial(true, region);
    }
}

SimulatorViewCommands::Context SimulatorViewWindow::GetCommandContext() {
    Core::Concurrency::ViewGate::Input gate;
    // Has to come before the anchor is read below, which would otherwise be that of an earlier
    // selection. The context refers to the project and the view and calls back into this window,
    // so it is for use at once and not to be kept. The insertion point is worked out when a
    // command asks for it, as that takes many picks.
    widgets_.UpdateNavigator();
    ShapeCamera();
    return {project_,
            *view_,
            *this,
            [this] { return FindInsertionPoint(); },
            GetNavigator().GetSelection().anchor,
            GetNavigator().IsPlotOnly(),
            environment_.library,
            widgets_.GetMappingRegion()};
}

void SimulatorViewWindow::Run(Command command, int32_t number) {
    // Goes past HandleUserAction, so what the window adds there doesn't happen here, such as the
    // switch to mapping after MapMaterial. Whether the command was taken isn't reported.
    SimulatorViewCommands::Run(GetCommandContext(), {command, number});
}

Object* SimulatorViewWindow::PickObject(Vector2i position) {
    return viewport_.PickObject(*view_, GetOptions(), GetClientSize(), position);
}

std::optional<Vector3f> SimulatorViewWindow::PickPoint(Vector2i position) {
    return viewport_.PickPoint(*view_, GetOptions(), GetClientSize(), position);
}

void SimulatorViewWindow::ToggleControlPane() {
    widgets_.ShowControlPane(!widgets_.IsControlPaneShown());
    // The menu shows by a check mark whether the pane is open, so it has to ask again.
    RequestUserActionUpdate();
}

void SimulatorViewWindow::ShowMenu(MainMenu::Part part) {
    Window* owner = FromHandle(GetTopLevel());
    if (owner && !owner->GetMenu()) owner = FromHandle(owner->GetOwner().GetTopLevel()); // this view stands beside it
    auto* menu = owner ? static_cast<MainMenu*>(owner->GetMenu()) : nullptr;
    if (!menu) return;
    // The pop-up is a part of the main menu, whose states are brought up to date before it opens.
    menu->BeginUpdate();
    Event event{*this};
    UpdateUserActions(event, owner);
    menu->EndUpdate();
    // The choice is carried out from a posted callback, after this call has returned. The callback
    // holds the handle and not this, because the window may be replaced in the meantime.
    UserAction* chosen = menu->GetPart(part).Show(*this);
    // It may put another project into this window's place.
    if (chosen) PostCallback([window = GetWindowHandle(), chosen] { InvokeUserAction(window, chosen); });
}

/// On a level surface where a new object is seen. Without one, on the floor below what the camera looks at.
Vector3f SimulatorViewWindow::FindInsertionPoint() {
    // For a target at {3, 2, -1}, the point on the floor is {3, 0, -1}.
    const Vector3f target = view_->Camera->GetTargetPoint(), floor{target.x, 0, target.z};
    if (!view_->IsFrontView() && !view_->IsSectionView()) return FindLevelSurface(*view_).value_or(floor);
    // Flat views from the side show no surface, so one from above looks for it.
    constexpr float Height = 20;
    // Looks straight down from 20 m above the target, so the middle of its picture is what lies
    // below the target.
    const auto above = Model::Base::SimulatorView::Create(&project_, 0, target + Vector3f{0, Height, 0}, target);
    // With this view's layers, so that the surface is sought among the same objects.
    above->LayerSet.Set(view_->LayerSet.Get(), false);
    return FindLevelSurface(*above).value_or(floor);
}

/// The first below the middle of the picture: beside a truss that lies there, but below one that flies.
std::optional<Vector3f> SimulatorViewWindow::FindLevelSurface(const Model::Base::SimulatorView& view,
                                                              bool hidesTrusses) {
    constexpr int32_t RowCount = 19;         // odd, so that one lies in the middle
    constexpr float LevelTolerance = 0.001f; // metres
    constexpr float LeastSlope = 0.001f;     // of the way that leads there
    const Vector2i size = GetClientSize();
    Gx::ViewportOptions options = GetOptions();
    options.showsSelection = false; // nothing stands on a selected focus plane
    options.hidesTrusses = hidesTrusses;
    std::optional<Vector3f> above;
    // Goes down the middle column from row 9 to row 18. In a window 950 pixels high, these lie at
    // 475, 525 and so on to 925. Two neighbouring rows whose points differ by less than 1 mm in
    // height make a level surface.
    for (int32_t row = RowCount / 2; row < RowCount; ++row) {
        const Vector2i position{size.x / 2, size.y * (2 * row + 1) / (2 * RowCount)};
        const std::optional<Vector3f> point = viewport_.PickPoint(view, options, size, position);
        // The middle may lie between two pixels, and what is inserted there gets round coordinates.
        const Ray ray = view.GetPickRay({0, row - 1}, 1, RowCount);
        // Such a ray runs almost level, and the division by its slope would carry the point far
        // away.
        const bool isEdgeOn = std::abs(ray.direction.Normalized().y) < LeastSlope;
        if (point && above && std::abs(point->y - above->y) < LevelTolerance && !isEdgeOn) {
            // The same pixel is picked again without trusses, and another result shows that the
            // surface belongs to a truss. The option needn't be set back, since both ways leave
            // the loop.
            options.hidesTrusses = true;
            const bool isTruss = !hidesTrusses && viewport_.PickPoint(view, options, size, position) != point;
            if (isTruss) break;
            // Follows the ray of the upper of the two rows down to that height. From 5 m with a
            // slope of -0.5 to a surface at 1 m, the factor is (1 - 5) / -0.5 = 8.
            return ray.origin + ray.direction * ((above->y - ray.origin.y) / ray.direction.y);
        }
        // Becomes empty where a row shows nothing, so a pair can't reach across a gap.
        above = point;
    }
    // A second pass looks past the trusses, whether the first met one or found nothing level. It
    // gives up instead of calling again, so there are two passes at most.
    return hidesTrusses ? std::nullopt : FindLevelSurface(view, true);
}

} // namespace UI::Windows
