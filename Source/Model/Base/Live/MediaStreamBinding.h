#pragma once

#include "Core/Types/Uuid.h"

namespace Model::Base {

/// Names a live stream of pictures. Only the name is stored: it finds the stream again in another session.
struct MediaStreamBinding {
    Core::Types::Uuid identifier;
    Core::Types::String name = Core::Types::String::Empty(); ///< empty for no stream
    Core::Types::String description = Core::Types::String::Empty();
};

} // namespace Model::Base
