/*
 * Expands one seed into sixteen words of state, then draws numbers by mixing four of them and
 * overwriting two per call.
 */
#include "Core/Types/Random.h"

namespace Core::Types {

void Random::Seed(uint32_t seed) {
    state_[0] = seed;
    for (uint32_t i = 1; i < 16; ++i) state_[i] = 1812433253 * (state_[i - 1] ^ (state_[i - 1] >> 30)) + i;
}

uint32_t Random::Next() {
    uint32_t a = state_[index_];
    uint32_t c = state_[(index_ + 13) & 15];
    uint32_t b = a ^ c ^ (a << 16) ^ (c << 15);
    c = state_[(index_ + 9) & 15];
    c ^= c >> 11;
    a = state_[index_] = b ^ c;
    uint32_t d = a ^ ((a << 5) & 0xDA442D24);
    // Adding 15 modulo 16 steps back by one; from 0 it wraps to 15.
    index_ = (index_ + 15) & 15;
    a = state_[index_];
    return state_[index_] = a ^ b ^ d ^ (a << 2) ^ (b << 18) ^ (c << 28);
}

} // namespace Core::Types
