/*
 * Keeps a slider and a document property in step both ways. The slider is its own handler and
 * writes to the property, while a trigger on the property's owner brings changes from elsewhere
 * back.
 */
#include "UI/Support/GxUiDocumentPropertySlider.h"

namespace UI::Support {

GxUiDocumentPropertySlider::GxUiDocumentPropertySlider(GxUiWindow& parent,
                                                       Model::Base::DocumentProperty<float>& property)
    : GxUiSlider(parent, *this)
    , property_(property)
    , identifier_(property.GetIdentifier())
    , trigger_(new Model::Base::DocumentNodePropertiesTrigger(this, {&identifier_, 1})) {
    SetValue(property_);
    trigger_->Register(property_.GetOwner());
}

GxUiDocumentPropertySlider::~GxUiDocumentPropertySlider() {
    trigger_->UnregisterAll();
}

void GxUiDocumentPropertySlider::ValueChanged(GxUiSlider&, float value, bool isFirst) {
    // Keeps TriggerFired from setting the slider again when this very change fires the trigger.
    isSetting_ = true;
    property_.Set(value, isFirst);
    isSetting_ = false;
}

void GxUiDocumentPropertySlider::TriggerFired(Model::Base::DocumentTrigger*, uint8_t) {
    if (!isSetting_) SetValue(property_);
}

} // namespace UI::Support
