#pragma once

#include <string>

namespace Core::Imaging {

/// The bytes of an ICC profile, version 4.3, of an sRGB display.
std::string MakeSrgbProfile();

} // namespace Core::Imaging
