/*
 * Builds one column of wells for fixtures with the same features, reads the values they share and
 * sends the user's changes to all of them. The constructor takes in the first fixture, then makes
 * the wells from the cached features; fixtures added later share these wells. Refresh has each
 * well show the current values, which GetValue merges over the fixtures. Changes go out through a
 * short-lived UserChange, which leaves its time and its undo gesture in the window. After Add or
 * Retain, UpdateFixtures must tell the wells.
 */
#include "UI/Support/ControlPane/FixtureWindow.h"

#include "Core/Translation.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"
#include "Platform/Clock.h"
#include "UI/Support/ControlPane/AxisWell.h"
#include "UI/Support/ControlPane/ColorWells.h"
#include "UI/Support/ControlPane/FramingShuttersWell.h"
#include "UI/Support/ControlPane/MotionWell.h"
#include "UI/Support/ControlPane/SegmentWell.h"
#include "UI/Support/ControlPane/ShiftWell.h"
#include "UI/Support/ControlPane/ShutterWell.h"
#include "UI/Support/ControlPane/SliderWell.h"
#include "UI/Support/ControlPane/WheelWell.h"
#include "UI/Support/ControlPane/ZoomWell.h"
#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <numeric>

namespace UI::Support::ControlPane {

using Core::operator""_s;
using Core::Types::Composite::Vector3f;
using Model::Base::Fixture;

FixtureWindow::FixtureWindow(GxUiWindow& parent, const Style& style, Fixture& fixture, const FixtureFeatures& features)
    : GxUiWindow(parent, 0)
    , style_(style)
    , features_(features) {
    // The fixture and the layout must be there before AddWells: it looks up wheel frames in
    // GetFixtures()[0], and AddWell puts each well into GetLayout().
    Add(fixture);
    Ref<GxUiLayout> layout = new GxUiLayout(GetSpace(), GxUiLayout::Direction::Vertical);
    layout->minimumWidth = style.fixtureWindowWidth;
    SetLayout(layout);
    AddWells();
}

FixtureWindow::~FixtureWindow() = default;

// --- wells ---

template<class T, class... Arguments>
void FixtureWindow::AddWell(Arguments&&... arguments) {
    wells_.push_back(new T(*this, std::forward<Arguments>(arguments)...));
    GetLayout()->Add(Ref<GxUiWindow>(wells_.back()));
}

/// One at most: a light source that can be dimmed alone needs no more.
void FixtureWindow::AddColorWell(uint32_t lightSource) {
    using enum ColorMixer::System;
    const FixtureFeatures::LightSource& source = features_.lightSources[lightSource];
    const FixtureFeatures::Layer &first = source.layers[1], &second = source.layers[0];
    constexpr uint16_t Colors =
        FixtureFeatures::Emitter::Red | FixtureFeatures::Emitter::Green | FixtureFeatures::Emitter::Blue;
    uint16_t present = source.emitter.present;
    // The masks are compared as a whole: red, green and blue alone give Rgb, the three with white
    // give Rgbw, and one emitter more or less gives Emitters.
    ColorMixer::System mix = present == Colors                                       ? Rgb
                             : present == (Colors | FixtureFeatures::Emitter::White) ? Rgbw
                                                                                     : Emitters;
    // The first list that isn't empty decides. Emitters of layer 1 go before those of layer 0, and
    // a source with emitters in either gets no DirectWell, even if it has directs too.
    if (!second.dimmers.empty()) {
        AddWell<SliderWell>(SliderWell::Description{.icon = "DimmerIcon",
                                                    .title = u"Dimmer",
                                                    .sliders = {{nullptr, Control::White}},
                                                    .elements = second.dimmers});
    } else if (!first.emitters.empty()) {
        AddWell<HsiWell>(lightSource, uint8_t(1), mix, first.emitters);
    } else if (!second.emitters.empty()) {
        AddWell<HsiWell>(lightSource, uint8_t(0), mix, second.emitters);
    } else if (!second.directs.empty()) {
        AddWell<DirectWell>(source);
    } else if (!second.cmy.empty()) {
        AddWell<HsiWell>(lightSource, uint8_t(0), Subtractive, second.cmy);
    } else if (!second.hsi.empty()) {
        AddWell<HsiWell>(lightSource, uint8_t(0), ColorMixer::System::Hsi, second.hsi);
    } else if (!second.xyy.empty()) {
        AddWell<HsiWell>(lightSource, uint8_t(0), Xyy, second.xyy);
    } else if (!second.temperatures.empty()) {
        AddWell<CtiWell>(second);
    }
}

void FixtureWindow::AddWells() {
    auto addSlider = [&](bool exists, SliderWell::Description description) {
        if (exists) AddWell<SliderWell>(std::move(description));
    };
    using Unit = SliderWell::Unit;
    const FixtureFeatures& features = features_;
    AddWell<HeaderWell>();
    addSlider(features.blinder, {"BlinderIcon", u"Blinder", {{nullptr, Control::Blinder}}});
    for (uint32_t i = 0; i < features.lightSources.size(); ++i) {
        AddColorWell(i);
        const FixtureFeatures::LightSource& source = features.lightSources[i];
        if (!source.layers[0].shutters.empty()) AddWell<ShutterWell>(source);
    }
    // A wheel with fewer than two frames leaves nothing to choose and gets no well. The leading
    // fixture's frames decide.
    for (uint32_t i = 0; i < features.wheels.size(); ++i) {
        const Model::Base::FrameList* frames = WheelWell::FindFrames(*GetFixtures()[0], i);
        if (frames && frames->Frames.GetCount() > 1) AddWell<WheelWell>(i);
    }
    if (features.cyanFlag && features.magentaFlag && features.yellowFlag) AddWell<CmyFlagWell>();
    addSlider(features.warmFlag, {"CtoFlagIcon", u"CTO", {{nullptr, Control::Warm}}});
    addSlider(features.coldFlag, {"CtbFlagIcon", u"CTB", {{nullptr, Control::Cold}}});
    if (!features.pan.empty() || !features.tilt.empty() || !features.pitch.empty()) AddWell<AxisWell>();
    if (features.framingShutters) AddWell<FramingShuttersWell>();
    addSlider(features.iris, {.icon = "IrisIcon",
                              .title = u"Iris",
                              .sliders = {{nullptr, Control::Iris}},
                              .isAlwaysEnabled = !features.isIrisControlled});
    // Filament, zoom, segment, scale, keystone and shift are looked up in the first light source
    // alone; without one, their wells are left out.
    const FixtureFeatures::LightSource* first = features.lightSources.empty() ? nullptr : &features.lightSources[0];
    auto angle = [](const char* icon, const char16_t* title, Control control) {
        return SliderWell::Description{.icon = icon,
                                       .title = title,
                                       .sliders = {{nullptr, control, -180, 180}},
                                       .unit = Unit::Degrees,
                                       .isAlwaysEnabled = true};
    };
    addSlider(first && first->filamentAngle, angle("FilamentAngleIcon", u"FilamentAngle", Control::Filament));
    addSlider(features.identity.hasSlotGobo, angle("GoboRotationIcon", u"GoboRotation", Control::SlotFramesRotation));
    if (first) {
        auto both = [](const char* icon, const char16_t* title, Control x, Control y) {
            return SliderWell::Description{.icon = icon,
                                           .title = title,
                                           .sliders = {{u"Horizontal", x, -1, 1}, {u"Vertical", y, -1, 1}},
                                           .isAlwaysEnabled = true};
        };
        if (first->zoom) AddWell<ZoomWell>(0u);
        if (first->segment) AddWell<SegmentWell>();
        addSlider(first->scale && !first->segment, both("ScaleIcon", u"Scale", Control::ScaleX, Control::ScaleY));
        addSlider(first->keystone, both("KeystoneIcon", u"Keystone", Control::KeystoneX, Control::KeystoneY));
        if (first->shift) AddWell<ShiftWell>(0u);
    }
    addSlider(features.focus, {.icon = "FocusIcon",
                               .title = u"Focus",
                               .sliders = {{nullptr, Control::Focus}},
                               .isAlwaysEnabled = !features.isFocusControlled});
    addSlider(features.frost, {"FrostIcon", u"Frost", {{nullptr, Control::Frost}}});
    if (features.motionX || features.motionY || features.motionZ) AddWell<MotionWell>(MotionWell::Kind::Ways);
    if (features.rotation) AddWell<MotionWell>(MotionWell::Kind::Rotation);
    addSlider(features.pump, {"PumpIcon", u"Pump", {{nullptr, Control::Effect}}});
    addSlider(features.valve, {"ValveIcon", u"Valve", {{nullptr, Control::Effect}}});
}

// --- fixtures ---

std::vector<Fixture*> FixtureWindow::GetFixtures() const {
    // A fixture that is gone leaves an entry with a null node, skipped here and dropped in Retain.
    // So places in this list may differ from those in fixtures_, and it can be empty.
    std::vector<Fixture*> fixtures;
    for (const auto& life : fixtures_) {
        if (life->GetNode()) fixtures.push_back(static_cast<Fixture*>(life->GetNode()));
    }
    return fixtures;
}

void FixtureWindow::Add(Fixture& fixture) {
    fixtures_.push_back(fixture.GetLife());
}

bool FixtureWindow::Contains(const Fixture& fixture) const {
    return std::ranges::any_of(fixtures_, [&](const auto& life) { return life->GetNode() == &fixture; });
}

// The list shrinks on the way from front to back, so Accepts compares with the first fixture kept
// so far. If A, B and C are here and only B and C are asked for, A goes, B leads, and C must match
// the wheels of B.
bool FixtureWindow::Retain(const std::vector<Fixture*>& fixtures, bool byType) {
    for (size_t i = 0; i < fixtures_.size();) {
        auto* fixture = static_cast<Fixture*>(fixtures_[i]->GetNode());
        bool stays = fixture && std::ranges::find(fixtures, fixture) != fixtures.end() &&
                     (byType ? Accepts(*fixture) : features_.Matches(*fixture));
        stays ? void(++i) : void(fixtures_.erase(fixtures_.begin() + ptrdiff_t(i)));
    }
    return !fixtures_.empty();
}

// Features alone don't tell which frames a wheel carries, so these are compared with the leader's.
// A wheel for which either side has no frames is no obstacle.
bool FixtureWindow::Accepts(const Fixture& fixture) const {
    if (!features_.Matches(fixture)) return false;
    std::vector<Fixture*> fixtures = GetFixtures();
    if (fixtures.empty() || fixtures[0] == &fixture) return true;
    for (uint32_t i = 0; i < features_.wheels.size(); ++i) {
        const auto *ours = WheelWell::FindFrames(*fixtures[0], i), *its = WheelWell::FindFrames(fixture, i);
        if (ours && its && ours->GetIdentifier() != its->GetIdentifier()) return false;
    }
    return true;
}

// The result holds indices into GetFixtures(). Fixtures at x = 4, 0 and 2 have their centre at 2;
// the one at 0 is the start, the others are 4 and 2 away from it, which gives 1, 2, 0.
std::vector<size_t> FixtureWindow::OrderByPosition() const {
    std::vector<Vector3f> places;
    Core::Types::Composite::BoundingBox bounds;
    for (const Fixture* fixture : GetFixtures()) {
        places.push_back(fixture->Transformation.Get().GetTranslation());
        bounds.Include(places.back());
    }
    Vector3f size = bounds.GetSize(), center = bounds.GetCentre();
    float Vector3f::*axis = size.x >= size.y && size.x >= size.z ? &Vector3f::x
                            : size.y >= size.z                   ? &Vector3f::y
                                                                 : &Vector3f::z;
    // The start is the place farthest from the centre on its lower side. If all fixtures hang in
    // one place, none lies below the centre and the first one stays the start.
    size_t start = 0;
    float farthest = -1;
    for (size_t i = 0; i < places.size(); ++i) {
        float distance = (places[i] - center).GetLength();
        if (places[i].*axis < center.*axis && distance > farthest) {
            start = i;
            farthest = distance;
        }
    }
    std::vector<size_t> order(places.size());
    std::iota(order.begin(), order.end(), 0);
    // With -1 the start comes before others at the same place, whose distance is 0. The stable
    // sort keeps fixtures at equal distances in list order.
    std::ranges::stable_sort(order, {},
                             [&](size_t i) { return i == start ? -1 : (places[i] - places[start]).GetLength(); });
    return order;
}

// --- values ---

float FixtureWindow::GetStep(Model::RealTime::MechanicalCommand::Type type) const {
    // The least step is that of an 8-bit channel, also when no fixture or command is found. Of
    // several commands the coarsest counts: one that covers 0 to 540 with levels 0 to 255 steps by
    // about 2.12.
    float step = 1.0f / 255;
    const std::vector<Fixture*> fixtures = GetFixtures();
    if (fixtures.empty()) return step;
    for (const Model::Base::FixtureController* controller : fixtures[0]->Controllers) {
        const Model::Base::FixtureControllerMode* mode = controller->GetActiveMode();
        if (!mode) continue;
        for (const auto& parameter : mode->parameters) {
            for (const auto& command : parameter.commands) {
                const float levels = std::abs(float(command.dmxTo) - float(command.dmxFrom));
                // A command on a single level has no step; it would lead to a division by zero.
                if (command.type != type || levels == 0) continue;
                step = std::max(step, std::abs(command.valueTo - command.valueFrom) / levels);
            }
        }
    }
    return step;
}

std::optional<float> FixtureWindow::GetValue(Control control, const Elements& elements) const {
    SharedValue shared;
    const Model::Base::ControlCommand* command = Model::Base::FindControlCommand(control);
    // With a step of 0, SharedValue takes only equal values as the same; with 2.12, a value may be
    // about 1.06 away from the first one.
    const float step = command ? GetStep(command->type) : 0;
    for (const Fixture* fixture : GetFixtures()) {
        for (uint16_t element : elements) {
            shared.Add(fixture->GetControlValue(control, element - 1u).value_or(0), step);
        }
    }
    return shared.Get();
}

void FixtureWindow::UpdateFixtures() {
    for (const Ref<Well>& well : wells_) well->UpdateFixtures();
    UpdateState();
    RequestRefresh();
}

// A refused call keeps the request, so the caller can ask again later. After a change at 5000 ms,
// a call at 5600 is refused and one at 6000 passes. The time must come from the same clock as
// Platform::GetMilliseconds; the unsigned difference survives its wrapping around.
bool FixtureWindow::Refresh(uint32_t now) {
    // Nothing takes a slider out of the hand that holds it.
    if (!needsRefresh_ || GetSpace().IsPressed(*this) || (lastUserChange_ && now - *lastUserChange_ < RoundTripTime))
        return false;
    // Levels are there at once, but heads take their time.
    needsRefresh_ =
        std::ranges::any_of(GetFixtures(), [](const Fixture* fixture) { return fixture->GetMechanical().IsMoving(); });
    // The flag is set before the wells run, so a request made by one of them isn't overwritten.
    for (const Ref<Well>& well : wells_) well->Refresh();
    return true;
}

void FixtureWindow::SetExternalControl(bool isExternal) {
    isExternal_ = isExternal;
    UpdateState();
}

bool FixtureWindow::IsPatched() const {
    return std::ranges::any_of(GetFixtures(), &Fixture::IsPatched);
}

const Model::Base::Snapshot* FixtureWindow::GetPlayedShow() const {
    // This also guards the access to the first fixture: an empty list is not patched.
    if (!IsPatched()) return nullptr;
    const Model::Base::Snapshot* played = GetFixtures()[0]->GetProject()->PlayedSnapshot.Get();
    return played && played->Duration ? played : nullptr;
}

void FixtureWindow::UpdateState() {
    // Worked out nowhere else: when a show starts or stops, the wells follow after the next
    // UpdateFixtures or SetExternalControl.
    isEnabled_ = !(isExternal_ && IsPatched()) && !GetPlayedShow();
    for (const Ref<Well>& well : wells_) well->SetEnabled(isEnabled_);
}

UserChange::UserChange(FixtureWindow& window, Shown shown)
    : fixtures(window.GetFixtures())
    , gesture_(window.gesture_) {
    // Makes Refresh wait, as an old value read back too early would move the slider away from what
    // the user has set. Shown::Later starts no such wait.
    if (shown == Shown::ByWell) window.lastUserChange_ = Platform::GetMilliseconds();
    window.RequestRefresh();
    if (fixtures.empty()) return;
    const uint32_t press = window.GetSpace().GetPressCount();
    // The exchange comes first so that press_ is stored even when there is no gesture yet;
    // otherwise the second change of a drag would start another one. Changes during one press
    // share its count and gesture, and the next press begins a new step for undo.
    if (std::exchange(window.press_, press) != press || !gesture_) {
        gesture_.emplace(*fixtures[0]->GetProject(), Core::Translate(u"LightControl"_s, u"Light"_s));
    }
    gesture_->Begin(fixtures);
}

// A temporary UserChange sends at the end of its statement, a named one at the end of its scope.
// The constructor has set gesture_ if there are fixtures.
UserChange::~UserChange() {
    if (!fixtures.empty()) gesture_->End(feedback);
}

void UserChange::Set(Control control, float value, const FixtureWindow::Elements& elements) {
    for (Fixture* fixture : fixtures) {
        for (uint16_t element : elements) fixture->SetControl(control, element - 1u, value, false, &feedback);
    }
}

} // namespace UI::Support::ControlPane
