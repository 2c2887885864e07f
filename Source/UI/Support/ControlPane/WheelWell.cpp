/*
 * Shows the frames of a fixture's wheel as a circle of discs and turns the wheel to the one that
 * is pressed. The frames and the name come from the first fixture, while the marked frame is the
 * common slot of the window's fixtures. A press runs from the ring's OnMouse through Find to
 * Select, which sets the controls; Refresh brings the slot back to the ring. Drawing and hit
 * testing share GetCenter and GetRadius, so a disc reacts where it is seen.
 */
#include "UI/Support/ControlPane/WheelWell.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support::ControlPane {

using Core::Types::Pi;
using Core::Types::Colour::Scale;
using Model::Base::FrameList;
using Model::Base::LightingFixture;

class WheelWell::Ring final : public GxUiWindow {
  public:
    explicit Ring(WheelWell& well)
        : GxUiWindow(well, 0)
        , well_(well) {}

    bool isEnabled = true;
    // May lie between two frames, and is empty when there is no common slot.
    std::optional<float> selected; // frame

    Vector2i GetPreferredSize() const override { return {0, ToPixels(well_.window_.GetStyle().pictureHeight)}; }

    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f, uint32_t) override {
        if (kind == MouseEvent::LeftDown) {
            // A disabled ring still takes the click but finds no frame, so nothing is sent.
            pressed_ = isEnabled ? Find(position) : std::nullopt;
            if (pressed_) {
                // Marks the disc at once, without waiting for the next Refresh.
                selected = float(*pressed_);
                well_.Select(*pressed_);
            }
        } else if (kind == MouseEvent::LeftUp) {
            pressed_.reset();
        } else {
            return false;
        }
        return true;
    }

    void OnDraw(Buffer& buffer, DrawState state) override {
        const FrameList* frames = well_.FindFrames();
        // FindFrames returns no empty list, so the count below is at least 1 and safe to divide
        // by.
        if (!frames) return;
        const GxUiSpace::Theme& theme = GetSpace().theme;
        float brightness = isEnabled ? theme.normal : theme.disabled;
        std::optional<uint32_t> hovered = Find(GetMousePoint());
        uint32_t count = frames->Frames.GetCount();
        // Frames count in a circle; the wheel may stand between two.
        std::optional<uint32_t> current;
        // Rounding an infinite value or NaN to an integer has no defined result, so these mark
        // nothing.
        if (selected && std::isfinite(*selected)) {
            // The remainder of a negative number is negative in C++, so the count is added and the
            // remainder taken again. With 8 frames, -1 becomes 7 and 8.4 becomes 0.
            current = uint32_t((std::lround(*selected) % long(count) + long(count)) % long(count));
        }
        float radius = GetRadius(count), line = float(ToPixels(1));
        for (uint32_t i = 0; i < count; ++i) {
            // Each disc starts from a fresh copy, so layers, blending and picture of one don't
            // carry over to the next.
            DrawState disc = state;
            auto fill = [&](Color color, float inset) {
                disc.color = color;
                AddDisc(buffer, disc, GetCenter(i, count), radius - inset);
            };
            bool isMarked = i == current || i == pressed_;
            if (isMarked) {
                // A marked disc is built from the outside in: a bright one of full size, a black
                // one a line smaller, and the frame itself two lines smaller. What stays visible
                // is a bright rim with a dark gap.
                fill(Scale(theme.foreground, i == pressed_ ? theme.hot : theme.normal), 0);
                ++disc.layer;
            }
            if (isMarked || i == hovered) {
                fill(Color::Black(), isMarked ? line : 0);
                ++disc.layer;
            }
            if (i == hovered) {
                disc.blending = Buffer::Blending::AddByAlpha;
                fill(theme.hover, isMarked ? line : 0);
                disc.blending = Buffer::Blending::Off;
                ++disc.layer;
            }
            const FrameList::Frame* frame = frames->Frames[i];
            Color color = frame->Filter ? frame->Filter->Color.Get().GetDisplayColor() : Color::White();
            // A filter's colour wins over a gobo's picture. The picture is set only after the rim
            // and the hover tint are drawn, so that these stay plain.
            if (frame->Gobo && !frame->Filter && frame->Gobo->Image.Get()) {
                disc.picture = frame->Gobo->Image.Get()->GetImage().Get();
            }
            fill(Scale(color, brightness), 2 * line);
        }
    }

  private:
    static constexpr int32_t DiscCorners = 16;

    // A single frame is treated like one of two. A full turn would make the sine in GetRadius 0
    // and the disc vanish.
    static float GetStep(uint32_t count) { return 2 * Pi / float(std::max(count, 2u)); }
    // The distance from the first pixel to the last one of the square, hence the + 1 where its
    // size is needed.
    int32_t GetExtent() const { return std::min(GetWidth(), GetHeight()) - 1; }
    /// Neighbours touch each other and the edge.
    float GetRadius(uint32_t count) const {
        float half = std::sin(GetStep(count) / 2);
        // With R as half the square and s as the sine of half a step, neighbours touch when (R -
        // r) * s = r, so r = R * s / (1 + s). For 6 frames in 110 pixels s is 0.5 and r is 18.3;
        // the centres lie 36.7 from the middle and as far from each other.
        return half * float(GetExtent() + 1) / 2 / (half + 1);
    }
    /// The first one stands at the top, the others follow clockwise.
    Vector2i GetCenter(uint32_t index, uint32_t count) const {
        int32_t extent = GetExtent(), left = (GetWidth() - 1 - extent) / 2, top = (GetHeight() - 1 - extent) / 2;
        float distance = float(extent + 1) / 2 - GetRadius(count), angle = float(index) * GetStep(count);
        return {(2 * left + extent) / 2 + int32_t(std::lround(distance * std::sin(angle))),
                (2 * top + extent) / 2 - int32_t(std::lround(distance * std::cos(angle)))};
    }

    std::optional<uint32_t> Find(Vector2i position) const {
        const FrameList* frames = well_.FindFrames();
        uint32_t count = frames ? frames->Frames.GetCount() : 0;
        for (uint32_t i = 0; i < count; ++i) {
            Vector2i distance = position - GetCenter(i, count);
            // The rim counts as inside. Where two discs touch, the lower index wins.
            if (std::hypot(float(distance.x), float(distance.y)) <= GetRadius(count)) return i;
        }
        return std::nullopt;
    }

    /// With the middle of the picture.
    static void AddDisc(Buffer& buffer, const DrawState& state, Vector2i center, float radius) {
        using Core::Types::Composite::Vector3f;
        std::vector<Vector3f> points;
        std::vector<Vector2f> places;
        auto add = [&](int32_t corner) {
            float angle = float(corner) * 2 * Pi / DiscCorners;
            float x = std::sin(angle), y = -std::cos(angle);
            points.push_back({float(center.x) + x * radius, float(center.y) + y * radius});
            // Picture coordinates run from 0 to 1, so the disc cuts out the largest circle: the
            // rightmost corner takes (1, 0.5).
            places.push_back({0.5f + x / 2, 0.5f + y / 2});
        };
        // Each slice is a triangle of its own with the centre repeated, 48 points in all. The last
        // one ends at corner 16, a full turn, which closes the disc.
        for (int32_t i = 0; i < DiscCorners; ++i) {
            points.push_back({float(center.x), float(center.y)});
            places.push_back({0.5f, 0.5f});
            add(i);
            add(i + 1);
        }
        buffer.AddTriangles(state, points, places);
    }

    WheelWell& well_;
    std::optional<uint32_t> pressed_;
};

WheelWell::WheelWell(FixtureWindow& window, uint32_t wheel)
    : Well(window)
    , wheel_(wheel)
    , ring_(new Ring(*this)) {
    const FixtureFeatures::Wheel& kind = window.GetFeatures().wheels[wheel];
    // The title stays empty until UpdateFixtures knows the wheel's name, so the label is kept.
    name_ = &AddTitle(kind.hasGobos || kind.scrolls ? "GoboWheelIcon" : "ColourWheelIcon", String::Empty());
    GetLayout()->Add(Ref<GxUiWindow>(ring_));
    Refresh();
}

const FrameList* WheelWell::FindFrames(const Model::Base::Fixture& fixture, uint32_t wheel) {
    // Must come before the cast, which is valid for lighting fixtures only.
    if (fixture.GetKind() != LightingFixture::Kinds::Lighting) return nullptr;
    auto& wheels = static_cast<const LightingFixture&>(fixture).Wheels;
    const FrameList* frames = wheel < wheels.GetCount() ? wheels[wheel]->FrameList.Get() : nullptr;
    // An empty list counts as none, which spares the callers a test for a count of 0.
    return frames && frames->Frames.GetCount() ? frames : nullptr;
}

const FrameList* WheelWell::FindFrames() const {
    auto fixtures = window_.GetFixtures();
    return fixtures.empty() ? nullptr : FindFrames(*fixtures[0], wheel_);
}

void WheelWell::UpdateFixtures() {
    const FrameList* frames = FindFrames();
    name_->SetText(frames ? frames->Name : String::Empty());
}

void WheelWell::Refresh() {
    // Controls count wheels from 1, while wheel_ is an index from 0.
    ring_->selected = window_.GetValue(Control::WheelSlot, {uint16_t(wheel_ + 1)});
}

void WheelWell::Select(uint32_t frame) {
    UserChange change(window_);
    change.Set(Control::WheelSlot, float(frame), {uint16_t(wheel_ + 1)});
    // An animation may have been moved out of the beam.
    if (window_.GetFeatures().wheels[wheel_].scrolls) change.Set(Control::WheelSpin, 1, {uint16_t(wheel_ + 1)});
}

void WheelWell::SetEnabled(bool enabled) {
    ring_->isEnabled = enabled;
}

} // namespace UI::Support::ControlPane
