/*
 * Exercises the property classes through the ways a value can reach them: SetValue, EnterText,
 * ReadFrom and Load. After each step the getters show what was kept, and a counting Listener shows
 * whether the change was announced. Refused input must leave both the value and the count alone.
 * Storage goes through one block tree node and one settings object shared by the tests.
 */
#include "Core/Types/Property.h"

#include "Core/IO/BlockTree.h"
#include "Core/Registry/Settings.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Core;
using namespace Core::Types;

namespace {

struct Listener : PropertyHandler {
    void OnPropertyChanged(Property*) override { ++changes; }
    void OnPropertyStateChanged(Property*) override { ++stateChanges; }
    int changes = 0, stateChanges = 0;
};

// The node is created on the first call and reused, so each SetData replaces what the step before
// it stored.
IO::BlockTree& Node() {
    static std::unique_ptr<IO::BlockTree> node(IO::BlockTree::Create(u"Value"_s, nullptr));
    return *node;
}

const Registry::Settings Settings(u"Maker"_s, u"PropertyTest"_s, true);

} // namespace

TEST(PropertyTest, TellsItsListeners) {
    Listener first, second;
    IntProperty property(u"Universe"_s, 1, 0, 0, &first);
    EXPECT_FALSE(property.AddHandler(nullptr));
    EXPECT_TRUE(property.AddHandler(&second));
    property.SetValue(2);
    // The second argument makes the change silent: of the values 2, 3 and 4, the first listener
    // hears of 2 and 4 only.
    property.SetValue(3, true);
    property.RemoveHandler(&second);
    property.SetValue(4);
    EXPECT_EQ(first.changes, 2);
    EXPECT_EQ(second.changes, 1);
    property.SetReadOnly(true);
    // Setting the same state again is no change, so one call is counted.
    property.SetReadOnly(true);
    EXPECT_EQ(first.stateChanges, 1);
}

TEST(PropertyTest, ListenersMayRemoveOthers) {
    struct Remover : PropertyHandler {
        void OnPropertyChanged(Property* property) override {
            // The property keeps plain pointers to its handlers, so this one is taken off before
            // it is destroyed. The running notification must then skip it and still reach the
            // handler behind it.
            if (next) property->RemoveHandler(next.get());
            next.reset();
            property->RemoveHandler(this);
        }
        std::unique_ptr<Listener> next = std::make_unique<Listener>();
    } remover;
    Listener last;
    IntProperty property(u""_s, 1, 0, 0, &remover);
    property.AddHandler(remover.next.get());
    property.AddHandler(&last);
    property.SetValue(2);
    EXPECT_EQ(last.changes, 1);

    struct Owner : PropertyHandler {
        // Destroys the property in the middle of its own notification, which must stop there
        // without touching the property again. The count of last therefore stays at 1.
        void OnPropertyChanged(Property*) override { property.reset(); }
        std::unique_ptr<IntProperty> property = std::make_unique<IntProperty>(u""_s, 1, 0, 0, this);
    } owner;
    owner.property->AddHandler(&last);
    owner.property->SetValue(2);
    EXPECT_EQ(last.changes, 1);
}

TEST(PropertyTest, ConfirmingWhatIsShownChangesNothing) {
    Listener listener;
    const std::pair<int32_t, float> values[] = {
        {Expression::Length, 1.2344f}, {Expression::Angle, 45.04f}, {Expression::Power, 0.4f}};
    for (auto [kind, value] : values) {
        ExpressionProperty property(u""_s, kind, value, 0, 0, &listener);
        // 1.2344 is shown as 1.234m, so evaluating that text would lose a digit. Entering the text
        // already shown must keep the exact value and tell nobody.
        EXPECT_TRUE(property.EnterText(property.GetText()));
        EXPECT_EQ(property.GetValue(), value);
    }
    EXPECT_EQ(listener.changes, 0);
}

TEST(PropertyTest, NumbersStayWithinTheirBounds) {
    IntProperty channel(u""_s, 5, 1, 512);
    // Numbers outside 1 to 512 are moved to the nearer bound, even one too large for 32 bits.
    // Reading stops at the first character that is no digit, so 20x gives 20.
    for (auto [typed, expected] : {std::pair(u"0"_s, 1), {u"17"_s, 17}, {u"99999999999"_s, 512}, {u" 20x"_s, 20}}) {
        EXPECT_TRUE(channel.EnterText(typed));
        EXPECT_EQ(channel.GetValue(), expected);
    }
    EXPECT_FALSE(channel.EnterText(u""_s));
    EXPECT_EQ(channel.GetValue(), 20);
    // Two bounds of 0 mean that there are none.
    IntProperty unbounded(u""_s, 5, 0, 0);
    unbounded.SetValue(-7);
    EXPECT_EQ(unbounded.GetValue(), -7);

    ExpressionProperty length(u""_s, Expression::Length, 1, 0, 10);
    length.SetValue(5);
    length.SetValue(70);
    EXPECT_EQ(length.GetValue(), 10);
    // The 70 was stored as 10, and the value before it was 5.
    EXPECT_EQ(length.GetPreviousValue(), 5);
}

TEST(PropertyTest, TextsThatAreNoValueChangeNothing) {
    Listener listener;
    // The first part of the address sits in the highest byte: 0x0A000001 is 10.0.0.1.
    IPAddressProperty address(u""_s, 0x0A000001, &listener);
    ExpressionProperty length(u""_s, Expression::Length, 0.3048f, 0, 0, &listener);
    EXPECT_FALSE(address.EnterText(u"300.1.1.1"_s));
    EXPECT_FALSE(length.EnterText(u"10/0"_s));
    EXPECT_FALSE(length.EnterText(u"-1"_s));
    EXPECT_EQ(listener.changes, 0);
    EXPECT_TRUE(address.GetText() == u"10.0.0.1");
    // GetText leaves out the alternative in parentheses that GetDisplayText adds.
    EXPECT_TRUE(length.GetText() == u"304.8mm");
    EXPECT_TRUE(length.GetDisplayText() == u"304.8mm (1')");
    EXPECT_TRUE(length.EnterText(u"1m 50cm"_s));
    EXPECT_EQ(length.GetValue(), 1.5f);
    EXPECT_EQ(listener.changes, 1);
}

TEST(PropertyTest, AlternativesMayComeAfterTheValue) {
    Listener listener;
    AlternativesProperty property(u""_s, 2, &listener);
    // The value 2 has no name until an alternative with that number is added.
    EXPECT_TRUE(property.GetText().IsNull());
    property.AddAlternative(u"Art-Net"_s, 1);
    property.AddAlternative(u"sACN"_s, 2);
    EXPECT_TRUE(property.GetText() == u"sACN");
    // 3 belongs to no alternative, so the call is ignored.
    property.SetValue(3);
    EXPECT_EQ(property.GetValue(), 2);
    EXPECT_EQ(listener.changes, 0);
    property.SetValue(1);
    EXPECT_TRUE(property.GetText() == u"Art-Net");
}

TEST(PropertyTest, ComparesItsOwnKind) {
    IPAddressProperty low(u""_s, 0x0A000001), high(u""_s, 0xC0A80001);
    // Addresses compare as unsigned numbers; as a signed one, 0xC0A80001 would be negative and
    // sort first.
    EXPECT_EQ(low.Compare(high), -1);
    EXPECT_EQ(high.Compare(low), 1);
    EXPECT_EQ(StringProperty(u""_s, u"b"_s).Compare(StringProperty(u""_s, u"a"_s)), 1);
    // Properties of different kinds count as equal.
    EXPECT_EQ(low.Compare(IntProperty(u""_s, 0, 0, 0)), 0);
}

TEST(PropertyTest, StoresItsBytesInBlockTrees) {
    ColorProperty colour(u""_s, Color(0x11, 0x22, 0x33));
    ASSERT_TRUE(colour.WriteTo(nullptr, &Node()));
    const uint8_t expected[] = {0x11, 0x22, 0x33, 0xFF};
    EXPECT_TRUE(std::ranges::equal(Node().GetData(), std::as_bytes(std::span(expected))));

    IntProperty number(u""_s, 9, 0, 10);
    // An integer is accepted only from exactly four bytes, so one too few and one too many both
    // fail.
    for (uint32_t size : {3, 5}) {
        Node().SetData("\1\0\0\0\0", size);
        EXPECT_FALSE(number.ReadFrom(nullptr, &Node()));
        EXPECT_EQ(number.GetValue(), 9);
    }
    Node().SetData("\4\0\0\0", 4);
    EXPECT_TRUE(number.ReadFrom(nullptr, &Node()));
    EXPECT_EQ(number.GetValue(), 4);

    ExpressionProperty length(u""_s, Expression::Length, 2, 0, 10);
    const float nan = std::nanf("");
    Node().SetData(&nan, 4);
    // NaN has to be refused outright, since comparing it with the bounds 0 and 10 is false either
    // way.
    EXPECT_FALSE(length.ReadFrom(nullptr, &Node()));
    EXPECT_EQ(length.GetValue(), 2);
}

TEST(PropertyTest, ComesBackFromTheSettings) {
    Listener listener;
    StringProperty text(u""_s, u"Desk"_s, &listener);
    ColorProperty colour(u""_s, Color(0x11, 0x22, 0x33));
    EXPECT_FALSE(text.Load(Settings, u"Missing"_s));
    ASSERT_TRUE(text.Save(Settings, u"Text"_s));
    ASSERT_TRUE(colour.Save(Settings, u"Colour"_s));
    uint32_t stored = 0;
    EXPECT_TRUE(Settings.ReadValue(u"Colour"_s, stored));
    // Red is the lowest byte and the opaque alpha the highest.
    EXPECT_EQ(stored, 0xFF332211);

    // Changed silently, so that the count of 0 below also proves that Load tells no listener.
    text.SetValue(u"other"_s, true);
    colour.SetValue(Color::White());
    EXPECT_TRUE(text.Load(Settings, u"Text"_s));
    EXPECT_TRUE(colour.Load(Settings, u"Colour"_s));
    EXPECT_TRUE(text.GetValue() == u"Desk");
    EXPECT_EQ(colour.GetValue(), Color(0x11, 0x22, 0x33));
    EXPECT_EQ(listener.changes, 0);
    // A text is no address.
    IPAddressProperty address(u""_s, 1);
    EXPECT_FALSE(address.Load(Settings, u"Text"_s));
    EXPECT_EQ(address.GetAddress(), 1u);
}
