/*
 * Checks drags that outgrow the screen. StoreCursorPosition holds the cursor near one place while
 * the view goes on getting positions as if it moved freely, and RestoreCursorPosition puts it back
 * where the button went down. The first two tests need a server with a moving pointer and are
 * skipped without one; the third only asks for the drag threshold.
 */
#include "Core/Windows/Window.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;

namespace {

class View final : public Window {
  public:
    void OnMouse(Event&, MouseEvent kind, const Vector2i& position, const Vector2f&, uint32_t) override {
        last = position;
        if (kind == MouseEvent::LeftDown && pressed) pressed();
    }
    Vector2i last;
    std::function<void()> pressed;
};

} // namespace

TEST(PointerTest, ADragGoesOnWithoutEnd) {
    WindowDriver& driver = WindowDriver::Get();
    if (!driver.HasServer()) GTEST_SKIP() << "takes a pointer that moves";
    View* view = Window::Create(std::make_unique<View>(), WindowHandle(), u"View"_s, 0, 100, 100, 400, 300);
    view->Show();
    driver.MoveTo(view->ClientToScreen({200, 150}));
    driver.PressButton();
    view->StoreCursorPosition();
    Vector2i anchor = Window::GetCursorPosition();
    for (int i = 0; i < 100; ++i) driver.MoveBy({20, -4}); // far beyond the screen's edge
    Vector2i cursor = Window::GetCursorPosition();
    EXPECT_NEAR(cursor.x, anchor.x, 15);
    EXPECT_NEAR(cursor.y, anchor.y, 15);
    // A hundred moves of 20 and -4 add up to 2000 and -400, counted from the press, though the
    // cursor itself has stayed by its anchor.
    EXPECT_EQ(view->last, (Vector2i{200 + 2000, 150 - 400}));
    view->RestoreCursorPosition();
    EXPECT_EQ(Window::GetCursorPosition(), anchor);
    driver.ReleaseButton();
    EXPECT_EQ(view->last, (Vector2i{200, 150}));
    view->Destroy();
}

TEST(PointerTest, TheCursorReturnsToWhereItWasPressed) {
    WindowDriver& driver = WindowDriver::Get();
    if (!driver.HasServer()) GTEST_SKIP() << "takes a pointer that moves";
    View* view = Window::Create(std::make_unique<View>(), WindowHandle(), u"View"_s, 0, 100, 100, 400, 300);
    view->Show();
    const Vector2i press = view->ClientToScreen({200, 150});
    // The program is busy while the mouse goes on.
    view->pressed = [&] {
        Window::SetCursorPosition(press + Vector2i{90, 0});
        view->StoreCursorPosition();
    };
    driver.MoveTo(press);
    driver.PressButton();
    driver.MoveBy({20, 0});
    // 200 at the press, 90 that went by before the position was stored, and 20 after it: none of
    // the way may be lost.
    EXPECT_EQ(view->last, (Vector2i{310, 150}));
    view->RestoreCursorPosition();
    EXPECT_EQ(Window::GetCursorPosition(), press);
    driver.ReleaseButton();
    view->Destroy();
}

TEST(PointerTest, SmallMovesAreNoDrag) {
    WindowDriver::Get();
    View* view = Window::Create(std::make_unique<View>(), WindowHandle(), u"View"_s, 0, 100, 100, 400, 300);
    // At a scale of 1.5 this is 6: a move of 6 is still no drag, one of 7 is.
    int32_t threshold = int32_t(4 * view->GetDpiScale());
    EXPECT_FALSE(view->IsBeyondDragThreshold({threshold, -threshold}));
    EXPECT_TRUE(view->IsBeyondDragThreshold({0, -threshold - 1}));
    view->Destroy();
}
