#pragma once

#include "Communication/Base/MediaStream.h"
#include "Core/Types/String.h"

#include <memory>

namespace Model::RealTime {

class FrameSource;
class RealTimeManager;

/// The program's own media server: what the project's players and cameras show is offered to everybody like the streams
/// of a server outside.
class VideoMediaServer final : public Communication::Base::MediaServer {
  public:
    String GetName() const override;
    Entry CreateEntry() const override;
};

/// A stream of that server, fed from a camera, a movie, a still picture or a laser file. Setters only say what is
/// wanted; the next frame sees to it. Its lock is a leaf of the real-time registry's.
class Video final : public Communication::Base::MediaStream {
  public:
    struct Size {
        uint32_t width = 0, height = 0;
        friend bool operator==(Size, Size) = default;
    };

    /// Of the stream of a player with this name.
    static String GetStableName(const String& name);
    /// Registers the stream. Null in programs that simulate nothing. The laser rate is in frames per second.
    static Core::Types::Ref<Video> Create(const Core::Types::Uuid& identifier, const String& name, Size size,
                                          uint32_t laserRate);
    ~Video() override;

    String GetDisplayName() const override;
    String GetStableName() const override;

    void SetName(const String& name);
    void SetSize(Size size);
    void SetLaserRate(uint32_t rate);
    // Either takes the other's place, and plays.
    void SetInputDevice(const String& identifier);
    void SetFile(const String& path);
    /// The same file again, as it is now.
    void Reopen();
    void Play();
    void Pause();
    /// From the beginning; a paused video then stands there.
    void Restart();

    /// One frame, on any thread.
    void Update();

  private:
    enum class Kind { None, Device, File };
    struct Request {
        Kind kind = Kind::None;
        String path = String::Empty();
        Size size;
        uint32_t laserRate = 25;
    };

    Video(RealTimeManager& manager, const Core::Types::Uuid& identifier, const String& name);
    bool IsCurrent() const;

    RealTimeManager& manager_;
    mutable Core::CriticalSection lock_;
    String name_;
    Request request_;
    Request active_;
    bool isPlaying_ = false;
    bool isRestarted_ = false;
    bool playsActive_ = false; // as the source was told
    std::unique_ptr<FrameSource> source_;
};

} // namespace Model::RealTime
