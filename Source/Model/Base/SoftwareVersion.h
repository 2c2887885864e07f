#pragma once

#include <cstdint>

/// Every stored format names the version that wrote it. A field is there from the version that brought it on, so
/// codecs compare with the numbers they were given, and those never change.
namespace Model::Base::SoftwareVersion {

constexpr uint32_t Current = 2022000019; ///< the newest that is read, and what is written
constexpr uint32_t TreeWriter = 210001999;
constexpr uint32_t FirstBinary = 220000000; ///< from here on a binary stream follows the header tree

/// The version that brought on a field or a list. One above Current doesn't compile: what it brings on would never be
/// stored, and nobody would notice.
class Known {
  public:
    consteval Known(uint32_t version)
        : version_(version) {
        if (version > Current) RaiseCurrentFirst();
    }
    constexpr operator uint32_t() const { return version_; }

  private:
    static void RaiseCurrentFirst(); // there is none
    uint32_t version_;
};

} // namespace Model::Base::SoftwareVersion
