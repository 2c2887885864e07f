/*
 * Keeps a slider and a document property in step both ways. The user's changes go straight to the
 * property; changes from elsewhere are only noted by TriggerFired, on whichever thread, and
 * applied by Follow before the next mouse event or drawing.
 */
#include "UI/Support/Widgets/GxUiDocumentPropertySlider.h"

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
    // Makes TriggerFired ignore the slider's own change.
    isSetting_ = true;
    property_.Set(value, isFirst);
    isSetting_ = false;
}

void GxUiDocumentPropertySlider::TriggerFired(Model::Base::DocumentTrigger*, uint8_t) {
    if (isSetting_) return;
    // Stored before the flag is raised, so whoever sees the flag finds this value or a newer one.
    latest_ = property_;
    isOutdated_ = true;
}

void GxUiDocumentPropertySlider::Follow() {
    // The flag is cleared before the value is read, so a change arriving in between raises it
    // again and is applied next time.
    if (isOutdated_.exchange(false)) SetValue(latest_);
}

bool GxUiDocumentPropertySlider::OnMouse(MouseEvent kind, Vector2i position, Vector2f wheel, uint32_t modifiers) {
    Follow();
    return GxUiSlider::OnMouse(kind, position, wheel, modifiers);
}

void GxUiDocumentPropertySlider::OnDraw(Buffer& buffer, DrawState state) {
    Follow();
    GxUiSlider::OnDraw(buffer, state);
}

} // namespace UI::Support
