/*
 * Works out how a fixture has to stand for its light to reach a point, and puts it there. FocusOn
 * is the entry: a conventional lamp passes the call to its yoke or to a front mount that moves, or
 * else is turned as a whole by PointByHand. Other types go through FindAim, which brings the
 * target into the fixture's space, takes angles from it and has AxisSolver turn them into axis
 * values from -1 to 1. For heads that pan and tilt, FindNearestAim picks among the equivalent
 * positions the one that is nearest to the current one.
 */
#include "Model/Base/Fixtures/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Project/Layer.h"

#include <algorithm>
#include <cmath>

// Points a fixture at a place on stage.

namespace Model::Base {

using Core::Types::Degree;
using Axes = LightingFixturePart::Axes;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// The axis value that gives this angle; the inverse of PanAngle and TiltAngle.
struct AxisSolver {
    float range, start, end; // degrees; the last two are what the user's limits take away
    float factor;            // 1 or -1
    float trim;

    /// Degrees from the middle of the range.
    float GetOffset(float angle) const { return (angle * factor - trim) * inverted; }
    // With a range of 540 and 30 taken from the start, offsets from -240 to 270 are allowed. The
    // tolerance keeps rounding from rejecting a position right at the end.
    bool IsInRange(float offset) const {
        constexpr float Tolerance = 1e-3f;
        return offset >= start - range / 2 - Tolerance && offset <= range / 2 - end + Tolerance;
    }
    // Clamps to the nearer end when the offset is out of reach. For a range of 540 and a start
    // limit of 30, offset 15 gives (15 + 270 - 30) / 510 = 0.5 and so the value 0. If the limits
    // use up the whole range, the value is 0 too.
    float GetValue(float offset) const {
        const float left = range - start - end;
        return left > 0 ? std::clamp((offset + range / 2 - start) / left, 0.0f, 1.0f) * 2 - 1 : 0;
    }
    float GetOffsetOfValue(float value) const { return (value + 1) * 0.5f * (range - start - end) + start - range / 2; }
    // 1 or -1, for the user's inversion. Being declared last, it is also the last value in the
    // braces of the two functions below.
    float inverted;
};

AxisSolver GetPanSolver(const LightingFixture& fixture) {
    return {fixture.PanRange, fixture.LimitPanStart,           fixture.LimitPanEnd, fixture.PanInverse ? 1.0f : -1.0f,
            fixture.PanTrim,  fixture.InvertPan ? -1.0f : 1.0f};
}

// The sign of the factor is the reverse of that for pan: without the inverse flag, tilt gets 1 and
// pan -1.
AxisSolver GetTiltSolver(const LightingFixture& fixture) {
    return {fixture.TiltRange,    fixture.LimitTiltStart,
            fixture.LimitTiltEnd, fixture.TiltInverse ? -1.0f : 1.0f,
            fixture.TiltTrim,     fixture.InvertTilt ? -1.0f : 1.0f};
}

} // namespace

LightingFixture::AxisValues LightingFixture::FindNearestAim(float pan, float tilt,
                                                            const RealTime::MechanicalState& current) const {
    const AxisSolver pans = GetPanSolver(*this), tilts = GetTiltSolver(*this);
    AxisValues now;
    // Without a known state, both axes count as standing at 0, the middle of what the limits
    // leave.
    if (!current.axes.empty()) now = {current.axes[0].pan, current.axes[0].tilt};
    const float panNow = pans.GetOffsetOfValue(now.pan), tiltNow = tilts.GetOffsetOfValue(now.tilt);

    // Half a turn more with the head on the other side comes to the same. The head stays on its side unless that
    // takes a long way round.
    float best = std::numeric_limits<float>::infinity();
    AxisValues result;
    // Each step adds half a turn of pan, and odd steps mirror the tilt to make up for it. With a
    // range of 540, no trim or limits and the head at pan 0 and tilt 30, a target at pan 170 and
    // tilt 30 costs 170 directly but 10 + 135 = 145 flipped, so the head flips. At pan 150 it is
    // 150 against 165, and it stays.
    for (int half = -6; half <= 6; ++half) {
        const bool isFlipped = half % 2 != 0;
        const float panOffset = pans.GetOffset(pan + 180 * float(half));
        const float tiltOffset = tilts.GetOffset(isFlipped ? -tilt : tilt);
        float cost = std::abs(panOffset - panNow);
        if (tiltOffset * tiltNow < 0) cost += 135;
        // A penalty and not an exclusion: if no candidate fits, the best of them still wins and
        // GetValue clamps it.
        if (!pans.IsInRange(panOffset)) cost += 1e4f;
        if (!tilts.IsInRange(tiltOffset)) cost += 1e4f;
        if (cost >= best) continue;
        best = cost;
        result = {pans.GetValue(panOffset), tilts.GetValue(tiltOffset)};
    }
    return result;
}

std::optional<LightingFixture::AxisValues> LightingFixture::FindAim(const Vector3f& target) const {
    // An accessory moves with its host, by its own axes.
    const LightingFixture& body = IsAccessory() && HostFixture ? *HostFixture.Get() : *this;
    if (PanRange == 0 && TiltRange == 0) return std::nullopt;
    Matrix4f toFixture = body.Transformation.Get() * body.MotionTransformation.Get();
    if (!toFixture.Invert()) return std::nullopt;
    Vector3f d = Vector3f::TransformBy(target, toFixture);

    if (Type == Types::Mirror || Type == Types::FrontMount) {
        // A front mount without a host has no body to measure from.
        if (IsAccessory() && &body == this) return std::nullopt;
        LightBeam::State beam;
        uint32_t revision = 0;
        // Without a beam state, the angles are measured from the origin of the body.
        if (!body.Beams.empty() && body.Beams[0]->GetNewState(beam, revision)) d -= beam.Position;
        // A mirror turns light that comes down, a front mount light that leaves forwards.
        const bool isMirror = Type == Types::Mirror;
        // Both angles are 0 for a mirror when the target is straight below, and for a front mount
        // when it lies along positive z.
        const float pan = isMirror ? std::atan2(d.x, -d.y) : std::atan2(d.x, d.z);
        const float tilt = isMirror ? std::atan2(-d.z, std::hypot(d.x, d.y)) : std::atan2(-d.y, std::hypot(d.x, d.z));
        const AxisSolver pans = GetPanSolver(*this), tilts = GetTiltSolver(*this);
        return AxisValues{PanRange != 0 ? pans.GetValue(pans.GetOffset(pan / Degree)) : 0,
                          TiltRange != 0 ? tilts.GetValue(tilts.GetOffset(tilt / Degree)) : 0};
    }
    if ((Type != Types::MovingHead && Type != Types::Yoke) || TiltRange == 0) return std::nullopt;

    // Which way the axes turn is the definition's affair.
    float panSense = 1, tiltSense = 1;
    for (const LightingFixturePart* part : Parts) {
        if (part->HostPartIndex < 0) continue;
        if (part->HostAxis == Axes::Pan && part->HostAxisDirection.y > 0) panSense = -1;
        if (part->HostAxis != Axes::Tilt) continue;
        if (part->HostAxisDirection.x < 0) tiltSense = -1;
        // A moving head turns about its tilt axis, so the direction is measured from there.
        if (Type == Types::MovingHead) d -= part->HostAxisOrigin;
    }
    const RealTime::MechanicalState& current = body.AppliedMechanicalState;
    if (PanRange == 0) {
        const AxisSolver tilts = GetTiltSolver(*this);
        // With tilt alone the head swings in one plane, so the sideways distance d.x is ignored.
        return AxisValues{0, tilts.GetValue(tilts.GetOffset(tiltSense * std::atan2(-d.z, -d.y) / Degree))};
    }
    const float across = std::hypot(d.x, d.z);
    // Straight below there is nothing to pan to.
    const float pan = across > 1e-5f * d.GetLength() || current.axes.empty()
                          ? panSense * std::atan2(-d.x, -d.z) / Degree
                          : PanAngle(current.axes[0].pan, PanRange);
    return FindNearestAim(pan, tiltSense * std::atan2(across, -d.y) / Degree, current);
}

void LightingFixture::PointByHand(const Vector3f& target) {
    Matrix4f motion = MotionTransformation;
    if (!motion.Invert()) return;
    Matrix4f placement = Transformation;
    // Undoing the motion first brings the target into the space in which Transformation places the
    // lamp.
    const Vector3f d = Vector3f::TransformBy(target, motion) - placement.GetTranslation();
    if (d.GetLength() == 0) return;
    const float tilt = std::atan2(std::hypot(d.x, d.z), -d.y);
    const float pan = d.x != 0 || d.z != 0 ? std::atan2(-d.x, -d.z) : 0;
    // The tilt leans the light from straight down towards negative z, then the pan swings it round
    // y. A direction of (0, -2, -2) gives a tilt of 45 degrees and a pan of 0. The former rotation
    // is replaced, not added to.
    Matrix4f turned = Matrix4f::RotationX(tilt) * Matrix4f::RotationY(pan);
    turned.SetTranslation(placement.GetTranslation());
    Document::WriteTransactionLock lock(GetDocument());
    Transformation.Set(turned);
}

void LightingFixture::FocusOn(const Vector3f& target, DmxUniverseFeedbackBuffer* feedback, bool direct) {
    if (Type == Types::Conventional) {
        LightingFixture* mount = FrontMount.Get();
        // The yoke comes before the front mount, and the layer's lock is only asked when the lamp
        // itself would be turned.
        if (Yoke) return Yoke->FocusOn(target, feedback, direct);
        if (mount && (mount->PanRange != 0 || mount->TiltRange != 0)) return mount->FocusOn(target, feedback, direct);
        if (!Layer || !Layer->Locked) PointByHand(target);
        return;
    }
    const std::optional<AxisValues> aim = FindAim(target);
    if (!aim) return;
    if (feedback && PanRange > 0 && TiltRange > 0 && ConsoleIdentifier > 0) {
        const auto identifier = uint16_t(ConsoleIdentifier.Get());
        // Maps -1 to 0, 0 to 32767 and 1 to 65535.
        auto toWord = [](float value) { return uint16_t((value * 0.5f + 0.5f) * 65535); };
        const bool isCoarse = std::any_of(Controllers.begin(), Controllers.end(), [](const FixtureController* item) {
            return item->GetActiveMode() && item->GetActiveMode()->coarseFirstAxis;
        });
        auto& known = feedback->panTilts;
        // One entry for each console identifier: the first fixture to report stays, later ones
        // with the same number add nothing.
        if (std::ranges::none_of(known, [&](const auto& entry) { return entry.consoleIdentifier == identifier; }))
            known.push_back({identifier, toWord(aim->pan), toWord(aim->tilt), !isCoarse});
    }
    if (PanRange > 0) SetControl(Control::Pan, 0, aim->pan, direct, feedback);
    if (TiltRange > 0) SetControl(Control::Tilt, 0, aim->tilt, direct, feedback);
}

} // namespace Model::Base
