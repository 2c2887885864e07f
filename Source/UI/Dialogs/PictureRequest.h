#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Windows/WindowHandle.h"

#include <optional>

namespace UI::Dialogs {

class PictureRequest {
  public:
    struct Picture {
        Core::Types::String name; ///< of the file, without its folder
        Core::Types::Ref<Core::Imaging::Image> image;
    };
    /// One that the user chooses from a file. None when he doesn't, or when it can't be read: then he has been told.
    static std::optional<Picture> Run(Core::Windows::WindowHandle owner, const Core::Types::String& title);
};

} // namespace UI::Dialogs
