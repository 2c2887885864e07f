/*
 * Drags from one child window to others with a simulated mouse and compares the exact list of
 * calls. Pressing the button on a Place starts the drag, which then asks the Place under the mouse
 * through QueryDrop, tells it of a drop or of leaving, and tells its source of the end. Source and
 * targets write to one events list, so the order across windows can be checked.
 */
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Window.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;

namespace {

using Events = std::vector<std::string>;

/// Starts a drag when it is pressed, and takes drops as it is told.
class Place final : public Window, public DragAndDrop::DropHandler {
  public:
    Place(std::string name, DropEffect answer, Events& events)
        : name_(std::move(name))
        , answer_(answer)
        , events_(events) {}

    // Starts the drag on the press. A second one is refused while the first runs.
    void OnMouse(Event&, MouseEvent kind, const Vector2i&, const Vector2f&, uint32_t) override {
        if (kind != MouseEvent::LeftDown) return;
        auto drag = std::make_unique<DragAndDrop>(0x54657374);
        drag->SetHandler(this);
        EXPECT_TRUE(StartDrag(std::move(drag)));
        EXPECT_FALSE(StartDrag(std::make_unique<DragAndDrop>(0)));
    }
    DropEffect QueryDrop(DragAndDrop* drag, Vector2i position, uint32_t modifiers) override {
        EXPECT_EQ(drag->GetKind(), 0x54657374u);
        askedAt.push_back(position.x);
        events_.push_back(name_ + " asked" + (modifiers & Control ? " with Control" : ""));
        return answer_;
    }
    void Drop(DragAndDrop*, Vector2i position, uint32_t) override {
        events_.push_back(name_ + " drop at " + std::to_string(position.x));
    }
    void DragLeave() override {
        events_.push_back(name_ + " left");
        if (whenLeft) whenLeft();
    }
    void OnDropped(DragAndDrop*) override { events_.push_back("dropped"); }
    void OnDragEnded(DragAndDrop*) override { events_.push_back("ended"); }

    std::vector<int32_t> askedAt;
    std::function<void()> whenLeft;

  private:
    std::string name_;
    DropEffect answer_;
    Events& events_;
};

class DragAndDropTest : public testing::Test {
  protected:
    DragAndDropTest() {
        main = Window::Create(std::make_unique<Window>(), WindowHandle(), u"Main"_s, 0, 100, 100, 600, 300);
        main->Show();
        main->BringToTop();
        // Three places, each 90 wide, stand in a row with gaps of 10. Their answers differ:
        // refused, accepted for the whole window, accepted for the asked position alone.
        source = Add("source", DropEffect::Refused, 0);
        whole = Add("whole", DropEffect::AcceptedA, 100);
        byPosition = Add("by position", DropEffect::AcceptedBHere, 200);
        // Lies over the points 10 and 20 that tests move to, so the drag has to find the Place
        // beneath its label.
        Controls::Static::Create(*whole, u"A label"_s)->Move(0, 0, 50, 50);
        driver.Settle();
    }
    ~DragAndDropTest() override { main->Destroy(); }

    Place* Add(const char* name, DropEffect answer, int32_t x) {
        Place* place = Window::Create(std::make_unique<Place>(name, answer, events), *main, String(),
                                      Window::Child | Window::Borderless);
        place->Move(x, 0, 90, 90);
        return place;
    }
    void MoveTo(Window* window, int32_t x) { driver.MoveTo(window->ClientToScreen({x, 10})); }
    // Moves by 10 to get the drag going, then forgets the calls so far, so that the lists begin
    // with the test's own moves.
    void Start() {
        MoveTo(source, 10);
        driver.PressButton();
        MoveTo(source, 20);
        events.clear();
    }

    WindowDriver& driver = WindowDriver::Get();
    Events events;
    Window* main;
    Place *source, *whole, *byPosition;
};

} // namespace

TEST_F(DragAndDropTest, AsksAgainWhereThePositionCounts) {
    Start();
    MoveTo(whole, 10);
    MoveTo(whole, 20);
    // An answer for the whole window holds, so neither the second move nor a key asks again.
    driver.Press("a");
    EXPECT_EQ(events, (Events{"source left", "whole asked"}));
    events.clear();
    MoveTo(byPosition, 10);
    MoveTo(byPosition, 20);
    // This place is asked anew on each move and each change of Control: two moves and two changes
    // make four.
    driver.HoldKey("Control_L", true);
    driver.HoldKey("Control_L", false);
    EXPECT_EQ(events, (Events{"whole left", "by position asked", "by position asked", "by position asked with Control",
                              "by position asked"}));
    events.clear();
    // The target is told of leaving last, even after its drop.
    driver.ReleaseButton();
    EXPECT_EQ(events, (Events{"by position drop at 20", "dropped", "ended", "by position left"}));
    EXPECT_TRUE(byPosition->HasFocus());
    EXPECT_FALSE(DragAndDrop::IsInProgress());
}

TEST_F(DragAndDropTest, NothingIsDroppedWhereItWasRefused) {
    Start();
    MoveTo(whole, 10);
    driver.MoveTo({5, 5}); // no window of ours
    MoveTo(source, 10);
    // A refused drop still ends the drag for the source, without Drop or OnDropped.
    driver.ReleaseButton();
    EXPECT_EQ(events, (Events{"source left", "whole asked", "whole left", "source asked", "ended", "source left"}));
}

/// A hand that lets go and moves on must not take the drop along.
TEST_F(DragAndDropTest, GoesWhereTheMouseWasWhenTheProgramIsBusy) {
    Start();
    // DragLeave runs before the next place is asked, so the cursor is already at 50 by then; the
    // question must carry the 10 of the move being handled.
    source->whenLeft = [&] { Window::SetCursorPosition(byPosition->ClientToScreen({50, 10})); };
    MoveTo(byPosition, 10);
    ASSERT_FALSE(byPosition->askedAt.empty());
    EXPECT_EQ(byPosition->askedAt[0], 10);
    driver.ReleaseButton();
}

TEST_F(DragAndDropTest, EscapeCancels) {
    Start();
    MoveTo(whole, 10);
    driver.Press("Escape");
    // The drag ended with Escape, so this release adds nothing.
    driver.ReleaseButton();
    EXPECT_EQ(events, (Events{"source left", "whole asked", "ended", "whole left"}));
}

TEST_F(DragAndDropTest, EndsWithItsSource) {
    Start();
    MoveTo(whole, 10);
    events.clear();
    // The source still hears of the end while it is being destroyed, before the target is left.
    // The release afterwards finds no drag.
    source->Destroy();
    EXPECT_EQ(events, (Events{"ended", "whole left"}));
    driver.ReleaseButton();
    EXPECT_EQ(events.size(), 2u);
}
