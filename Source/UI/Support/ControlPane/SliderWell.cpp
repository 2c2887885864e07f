/*
 * Builds a slider for each entry of a description and links it to a control of the fixtures. A
 * slider works in places from 0 to 1, and the ends given in the description translate these to
 * values and back. Rows and description entries share their index, which all methods rely on.
 */
#include "UI/Support/ControlPane/SliderWell.h"

#include "Core/Translation.h"

namespace UI::Support::ControlPane {

using Core::operator""_s;

SliderWell::SliderWell(FixtureWindow& window, Description description)
    : Well(window)
    , description_(std::move(description)) {
    for (const Slider& next : description_.sliders) {
        Row& row = rows_.emplace_back(Ref<GxUiSlider>(new GxUiSlider(*this, *this)),
                                      Ref<GxUiLabel>(new GxUiLabel(*this, GxUiLabel::Alignment::Right)));
        bool isOnlyOne = !next.title;
        // The header is made once, with the first row. A lone slider without a title has its value
        // beside the heading; otherwise each slider gets a titled row of its own.
        if (rows_.size() == 1) AddHeader(description_.icon, description_.title, isOnlyOne ? row.value : nullptr);
        if (!isOnlyOne) AddRow(Core::Translate(u"Common"_s, String::FromLiteral(next.title)), row.value);
        GetLayout()->Add(Ref<GxUiWindow>(row.slider));
    }
    Refresh();
}

void SliderWell::ValueChanged(GxUiSlider& slider, float value, bool) {
    size_t index =
        size_t(std::ranges::find(rows_, &slider, [](const Row& row) { return row.slider.Get(); }) - rows_.begin());
    const Slider& changed = description_.sliders[index];
    // From -90 to 90, place 0.75 sets -90 + 0.75 * 180 = 45.
    UserChange(window_).Set(changed.control, changed.from + value * (changed.to - changed.from), description_.elements);
    UpdateText(index);
}

void SliderWell::Refresh() {
    for (size_t i = 0; i < rows_.size(); ++i) {
        const Slider& shown = description_.sliders[i];
        if (std::optional<float> value = window_.GetValue(shown.control, description_.elements)) {
            // The two ends must differ, or this divides by zero. An end that is below the start is
            // fine and turns the slider around.
            rows_[i].slider->SetValue((*value - shown.from) / (shown.to - shown.from));
        } else {
            rows_[i].slider->Clear();
        }
        UpdateText(i);
    }
}

void SliderWell::UpdateText(size_t index) {
    const Slider& shown = description_.sliders[index];
    String text = u"-"_s;
    if (std::optional<float> place = rows_[index].slider->GetValue()) {
        // Worked out from the slider's place, so the text fits both after a drag and after a
        // refresh. Percentages are stored as fractions: 0.25 reads 25%.
        float value = shown.from + *place * (shown.to - shown.from);
        bool isPercentage = description_.unit == Unit::Percent;
        text = isPercentage ? u"{0}%"_s : u"{0}°"_s;
        text.Arg(int32_t(std::lround(isPercentage ? value * 100 : value)));
    }
    rows_[index].value->SetText(text);
}

void SliderWell::SetEnabled(bool enabled) {
    for (const Row& row : rows_) row.slider->SetEnabled(enabled || description_.isAlwaysEnabled);
}

} // namespace UI::Support::ControlPane
