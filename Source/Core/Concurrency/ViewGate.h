#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>
#include <utility>

namespace Core::Concurrency {

/// Keeps frames and input apart: no event of a 3-D view changes what a frame is reading. The outermost of all locks.
/// A frame lets waiting input go first, so input waits for one frame at most, which a plain mutex doesn't promise when
/// frames follow each other closely. Whoever holds the gate may enter again.
class ViewGate {
  public:
    /// The one gate of all views.
    static ViewGate& Get();

    /// Held while a view handles an event.
    class Input {
      public:
        explicit Input(ViewGate& gate = Get())
            : gate_(gate) {
            gate_.EnterInput();
        }
        Input(const Input&) = delete;
        ~Input() { gate_.Leave(); }

      private:
        ViewGate& gate_;
    };

    /// Held for the whole length of a frame. One thread draws frames.
    class Frame {
      public:
        explicit Frame(ViewGate& gate = Get())
            : gate_(gate) {
            gate_.EnterFrame();
        }
        Frame(const Frame&) = delete;
        ~Frame() { gate_.LeaveFrame(); }

      private:
        ViewGate& gate_;
    };

    /// Around a modal loop: gives up the gate however often this thread has entered it, and takes it back as often.
    class Released {
      public:
        explicit Released(ViewGate& gate = Get())
            : gate_(gate)
            , depth_(gate.Release()) {}
        Released(const Released&) = delete;
        ~Released() { gate_.Restore(depth_); }

      private:
        ViewGate& gate_;
        uint32_t depth_;
    };

    bool IsHeldByThisThread() const;

  private:
    void EnterInput();
    void EnterFrame();
    void LetInputPass(std::unique_lock<std::mutex>& lock);
    void LeaveFrame();
    void Leave();
    uint32_t Release();
    void Restore(uint32_t depth);

    mutable std::mutex lock_;
    std::condition_variable changed_;
    std::thread::id owner_;
    uint32_t depth_ = 0;
    std::atomic<uint32_t> waitingInputs_ = 0;
    uint32_t inputs_ = 0; ///< that had the gate until now
    bool frameOverdue_ = false;
    std::chrono::steady_clock::time_point frameBegan_;
    std::chrono::steady_clock::duration frameLength_{};
};

} // namespace Core::Concurrency
