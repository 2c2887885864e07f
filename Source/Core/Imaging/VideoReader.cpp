/*
 * Plays a movie, camera or pattern on a background thread and keeps its latest picture ready for
 * the caller. The thread stays in Session::Run, which calls Decode again after a failure; Decode
 * fetches pictures, waits until each is due and passes it to Show, which publishes it for
 * TakePicture. The reader's methods only change the clock and flags under the mutex and wake the
 * thread where it has to react. Seeking and decoding stay with the thread, because the decoder
 * belongs to it.
 */
#include "Core/Imaging/VideoReader.h"

#include "Core/Concurrency/Background.h"
#include "Core/Imaging/VideoDecoder.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <vector>

namespace Core::Imaging {

using Types::Ref;

namespace {

using Clock = std::chrono::steady_clock;

constexpr auto RetryInterval = std::chrono::seconds(2);
// A movie this far behind its clock leaps instead of decoding its way forward. Seconds.
constexpr double LongestDelay = 10;
// A picture is late once others should have followed it. Seconds.
constexpr double LateAfter = 0.1;

// The slash at the end counts: IsCamera looks for another one behind it, which would lead to a
// different folder.
constexpr std::string_view CameraFolder = "/dev/v4l/by-id/";

/// Whether the project may open it as a camera: nothing but a device below the folder.
bool IsCamera(const std::string& path) {
    std::error_code error;
    return path.starts_with(CameraFolder) && path.find('/', CameraFolder.size()) == path.npos &&
           !path.ends_with("/..") && std::filesystem::is_character_file(path, error);
}

bool IsRegularFile(const std::string& path) {
    std::error_code error;
    return std::filesystem::is_regular_file(path, error);
}

} // namespace

// Held by the reader and by the thread together, so that it lasts until the later of them lets go.
class VideoReader::Session {
  public:
    Session(Source source, const String& path, const Types::Uuid& identifier, uint32_t width, uint32_t height)
        : source_(source)
        , path_(path.ToNative())
        , identifier_(identifier)
        , width_(width)
        , height_(height) {}

    /// The thread.
    void Run() {
        while (!cancelled_) {
            bool hadPictures = Decode();
            // A camera may come back. A movie that can't be opened or shows nothing stays dark.
            if (source_ != Source::Camera && !hadPictures) return;
            std::unique_lock lock(mutex_);
            // The condition lets a cancellation end the pause early, while a wake-up from Play or
            // Rewind doesn't shorten it.
            changed_.wait_for(lock, RetryInterval, [this] { return cancelled_.load(); });
        }
    }

    // The flag is atomic for those who read it without the mutex. It is still set under it, or the
    // thread could test it, miss the notification and then go to sleep.
    void Cancel() {
        std::lock_guard lock(mutex_);
        cancelled_ = true;
        changed_.notify_all();
    }

    void Play() {
        std::lock_guard lock(mutex_);
        // A second call would move resumedAt_ forward and lose the time played since the first.
        if (isPlaying_) return;
        isPlaying_ = true;
        resumedAt_ = Clock::now();
        changed_.notify_all();
    }

    void Pause() {
        std::lock_guard lock(mutex_);
        // Before isPlaying_ changes, since GetPosition adds the running time only while playing.
        // With 3 seconds played before and 2 since resuming, 5 are kept.
        played_ = GetPosition();
        isPlaying_ = false;
    }

    // Sets the clock back at once and leaves the seeking to Decode.
    void Rewind() {
        if (source_ != Source::Movie) return;
        std::lock_guard lock(mutex_);
        Restart();
        isRewound_ = true;
        changed_.notify_all();
    }

    // A picture that isn't taken in time is replaced by the next, so a slow caller gets the latest
    // one.
    Ref<Image> TakePicture() {
        std::lock_guard lock(mutex_);
        return std::move(picture_);
    }

  private:
    /// Until the source fails or the reader goes. False when it never gave a picture.
    bool Decode() {
        // Checked before each opening, as the path may lead to something else by the next attempt.
        // A pattern's path names no file and isn't checked.
        if (source_ == Source::Movie ? !IsRegularFile(path_) : source_ == Source::Camera && !IsCamera(path_)) {
            return false;
        }
        VideoDecoder decoder(cancelled_);
        if (!decoder.Open(VideoDecoder::Format(source_), path_)) return false;
        bool hasPictures = false;
        bool isShownAnyway = true; // the first one, and the first after each leap
        bool isFirstOfPass = true;
        double last = 0, step = 0; // of the pictures' times
        while (!cancelled_) {
            // Without the mutex, so that the caller never waits for decoding.
            std::optional<double> time = decoder.Next();
            std::unique_lock lock(mutex_);
            // First of all, because the picture just decoded belongs to the old position.
            if (isRewound_) {
                isRewound_ = false;
                lock.unlock();
                if (!decoder.Seek(0)) return hasPictures;
                isShownAnyway = isFirstOfPass = true;
                continue;
            }
            if (!time) {
                // A pass without a single picture ends here, or an empty movie would start over
                // endlessly.
                if (source_ != Source::Movie || isFirstOfPass) return hasPictures;
                // The last picture stays as long as the one before it did. At 25 pictures a second
                // with the last at 9.96, the movie starts again at 10.
                if (!WaitUntilDue(lock, last + step)) continue;
                Restart();
                lock.unlock();
                if (!decoder.Seek(0)) return hasPictures;
                isFirstOfPass = true;
                continue;
            }
            // Times may jump or run backwards, hence the limits.
            if (!isFirstOfPass) step = std::clamp(*time - last, 0.0, 1.0);
            last = *time;
            isFirstOfPass = false;
            // The pictures shown anyway don't wait, so that even a paused reader has something to
            // show.
            if (!isShownAnyway && !WaitUntilDue(lock, *time)) continue;
            double delay = source_ == Source::Movie ? GetPosition() - *time : 0;
            lock.unlock();
            // At position 32 with a picture for 20, the delay is 12 and the movie leaps to 32. It
            // may land on an earlier picture that is late again; showing that one anyway keeps
            // leaps from following each other with nothing shown.
            if (!isShownAnyway && delay > LongestDelay) {
                if (!decoder.Seek(*time + delay)) return hasPictures;
                isShownAnyway = true;
                continue;
            }
            // Late pictures are decoded, since later ones may build on them, but not scaled. That
            // is how the movie catches up.
            if (!isShownAnyway && delay > LateAfter) continue;
            isShownAnyway = false;
            hasPictures |= Show(decoder);
        }
        return hasPictures;
    }

    /// False when something else came in between.
    bool WaitUntilDue(std::unique_lock<std::mutex>& lock, double time) {
        for (;;) {
            if (cancelled_ || isRewound_) return false;
            if (!isPlaying_) {
                // Gives up the mutex while waiting. Play, Rewind and Cancel end it.
                changed_.wait(lock);
                continue;
            }
            double wait = source_ == Source::Movie ? time - GetPosition() : 0;
            if (wait <= 0) return true;
            // Pause doesn't wake the thread. It looks again after a second at the latest and then
            // finds the clock standing still.
            changed_.wait_for(lock, std::chrono::duration<double>(std::min(wait, 1.0)));
        }
    }

    bool Show(VideoDecoder& decoder) {
        // Only a picture that nobody else holds any more may be written.
        auto at = std::ranges::find_if(pool_, [](auto& image) { return image->GetReferenceCount() == 1; });
        if (at == pool_.end()) {
            Ref<Image> image = Image::Create(identifier_, width_, height_, false);
            if (!image) return false;
            at = pool_.insert(pool_.end(), image);
        }
        // Giving one back orders what the others did with theirs before what follows.
        { Ref<Image> probe = *at; }
        Ref<Image> image = *at;
        if (!decoder.CopyTo(*image)) return false;
        // The pool's images share one identifier, so their revisions have to tell the pictures
        // apart. With two images in turn, the first goes from 1 to 3 because the second had 2.
        ++revision_;
        while (image->GetRevision() != revision_) image->AdvanceRevision();
        std::lock_guard lock(mutex_);
        // A Rewind during the scaling has made this picture outdated.
        if (!isRewound_) picture_ = image;
        return true;
    }

    // With the mutex held.
    double GetPosition() const {
        return played_ + (isPlaying_ ? std::chrono::duration<double>(Clock::now() - resumedAt_).count() : 0);
    }
    // Leaves isPlaying_ alone: a paused movie stays paused at 0, and Play sets resumedAt_ anew.
    void Restart() {
        played_ = 0;
        resumedAt_ = Clock::now();
    }

    const Source source_;
    const std::string path_;
    const Types::Uuid identifier_;
    const uint32_t width_, height_;
    std::atomic<bool> cancelled_ = false;

    // The thread's own.
    std::vector<Ref<Image>> pool_;
    uint32_t revision_ = 0;

    // Guards the fields below; those above are constant, atomic or used by the thread alone.
    std::mutex mutex_;
    std::condition_variable changed_;
    bool isPlaying_ = false;
    bool isRewound_ = false;
    double played_ = 0; // seconds, up to the last pause
    Clock::time_point resumedAt_;
    Ref<Image> picture_;
};

std::vector<VideoReader::Camera> VideoReader::FindCameras() {
    namespace fs = std::filesystem;
    std::vector<Camera> cameras;
    std::error_code error;
    // A missing folder sets the error and gives an empty list.
    for (fs::directory_iterator entry(CameraFolder, error), end; !error && entry != end; entry.increment(error)) {
        const fs::path& path = entry->path();
        // The other devices of a camera tell about its pictures.
        if (!path.native().ends_with("-video-index0")) continue;
        std::error_code ignored;
        // The entry is a link to a device such as video0, under whose name the system keeps the
        // camera's readable name. If either can't be read, the entry's file name serves.
        const fs::path device = fs::read_symlink(path, ignored).filename();
        std::string name;
        std::getline(std::ifstream("/sys/class/video4linux" / device / "name"), name);
        if (name.empty()) name = path.filename();
        cameras.push_back({String::FromNative(path.native()), String::FromNative(name)});
    }
    // A folder lists its entries in no fixed order.
    std::ranges::sort(cameras, [](const Camera& a, const Camera& b) { return a.path.Compare(b.path) < 0; });
    return cameras;
}

VideoReader::VideoReader(Source source, const String& path, const Types::Uuid& identifier, uint32_t width,
                         uint32_t height)
    : session_(std::make_shared<Session>(source, path, identifier, width, height)) {
    // The thread gets its own share of the session and never touches the reader, which may be gone
    // before it ends.
    Concurrency::RunInBackground("Video", [session = session_] { session->Run(); });
}

VideoReader::~VideoReader() {
    // Doesn't wait for the thread, which ends by itself once it notices.
    session_->Cancel();
}

void VideoReader::Play() {
    session_->Play();
}
void VideoReader::Pause() {
    session_->Pause();
}
void VideoReader::Rewind() {
    session_->Rewind();
}
Ref<Image> VideoReader::TakePicture() {
    return session_->TakePicture();
}

} // namespace Core::Imaging
