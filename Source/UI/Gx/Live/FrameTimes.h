#pragma once

#include "UI/Gx/Drawing/CommandBuffer.h"
#include "UI/Gx/Drawing/PictureSize.h"

#include <array>

namespace UI::Gx {

/// What a lit picture has behind it when the graphics card passes a mark of its timer.
enum class FrameMark : uint32_t {
    Start,
    Preparation, ///< what all views share: shadows, and what the lamps project
    Mirrors,
    Surfaces, ///< with the light on them
    Haze,
    TransparentBodies,
    End
};
constexpr uint32_t FrameMarkCount = uint32_t(FrameMark::End) + 1;

/// How long the graphics card took for a view's last pictures. It is asked two pictures later, so that nobody waits.
class FrameTimes final {
  public:
    using Results = Timer::Results;

    /// Something else keeps the machine busy, like a dialog that opens: the next pictures' times say nothing about
    /// them. From any thread.
    static void Disturb() { ++disturbances_; }

    /// Before anything of the picture is submitted.
    void Begin(Device& device);
    void Mark(CommandBuffer& commandBuffer, FrameMark mark);
    /// With the last buffer of the picture, which this submits.
    void End(CommandBuffer& commandBuffer, PictureSize size);

    /// What a picture of the size takes, judged by the slowest of the last eight; without what all views share.
    double GetSeconds(PictureSize size) const { return std::ranges::max(secondsPerPixel_) * size.CountPixels(); }
    /// Of the picture before the last but one; all 0 at first.
    const Results& GetLast() const { return last_; }

  private:
    static inline std::atomic<uint32_t> disturbances_ = 0;

    static constexpr uint32_t TimerCount = 3;
    std::array<Core::Types::Ref<Timer>, TimerCount> timers_;
    std::array<PictureSize, TimerCount> sizes_; // of their pictures
    size_t current_ = 0;
    Results last_ = {};
    std::array<double, 8> secondsPerPixel_ = {};
    size_t next_ = 0;
    uint32_t knownDisturbances_ = 0, ignoredCount_ = 0;
};

/// Pictures drawn in a second.
class FrameRate final {
  public:
    /// For every picture; milliseconds on any clock.
    void Count(uint32_t time);
    uint32_t Get() const;

  private:
    static constexpr uint32_t SlotTime = 300;
    std::array<uint32_t, 5> counts_ = {}; // the last slot isn't over
    uint32_t slot_ = 0;
};

} // namespace UI::Gx
