/*
 * Cuts the steady clock's count of milliseconds to its low 32 bits.
 */
#include "Platform/Clock.h"

#include <chrono>

namespace Platform {

uint32_t GetMilliseconds() {
    using namespace std::chrono;
    return uint32_t(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

} // namespace Platform
