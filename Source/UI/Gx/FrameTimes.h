#pragma once

#include "UI/Gx/CommandBuffer.h"

#include <array>

namespace UI::Gx {

/// How long the graphics card took for a view's last pictures. It is asked two pictures later, so that nobody waits.
class FrameTimes final {
  public:
    /// Before anything of the picture is submitted.
    void Begin(Device& device);
    /// With the last buffer of the picture, which this submits.
    void End(CommandBuffer& commandBuffer);

    /// Seconds, of the last eight.
    double GetLongest() const { return std::ranges::max(times_); }

  private:
    std::array<Core::Types::Ref<Timer>, 3> timers_;
    size_t current_ = 0;
    std::array<double, 8> times_ = {};
    size_t next_ = 0;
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
