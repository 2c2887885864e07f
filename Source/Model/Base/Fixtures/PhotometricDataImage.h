#pragma once

#include "Core/Types/Uuid.h"

#include <cstdint>
#include <vector>

namespace Model::Base {

/// The cross-section of a beam as a small grey picture. Never changes once it is made; the identifier says from what.
class PhotometricDataImage final : public Core::ReferenceCounted {
  public:
    static constexpr uint32_t Size = 128;

    Core::Types::Uuid identifier;
    std::vector<uint8_t> pixels; ///< Size rows of Size, top row first: square roots of the intensity, 255 at the peak
    float mean = 0;              ///< of the intensities themselves
};

} // namespace Model::Base
