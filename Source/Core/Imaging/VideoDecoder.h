#pragma once

#include "Core/Imaging/Image.h"

#include <atomic>
#include <memory>
#include <optional>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVPacket;
struct SwsContext;

namespace Core::Imaging {

/// Opens one source with FFmpeg and decodes its first video stream picture by picture. Belongs to one thread.
class VideoDecoder {
  public:
    enum class Format { Movie, Camera, Pattern };

    /// Calls that wait for the source end early once `cancelled` is set.
    explicit VideoDecoder(const std::atomic<bool>& cancelled);
    VideoDecoder(const VideoDecoder&) = delete;
    ~VideoDecoder();

    /// Only plain container formats and local files: a movie can't make it open anything else.
    bool Open(Format format, const std::string& path);

    /// The time of the next picture in seconds, which is then the current one. None at the end or for a broken source.
    std::optional<double> Next();
    /// Scales the current picture to the image's size.
    bool CopyTo(Image& image);
    /// To the last picture from which decoding can start before the time.
    bool Seek(double seconds);

  private:
    const std::atomic<bool>& cancelled_;
    AVFormatContext* format_ = nullptr;
    AVCodecContext* codec_ = nullptr;
    AVPacket* packet_;
    AVFrame* frame_;
    SwsContext* scaler_ = nullptr;
    int stream_ = -1;
    double timeBase_ = 0;
    double startTime_ = 0;
    double lastTime_ = 0;
    bool isDraining_ = false;
};

} // namespace Core::Imaging
