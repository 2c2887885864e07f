#pragma once

#include "Core/CriticalSection.h"
#include "Core/Types/HandlerList.h"
#include "Core/Types/Uuid.h"

namespace Core::Imaging {
class Image;
}

namespace Communication::Base {

class CommunicationManager;
class LaserImage;
class MediaStream;

/// The newest frame of a stream: a picture or a laser figure, never both.
class MediaConduit final : public Core::ReferenceCounted {
  public:
    MediaConduit();
    ~MediaConduit() override;

    void SetImage(Core::Types::Ref<Core::Imaging::Image> image);
    void SetLaserImage(Core::Types::Ref<LaserImage> image);
    Core::Types::Ref<Core::Imaging::Image> GetImage() const;
    Core::Types::Ref<LaserImage> GetLaserImage() const;

  private:
    mutable Core::CriticalSection lock_;
    Core::Types::Ref<Core::Imaging::Image> image_;
    Core::Types::Ref<LaserImage> laserImage_;
};

class MediaStreamConsumer {
  public:
    virtual void MediaStreamRemoved(MediaStream& stream) = 0;

  protected:
    ~MediaStreamConsumer() = default;
};

/// A device or program that offers streams.
class MediaServer {
  public:
    using String = Core::Types::String;

    struct Entry {
        Core::Types::Uuid identifier;
        String name;
        String host;
    };

    MediaServer()
        : identifier_(Core::Types::Uuid::Create()) {}
    MediaServer(const MediaServer&) = delete;
    virtual ~MediaServer() = default;

    const Core::Types::Uuid& GetIdentifier() const { return identifier_; }
    virtual String GetName() const = 0;
    virtual Entry CreateEntry() const { return {identifier_, GetName(), String::Empty()}; }

  private:
    Core::Types::Uuid identifier_;
};

/// One stream of a server. A derived class takes it off the manager in its own destructor, before it is half gone.
class MediaStream : public Core::ReferenceCounted {
  public:
    using String = Core::Types::String;

    MediaStream(MediaServer& server, uint32_t index, const Core::Types::Uuid& identifier = Core::Types::Uuid::Create());

    const Core::Types::Uuid& GetIdentifier() const { return identifier_; }
    MediaServer& GetServer() const { return server_; }
    uint32_t GetIndex() const { return index_; }
    const Core::Types::Ref<MediaConduit>& GetConduit() const { return conduit_; }
    virtual String GetDisplayName() const = 0;
    /// The same in every session, so that projects find the stream again.
    virtual String GetStableName() const = 0;

  private:
    friend class CommunicationManager;
    void AddConsumer(MediaStreamConsumer* consumer);
    void RemoveConsumer(MediaStreamConsumer* consumer);
    void Removed();

    const Core::Types::Uuid identifier_;
    MediaServer& server_;
    const uint32_t index_;
    const Core::Types::Ref<MediaConduit> conduit_;
    mutable Core::CriticalSection lock_;
    Core::Types::HandlerList<MediaStreamConsumer> consumers_;
};

} // namespace Communication::Base
