#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Resources.h"

namespace UI::Gx {

/// A picture that is built into the program, such as "Images/Key.png"; null when there is none.
inline Core::Types::Ref<Core::Imaging::Image> LoadEmbeddedImage(const std::string& name) {
    const Core::Resources::Entry* entry = Core::Resources::Find(name.c_str());
    return entry ? Core::Imaging::Image::LoadFromMemory(entry->AsBytes(), true) : nullptr;
}

} // namespace UI::Gx
