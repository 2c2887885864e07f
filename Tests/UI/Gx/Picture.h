#pragma once

#include "Core/Imaging/Image.h"

namespace UI::Gx {

/// Compares with Pictures/<name>.png. Another picture is saved in the working folder: when it is as it should be, it
/// takes the old one's place.
void ExpectPicture(const Core::Types::Ref<Core::Imaging::Image>& shown, const char* name);

} // namespace UI::Gx
