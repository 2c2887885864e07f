#pragma once

#include "Model/Base/Document/DocumentTrigger.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Overlays/PrimitiveRenderer.h"
#include "UI/Support/ControlPane/Pane.h"
#include "UI/Support/Navigator/Navigator.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Windows {

/// What the user operates within a 3-D view, and how it hears of changes in the project.
class ViewWidgets final : private Model::Base::DocumentTriggerHandler {
  public:
    using MouseEvent = Core::Windows::MouseEvent;
    using Vector2f = Core::Windows::Vector2f;
    using Vector2i = Core::Windows::Vector2i;

    /// `requestFrame` may be called from any thread.
    ViewWidgets(Core::Windows::Window& host, Model::Base::Project& project, const Gx::GlobalResources& resources,
                const Support::Configuration& configuration, Support::NavigatorHandler& navigatorHandler,
                std::function<void()> requestFrame);
    ~ViewWidgets();

    void SetView(Model::Base::SimulatorView& view);
    void SetSize(int32_t width, int32_t height);

    Support::Navigator& GetNavigator() const { return *navigator_; }
    /// Of what is below the mouse; mostly null.
    const Core::Windows::String& GetHint() const { return hint_; }
    /// Lets the navigator follow the selection, for a command that comes before the next frame.
    void UpdateNavigator();
    /// Something in the project did, maybe the selection's place. From any thread.
    void NoteChange() { areBoundsOutdated_ = true; }

    /// The navigator then changes how the selected objects' textures lie on them. Lasts until something else is
    /// selected.
    bool IsMappingMaterial() const { return isMappingMaterial_; }
    /// The region, if any, is the part of the textures that the navigator holds.
    void SetMappingMaterial(bool isMapping, const Model::Base::MappingRegion* region = nullptr);
    /// Null for whole textures. Only under the document's lock.
    const Model::Base::MappingRegion* GetMappingRegion() const;

    bool IsControlPaneShown() const { return pane_->IsVisible(); }
    /// In one of the pane's values.
    bool IsWriting() const { return space_.GetFocus(); }
    void ShowControlPane(bool shown);
    const Support::ControlPane::Pane& GetControlPane() const { return *pane_; }

    // True when a widget used the event.
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers);
    bool OnKey(uint32_t key, bool down, uint32_t modifiers);
    bool OnCharacter(char16_t character);

    // On the thread that draws.

    /// Asks for a frame when the widgets need one.
    void Refresh();
    /// The matrix leads from the world to the picture.
    void Draw(Gx::RenderCommandEncoder& encoder, const Core::Types::Composite::Matrix4f& viewProjection);

  private:
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;
    void Update();
    void PlacePane();
    Core::Types::Composite::BoundingBox MeasureSelection(bool everyLabel = true) const;
    std::optional<Core::Types::Composite::Vector3f> FindAnchor() const;

    Core::Windows::Window& host_;
    Model::Base::Project& project_;
    const std::function<void()> requestFrame_;
    Core::Types::Ref<Model::Base::DocumentTrigger> selectionTrigger_, fixtureTrigger_, choiceTrigger_;
    std::atomic<bool> isSelectionOutdated_ = false, areFixturesOutdated_ = false;
    // What the navigator doesn't know yet: another selection, what can be done with it, and where it stands.
    std::atomic<bool> isChoiceOutdated_ = true, areCapabilitiesOutdated_ = true, areBoundsOutdated_ = true;

    Gx::PrimitiveBuffer buffer_;
    Gx::PrimitiveRenderer renderer_;
    Support::FixtureFeaturesCache features_;
    Support::GxUiSpace space_;
    Core::Types::Ref<Support::Navigator> navigator_;
    Core::Types::Ref<Support::ControlPane::Pane> pane_;
    Model::Base::SimulatorView* view_ = nullptr;
    /// On which the capabilities depend.
    struct ViewState {
        Model::Base::Placement plot;
        Model::Base::ModelSpace space;
        bool isAligned, isPlotOnly, canRecord;
        bool operator==(const ViewState&) const = default;
    };
    std::optional<ViewState> viewState_;
    bool isMappingMaterial_ = false;
    Core::Types::Uuid mappingRegion_;
    Vector2i size_;
    Support::GxUiWindow* hovered_ = nullptr; ///< only to be compared
    Core::Windows::String hint_;
};

} // namespace UI::Windows
