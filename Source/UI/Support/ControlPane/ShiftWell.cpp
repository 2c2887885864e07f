/*
 * Offers a slider each for the horizontal and the vertical shift of a light source's picture.
 * UpdateFixtures finds how far the optics can go, and Refresh and ValueChanged convert between
 * shifts and slider places with that range. The range must therefore be set before Refresh can
 * show a value.
 */
#include "UI/Support/ControlPane/ShiftWell.h"

#include "Core/Translation.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"

namespace UI::Support::ControlPane {

using Core::operator""_s;

ShiftWell::ShiftWell(FixtureWindow& window, uint32_t lightSource)
    : Well(window)
    , lightSource_(lightSource) {
    AddHeader("KeystoneIcon", u"Shift");
    for (Axis& axis : axes_) {
        axis.text = new GxUiLabel(*this, GxUiLabel::Alignment::Right);
        axis.slider = new GxUiSlider(*this, *this);
        AddRow(Core::Translate(u"Common"_s, &axis == axes_ ? u"Horizontal"_s : u"Vertical"_s),
               Ref<GxUiWindow>(axis.text));
        GetLayout()->Add(Ref<GxUiWindow>(axis.slider));
    }
    // The ranges are still 0 here, so this only clears the sliders and texts until UpdateFixtures
    // has run.
    Refresh();
}

void ShiftWell::UpdateFixtures() {
    SharedValue ranges[2];
    for (const auto* fixture : window_.GetFixtures()) {
        // The cast below is valid for lighting fixtures only. Other kinds, and fixtures without
        // this light source or active optics, have no say in the range.
        if (fixture->GetKind() != Model::Base::Fixture::Kinds::Lighting) continue;
        auto& sources = static_cast<const Model::Base::LightingFixture&>(*fixture).LightSources;
        const Model::Base::LightingFixtureOptics* optics =
            lightSource_ < sources.GetCount() ? sources[lightSource_]->GetActiveOptics() : nullptr;
        if (!optics) continue;
        ranges[0].Add(optics->XShiftRange);
        ranges[1].Add(optics->YShiftRange);
    }
    for (int i = 0; i < 2; ++i) {
        axes_[i].range = std::max(ranges[i].Get().value_or(0), 0.0f);
        axes_[i].slider->SetEnabled(axes_[i].range > 0);
    }
}

void ShiftWell::Refresh() {
    for (const Axis& axis : axes_) {
        std::optional<float> shift = axis.range > 0 ? window_.GetValue(axis.control) : std::nullopt;
        // The range -range to +range is spread over 0 to 1. With a range of 0.5, a shift of 0.25
        // stands at (0.5 + 1) / 2 = 0.75.
        shift ? axis.slider->SetValue((*shift / axis.range + 1) / 2) : axis.slider->Clear();
        UpdateText(axis);
    }
}

void ShiftWell::ValueChanged(GxUiSlider& slider, float place, bool) {
    const Axis& axis = axes_[&slider == axes_[0].slider.Get() ? 0 : 1];
    // The inverse of the conversion in Refresh: place 0.75 with a range of 0.5 sets 0.25.
    UserChange(window_).Set(axis.control, (2 * place - 1) * axis.range);
    UpdateText(axis);
}

void ShiftWell::UpdateText(const Axis& axis) {
    // An axis that can't move gets no text at all, while a dash marks one that can but has no
    // common value.
    String text = axis.range > 0 ? u"-"_s : String::Empty();
    if (std::optional<float> place = axis.slider->GetValue()) {
        text = u"{0}%"_s;
        text.Arg(int32_t(std::lround((2 * *place - 1) * axis.range * 100)));
    }
    axis.text->SetText(text);
}

} // namespace UI::Support::ControlPane
