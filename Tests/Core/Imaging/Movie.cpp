/*
 * Encodes evenly grey frames with FFmpeg's lossless FFV1 codec into a Matroska file, so that a
 * reader can tell each frame by its brightness. Frames go into the encoder, and the packets that
 * come out go to the muxer.
 */
#include "Core/Imaging/Movie.h"

#include <cstring>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

bool WriteMovie(const std::string& path, int frames, int framesPerSecond, int width, int height) {
    AVFormatContext* file = nullptr;
    if (avformat_alloc_output_context2(&file, nullptr, "matroska", path.c_str()) < 0) return false;
    AVStream* stream = avformat_new_stream(file, nullptr);
    AVCodecContext* codec = avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_FFV1));
    codec->width = width;
    codec->height = height;
    codec->pix_fmt = AV_PIX_FMT_GRAY8;
    codec->time_base = stream->time_base = {1, framesPerSecond};
    // Matroska keeps the codec's setup data in its own header, so the encoder must be told before
    // it is opened.
    codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    bool good = avcodec_open2(codec, nullptr, nullptr) == 0 &&
                avcodec_parameters_from_context(stream->codecpar, codec) >= 0 &&
                avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE) >= 0 && avformat_write_header(file, nullptr) >= 0;
    AVFrame* frame = av_frame_alloc();
    frame->width = width;
    frame->height = height;
    frame->format = codec->pix_fmt;
    av_frame_get_buffer(frame, 0);
    AVPacket* packet = av_packet_alloc();
    // The extra pass, where i equals frames, sends a null frame, which makes the encoder hand out
    // what it still holds.
    for (int i = 0; good && i <= frames; ++i) {
        if (i < frames) {
            // The encoder may still refer to the buffer of the last frame, which must not change
            // under it.
            av_frame_make_writable(frame);
            // Rows may be padded, hence linesize and not width. The value fits a byte up to i =
            // 24, which gives 250.
            std::memset(frame->data[0], 10 + 10 * i, size_t(frame->linesize[0]) * height);
            frame->pts = i;
        }
        good = avcodec_send_frame(codec, i < frames ? frame : nullptr) == 0;
        // A nonzero result ends the loop without clearing good, since the encoder usually just
        // wants another frame.
        while (good && avcodec_receive_packet(codec, packet) == 0) {
            // Writing the header may have changed the stream's time base. With milliseconds there,
            // frame 3 at 10 per second moves from 3 to 300.
            av_packet_rescale_ts(packet, codec->time_base, stream->time_base);
            good = av_interleaved_write_frame(file, packet) == 0;
        }
    }
    good = good && av_write_trailer(file) == 0;
    av_packet_free(&packet);
    av_frame_free(&frame);
    avcodec_free_context(&codec);
    avio_closep(&file->pb);
    avformat_free_context(file);
    return good;
}
