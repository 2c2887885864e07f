#pragma once

#include <cstdint>

namespace Core::Types {

/// WELL512a: the same seed always gives the same sequence.
class Random {
  public:
    Random() = default;
    explicit Random(uint32_t seed) { Seed(seed); }
    void Seed(uint32_t seed);
    uint32_t Next();

  private:
    uint32_t state_[16] = {};
    uint32_t index_ = 0;
};

} // namespace Core::Types
