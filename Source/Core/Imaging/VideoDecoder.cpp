/*
 * Wraps FFmpeg's way from a source to a picture. Open finds the container, its video stream and a
 * codec, and has to succeed before anything else is called. Next feeds packets to the codec until
 * a picture comes out and leaves it in frame_, from where CopyTo scales it into an image. Seek
 * moves the reading position, after which Next goes on from there. The cancellation flag reaches
 * both the loop in Next and FFmpeg's own waiting.
 */
#include "Core/Imaging/VideoDecoder.h"

#include <algorithm>
#include <chrono>
#include <thread>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavdevice/avdevice.h>
#include <libavformat/avformat.h>
#include <libavutil/log.h>
#include <libswscale/swscale.h>
}

namespace Core::Imaging {

namespace {

// The codec refuses larger pictures, so that a small file can't demand memory without limit.
constexpr int64_t MaximumPixels = 8192 * 8192;
// None of them names other files, as playlists do.
constexpr char Containers[] = "mov,mp4,m4a,3gp,3g2,mj2,matroska,webm,avi,asf,mpeg,mpegts,mpegvideo,h264,hevc,m4v,mxf,"
                              "flv,ogg,dv,gif";

// The static variable makes this happen once, however many decoders there are. The log level holds
// for the whole process.
void InitialiseOnce() {
    static const bool done = [] {
        avdevice_register_all();
        // What is wrong with a damaged movie concerns nobody but the decoder.
        av_log_set_level(AV_LOG_QUIET);
        return true;
    }();
    (void)done;
}

} // namespace

VideoDecoder::VideoDecoder(const std::atomic<bool>& cancelled)
    : cancelled_(cancelled)
    , packet_(av_packet_alloc())
    , frame_(av_frame_alloc()) {
    InitialiseOnce();
}

// Each of these calls accepts null, so this also cleans up after an Open that stopped halfway.
VideoDecoder::~VideoDecoder() {
    sws_freeContext(scaler_);
    av_frame_free(&frame_);
    av_packet_free(&packet_);
    avcodec_free_context(&codec_);
    avformat_close_input(&format_);
}

bool VideoDecoder::Open(Format format, const std::string& path) {
    format_ = avformat_alloc_context();
    if (!format_ || !packet_ || !frame_) return false;
    // FFmpeg asks this while it waits and gives up on anything but 0. The flag is only read; the
    // cast is there because the field takes a plain void pointer.
    format_->interrupt_callback = {
        [](void* cancelled) { return int(static_cast<const std::atomic<bool>*>(cancelled)->load()); },
        const_cast<std::atomic<bool>*>(&cancelled_)};
    const AVInputFormat* input = nullptr;
    AVDictionary* options = nullptr;
    std::string name = path;
    if (format == Format::Movie) {
        // Without the prefix a path could be taken for the address of something else.
        name = "file:" + path;
        av_dict_set(&options, "protocol_whitelist", "file", 0);
        av_dict_set(&options, "format_whitelist", Containers, 0);
    } else {
        input = av_find_input_format(format == Format::Camera ? "v4l2" : "lavfi");
        if (!input) return false;
        // So that a camera that falls silent doesn't hold the thread.
        if (format == Format::Camera) format_->flags |= AVFMT_FLAG_NONBLOCK;
    }
    // Frees the context when it fails.
    bool isOpen = avformat_open_input(&format_, name.c_str(), input, &options) == 0;
    // Opening leaves the options it didn't use in the dictionary, which stays ours to free.
    av_dict_free(&options);
    if (!isOpen || avformat_find_stream_info(format_, nullptr) < 0) return false;

    const AVCodec* codec = nullptr;
    stream_ = av_find_best_stream(format_, AVMEDIA_TYPE_VIDEO, -1, -1, &codec, 0);
    if (stream_ < 0 || !codec) return false;
    const AVStream& stream = *format_->streams[stream_];
    // Packets of sound and other streams are dropped while reading.
    for (unsigned i = 0; i < format_->nb_streams; ++i) {
        if (int(i) != stream_) format_->streams[i]->discard = AVDISCARD_ALL;
    }
    codec_ = avcodec_alloc_context3(codec);
    if (!codec_ || avcodec_parameters_to_context(codec_, stream.codecpar) < 0) return false;
    codec_->max_pixels = MaximumPixels;
    codec_->thread_count = 2;
    timeBase_ = av_q2d(stream.time_base);
    // Some streams don't begin at 0. With a start of 126000 and a time base of 1/90000, startTime_
    // is 1.4, and a picture stamped 216000 has the time 2.4 - 1.4 = 1.
    startTime_ = stream.start_time == AV_NOPTS_VALUE ? 0 : double(stream.start_time) * timeBase_;
    return avcodec_open2(codec_, codec, nullptr) == 0;
}

std::optional<double> VideoDecoder::Next() {
    while (!cancelled_) {
        // Asked before anything is read, since one packet may have given several pictures.
        int received = avcodec_receive_frame(codec_, frame_);
        if (received == 0) {
            if (frame_->best_effort_timestamp != AV_NOPTS_VALUE) {
                lastTime_ = double(frame_->best_effort_timestamp) * timeBase_ - startTime_;
            }
            // A picture without a timestamp gets the time of the one before.
            return lastTime_;
        }
        // After the end has been announced, a codec without a picture has nothing more to come.
        if (isDraining_) return std::nullopt;
        int read = av_read_frame(format_, packet_);
        // A camera opened without blocking has nothing yet. The short sleep keeps the loop from
        // spinning and lets it notice the cancellation.
        if (read == AVERROR(EAGAIN)) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            continue;
        }
        if (read < 0) {
            isDraining_ = true;
            // An empty packet announces the end, and the codec then hands out the pictures it
            // still holds back.
            avcodec_send_packet(codec_, nullptr);
            continue;
        }
        // Damaged packets are left out.
        if (packet_->stream_index == stream_) avcodec_send_packet(codec_, packet_);
        av_packet_unref(packet_);
    }
    return std::nullopt;
}

// Needs a picture from Next; before the first one the frame has no size and this gives false.
bool VideoDecoder::CopyTo(Image& image) {
    if (frame_->width <= 0 || frame_->height <= 0) return false;
    // Each picture by its own size and format: streams may change them on the way.
    scaler_ = sws_getCachedContext(scaler_, frame_->width, frame_->height, AVPixelFormat(frame_->format),
                                   int(image.GetWidth()), int(image.GetHeight()), AV_PIX_FMT_BGRA, SWS_BILINEAR,
                                   nullptr, nullptr, nullptr);
    if (!scaler_) return false;
    uint8_t* planes[] = {reinterpret_cast<uint8_t*>(image.GetRow(0)), nullptr, nullptr, nullptr};
    int strides[] = {int(image.GetWidth() * sizeof(Types::Color)), 0, 0, 0};
    if (sws_scale(scaler_, frame_->data, frame_->linesize, 0, frame_->height, planes, strides) <= 0) return false;
    // Video is shown opaque, whatever its format left in alpha.
    for (Types::Color& pixel : image.GetPixels()) pixel.alpha = 255;
    return true;
}

bool VideoDecoder::Seek(double seconds) {
    // The codec must forget the announced end and the pictures from the old place before it takes
    // new packets. This is what lets a movie start again after its last picture.
    isDraining_ = false;
    avcodec_flush_buffers(codec_);
    // Turns the calculation in Next around: with the numbers in Open, 1 second gives (1 + 1.4) *
    // 90000 = 216000.
    auto time = int64_t((std::max(seconds, 0.0) + startTime_) / timeBase_);
    return av_seek_frame(format_, stream_, time, AVSEEK_FLAG_BACKWARD) >= 0;
}

} // namespace Core::Imaging
