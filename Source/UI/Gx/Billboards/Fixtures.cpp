/*
 * Shows what lamps, moving scenery and effects are doing, with marks, lines and texts in screen
 * pixels. Each Paint method first asks whether the view wants the fixture shown, then projects its
 * place, and only then gets a pen and draws. For lamps, one pen is moved to the lamp, and channel,
 * intensity, icons and images are laid out around it. For the others, lines are computed in the
 * scene and projected point by point, and texts get pens of their own. Values come from the
 * fixture's controls, where a missing one falls back to a neutral value.
 */
#include "Core/Types/Expression.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Handle.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Billboards/BillboardPainter.h"

namespace UI::Gx {

using Core::Types::Degree;
using Core::operator""_s;
using Core::Types::Color;
using Core::Types::Expression;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using namespace Model::Base;
using Control = FixtureControl;

namespace {

constexpr Color Warning{255, 0, 0};

// A length in the scene, which GetPixels turns into pixels where it is used.
float GetTextSize(const RenderingContext& context) {
    return context.view.plotStyle ? context.view.plotStyle->MeasurementTextSize : 0.086f;
}

/// Of all its light: the dimmers' levels and that of the brightest colour, in whatever way that is told. None for what
/// has no dimmer.
std::optional<float> GetIntensity(const LightingFixture& fixture) {
    std::optional<float> brightest;
    // Walks over the controls by number, so the order in which they are declared matters here. The
    // test below picks those that tell a level and passes over the rest in between.
    for (int32_t control = int32_t(Control::White); control <= int32_t(Control::Luminance); ++control) {
        const bool isLevel = control < int32_t(Control::ColorTemperature) ||
                             (control >= int32_t(Control::ControlRed) && control <= int32_t(Control::ControlBlue)) ||
                             control == int32_t(Control::Lightness) || control == int32_t(Control::Luminance);
        // An empty optional is less than any value, so the first level found replaces it and
        // controls that the fixture lacks change nothing.
        if (isLevel) brightest = std::max(brightest, fixture.GetControlValue(Control(control), 0));
    }
    // Dimmers multiply, and a missing one counts as 1: a brightest colour of 0.5 with an intensity
    // of 0.8 and no cell level gives 0.4.
    for (Control dimmer : {Control::CellLevel, Control::Intensity})
        if (brightest) *brightest *= fixture.GetControlValue(dimmer, 0).value_or(1);
    return brightest;
}

} // namespace

// --- lamps ---

void BillboardPainter::PaintLightingFixture(LightingFixture& fixture) {
    // A fixture without a layer follows the view alone; with one, both have to agree.
    const bool hasInformation =
        context_.view.fixtureInformation && (!fixture.Layer || fixture.Layer->FixtureInformation);
    const bool hasImages = context_.fixtureOverlays != 0 && !fixture.IsAccessory();
    if (!hasInformation && !hasImages) return;
    // Live views add the movement of what carries the lamp, so that the texts travel with it.
    Matrix4f matrix = fixture.Transformation;
    if (context_.view.modelSpace == ModelSpace::Live) matrix = matrix * fixture.MotionTransformation;
    const auto place = Project(matrix.GetTranslation());
    if (!place) return;
    std::optional<Pen> pen = GetPen(fixture);
    if (!pen) return;
    pen->depthCompare = Compare::Off; // nothing hides it
    // Both methods below draw around this place. They get the pen by value or as const, so neither
    // can move it for the other.
    MoveTo(*pen, *place);
    if (hasInformation) DrawInformation(*pen, fixture);
    if (hasImages) DrawOverlayImages(*pen, fixture);
}

/// The channel, below it the intensity, and icons for what else the fixture does.
void BillboardPainter::DrawInformation(Pen pen, const LightingFixture& fixture) {
    // Laid out in pixels at a display scale of 1, with y growing downwards: the channel around -6,
    // the intensity around 3 and the feature icons from 14 on. Channel 0 means none, and its text
    // is left out.
    const int32_t channel = fixture.Channel;
    float width = 0;
    pen.color = context_.palette.label;
    if (channel != 0) {
        const String text = String::FromInteger(channel);
        DrawCenteredText(pen, text, {0, -6});
        width = std::round(font_.MeasureText(text.View(), TextHeight / float(font_.GetHeight())));
    }
    // Half the width of the channel's text, to put the status icons beside it. A width of 13 gives
    // 6: the left icon runs from -16 to -8, the right one starts at 7. Without a channel the edge
    // is 0 and they move together.
    const float edge = std::floor(width / 2);
    if (fixture.ConsoleStatusSecondary) DrawSmallIcon(pen, {88, 8}, {-10 - edge, -4});
    if (fixture.ConsoleStatusPrimary) DrawSmallIcon(pen, {96, 8}, {edge + 1, -3});

    const float intensity = GetIntensity(fixture).value_or(0);
    // Red when the light doesn't come out steadily.
    const float strobe =
        fixture.GetControlValue(Control::Strobe, 0).value_or(Model::RealTime::MechanicalState::StrobeOpen);
    // A fixture without a strobe got the open value above, so this exact comparison leaves it
    // white.
    pen.color = strobe == Model::RealTime::MechanicalState::StrobeOpen ? Color::White() : Warning;
    // Only exactly 0 and exactly 1 get a sign. All between is rounded to percent: 0.5 gives 50,
    // and 0.004 gives 0.899 and so "0", which still differs from the dash of a dark lamp.
    DrawCenteredText(pen,
                     intensity == 0   ? u"-"_s
                     : intensity == 1 ? u"F"_s
                                      : String::FromInteger(int32_t(intensity * 100 + 0.499f)),
                     {0, 3});
    DrawFeatures(pen, fixture);
}

void BillboardPainter::DrawFeatures(const Pen& pen, const LightingFixture& fixture) {
    // True when one of the controls is above 0 at one of the first count indices. Controls that
    // the fixture lacks count as 0.
    auto isUsed = [&](std::initializer_list<Control> controls, uint32_t count = 1) {
        for (const Control control : controls) {
            for (uint32_t i = 0; i < count; ++i) {
                if (fixture.GetControlValue(control, i).value_or(0) > 0) return true;
            }
        }
        return false;
    };
    using enum Control;
    // The four icons are 8 wide and start at -16, -8, 0 and 8, which centres the row under the
    // lamp. Each keeps its place when others are missing.
    constexpr float Top = 14;
    Pen icon = pen;
    icon.color = Color::White();
    if (isUsed({BladeInsertion, BladeEndA, BladeEndB}, 4)) DrawSmallIcon(icon, {0, 0}, {-16, Top});
    if (isUsed({Cyan, Magenta, Yellow, Warm, Cold})) DrawSmallIcon(icon, {16, 0}, {0, Top});
    if (isUsed({Frost})) DrawSmallIcon(icon, {24, 0}, {8, Top});
    // Has to stay last, as it may turn the shared icon pen red. The value can be read without a
    // test because isUsed has just found it above 0.
    if (isUsed({Iris})) {
        // As good as closed.
        if (*fixture.GetControlValue(Iris, 0) > 0.95f) icon.color = Warning;
        DrawSmallIcon(icon, {8, 0}, {-8, Top});
    }
}

// The source is the corner of an 8 by 8 cell in the common picture: (88, 8) is column 11 of row 1,
// counted from 0. Without the picture nothing is drawn.
void BillboardPainter::DrawSmallIcon(Pen pen, Vector2f source, Vector2f place) {
    constexpr float Size = 8;
    pen.picture = resources_.liveInformationIcons.Get();
    if (pen.picture) screen_.AddImageSection(pen, {place.x, place.y, Size, Size}, {source.x, source.y, Size, Size});
}

void BillboardPainter::DrawOverlayImages(const Pen& pen, const LightingFixture& fixture) {
    // Bit i of the overlay mask switches image i: a mask of 5 shows images 0 and 2.
    for (uint32_t i = 0; i < std::size(fixture.OverlayImages); ++i) {
        const LightingFixture::OverlayImage& overlay = fixture.OverlayImages[i];
        const Image* image = overlay.Image.Get().Get();
        if (!image || !(context_.fixtureOverlays >> i & 1)) continue;
        const auto width = float(image->GetWidth()), height = float(image->GetHeight());
        const auto [x, y] = overlay.Offset.Get();
        Pen picture = pen;
        picture.color = Color::White();
        picture.picture = image;
        // The offset places the image's middle relative to the lamp. An image of 40 by 20 with an
        // offset of (10, 0) has its upper left corner at (-10, -10).
        screen_.AddRectangle(picture, float(x) - width / 2, float(y) - height / 2, width, height);
    }
}

// --- what moves scenery ---

void BillboardPainter::PaintMotionFixture(MotionFixture& fixture) {
    if (context_.IsAlignedPlot() && fixture.PlotSymbol) return; // which says it all
    // Lit views stay free of these marks unless information is asked for or the fixture is
    // selected.
    if (context_.IsLit() && !context_.view.fixtureInformation && !IsSelected(fixture)) return;
    const Matrix4f matrix = GetMatrix(fixture);
    const Vector3f position = matrix.GetTranslation();
    const auto size = GetPixels(position, GetTextSize(context_));
    const auto middle = Project(position);
    // Tested before the pen is requested, so that what can't be seen asks for no pick number.
    if (!size || !middle) return;
    std::optional<Pen> pen = GetPen(fixture);
    if (!pen) return;
    if (context_.IsLit()) pen->color = context_.palette.label;
    screen_.AddCenteredSquare(*pen, *middle, *size);
    switch (fixture.Type) {
    case MotionFixture::Types::Linear:
        return DrawWays(*pen, fixture);
    case MotionFixture::Types::Rotary:
        return DrawTurn(*pen, fixture);
    case MotionFixture::Types::Tracked:
        // A cross through the position, reaching half an axis to either side.
        for (int axis = 0; axis < 3; ++axis) {
            const Vector3f half = matrix.GetAxis(axis) * 0.5f;
            DrawLine(*pen, position - half, position + half);
        }
    }
}

/// How far it goes along its axes, and how far it has gone.
void BillboardPainter::DrawWays(Pen pen, MotionFixture& fixture) {
    const Matrix4f matrix = GetMatrix(fixture);
    const Vector3f position = matrix.GetTranslation();
    const float ranges[] = {fixture.XRange, fixture.YRange, fixture.ZRange};
    String values = String::Empty();
    for (int axis = 0; axis < 3; ++axis) {
        // A range of 0 means that it can't move this way, so the axis gets neither a line nor a
        // value.
        if (ranges[axis] == 0) continue;
        const Vector3f end = position + matrix.GetAxis(axis) * ranges[axis];
        DrawLine(pen, position, end);
        // Measured at the start and not at the end, so all end marks are equally large, at 0.7 of
        // the fixture's own square.
        const auto size = GetPixels(position, 0.7f * GetTextSize(context_));
        const auto place = Project(end);
        if (size && place) screen_.AddCenteredSquare(pen, *place, *size);
        // Adding the axis needs the controls for X, Y and Z to be declared one after the other.
        const float way = fixture.GetControlValue(Control(int32_t(Control::MotionX) + axis), 0).value_or(0);
        if (!values.IsEmpty()) values = values + u", ";
        // The sign is dropped: -1.5 and 1.5 read the same, and the place of the text tells the
        // direction.
        values = values + Expression::FormatValue(std::abs(way), Expression::Length);
    }
    if (!context_.view.fixtureInformation) return;
    pen.depthCompare = Compare::Off; // or the floor on which it stands would cut the texts
    if (const auto place = Project(position)) {
        // A copy, because moving the pen changes its transform and the values below start from the
        // unmoved one.
        Pen name = pen;
        MoveTo(name, *place);
        const float scale = TextHeight / float(font_.GetHeight());
        // Ends 4 pixels left of the position, while the values start 4 pixels to the right of
        // theirs. The two stay apart even when nothing has moved.
        font_.DrawRightAlignedText(screen_, name, fixture.Unit.Get().View(), {-4, -5}, scale);
    }
    // Beside what moves.
    if (const auto place = Project(position + fixture.GetTrackingMatrix()->GetTranslation())) {
        MoveTo(pen, *place);
        DrawText(pen, values, {4, -5});
    }
}

void BillboardPainter::DrawTurn(Pen pen, const MotionFixture& fixture) {
    const Matrix4f matrix = GetMatrix(fixture);
    const Vector3f position = matrix.GetTranslation();
    // Angles start against the third axis and turn towards the first: 0 gives minus the third, 90
    // plus the first.
    auto getPoint = [&](float degrees, float radius = 1) {
        const float angle = degrees * Degree;
        return position + (matrix.GetAxis(0) * std::sin(angle) - matrix.GetAxis(2) * std::cos(angle)) * radius;
    };
    // From the middle to where the turn is 0. The next line shows the axis around which it turns.
    DrawLine(pen, position, getPoint(fixture.AlphaOrigin));
    DrawLine(pen, position, position + matrix.GetAxis(1) * 0.5f);
    // Steps of 10 degrees from 0 to 360, both included. The last point meets the first and closes
    // the circle.
    std::array<Vector3f, 37> circle;
    for (size_t i = 0; i < circle.size(); ++i) circle[i] = getPoint(float(i) * 10);
    DrawCurve(pen, circle);
    if (!context_.view.fixtureInformation) return;
    pen.depthCompare = Compare::Off;
    const float turn = fixture.GetControlValue(Control::MotionRotation, 0).value_or(0);
    if (const auto place = Project(position)) {
        Pen name = pen;
        MoveTo(name, *place);
        DrawText(name, fixture.Unit, {4, -5});
    }
    // Just outside the circle of radius 1, at the current turn counted from the origin: a turn of
    // 30 with an origin of 90 stands at 120.
    if (const auto place = Project(getPoint(turn + fixture.AlphaOrigin, 1.15f))) {
        MoveTo(pen, *place);
        DrawCenteredText(pen, Expression::FormatValue(turn, Expression::Angle), {4, -5});
    }
}

// --- fire, gas and water ---

void BillboardPainter::PaintEffectFixture(EffectFixture& fixture) {
    if (context_.IsAlignedPlot() && fixture.PlotSymbol) return;
    if (context_.IsLit() && !context_.view.fixtureInformation && !IsSelected(fixture)) return;
    const Matrix4f matrix = GetMatrix(fixture);
    const Vector3f position = matrix.GetTranslation();
    const auto size = GetPixels(position, GetTextSize(context_));
    const auto nozzle = Project(position);
    if (!size || !nozzle) return;
    std::optional<Pen> pen = GetPen(fixture);
    if (!pen) return;
    if (context_.IsLit()) pen->color = context_.palette.label;
    screen_.AddCenteredSquare(*pen, *nozzle, *size);
    DrawLine(*pen, position, position + matrix.GetAxis(0) * 0.5f);
    // All but water is shown as a straight line as long as the effect is high.
    if (fixture.EffectType != EffectFixture::Effects::Water) {
        DrawLine(*pen, position, position + matrix.GetAxis(1) * fixture.VerticalHeight);
        return;
    }
    // As fast as it has to be to rise to its height, and down to the floor.
    constexpr float Gravity = 9.80665f;
    // From v = sqrt(2gh): a height of 5 needs about 9.9 upwards. Negative heights count as 0. The
    // speed follows the fixture's second axis, so a tilted jet rises less and goes sideways.
    const Vector3f speed = matrix.GetAxis(1) * std::sqrt(2 * Gravity * std::max(fixture.VerticalHeight.Get(), 0.0f));
    // The time until the highest point, here about 1.01 seconds.
    const float rise = speed.y / Gravity;
    // No jet without a height, or when the nozzle points sideways or down.
    if (!(rise > 0)) return;
    // Adds the fall from the highest point to the floor. With the floor 2 below the nozzle, that
    // is sqrt(1.02 + 0.41), about 1.19, and 2.2 seconds in all. A floor above the highest point
    // makes the root 0, and the jet ends at its top.
    const float duration = rise + std::sqrt(std::max(rise * rise + 2 * fixture.FloorOffset / Gravity, 0.0f));
    std::array<Vector3f, 20> jet;
    // Divided by one less than the count, so that the first point is the nozzle and the last the
    // end of the flight.
    for (size_t i = 0; i < jet.size(); ++i) {
        const float time = duration * float(i) / float(jet.size() - 1);
        // Gravity pulls along the scene's y, however the fixture is turned.
        jet[i] = position + speed * time - Vector3f{0, Gravity * time * time / 2, 0};
    }
    DrawCurve(*pen, jet);
}

} // namespace UI::Gx
