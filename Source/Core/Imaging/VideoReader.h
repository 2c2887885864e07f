#pragma once

#include "Core/Imaging/Image.h"

#include <memory>
#include <vector>

namespace Core::Imaging {

/// Moving pictures from a movie file or a camera. Opening and decoding happen on a thread of the reader's own, so no
/// call here ever waits for a disk or a device. Movies start again at their end; a camera that is missing or fails is
/// looked for again every few seconds.
class VideoReader final : public Destructable {
  public:
    using String = Types::String;

    enum class Source {
        Movie,  ///< a regular file; nothing that it names is opened
        Camera, ///< as it stands in /dev/v4l/by-id
        Pattern ///< a generated picture that serves as a camera, in the words of FFmpeg's filters
    };

    struct Camera {
        String path; ///< of the device, the same whenever it is plugged in
        String name;
    };
    static std::vector<Camera> FindCameras();

    /// Pictures come in the given size and all have the identifier; their revision rises. Paused at first.
    VideoReader(Source source, const String& path, const Types::Uuid& identifier, uint32_t width, uint32_t height);
    ~VideoReader() override;

    void Play();
    void Pause();
    /// Back to the first picture, which a paused reader shows too.
    void Rewind();

    /// The newest picture that was not taken yet, or null. It is never written again while somebody holds it.
    Types::Ref<Image> TakePicture();

  private:
    class Session;
    // The thread has a share in it: it may be held up by a slow disk after the reader is gone.
    std::shared_ptr<Session> session_;
};

} // namespace Core::Imaging
