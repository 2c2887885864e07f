/*
 * Edits properties through two controls, a list with one property per row and a table with one per
 * cell, by playing keys, clicks, wheel and drags. An edit is taken over by Return or by going on
 * elsewhere and dropped by Escape; the tests read the property afterwards. Some of them sort,
 * scroll or clear the contents in the middle of an edit. Properties added by reference stay with
 * the test, so the list is destroyed before they go; those handed over as pointers belong to the
 * list.
 */
#include "Core/Windows/Controls/PropertyList.h"

#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Support/WindowDriver.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Types;
using namespace Core::Windows;
using namespace Core::Windows::Controls;

class PropertyListTest : public testing::Test {
  protected:
    PropertyListTest() {
        window = Window::Create(std::make_unique<Window>(), WindowHandle(), u"Properties"_s, 0, 100, 100, 500, 300);
        window->Show();
        window->BringToTop();
    }
    ~PropertyListTest() override { window->Destroy(); }

    WindowDriver& driver = WindowDriver::Get();
    Window* window;
};

TEST_F(PropertyListTest, EditsTheSelectedRow) {
    StringProperty name(u"Name"_s, u"Front"_s);
    IPAddressProperty address(u"Address"_s, 0x0A000001);
    IntProperty count(u"Count"_s, 3, 1, 512);
    AlternativesProperty protocol(u"Protocol"_s, 1);
    protocol.AddAlternative(u"Art"_s, 1);
    protocol.AddAlternative(u"Stream"_s, 2);
    ColorProperty color(u"Colour"_s, Color(200, 10, 20));
    PropertyList* list = PropertyList::Create(*window);
    list->Move(10, 10, 300, 200);
    list->AddHeading(u"General"_s);
    // The casts give the initializer list one element type.
    for (Property* property : {(Property*)&name, (Property*)&address, (Property*)&count, (Property*)&protocol}) {
        list->AddProperty(*property);
    }
    list->AddProperty(color);
    list->SetFocus(); // selects the first property
    driver.Settle();
    driver.Press("Return");
    driver.Type("Back");
    driver.Press("Return");
    EXPECT_EQ(name.GetValue(), u"Back");

    driver.Press("Down");
    driver.Press("Return");
    // 300 does not fit into one part of the address. The text stays in the editor, so Ctrl+A
    // selects it to be typed over.
    driver.Type("300.1.1.1");
    driver.Press("Return"); // refused, and the editor stays
    driver.Press("a", Window::Control);
    driver.Type("10.0.0.2");
    driver.Screenshot(*window, "PropertyList");
    driver.Press("Return");
    EXPECT_EQ(address.GetAddress(), 0x0A000002u);

    driver.Press("Down");
    driver.Press("Return");
    driver.Type("9");
    driver.Press("Escape");
    EXPECT_EQ(count.GetValue(), 3);
    // A read-only row takes neither the 9 nor the second Return.
    count.SetReadOnly(true);
    driver.Press("Return");
    driver.Type("9");
    driver.Press("Return");
    EXPECT_EQ(count.GetValue(), 3);

    driver.Press("Down");
    driver.Press("Return");
    // Moves within the opened choices from Art, 1, to Stream, 2; while they are closed, the same
    // key moves between the rows.
    driver.Press("Down");
    driver.Press("Return");
    EXPECT_EQ(protocol.GetValue(), 2);
    EXPECT_TRUE(list->HasFocus());
    // The row of the colour shows the value itself: 200, 10, 20 is 0xC80A14.
    EXPECT_TRUE(driver.GetColors(*list).contains(0xC80A14));

    // A number is typed over at once.
    count.SetReadOnly(false);
    driver.Press("Up");
    driver.Type("12");
    driver.Press("Return");
    EXPECT_EQ(count.GetValue(), 12);
    count.SetReadOnly(true);
    driver.Type("9");
    EXPECT_EQ(count.GetValue(), 12);
    driver.Press("Up");
    driver.Type("10.0.0.3"); // so is an address
    driver.Press("Return");
    EXPECT_EQ(address.GetAddress(), 0x0A000003u);
    driver.Press("Up");
    driver.Type("7"); // a row is looked for by its name, digits and all
    EXPECT_TRUE(list->HasFocus());

    // Filled anew under the user's hands, it goes on from the first row.
    list->Clear();
    list->AddHeading(u"General"_s);
    list->AddProperty(name);
    driver.Press("Return");
    driver.Type("Middle");
    driver.Press("Return");
    EXPECT_EQ(name.GetValue(), u"Middle");

    // What was typed counts when the user goes on elsewhere, and the focus stays there.
    auto* other = EditBox::Create(*window, nullptr, 0);
    other->Move(320, 10, 100, 20);
    // A click on the middle of the row opens the editor, and what is typed replaces "Middle".
    driver.Click("Name");
    driver.Type("Left");
    driver.Click(*other);
    EXPECT_EQ(name.GetValue(), u"Left");
    EXPECT_TRUE(other->HasFocus());
    list->Destroy();
}

TEST_F(PropertyListTest, AClickOnAValueEditsIt) {
    IPAddressProperty address(u"Address"_s, 0x0A000001);
    AlternativesProperty protocol(u"Protocol"_s, 1);
    protocol.AddAlternative(u"Art"_s, 1);
    protocol.AddAlternative(u"Stream"_s, 2);
    PropertyList* list = PropertyList::Create(*window);
    list->Move(10, 10, 300, 200);
    list->AddProperty(address);
    list->AddProperty(protocol);
    driver.Settle();
    // The middle of a row lies in its value.
    Vector2i value = driver.Find("Address").value() - list->ClientToScreen({});
    driver.Click(*list, {10, value.y}); // only selects
    // With the row only selected, this letter must not get into the address; the next click starts
    // the edit.
    driver.Type("a");
    driver.Click("Address");
    driver.Type("10.0.0.2");
    driver.Press("Return");
    EXPECT_EQ(address.GetAddress(), 0x0A000002u);
    driver.DoubleClick(*list, value); // types over all of it as well
    driver.Type("10.0.0.3");
    driver.Press("Return");
    EXPECT_EQ(address.GetAddress(), 0x0A000003u);

    // The second click must not close the choices that the first has opened, or Down would not
    // reach them.
    driver.DoubleClick(*list, driver.Find("Protocol").value() - list->ClientToScreen({}));
    driver.Press("Down");
    driver.Press("Return");
    EXPECT_EQ(protocol.GetValue(), 2);
    list->Destroy();
}

TEST_F(PropertyListTest, ScrollingKeepsWhatWasTyped) {
    StringProperty name(u"Name"_s, u"Front"_s);
    PropertyList* list = PropertyList::Create(*window);
    list->Move(10, 10, 300, 100);
    list->AddProperty(name);
    // Enough rows to make the list, only 100 high, scroll.
    for (int i = 0; i < 30; ++i) list->AddHeading(u"More"_s);
    driver.Settle();
    driver.Click("Name");
    driver.Type("Back");
    driver.MoveTo(list->ClientToScreen({20, 80}));
    // Scrolls with the editor still open, which takes the text over as if it had been confirmed.
    driver.TurnWheel(-3);
    EXPECT_EQ(name.GetValue(), u"Back");

    // It does not end the choice of a colour either.
    ColorProperty color(u"Colour"_s, Color());
    list->AddProperty(color);
    list->GoTo(color);
    driver.Then([&] {
        // Moves the list away from the colour's row while the dialog is open; the result must
        // still go to the colour.
        list->GoTo(name);
        driver.Press("h", Window::Alt); // where its code is typed
        driver.Type("#ff0000");
        driver.Click("OK");
    });
    // Returns only once the dialog has closed, so the steps for it are queued first.
    driver.Press("Return");
    EXPECT_EQ(color.GetValue(), Color(255, 0, 0));
    list->Destroy();
}

TEST_F(PropertyListTest, EmptyNumbersKeepTheOldValue) {
    // Zero is allowed here, so an empty text that was read as 0 would show up as a changed value.
    IntProperty count(u"Count"_s, 3, 0, 9);
    ExpressionProperty length(u"Length"_s, Expression::Length, 2, 0, 0);
    PropertyList* list = PropertyList::Create(*window);
    list->Move(10, 10, 300, 200);
    list->AddProperty(count);
    list->AddProperty(length);
    driver.Settle();
    for (const char* name : {"Count", "Length"}) {
        driver.Click(name);
        driver.Press("Delete");
        driver.Press("Return");
        // Closes the editor if Return has been refused, so that the next click starts afresh.
        driver.Press("Escape");
    }
    EXPECT_EQ(count.GetValue(), 3);
    EXPECT_EQ(length.GetValue(), 2);
    list->Destroy();
}

TEST_F(PropertyListTest, KeysReachWhatFollowsATable) {
    PropertyTable* table = PropertyTable::Create(*window, nullptr);
    table->Move(10, 10, 300, 100);
    auto* next = EditBox::Create(*window, nullptr, 0);
    next->Move(10, 120, 100, 20);
    table->SetFocus();
    driver.Settle();
    driver.Press("Tab");
    EXPECT_TRUE(next->HasFocus());
    table->Destroy();
}

TEST_F(PropertyListTest, AListMayGoWhileItsValueIsTakenOver) {
    PropertyList* list = PropertyList::Create(*window);
    struct Rebuilder : PropertyHandler {
        // Clear destroys the property that is just reporting its change, because the list owns it.
        // Neither the property nor its row may be touched once this returns.
        void OnPropertyChanged(Property*) override { list->Clear(); }
        PropertyList* list;
    } rebuilder;
    rebuilder.list = list;
    list->AddProperty(std::make_unique<IntProperty>(u"Count"_s, 3, 0, 0, &rebuilder));
    list->SetFocus();
    driver.Settle();
    driver.Press("Return");
    driver.Type("5");
    driver.Press("Return");
    EXPECT_FALSE(driver.Find("Count"));

    // While its colour is being chosen, too.
    list->AddProperty(std::make_unique<ColorProperty>(u"Colour"_s, Color()));
    driver.Settle();
    driver.Then([&] {
        // The property goes while the dialog that chooses its value is still open, so OK has
        // nothing left to write to.
        list->Clear();
        EXPECT_TRUE(driver.Click("OK"));
    });
    driver.Press("Return");
    EXPECT_FALSE(driver.Find("Colour"));
}

namespace {

// A table row that holds its three properties and is the handler of each. Column 0 is the name, 1
// the channel and 2 the kind; GetProperty takes no other column.
struct Device final : PropertyTableRow {
    Device(const char16_t* theName, int32_t theChannel, bool theOn)
        : name(u""_s, String::FromLiteral(theName), this)
        , channel(u""_s, theChannel, 0, 512, this)
        , kind(u""_s, theOn, this) {
        kind.AddAlternative(u"Off"_s, 0);
        kind.AddAlternative(u"On"_s, 1);
    }
    Property* GetProperty(uint32_t column) const override {
        const Property* properties[] = {&name, &channel, &kind};
        return const_cast<Property*>(properties[column]);
    }
    // Names may not be edited for several rows at once; channel and kind may.
    bool CanEditSeveral(uint32_t column) const override { return column > 0; }
    // The number has only to match the one that Target::QueryDrop accepts.
    std::unique_ptr<DragAndDrop> CreateDrag() override { return std::make_unique<DragAndDrop>(0x64657669); }

    StringProperty name;
    IntProperty channel;
    AlternativesProperty kind;
};

struct Target final : Window {
    DropEffect QueryDrop(DragAndDrop* drag, Vector2i, uint32_t) override {
        return drag->GetKind() == 0x64657669 ? DropEffect::AcceptedA : DropEffect::Refused;
    }
    void Drop(DragAndDrop*, Vector2i, uint32_t) override { ++drops; }
    int drops = 0;
};

} // namespace

TEST_F(PropertyListTest, ATableHandsAnEditOnToTheSelectedRows) {
    struct Handler : PropertyTableHandler {
        void SelectionChanged(PropertyTable*) override { ++selections; }
        // The edited row has its value already. Copying it to the other selected rows is left to
        // the handler, which knows what the columns mean.
        void ApplyToSelection(PropertyTable* table, PropertyTableRow* source, uint32_t column) override {
            columns.push_back(column);
            auto* from = static_cast<Device*>(source);
            for (const auto& row : table->GetRows()) {
                if (row.get() == source || !row->IsSelected()) continue;
                auto* to = static_cast<Device*>(row.get());
                if (column == 1) to->channel.SetValue(from->channel.GetValue());
                if (column == 2) to->kind.SetValue(from->kind.GetValue());
            }
        }
        int selections = 0;
        std::vector<uint32_t> columns;
    } handler;
    PropertyTable* table = PropertyTable::Create(*window, &handler);
    table->Move(10, 10, 350, 200);
    const PropertyTableColumn columns[] = {{u"Name"_s, 100}, {u"Channel"_s, 80}, {u"State"_s, 80}};
    table->SetColumns(columns, true);
    auto add = [&](const char16_t* name, int32_t channel) {
        return static_cast<Device*>(table->AddRow(std::make_unique<Device>(name, channel, false)));
    };
    // Added out of order, so that sorting shows.
    Device *c = add(u"c", 30), *a = add(u"a", 10), *d = add(u"d", 40), *b = add(u"b", 20);
    driver.Settle();
    EXPECT_TRUE(driver.Click("c"));
    driver.Press("Up"); // the first already
    table->SortByColumn(0);
    driver.Settle();
    EXPECT_EQ(table->FindRow(0), a);
    EXPECT_EQ(table->FindRow(3), d);

    // Three rows.
    handler.selections = 0;
    table->SelectOnly(*a);
    driver.HoldKey("Shift_L", true);
    driver.Press("Down", Window::Shift);
    driver.Press("Down", Window::Shift);
    driver.HoldKey("Shift_L", false);
    // Shift extends the selection from a over b to c in sorted order, which leaves d out; its
    // channel must stay 40.
    EXPECT_EQ(table->CountSelected(), 3u);
    driver.Press("Return"); // the name may not be edited for several
    driver.Press("Right");
    driver.Press("Return");
    driver.Type("77");
    driver.Screenshot(*window, "PropertyTable");
    driver.Press("Return");
    EXPECT_EQ(c->channel.GetValue(), 77);
    EXPECT_EQ(a->channel.GetValue(), 77);
    EXPECT_EQ(b->channel.GetValue(), 77);
    EXPECT_EQ(d->channel.GetValue(), 40);

    // Makes the selected rows differ. The edit dropped below must not reach the handler, so
    // columns keeps the one entry from the 77.
    c->channel.SetValue(5);
    driver.Press("Return");
    driver.Type("78");
    driver.Press("Escape");
    EXPECT_EQ(a->channel.GetValue(), 77);
    EXPECT_EQ(handler.columns, (std::vector<uint32_t>{1}));

    driver.Press("Right");
    driver.Press("Return");
    // Off is 0 and On is 1, so one step down chooses On.
    driver.Press("Down");
    driver.Press("Return");
    EXPECT_EQ(a->kind.GetValue(), 1);
    EXPECT_EQ(handler.columns, (std::vector<uint32_t>{1, 2}));

    // A click into another column ends the edit in its own.
    driver.Press("Left");
    driver.Press("Return");
    driver.Type("90");
    // The click lies in the name column of another row, but the edit must be reported for column
    // 1, where it began.
    driver.Click("d");
    EXPECT_EQ(a->channel.GetValue(), 90);
    EXPECT_EQ(handler.columns.back(), 1u);
    EXPECT_EQ(table->GetSelectedRow(), d);

    // The table sorts again by itself.
    a->name.SetValue(u"z"_s);
    driver.Settle();
    EXPECT_EQ(table->FindRow(3), a);

    Target* target = Window::Create(std::make_unique<Target>(), *window, String(), Window::Child);
    target->Move(380, 10, 100, 100);
    std::optional<Vector2i> from = driver.Find("d");
    ASSERT_TRUE(from);
    // Drag and target use the same kind, so the drop is accepted and Drop runs once.
    driver.Drag(*from, target->ClientToScreen({20, 20}));
    EXPECT_EQ(target->drops, 1);
    table->Destroy();
}

TEST_F(PropertyListTest, ClicksReachTheRowsUnderThemAfterScrolling) {
    PropertyTable* table = PropertyTable::Create(*window, nullptr);
    table->Move(10, 10, 200, 100);
    PropertyList* list = PropertyList::Create(*window);
    list->Move(250, 10, 200, 100);
    std::vector<std::unique_ptr<IntProperty>> counts;
    for (int32_t i = 0; i < 30; ++i) {
        table->AddRow(std::make_unique<Device>(u"Device", i, false));
        counts.push_back(std::make_unique<IntProperty>(String::FromInteger(i), 100, 0, 100));
        list->AddProperty(*counts.back());
    }
    table->SelectOnly(*table->GetRows()[0]);
    driver.Settle();
    for (Window* scrolled : {(Window*)table, (Window*)list}) {
        driver.MoveTo(scrolled->ClientToScreen({20, 60}));
        // Scrolls down so far that y 60 lies on a row beyond the twentieth; a click that ignored
        // the scrolling would pick one near the top.
        for (int i = 0; i < 20; ++i) driver.TurnWheel(-1);
        driver.Click(*scrolled, {20, 60});
    }
    EXPECT_GT(static_cast<Device*>(table->GetSelectedRow())->channel.GetValue(), 20);
    // The list was clicked last and has the focus. Of the 30 values of 100, the one that becomes 5
    // must be far down as well.
    driver.Type("5");
    driver.Press("Return");
    EXPECT_GT(std::ranges::find(counts, 5, [](auto& count) { return count->GetValue(); }) - counts.begin(), 20);

    // So do double clicks of which an open list takes the first.
    ComboBox* box = ComboBox::Create(*window, nullptr, false);
    box->AddItem(std::make_unique<ComboBoxItem>(u"Open"_s));
    driver.MoveTo(table->ClientToScreen({20, 60}));
    for (int i = 0; i < 20; ++i) driver.TurnWheel(1);
    box->ShowDropDown();
    // The first click only closes the open list; the second must still start the edit in the row
    // under the pointer.
    driver.DoubleClick(*table, {20, 60});
    driver.Type("Upper");
    driver.Press("Return");
    EXPECT_LT(static_cast<Device*>(table->GetSelectedRow())->channel.GetValue(), 20);
    EXPECT_EQ(static_cast<Device*>(table->GetSelectedRow())->name.GetValue(), u"Upper");

    // What keys edit comes back into view.
    for (Window* scrolled : {(Window*)table, (Window*)list}) {
        driver.MoveTo(scrolled->ClientToScreen({20, 60}));
        // Takes the list's selected row out of view at the bottom; Return has to bring its editor
        // back above the lower edge.
        driver.TurnWheel(20);
        scrolled->SetFocus();
        driver.Press("Return");
        EXPECT_LT(WindowHandle::GetFocus().ClientToScreen({}).y, scrolled->ClientToScreen({0, 100}).y);
        driver.Press("Escape");
    }
    table->Destroy();
    list->Destroy();
}

TEST_F(PropertyListTest, ADoubleClickReachesItsRowInATableThatSortsMeanwhile) {
    PropertyTable* table = PropertyTable::Create(*window, nullptr);
    table->Move(10, 10, 300, 200);
    table->SetColumns(std::vector<PropertyTableColumn>(3, {u""_s, 60}), true);
    for (const char16_t* name : {u"a", u"b", u"c", u"d"}) table->AddRow(std::make_unique<Device>(name, 0, false));
    table->SortByColumn(0);
    driver.Settle();
    for (auto [row, name] : {std::pair("a", "z"), {"c", "y"}}) {
        // The click on c ends the edit of a, which becomes z: b, c, d, z. So c moves up from the
        // third row to the second between the two clicks, and the second click would find d in its
        // old place.
        driver.DoubleClick(*table, driver.Find(row).value() - table->ClientToScreen({}));
        driver.Type(name);
    }
    driver.Press("Return");
    // With c now y, the order is b, d, y, z.
    EXPECT_EQ(static_cast<Device&>(*table->GetRows()[2]).name.GetValue(), u"y");

    // An open list takes the first click.
    driver.Press("Right");
    driver.Press("Right");
    driver.Press("Return");
    driver.DoubleClick(*table, driver.Find("b").value() - table->ClientToScreen({}));
    driver.Type("x");
    driver.Press("Return");
    // And b as x gives d, x, y, z.
    EXPECT_EQ(static_cast<Device&>(*table->GetRows()[1]).name.GetValue(), u"x");
    table->Destroy();
}

TEST_F(PropertyListTest, ASwitchInATableAnswersEachClick) {
    // Keeps one bit, which the table reads through GetChoice and changes through Choose.
    struct Switch final : Property {
        using Property::Property;
        Editors GetEditor() const override { return Editors::Switch; }
        int32_t GetChoice() const override { return isOn; }
        void Choose(int32_t value) override { isOn = value; }
        bool isOn = false;
    };
    struct Lamp final : PropertyTableRow {
        explicit Lamp(bool theAll)
            : all(theAll) {}
        Property* GetProperty(uint32_t column) const override { return const_cast<Switch*>(&switches[column]); }
        bool CanEditSeveral(uint32_t) const override { return all; }
        Switch switches[2]{Switch(u""_s), Switch(u""_s)};
        const bool all;
    };
    for (bool all : {false, true}) {
        PropertyTable* table = PropertyTable::Create(*window, nullptr);
        table->Move(10, 10, 300, 200);
        // Two columns of 250 in a width of 300: the second comes fully into view only by
        // scrolling.
        table->SetColumns(std::vector<PropertyTableColumn>(2, {u""_s, 250}), false);
        Lamp* lamps[3];
        for (Lamp*& lamp : lamps) lamp = static_cast<Lamp*>(table->AddRow(std::make_unique<Lamp>(all)));
        table->SetFocus();
        driver.Settle();
        driver.Press("a", Window::Control);
        ASSERT_EQ(table->CountSelected(), 3u);
        driver.Press("Right"); // scrolls there
        // One click switches on and the next off. Only the clicked lamp changes even with three
        // selected, because the table has no handler to pass the value on.
        for (const int expected : {1, 0}) {
            driver.Click(*table, {150, 60});
            EXPECT_EQ(std::ranges::count_if(lamps, [](Lamp* lamp) { return lamp->switches[1].isOn; }), expected);
            // Only what can change together stays selected.
            EXPECT_EQ(table->CountSelected(), all ? 3u : 1u);
        }
        // Who lets go elsewhere thought better of it.
        driver.Drag(table->ClientToScreen({150, 60}), table->ClientToScreen({150, 30}), 1);
        EXPECT_EQ(std::ranges::count_if(lamps, [](Lamp* lamp) { return lamp->switches[1].isOn; }), 0);
        table->Destroy();
    }
}

TEST_F(PropertyListTest, ColumnsAndRowsFollowTheScreensDpi) {
    if (driver.GetScreens().size() < 2) GTEST_SKIP() << "takes two screens";
    PropertyTable* table = PropertyTable::Create(*window, nullptr);
    table->SetColumns(std::vector<PropertyTableColumn>{{u"Title"_s, 100}}, false);
    PropertyList* list = PropertyList::Create(*window);
    list->Move(10, 10, 400, 200);
    for (const char16_t* name : {u"A rather long name", u"Second", u"Third"}) {
        list->AddProperty(std::make_unique<StringProperty>(String::FromLiteral(name), u"Value"_s));
    }
    driver.Settle();
    // The distance in pixels between the middles of two neighbouring rows, which is the height of
    // a row.
    auto getDistance = [&] { return driver.Find("Third")->y - driver.Find("Second")->y; };
    const int32_t width = list->GetPreferredSize().x, rowHeight = getDistance();
    // The second screen has to be scaled 1.5 times as much as the first: a row of 20 pixels grows
    // to 30, while the widths, which do not count pixels, stay.
    window->Move(driver.GetScreens()[1] + 100, 100, 500, 300);
    driver.Settle();
    // Both are in 1/96 inch.
    EXPECT_EQ(table->GetColumnWidth(0), 100);
    EXPECT_NEAR(list->GetPreferredSize().x, width, 10);
    EXPECT_NEAR(getDistance(), rowHeight * 1.5, 3);
}
