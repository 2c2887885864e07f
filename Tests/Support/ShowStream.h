/*
 * Stands in for a media provider in tests: a server with a fixed name, a stream that belongs to
 * it, and a maker of pictures to show.
 */
#pragma once

#include "Communication/Base/MediaStream.h"
#include "Core/Imaging/Image.h"

#include <algorithm>

/// A media server with one stream, as a provider would announce them.
class ShowServer final : public Communication::Base::MediaServer {
  public:
    Core::Types::String GetName() const override { return Core::Types::String::FromLiteral(u"Server"); }
};

class ShowStream final : public Communication::Base::MediaStream {
  public:
    explicit ShowStream(ShowServer& server)
        : MediaStream(server, 0) {}
    Core::Types::String GetDisplayName() const override { return Core::Types::String::FromLiteral(u"Show"); }
    Core::Types::String GetStableName() const override { return Core::Types::String::FromLiteral(u"Server/Show"); }
};

// Gives all 64 pixels the same colour, so that one pixel is enough to tell which picture arrived.
inline Core::Types::Ref<Core::Imaging::Image> MakePicture(Core::Types::Color color) {
    Core::Types::Ref<Core::Imaging::Image> image = Core::Imaging::Image::CreateWithNewId(8, 8, false);
    std::ranges::fill(image->GetPixels(), color);
    return image;
}
