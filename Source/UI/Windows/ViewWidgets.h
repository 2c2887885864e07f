#pragma once

#include "Model/Base/DocumentTrigger.h"
#include "Model/Base/SimulatorView.h"
#include "UI/Gx/PrimitiveRenderer.h"
#include "UI/Support/ControlPane/Pane.h"
#include "UI/Support/GxUiSpace.h"

namespace UI::Windows {

/// What the user operates within a 3-D view, and how it hears of changes in the project.
class ViewWidgets final : private Model::Base::DocumentTriggerHandler {
  public:
    using MouseEvent = Core::Windows::MouseEvent;
    using Vector2f = Core::Windows::Vector2f;
    using Vector2i = Core::Windows::Vector2i;

    /// `requestFrame` may be called from any thread.
    ViewWidgets(Core::Windows::Window& host, Model::Base::Project& project, const Gx::GlobalResources& resources,
                std::function<void()> requestFrame);
    ~ViewWidgets();

    void SetView(Model::Base::SimulatorView& view);
    void SetSize(int32_t width, int32_t height);

    bool IsControlPaneShown() const { return pane_->IsVisible(); }
    void ShowControlPane(bool shown);

    // True when a widget used the event.
    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers);
    bool OnKey(uint32_t key, bool down, uint32_t modifiers);
    bool OnCharacter(char16_t character);

    // On the thread that draws.
    /// Asks for a frame when the widgets need one.
    void Refresh();
    void Draw(Gx::RenderCommandEncoder& encoder);

  private:
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;
    void Update();
    void PlacePane();

    Core::Windows::Window& host_;
    Model::Base::Project& project_;
    const std::function<void()> requestFrame_;
    Core::Types::Ref<Model::Base::DocumentTrigger> selectionTrigger_, fixtureTrigger_;
    std::atomic<bool> isSelectionOutdated_ = false, areFixturesOutdated_ = false;

    Gx::PrimitiveBuffer buffer_;
    Gx::PrimitiveRenderer renderer_;
    Support::FixtureFeaturesCache features_;
    Support::GxUiSpace space_;
    Core::Types::Ref<Support::ControlPane::Pane> pane_;
    Vector2i size_;
    bool wasMouseInside_ = false;
    uint32_t lastFrame_ = 0;
};

} // namespace UI::Windows
