/*
 * Gathers channel levels per universe and marks which were written, so that zero differs from
 * untouched.
 */
#include "Model/Base/Fixtures/DmxUniverseFeedbackBuffer.h"

namespace Model::Base {

uint16_t DmxUniverseFeedbackBuffer::UniverseDmxLevels::Write(uint16_t start, std::span<const uint8_t> values) {
    if (start >= levels.size()) return uint16_t(levels.size() - 1);
    // Cuts the run at the end: from 510, four values fill 510 and 511 and 512 is returned.
    const size_t count = std::min(values.size(), levels.size() - start);
    for (size_t i = 0; i < count; ++i) {
        levels[start + i] = values[i];
        written.set(start + i);
    }
    return uint16_t(start + count);
}

void DmxUniverseFeedbackBuffer::SetLevel(DmxUniverse* universe, uint16_t channel, uint8_t level) {
    // A new universe goes to the end, which keeps the order of first writing.
    auto at = std::ranges::find(universes, universe, &UniverseDmxLevels::universe);
    if (at == universes.end()) at = universes.insert(at, {.universe = universe});
    at->Write(channel, {&level, 1});
}

} // namespace Model::Base
