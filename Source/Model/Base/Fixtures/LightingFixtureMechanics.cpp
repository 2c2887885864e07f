/*
 * Brings mechanical states to the parts and beams of a lamp. MechanicalChanged is the entry: an
 * accessory hands the call to its host, and the host merges its own state with those of its front
 * mount and yoke, places the parts if the axes moved, and updates the beams. States are kept in
 * pairs, current and applied, which change places after each update.
 */
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"

#include <algorithm>

// From what the mechanics make of the levels to parts and beams.

namespace Model::Base {

using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using CommandType = RealTime::MechanicalCommand::Type;
using State = RealTime::MechanicalState;

/// In the order of the state's flags.
static constexpr CommandType Flags[] = {CommandType::Cyan, CommandType::Magenta, CommandType::Yellow, CommandType::Warm,
                                        CommandType::Cold};

bool LightingFixture::MixesColors() const {
    return HasColoredEmitters() || std::ranges::any_of(Flags, [this](CommandType flag) { return HasCommand(flag); });
}

void LightingFixture::ReadMechanics() {
    State& state = MechanicalState;
    GetMechanical().GetState(InvertColorMix, state);
    // What the lamp lacks rests at 0, and inverted it would stand in the way of all light.
    if (InvertIris && HasIris()) state.iris = 1 - state.iris;
    // With inversion on, a cyan of 0.2 becomes 0.8. Flags without a command are left alone.
    for (size_t k = 0; InvertColorMix && k < std::size(Flags); ++k) {
        if (HasCommand(Flags[k])) state.flags[k] = 1 - state.flags[k];
    }
}

void LightingFixture::MechanicalChanged(RealTime::Mechanical& mechanical) {
    // The host recomputes everything, its accessories included. A host that is itself an accessory
    // isn't called, so the call is passed on once at most.
    if (IsAccessory()) {
        LightingFixture* host = HostFixture.Get();
        if (host && !host->IsAccessory()) host->MechanicalChanged(mechanical);
        return;
    }
    ReadMechanics();
    State& state = MechanicalState;
    for (LightingFixture* accessory : {FrontMount.Get(), Yoke.Get()}) {
        if (!accessory) continue;
        // Each accessory corrects its own inversions before the merge, since its settings may
        // differ from the host's.
        accessory->ReadMechanics();
        state.Merge(accessory->MechanicalState);
    }

    // Placing parts is skipped while the axes stand still, but the beams are updated each time.
    // Before the first run there is no applied state to compare with, hence MechanicsValid.
    if (!MechanicsValid || state.axes != AppliedMechanicalState.axes) PlaceAll(state);
    beamDriver_.Update(state);

    // The next update writes over what it swaps back.
    std::swap(AppliedMechanicalState, MechanicalState);
    // The swap has changed what the reference state refers to: from here on it names the previous
    // values and must not be used as the new ones.
    MechanicsValid = true;
    for (LightingFixture* accessory : {FrontMount.Get(), Yoke.Get()}) {
        if (!accessory) continue;
        std::swap(accessory->AppliedMechanicalState, accessory->MechanicalState);
        accessory->MechanicsValid = true;
    }
}

bool LightingFixture::ShinesByItself(uint16_t cell) const {
    return std::ranges::find(alwaysLitCells_, cell) != alwaysLitCells_.end();
}

// Works from the outside in: the yoke, then this lamp's parts hanging in it, then the front mount
// on one of those parts. Each step uses poses set by the one before, so the order matters.
void LightingFixture::PlaceAll(const RealTime::MechanicalState& state) {
    LightingFixture* yoke = Yoke.Get();
    if (yoke) {
        yoke->PlaceParts(&state);
        // An arm is the second of exactly two parts, carried by the first.
        const bool hasArm =
            yoke->Type == Types::Yoke && yoke->Parts.GetCount() == 2 && yoke->Parts[1]->HostPartIndex == 0;
        if (hasArm && !state.axes.empty()) {
            const float tilt = yoke->TiltAngle(state.axes[0].tilt, yoke->TiltRange);
            const Matrix4f placed = Matrix4f::RotationX(tilt * Degree) * yoke->Parts[1]->PoseTransformation.Get();
            // Only parts without a host part inside the lamp are hung on the arm; the others have
            // a part of their own to follow.
            for (LightingFixturePart* part : Parts)
                if (part->HostPartIndex < 0) part->HostTransformation.Load(placed);
        }
    }
    PlaceParts(&state);
    if (Type == Types::Conventional && Parts.GetCount() == 1) PoseTransformation.Load(Parts[0]->PoseTransformation);

    if (LightingFixture* mount = FrontMount.Get()) {
        if (const LightingFixturePart* carrier = FindFrontMountCarrier()) {
            for (LightingFixturePart* part : mount->Parts) part->HostTransformation.Load(carrier->PoseTransformation);
            mount->PlaceParts();
        }
    }
    if (IsAttached() && AffectsLight && !IsHidden()) NotifyPropertyChanged(LightingChanged, {});
}

const LightingFixturePart* LightingFixture::FindFrontMountCarrier() const {
    const LightingFixtureLightSource* lit = nullptr;
    for (const LightingFixtureLightSource* source : LightSources) {
        if (source->Kind == LightingFixtureLightSource::Kinds::None) continue;
        // With two sources that shine it is undecided which one the mount belongs to, so there is
        // no carrier.
        if (lit) return nullptr;
        lit = source;
    }
    // The index may be negative or too high; with 3 parts, -1 and 3 both give null.
    const bool carries =
        AcceptsFrontMount && lit && lit->HostPartIndex >= 0 && uint32_t(lit->HostPartIndex) < Parts.GetCount();
    return carries ? Parts[lit->HostPartIndex] : nullptr;
}

} // namespace Model::Base
