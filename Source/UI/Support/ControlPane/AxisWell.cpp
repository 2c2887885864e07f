/*
 * Builds a slider for each pan, tilt or pitch element that the fixtures' features list, and turns
 * places on it into control values and a text in degrees. UpdateFixtures works out the angles at
 * both ends of the sliders, and Refresh reads the fixtures' present places and rewrites the text.
 * After a change of fixtures the angles are therefore needed first, or the text is reckoned with
 * the old ones. In the other direction the sliders call their Axis, which opens a UserChange and
 * sets its fixtures.
 */
#include "UI/Support/ControlPane/AxisWell.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"

namespace UI::Support::ControlPane {

using Core::operator""_s;
using Model::Base::LightingFixture;
using Model::Base::LightingFixturePart;
using Axes = LightingFixturePart::Axes;

namespace {

// Each row ties an axis to its control, title, list of elements and range. The pointers to members
// let one Axis class serve all rows, knowing its own by index.
constexpr struct {
    Axes axis;
    Well::Control control;
    const char16_t* phrase;
    FixtureWindow::Elements FixtureFeatures::*elements;
    float LightingFixture::*range;
} Kinds[] = {{Axes::Pan, Well::Control::Pan, u"Pan", &FixtureFeatures::pan, &LightingFixture::PanRange},
             {Axes::Tilt, Well::Control::Tilt, u"Tilt", &FixtureFeatures::tilt, &LightingFixture::TiltRange},
             {Axes::Pitch, Well::Control::Pitch, u"Pitch", &FixtureFeatures::pitch, &LightingFixture::PitchRange}};

} // namespace

// One slider with its title and angle. It handles its own slider's events, which is why it is
// passed to the slider while still being constructed.
class AxisWell::Axis final : private GxUiSliderHandler {
  public:
    Axis(AxisWell& well, size_t kind, uint16_t element, bool isOnlyOne)
        : window_(well.window_)
        , kind_(kind)
        , element_(element)
        , text_(new GxUiLabel(well, GxUiLabel::Alignment::Right))
        , slider(new GxUiSlider(well, *this)) {
        String title = Translate(Kinds[kind].phrase);
        // Only axes with several elements are numbered, as in "Pan 2".
        if (!isOnlyOne) title.Append(u" ").Append(String::FromInteger(element));
        well.AddRow(title, Ref<GxUiWindow>(text_));
        well.GetLayout()->Add(Ref<GxUiWindow>(slider));
    }

    // Collects the angles at the two ends of the slider from all fixtures. Starting from empty
    // values matters, as those of fixtures no longer chosen would otherwise still count.
    void UpdateAngles() {
        minimum_ = maximum_ = {};
        for (const auto* fixture : window_.GetFixtures()) {
            if (fixture->GetKind() == LightingFixture::Kinds::Effect) {
                auto& jet = static_cast<const Model::Base::EffectFixture&>(*fixture);
                // The range lies evenly around zero: 540 degrees go from -270 to 270.
                const float half = (Kinds[kind_].axis == Axes::Pan ? jet.PanRange : jet.TiltRange) / 2;
                minimum_.Add(-half);
                maximum_.Add(half);
            }
            if (fixture->GetKind() != LightingFixture::Kinds::Lighting) continue;
            auto& lamp = static_cast<const LightingFixture&>(*fixture);
            bool isPart = false;
            for (const LightingFixturePart* part : lamp.Parts) {
                // Of a lamp's parts, those count that hang on this very axis and element. If there
                // is none, the range of the whole lamp is taken below.
                if (part->HostAxis != Kinds[kind_].axis || part->HostAxisIndex != element_) continue;
                AddRange(lamp, part->HostAxisRange);
                isPart = true;
            }
            // Mirrors turn nothing but the beam, and yokes the lamp in them.
            if (!isPart) AddRange(lamp, lamp.*Kinds[kind_].range);
        }
    }

    void Refresh() {
        SharedValue shared;
        places_.clear();
        for (const auto* fixture : window_.GetFixtures()) {
            // Elements count from 1, controls from 0. A fixture without a value still gets an
            // entry, so that places_ keeps the same indexes as the fixtures.
            places_.push_back(fixture->GetControlValue(Kinds[kind_].control, element_ - 1u).value_or(0));
            shared.Add(places_.back());
        }
        if (std::optional<float> place = shared.Get()) {
            slider->SetValue(*place);
        } else if (!places_.empty()) {
            // Fixtures at different places appear as a range from the lowest to the highest. The
            // check for empty places is needed because GetSpread can't do without at least one.
            slider->SetRange(GetSpread());
        }
        UpdateText();
    }

  private:
    // Limits cut the range at either end: of 540 degrees, with 30 lost at the start and 10 at the
    // end, -240 to 260 remain. Pitch has no limits here, so its range stays whole.
    void AddRange(const LightingFixture& lamp, float range) {
        float lostAtStart = 0, lostAtEnd = 0;
        if (Kinds[kind_].axis == Axes::Pan) {
            lostAtStart = lamp.LimitPanStart;
            lostAtEnd = lamp.LimitPanEnd;
        } else if (Kinds[kind_].axis == Axes::Tilt) {
            lostAtStart = lamp.LimitTiltStart;
            lostAtEnd = lamp.LimitTiltEnd;
        }
        minimum_.Add(lostAtStart - range / 2);
        maximum_.Add(range / 2 - lostAtEnd);
    }

    GxUiRange GetSpread() const {
        auto [low, high] = std::ranges::minmax(places_);
        return {low, high};
    }

    // Places run from 0 to 1 and are sent as -1 to 1, so the middle of the slider, 0.5, becomes 0.
    void Set(UserChange& change, size_t index, float place) {
        change.fixtures[index]->SetControl(Kinds[kind_].control, element_ - 1u, 2 * place - 1, false, &change.feedback);
    }

    void ValueChanged(GxUiSlider&, float place, bool) override {
        UserChange change(window_);
        for (size_t i = 0; i < change.fixtures.size(); ++i) Set(change, i, place);
        UpdateText();
    }

    // Spreads the fixtures evenly over the range by their position. With three fixtures and a
    // range from 0.2 to 0.8 they get 0.2, 0.5 and 0.8, or the reverse when it was drawn towards
    // the low end. A single fixture can't be spread, and the division by size - 1 relies on that
    // being refused.
    bool RangeRequested(GxUiSlider&, GxUiRange& range, bool towardsLow, bool) override {
        std::vector<size_t> order = window_.OrderByPosition();
        if (order.size() < 2) return false;
        UserChange change(window_);
        places_.resize(order.size());
        for (size_t i = 0; i < order.size(); ++i) {
            float part = float(i) / float(order.size() - 1);
            if (towardsLow) part = 1 - part;
            // The order holds indexes of fixtures, so places_ stays in the fixtures' order and not
            // in that of their positions.
            places_[order[i]] = range.low + part * (range.high - range.low);
            Set(change, order[i], places_[order[i]]);
        }
        UpdateText();
        return true;
    }

    /// The spread of before, between other ends.
    void RangeChanged(GxUiSlider&, GxUiRange range, bool) override {
        UserChange change(window_);
        // The places belong to the fixtures by index, so with another count they can't be matched.
        if (places_.size() != change.fixtures.size()) return;
        GxUiRange spread = GetSpread();
        float length = spread.high - spread.low;
        for (size_t i = 0; i < places_.size(); ++i) {
            // Each fixture keeps its share of the spread: 0.2, 0.3 and 0.4 pulled to 0.2 and 0.8
            // become 0.2, 0.5 and 0.8. A spread without length puts all at the low end instead of
            // dividing by zero. places_ isn't rewritten here, so the next step of a drag starts
            // from the same shares.
            float part = length > 0 ? (places_[i] - spread.low) / length : 0;
            Set(change, i, range.low + part * (range.high - range.low));
        }
        UpdateText();
    }

    // Needs one place and one angle for each end, otherwise it shows a dash. From -240 to 260,
    // place 0.75 gives -60 + 195 = 135 degrees.
    void UpdateText() {
        std::optional<float> place = slider->GetValue(), minimum = minimum_.Get(), maximum = maximum_.Get();
        String text = u"-"_s;
        if (place && minimum && maximum) {
            text = u"{0}°"_s;
            text.Arg(int32_t(std::lround((1 - *place) * *minimum + *place * *maximum)));
        }
        text_->SetText(text);
    }

    FixtureWindow& window_;
    size_t kind_;
    uint16_t element_;
    SharedValue minimum_, maximum_; // degrees
    std::vector<float> places_;     // of the fixtures on the slider, in their order
    Ref<GxUiLabel> text_;

  public:
    Ref<GxUiSlider> slider;
};

AxisWell::AxisWell(FixtureWindow& window)
    : Well(window) {
    AddHeader("AxisIcon", u"PanTilt");
    const FixtureFeatures& features = window.GetFeatures();
    uint16_t count = 0;
    for (const auto& kind : Kinds) {
        const Elements& elements = features.*kind.elements;
        // The last element is taken for the highest, so the lists have to be in ascending order.
        if (!elements.empty()) count = std::max(count, elements.back());
    }
    // Going by element first keeps the axes of one element together: pan, tilt and pitch of 1,
    // then those of 2.
    for (uint16_t element = 1; element <= count; ++element) {
        for (size_t kind = 0; kind < std::size(Kinds); ++kind) {
            const Elements& elements = features.*Kinds[kind].elements;
            if (std::ranges::find(elements, element) == elements.end()) continue;
            axes_.push_back(std::make_unique<Axis>(*this, kind, element, elements.size() == 1));
        }
    }
    Refresh();
}

void AxisWell::UpdateFixtures() {
    for (const auto& axis : axes_) axis->UpdateAngles();
}

void AxisWell::Refresh() {
    for (const auto& axis : axes_) axis->Refresh();
}

void AxisWell::SetEnabled(bool enabled) {
    for (const auto& axis : axes_) axis->slider->SetEnabled(enabled);
}

} // namespace UI::Support::ControlPane
