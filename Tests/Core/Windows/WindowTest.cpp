/*
 * Drives real windows with synthetic input and checks which events reach the handlers, and how
 * size, position and DPI behave. The fixture opens a parent window for each test, and AddChild()
 * puts a Listener into it that writes every handled event as a line of text into the fixture's
 * list. Tests then compare the whole list, so a missing, additional or misplaced event fails them.
 * Requests to the window system take effect later, which is why Settle() or WaitFor() stands
 * between many actions and their checks.
 */
#include "Core/Windows/Window.h"

#include "Core/Windows/DpiFont.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;

namespace {

using Events = std::vector<std::string>;

/// Writes down what it hears of.
class Listener final : public Window {
  public:
    // The list is held by reference and written to even in the destructor, so it must outlive the
    // listener. The fixture sees to that by destroying the parent window in TearDown(), before its
    // members go.
    explicit Listener(Events& events, bool creatable = true)
        : events_(events)
        , creatable_(creatable) {}
    ~Listener() override { events_.push_back("deleted"); }

    // Returning false refuses the window, and Create() then gives null.
    bool OnCreate(Event&) override { return creatable_; }
    void OnDestroy(Event&) override { events_.push_back("destroyed"); }
    void OnTimer(Event&, uint32_t timer) override {
        // Stopped at the first ring, so that a second entry for the same timer would show that
        // stopping failed.
        StopTimer(timer);
        events_.push_back("timer " + std::to_string(timer));
    }
    void OnMouse(Event&, MouseEvent kind, const Vector2i& position, const Vector2f& wheel,
                 uint32_t modifiers) override {
        // Moves are left out, as their number depends on how the pointer gets to its target.
        if (kind == MouseEvent::Move) return;
        events_.push_back("mouse " + std::to_string(int(kind)) + " at " + std::to_string(position.x) + "," +
                          std::to_string(position.y) + (modifiers ? " with " + std::to_string(modifiers) : ""));
        // Added to the entry just written, so a turn of the wheel remains one event.
        if (wheel.y != 0) events_.back() += " by " + std::to_string(int(wheel.y));
        if (closeOn == kind) {
            // Posted before the window goes, this callback must be dropped with it; otherwise "too
            // late" would appear in the list. No member is touched after Destroy(), which ends in
            // the listener's deletion.
            PostCallback([this] { events_.push_back("too late"); });
            Destroy();
        }
    }
    void OnContextMenu(Event&, const Vector2i& position) override {
        events_.push_back("menu at " + std::to_string(position.x) + "," + std::to_string(position.y));
    }
    void OnKey(Event& event, uint32_t key, bool down, uint32_t modifiers) override {
        events_.push_back((down ? "key " : "up ") + std::to_string(key) + "/" + std::to_string(modifiers));
    }
    void OnChar(Event&, char16_t character) override { events_.push_back(std::string("char ") + char(character)); }

    // While empty it equals no event, so the listener stays open by default.
    std::optional<MouseEvent> closeOn;

  private:
    Events& events_;
    bool creatable_;
};

class WindowTest : public testing::Test {
  protected:
    void SetUp() override {
        window = Window::Create(std::make_unique<Window>(), WindowHandle(), u"Window"_s, 0, 200, 150, 400, 300);
        window->Show();
        window->BringToTop();
        driver.Settle();
    }
    void TearDown() override { window->Destroy(); }

    // The child sits at 50,40 in the parent, so positions relative to the parent would differ
    // visibly from its own. It takes the focus to receive the keys. The window system side owns
    // it; the pointer is good until the window is destroyed.
    Listener* AddChild() {
        auto* child = Window::Create(std::make_unique<Listener>(events), *window, String(), Window::Child);
        child->Move(50, 40, 200, 100);
        child->SetFocus();
        return child;
    }

    WindowDriver& driver = WindowDriver::Get();
    Window* window = nullptr;
    Events events;
};

} // namespace

TEST_F(WindowTest, MouseEventsHaveClientPositions) {
    Listener* child = AddChild();
    driver.DoubleClick(*child, {30, 20});
    driver.HoldKey("Control_L", true);
    driver.Click(*child, {7, 8}, 2);
    driver.HoldKey("Control_L", false);
    driver.Click(*child, {9, 10}, 3);
    driver.TurnWheel(-1);
    // Holding Control reports key events of its own, which don't matter here.
    std::erase_if(events, [](const std::string& event) { return event.starts_with("key") || event.starts_with("up"); });
    // A double click arrives as down (0), up (2), double (1) and up (2). Control shows as modifier
    // 4, the menu follows the release of the right button, and one wheel step of -1 is reported as
    // -2 at the place of the last click.
    EXPECT_EQ(events, (Events{"mouse 0 at 30,20", "mouse 2 at 30,20", "mouse 1 at 30,20", "mouse 2 at 30,20",
                              "mouse 3 at 7,8 with 4", "mouse 4 at 7,8 with 4", "mouse 5 at 9,10", "mouse 6 at 9,10",
                              "menu at 9,10", "mouse 9 at 9,10 by -2"}));
}

TEST_F(WindowTest, KeysHaveCodesOfTheirOwn) {
    AddChild();
    driver.Press("a");
    driver.Press("F5");
    driver.Press("Tab");
    driver.Press("Delete", Window::Shift);
    // A pressed Shift counts among the modifiers of its own key on some systems and not on others.
    std::erase_if(events, [](const std::string& event) { return event.find(" 1/") != std::string::npos; });
    // Passes whether or not Tab also arrives as a character.
    std::erase(events, "char \t");
    EXPECT_EQ(events, (Events{"key 0/0", "char a", "up 0/0", "key 132/0", "up 132/0", "key 9/0", "up 9/0", "key 127/1",
                              "up 127/1"}));
}

TEST_F(WindowTest, AWindowMayBeRefused) {
    EXPECT_EQ(Window::Create(std::make_unique<Listener>(events, false), *window, String(), Window::Child), nullptr);
    // Even a refused window is destroyed and deleted by Create(), so the caller has nothing to
    // release.
    EXPECT_EQ(events, (Events{"destroyed", "deleted"}));
}

TEST_F(WindowTest, AWindowMayDestroyItselfInAHandler) {
    Listener* child = AddChild();
    child->closeOn = MouseEvent::LeftDown;
    driver.Click(*child);
    // The release of the button finds no window any more and leaves no entry.
    EXPECT_EQ(events, (Events{"mouse 0 at 5,5", "destroyed", "deleted"}));
}

TEST_F(WindowTest, TimersRingUntilStopped) {
    Listener* child = AddChild();
    child->StartTimer(7, 1);
    child->StartTimer(8, 1000000);
    driver.WaitFor([&] { return !events.empty(); });
    // Gives timer 7 the time to ring again if it were still running. Timer 8 is set too far ahead
    // to ring during the test.
    driver.Settle();
    EXPECT_EQ(events, (Events{"timer 7"}));
}

TEST_F(WindowTest, PlacesSurviveFullScreen) {
    WindowPlacement before = window->GetBounds();
    EXPECT_EQ(before.state, WindowPlacement::Normal);
    window->SetFullScreen(true);
    // The second call must neither switch back nor replace the remembered normal bounds with those
    // of the full screen.
    window->SetFullScreen(true);
    driver.Settle();
    Vector2i fullSize = window->GetClientSize();
    EXPECT_EQ(window->ClientToScreen({}), Vector2i());
    EXPECT_GT(fullSize.x, 1000);
    WindowPlacement full = window->GetBounds();
    EXPECT_EQ(full.state, WindowPlacement::FullScreen);
    // In full screen the bounds are still the normal ones, so a saved placement knows where to
    // return to.
    EXPECT_EQ(full.bounds, before.bounds);
    window->SetFullScreen(false);
    driver.Settle();
    EXPECT_EQ(window->GetBounds().bounds, before.bounds);
    // A saved placement alone must bring the full screen back.
    window->SetBounds(full);
    driver.Settle();
    EXPECT_EQ(window->GetClientSize(), fullSize);
}

TEST_F(WindowTest, WindowsStayOnTheScreen) {
    struct {
        // Edges, not sizes: left, top, right, bottom. In the second case the window moves by 50
        // and 80 and keeps its 400 by 300.
        Rect bounds, expected;
    } cases[] = {
        {{300, 200, 700, 500}, {300, 200, 700, 500}},
        {{-50, -80, 350, 220}, {0, 0, 400, 300}},
        {{-50, 100, 9000, 400}, {0, 100, 9050, 400}}, // too wide: the left edge stays
    };
    for (const auto& test : cases) {
        window->SetBounds({test.bounds, WindowPlacement::Normal});
        EXPECT_EQ(window->GetBounds().bounds, test.expected);
    }
}

TEST_F(WindowTest, GrowsToItsMinimumSizeOnly) {
    Vector2i size = window->GetClientSize();
    // The width of 100 is below the present one and must not shrink the window; only the height
    // grows, by 50.
    window->SetMinimumSizeFunction([&] { return Vector2i{100, size.y + 50}; });
    EXPECT_EQ(window->GetClientSize(), (Vector2i{size.x, size.y + 50}));
    // What can't be seen as a whole may be made small enough for it.
    window->SetMinimumSizeFunction([] { return Vector2i{100, 9000}; });
    EXPECT_LT(window->GetClientSize().y, 2000);
}

TEST_F(WindowTest, FollowsTheScreensDpi) {
    if (driver.GetScreens().size() < 2) GTEST_SKIP() << "takes two screens";
    Listener* child = AddChild();
    EXPECT_EQ(child->GetDpi(), 96);
    int32_t textHeight = window->GetFont().GetHeight();
    window->SetMinimumSizeFunction([this] { return Vector2i{int32_t(100 * window->GetDpiScale()), 10}; });
    // The second screen is expected to have 144 DPI, a scale of 1.5, so 400 by 300 becomes 600 by
    // 450. The minimum, 150 by 10 there, doesn't interfere.
    window->Move(driver.GetScreens()[1] + 100, 100, 400, 300);
    driver.Settle();
    EXPECT_EQ(child->GetDpi(), 144);
    EXPECT_EQ(window->GetClientSize(), (Vector2i{600, 450}));
    // Font heights are whole numbers, hence the tolerance of one.
    EXPECT_NEAR(window->GetFont().GetHeight(), textHeight * 1.5, 1);
}
