#pragma once

#include <cstdint>
#include <vector>

namespace UI::Gx {

/// Simplex noise in three dimensions, about -1 to 1, for places that aren't negative.
float SimplexNoise(float x, float y, float z);
/// Four octaves of it.
float FractalSimplexNoise(float x, float y, float z);

constexpr uint32_t NoiseVolumeSize = 64;
/// What gives haze its structure: a cube of bytes that continues seamlessly on all sides, 127 being no deviation.
std::vector<uint8_t> GenerateNoiseVolume();

} // namespace UI::Gx
