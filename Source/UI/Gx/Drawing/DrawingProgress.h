#pragma once

#include <functional>

namespace UI::Gx {

/// While one exists, it hears how far the thread is that made it with drawing a long picture, and may give that up.
class DrawingProgress final {
  public:
    /// Gets the share that is drawn, up to 1. Once it has said false nothing more is drawn, and the picture is useless.
    using Report = std::function<bool(float)>;

    explicit DrawingProgress(const Report& report)
        : report_(report) {
        current_ = this;
    }
    DrawingProgress(const DrawingProgress&) = delete;
    ~DrawingProgress() { current_ = nullptr; }

    /// Null on threads where nobody waits.
    static DrawingProgress* GetCurrent() { return current_; }

    /// The picture takes so many submissions of about the same length.
    void SetPartCount(size_t count) { partCount_ = count; }
    void Reach(float shareOfPart) {
        if (shareOfPart < last_) ++part_;
        last_ = shareOfPart;
        isWanted_ = isWanted_ && report_((float(part_) + shareOfPart) / float(partCount_));
    }
    bool IsWanted() const { return isWanted_; }

  private:
    static inline thread_local DrawingProgress* current_ = nullptr;

    const Report& report_;
    size_t partCount_ = 1, part_ = 0;
    float last_ = 0;
    bool isWanted_ = true;
};

} // namespace UI::Gx
