#pragma once

#include <cstdint>

/// Every stored format names the version that wrote it. A field is there from the version that brought it on, so
/// codecs compare with the numbers they were given, and those never change.
namespace Model::Base::SoftwareVersion {

constexpr uint32_t Current = 2022000019; ///< the newest that is read, and what is written
constexpr uint32_t TreeWriter = 210001999;
constexpr uint32_t FirstBinary = 220000000; ///< from here on a binary stream follows the header tree

} // namespace Model::Base::SoftwareVersion
