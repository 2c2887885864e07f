#pragma once

#include <numbers>

// Angles are in radians where nothing says that they are degrees: `angle = 30 * Degree` makes one of degrees, and
// `angle / Degree` says how many it has.
namespace Core::Types {

inline constexpr float Pi = std::numbers::pi_v<float>;
inline constexpr float Degree = Pi / 180;

} // namespace Core::Types
