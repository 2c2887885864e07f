/*
 * Makes a timerfd readable once per period, first after one full period.
 */
#include "Platform/Timer.h"

#include <sys/timerfd.h>

#include <algorithm>

namespace Platform {

Timer::Timer(uint32_t milliseconds)
    : descriptor_(timerfd_create(CLOCK_MONOTONIC, TFD_CLOEXEC | TFD_NONBLOCK)) {
    milliseconds = std::max(milliseconds, 1u); // 0 would stop the timer
    // 1500 ms become 1 s and 500,000,000 ns.
    timespec period = {.tv_sec = milliseconds / 1000, .tv_nsec = milliseconds % 1000 * 1000000};
    itimerspec times = {.it_interval = period, .it_value = period};
    timerfd_settime(descriptor_.Get(), 0, &times, nullptr);
}

bool Timer::TakeTick() {
    uint64_t ticks;
    // Reading resets the count; without a tick it fails at once instead of waiting.
    return read(descriptor_.Get(), &ticks, sizeof ticks) == sizeof ticks;
}

} // namespace Platform
