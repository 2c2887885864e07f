#pragma once

#include "Core/Types/Color.h"
#include "Model/RealTime/MechanicalCommand.h"

#include <vector>

namespace Model::RealTime {

/// What a device can do, as its definition tells. Times in seconds, rates in hertz.
struct MechanicalParameters {
    using XyColor = Core::Types::XyColor;
    using XyyColor = Core::Types::XyyColor;

    struct Cell {
        uint32_t emitter = 0; // in the list of emitters
        bool layersDimSeparately = false;
        uint32_t colorMode[2] = {ColorMode::Emitters, ColorMode::Emitters}; // of each layer, at first
    };

    /// The light sources that a cell mixes its colour from, and the space in which it is told a colour.
    struct Emitter {
        // Bits of `present`, in the order of `colors`.
        static constexpr uint16_t White = 1, Red = 2, Green = 4, Blue = 8, Auxiliary = 16;
        static constexpr int32_t MaxColors = 9;

        /// Follows its target slowly and turns red when it is dimmed.
        bool lampLike = false;
        float responseTime = 0; // watts of the lamp: the more, the slower
        uint16_t present = 0;
        XyyColor colors[MaxColors] = {
            {0.3127159f, 0.3290015f, 1},       {0.6400746f, 0.3299705f, 0.2126f}, {0.3f, 0.6f, 0.7152f},
            {0.1500166f, 0.0600066f, 0.0722f}, {0.3127159f, 0.3290015f, 1},       {0.3127159f, 0.3290015f, 1},
            {0.3127159f, 0.3290015f, 1},       {0.3127159f, 0.3290015f, 1},       {0.3127159f, 0.3290015f, 1}};
        float controlTemperature = 6500; // kelvins
        XyColor controlRed{0.6400746f, 0.3299705f};
        XyColor controlGreen{0.3f, 0.6f};
        XyColor controlBlue{0.1500166f, 0.0600066f};
        // The range that chromaticity levels run through.
        float minX = 0, maxX = 0.85f;
        float minY = 0, maxY = 0.85f;
    };

    struct Wheel {
        uint8_t slots = 0;
        bool plain = false; // can't turn past its ends
        float fastestRevolution = 0;
        float slowestRevolution = 0;
        float fastestRotation = 0; // of a frame in its place
        float slowestRotation = 0;
    };

    struct Axis {
        struct Turn {
            float travelTime = 2;
            float slowestPeriod = 120;
            float modulus = 1; // a full turn, as part of the range
        };
        Turn pan;
        Turn tilt;
        float pitchTravelTime = 2;
    };

    std::vector<Cell> cells{};
    std::vector<Emitter> emitters{};
    float minStrobeRate = 1, maxStrobeRate = 11;
    float minFlashLength = 0.06f, maxFlashLength = 0.06f;
    float irisTime = 0.2f, frostTime = 0.2f, focusTime = 0.2f, zoomTime = 0, filterTime = 0.2f;
    std::vector<Wheel> wheels{};
    /// Blades are told their insertion and angle, not where their two ends stand.
    bool simpleFraming = false;
    std::vector<Axis> axes{};
    uint32_t auxiliaries = 0;
};

} // namespace Model::RealTime
