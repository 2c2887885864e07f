/*
 * Puts opening, closing and strobing of a light source on one slider. ValueChanged turns the place
 * into a shutter command for each shutter of the first layer, plus a rate when it flashes. Refresh
 * goes the other way, from the mechanical state of the fixtures to a common place. Both end in
 * UpdateText, which reads the slider and not the fixtures.
 */
#include "UI/Support/ControlPane/ShutterWell.h"

namespace UI::Support::ControlPane {

using Core::operator""_s;
using Command = Model::RealTime::MechanicalCommand;
using Model::RealTime::MechanicalState;
namespace Shutter = Model::RealTime::Shutter;

// The source is kept by reference, so the features it belongs to must outlive the well.
ShutterWell::ShutterWell(FixtureWindow& window, const FixtureFeatures::LightSource& source)
    : Well(window)
    , source_(source)
    , value_(new GxUiLabel(*this, GxUiLabel::Alignment::Right))
    , slider_(new GxUiSlider(*this, *this)) {
    AddHeader("ShutterIcon", u"Shutter", Ref<GxUiWindow>(value_), TitleWeight);
    GetLayout()->Add(Ref<GxUiWindow>(slider_));
    Refresh();
}

void ShutterWell::ValueChanged(GxUiSlider&, float place, bool) {
    // Each end zone is 1/60 of the slider, which makes the two end states easy to hit. On the
    // borders themselves the shutter strobes.
    uint32_t code = place < EndZone ? Shutter::Open : place > 1 - EndZone ? Shutter::Closed : Shutter::Strobe;
    const FixtureFeatures::Layer& layer = source_.layers[0];
    UserChange change(window_);
    auto apply = [&](uint16_t first, uint16_t last) {
        Command shutter{.type = Command::Type::Shutter, .code = code, .first = first, .last = last};
        Command rate{.type = Command::Type::StrobeRate, .first = first, .last = last};
        for (auto* fixture : change.fixtures) {
            fixture->SetCommandValue(shutter, 0, &change.feedback);
            // The rate is left out at the ends, where GetRate leaves the range 0 to 1: place 0
            // would give -1/58.
            if (code == Shutter::Strobe) fixture->SetCommandValue(rate, GetRate(place), &change.feedback);
        }
    };
    // Shutters in a row take one command for the whole span, which needs at least one of them in
    // the list. Others get a command each, so that elements between them stay untouched.
    if (layer.areShuttersContiguous) {
        apply(layer.shutters.front(), layer.shutters.back());
    } else {
        for (uint16_t element : layer.shutters) apply(element, element);
    }
    UpdateText();
}

void ShutterWell::Refresh() {
    float slowest = source_.minimumStrobeFrequency, fastest = source_.maximumStrobeFrequency;
    const float step = window_.GetStep(Command::Type::StrobeRate);
    SharedValue place;
    for (auto* fixture : window_.GetFixtures()) {
        MechanicalState state;
        fixture->GetMechanical().GetState(false, state);
        for (uint16_t element : source_.layers[0].shutters) {
            // Elements count from 1, so 0 names no cell. A fixture whose state has fewer cells is
            // passed over for the missing ones.
            if (element == 0 || element > state.cells.size()) continue;
            const MechanicalState::Cell& cell = state.cells[element - 1u];
            if (cell.strobe > 0) {
                // std::clamp needs a lower bound that isn't above the upper one, hence the max.
                float frequency = std::clamp(cell.strobe, slowest, std::max(slowest, fastest));
                // With a single possible frequency there is no span to divide by, so the slider
                // stands in the middle.
                float rate = fastest > slowest ? (frequency - slowest) / (fastest - slowest) : 0.5f;
                // The inverse of GetRate, which puts the rates between the end zones. From 1 to 25
                // Hz, 13 Hz is rate 0.5 and stands at 0.5.
                place.Add(rate * (1 - 2 * EndZone) + EndZone, step);
            } else {
                place.Add(cell.closure);
            }
        }
    }
    place.Get() ? slider_->SetValue(*place.Get()) : slider_->Clear();
    UpdateText();
}

void ShutterWell::UpdateText() {
    String text = u"-"_s;
    if (std::optional<float> place = slider_->GetValue()) {
        if (*place < EndZone) {
            text = u"I"_s;
        } else if (*place > 1 - EndZone) {
            text = u"O"_s;
        } else {
            float slowest = source_.minimumStrobeFrequency, fastest = source_.maximumStrobeFrequency;
            text = u"{0}Hz"_s;
            text.Arg(slowest + GetRate(*place) * (fastest - slowest), 1);
        }
    }
    value_->SetText(text);
}

} // namespace UI::Support::ControlPane
