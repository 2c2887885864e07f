/*
 * Runs a modal dialog and drives it by keys and clicks. Run hands the test's steps to the driver,
 * to be done while ShowModal blocks, and returns what the dialog left in Results. The dialog's
 * handlers record their calls there, so tests compare the exact order of commit, cancel, command
 * and deletion. Other tests look at windows, callbacks, quitting and the wait cursor around a
 * running dialog.
 */
#include "Core/Types/Expression.h"
#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/TableLayout.h"
#include "Core/Windows/UserAction.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Types::Expression;

namespace {

// Belongs to the caller of the dialog and outlives it, so that even the destructor can record. The
// length is the dialog's first text and changes on a commit, so 2 after a test means untouched.
struct Results {
    std::vector<std::string> events;
    float length = 2;
};

/// A length, a count and a switch, with OK and Cancel.
class LengthDialog final : public Window, public EditBoxHandler {
  public:
    explicit LengthDialog(Results& results)
        : results_(results) {}
    ~LengthDialog() override { results_.events.push_back("deleted"); }

    bool OnCreate(Event&) override {
        TableLayout* table = layout_.AddTableLayout(2, 2);
        auto* label = Static::Create(*this, u"Length <b>&</b>:"_s);
        table->AddWindow(*label, label->GetPreferredSize(), {}, 0, 0, LayoutWindowItem::CentreVertically);
        length = EditBox::CreateNumeric(*this, this, Expression::Length, EditBox::ClientEdge);
        length->SetNumber(results_.length);
        table->AddWindow(*length, {120, length->GetPreferredSize().y}, {1, 0}, 1, 0);
        label = Static::Create(*this, u"Count:"_s);
        table->AddWindow(*label, label->GetPreferredSize(), {}, 0, 1, LayoutWindowItem::CentreVertically);
        // Has no handler, so nothing typed into the count shows up in the events.
        count = EditBox::CreateInteger(*this, nullptr, EditBox::ClientEdge);
        table->AddWindow(*count, count->GetPreferredSize(), {1, 0}, 1, 1);
        auto* check = CheckBox::Create(*this, u"Keep proportions"_s, 100);
        layout_.AddWindow(*check, check->GetPreferredSize());
        BoxLayout* row = layout_.AddBoxLayout(Orientation::Horizontal);
        row->SetWeights({1, 0});
        row->AddSpace({}, {1, 0});
        // 1 is OK, made the default button, and 2 is Cancel, which Escape sends as well.
        for (auto [text, command] : {std::pair(u"OK"_s, 1), std::pair(u"Cancel"_s, 2)}) {
            auto* button = PushButton::Create(*this, text, uint16_t(command), command == 1);
            row->AddWindow(*button, button->GetPreferredSize());
        }
        SetMinimumSizeFunction([this] { return layout_.Measure(*this); });
        length->SetFocus();
        return true;
    }
    void OnSize(Event&, uint16_t width, uint16_t height) override { layout_.Arrange(*this, 0, 0, width, height); }
    // Records each command but ends the dialog on 1 and 2, so the check box with 100 leaves it
    // open.
    void OnCommand(Event&, WindowHandle, uint16_t, uint16_t command) override {
        results_.events.push_back("command " + std::to_string(command));
        if (command == 1 || command == 2) EndModal();
    }
    void OnEditCancel(EditBox*) override { results_.events.push_back("cancel"); }
    bool OnEditCommitted(EditBox* box, bool) override {
        int32_t status = 0;
        // Writes the result at once, so a later Cancel does not undo it.
        results_.length = Expression::Evaluate(box->GetText(), Expression::Length, status);
        results_.events.push_back("commit");
        return true;
    }
    // A status of 0 means valid. The call comes when the validity changes, not on each key.
    void OnEditErrorChanged(EditBox*, int32_t status) override {
        results_.events.push_back(status ? "invalid" : "valid");
    }
    void OnEditRejected(EditBox*) override { results_.events.push_back("rejected"); }

    EditBox* length = nullptr;
    EditBox* count = nullptr;

  private:
    Results& results_;
    BoxLayout layout_;
};

using Events = std::vector<std::string>;

class DialogTest : public testing::Test {
  protected:
    void SetUp() override { OpenOwner(100); }
    void TearDown() override { owner.Destroy(); }

    void OpenOwner(int32_t x) {
        // On the first call the handle is still empty, and TearDown can meet one emptied by a test
        // that destroyed the owner.
        owner.Destroy();
        owner = *Window::Create(std::make_unique<Window>(), WindowHandle(), u"Owner"_s, 0, x, 100, 500, 400);
        owner.Show();
        owner.BringToTop();
        driver.Settle();
    }

    // Red has to exceed green by more than 150 in one pixel: 0xFF0000 passes, white fails with 255
    // against 405.
    bool IsRed(WindowHandle control) {
        return std::ranges::any_of(driver.GetColors(control),
                                   [](uint32_t color) { return (color >> 16) > 150 + (color >> 8 & 0xFF); });
    }

    Results Run(std::function<void(LengthDialog&)> steps) {
        Results results;
        auto dialog = std::make_unique<LengthDialog>(results);
        // ShowModal blocks until the dialog ends, so the steps are queued before it. The plain
        // pointer has to be taken before the move. ShowModal returns true for a cancelled dialog
        // too.
        driver.Then([&, shown = dialog.get()] { steps(*shown); });
        EXPECT_TRUE(Window::ShowModal(std::move(dialog), owner, u"Length"_s, Window::CentreOnParent, 40, 40));
        return results;
    }

    WindowDriver& driver = WindowDriver::Get();
    WindowHandle owner;
};

} // namespace

TEST_F(DialogTest, ReturnTakesAValidTextOver) {
    for (int32_t x : driver.GetScreens()) {
        OpenOwner(x + 100);
        std::string dpi = std::to_string(owner.GetDpi());
        Results results = Run([&](LengthDialog& dialog) {
            EXPECT_EQ(dialog.GetDpi(), owner.GetDpi());
            driver.Screenshot(dialog, "Dialog" + dpi);
            driver.Type("3mx"); // no length has an x
            EXPECT_EQ(dialog.length->GetText(), u"3mx"_s) << "typing replaces the selected old text";
            EXPECT_TRUE(IsRed(*dialog.length));
            driver.Screenshot(dialog, "DialogInvalid" + dpi);
            // The invalid text keeps the dialog open, with no commit or command recorded.
            // BackSpace leaves 3m, which the second Return commits as 3.
            driver.Press("Return");
            driver.Press("BackSpace");
            EXPECT_FALSE(IsRed(*dialog.length));
            driver.Press("Return");
        });
        EXPECT_EQ(results.length, 3);
        EXPECT_EQ(results.events, (Events{"invalid", "valid", "commit", "command 1", "deleted"}));
    }
}

TEST_F(DialogTest, EscapeAndTheCloseBoxChangeNothing) {
    Results results = Run([&](LengthDialog&) {
        driver.Type("5");
        // Escape goes first to the edit box as a cancel, then to the dialog as command 2. The
        // close box further down gives neither.
        driver.Press("Escape");
    });
    EXPECT_EQ(results.length, 2);
    EXPECT_EQ(results.events, (Events{"cancel", "command 2", "deleted"}));

    results = Run([&](LengthDialog& dialog) {
        driver.Type("5");
        driver.Close(dialog);
    });
    EXPECT_EQ(results.length, 2);
    EXPECT_EQ(results.events, (Events{"deleted"}));
}

TEST_F(DialogTest, TabLeavesAnEditBox) {
    Results results = Run([&](LengthDialog& dialog) {
        driver.Type("7");
        driver.Press("Tab");
        // The letter is dropped while typing, which leaves -12. SetText below does not filter:
        // reading skips blanks, stops at the first letter and limits the value to INT32_MAX.
        driver.Type("-1a2");
        EXPECT_EQ(dialog.count->GetInteger(), -12);
        dialog.count->SetText(u" 99999999999 "_s);
        EXPECT_EQ(dialog.count->GetInteger(), INT32_MAX);
        dialog.count->SetText(u"12abc"_s);
        EXPECT_EQ(dialog.count->GetInteger(), 12);
        driver.Press("Tab");
        // The focus is on the check box, which sends 100. Two more tabs pass OK and reach Cancel,
        // and Return presses the focused button, not the default one.
        driver.Press("space");
        driver.Press("Tab");
        driver.Press("Tab");
        driver.Press("Return"); // on Cancel
    });
    EXPECT_EQ(results.length, 7);
    EXPECT_EQ(results.events, (Events{"commit", "command 100", "command 2", "deleted"}));
}

TEST_F(DialogTest, OtherWindowsWait) {
    Events order;
    struct Main final : Window {
        void OnCommand(Event&, WindowHandle, uint16_t, uint16_t) override { ++presses; }
        int presses = 0;
    };
    // The owner covers 100 to 600 by 100 to 500, so the dialog centred on it does not hide this
    // window.
    Main* other = Window::Create(std::make_unique<Main>(), WindowHandle(), u"Other"_s, 0, 860, 710, 300, 180);
    PushButton::Create(*other, u"Behind"_s, 5)->Move(10, 10, 100, 30);
    other->Show();
    EXPECT_EQ(Window::GetModalDepth(), 0);
    int32_t ended = Window::GetEndedModalCount();
    Run([&](LengthDialog& dialog) {
        EXPECT_EQ(Window::GetModalDepth(), 1);
        // The button is found and clicked, but presses stays 0 until the dialog has ended.
        EXPECT_TRUE(driver.Click("Behind"));
        // Posted first, yet run last: the callback of a window outside the dialog waits until the
        // dialog ends.
        other->PostCallback([&] { order.push_back("other"); });
        dialog.length->PostCallback([&] { order.push_back("box in the dialog"); });
        driver.Settle();
        driver.Click("Cancel");
    });
    driver.Settle();
    EXPECT_EQ(other->presses, 0);
    EXPECT_EQ(order, (Events{"box in the dialog", "other"}));
    EXPECT_EQ(Window::GetEndedModalCount(), ended + 1);
    EXPECT_TRUE(driver.Click("Behind"));
    EXPECT_EQ(other->presses, 1);
    other->Destroy();
}

TEST_F(DialogTest, ADialogMayVanishInItsOwnHandler) {
    Results results = Run([&](LengthDialog& dialog) {
        dialog.length->PostCallback([&] { owner.Destroy(); }); // takes the dialog with it
        driver.Settle();
    });
    // ShowModal still has to return when the dialog is destroyed under it, with no cancel or
    // command on the way.
    EXPECT_EQ(results.events, (Events{"deleted"}));
    EXPECT_FALSE(owner);
}

TEST_F(DialogTest, QuittingEndsDialogsAsCancelled) {
    Results results;
    // Posted beforehand because the toolkit's Run blocks. Quit ends the dialog's own loop and then
    // the outer one, which hands back 3.
    owner.PostCallback([&] { results = Run([](LengthDialog&) { Toolkit::Quit(3); }); });
    EXPECT_EQ(driver.GetToolkit().Run(), 3);
    EXPECT_EQ(results.events, (Events{"deleted"}));
    EXPECT_EQ(Window::GetModalDepth(), 0);
}

TEST_F(DialogTest, TheCursorTellsThatTheProgramIsAtWork) {
    struct Worker final : Window {
        bool HandleUserAction(UserAction*) override {
            work();
            return true;
        }
        std::function<void()> work;
    };
    auto isReady = [this] { return !driver.ShowsWaitCursor(); };
    auto worker = std::make_unique<Worker>();
    // Set before the move below, after which worker is empty. The cursor must show waiting at
    // once, turn normal within the dialog and be back to waiting when Run returns, until the
    // action is done.
    worker->work = [&] {
        EXPECT_TRUE(driver.ShowsWaitCursor());
        Run([&](LengthDialog&) {
            EXPECT_TRUE(driver.WaitFor(isReady)) << "the dialog waits for the user";
            driver.Press("Escape");
        });
        EXPECT_TRUE(driver.ShowsWaitCursor()) << "with what the user has chosen";
    };
    WindowHandle window = *Window::Create(std::move(worker), owner, u"Worker"_s, 0);
    UserAction action(u"Work"_s, true);
    EXPECT_TRUE(Window::InvokeUserAction(window, &action));
    EXPECT_TRUE(driver.WaitFor(isReady));
    window.Destroy();
}
