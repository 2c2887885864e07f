#pragma once

#include "Core/Types/Color.h"

#include <cstdint>
#include <vector>

namespace Model::RealTime {

/// How a device stands in this moment.
struct MechanicalState {
    using AcesCgColor = Core::Types::AcesCgColor;

    static constexpr float StrobeOpen = -1, StrobeClosed = -2;

    struct Cell {
        AcesCgColor color{}; // with its intensity
        float closure = 0;   // 0 open, 1 closed
        /// Hertz, or one of the above.
        float strobe = StrobeOpen;
        friend bool operator==(const Cell&, const Cell&) = default;
    };
    struct Wheel {
        float position = 0; // frames, counted from 0; between two of them a fraction
        float rotation = 0; // degrees
        float spin = 1;
        float slotAngle = 0;
        friend bool operator==(const Wheel&, const Wheel&) = default;
    };
    struct Blade {
        float insertion = 0;
        float angle = 0; // degrees
        friend bool operator==(const Blade&, const Blade&) = default;
    };
    struct Axis {
        float pan = 0, tilt = 0, pitch = 0; // from -1 to 1
        bool continuous = false;
        friend bool operator==(const Axis&, const Axis&) = default;
    };

    std::vector<Cell> cells{};
    float blinder = 0;
    float frost = 0;
    float focus = 1;
    float zoom = 0;
    float iris = 0;
    float filament = 0;
    std::vector<Wheel> wheels{};
    Blade blades[4] = {};
    float bladesRotation = 0;
    float segmentX = 0, segmentY = 0;
    float scaleX = 0, scaleY = 0;
    float keystoneX = 0, keystoneY = 0;
    float shiftX = 0, shiftY = 0;
    float flags[5] = {}; // cyan, magenta, yellow, warm, cold: how far each is inserted
    std::vector<Axis> axes{};
    std::vector<float> auxiliaries{};

    /// Adds what an accessory with mechanics of its own does.
    void Merge(const MechanicalState& other);

    /// What the five flags leave of each colour.
    AcesCgColor FilterColor(bool filtered, const AcesCgColor (&transmissions)[5]) const;

    friend bool operator==(const MechanicalState&, const MechanicalState&) = default;
};

} // namespace Model::RealTime
