/*
 * Lays the navigator and the control pane over a 3-D view, passes input to them and keeps both in
 * step with the project. Document triggers only set atomic flags. The pane catches up in Update,
 * which is posted to the host window, and the navigator in UpdateNavigator, which runs before each
 * drawing and at each left click. SetView has to come before drawing, input that reaches
 * UpdateNavigator, and anything that shows the pane, since the view and the pane are null until
 * then.
 */
#include "UI/Windows/ViewWidgets.h"

#include "Core/Concurrency/ViewGate.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Surfaces/MappingRegion.h"
#include "Model/Operations/AssignOperations.h"
#include "Model/Operations/GetExtentOperation.h"
#include "Model/Operations/GetSelectionObjectsOperation.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Overlays/PrimitiveFontTextMetrics.h"
#include "UI/Windows/NavigatorCapabilities.h"

namespace UI::Windows {

using namespace Model::Base;
using Core::Concurrency::ViewGate;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Rect;
using Model::Operations::GetExtentOperation;

namespace {

/// Which fixtures are selected, and what they can do.
constexpr DocumentPropertiesTrigger::Property SelectionProperties[] = {
    {0, NodeChange::StructureChanged},
    {0, NodeChange::StructureComplete},
    {0, Selectable::SelectedProperty},
    {0, FixtureController::PatchProperty},
    {0, FixtureController::ActiveModeProperty},
    {0, LightingFixture::InternalAccessoryProperty},
    {0, LightingFixture::ExternalAccessoryProperty},
    {0, LightingFixtureWheel::FrameListProperty},
    {0, FrameList::FramesProperty},
    {0, FrameList::Frame::FilterProperty},
    {0, FrameList::Frame::GoboProperty},
};
/// What the pane calls them, how far they go, and whether they may be moved.
constexpr DocumentPropertiesTrigger::Property FixtureProperties[] = {
    {0, Fixture::NameProperty},
    {0, Fixture::ChannelProperty},
    {0, FrameList::NameProperty},
    {0, LightingFixtureLightSource::ActiveOpticsProperty},
    {0, LightingFixture::LimitPanStartProperty},
    {0, LightingFixture::LimitPanEndProperty},
    {0, LightingFixture::LimitTiltStartProperty},
    {0, LightingFixture::LimitTiltEndProperty},
    {0, MotionFixture::XRangeProperty},
    {0, MotionFixture::YRangeProperty},
    {0, MotionFixture::ZRangeProperty},
    {0, MotionFixture::AlphaRangeProperty},
    {0, MotionFixture::AlphaOriginProperty},
    {0, EffectFixture::PanRangeProperty},
    {0, EffectFixture::TiltRangeProperty},
    {0, Project::PlayedSnapshotProperty},
    {0, Layer::LockedProperty},
};

// Selection is watched twice: this trigger serves the navigator, which needs to tell a new
// selection from a mere change in what the selected objects can do, and the selection trigger
// above serves the pane.
constexpr DocumentPropertiesTrigger::Property ChoiceProperties[] = {{0, Selectable::SelectedProperty}};

} // namespace

ViewWidgets::ViewWidgets(Core::Windows::Window& host, Project& project, const Gx::GlobalResources& resources,
                         const Support::Configuration& configuration, Support::NavigatorHandler& navigatorHandler,
                         std::function<void()> requestFrame)
    : host_(host)
    , project_(project)
    , requestFrame_(std::move(requestFrame))
    , selectionTrigger_(new DocumentPropertiesTrigger(this, SelectionProperties))
    , fixtureTrigger_(new DocumentPropertiesTrigger(this, FixtureProperties))
    , choiceTrigger_(new DocumentPropertiesTrigger(this, ChoiceProperties))
    , renderer_(resources)
    , space_(host)
    , navigator_(new Support::Navigator(space_, navigatorHandler, configuration)) {
    // Registered last, when the flags that TriggerFired sets and all other members exist, because
    // a change may be reported as soon as a trigger is registered.
    selectionTrigger_->Register(&project_);
    fixtureTrigger_->Register(&project_);
    choiceTrigger_->Register(&project_);
}

ViewWidgets::~ViewWidgets() {
    selectionTrigger_->UnregisterAll();
    fixtureTrigger_->UnregisterAll();
    choiceTrigger_->UnregisterAll();
}

void ViewWidgets::SetView(SimulatorView& view) {
    view_ = &view;
    NoteChange(); // it may show more or less of what is selected
    navigator_->SetView(view);
    // Read before the old pane is replaced, so that a pane that was open is open in the new view
    // too.
    bool isShown = pane_ && pane_->IsVisible();
    // The pane is bound to the ambient lighting of one view's camera, so another view needs a new
    // pane.
    pane_ = new Support::ControlPane::Pane(space_, project_, features_, view.Camera->AmbientLighting);
    pane_->UpdateSelection();
    PlacePane();
    if (isShown) pane_->Show(true);
}

void ViewWidgets::SetSize(int32_t width, int32_t height) {
    size_ = {width, height};
    navigator_->SetBounds(Rect::FromSize(0, 0, width, height));
    PlacePane();
}

/// Beside what the view's own controls take.
void ViewWidgets::PlacePane() {
    // SetSize may come before the first SetView. The size is stored by then, and SetView places
    // the pane itself.
    if (!pane_) return;
    // Where a unit is one pixel, a view of 800 by 600 leaves the area from 0, 80 to 649, 599.
    Rect area{0, space_.ToPixels(80), size_.x - space_.ToPixels(150) - 1, size_.y - 1};
    // A view of 120 by 600 would give a right edge of 120 - 150 - 1 = -31, so the area is marked
    // as invalid instead of being passed on inside out.
    area.valid = area.right > area.left && area.bottom > area.top;
    pane_->SetArea(area);
}

void ViewWidgets::ShowControlPane(bool shown) {
    pane_->Show(shown);
    requestFrame_();
}

/// Once for many changes, and on the main thread, whoever made them.
void ViewWidgets::TriggerFired(DocumentTrigger* trigger, uint8_t) {
    // The flag is enough here: the selection trigger watches the same property and sees to the
    // callback and the capabilities.
    if (trigger == choiceTrigger_.Get()) {
        isChoiceOutdated_ = true;
        return;
    }
    areCapabilitiesOutdated_ = true;
    std::atomic<bool>& isOutdated = trigger == selectionTrigger_.Get() ? isSelectionOutdated_ : areFixturesOutdated_;
    // The exchange returns the old value, so only the change that turns the flag on posts a
    // callback; a hundred more before Update runs add none. Each of the two flags may have its own
    // callback under way, and the later one then finds nothing left but to ask for a frame.
    if (!isOutdated.exchange(true)) host_.PostCallback([this] { Update(); });
}

void ViewWidgets::Update() {
    ViewGate::Input gate;
    if (!pane_) return;
    // Both flags are cleared before the pane reads the project, so a change that comes in the
    // meantime posts a callback of its own. If both were set, UpdateSelection alone runs.
    bool areFixturesOutdated = areFixturesOutdated_.exchange(false);
    if (isSelectionOutdated_.exchange(false)) {
        pane_->UpdateSelection();
    } else if (areFixturesOutdated) {
        pane_->UpdateFixtures();
    }
    requestFrame_();
}

// --- input ---

bool ViewWidgets::OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) {
    if (kind == MouseEvent::LeftDown) {
        areCapabilitiesOutdated_ = true; // it may lie on a locked layer by now
        // Comes before the space gets the click, so that the click meets handles that fit the
        // present selection and its capabilities.
        UpdateNavigator();
    }
    bool isUsed = space_.OnMouse(kind, position, wheel, modifiers);
    // What is below the mouse is marked, but for the navigator, which lies below everything.
    Support::GxUiWindow* before = std::exchange(hovered_, space_.FindWindow(position));
    hint_ = hovered_ ? hovered_->GetHint() : Core::Windows::String();
    // A frame is spared only if nothing used the event and the mouse was over the bare navigator
    // before and still is.
    if (isUsed || hovered_ != before || hovered_ != navigator_.Get()) requestFrame_();
    return isUsed;
}

bool ViewWidgets::OnKey(uint32_t key, bool down, uint32_t modifiers) {
    bool isUsed = space_.OnKey(key, down, modifiers);
    if (isUsed) requestFrame_();
    return isUsed;
}

bool ViewWidgets::OnCharacter(char16_t character) {
    bool isUsed = space_.OnCharacter(character);
    if (isUsed) requestFrame_();
    return isUsed;
}

// --- drawing ---

void ViewWidgets::Refresh() {
    if (!pane_ || !pane_->IsVisible()) return;
    Document::ReadTransactionLock lock(&project_);
    if (pane_->Refresh() || space_.HasBlinked()) requestFrame_();
}

void ViewWidgets::SetMappingMaterial(bool isMapping, const MappingRegion* region) {
    isMappingMaterial_ = isMapping;
    // The identifier is kept instead of the pointer, as the region may be deleted while the
    // mapping lasts. GetMappingRegion looks it up anew each time.
    mappingRegion_ = region ? region->GetIdentifier() : Core::Types::Uuid();
    // A change of selection that is still pending would make UpdateNavigator end the mapping at
    // once. It can be dropped, since SetSelection below passes on the selection as it is now.
    isChoiceOutdated_ = false;
    areCapabilitiesOutdated_ = true;
    Document::ReadTransactionLock lock(&project_);
    navigator_->SetSelection(MeasureSelection(), FindAnchor());
    requestFrame_();
}

const MappingRegion* ViewWidgets::GetMappingRegion() const {
    return isMappingMaterial_ ? project_.MappingRegions.FindItem(mappingRegion_) : nullptr;
}

// The result depends on the view as well as on the selection: its layer set, its hidden objects
// and its extent view all count. While material is mapped, it is the extent of the mapping that is
// measured instead. Needs a view, and the document's lock from the caller.
Core::Types::Composite::BoundingBox ViewWidgets::MeasureSelection(bool everyLabel) const {
    const Model::Base::ExtentView view = view_->GetExtentView(Gx::PrimitiveFontTextMetrics::Get());
    if (isMappingMaterial_) {
        return Model::Operations::GetMaterialMappingExtentOperation::Run(project_, StateFilter::Selected,
                                                                         GetMappingRegion(), view);
    }
    // Handles around what isn't shown would take the mouse from what is.
    GetExtentOperation measure(StateFilter::Selected, {.view = view,
                                                       .includeHidden = view_->HiddenObjects,
                                                       .everyLabel = everyLabel,
                                                       .layerSet = view_->LayerSet.Get()});
    project_.VisitObjects(measure);
    return measure.GetExtent();
}

/// Lamps turn where they hang, and labels don't take the middle of anything elsewhere.
std::optional<Core::Types::Composite::Vector3f> ViewWidgets::FindAnchor() const {
    if (isMappingMaterial_) return std::nullopt;
    std::vector<Object*> objects = Model::Operations::GetSelectionObjectsOperation::Run(project_);
    // Accessories don't count: a selected lamp and its accessory leave one object, so the lamp's
    // own position is still the anchor.
    std::erase_if(objects, [](const Object* object) {
        const auto* fixture = dynamic_cast<const Fixture*>(object);
        return fixture && fixture->IsAccessory();
    });
    if (objects.size() == 1 && dynamic_cast<const LightingFixture*>(objects[0])) {
        const Model::Base::ExtentView view = view_->GetExtentView(Gx::PrimitiveFontTextMetrics::Get());
        return objects[0]->GetViewTransformation(view).GetTranslation();
    }
    const auto bounds = MeasureSelection(false);
    // Without anything to measure the bounds are invalid, and there is no anchor.
    return bounds.valid ? std::optional(bounds.GetCentre()) : std::nullopt;
}

void ViewWidgets::UpdateNavigator() {
    Document::ReadTransactionLock lock(&project_);
    // Returns before any flag is cleared, so the next call catches up with whatever is put off
    // here.
    if (navigator_->IsChangingSelection()) return;
    const auto* communication = Communication::Base::CommunicationManager::GetCurrent();
    const ViewState state{view_->GetEditedPlacement(true), view_->GetModelSpace(), view_->IsAxisAligned(),
                          navigator_->IsPlotOnly(), communication && communication->HasCueRecorders()};
    // viewState_ is empty at first, so the first call counts as another view and sets everything.
    const bool isOtherView = viewState_ != state;
    // Another selection ends the mapping. This has to come first, because the capabilities and the
    // measuring below both depend on it.
    if (isChoiceOutdated_) isMappingMaterial_ = false;
    viewState_ = state;
    // The exchange stands first so that the flag is cleared whichever condition holds.
    // isChoiceOutdated_ is only read here, since the next step still needs it.
    if (areCapabilitiesOutdated_.exchange(false) || isOtherView || isChoiceOutdated_) {
        navigator_->SetCapabilities(GetNavigatorCapabilities(project_, *view_, state.isPlotOnly, isMappingMaterial_) |
                                    (state.canRecord ? uint32_t(Support::Navigator::CanRecord) : 0));
    }
    if (isChoiceOutdated_.exchange(false)) {
        navigator_->SetSelection(MeasureSelection(), FindAnchor());
    } else if (areBoundsOutdated_.exchange(false) || isOtherView) {
        // The anchor is passed as a function because finding it may mean visiting all objects a
        // second time. The navigator can do without it if it has no use for it.
        navigator_->UpdateSelectionBounds(MeasureSelection(), [this] { return FindAnchor(); });
    }
}

void ViewWidgets::Draw(Gx::RenderCommandEncoder& encoder, const Matrix4f& viewProjection) {
    // UpdateNavigator takes the read lock once more, so the lock has to allow nesting on one
    // thread. Holding it here keeps the project unchanged from the update to the end of drawing.
    Document::ReadTransactionLock lock(&project_);
    UpdateNavigator();
    // The navigator needs this frame's matrix and the room taken by the pane before the space
    // paints it. Painting only fills the buffer, which the renderer then turns into commands.
    navigator_->BeginFrame(viewProjection, pane_->IsVisible() ? pane_->GetBounds() : Rect());
    space_.Paint(buffer_, uint32_t(size_.x), uint32_t(size_.y));
    renderer_.Render(encoder, buffer_);
}

} // namespace UI::Windows
