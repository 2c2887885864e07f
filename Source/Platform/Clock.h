#pragma once

#include <cstdint>

namespace Platform {

/// Milliseconds of a steady clock. They start again from 0 after 49.7 days: compare unsigned differences only.
uint32_t GetMilliseconds();

} // namespace Platform
