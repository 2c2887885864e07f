#pragma once

#include "Communication/Base/MediaStream.h"
#include "Core/Types/String.h"
#include "Model/Base/Live/MediaStreamBinding.h"

namespace Core::Imaging {
class Image;
}

namespace Communication::Base {
class LaserImage;
}

namespace Model::Base {

/// Connects an object of the document with the live stream that it shows. A stream that isn't there yet, or comes back,
/// is found when its owner subscribes again.
class MediaStreamBroker final : public Communication::Base::MediaStreamConsumer {
  public:
    template<class T>
    using Ref = Core::Types::Ref<T>;

    MediaStreamBroker();
    MediaStreamBroker(const MediaStreamBroker&) = delete;
    ~MediaStreamBroker();

    /// Does nothing when the name stays the same; one without a name connects to nothing.
    void SetBinding(const MediaStreamBinding& binding);
    /// With the description of what was found.
    MediaStreamBinding GetBinding() const;
    void Subscribe();
    void Unsubscribe();

    // What to draw now; may be null. Any thread may ask.
    Ref<Core::Imaging::Image> GetImage() const;
    Ref<Communication::Base::LaserImage> GetLaserImage() const;

    /// Recorded pictures that go before the live ones.
    void SetStaticContent(Ref<Core::Imaging::Image> image, Ref<Communication::Base::LaserImage> laserImage);
    void ClearStaticContent();

    void MediaStreamRemoved(Communication::Base::MediaStream& stream) override;

  private:
    Ref<Communication::Base::MediaConduit> GetConduit() const;

    // A leaf: it is never held while the communication layer is called, which tells of removed streams under its own.
    mutable Core::CriticalSection lock_;
    MediaStreamBinding binding_;
    Core::Types::Uuid subscribed_; ///< nil for none
    bool isRemoved_ = false;       ///< the stream went while it was being subscribed to
    Ref<Communication::Base::MediaConduit> conduit_;
    Ref<Core::Imaging::Image> staticImage_;
    Ref<Communication::Base::LaserImage> staticLaserImage_;
};

} // namespace Model::Base
