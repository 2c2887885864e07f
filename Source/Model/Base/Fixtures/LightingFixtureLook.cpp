#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

// How a lamp keeps what it shows when the rig is edited.

namespace Model::Base {

namespace {

/// The one in the beam, or null.
const FrameList::Frame* GetFrame(const LightingFixture& lamp, uint32_t wheel) {
    const FrameList* frames = wheel < lamp.Wheels.GetCount() ? lamp.Wheels[wheel]->FrameList.Get() : nullptr;
    const float slot = lamp.GetControlValue(FixtureControl::WheelSlot, wheel).value_or(-1);
    const auto index = uint32_t(std::lround(std::max(slot, 0.0f)));
    return frames && index < frames->Frames.GetCount() ? frames->Frames[index] : nullptr;
}

bool IsOpen(const FrameList::Frame* frame) {
    return !frame || (!frame->Filter && !frame->Gobo);
}

bool CanTurn(const LightingFixture& lamp) {
    return lamp.PanRange != 0 || lamp.TiltRange != 0;
}

} // namespace

void LightingFixture::TakeLook(const Fixture& other) {
    Fixture::TakeLook(other);
    const auto* lamp = dynamic_cast<const LightingFixture*>(&other);
    if (!lamp || library.identifier == lamp->library.identifier) return;

    // The same number stands for another picture there.
    for (uint32_t i = 0; i < Wheels.GetCount(); ++i) {
        const FrameList::Frame *wanted = GetFrame(*lamp, i), *found = GetFrame(*this, i);
        if (IsOpen(found) || (wanted && wanted->Equals(*found))) continue;
        const auto& frames = Wheels[i]->FrameList->Frames;
        for (uint32_t k = 0; k < frames.GetCount(); ++k) {
            if (!IsOpen(frames[k])) continue;
            SetWheelSlot(i, float(k), nullptr);
            break;
        }
    }
    if (const auto angle = lamp->GetControlValue(Control::BeamAngle, 0))
        SetControl(Control::BeamAngle, 0, *angle, true, nullptr);

    if ((!CanTurn(*this) && !CanTurn(*lamp)) || lamp->Beams.empty()) return;
    LightBeam::State beam;
    uint32_t revision = 0;
    if (!lamp->Beams[0]->GetNewState(beam, revision)) return;
    constexpr float Distance = 10; // m, so that it hardly matters where the lens is
    const Matrix4f& placement = beam.Parameters.Transformation;
    FocusOn(Vector3f::TransformBy(beam.Position + beam.Direction.Normalized() * Distance, placement), nullptr, true);
}

std::function<void()> LightingFixture::KeepLook() {
    return [this, keep = Fixture::KeepLook(), controls = Controls] {
        Controls = controls;
        keep();
        UpdateSlotFrames();
        UpdateAccessoryBody();
    };
}

} // namespace Model::Base
