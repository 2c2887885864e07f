/*
 * Shows and sets the positions of motion fixtures through a slider and a text box for each way.
 * Three scales meet here: the slider holds a share of the range, the fixture a signed distance
 * from its starting end, and the box a length or angle between the two ends. Refresh leads from
 * the fixtures to the slider and from there to the text, while ValueChanged and Commit lead back
 * to the fixtures. The text also needs the ends that UpdateFixtures gathers, and reads "-" where
 * they are unknown.
 */
#include "UI/Support/ControlPane/MotionWell.h"

#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support::ControlPane {

using Core::operator""_s;
using Core::Types::Expression;
using Model::Base::MotionFixture;

MotionWell::MotionWell(FixtureWindow& window, Kind kind)
    : Well(window)
    , kind_(kind) {
    if (kind == Kind::Rotation) {
        AddWay(Control::MotionRotation, nullptr);
    } else {
        AddHeader("MotionIcon", u"Motion");
        const FixtureFeatures& features = window.GetFeatures();
        if (features.motionX) AddWay(Control::MotionX, u"X");
        if (features.motionY) AddWay(Control::MotionY, u"Y");
        if (features.motionZ) AddWay(Control::MotionZ, u"Z");
    }
    Refresh();
}

void MotionWell::AddWay(Control control, const char16_t* title) {
    Way& way = ways_.emplace_back(control);
    way.box = new GxUiEditBox(*this, *this);
    way.slider = new GxUiSlider(*this, *this);
    way.box->SetAllowedCharacters(Expression::GetAllowedCharacters(GetUnit()));
    if (title) {
        AddRow(String::FromLiteral(title), Ref<GxUiWindow>(way.box), 1, 3); // room for whole lengths
    } else {
        AddHeader("RotationIcon", u"Rotation", Ref<GxUiWindow>(way.box));
    }
    GetLayout()->Add(Ref<GxUiWindow>(way.slider));
}

int32_t MotionWell::GetUnit() const {
    return kind_ == Kind::Rotation ? Expression::Angle : Expression::Length;
}

std::vector<MotionFixture*> MotionWell::GetMotionFixtures() const {
    std::vector<MotionFixture*> fixtures;
    for (auto* fixture : window_.GetFixtures()) {
        if (fixture->GetKind() == Model::Base::Fixture::Kinds::Motion) {
            // The kind checked above is what permits this cast.
            fixtures.push_back(static_cast<MotionFixture*>(fixture));
        }
    }
    return fixtures;
}

float MotionWell::GetRange(const MotionFixture& fixture, Control control) {
    return control == Control::MotionX   ? fixture.XRange
           : control == Control::MotionY ? fixture.YRange
           : control == Control::MotionZ ? fixture.ZRange
                                         : fixture.AlphaRange;
}

/// Lengths count from the lower end of a way.
MotionWell::Ends MotionWell::GetEnds(const MotionFixture& fixture, Control control) {
    // The sign of a range is its direction. An XRange of 4 runs from 0 to 4, one of -4 from 4 down
    // to 0. Rotation starts at the fixture's own origin instead: 90 with a range of -180 ends at
    // -90.
    float range = GetRange(fixture, control);
    float start = control == Control::MotionRotation ? fixture.AlphaOrigin : std::max(-range, 0.0f);
    return {start, start + range};
}

void MotionWell::UpdateFixtures() {
    for (Way& way : ways_) {
        way.from = way.to = {};
        for (const MotionFixture* fixture : GetMotionFixtures()) {
            // A fixture that can't move this way has no ends to share and would only spoil those
            // of the others.
            if (GetRange(*fixture, way.control) == 0) continue;
            Ends ends = GetEnds(*fixture, way.control);
            way.from.Add(ends.from);
            way.to.Add(ends.to);
        }
    }
}

void MotionWell::Refresh() {
    for (Way& way : ways_) {
        SharedValue place;
        for (const MotionFixture* fixture : GetMotionFixtures()) {
            float range = GetRange(*fixture, way.control);
            // Distance and range have the same sign, so the share is positive: -1 of -4 gives
            // 0.25. A range of 0 is left out, as it can't be divided by.
            if (range != 0) place.Add(fixture->GetControlValue(way.control, 0).value_or(0) / range);
        }
        place.Get() ? way.slider->SetValue(*place.Get()) : way.slider->Clear();
        UpdateText(way);
    }
}

void MotionWell::UpdateText(const Way& way) {
    if (way.box->HasFocus()) return; // the user is typing
    std::optional<float> place = way.slider->GetValue(), from = way.from.Get(), to = way.to.Get();
    bool isKnown = place && from && to;
    // With ends 4 and 0, a share of 0.25 reads as 3.
    way.box->SetText(isKnown ? Expression::FormatValue(*from + *place * (*to - *from), GetUnit()) : u"-"_s);
}

MotionWell::Way& MotionWell::FindWay(const GxUiWindow& part) {
    // The part must be a box or slider made by AddWay, because the result is used without a check
    // for a miss.
    return *std::ranges::find_if(ways_,
                                 [&](const Way& way) { return way.box.Get() == &part || way.slider.Get() == &part; });
}

void MotionWell::ValueChanged(GxUiSlider& slider, float place, bool) {
    Way& way = FindWay(slider);
    UserChange change(window_);
    for (MotionFixture* fixture : GetMotionFixtures()) {
        // Fixtures share the place, not the distance: 0.5 sends 2 to a range of 4 and -3 to a
        // range of -6.
        fixture->SetControl(way.control, 0, place * GetRange(*fixture, way.control), false, &change.feedback);
    }
    UpdateText(way);
}

void MotionWell::EditStarted(GxUiEditBox& box) {
    // The dash only stands for an unknown value and must not become part of what is typed.
    if (box.GetText() == u"-") box.SetText(String::Empty());
}

bool MotionWell::Validate(GxUiEditBox& box) {
    int32_t status = Expression::Valid;
    return Expression::Check(box.GetText(), GetUnit(), status);
}

/// The box shows afterwards what was typed, as far as the way goes.
void MotionWell::Commit(GxUiEditBox& box) {
    int32_t status = Expression::Valid;
    float value = Expression::Evaluate(box.GetText(), GetUnit(), status);
    // Leaves before the focus is given up, so the text stays open for correction and no fixture
    // moves.
    if (status != Expression::Valid || !std::isfinite(value)) return;
    Way& way = FindWay(box);
    {
        UserChange change(window_);
        for (MotionFixture* fixture : GetMotionFixtures()) {
            Ends ends = GetEnds(*fixture, way.control);
            // The ends may descend, but clamp needs them in order. With ends 4 and 0, typing 1
            // gives the distance -3 and the slider 0.75; typing 5 is held at 4, which is distance
            // 0.
            auto [low, high] = std::minmax(ends.from, ends.to);
            float distance = std::clamp(value, low, high) - ends.from;
            fixture->SetControl(way.control, 0, distance, false, &change.feedback);
            if (ends.to != ends.from) way.slider->SetValue(distance / (ends.to - ends.from));
        }
    }
    // Before UpdateText, which leaves a box alone while it has the focus.
    GetSpace().SetFocus(nullptr);
    UpdateText(way);
}

void MotionWell::SetEnabled(bool enabled) {
    for (const Way& way : ways_) way.slider->SetEnabled(enabled);
}

} // namespace UI::Support::ControlPane
