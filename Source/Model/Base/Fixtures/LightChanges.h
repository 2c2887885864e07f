#pragma once

#include <atomic>
#include <cstdint>

namespace Model::Base {

/// Grows with every change of a light's state, whatever project it belongs to: light moves without a notice from the
/// document, and views that show it have to look again.
inline std::atomic<uint32_t> LightChanges = 0;
/// The same for what lamps do in the dark, such as strobing, which only views that tell it show.
inline std::atomic<uint32_t> DarkLightChanges = 0;
/// The same for the pictures that lamps throw, which only lit views show.
inline std::atomic<uint32_t> LightPictureChanges = 0;

} // namespace Model::Base
