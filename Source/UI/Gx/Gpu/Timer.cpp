/*
 * Times a frame on both sides: a steady clock for the processor, and timestamp queries that the
 * card fills in when it gets to them. Begin, further marks, End and Read follow in that order, and
 * a result can be fetched once. Reading blocks until the card has passed the marks, so reading
 * straight after End stalls the processor.
 */
#include "UI/Gx/Gpu/Timer.h"

#include "UI/Gx/Gpu/OpenGl.h"

#include <algorithm>
#include <limits>

namespace UI::Gx::Gpu {

Timer::Timer(Device& device)
    : device_(&device) {
    Device::Scope scope(device);
    glCreateQueries(GL_TIMESTAMP, MarkCount, queries_);
}

Timer::~Timer() {
    for (uint32_t query : queries_) device_->Release(Device::ObjectKind::Query, query);
}

void Timer::Begin() {
    start_ = std::chrono::steady_clock::now();
    ended_ = false;
    // Must come before Mark(0), which sets its own flag again. Marks set before Begin are
    // forgotten.
    std::ranges::fill(marked_, false);
    Mark(0);
}

void Timer::Mark(uint32_t index) {
    Device::Scope scope(*device_);
    glQueryCounter(queries_[index], GL_TIMESTAMP);
    marked_[index] = true;
}

void Timer::End() {
    processorTime_ = std::chrono::duration<double>(std::chrono::steady_clock::now() - start_).count();
    ended_ = true;
}

bool Timer::Read(Results& results) {
    if (!ended_) return false;
    ended_ = false;
    results.processorTime = processorTime_;
    Device::Scope scope(*device_);
    GLint64 first = 0, previous = 0;
    for (uint32_t i = 0; i < MarkCount; ++i) {
        results.sinceFirst[i] = results.sincePrevious[i] = std::numeric_limits<double>::quiet_NaN();
        if (!marked_[i]) continue;
        GLint64 time;
        glGetQueryObjecti64v(queries_[i], GL_QUERY_RESULT, &time);
        // Unset marks are skipped, so the previous one is the nearest lower index that was set.
        // With mark 0 at 1 ms, mark 2 at 4 ms and mark 3 at 6 ms, mark 3 gets 0.005 since the
        // first and 0.002 since the previous.
        if (i == 0) first = previous = time;
        results.sinceFirst[i] = double(time - first) * 1e-9;
        results.sincePrevious[i] = double(time - previous) * 1e-9;
        previous = time;
    }
    return true;
}

} // namespace UI::Gx::Gpu
