/*
 * Replays mouse and key input through a Navigator and checks which handler calls come out, in
 * which order and with which numbers. The handler is a recorder that writes its calls into one
 * string, so a single comparison covers kind, order and arguments. A table holds the mouse
 * gestures, each played on a fresh navigator, and a separate test changes a modifier in the middle
 * of a drag.
 */
#include "UI/Support/Navigator.h"

#include "UI/Support/Configuration.h"

#include <gtest/gtest.h>
#include <sstream>

using namespace UI::Support;
using Core::Windows::MouseEvent;
using Core::Windows::Window;

namespace {

/// Writes down what it is asked for.
class Recorder final : public NavigatorHandler {
  public:
    void BeginNavigation(bool) override { text << "begin;"; }
    void Navigate(NavigationType type, int32_t dx, int32_t dy, bool) override {
        text << "navigate " << int(type) << ' ' << dx << ' ' << dy << ';';
    }
    void EndNavigation(bool) override { text << "end;"; }
    // The empty overrides leave no mark in the text, so a call to one of them would not fail a
    // case.
    void BeginZoom(bool) override {}
    void ZoomAt(NavigationType type, int32_t x, int32_t y, int32_t amount, bool) override {
        text << "zoom " << int(type) << ' ' << x << ' ' << y << ' ' << amount << ';';
    }
    void Zoom(NavigationType, int32_t, bool) override {}
    void EndZoom(bool) override {}
    void SelectInRectangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, Model::Base::Selection::PickMode mode,
                           DominantAxis axis) override {
        text << "select " << x0 << ' ' << y0 << ' ' << x1 << ' ' << y1 << ' ' << int(mode) << ' ' << int(axis) << ';';
    }
    // Stands in for a hit on the selection: a press at x 1000 or beyond lands on it, and one
    // further left doesn't.
    bool BeginMove(int32_t x, int32_t) override { return x >= 1000; }
    void MoveOnPlane(Core::Types::Composite::Vector2i from, Core::Types::Composite::Vector2i to) override {
        text << "move " << from.x << ' ' << from.y << ' ' << to.x << ' ' << to.y << ';';
    }
    // Writes the same word as EndNavigation, so only the calls before it tell which of the two was
    // meant.
    void EndMove() override { text << "end;"; }
    void Refresh() override {}

    std::ostringstream text;
};

// One mouse event of a gesture. Modifiers are given per event, since some gestures read them at
// the press and others at the release.
struct Input {
    MouseEvent kind;
    int32_t x, y;
    uint32_t modifiers = 0;
};

constexpr auto LeftDown = MouseEvent::LeftDown, LeftUp = MouseEvent::LeftUp, MiddleDown = MouseEvent::MiddleDown,
               MiddleUp = MouseEvent::MiddleUp, Move = MouseEvent::Move, Wheel = MouseEvent::Wheel,
               RightDown = MouseEvent::RightDown, DoubleClick = MouseEvent::LeftDoubleClick;
constexpr uint32_t Shift = Window::Shift, Control = Window::Control, Alt = Window::Alt;

// Enums are written as numbers. In "navigate", 1 is the plain orbit, 0 comes with Shift and 2 with
// Control. The last two numbers of "select" are the pick mode and the axis: the band from 0 0 to
// 50 10, released with Shift, ends in "2 1", as Shift gives mode 2 and the greater width gives
// axis 1. When the selection is dragged with Shift, the position 1020 4 is reported as 1020 0,
// back on the height where the drag began.
const struct {
    const char* name;
    std::vector<Input> inputs;
    const char* calls;
} Cases[] = {
    {"middle button orbits", {{MiddleDown, 10, 10}, {Move, 13, 8}, {MiddleUp, 13, 8}}, "begin;navigate 1 3 -2;end;"},
    {"with Shift it flies",
     {{MiddleDown, 0, 0, Shift}, {Move, 1, 0, Shift}, {MiddleUp, 1, 0}},
     "begin;navigate 0 1 0;end;"},
    {"with Control it looks around",
     {{MiddleDown, 0, 0, Control}, {Move, 1, 0}, {MiddleUp, 1, 0}},
     "begin;navigate 2 1 0;end;"},
    {"with both it orbits",
     {{MiddleDown, 0, 0, Shift | Control}, {Move, 1, 0}, {MiddleUp, 1, 0}},
     "begin;navigate 1 1 0;end;"},
    {"Alt and left is middle", {{LeftDown, 0, 0, Alt}, {Move, 0, 1}, {LeftUp, 0, 1}}, "begin;navigate 1 0 1;end;"},
    {"a second button doesn't count",
     {{MiddleDown, 0, 0}, {LeftDown, 0, 0}, {RightDown, 0, 0}, {Wheel, 0, 0}, {MiddleUp, 0, 0}},
     "begin;end;"},
    {"a notch of the wheel zooms", {{Wheel, 5, 6}}, "zoom 1 5 6 80;"},
    {"a click selects", {{LeftDown, 7, 8}, {LeftUp, 7, 8}}, "select 7 8 7 8 0 0;"},
    {"a double click enters", {{DoubleClick, 7, 8}, {LeftUp, 7, 8}}, "select 7 8 7 8 1 0;"},
    {"a rubber band, wide", {{LeftDown, 0, 0}, {Move, 50, 10}, {LeftUp, 50, 10, Shift}}, "select 0 0 50 10 2 1;"},
    {"a rubber band, high", {{LeftDown, 9, 9}, {Move, 8, 0}, {LeftUp, 8, 0, Control}}, "select 9 9 8 0 3 2;"},
    {"a hand that trembles still clicks", {{LeftDown, 0, 0}, {Move, 3, 0}, {LeftUp, 3, 0}}, "select 3 0 3 0 0 1;"},
    {"the selection follows",
     {{LeftDown, 1000, 0}, {Move, 1010, 2}, {Move, 1020, 4, Shift}, {LeftUp, 1020, 4}},
     "move 1000 0 1010 2;move 1010 2 1020 0;end;"},
    {"a click on it selects all the same", {{LeftDown, 1000, 0}, {LeftUp, 1000, 0}}, "select 1000 0 1000 0 0 0;end;"},
    {"with Shift it stays", {{LeftDown, 1000, 0, Shift}, {LeftUp, 1000, 0, Shift}}, "select 1000 0 1000 0 2 0;"},
    {"a release alone is nothing", {{LeftUp, 3, 0}, {Move, 3, 3}}, ""},
};

} // namespace

TEST(NavigatorTest, MouseAndModifiersDecide) {
    Configuration configuration;
    for (const auto& test : Cases) {
        // New for each case, so that a button still held or text left by one gesture can't reach
        // the next.
        Window host;
        Recorder recorder;
        Navigator navigator(host, recorder, configuration);
        for (const Input& input : test.inputs) {
            // Only wheel events carry a delta. The 2 given here comes out as the zoom amount 80 in
            // the table.
            navigator.OnMouse(input.kind, {input.x, input.y}, input.kind == Wheel ? 2 : 0, input.modifiers);
        }
        EXPECT_EQ(recorder.text.str(), test.calls) << test.name;
    }
}

TEST(NavigatorTest, ShiftSwitchesDuringADrag) {
    Configuration configuration;
    Window host;
    Recorder recorder;
    Navigator navigator(host, recorder, configuration);
    navigator.OnMouse(MiddleDown, {0, 0}, 0, 0);
    // The key alone changes the running drag, without a second press of the button. The next move
    // then reports type 0 where it would have been 1.
    EXPECT_TRUE(navigator.OnKey(Core::Windows::Key::ShiftOrControl, Shift));
    navigator.OnMouse(Move, {2, 0}, 0, Shift);
    EXPECT_EQ(recorder.text.str(), "begin;navigate 0 2 0;");
}
