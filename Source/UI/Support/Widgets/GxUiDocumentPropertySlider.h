#pragma once

#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Document/DocumentTrigger.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support {

/// Shows and sets a property from 0 to 1. Each drag is one step for undo. The property's node outlives the slider.
class GxUiDocumentPropertySlider final : public GxUiSlider,
                                         private GxUiSliderHandler,
                                         private Model::Base::DocumentTriggerHandler {
  public:
    GxUiDocumentPropertySlider(GxUiWindow& parent, Model::Base::DocumentProperty<float>& property);
    ~GxUiDocumentPropertySlider() override;

    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) override;
    void OnDraw(Buffer& buffer, DrawState state) override;

  private:
    void ValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    void Follow();
    void TriggerFired(Model::Base::DocumentTrigger* trigger, uint8_t flag) override;

    Model::Base::DocumentProperty<float>& property_;
    const uint32_t identifier_;
    Core::Types::Ref<Model::Base::DocumentNodePropertiesTrigger> trigger_;
    bool isSetting_ = false;
    // Anybody may change the property, even while the slider is drawn.
    std::atomic<float> latest_ = 0;
    std::atomic<bool> isOutdated_ = false;
};

} // namespace UI::Support
