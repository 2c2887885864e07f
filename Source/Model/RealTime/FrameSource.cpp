/*
 * Chooses by the file name, or by being asked for a device, which kind of source supplies a video,
 * and hands its frames to the stream whenever it is polled. Movies and cameras leave timing to a
 * VideoReader. Stills and laser shows are loaded through a Pending, whose result the next Poll
 * picks up, so nothing is shown until loading has ended. A still is then handed over once, while a
 * laser show keeps its own clock and redraws one shared image. A file that fails to load simply
 * leaves the stream without a picture.
 */
#include "Model/RealTime/FrameSource.h"

#include "Communication/Base/LaserImage.h"
#include "Communication/Base/MediaStream.h"
#include "Core/Concurrency/Background.h"
#include "Core/IO/File.h"
#include "Core/Imaging/VideoDecoder.h"
#include "Core/Imaging/VideoReader.h"
#include "Interoperability/ILDA/ILDAFile.h"
#include "Platform/Clock.h"

#include <algorithm>
#include <filesystem>

namespace Model::RealTime {

using namespace Core;
using Communication::Base::LaserImage;
using Communication::Base::MediaConduit;
using Core::Concurrency::Pending;
using Core::Imaging::Image;
using Core::Imaging::VideoDecoder;
using Core::Imaging::VideoReader;
using Interoperability::ILDA::ILDAFile;
using Types::Ref;
using Types::String;
using Types::Uuid;

namespace {

/// Paths come from projects: a pipe or a device would hold its reader for ever.
bool IsRegularFile(const String& path) {
    // With an error code the query doesn't throw: a missing or unreachable path just counts as not
    // regular. Links are followed, so a link to a regular file passes.
    std::error_code error;
    return std::filesystem::is_regular_file(path.ToNative(), error);
}

enum class FileKind : uint8_t { Movie, Still, LaserShow };

// Only the name decides, in any case of letters: "A.PNG" is a still. An unknown or absent
// extension falls through to a movie, and the decoder has to find out.
FileKind GetKind(const String& path) {
    const String extension = IO::File::GetExtension(path).ToLower();
    if (extension == u"ild") return FileKind::LaserShow;
    const bool isStill = extension == u"jpg" || extension == u"jpeg" || extension == u"png";
    return isStill ? FileKind::Still : FileKind::Movie;
}

class MovingSource final : public FrameSource {
  public:
    MovingSource(VideoReader::Source source, const String& path, const Uuid& picture, uint32_t width, uint32_t height)
        : reader_(source, path, picture, width, height) {}

    void Play() override { reader_.Play(); }
    void Pause() override { reader_.Pause(); }
    void Rewind() override { reader_.Rewind(); }
    void Poll(MediaConduit& conduit) override {
        if (Ref<Image> picture = reader_.TakePicture()) conduit.SetImage(picture);
    }

  private:
    VideoReader reader_;
};

class StillSource final : public FrameSource {
  public:
    StillSource(const String& path, const Uuid& picture, uint32_t width, uint32_t height)
        : pending_("Still", [path, picture, width, height]() -> Ref<Image> {
            Ref<Image> file = IsRegularFile(path) ? Image::LoadFromFile(path, false, false) : nullptr;
            Ref<Image> scaled = file ? Image::Create(picture, width, height, false) : nullptr;
            if (!scaled) return nullptr;
            // The last argument is the length of a row in bytes, not in pixels.
            scaled->CopyScaledFrom(file->GetRow(0), file->GetWidth(), file->GetHeight(),
                                   uint32_t(file->GetWidth() * sizeof(Types::Color)));
            scaled->AdvanceRevision();
            return scaled;
        }) {}

    void Play() override {}
    void Pause() override {}
    void Rewind() override {}
    void Poll(MediaConduit& conduit) override {
        // Two levels of empty: no optional means that loading goes on, a null picture inside it
        // means that it failed.
        std::optional<Ref<Image>> picture = pending_.Take();
        if (picture && *picture) conduit.SetImage(*picture);
    }

  private:
    Pending<Ref<Image>> pending_;
};

/// Laser shows have no times of their own: they play by the player's rate, round and round.
class LaserSource final : public FrameSource {
  public:
    LaserSource(const String& path, uint32_t rate)
        : rate_(rate)
        , pending_("Laser show", [path] { return IsRegularFile(path) ? ILDAFile::Load(path) : nullptr; }) {}

    void Play() override {
        // A second Play while playing must not move the start, or the time since the first would
        // be lost.
        if (!isPlaying_) startedAt_ = Platform::GetMilliseconds();
        isPlaying_ = true;
    }
    void Pause() override {
        // The position must be read before the flag falls, since GetPosition counts the running
        // stretch only while playing. A second Pause changes nothing.
        played_ = GetPosition();
        isPlaying_ = false;
    }
    void Rewind() override {
        played_ = 0;
        startedAt_ = Platform::GetMilliseconds();
    }
    void Poll(MediaConduit& conduit) override {
        if (std::optional<Ref<ILDAFile>> file = pending_.Take()) {
            file_ = *file;
            // Without an image all later polls end at the check below, so a broken or empty show
            // stays dark and the modulo never meets a count of zero.
            if (!file_ || file_->GetFrames().empty()) return;
            size_t capacity = 0;
            // One image serves all frames, so it gets room for the longest of them, up to the
            // maximum.
            for (const ILDAFile::Frame& frame : file_->GetFrames()) capacity = std::max(capacity, frame.size());
            image_ = LaserImage::Create(uint32_t(std::min<size_t>(capacity, LaserImage::MaximumPoints)));
            conduit.SetLaserImage(image_);
            // Time spent loading doesn't count: the show starts with its first frame.
            Rewind();
        }
        if (!image_) return;
        const auto& frames = file_->GetFrames();
        // In 64 bits, as milliseconds times rate would soon overflow 32. At 1500 ms and a rate of
        // 30 this is frame 45, which in a show of 40 frames is frame 5.
        uint64_t frame = uint64_t(GetPosition()) * rate_ / 1000 % frames.size();
        if (frame == shown_) return;
        shown_ = frame;
        image_->SetPoints(frames[frame]);
    }

  private:
    // The unsigned difference stays right when the millisecond clock wraps round between start and
    // now.
    uint32_t GetPosition() const { return played_ + (isPlaying_ ? Platform::GetMilliseconds() - startedAt_ : 0); }

    const uint32_t rate_;
    Pending<Ref<ILDAFile>> pending_;
    Ref<ILDAFile> file_;
    Ref<LaserImage> image_;
    bool isPlaying_ = false;
    uint32_t played_ = 0; // ms, up to the last pause
    uint32_t startedAt_ = 0;
    // No frame has this index, so the first one is drawn too.
    uint64_t shown_ = ~uint64_t(0);
};

} // namespace

std::unique_ptr<FrameSource> FrameSource::OpenDevice(const String& identifier, const Uuid& picture, uint32_t width,
                                                     uint32_t height) {
    return std::make_unique<MovingSource>(VideoReader::Source::Camera, identifier, picture, width, height);
}

std::unique_ptr<FrameSource> FrameSource::OpenFile(const String& path, const Uuid& picture, uint32_t width,
                                                   uint32_t height, uint32_t laserRate) {
    switch (GetKind(path)) {
    case FileKind::LaserShow:
        return std::make_unique<LaserSource>(path, laserRate);
    case FileKind::Still:
        return std::make_unique<StillSource>(path, picture, width, height);
    case FileKind::Movie:
        break;
    }
    return std::make_unique<MovingSource>(VideoReader::Source::Movie, path, picture, width, height);
}

bool FrameSource::IsLaserShow(const String& path) {
    return GetKind(path) == FileKind::LaserShow;
}

// Tries the real thing, not just the name: a show needs at least one frame, a still must load, and
// a movie must open and yield its first frame.
bool FrameSource::IsReadable(const String& path) {
    if (!IsRegularFile(path)) return false;
    switch (GetKind(path)) {
    case FileKind::LaserShow: {
        const Ref<ILDAFile> show = ILDAFile::Load(path);
        return show && !show->GetFrames().empty();
    }
    case FileKind::Still:
        return bool(Image::LoadFromFile(path, false, false));
    case FileKind::Movie:
        break;
    }
    // Nobody sets this flag, so the check runs to its end.
    const std::atomic<bool> cancelled = false;
    VideoDecoder decoder(cancelled);
    return decoder.Open(VideoDecoder::Format::Movie, path.ToNative()) && decoder.Next();
}

} // namespace Model::RealTime
