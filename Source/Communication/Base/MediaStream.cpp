/*
 * Holds the newest frame of a stream and tells consumers when the stream goes. Each setter of the
 * conduit clears the other kind under the same lock, so at most one of the two is set. The stream
 * keeps its consumers as plain pointers, which must stay valid until they are removed or told.
 */
#include "Communication/Base/MediaStream.h"

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Image.h"

namespace Communication::Base {

using Core::CriticalSectionGuard;
using Core::Imaging::Image;
using Core::Types::Ref;

MediaConduit::MediaConduit() = default;
MediaConduit::~MediaConduit() = default;

void MediaConduit::SetImage(Ref<Image> image) {
    CriticalSectionGuard guard(lock_);
    image_ = std::move(image);
    laserImage_ = nullptr;
}

void MediaConduit::SetLaserImage(Ref<LaserImage> image) {
    CriticalSectionGuard guard(lock_);
    laserImage_ = std::move(image);
    image_ = nullptr;
}

// A reader that asks for both kinds may get null twice if the kind changes between its calls.
Ref<Image> MediaConduit::GetImage() const {
    CriticalSectionGuard guard(lock_);
    return image_;
}

Ref<LaserImage> MediaConduit::GetLaserImage() const {
    CriticalSectionGuard guard(lock_);
    return laserImage_;
}

MediaStream::MediaStream(MediaServer& server, uint32_t index, const Core::Types::Uuid& identifier)
    : identifier_(identifier)
    , server_(server)
    , index_(index)
    , conduit_(new MediaConduit) {}

void MediaStream::AddConsumer(MediaStreamConsumer* consumer) {
    CriticalSectionGuard guard(lock_);
    consumers_.Add(consumer);
}

void MediaStream::RemoveConsumer(MediaStreamConsumer* consumer) {
    CriticalSectionGuard guard(lock_);
    consumers_.Remove(consumer);
}

void MediaStream::Removed() {
    CriticalSectionGuard guard(lock_);
    consumers_.Drain([this](MediaStreamConsumer* consumer) { consumer->MediaStreamRemoved(*this); });
}

} // namespace Communication::Base
