/*
 * Checks that a window drawn by a thread of its own and the input of the main thread take turns at
 * the ViewGate. The thread's Tick takes a frame of the gate and has the view draw; the view counts
 * its pictures and notes whether a mouse event ever came in between. The tests then change colour,
 * size or input and watch these counters.
 */
#include "Core/Windows/GxWindow.h"

#include "Core/Concurrency/ViewGate.h"
#include "Core/WindowThread.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Core;
using namespace Core::Windows;
using Concurrency::ViewGate;

namespace {

/// Fills itself with one colour after the other.
class View final : public GxWindow {
  public:
    View()
        : GxWindow(0) {}

    void Render() override {
        // Stays set through the pause below, so that a mouse event let in anywhere within the
        // frame is noticed by OnMouse.
        rendering = true;
        image_.format = FrameImage::Rgba;
        image_.width = GetWidth();
        image_.height = GetHeight();
        image_.pixels.assign(size_t(image_.width) * image_.height * 4, 0);
        for (size_t i = 0; i < image_.pixels.size(); i += 4) image_.pixels[i] = red;
        Present(image_);
        std::this_thread::sleep_for(std::chrono::milliseconds(5)); // as long as the pause between two frames
        ++frames;
        rendering = false;
    }
    void OnMouse(Event&, MouseEvent kind, const Vector2i&, const Vector2f&, uint32_t) override {
        // Stays set: one event during a frame, or without the gate held, is enough to fail the
        // test.
        disturbed = disturbed || rendering || !ViewGate::Get().IsHeldByThisThread();
        if (kind == MouseEvent::LeftDown) framesAtPress = frames;
    }

    std::atomic<uint8_t> red = 200;
    std::atomic<bool> rendering = false;
    std::atomic<int> frames = 0;
    int framesAtPress = 0;
    bool disturbed = false;

  private:
    FrameImage image_;
};

class GxWindowTest : public testing::Test {
  protected:
    GxWindowTest() {
        main = Window::Create(std::make_unique<Window>(), WindowHandle(), u"Main"_s, 0, 100, 100, 400, 300);
        main->Show();
        main->BringToTop();
        view = Window::CreateOnThread(std::make_unique<View>(), &thread, *main, String(),
                                      Window::Child | Window::Borderless | Window::NoErase);
        view->Move(50, 50, 200, 100);
        driver.Settle();
        // Tick uses view, so the thread may start only once view is set.
        thread.Start();
    }
    ~GxWindowTest() override {
        // The thread must have ended before the window that it draws in is destroyed.
        thread.Join();
        main->Destroy();
    }

    void Tick() {
        ViewGate::Frame frame;
        view->RenderFrame();
    }

    WindowDriver& driver = WindowDriver::Get();
    WindowThread thread{u"Simulator views"_s, 200, [this] { Tick(); }};
    Window* main;
    View* view;
};

} // namespace

TEST_F(GxWindowTest, ShowsPicturesBehindADialog) {
    EXPECT_TRUE(driver.WaitFor([&] { return view->frames > 0; }));
    EXPECT_EQ(driver.GetPixel(*view, {199, 99}), 0xC80000);
    auto dialog = std::make_unique<Window>();
    driver.Then([&, shown = dialog.get()] {
        view->red = 100;
        int seen = view->frames;
        // The frame under way may still have the old colour. With seen at 10, frame 11 may have
        // been filled before the change, but 12 was begun after it.
        EXPECT_TRUE(driver.WaitFor([&] { return view->frames > seen + 1; }));
        EXPECT_EQ(driver.GetPixel(*view, {0, 0}), 0x640000);
        shown->EndModal();
    });
    ViewGate::Input handlerOfAView; // given up for the dialog
    Window::ShowModal(std::move(dialog), *main, u"Dialog"_s, Window::CentreOnParent, 100, 100);
    EXPECT_TRUE(ViewGate::Get().IsHeldByThisThread());
}

TEST_F(GxWindowTest, InputComesBetweenFrames) {
    for (int i = 0; i < 30; ++i) {
        driver.MoveTo(view->ClientToScreen({i, i}));
        int before = view->frames;
        driver.PressButton();
        driver.ReleaseButton();
        if (!driver.HasServer()) {
            EXPECT_LE(view->framesAtPress - before, 2);
        }
        // Widths run from 200 to 229, and the last one must hold although the view draws
        // meanwhile.
        view->Move(50, 50, 200 + i, 100);
    }
    EXPECT_FALSE(view->disturbed);
    driver.Settle();
    EXPECT_EQ(view->GetWidth(), 229);
}

TEST_F(GxWindowTest, DrawsNothingWithoutASize) {
    view->Move(0, 0, 0, 0);
    driver.Settle();
    int before = view->frames;
    thread.Tick();
    thread.Tick();
    EXPECT_EQ(view->frames, before);
}
