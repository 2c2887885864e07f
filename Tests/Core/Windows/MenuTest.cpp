/*
 * Plays keys and clicks to a window with a menu bar and checks which pane gets the chosen action.
 * A pane enables the actions it serves in UpdateUserActions and writes its name and the action's
 * text to a shared list in HandleUserAction; the tests compare that list, so both receiver and
 * order count. What has to happen while a pop-up menu or dialog is open is given to the driver's
 * Then beforehand, because the call that opens it returns only when it has closed. Two tests at
 * the start look at an action alone.
 */
#include "Core/Windows/Menu.h"

#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/ListEditButtons.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;

using Events = std::vector<std::string>;

TEST(UserActionTest, TellsItsShortcut) {
    struct {
        // The case of a letter stands for Shift: 's' is Ctrl+S, 'S' is Ctrl+Shift+S. F4 and Delete
        // go without Ctrl.
        uint16_t key;
        const char16_t* text;
    } cases[] = {{'s', u"Ctrl+S"}, {'S', u"Ctrl+Shift+S"}, {131, u"F4"}, {'+', u"Ctrl++"}, {Key::Delete, u"Del"}};
    for (auto [key, text] : cases) EXPECT_EQ(UserAction(u"Action"_s, true, key).GetAcceleratorText(), text);
    EXPECT_TRUE(UserAction(u"Action"_s, true).GetAcceleratorText().IsNull());
}

TEST(UserActionTest, TellsHostsOfChangesOnly) {
    struct : UserAction::Host {
        void OnUserActionChanged(UserAction*) override { ++changes; }
        int changes = 0;
    } host;
    UserAction action(u"Action"_s, true);
    action.AddHost(&host);
    // The action is enabled already, so this is no change and the host hears nothing.
    action.SetEnabled(true);
    EXPECT_EQ(host.changes, 0);
    action.SetAvailability(true, false);
    action.SetChecked(true);
    EXPECT_EQ(host.changes, 2);
    action.RemoveHost(&host);
    action.SetEnabled(true);
    EXPECT_EQ(host.changes, 2);
}

namespace {

/// Serves the actions that it is given.
class Pane final : public Window {
  public:
    Pane(std::string name, std::vector<UserAction*> served, Events& events)
        : name_(std::move(name))
        , served_(std::move(served))
        , events_(events) {}

    // The fixture's actions start out disabled and can be chosen only after a pane has made them
    // available here.
    void UpdateUserActions(Event& event, Window* menuWindow) override {
        Window::UpdateUserActions(event, menuWindow);
        for (UserAction* action : served_) action->SetAvailability(true, true);
    }
    bool HandleUserAction(UserAction* action) override {
        // False passes the action on, as with Save, which the left pane lets go to the main
        // window.
        if (!std::ranges::count(served_, action)) return false;
        events_.push_back(name_ + " " + action->GetText().ToNative());
        return true;
    }
    void Serve(UserAction& action) { served_.push_back(&action); }

  private:
    std::string name_;
    std::vector<UserAction*> served_;
    Events& events_;
};

class MenuTest : public testing::Test {
  protected:
    MenuTest() {
        Menu* edit = bar.AddSubMenu(u"Edit"_s);
        edit->AddAction(&copy);
        edit->AddAction(&paste);
        edit->AddSeparator();
        edit->AddSubMenu(u"More"_s)->AddAction(&erase);
        bar.AddSubMenu(u"Project"_s)->AddAction(&save);

        main = AddPane("main", {&save}, WindowHandle(), Window::StatusBar);
        main->SetMenu(&bar);
        main->SetStatusText(u"Ready"_s);
        main->Show();
        main->BringToTop();
        left = AddPane("left", {&copy, &erase}, *main, Window::Child);
        left->Move(10, 10, 200, 150);
        right = AddPane("right", {&copy, &paste}, *main, Window::Child);
        right->Move(220, 10, 200, 150);
        buttons = Controls::ListEditButtons::Create(*main, &paste, &save);
        buttons->Move(10, 200, 300, 23);
        // Commands look for their receiver from the focus, so the tests start out from the left
        // pane.
        left->SetFocus();
        driver.Settle();
    }
    // Takes the child panes with it while events, to which they hold a reference, is still alive.
    ~MenuTest() override { main->Destroy(); }

    Pane* AddPane(const char* name, std::vector<UserAction*> served, WindowHandle parent, uint32_t flags) {
        return Window::Create(std::make_unique<Pane>(name, std::move(served), events), parent, String::FromLatin1(name),
                              flags, 100, 100, 500, 400);
    }

    WindowDriver& driver = WindowDriver::Get();
    Events events;
    UserAction copy{u"Copy"_s, false, 'c'}, paste{u"Paste"_s, false, 'v'}, erase{u"Erase"_s, false, Key::Delete};
    UserAction save{u"Save & close"_s, false, 's'};
    // Declared after the actions, whose addresses it holds, so that it goes before them.
    Menu bar;
    Pane *main, *left, *right;
    Controls::ListEditButtons* buttons;
};

} // namespace

TEST_F(MenuTest, ActionsGoToTheFocusedPane) {
    EXPECT_TRUE(driver.Click("Edit"));
    driver.Screenshot(*main, "Menu");
    EXPECT_TRUE(driver.Click("Copy"));
    driver.Press("c", Window::Control);
    driver.Press("s", Window::Control);
    driver.Press("Delete");
    right->SetFocus();
    driver.Settle();
    driver.Press("c", Window::Control);
    driver.Press("Delete"); // not served here
    EXPECT_TRUE(driver.Menu({"Project", "Save & close"}));
    EXPECT_EQ(events,
              (Events{"left Copy", "left Copy", "main Save & close", "left Erase", "right Copy", "main Save & close"}));
}

/// Whatever they open would take the mouse away from a drag.
TEST_F(MenuTest, ShortcutsWaitForTheMouse) {
    driver.MoveTo(left->ClientToScreen({5, 5}));
    for (const int button : {1, 2}) {
        driver.PressButton(button);
        driver.Press("c", Window::Control);
        driver.Press("e", Window::Alt);
        // Alt+E would have opened the Edit menu, with Copy in it.
        EXPECT_FALSE(driver.Find("Copy"));
        driver.ReleaseButton(button);
    }
    // Keys pressed meanwhile are dropped, not kept for the release.
    EXPECT_EQ(events, Events());
    driver.Press("c", Window::Control);
    EXPECT_EQ(events, (Events{"left Copy"}));
}

// Nobody waits for the menu before pressing Delete after a click, or Ctrl+Z after that.
TEST_F(MenuTest, ShortcutsKnowWhatHasJustChanged) {
    // Paste was unavailable when the states were last settled. Without a Settle here, the shortcut
    // itself has to ask the panes again.
    left->Serve(paste);
    driver.Press("v", Window::Control);
    EXPECT_EQ(events, (Events{"left Paste"}));
}

TEST_F(MenuTest, UnderlinedLettersChoose) {
    driver.Press("e", Window::Alt);
    driver.Press("c");
    driver.Press("e", Window::Alt);
    driver.Press("m"); // More
    driver.Press("e");
    driver.Press("s", Window::Alt); // the button, which shows that it is pressed first
    // The button acts only after it has shown itself pressed, so the third event may come later
    // than the key.
    EXPECT_TRUE(driver.WaitFor([&] { return events.size() == 3; }));
    EXPECT_EQ(events, (Events{"left Copy", "left Erase", "main Save & close"}));
}

// "Copy" has taken the C.
TEST_F(MenuTest, EachEntryHasALetterOfItsOwn) {
    UserAction clear{u"Clear"_s, true};
    Menu menu;
    menu.AddAction(&copy);
    menu.AddAction(&clear);
    // Clear falls back on its second letter. The key is played once ShowAt has opened the menu.
    driver.Then([&] { driver.Press("l"); });
    EXPECT_EQ(menu.ShowAt(*main, {300, 300}), &clear);
}

TEST_F(MenuTest, StatesFollowTheFocus) {
    EXPECT_FALSE(paste.IsEnabled());
    EXPECT_TRUE(erase.IsEnabled());
    // A disabled action is not found by its key, whereas an enabled one is found even in a
    // submenu, as Erase is in More.
    EXPECT_EQ(bar.FindActionByKey('v'), nullptr);
    EXPECT_EQ(bar.FindActionByKey(Key::Delete), &erase);
    EXPECT_TRUE(driver.Click("Paste")); // its button is disabled
    right->SetFocus();
    driver.Settle();
    EXPECT_TRUE(paste.IsEnabled());
    EXPECT_FALSE(erase.IsEnabled());
    // Save is available under either focus, because the main window serves it.
    EXPECT_TRUE(save.IsEnabled());
    EXPECT_EQ(events, Events());
}

TEST_F(MenuTest, AShortcutComesBeforeTheControl) {
    auto* edit = Controls::EditBox::Create(*left, nullptr, 0);
    edit->Move(0, 0, 100, 20);
    edit->SetText(u"text"_s);
    edit->SetFocus();
    driver.Settle();
    driver.Press("s", Window::Control);
    EXPECT_EQ(events, (Events{"main Save & close"}));
    // Except for those that edit the text.
    driver.Press("Delete");
    EXPECT_TRUE(edit->GetText().IsEmpty());
    driver.Press("z", Window::Control);
    EXPECT_EQ(edit->GetText(), u"text"_s);
    EXPECT_EQ(events.size(), 1u);
    // A list would look for an entry that begins like that.
    auto* list = Controls::ComboBox::Create(*left, nullptr, false);
    list->Move(0, 30, 100, 20);
    list->SetFocus();
    driver.Settle();
    driver.Press("s", Window::Control);
    EXPECT_EQ(events.size(), 2u);
}

TEST_F(MenuTest, ActionsFindWhatWasBeingTyped) {
    struct : Types::PropertyHandler {
        void OnPropertyChanged(Types::Property* property) override {
            events->push_back(property->GetText().ToNative());
        }
        Events* events;
    } handler;
    handler.events = &events;
    Types::StringProperty name(u"Name"_s, u"Front"_s, &handler);
    auto* list = Controls::PropertyList::Create(*left);
    list->Move(0, 0, 200, 100);
    list->AddProperty(name);
    list->SetFocus();
    driver.Settle();
    driver.Press("Return");
    driver.Type("Back");
    // Nothing has confirmed the text yet. The shortcut must take it over first, or Save would work
    // with the old name; hence the order of the events.
    driver.Press("s", Window::Control);
    EXPECT_EQ(events, (Events{"Back", "main Save & close"}));
    // The list refers to name and must go before it does, which is earlier than the fixture's
    // destructor.
    list->Destroy();
}

TEST_F(MenuTest, ShortcutsWorkAfterAMenuWasDismissed) {
    EXPECT_TRUE(driver.Click("Edit"));
    driver.Press("Escape");
    driver.Press("c", Window::Control);
    EXPECT_EQ(events, (Events{"left Copy"}));
}

TEST_F(MenuTest, ShortcutsWorkAfterTwoMenusInARow) {
    EXPECT_TRUE(driver.Click("Edit"));
    driver.Press("Escape"); // the keyboard stays in the menu bar
    driver.Press("p", Window::Alt);
    EXPECT_TRUE(driver.Click("Save & close"));
    EXPECT_TRUE(left->HasFocus()) << "or letters would open menus";
    driver.Press("c", Window::Control);
    EXPECT_EQ(events, (Events{"main Save & close", "left Copy"}));
}

TEST_F(MenuTest, ShortcutsWorkAfterAMenuOfAnotherWindow) {
    EXPECT_TRUE(driver.Click("Edit"));
    driver.Press("Escape"); // the keyboard stays in the menu bar
    // Serves nothing, so that Copy would stay unavailable if the shortcut went on asking this pane
    // instead of the left one.
    Pane* floating = AddPane("floating", {}, *main, 0);
    floating->Show();
    floating->SetFocus();
    driver.Settle();
    Menu menu;
    menu.AddAction(&copy);
    driver.Then([&] { driver.Press("Escape"); });
    menu.Show(*floating);
    floating->Destroy();
    main->BringToTop();
    driver.Settle();
    driver.Press("c", Window::Control);
    EXPECT_EQ(events, (Events{"left Copy"}));
}

// Otherwise the next letters would open menus.
TEST_F(MenuTest, AShortcutTakesTheKeyboardOutOfTheMenuBar) {
    auto* edit = Controls::EditBox::Create(*left, nullptr, 0);
    edit->Move(0, 0, 100, 20);
    edit->SetText(u"x"_s);
    edit->SetFocus();
    driver.Settle();
    driver.Press("Left"); // before the text
    for (auto [key, modifiers] : {std::pair{"Delete", 0u}, std::pair{"s", uint32_t(Window::Control)}}) {
        EXPECT_TRUE(driver.Click("Edit"));
        driver.Press("Escape");
        driver.Press(key, modifiers);
        driver.Press("e");
    }
    // Delete has removed the x and not run Erase, and each e landed in the text instead of opening
    // the Edit menu.
    EXPECT_EQ(events, (Events{"main Save & close"}));
    EXPECT_EQ(edit->GetText(), u"ee"_s);
}

TEST_F(MenuTest, AShortcutInAnOpenMenuLeavesTheFocusedPaneItsCommands) {
    driver.Press("e", Window::Alt);
    driver.Press("c", Window::Control);
    driver.Press("Escape");
    driver.Press("Escape");
    driver.Press("e", Window::Alt);
    EXPECT_TRUE(driver.Click("Copy"));
    // The key in the open menu and the click give a single event between them, and Copy must still
    // be available for the click.
    EXPECT_EQ(events, (Events{"left Copy"}));
}

TEST_F(MenuTest, AMenuOpenedFromTheMenuBarMeansTheFocusedPane) {
    EXPECT_TRUE(driver.Click("Edit"));
    driver.Press("Escape"); // the keyboard stays in the menu bar
    EXPECT_TRUE(driver.Click("Edit"));
    // Goes to the next menu and back, so that Edit opens once more without a click and Copy must
    // still mean the left pane.
    driver.Press("Right");
    driver.Press("Left");
    EXPECT_TRUE(copy.IsEnabled());
    EXPECT_TRUE(driver.Click("Copy"));
    EXPECT_EQ(events, (Events{"left Copy"}));
}

TEST_F(MenuTest, ChoicesEndWithTheirMenu) {
    EXPECT_TRUE(driver.Click("Edit"));
    const auto entry = driver.Find("Copy");
    ASSERT_TRUE(entry);
    driver.MoveTo(*entry);
    driver.PressButton();
    Menu other;
    main->PostCallback([&] { main->SetMenu(&other); }); // before the choice is served
    // Releasing the button chooses Copy, but the menu it came from is no longer the window's, so
    // the choice is dropped.
    driver.ReleaseButton();
    EXPECT_EQ(events, Events());
}

TEST_F(MenuTest, NothingReachesTheWindowBehindADialog) {
    struct Dialog final : Window {
        bool OnCreate(Event&) override {
            Controls::EditBox::Create(*this, nullptr, 0)->SetFocus();
            return true;
        }
    };
    auto dialog = std::make_unique<Dialog>();
    // The pointer is taken before the dialog is moved into ShowModal, which owns it from then on.
    driver.Then([&, shown = dialog.get()] {
        driver.Press("s", Window::Control);
        shown->EndModal();
    });
    EXPECT_TRUE(Window::ShowModal(std::move(dialog), *main, u"Dialog"_s, Window::CentreOnParent, 200, 100));
    EXPECT_EQ(events, Events());
    EXPECT_TRUE(left->HasFocus());
    driver.Settle();
    driver.Press("s", Window::Control);
    EXPECT_EQ(events, (Events{"main Save & close"}));
}

TEST_F(MenuTest, APopUpMenuReturnsTheChoice) {
    Menu menu;
    menu.AddAction(&copy);
    menu.AddSubMenu(u"Sub"_s)->AddAction(&save);
    driver.Then([&] { EXPECT_TRUE(driver.Menu({"Sub", "Save & close"})); });
    // The choice comes back as the return value; Escape gives null.
    EXPECT_EQ(menu.ShowAt(*main, {300, 300}), &save);
    driver.Then([&] { driver.Press("Escape"); });
    EXPECT_EQ(menu.ShowAt(*main, {300, 300}), nullptr);
}

TEST_F(MenuTest, AButtonOfSeveralActionsOpensAMenu) {
    UserAction* group[] = {&copy, nullptr, &save};
    auto* row = Controls::ListEditButtons::CreateWithActions(*left, u"Add"_s, group, &erase, u"More"_s, {});
    row->Move(0, 50, 200, 23);
    driver.Then([&] { EXPECT_TRUE(driver.Click("Save & close")); });
    // The group's button opens a menu, in which the step queued above picks Save; Erase is a
    // single action and runs at once. Save passes from the left pane to the main window.
    EXPECT_TRUE(driver.Click("Add"));
    EXPECT_TRUE(driver.Click("Erase"));
    EXPECT_EQ(events, (Events{"main Save & close", "left Erase"}));
}

/// A click may leave the focus in the window behind, which has commands of its own.
TEST_F(MenuTest, ButtonsOfAFloatingPaneMeanThatPane) {
    Pane* pane = AddPane("pane", {&save}, *main, 0);
    Controls::ListEditButtons::Create(*pane, &save, &erase)->Move(0, 0, 200, 23);
    ASSERT_TRUE(left->HasFocus());
    // The main window serves Save too, and the focus is in its left pane, so going by the focus
    // would give "main Save & close".
    pane->InvokeCommand(101);
    EXPECT_EQ(events, (Events{"pane Save & close"}));
}
