/*
 * Lets a render thread and an input thread compete for a gate that admits one of them at a time.
 * The renderer takes the gate again as soon as it has left it, and the tests count its finished
 * frames to see how long input waits, how waiting events share frames and whether a released gate
 * lets frames through.
 */
#include "Core/Concurrency/ViewGate.h"

#include <gtest/gtest.h>

#include <atomic>
#include <latch>
#include <thread>

using Core::Concurrency::ViewGate;

namespace {

/// Draws frames without a pause between them.
class Renderer {
  public:
    explicit Renderer(ViewGate& gate, std::chrono::milliseconds length = std::chrono::milliseconds(1))
        : thread_([this, &gate, length] {
            while (!stop_) {
                ViewGate::Frame frame(gate);
                // Set and cleared while the frame holds the gate, so whoever holds the gate for
                // input must find it false.
                inside = true;
                std::this_thread::sleep_for(length);
                inside = false;
                ++frames;
            }
        }) {
        while (frames == 0) std::this_thread::yield();
    }
    // The thread must not be waiting for a gate that the caller still holds, or join would not
    // return.
    ~Renderer() {
        stop_ = true;
        thread_.join();
    }
    // The frame under way counts too, so the wait for one frame may be shorter than a frame.
    void WaitForFrames(int count) {
        for (int end = frames + count; frames < end;) std::this_thread::yield();
    }

    std::atomic<int> frames = 0;
    std::atomic<bool> inside = false;

  private:
    std::atomic<bool> stop_ = false;
    // Declared last, so that the counters and flags exist before the thread starts to use them.
    std::thread thread_;
};

} // namespace

// A plain mutex lets a renderer like this one pass again and again before anybody else.
TEST(ViewGateTest, InputWaitsForAboutOneFrame) {
    ViewGate gate;
    Renderer renderer(gate);
    constexpr int Events = 200;
    int framesWaited = 0;
    for (int i = 0; i < Events; ++i) {
        int before = renderer.frames;
        {
            ViewGate::Input input(gate);
            framesWaited += renderer.frames - before;
            // A second input on the same thread must pass at once, since the thread would
            // otherwise wait for itself.
            ViewGate::Input nested(gate);
            EXPECT_FALSE(renderer.inside);
        }
        // Lets the renderer get in between, so that the next event meets it at work again.
        renderer.WaitForFrames(1);
    }
    EXPECT_LE(framesWaited, 2 * Events);
}

TEST(ViewGateTest, EventsThatQueuedUpShareOneFrame) {
    ViewGate gate;
    // If each event waited for a frame of its own, 40 events would take about 40 frames. Fewer
    // than 20 shows that they pass in groups.
    Renderer renderer(gate, std::chrono::milliseconds(64));
    constexpr int Events = 40;
    int before = renderer.frames;
    for (int i = 0; i < Events; ++i) {
        { ViewGate::Input input(gate); }
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    EXPECT_LT(renderer.frames - before, Events / 2);
}

TEST(ViewGateTest, FramesGoOnDuringModalLoops) {
    ViewGate gate;
    Renderer renderer(gate);
    ViewGate::Input outer(gate);
    ViewGate::Input inner(gate);
    {
        // Gives up both levels of input at once and takes them back at the end of the block.
        ViewGate::Released dialog(gate);
        EXPECT_FALSE(gate.IsHeldByThisThread());
        renderer.WaitForFrames(3);
    }
    EXPECT_TRUE(gate.IsHeldByThisThread());
    EXPECT_FALSE(renderer.inside);
    int frames = renderer.frames;
    // Long enough for several frames of 1 ms, had the gate stayed open.
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(renderer.frames, frames);
}
