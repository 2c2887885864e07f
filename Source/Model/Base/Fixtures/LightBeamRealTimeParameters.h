#pragma once

#include "Model/Base/Fixtures/FrameDescription.h"
#include "Model/Base/Fixtures/PhotometricDataImage.h"

namespace Model::Base {

/// How a lens spreads the light at one end of its zoom. Full angles in degrees.
struct BeamPhotometry {
    float EdgeAngle = 0; ///< where the intensity has fallen to EdgeFraction of its peak
    float Lumen = 0;
    float EdgeFraction = 0;
    Core::Types::Ref<PhotometricDataImage> EdgeImage = {}; ///< spans EdgeAngle
    float OuterAngle = 0;
    float OuterFraction = 0;
    Core::Types::Ref<PhotometricDataImage> OuterImage = {}; ///< falls off from EdgeAngle to OuterAngle

    friend bool operator==(const BeamPhotometry&, const BeamPhotometry&) = default;
};

/// All that moves in a beam of light. The fixture's mechanics fill it, the renderer draws it.
struct LightBeamRealTimeParameters {
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t CellCount = 512, EffectPhaseLimit = 256, SlotCount = 10;
    /// The fixture's own wheels and then, from FrontMountWheel on, those of what is mounted in front.
    static constexpr uint32_t WheelCount = 20, FrontMountWheel = 10;
    static constexpr Vector3f White{1, 1, 1};

    Core::Types::Composite::Matrix4f Transformation;     ///< from the fixture's part to the world
    BeamPhotometry MinZoomPhotometry, MaxZoomPhotometry; ///< the narrow and the wide end of the zoom
    float EffectScale = 1, IntensityScale = 1;
    std::vector<Vector3f> CellColors = std::vector<Vector3f>(CellCount, White); ///< ACEScg, filters included
    uint32_t UsedCellCount = 0;
    std::vector<float> EffectPhases = std::vector<float>(EffectPhaseLimit); ///< of each aperture, -1 to 1
    uint32_t EffectPhaseCount = 0;
    float Zoom = 0; ///< 0 is wide, 1 narrow
    float Iris = 0;
    float Focus = 1; ///< 1 is sharp
    float Frost = 0;
    FrameDescription SlotFrames[SlotCount];
    float SlotFramesAngle = 0; ///< degrees, like FilamentAngle
    float FilamentAngle = 0;
    /// Of the picture. A video surface shows the rectangle that begins at its segment and is as large as its scale.
    Vector2f Segment, Scale{1, 1}, Keystone;
    Vector2f LensShift;
    FrameDescription WheelFrames[WheelCount], NextWheelFrames[WheelCount];
    float WheelFractions[WheelCount] = {}; ///< how far each is on the way to its next frame
    float WheelRotations[WheelCount] = {}; ///< of the frames in their places, degrees
    float WheelScrolls[WheelCount];        ///< of pictures that scroll
    float WheelAngles[WheelCount] = {};
    float BladeInsertions[4] = {}; ///< of framing shutters or barn doors
    float BladeAngles[4] = {};
    float AccessoryValue = 0; ///< turns all blades together

    LightBeamRealTimeParameters() { std::fill_n(WheelScrolls, WheelCount, 1.0f); }

    /// A prism or another faceted gobo is in a slot, or nearer to the beam than its neighbour on the wheel.
    bool HasFacetedGobo() const {
        if (std::any_of(SlotFrames, SlotFrames + SlotCount, [](auto& frame) { return frame.IsPrism(); })) return true;
        for (uint32_t wheel = 0; wheel < WheelCount; ++wheel) {
            if (GetActiveFrame(wheel).IsPrism()) return true;
        }
        return false;
    }
    const FrameDescription& GetActiveFrame(uint32_t wheel) const {
        return WheelFractions[wheel] < 0.5f ? WheelFrames[wheel] : NextWheelFrames[wheel];
    }
    /// Of a cell as apertures name them: 0 and 1 both mean the first. Black beyond the last.
    Vector3f GetCellColor(uint16_t cell) const {
        uint32_t index = cell == 0 ? 0 : cell - 1u;
        return index < CellCount ? CellColors[index] : Vector3f();
    }
};

} // namespace Model::Base
