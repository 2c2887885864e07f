/*
 * Shows and sets the beam angle of one light source, by slider or by text. UpdateFixtures gathers
 * the angle limits, Refresh places the slider from the current zoom, and UpdateText derives the
 * text from both, so it has to run after either has changed. Dragging sends Control::Zoom, while
 * typing sends Control::BeamAngle.
 */
#include "UI/Support/ControlPane/ZoomWell.h"

#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support::ControlPane {

using Core::operator""_s;
using Core::Types::Expression;

ZoomWell::ZoomWell(FixtureWindow& window, uint32_t lightSource)
    : Well(window)
    , lightSource_(lightSource)
    , box_(new GxUiEditBox(*this, *this))
    , slider_(new GxUiSlider(*this, *this)) {
    box_->SetAllowedCharacters(Expression::GetAllowedCharacters(Expression::Angle));
    AddHeader("ZoomIcon", u"Zoom", Ref<GxUiWindow>(box_));
    GetLayout()->Add(Ref<GxUiWindow>(slider_));
    Refresh();
}

// Starts afresh each time, so that fixtures no longer in the window leave no limits behind.
// Fixtures without this light source or without active optics add nothing.
void ZoomWell::UpdateFixtures() {
    minimum_ = maximum_ = {};
    for (const auto* fixture : window_.GetFixtures()) {
        if (fixture->GetKind() != Model::Base::Fixture::Kinds::Lighting) continue;
        auto& sources = static_cast<const Model::Base::LightingFixture&>(*fixture).LightSources;
        const Model::Base::LightingFixtureOptics* optics =
            lightSource_ < sources.GetCount() ? sources[lightSource_]->GetActiveOptics() : nullptr;
        if (!optics) continue;
        minimum_.Add(optics->MinField.GetMeanAngle());
        maximum_.Add(optics->MaxField.GetMeanAngle());
    }
}

/// The control is 0 for the widest beam, the slider at its right end.
void ZoomWell::Refresh() {
    std::optional<float> zoom = window_.GetValue(Control::Zoom);
    zoom ? slider_->SetValue(1 - *zoom) : slider_->Clear();
    UpdateText();
}

void ZoomWell::ValueChanged(GxUiSlider&, float place, bool) {
    UserChange(window_).Set(Control::Zoom, 1 - place);
    UpdateText();
}

void ZoomWell::UpdateText() {
    if (box_->HasFocus()) return; // the user is typing
    std::optional<float> place = slider_->GetValue(), minimum = minimum_.Get(), maximum = maximum_.Get();
    String text = u"-"_s;
    // With limits of 10 and 50 degrees, place 0.25 gives 7.5 + 12.5 = 20. If a value is missing,
    // the dash stays.
    if (place && minimum && maximum) {
        text = u"{0}°"_s;
        text.Arg((1 - *place) * *minimum + *place * *maximum, 1);
    }
    box_->SetText(text);
}

void ZoomWell::EditStarted(GxUiEditBox& box) {
    // The dash stands for no value and isn't part of an expression to edit.
    if (box.GetText() == u"-") box.SetText(String::Empty());
}

bool ZoomWell::Validate(GxUiEditBox& box) {
    int32_t status = Expression::Valid;
    return Expression::Check(box.GetText(), Expression::Angle, status);
}

void ZoomWell::Commit(GxUiEditBox& box) {
    int32_t status = Expression::Valid;
    float angle = Expression::Evaluate(box.GetText(), Expression::Angle, status);
    // Bad input sends nothing and leaves the focus in the box.
    if (status != Expression::Valid || !std::isfinite(angle)) return;
    UserChange(window_).Set(Control::BeamAngle, angle);
    // The inverse of UpdateText: 20 degrees between 10 and 50 is place 0.25. Equal limits would
    // divide by zero, so the slider then stays where it is.
    std::optional<float> minimum = minimum_.Get(), maximum = maximum_.Get();
    // The lens is still on its way.
    if (minimum && maximum && *maximum > *minimum) slider_->SetValue((angle - *minimum) / (*maximum - *minimum));
    // The focus has to go first, since UpdateText leaves a focused box alone.
    GetSpace().SetFocus(nullptr);
    UpdateText();
}

void ZoomWell::SetEnabled(bool enabled) {
    if (window_.GetFeatures().lightSources[lightSource_].isZoomControlled) slider_->SetEnabled(enabled);
}

} // namespace UI::Support::ControlPane
