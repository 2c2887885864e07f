#pragma once

#include "Model/Base/Live/DmxUniverse.h"

#include <vector>

namespace Model::Base {

/// Collects the levels that one action of the user asks for, universe by universe. A linked console owns the levels:
/// it is sent them as feedback and answers with what it makes of them. Without a console the universes take them.
class DmxUniverseFeedbackBuffer {
  public:
    struct UniverseDmxLevels {
        DmxUniverse* universe;
        DmxUniverse::Levels levels{};
        DmxUniverse::ChannelMask written = {};

        /// Up to the universe's end. The first channel behind the run, or 511 when it starts beyond the end.
        uint16_t Write(uint16_t start, std::span<const uint8_t> values);
    };

    struct FixturePanTilt {
        uint16_t consoleIdentifier;
        // From one end of the range to the other.
        uint16_t pan;
        uint16_t tilt;
        /// No channel of 8 bits drives the first axis.
        bool isFine;
    };

    /// In the order in which they were first written.
    std::vector<UniverseDmxLevels> universes;
    std::vector<FixturePanTilt> panTilts;

    void SetLevel(DmxUniverse* universe, uint16_t channel, uint8_t level);
};

} // namespace Model::Base
