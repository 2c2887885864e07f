/*
 * Sends mouse and key events through a GxUiSpace to a navigator and compares the calls that come
 * out of it. Recorder is the handler at the far end and writes these calls into one string, which
 * the tables of cases spell out in full. Send clears that string before it passes the events on,
 * but the navigator keeps its state, so a drag may begin in one call and end in another. Positions
 * are pixels of a view of 800 by 600 that shows 100 of them per metre at the origin.
 */
#include "UI/Support/Navigator/Navigator.h"

#include "Model/Base/Project/Project.h"
#include "UI/Support/Configuration.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <sstream>

using namespace Model::Base;
using namespace UI::Support;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Rect;
using Core::Types::Composite::Vector3f;
using Core::Windows::MouseEvent;
using Core::Windows::Window;

namespace {

/// Writes down what it is asked for.
class Recorder final : public NavigatorHandler {
  public:
    // Each entry ends in a semicolon, so a whole gesture becomes one string in the order of the
    // calls. Calls that write nothing, such as BeginZoom, can't be checked by the expected
    // strings.
    void BeginNavigation(bool) override { text << "begin;"; }
    // By the cases below, type 1 orbits, 0 flies with Shift and 2 looks around with Control.
    void Navigate(NavigationType type, int32_t dx, int32_t dy, bool atSelection) override {
        text << (atSelection ? "around " : "navigate ") << int(type) << ' ' << dx << ' ' << dy << ';';
    }
    void EndNavigation(bool) override { text << "end;"; }
    void BeginZoom(bool) override {}
    void ZoomAt(NavigationType type, int32_t x, int32_t y, int32_t amount, bool) override {
        text << "zoom " << int(type) << ' ' << x << ' ' << y << ' ' << amount << ';';
    }
    void Zoom(NavigationType type, int32_t amount, bool) override {
        text << "zoom " << int(type) << ' ' << amount << ';';
    }
    void EndZoom(bool) override {}
    // By the cases below, the mode is 0 for a plain click, 1 for a double click, 2 with Shift and
    // 3 with Control. The axis is 0 without a move, 1 for a wide rectangle and 2 for a high one.
    void SelectInRectangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, Selection::PickMode mode,
                           DominantAxis axis) override {
        text << "select " << x0 << ' ' << y0 << ' ' << x1 << ' ' << y1 << ' ' << int(mode) << ' ' << int(axis) << ';';
    }
    void BeginChange() override {}
    // Only the normal of the plane is written, without spaces, so that of a top face would read
    // 010.
    void MoveOnPlane(Vector2i from, Vector2i to, const Plane& plane, SelectionBox&) override {
        text << "plane " << plane.a << plane.b << plane.c << ' ' << to.x - from.x << ' ' << to.y - from.y << ';';
    }
    // Moves the anchor by one unit for each pixel, and just in x. That is enough for a test to see
    // whether a revert brings it back.
    void MoveOnScreen(Vector2i step, SelectionBox& box) override {
        text << "move " << step.x << ' ' << step.y << ';';
        box.anchor.x += float(step.x);
    }
    bool SnapMove() override { return snaps; }
    void CancelMoveSnap() override { text << "free;"; }
    void CommitMoveSnap() override { text << "snap;"; }
    void EndChange() override { text << "end;"; }
    void RevertChange() override { text << "revert;"; }
    void MoveAnchor(Vector2i step, Vector3f&) override { text << "anchor " << step.x << ' ' << step.y << ';'; }
    std::optional<Vector3f> SnapAnchor(const Vector3f&) override { return std::nullopt; }
    // Comes in radians and is written in whole degrees, which keeps rounding errors out of the
    // expected strings.
    void Rotate(float angle, const Vector3f&, bool eachByItself) override {
        text << (eachByItself ? "each " : "turn ") << std::lround(angle * 180 / std::numbers::pi) << ';';
    }
    void Scale(ScaleCorner corner, Vector2f factors, SelectionBox&) override {
        text << "scale " << int(corner) << ' ' << factors.x << ' ' << factors.y << ';';
    }
    bool BeginAim() override { return true; }
    // Plays the hit test: from x = 400 on there is nothing but empty space, and to the left of it
    // there are objects.
    bool BeginAimAt(int32_t x, int32_t) override { return x >= 400; }
    void AimAt(int32_t x, int32_t y) override { text << "aim " << x << ' ' << y << ';'; }
    void EndAim() override { text << "end;"; }
    void Refresh() override {}
    void PlotAdjustmentChanged(bool plotOnly) override { text << "plot " << plotOnly << ';'; }
    void ShowSelectMenu() override {}
    void ShowSelectionActionsMenu() override {}
    void BeginSelectionDrag(Core::Windows::DragAndDrop::DropHandler&) override { text << "drag;"; }
    void ShowSelectionInformation() override { text << "information;"; }
    void ExitSelection() override {}
    void EditInsertionPoint() override {}
    void ToggleControlPane() override {}
    void ShowViewMenu() override { text << "view;"; }
    void ShowRecordMenu() override {}

    std::ostringstream text;
    // What SnapMove answers, so a test can decide whether there is a snap to commit.
    bool snaps = false;
};

struct Input {
    MouseEvent kind;
    int32_t x, y;
    uint32_t modifiers = 0;
};

constexpr auto LeftDown = MouseEvent::LeftDown, LeftUp = MouseEvent::LeftUp, MiddleDown = MouseEvent::MiddleDown,
               MiddleUp = MouseEvent::MiddleUp, Move = MouseEvent::Move, Wheel = MouseEvent::Wheel,
               RightDown = MouseEvent::RightDown, RightUp = MouseEvent::RightUp,
               DoubleClick = MouseEvent::LeftDoubleClick;
constexpr uint32_t Shift = Window::Shift, Control = Window::Control, Alt = Window::Alt;

// The string in calls is compared as a whole, so an extra call fails a case just as a lacking one
// does.
struct Case {
    const char* name;
    std::vector<Input> inputs;
    const char* calls;
};
// One navigator takes all of these in turn, so each press has to be finished before the next case.
// Nothing is selected, so dragging with the left button draws a rubber band. Steps count from the
// previous position: from (10, 10) to (13, 8) they are 3 and -2. The modifiers at the release
// decide the pick mode, and a double click that turns into a drag loses its own. After a tremble
// of 3 pixels the rectangle shrinks to the point of release.
const Case CameraCases[] = {
    {"middle button orbits", {{MiddleDown, 10, 10}, {Move, 13, 8}, {MiddleUp, 13, 8}}, "begin;navigate 1 3 -2;end;"},
    {"with Shift it flies",
     {{MiddleDown, 0, 0, Shift}, {Move, 1, 0, Shift}, {MiddleUp, 1, 0}},
     "begin;navigate 0 1 0;end;"},
    {"with Control it looks around",
     {{MiddleDown, 0, 0, Control}, {Move, 1, 0, Control}, {MiddleUp, 1, 0}},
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
    {"a rubber band after a double click",
     {{DoubleClick, 0, 0}, {Move, 50, 10}, {LeftUp, 50, 10}},
     "select 0 0 50 10 0 1;"},
    {"a rubber band, high", {{LeftDown, 9, 9}, {Move, 8, 0}, {LeftUp, 8, 0, Control}}, "select 9 9 8 0 3 2;"},
    {"a hand that trembles still clicks", {{LeftDown, 0, 0}, {Move, 3, 0}, {LeftUp, 3, 0}}, "select 3 0 3 0 0 1;"},
    {"a release alone is nothing", {{LeftUp, 3, 0}, {Move, 3, 3}}, ""},
    {"the right button aims only at something", {{RightDown, 3, 0}, {RightUp, 3, 3}}, ""},
};

/// Of a box of 2 m that the view shows 200 pixels wide around (400, 300).
const Case TransformCases[] = {
    {"the selection follows, with Shift one way",
     {{LeftDown, 480, 380}, {Move, 490, 382}, {Move, 500, 384, Shift}, {LeftUp, 500, 384}},
     "move 10 2;move 10 -2;end;"},
    {"a trembling hand moves nothing, so it selects what is there",
     {{LeftDown, 480, 380}, {Move, 482, 380}, {LeftUp, 482, 380}},
     "select 482 380 482 380 0 1;end;"},
    {"with Shift it stays", {{LeftDown, 480, 380, Shift}, {LeftUp, 480, 380, Shift}}, "select 480 380 480 380 2 0;"},
    {"the middle of the slice moves the anchor",
     {{LeftDown, 440, 295}, {Move, 450, 295}, {LeftUp, 450, 295}},
     "anchor 10 0;end;"},
    // The slice reaches 243 pixels to the right.
    {"its ring turns the selection", {{LeftDown, 600, 295}, {Move, 400, 120}, {LeftUp, 400, 120}}, "turn 89;end;"},
    {"with Shift by whole steps", {{LeftDown, 600, 295}, {Move, 400, 120, Shift}, {LeftUp, 400, 120}}, "turn 85;end;"},
    {"the rim turns each object", {{LeftDown, 630, 295}, {Move, 400, 120}, {LeftUp, 400, 120}}, "each 89;end;"},
    {"the corners scale", {{LeftDown, 288, 188}, {Move, 388, 288}, {LeftUp, 388, 288}}, "scale 1 0.5 0.5;end;"},
};

class NavigatorTest : public testing::Test {
  protected:
    NavigatorTest() {
        // The camera is 30 m away, and a tangent of 0.1 gives 3 m up and 3 m down. The 600 pixels
        // thus show 6 m, on which the positions in the cases rest.
        view->Camera->VerticalFieldOfView.Load(float(std::atan(0.1f) * 2 * 180 / std::numbers::pi));
        navigator->SetView(*view);
        navigator->SetBounds(Rect::FromSize(0, 0, 800, 600));
    }
    /// What the navigator makes of them.
    std::string Send(const std::vector<Input>& inputs) {
        // Also drops what a key has written since the last call, so the result covers these events
        // alone.
        recorder.text.str("");
        for (const Input& input : inputs) {
            // The wheel event carries 2.0, for which the case above expects an amount of 80.
            space.OnMouse(input.kind, {input.x, input.y}, {0, input.kind == Wheel ? 2.0f : 0}, input.modifiers);
        }
        return recorder.text.str();
    }

    // The order of these members matters: the space needs the host, the view needs the project,
    // and the navigator needs the space, the recorder and the configuration. They are destroyed in
    // reverse, so the reference to the navigator is dropped while its handler still exists.
    Core::Windows::Window host; // never shown
    Configuration configuration;
    GxUiSpace space{host};
    Recorder recorder;
    std::unique_ptr<Project> project = Project::Create();
    // 6 m high and 8 m wide.
    std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), 1, {0, 0, 30}, {});
    Core::Types::Ref<Navigator> navigator = new Navigator(space, recorder, configuration);
};

} // namespace

TEST_F(NavigatorTest, MouseAndModifiersDecide) {
    for (const Case& test : CameraCases) EXPECT_EQ(Send(test.inputs), test.calls) << test.name;
}

TEST_F(NavigatorTest, HandlesChangeTheSelection) {
    navigator->SetCapabilities(Navigator::CanMove | Navigator::CanRotate | Navigator::CanRotateEach |
                               Navigator::CanScale);
    // Shift keeps the whole drag to one axis: 20 and 4 pixels become 20 and 0, so after a first
    // step of 10 and 2 the second is 10 and -2. From (600, 295) to straight above the centre is 90
    // degrees less the arctangent of 5 / 200, about 88.6, which is written as 89; Shift cuts it to
    // 85. A corner pulled inwards by 100 of the 200 pixels leaves a factor of 0.5.
    for (const Case& test : TransformCases) {
        // Set anew for each case, since the recorder shifts the anchor that it is handed.
        navigator->SetSelection({{-1, -1, -1}, {1, 1, 1}, true});
        EXPECT_EQ(Send(test.inputs), test.calls) << test.name;
    }
}

TEST_F(NavigatorTest, TheAnchorGoesWithTheSelection) {
    auto getAnchor = [&](const BoundingBox& bounds) {
        navigator->UpdateSelectionBounds(bounds);
        return navigator->GetSelection().anchor;
    };
    // The anchor starts in the middle, at the origin. A box that keeps its size takes it along by
    // 2 m, and one that grows on one side leaves it where it is. If place and size both change, it
    // returns to the middle at 8; adding the 5 m by which the middle went would have given 7.
    navigator->SetSelection({{-1, -1, -1}, {1, 1, 1}, true});
    EXPECT_EQ(getAnchor({{1, -1, -1}, {3, 1, 1}, true}), Vector3f(2, 0, 0)) << "moved";
    EXPECT_EQ(getAnchor({{1, -1, -1}, {5, 1, 1}, true}), Vector3f(2, 0, 0)) << "grown";
    EXPECT_EQ(getAnchor({{7, -1, -1}, {9, 1, 1}, true}), Vector3f(8, 0, 0)) << "both, as when several steps are undone";
    // Empty bounds are what a hidden selection has. The next valid ones have to bring back the
    // anchor as well as the bounds.
    getAnchor({});
    EXPECT_EQ(getAnchor({{1, -1, -1}, {3, 1, 1}, true}), Vector3f(2, 0, 0)) << "hidden, and shown again";
    EXPECT_TRUE(navigator->GetSelection().bounds.valid);
}

TEST_F(NavigatorTest, LampsFollowTheMouse) {
    // The recorder lets the right button aim from any place but the left one only from x = 400 on,
    // so the left press at 3 falls through to a selection. Aiming starts with the press itself,
    // before a move, and ends with the release.
    navigator->SetCapabilities(Navigator::CanAim | Navigator::CanAimByClick);
    const Case cases[] = {
        {"with the right button",
         {{RightDown, 3, 4}, {Move, 5, 6}, {RightUp, 5, 6}, {Move, 7, 8}},
         "aim 3 4;aim 5 6;end;"},
        {"with the left one beside all objects",
         {{LeftDown, 500, 4}, {Move, 5, 6}, {LeftUp, 5, 6}},
         "aim 500 4;aim 5 6;end;"},
        {"an object is selected", {{LeftDown, 3, 4}, {LeftUp, 3, 4}}, "select 3 4 3 4 0 0;"},
    };
    for (const Case& test : cases) EXPECT_EQ(Send(test.inputs), test.calls) << test.name;
}

TEST_F(NavigatorTest, ASnapLastsUntilItIsLetGo) {
    navigator->SetCapabilities(Navigator::CanMove | Navigator::CanSnap);
    navigator->SetSelection({{-1, -1, -1}, {1, 1, 1}, true});
    recorder.snaps = true;
    // The snap is committed at the release, before the change ends.
    EXPECT_EQ(Send({{LeftDown, 480, 380}, {Move, 490, 380}, {LeftUp, 490, 380}}), "move 10 0;snap;end;");
    // Leaves the button down, so that the key below meets a snap that still waits.
    EXPECT_EQ(Send({{LeftDown, 480, 380}, {Move, 490, 380}}), "move 10 0;");
    // Whatever the key writes is cleared by the next Send. What counts is that the release no
    // longer commits a snap.
    EXPECT_TRUE(space.OnKey(Core::Windows::Key::ShiftOrControl, true, Control));
    EXPECT_EQ(Send({{LeftUp, 490, 380, Control}}), "end;");
}

TEST_F(NavigatorTest, EscapeTakesADragBack) {
    navigator->SetCapabilities(Navigator::CanMove | Navigator::CanSnap);
    navigator->SetSelection({{-1, -1, -1}, {1, 1, 1}, true});
    recorder.snaps = true;
    Send({{LeftDown, 480, 380}, {Move, 490, 380}});
    EXPECT_TRUE(space.OnKey(Core::Windows::Key::Escape, true, 0));
    // Read directly, since Send would clear it. The snap is let go before the move is taken back.
    EXPECT_EQ(recorder.text.str(), "move 10 0;free;revert;");
    // The recorder had moved it to x = 10.
    EXPECT_EQ(navigator->GetSelection().anchor, Vector3f());
    // The rest of the drag is swallowed up to the release; otherwise it would go on moving the
    // selection or draw a rubber band.
    EXPECT_EQ(Send({{Move, 500, 380}, {LeftUp, 500, 380}}), "") << "the button is still down";
    EXPECT_FALSE(space.OnKey(Core::Windows::Key::Escape, true, 0)) << "others may want it";
}

TEST_F(NavigatorTest, ShiftSwitchesDuringADrag) {
    // The result is ignored here, and the next Send clears it, so the begin is lacking from the
    // string below.
    Send({{MiddleDown, 0, 0}});
    EXPECT_TRUE(space.OnKey(Core::Windows::Key::ShiftOrControl, true, Shift));
    EXPECT_EQ(Send({{Move, 2, 0, Shift}, {MiddleUp, 2, 0}}), "navigate 0 2 0;end;");
}

TEST_F(NavigatorTest, ButtonsStandInTheCornerAndAtTheSelection) {
    // Strips begin 8 pixels from the lower right corner, with 28 for a button and 4 between two.
    const int32_t y = 600 - 8 - 14, options = 800 - 8 - 14, zoom = options - 32, navigation = zoom - 32;
    EXPECT_EQ(Send({{LeftDown, options, y}, {LeftUp, options, y}}), "view;");
    EXPECT_EQ(Send({{LeftDown, options, y}, {LeftUp, options, 100}}), "") << "left before the release";
    // Upwards counts as positive, although y grows downwards on the screen.
    EXPECT_EQ(Send({{LeftDown, zoom, y}, {Move, zoom, y - 5}, {LeftUp, zoom, y - 5}}), "zoom 1 5;");
    // The release at (0, 0) adds no step of its own.
    EXPECT_EQ(Send({{LeftDown, navigation, y, Control}, {Move, navigation + 3, y, Control}, {LeftUp, 0, 0}}),
              "begin;navigate 2 3 0;end;");

    navigator->SetCapabilities(Navigator::HasInformation | Navigator::CanNavigate);
    navigator->SetSelection({{-1, -1, -1}, {1, 1, 1}, true});
    navigator->BeginFrame({}, {});
    // Its right end is that of the frame: 100 pixels and a margin of 14.
    const int32_t information = 514 - 14, below = 414 + 8 + 14;
    EXPECT_EQ(Send({{LeftDown, information, below}, {LeftUp, information, below}}), "information;");
    // Two buttons further left, 2 * 32 = 64 pixels, a drag goes around the selection, which the
    // recorder writes as around.
    EXPECT_EQ(Send({{LeftDown, information - 64, below}, {Move, information - 60, below}, {LeftUp, 0, 0}}),
              "begin;around 1 4 0;end;");
}
