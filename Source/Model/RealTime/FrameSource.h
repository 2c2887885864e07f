#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <memory>

namespace Communication::Base {
class MediaConduit;
}

namespace Model::RealTime {

/// Where a video's pictures come from. Sources open and decode on threads of their own; none of these calls waits.
class FrameSource {
  public:
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;

    virtual ~FrameSource() = default;
    virtual void Play() = 0;
    virtual void Pause() = 0;
    virtual void Rewind() = 0;
    /// Hands the newest frame to the stream, if there is one.
    virtual void Poll(Communication::Base::MediaConduit& conduit) = 0;

    // Pictures have the identifier and the size.
    static std::unique_ptr<FrameSource> OpenDevice(const String& identifier, const Uuid& picture, uint32_t width,
                                                   uint32_t height);
    /// By the end of its name: a still, a laser show, or else a movie.
    static std::unique_ptr<FrameSource> OpenFile(const String& path, const Uuid& picture, uint32_t width,
                                                 uint32_t height, uint32_t laserRate);
    /// Only these depend on the laser rate.
    static bool IsLaserShow(const String& path);
    /// Whether such a source would show anything. Waits for the disk.
    static bool IsReadable(const String& path);
};

} // namespace Model::RealTime
