/*
 * Puts controls into a fresh top-level window, works them with keys and clicks through the shared
 * WindowDriver, and checks their state, the events they report or the pixels they show. Handlers
 * append to a list or count calls, so both the order and the number of reports are compared.
 * Settle comes before steps that depend on queued work such as focus changes.
 */
#include "Core/Types/Expression.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/ImageButton.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/ScrollWindow.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "Core/Windows/Controls/TextWindow.h"
#include "Core/Windows/Controls/WebBrowser.h"
#include "Core/Windows/DpiFont.h"
#include "Core/Windows/Gdi.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;
using namespace Core::Windows::Controls;

using Events = std::vector<std::string>;

// Gives each test its own window and an empty event list. The window is destroyed after the test's
// locals are gone, so a handler or content living in the test must not be called by then.
class ControlsTest : public testing::Test {
  protected:
    ControlsTest() {
        window = Window::Create(std::make_unique<Window>(), WindowHandle(), u"Controls"_s, 0, 100, 100, 400, 300);
        window->Show();
        window->BringToTop();
    }
    ~ControlsTest() override { window->Destroy(); }

    WindowDriver& driver = WindowDriver::Get();
    Window* window;
    Events events;
};

TEST_F(ControlsTest, ButtonsAreAsWideAsTheirText) {
    String longText = u"A rather long text on a button"_s;
    // Short text gets the least width of 75. Longer text adds 28 to its measured width and 8 to
    // its height, in the font for 96 dpi.
    EXPECT_EQ(PushButton::Create(*window, u"OK"_s, 1)->GetPreferredSize().x, 75);
    Vector2i text = DpiFont::Get(96, false).MeasureText(longText);
    EXPECT_EQ(PushButton::Create(*window, longText, 1)->GetPreferredSize(), (text + Vector2i{28, 8}));
}

TEST_F(ControlsTest, ComboBoxReportsEachChoiceOnce) {
    struct Handler : ComboBoxHandler {
        explicit Handler(Events& events)
            : events(events) {}
        void SelectionChanged(ComboBox* box) override {
            events.push_back(box->GetSelectedItem()->GetText().ToNative());
        }
        void DropDownClosed(ComboBox*) override { events.push_back("closed"); }
        Events& events;
    } handler{events};
    ComboBox* box = ComboBox::Create(*window, &handler, true);
    box->Move(20, 20, 150, 25);
    for (const char16_t* text : {u"beta", u"alpha", u"gamma"}) {
        box->AddItem(std::make_unique<ComboBoxItem>(String::FromWide(text)));
    }
    EXPECT_EQ(box->GetSelectedItem(), nullptr);
    // The items went in as beta, alpha, gamma but are kept sorted, so index 1 is beta. A selection
    // made by the program is not reported.
    box->SetSelectedIndex(1);
    EXPECT_EQ(box->GetSelectedItem()->GetText(), u"beta"_s);
    EXPECT_EQ(box->GetSelectedItem()->GetIndex(), 1);
    driver.Settle();
    EXPECT_EQ(events, Events());

    box->SetFocus();
    EXPECT_TRUE(box->HasFocus());
    driver.Settle();
    driver.Press("Down");
    EXPECT_EQ(events, (Events{"gamma"}));

    box->ShowDropDown();
    driver.Screenshot(*window, "ComboBox");
    EXPECT_TRUE(driver.Click("alpha"));
    EXPECT_EQ(events, (Events{"gamma", "alpha", "closed"}));

    // Nobody chose anything here, and then the same as before.
    events.clear();
    box->ShowDropDown();
    // Down moves to beta inside the open list and Escape takes that back: Return below still finds
    // alpha, and reports it although it was selected already.
    driver.Press("Down");
    driver.Press("Escape");
    EXPECT_EQ(events, (Events{"closed"}));
    box->ShowDropDown();
    driver.Press("Return");
    EXPECT_EQ(events, (Events{"closed", "alpha", "closed"}));
}

TEST_F(ControlsTest, PicturesAreClickedWhereTheyWerePressed) {
    auto create = [](uint32_t size, Types::Color color) {
        Types::Ref<Imaging::Image> image = Imaging::Image::CreateWithNewId(size, size, false);
        std::ranges::fill(image->GetPixels(), color);
        return image;
    };
    ImageBox* box = ImageBox::Create(*window, create(8, {0, 0, 250}), create(8, {250, 0, 0}));
    box->Move(10, 10, 50, 50);
    int clicks = 0;
    box->clicked = [&] { ++clicks; };
    // Colours come back as 0xRRGGBB, so 0xFA0000 is the second image with 250 in red and 0x0000FA
    // the first.
    auto getColor = [&] { return driver.GetPixel(*box, {20, 20}); };
    driver.MoveTo(box->ClientToScreen({20, 20}));
    driver.PressButton();
    EXPECT_EQ(getColor(), 0xFA0000u);
    // x = 90 is past the 50 wide box, so releasing there brings the first image back and counts no
    // click.
    driver.MoveTo(box->ClientToScreen({90, 20}));
    driver.ReleaseButton();
    EXPECT_EQ(getColor(), 0x0000FAu);
    EXPECT_EQ(clicks, 0);
    driver.Click(*box);
    EXPECT_EQ(clicks, 1);

    ImageButton* button = ImageButton::Create(*window, u"Left"_s, create(64, {0, 200, 0}), 2, 100);
    Vector2i size = button->GetPreferredSize();
    button->Move(100, 10, size.x, size.y);
    struct Owner final : WebBrowserHandler {
        void ContextMenu(WebBrowser* browser, WindowHandle) override { clicked = browser; }
        WebBrowser* clicked = nullptr;
    } owner;
    WebBrowser* page = WebBrowser::Create(*window, &owner);
    page->Move(10, 100, 300, 150);
    page->ShowHtml(u"<h1>Lumivex</h1><p>A <b>bold</b> word</p>"_s);
    driver.Screenshot(*window, "Pictures");
    EXPECT_TRUE(driver.GetColors(*button).contains(0x00C800));
    driver.Click(*page, {50, 100}, 3);
    EXPECT_EQ(owner.clicked, page);
}

TEST_F(ControlsTest, TabsShowOnePage) {
    TabWindow* tabs = TabWindow::Create(*window);
    tabs->Move(10, 10, 300, 200);
    // Without pages there is no current one; the first page added becomes visible by itself.
    EXPECT_EQ(tabs->GetCurrentPage(), -1);
    Window* pages[2];
    for (int i = 0; i < 2; ++i) {
        pages[i] = Window::Create(std::make_unique<Window>(), *tabs, String(), Window::Child | Window::Borderless);
        tabs->AddTab(*pages[i], i ? u"Second"_s : u"First"_s);
    }
    driver.Settle();
    EXPECT_TRUE(pages[0]->IsVisible());
    EXPECT_FALSE(pages[1]->IsVisible());
    EXPECT_TRUE(driver.Click("Second"));
    EXPECT_FALSE(pages[0]->IsVisible());
    EXPECT_TRUE(pages[1]->IsVisible());
    EXPECT_EQ(pages[1]->GetClientSize().x, 300);
    EXPECT_EQ(tabs->GetCurrentPage(), 1);
    driver.Screenshot(*window, "Tabs");
}

TEST_F(ControlsTest, ScrollPositionsStayInRange) {
    struct : ScrollWindow::Content {
        void Resized(const Rect& bounds) override { width = bounds.GetWidth(); }
        void ScrollPositionChanged(int32_t newPosition) override { position = newPosition; }
        // Starts at -1, so that a reported 0 can be told from no report.
        int32_t width = 0, position = -1;
    } content;
    ScrollWindow* scroll = ScrollWindow::Create(*window, Orientation::Vertical);
    scroll->SetContent(&content);
    scroll->Move(10, 10, 200, 100);
    driver.Settle();
    EXPECT_LT(content.width, 200); // without the bar
    EXPECT_GT(content.width, 150);

    scroll->SetScrollRange(200, 30, true);
    EXPECT_EQ(content.position, 0);
    scroll->ScrollBy(90);
    // The range runs from 0 to 100 inclusive, 101 steps, and 30 of them are in view, so the last
    // position is 101 - 30 = 71 and the 90 is pulled back to it.
    scroll->SetScrollRange(100, 30, false);
    EXPECT_EQ(content.position, 71);
    scroll->ScrollBy(-69);
    // The step before led from 71 to 2, and 2 - 5 stops at 0.
    scroll->ScrollBy(-5);
    EXPECT_EQ(content.position, 0);
    scroll->ScrollBy(3);
    // The view of 30 is larger than the 21 steps, which leaves 0 as the sole position.
    scroll->SetScrollRange(20, 30, false);
    EXPECT_EQ(content.position, 0);
    // The content is a local and the window outlives it, so it has to be detached first.
    scroll->SetContent(nullptr);
}

TEST_F(ControlsTest, EditBoxAsksBeforeItLosesTheFocus) {
    struct Handler : EditBoxHandler {
        explicit Handler(Events& events)
            : events(events) {}
        void OnEditChanged(EditBox* box) override { events.push_back("changed to " + box->GetText().ToNative()); }
        bool OnEditCommitted(EditBox* box, bool) override {
            if (closes) box->Destroy();
            return box->GetText() == u"yes"_s;
        }
        void OnEditRejected(EditBox*) override { events.push_back("rejected"); }
        Events& events;
        bool closes = false;
    } handler{events};
    EditBox* box = EditBox::Create(*window, &handler, 0);
    box->Move(10, 10, 100, 20);
    box->SetFocus();
    driver.Settle();
    driver.Type("no");
    window->SetFocus();
    driver.Settle();
    EXPECT_EQ(events, (Events{"changed to n", "changed to no", "rejected"}));

    handler.closes = true;
    // The handle empties itself when its window is destroyed, unlike the pointer. The events stay
    // at three: a box destroyed within its own commit reports nothing more.
    WindowHandle handle = *box;
    box->SetFocus();
    driver.Settle();
    driver.Press("Return");
    EXPECT_FALSE(handle);
    EXPECT_EQ(events.size(), 3u);
}

TEST_F(ControlsTest, AFocusedEditBoxGoesWithItsWindow) {
    struct Handler : EditBoxHandler {
        bool OnEditCommitted(EditBox*, bool) override {
            ++commits;
            return true;
        }
        int commits = 0;
    } handler;
    Window* pane = Window::Create(std::make_unique<Window>(), *window, String(), Window::Child, 0, 0, 200, 200);
    EditBox* first = EditBox::Create(*pane, &handler, 0);
    EditBox::Create(*pane, &handler, 0);
    first->SetFocus();
    driver.Settle();
    // The focused box loses the focus by being destroyed, which must not be taken for the user
    // leaving it with a text to commit.
    pane->Destroy();
    driver.Settle();
    EXPECT_EQ(handler.commits, 0);
}

TEST_F(ControlsTest, OnlyTextsThatAreRefusedAreRed) {
    EditBox* box = EditBox::CreateNumeric(*window, nullptr, Types::Expression::Length, 0);
    box->Move(10, 10, 100, 20);
    box->SetFocus();
    driver.Settle();
    // Looks for one strongly red pixel in 0xRRGGBB. The lower 16 bits are compared as one number,
    // so green decides: 0xFF0000 passes, white with 0xFFFF does not.
    auto isRed = [&] {
        auto colors = driver.GetColors(*box);
        return std::ranges::any_of(colors, [](uint32_t c) { return (c >> 16) > 200 && (c & 0xFFFF) < 0x5050; });
    };
    // Refused are an unknown unit, a division by zero, a negative length and the spelled-out ft
    // and in; feet may be written with a quote mark and the inches left without one.
    struct {
        const char* text;
        bool isRed;
    } cases[] = {{"5c", true}, {"2m", false}, {"5/0", true}, {"0-3", true}, {"6ft 2in", true}, {"6' 2", false}};
    for (const auto& [text, expected] : cases) {
        // Selects the old text, so that typing replaces it.
        driver.Press("a", Window::Control);
        driver.Type(text);
        EXPECT_EQ(isRed(), expected) << text;
    }
    driver.Press("a", Window::Control);
    driver.Type("5c");
    // The box is red from 5c here; a valid text set by the program must clear that too.
    box->SetTextAtStart(u"2m"_s);
    driver.Settle();
    EXPECT_FALSE(isRed());

    // What only the handler can judge turns red by its refusal.
    struct : EditBoxHandler {
        bool OnEditCommitted(EditBox*, bool) override { return false; }
    } handler;
    box = EditBox::Create(*window, &handler, 0);
    box->Move(10, 40, 100, 20);
    box->SetFocus();
    driver.Settle();
    driver.Type("9");
    EXPECT_FALSE(isRed());
    driver.Press("Return");
    EXPECT_TRUE(isRed());
    driver.Type("1");
    EXPECT_FALSE(isRed());
    // The handler is a local of this test, so its box must go before it.
    box->Destroy();
}

TEST_F(ControlsTest, TextWindowTellsOfTyping) {
    int changes = 0;
    auto* text = TextWindow::Create(*window, TextWindow::ClientEdge, [&] { ++changes; });
    text->Move(10, 10, 200, 100);
    text->SetText(u"line"_s);
    text->SetFocus();
    driver.Settle();
    EXPECT_EQ(changes, 0);
    driver.Type("a");
    driver.Press("Return");
    // The caret stands at the start, so both keys land before "line". Return is stored as one line
    // feed, and each key makes one change.
    EXPECT_EQ(text->GetText(), u"a\nline"_s);
    EXPECT_EQ(changes, 2);
}

TEST_F(ControlsTest, WindowsPaintTextAndPixels) {
    struct Painter final : Window {
        void OnPaint(Event&, Gdi& gdi) override {
            // The edges of a Rect are included: 0 to 299 are 300 pixels.
            gdi.FillRect(Rect(0, 0, 299, 199), Types::Color::White());
            // Two pixels: red, and blue that is half transparent.
            Types::Color pixels[] = {Types::Color(255, 0, 0), Types::Color(0, 0, 255, 128)};
            // Here alpha counts: 255 * (1 - 128 / 255) = 127 of the white stays, which gives
            // 0x7F7FFF at (1, 0).
            gdi.DrawPixels(pixels, true, 2, 1, Rect(0, 0, 1, 0));
            // With false alpha is ignored, so (3, 0) is plain blue.
            gdi.DrawPixels(pixels, false, 2, 1, Rect(2, 0, 3, 0));
            // The last argument puts the first row at the bottom, so red lands at (4, 1).
            gdi.DrawPixels(pixels, true, 1, 2, Rect(4, 0, 4, 1), true);
            gdi.DrawText(u"Several words that do not fit on one line"_s, Rect(0, 20, 99, 39), Gdi::Left,
                         Gdi::SingleLine);
            gdi.DrawText(u"Several words that do not fit on one line"_s, Rect(0, 60, 99, 179), Gdi::Centre,
                         Gdi::FitOrWrap);
            gdi.SetBold(true);
            gdi.DrawText(u"right & bold"_s, Rect(100, 20, 279, 39), Gdi::Right, Gdi::SingleLine);
        }
    };
    Window* child = Window::Create(std::make_unique<Painter>(), *window, String(), Window::Child | Window::Borderless);
    child->Move(0, 0, 300, 200);
    driver.Screenshot(*child, "Painting");
    EXPECT_EQ(driver.GetPixel(*child, {0, 0}), 0xFF0000);
    EXPECT_EQ(driver.GetPixel(*child, {1, 0}), 0x7F7FFF);
    EXPECT_EQ(driver.GetPixel(*child, {3, 0}), 0x0000FF);
    EXPECT_EQ(driver.GetPixel(*child, {4, 1}), 0xFF0000);
    EXPECT_EQ(driver.GetPixel(*child, {5, 0}), 0xFFFFFF);
}
