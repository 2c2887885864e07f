/*
 * Builds and places the beams of a fixture and poses its parts. RebuildBeams makes one beam for
 * each light source, in the same order, and the rest of the code pairs the two lists by index.
 * PlaceBeam sets where a beam starts in the space of the part that carries its source, and
 * PlaceParts works out where those parts stand. OrderParts must run before PlaceParts, since a
 * part's pose is derived from that of its host. The angle functions here serve both the parts and
 * the beams that a mirror or a front mount turns.
 */
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"

#include <numeric>

namespace Model::Base {

using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Source = LightingFixtureLightSource;

namespace {

/// Light begins this far outside the housing, which would otherwise shade it.
constexpr float Gap = 0.002f;

std::vector<LightBeam::ApertureConfiguration> GetConfigurations(const Source& source) {
    std::vector<LightBeam::ApertureConfiguration> configurations;
    for (const Source::Aperture& aperture : source.Apertures) {
        // Larger cell numbers are capped at 65535 to fit 16 bits instead of wrapping round to a
        // low cell that exists.
        const LightBeam::ApertureConfiguration configuration{
            aperture.Center, aperture.DimA, aperture.DimB,
            aperture.DimC,   aperture.DimD, uint16_t(std::min(aperture.Cell, 0xFFFFu))};
        const Vector2f extent = configuration.GetExtent(source.ApertureType);
        // One infinite or undefined summand makes the whole sum so, which lets a single test cover
        // all of them.
        const bool isFinite = std::isfinite(extent.x + extent.y + aperture.DimC + aperture.DimD);
        // Apertures without an area are dropped, so the result can be shorter than the source's
        // list and must not be matched with it by index.
        if (isFinite && extent.x > 0 && extent.y > 0) configurations.push_back(configuration);
    }
    return configurations;
}

/// Screens and tiles emit from their whole front.
Vector3f GetSurfaceSize(const LightingFixtureBody& body) {
    // The height is scaled along with the width to keep the proportions of the body: 2 wide, 1
    // high and an aperture width of 1.8 give 1.8 by 0.9. A zero width would divide by zero.
    if (body.Kind < 320 || body.Kind > 322 || body.Width == 0) return {};
    return {body.ApertureWidth, 0, body.Height / body.Width * body.ApertureWidth};
}

LightBeam::Emission GetEmission(Source::Kinds kind) {
    switch (kind) {
    case Source::Kinds::None:
        return LightBeam::Emission::None;
    case Source::Kinds::VideoProjector:
        return LightBeam::Emission::Projector;
    case Source::Kinds::Laser:
        return LightBeam::Emission::Laser;
    case Source::Kinds::VideoSurface:
        return LightBeam::Emission::VideoSurface;
    default:
        return LightBeam::Emission::Light;
    }
}

} // namespace

// --- beams ---

bool LightingFixture::ThrowsLight(const Source& source) const {
    // A video surface never throws light, whatever the override says.
    return source.Kind != Source::Kinds::VideoSurface && ThrowsLightOverride;
}

const LightingFixturePart* LightingFixture::FindPart(int32_t index) const {
    // Gives null for an index outside the list, including the negative one of something that has
    // no host.
    return index >= 0 && uint32_t(index) < Parts.GetCount() ? Parts[size_t(index)] : nullptr;
}

void LightingFixture::RebuildBeams() {
    Beams.clear();
    for (const Source* source : LightSources) {
        LightBeam::Description description{
            .apertureType = source->ApertureType,
            .configurations = GetConfigurations(*source),
            .emission = GetEmission(source->Kind),
            .pictureAspect = source->VideoResolutionHeight
                                 ? float(source->VideoResolutionWidth) / float(source->VideoResolutionHeight)
                                 : 1,
            .throwsLight = ThrowsLight(*source),
        };
        if (const LightingFixturePart* host = FindPart(source->HostPartIndex)) {
            description.surfaceSize = GetSurfaceSize(*host->Body.Get());
        }
        // The axis of what turns on the part that carries the source.
        auto turns = std::find_if(Parts.begin(), Parts.end(), [&](const LightingFixturePart* part) {
            // The first panning part on the same host is taken. Its axis lets the beam driver
            // derive the split of the beam from the turning front.
            return part->HostPartIndex == source->HostPartIndex && part->HostAxis == LightingFixturePart::Axes::Pan;
        });
        // Axis indices start at 1, so 0 leaves the description without an axis.
        if (turns != Parts.end() && (*turns)->HostAxisIndex > 0) {
            description.hostAxisIndex = (*turns)->HostAxisIndex;
            description.hostAxisRange = (*turns)->HostAxisRange;
        }
        Beams.emplace_back(new LightBeam(std::move(description)));
        PlaceBeam(*Beams.back(), *source);
        Beams.back()->ChangeState([&](LightBeam::State& state) { state.UsePhotometry = UsePhotometry; });
    }
    // The new beams hold no photometry yet; the mark makes the next update compute it for them.
    beamDriver_.PhotometryChanged();
    UpdateMediaActivation(IsAttached());
}

// Applies a change of the override or of the front mount to the existing beams, without building
// them anew.
void LightingFixture::UpdateBeamThrow() {
    for (size_t i = 0; i < Beams.size() && i < LightSources.GetCount(); ++i) {
        const Source& source = *LightSources[i];
        Beams[i]->ChangeState([&](LightBeam::State& state) { state.ThrowsLight = ThrowsLight(source); });
        PlaceBeam(*Beams[i], source);
    }
}

void LightingFixture::PlaceBeam(LightBeam& beam, const Source& source) const {
    auto place = [&](const Vector3f& position, const Vector3f& direction, const Vector3f& normal) {
        beam.ChangeState([&](LightBeam::State& state) {
            state.Position = position;
            state.Direction = direction;
            state.Normal = normal;
        });
    };
    const LightingFixturePart* host = FindPart(source.HostPartIndex);
    // Here and at the other early returns the beam keeps the placement it had.
    if (!host) return;
    switch (source.Location) {
    case Source::Locations::Custom:
        if (!source.CustomLocationCenter.IsFinite() || !source.CustomLocationDirection.IsFinite() ||
            !source.CustomLocationNormal.IsFinite()) {
            return;
        }
        // The start is moved along the light's own direction, so that it clears the housing
        // whichever way the light points.
        place(source.CustomLocationCenter + Gap * source.CustomLocationDirection, source.CustomLocationDirection,
              source.CustomLocationNormal);
        return;
    case Source::Locations::Back:
        place(host->Body->GetBasePoint() + Vector3f{0, Gap, 0}, {0, 1, 0}, {0, 0, -1});
        return;
    case Source::Locations::Front:
        break;
    default:
        return;
    }
    // Housings point down the y axis, so the light leaves towards negative y. The aperture point
    // comes from the body's Build, which has to run first.
    Vector3f position = host->Body->GetAperturePoint();
    position.y -= Gap;
    if (!FrontMount) {
        place(position, {0, -1, 0}, {0, 0, -1});
        return;
    }
    // Through the accessory; one that moves sends the light off to the side.
    if (FrontMount->Parts.IsEmpty()) return;
    const float length = FrontMount->Parts[0]->Body->Length;
    if (FrontMount->PanRange != 0 || FrontMount->TiltRange != 0) {
        // A moving accessory turns the light about its middle. With a length of 0.3 the beam
        // starts 0.15 further down here, while a fixed accessory moves it the full 0.3 to its far
        // end.
        position.y -= length / 2;
        place(position, {0, 0, 1}, {0, -1, 0});
    } else {
        position.y -= length;
        place(position, {0, -1, 0}, {0, 0, -1});
    }
}

void LightingFixture::UpdateSlotFrames() {
    if (Beams.empty()) return;
    // Works on a copy and hands it back only if something differs, so that repeated calls without
    // a change cause no mechanical update.
    LightBeamRealTimeParameters parameters = Beams[0]->GetRealTimeParameters();
    bool hasChanged = parameters.SlotFramesAngle != Controls.SlotFramesAngle;
    parameters.SlotFramesAngle = Controls.SlotFramesAngle;
    for (uint32_t i = 0; i < LightBeamRealTimeParameters::SlotCount; ++i) {
        // Slots past the end of the list get an empty description, which clears a frame that was
        // removed.
        FrameDescription frame =
            i < SlotFrames->Frames.GetCount() ? SlotFrames->Frames[i]->GetDescription() : FrameDescription();
        if (frame == parameters.SlotFrames[i]) continue;
        parameters.SlotFrames[i] = std::move(frame);
        hasChanged = true;
    }
    if (!hasChanged) return;
    Beams[0]->SetRealTimeParameters(parameters);
    GetMechanical().RequestUpdate();
}

// --- parts ---

float LightingFixture::PanAngle(float position, float range) const {
    position = GetLimitedPosition(position, range, LimitPanStart, LimitPanEnd);
    // Degrees either side of the middle: position 0.5 on a range of 540 gives 135. The trim is
    // added after InvertPan, so that setting doesn't flip it, whereas PanInverse below does.
    const float angle = position * range * 0.5f * (InvertPan ? -1 : 1) + PanTrim;
    return PanInverse ? angle : -angle;
}

float LightingFixture::TiltAngle(float position, float range) const {
    position = GetLimitedPosition(position, range, LimitTiltStart, LimitTiltEnd);
    const float angle = position * range * 0.5f * (InvertTilt ? -1 : 1) + TiltTrim;
    // The sign works the other way round than for pan: here the flag negates the angle, there its
    // absence does.
    return TiltInverse ? -angle : angle;
}

float LightingFixture::GetLimitedPosition(float position, float range, float start, float end) {
    // A range of zero has nothing to limit and would divide by zero below.
    if (range == 0) return position;
    start /= range;
    end /= range;
    // Squeezes the full travel into what the limits leave. With a range of 540 and a start limit
    // of 90, position -1 becomes -2/3, which is -180 degrees instead of -270, while position 1
    // stays 1.
    return ((1 - end - start) * (position + 1) * 0.5f + start) * 2 - 1;
}

/// Hosts before what stands on them. Parts that stand on each other in a circle are left out.
void LightingFixture::OrderParts() {
    std::vector<uint32_t> byHost(Parts.GetCount());
    std::iota(byHost.begin(), byHost.end(), 0u);
    auto getHost = [&](uint32_t index) { return Parts[index]->HostPartIndex; };
    // Sorting by host lets equal_range find everything on one host at once. The stable sort keeps
    // parts on the same host in the order of the definition.
    std::ranges::stable_sort(byHost, {}, getHost);
    partOrder_.clear();
    auto append = [&](int32_t host) {
        auto standing = std::ranges::equal_range(byHost, host, {}, getHost);
        partOrder_.insert(partOrder_.end(), standing.begin(), standing.end());
    };
    append(-1);
    // The list grows while it is walked, hence the index instead of an iterator. If part 1 has no
    // host, part 0 stands on 1 and part 2 on 0, the order becomes 1, 0, 2. Parts in a circle are
    // never reached from -1.
    for (size_t i = 0; i < partOrder_.size(); ++i) append(int32_t(partOrder_[i]));
}

void LightingFixture::PlaceParts(const RealTime::MechanicalState* state) {
    using Axes = LightingFixturePart::Axes;
    auto getAngle = [&](const LightingFixturePart& part) -> float {
        const size_t axis = size_t(part.HostAxisIndex) - 1;
        // The index is checked before the wrapped value of axis could be used. Without a state the
        // axis takes its default position, and trims still apply.
        if (part.HostAxisIndex < 1 || (state && axis >= state->axes.size())) return 0;
        const RealTime::MechanicalState::Axis position = state ? state->axes[axis] : RealTime::MechanicalState::Axis();
        switch (part.HostAxis) {
        case Axes::Pan:
            return PanAngle(position.pan, part.HostAxisRange);
        case Axes::Tilt:
            return -TiltAngle(position.tilt, part.HostAxisRange);
        case Axes::Pitch:
            return position.pitch * part.HostAxisRange * 0.5f * (InvertPitch ? -1 : 1) * (PitchInverse ? -1 : 1);
        default:
            return 0;
        }
    };
    for (uint32_t index : partOrder_) {
        LightingFixturePart& part = *Parts[index];
        Matrix4f pose = part.HostTransformation;
        if (part.HostPartIndex >= 0) {
            // A part on a host starts from the host's finished pose; its own HostTransformation
            // counts only when it has no host.
            pose = Parts[size_t(part.HostPartIndex)]->PoseTransformation;
            const float angle = getAngle(part);
            const Vector3f axis = part.HostAxisDirection.Normalized();
            if (angle != 0 && !(axis == Vector3f())) {
                Matrix4f turn = Matrix4f::RotationAxis(axis, angle * Degree);
                // Shifts the rotation so that the axis origin stays in place. Half a turn about x
                // takes the origin (0, 1, 0) to (0, -1, 0), and the translation (0, 2, 0) brings
                // it back.
                turn.SetTranslation(part.HostAxisOrigin - Vector3f::RotateBy(part.HostAxisOrigin, turn));
                pose = turn * pose;
            }
        }
        // Triggers stay silent, so code that depends on a pose has to run after this by itself, as
        // the beam driver does.
        part.PoseTransformation.Assign(pose, {.fireTriggers = false});
    }
}

} // namespace Model::Base
