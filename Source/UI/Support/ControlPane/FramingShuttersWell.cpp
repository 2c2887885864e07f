/*
 * Lets the user push and turn four blades around a picture of the beam, and turn the whole set
 * with a slider where the fixture can do that. Refresh reads the blades from the window into the
 * editor, which draws them and changes them while a handle is dragged. Each mouse move then goes
 * through SendBlades to the fixtures. Fixtures know a blade either by insertion and angle or by
 * its two ends; ReadBlade and SendBlades convert, so the editor deals with the first form alone.
 */
#include "UI/Support/ControlPane/FramingShuttersWell.h"

#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support::ControlPane {

using Core::Types::Degree;
using Core::Types::Pi;
using Core::operator""_s;
using Core::Types::Colour::Scale;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Windows::Window;

namespace {

/// A blade's outline. Its edge lies on y = 0, the middle of the beam at negative y.
constexpr Vector3f Outline[] = {{0.3f, 1}, {0.8f, 0.6f}, {1, 0}, {-1, 0}, {-0.8f, 0.6f}, {-0.3f, 1}, {0.3f, 1}};
constexpr Vector3f HandlePlace{0, 0.75f};

} // namespace

// The blades are both what is drawn and what a drag changes. One without a common value is empty:
// it has no shape, but keeps a handle at the default place, so that the user can still take hold
// of it.
class FramingShuttersWell::Editor final : public GxUiWindow {
  public:
    explicit Editor(FramingShuttersWell& well)
        : GxUiWindow(well, 0)
        , well_(well) {}

    Blades blades;
    bool isEnabled = true;
    bool IsDragged() const { return drag_.has_value(); }

    Vector2i GetPreferredSize() const override { return {0, ToPixels(well_.window_.GetStyle().pictureHeight)}; }

    bool OnMouse(MouseEvent kind, Vector2i position, Vector2f, uint32_t modifiers) override {
        if (kind == MouseEvent::LeftDown) {
            std::optional<size_t> blade = isEnabled ? FindHandle(position) : std::nullopt;
            if (blade) {
                // Move needs a value to change. GetPlace puts an empty blade at the same default,
                // so the handle doesn't jump when it is grabbed.
                if (!blades[*blade]) blades[*blade] = Blade();
                drag_ = {*blade, position - GetHandle(*blade), position};
                hiddenCursor_.emplace(GetSpace().GetHost());
            }
        } else if (kind == MouseEvent::Move) {
            if (drag_) Move(position, modifiers);
        } else if (kind == MouseEvent::LeftUp) {
            if (!drag_) return true;
            hiddenCursor_.reset();
            // The handle doesn't follow the mouse pixel by pixel and stops at its limits, so the
            // cursor is put back on it, at the spot where it was grabbed. This needs drag_, which
            // is therefore cleared last.
            SetCursorPosition(GetHandle(drag_->blade) + drag_->grip);
            drag_.reset();
        } else {
            return false;
        }
        return true;
    }

    void OnDraw(Buffer& buffer, DrawState state) override {
        const GxUiSpace::Theme& theme = GetSpace().theme;
        float normal = isEnabled ? theme.normal : theme.disabled;
        DrawBeam(buffer, state, Scale(theme.foreground, normal));
        size_t hot = blades.size(); // none
        if (drag_) {
            hot = drag_->blade;
        } else if (isEnabled) {
            hot = FindHandle(GetMousePoint()).value_or(hot);
        }
        // Right, left, top, bottom: each visible blade gets a higher layer than the one before, so
        // the top and bottom blades cover those at the sides.
        for (size_t blade : {3, 1, 0, 2}) {
            Matrix4f placed = GetPlace(blade);
            if (blade == hot) {
                // The outline reaches from y = 0 to 1, the enlarged one from -0.1 to 1.1, so the
                // glow sticks out equally at both ends.
                DrawState glow =
                    Above(state, Matrix4f::Scaling(1.2f, 1.2f, 1) * Matrix4f::Translation(0, -0.1f, 0) * placed);
                glow.color = theme.hover;
                glow.blending = Buffer::Blending::Over;
                buffer.AddTriangleFan(glow, Outline);
            }
            if (!blades[blade]) continue;
            ++state.layer;
            DrawState shape = Above(state, placed);
            float brightness = drag_ && drag_->blade == blade ? theme.hot : normal;
            shape.color = Scale(theme.trackFill, brightness);
            buffer.AddTriangleFan(shape, Outline);
            shape.color = Scale(theme.track, brightness);
            buffer.AddLineStrip(shape, Outline);
        }
        ++state.layer;
        for (size_t blade = 0; blade < blades.size(); ++blade) {
            float brightness = drag_ && drag_->blade == blade ? theme.hot : normal;
            Vector2i corner = GetHandle(blade) - Vector2i{ToPixels(4), ToPixels(4)};
            int32_t size = ToPixels(8), line = ToPixels(1);
            DrawState handle = state;
            handle.color = Scale(theme.track, brightness);
            buffer.AddRectangle(handle, Rect::FromSize(corner.x, corner.y, size, size));
            ++handle.layer;
            handle.color = Scale(theme.foreground, brightness);
            buffer.AddRectangle(handle,
                                Rect::FromSize(corner.x + line, corner.y + line, size - 2 * line, size - 2 * line));
        }
    }

  private:
    static constexpr float HandleReach = 9; // pixels
    static constexpr float PixelsPerInsertion = 80, PixelsPerDegree = 5;
    static constexpr float LargestAngle = 45, Fineness = 0.1f;

    struct Drag {
        size_t blade;
        Vector2i grip; // from the handle
        Vector2i last;
    };

    // Pixels for one unit of the outline. A blade that is out reaches from 1 to 2 units from the
    // centre, so the picture is 4 units across; the rest is a margin. A side of 200 pixels gives
    // 47.5.
    float GetUnit() const { return float(std::min(GetWidth(), GetHeight())) * 0.25f * 0.95f; }
    Vector2f GetCenter() const { return {float(GetWidth()) / 2, float(GetHeight()) / 2}; }

    static DrawState Above(const DrawState& state, const Matrix4f& place) {
        DrawState result = state;
        result.transform = place * state.transform;
        return result;
    }

    /// From a blade's outline to the window. One kind turns about its own edge, the other about the beam.
    Matrix4f GetPlace(size_t index) const {
        Blade blade = blades[index].value_or(Blade());
        Matrix4f turn = Matrix4f::RotationZ(blade.angle * Degree);
        Matrix4f push = Matrix4f::Translation(0, 1 - blade.insertion, 0);
        // Factors apply from left to right. Pushing first moves the blade off the origin, so the
        // turn goes about the beam; turning first goes about the middle of its edge. An insertion
        // of 0 leaves the edge 1 unit from the centre, 1 brings it there.
        bool turnsAboutBeam = well_.window_.GetFeatures().identity.framingShutters == 4;
        Matrix4f side = Matrix4f::RotationZ((180 - 90 * float(index)) * Degree);
        Vector2f center = GetCenter();
        return (turnsAboutBeam ? push * turn : turn * push) * side * Matrix4f::Scaling(GetUnit(), GetUnit(), 1) *
               Matrix4f::Translation(center.x, center.y, 0);
    }
    Vector2i GetHandle(size_t blade) const {
        Vector3f place = Vector3f::TransformBy(HandlePlace, GetPlace(blade));
        return {int32_t(std::lround(place.x)), int32_t(std::lround(place.y))};
    }
    std::optional<size_t> FindHandle(Vector2i position) const {
        // Where handles lie close together, the lowest index wins.
        for (size_t blade = 0; blade < blades.size(); ++blade) {
            Vector2i distance = position - GetHandle(blade);
            if (std::hypot(float(distance.x), float(distance.y)) < HandleReach) return blade;
        }
        return std::nullopt;
    }

    void Move(Vector2i position, uint32_t modifiers) {
        Vector2i moved = position - std::exchange(drag_->last, position);
        float x = float(moved.x), y = float(moved.y);
        // Into the beam, and along the edge, as seen from each side.
        const Vector2f directions[] = {{y, x}, {x, -y}, {-y, -x}, {-x, y}};
        Vector2f change = directions[drag_->blade] * (modifiers & Window::Shift ? Fineness : 1);
        Blade& blade = *blades[drag_->blade];
        // Blade 0 is at the top: 20 pixels down insert it by 20 / 80 = 0.25, or by 0.025 with
        // Shift. Movement beyond a limit is dropped, so the blade reacts at once when the mouse
        // turns back.
        blade.insertion = std::clamp(blade.insertion + change.x / PixelsPerInsertion, 0.0f, 1.0f);
        if (well_.window_.GetFeatures().framingShutterAngles) {
            blade.angle = std::clamp(blade.angle + change.y / PixelsPerDegree, -LargestAngle, LargestAngle);
        }
        // Sends all blades that have a value, not just the dragged one; empty ones stay as each
        // fixture has them.
        well_.SendBlades(blades);
    }

    void DrawBeam(Buffer& buffer, DrawState state, Color color) const {
        constexpr int32_t DashCount = 24;
        constexpr float DashLength = 0.3f;
        state.color = color;
        Vector2f center = GetCenter();
        float radius = 0.95f * GetUnit();
        std::vector<Vector3f> points;
        // Each dash takes 0.3 of a 15 degree step, which is 4.5 degrees. The points go in pairs,
        // start and end.
        for (int32_t i = 0; i < DashCount; ++i) {
            for (float end : {0.0f, DashLength}) {
                float angle = (float(i) + end) / DashCount * 2 * Pi;
                points.push_back({center.x + radius * std::cos(angle), center.y + radius * std::sin(angle)});
            }
        }
        buffer.AddLines(state, points);
    }

    FramingShuttersWell& well_;
    std::optional<Drag> drag_;
    std::optional<HiddenCursorDrag> hiddenCursor_;
};

FramingShuttersWell::FramingShuttersWell(FixtureWindow& window)
    : Well(window)
    , editor_(new Editor(*this)) {
    const FixtureFeatures& features = window.GetFeatures();
    AddHeader(features.framingShutterAngles ? "FramingShuttersIcon" : "BarndoorsIcon", u"FramingShutters");
    GetLayout()->Add(Ref<GxUiWindow>(editor_));
    if (features.framingShutterRotation) {
        rotationText_ = new GxUiLabel(*this, GxUiLabel::Alignment::Right);
        rotation_ = new GxUiSlider(*this, *this);
        AddRow(Translate(u"Rotation"), Ref<GxUiWindow>(rotationText_));
        GetLayout()->Add(Ref<GxUiWindow>(rotation_));
    }
    // Comes last because it fills the editor and, if there is one, the rotation slider. The window
    // must already have its first fixture.
    Refresh();
}

std::optional<FramingShuttersWell::Blade> FramingShuttersWell::ReadBlade(uint16_t index) const {
    const Elements element = {uint16_t(index + 1)};
    if (!HasEnds()) {
        std::optional<float> insertion = window_.GetValue(Control::BladeInsertion, element),
                             angle = window_.GetValue(Control::BladeAngle, element);
        return insertion && angle ? std::optional(Blade{*insertion, *angle}) : std::nullopt;
    }
    // The ends lie one unit apart. With 0.2 and 0.4 the insertion is their mean, 0.3, and the
    // angle is atan(0.2), about 11.3 degrees. If either end differs between fixtures, the blade
    // has no value.
    std::optional<float> a = window_.GetValue(Control::BladeEndA, element),
                         b = window_.GetValue(Control::BladeEndB, element);
    return a && b ? std::optional(Blade{(*a + *b) / 2, std::atan(*b - *a) / Degree}) : std::nullopt;
}

void FramingShuttersWell::Refresh() {
    // Values read back during a drag would pull the blade out of the user's hand.
    if (!editor_->IsDragged()) {
        for (uint16_t i = 0; i < 4; ++i) editor_->blades[i] = ReadBlade(i);
    }
    if (!rotation_) return;
    const FixtureFeatures& features = window_.GetFeatures();
    float range = features.maximumFramingRotation - features.minimumFramingRotation;
    // Without a range the division below would fail, so the slider is cleared. From -45 to 45
    // degrees, an angle of 0 is place 0.5.
    std::optional<float> angle = range > 0 ? window_.GetValue(Control::BladesRotation) : std::nullopt;
    angle ? rotation_->SetValue((*angle - features.minimumFramingRotation) / range) : rotation_->Clear();
    UpdateText();
}

void FramingShuttersWell::SendBlades(const Blades& blades) {
    UserChange change(window_);
    for (uint16_t i = 0; i < blades.size(); ++i) {
        if (!blades[i]) continue;
        const Elements element = {uint16_t(i + 1)};
        auto [insertion, angle] = *blades[i];
        if (HasEnds()) {
            // The inverse of ReadBlade: 0.3 at 11.3 degrees has a half of 0.1 and gives the ends
            // 0.2 and 0.4.
            float half = std::tan(angle * Degree) / 2;
            change.Set(Control::BladeEndA, insertion - half, element);
            change.Set(Control::BladeEndB, insertion + half, element);
        } else {
            change.Set(Control::BladeInsertion, insertion, element);
            if (window_.GetFeatures().framingShutterAngles) change.Set(Control::BladeAngle, angle, element);
        }
    }
}

void FramingShuttersWell::ValueChanged(GxUiSlider&, float place, bool) {
    const FixtureFeatures& features = window_.GetFeatures();
    float range = features.maximumFramingRotation - features.minimumFramingRotation;
    UserChange(window_).Set(Control::BladesRotation, features.minimumFramingRotation + place * range);
    UpdateText();
}

void FramingShuttersWell::UpdateText() {
    String text = u"-"_s;
    if (std::optional<float> place = rotation_->GetValue()) {
        const FixtureFeatures& features = window_.GetFeatures();
        float range = features.maximumFramingRotation - features.minimumFramingRotation;
        text = u"{0}°"_s;
        // The cast cuts towards zero, so -12.7 is shown as -12.
        text.Arg(int32_t(features.minimumFramingRotation + *place * range));
    }
    rotationText_->SetText(text);
}

void FramingShuttersWell::SetEnabled(bool enabled) {
    // Blades that aren't controlled from outside stay in the user's hands: the editor and the
    // slider then ignore that the window is disabled.
    if (!window_.GetFeatures().areFramingShuttersControlled) return;
    editor_->isEnabled = enabled;
    if (rotation_) rotation_->SetEnabled(enabled);
}

} // namespace UI::Support::ControlPane
