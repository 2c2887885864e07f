#pragma once

#include "Platform/Descriptor.h"

#include <cstdint>

namespace Platform {

/// A periodic timer that a Poller can watch. Ticks that nobody took merge into one.
class Timer {
  public:
    explicit Timer(uint32_t milliseconds);
    int GetDescriptor() const { return descriptor_.Get(); }
    /// Whether the timer ticked since the last call.
    bool TakeTick();

  private:
    Descriptor descriptor_;
};

} // namespace Platform
