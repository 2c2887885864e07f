#pragma once

#include "UI/Gx/Gpu/Device.h"

#include <chrono>

namespace UI::Gx::Gpu {

/// Measures one frame: what the processor took, and when the graphics card passed up to eight marks.
class Timer final : public Core::ReferenceCounted {
  public:
    static constexpr uint32_t MarkCount = 8;

    /// Seconds; NaN for marks that the frame didn't set.
    struct Results {
        double processorTime;
        double sinceFirst[MarkCount];
        double sincePrevious[MarkCount];
    };

    explicit Timer(Device& device);
    ~Timer() override;

    /// Sets mark 0.
    void Begin();
    void Mark(uint32_t index);
    void End();
    /// Waits for the marks of the last ended frame; false when there is none that hasn't been read.
    bool Read(Results& results);

  private:
    Core::Types::Ref<Device> device_;
    uint32_t queries_[MarkCount] = {};
    bool marked_[MarkCount] = {};
    std::chrono::steady_clock::time_point start_;
    double processorTime_ = 0;
    bool ended_ = false;
};

} // namespace UI::Gx::Gpu
