#pragma once

#include "Core/Types/String.h"

namespace Core::Imaging {

class ExrWriter {
  public:
    /// Half floats red, green, blue and a fourth that is left out, top row first, in ACEScg.
    static bool Write(const Types::String& path, const uint16_t* pixels, uint32_t width, uint32_t height);
};

} // namespace Core::Imaging
