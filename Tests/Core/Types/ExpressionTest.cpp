/*
 * Checks how Expression turns numbers into text with units and reads typed text back. Tables of
 * cases run through two helpers: ExpectShown compares what FormatValue writes, and ExpectRead
 * compares the number and the status that Evaluate yields. Both directions depend on two static
 * settings, the unit system and the decimal separator. The last test joins the directions by
 * formatting a value and evaluating the text again.
 */
#include "Core/Types/Expression.h"

#include <gtest/gtest.h>

using namespace Core;
using Core::Types::Expression;
using Core::Types::String;

namespace {

class ExpressionTest : public testing::Test {
  protected:
    // Both settings are static, so a test that left feet or the comma switched on would change the
    // results of the tests after it.
    void TearDown() override {
        Expression::UseImperialUnits = false;
        Expression::DecimalSeparator = u'.';
    }
};

struct Shown {
    float value;
    int32_t kind;
    const char* expected;
};

void ExpectShown(std::initializer_list<Shown> cases, bool showAlternative, bool feetAndInches) {
    for (auto [value, kind, expected] : cases) {
        EXPECT_EQ(Expression::FormatValue(value, kind, showAlternative, feetAndInches).ToNative(), expected)
            << value << " of kind " << kind;
    }
}

struct Typed {
    const char* text;
    int32_t kind;
    float expected;
    // The default lets rows that expect success leave the status out.
    int32_t status = Expression::Valid;
};

void ExpectRead(std::initializer_list<Typed> cases) {
    for (auto [text, kind, expected, status] : cases) {
        int32_t actual = Expression::Valid;
        // The results come from float sums and products, such as 0.3048 + 6 * 0.0254, so a few
        // units in the last place may differ.
        EXPECT_FLOAT_EQ(Expression::Evaluate(String::FromNative(text), kind, actual), expected) << text;
        EXPECT_EQ(actual, status) << text;
    }
}

using enum Expression::UnitKind;

} // namespace

TEST_F(ExpressionTest, ShowsMetricLengths) {
    // Up to three decimals are kept and trailing zeros dropped. In these rows the feet and inches
    // follow where the length is a whole number of inches: 0.4572 / 0.0254 is 18, but 0.5 / 0.0254
    // is 19.69. A value that rounds to zero must lose its minus sign and is shown in metres.
    ExpectShown({{2, Length, "2m"},
                 {2.5f, Length, "2.5m"},
                 {1.25f, Length, "1.25m"},
                 {1.2345f, Length, "1.235m"},
                 {0.5f, Length, "500mm"},
                 {0.3048f, Length, "304.8mm (1')"},
                 {0.4572f, Length, "457.2mm (1' 6\")"},
                 {-0.0254f, SignedLength, "-25.4mm (-1\")"},
                 {0, Length, "0m"},
                 {-1e-6f, SignedLength, "0m"}},
                true, true);
    Expression::DecimalSeparator = u',';
    ExpectShown({{2.5f, Length, "2,5m"}}, true, true);
}

TEST_F(ExpressionTest, ShowsImperialLengths) {
    Expression::UseImperialUnits = true;
    // 2 / 0.3048 is 6.5617 feet, and 0.5617 * 12 leaves 6.7 inches. Rounding has to carry: 1.8287
    // is 5 feet and 11.996 inches, which must not come out as 5' 12".
    ExpectShown({{0.4572f, Length, "1' 6\""},
                 {0.0254f, Length, "1\""},
                 {0.3048f, Length, "1'"},
                 {0.00254f, Length, "0.1\""},
                 {0.005f, Length, "0.197\""},
                 {-0.003f, SignedLength, "-0.118\""},
                 {2, Length, "6' 6.7\""},
                 {-2, SignedLength, "-6' 6.7\""},
                 // Just below whole feet, nothing is left over.
                 {1.8287f, Length, "6'"},
                 {0.60957f, Length, "2'"}},
                false, true);
    ExpectShown({{2, Length, "6.56'"}}, false, false);
    ExpectShown({{2, Length, "6' 6.7\" (2m)"}, {0.3048f, Length, "1'"}}, true, true);
}

TEST_F(ExpressionTest, ShowsWeightAndPower) {
    // Rounding comes before the split into large and small units: 1.9996 kg is 2000 g and so 2kg,
    // not 1kg 1000g, and 999.7 W moves up to 1kW.
    ExpectShown({{1, Weight, "1kg (2.2lbs)"},
                 {1.25f, Weight, "1kg 250g (2.8lbs)"},
                 {1.5f, Weight, "1.5kg (3.3lbs)"},
                 {1.9996f, Weight, "2kg (4.4lbs)"},
                 {500, Power, "500W"},
                 {2000, Power, "2kW"},
                 {1500, Power, "1.5KW"},
                 {1250, Power, "1kW 250W"},
                 {1999.7f, Power, "2kW"},
                 {999.7f, Power, "1kW"}},
                true, true);
    Expression::UseImperialUnits = true;
    // A pound counts as 0.454 kg here, so 0.908 gives exactly 2lbs.
    ExpectShown({{1, Weight, "2.2lbs"}, {0.908f, Weight, "2lbs"}}, true, true);
}

TEST_F(ExpressionTest, ShowsOtherKinds) {
    // A ratio below one puts the 1 on the left: 0.4 becomes 1:2.50 because 1 / 0.4 is 2.5.
    ExpectShown({{0.5f, Percentage, "50%"},
                 {0.125f, Percentage, "12.5%"},
                 {0.5f, Ratio, "1:2"},
                 {2, Ratio, "2:1"},
                 {1, Ratio, "1:1"},
                 {0.4f, Ratio, "1:2.50"},
                 {0, Ratio, ""},
                 {1, ExposureValue, "+1EV"},
                 {-1, ExposureValue, "-1EV"},
                 {0, ExposureValue, "0EV"},
                 {12.34f, Angle, "12.3°"},
                 {-0.3f, Angle, "0°"},
                 {-0.7f, Angle, "-0.7°"},
                 {-0.001f, Number, "0.00"},
                 {1.5f, Time, "1.500s"},
                 {5600, ColourTemperature, "5600K"},
                 {1, 16, ""}},
                false, true);
    // The table compares native texts, where null and empty look the same, so null is asked for
    // directly.
    EXPECT_TRUE(Expression::FormatValue(0, Ratio).IsNull());
    EXPECT_TRUE(Expression::FormatValue(1, 16).IsNull());
}

TEST_F(ExpressionTest, ReadsLengths) {
    // The comma is read although the separator is set to a point. A bare number after feet means
    // inches, and a leading minus covers the whole length: -1' 6 1/2 is -18.5 * 0.0254 = -0.4699.
    // An explicit plus starts a new term, so the 6 in 1' + 6 is metres.
    ExpectRead({{"2", Length, 2},
                {"2,5", Length, 2.5f},
                {" 250mm ", Length, 0.25f},
                {"1m 20cm", Length, 1.2f},
                {"1' 6\"", Length, 0.4572f},
                {"-1' 6\"", SignedLength, -0.4572f},
                {"1'6", Length, 0.4572f},
                {"-1' 6 1/2", SignedLength, -0.4699f},
                {"1' + 6", Length, 6.3048f},
                {"5 1/2\"", Length, 0.1397f},
                {"5' 6 1/2\"", Length, 1.6891f},
                {"1/2\"", Length, 0.0127f},
                {"3m - 10cm * 5", Length, 2.5f},
                {"1e2mm", Length, 0.1f},
                {"", Length, 0}});
}

TEST_F(ExpressionTest, ImperialUnitsAreTakenOnceForWhatHasNone) {
    Expression::UseImperialUnits = true;
    // The foot is applied to a whole term and not to each number: 2*3 is 6 * 0.3048 = 1.8288, not
    // 0.6096 * 0.9144. A term that names a unit is left alone, so 1m/2 stays 0.5, while the bare 1
    // in 1m + 1 adds 0.3048.
    ExpectRead({{"2", Length, 0.6096f},
                {"6/2", Length, 0.9144f},
                {"2*3", Length, 1.8288f},
                {"(1+2)*3", Length, 2.7432f},
                {"1/2\"", Length, 0.0127f},
                {"1m/2", Length, 0.5f},
                {"1m + 1", Length, 1.3048f},
                {"1'6", Length, 0.4572f},
                {"1' + 6", Length, 2.1336f},
                {"30", Weight, 13.62f}});
}

TEST_F(ExpressionTest, Calculates) {
    // Division runs from the left, so 8/2/2 is 2 and not 8. A parenthesis left open at the end and
    // an operator with nothing after it are both accepted.
    ExpectRead({{"2*3*4", Number, 24},
                {"(1+2)*3", Number, 9},
                {"2+3*4-1", Number, 13},
                {"2*-3", Number, -6},
                {"10/-2", Number, -5},
                {"1--2", Number, 3},
                {"-(1+2", Number, -3},
                {"8/2/2", Number, 2},
                {"2*", Number, 2},
                {"1+", Number, 1}});
}

TEST_F(ExpressionTest, ReadsOtherKinds) {
    // A bare number counts as percent, yet the division by 100 happens once: 10*2% is 0.2, not 0.1
    // * 0.02.
    ExpectRead({{"50", Percentage, 0.5f},
                {"50%", Percentage, 0.5f},
                {"10*2%", Percentage, 0.2f},
                {"1:2", Ratio, 0.5f},
                {"1.5KW", Power, 1500},
                {"1kW 250W", Power, 1250},
                {"2kva", Power, 2000},
                {"+1EV", ExposureValue, 1},
                {"12.5°", Angle, 12.5f},
                {"5lbs", Weight, 2.27f}});
}

TEST_F(ExpressionTest, TellsWhatIsWrong) {
    // A failed reading gives 0, except that a finite number outside the range of its kind is still
    // returned, as -1 is. 1e30*1e30 is beyond what a float can hold.
    ExpectRead({{"10/0", Length, 0, Expression::DivisionByZero},
                {"-1", Length, -1, Expression::OutOfRange},
                {"0", Ratio, 0, Expression::OutOfRange},
                {"1e30*1e30", Number, 0, Expression::OutOfRange},
                {"5kg", Length, 0, Expression::WrongUnit},
                {"abc", Length, 0, Expression::NumberExpected},
                {"  ", Length, 0, Expression::NumberExpected},
                {"nan", Number, 0, Expression::NumberExpected},
                {"1**2", Number, 0, Expression::NumberExpected},
                {"5%%", Percentage, 0, Expression::NumberExpected},
                {"1)", Length, 0, Expression::UnmatchedParenthesis}});
    int32_t status = Expression::Valid;
    // A null text has a status of its own, whereas an empty one evaluates to 0 and Valid.
    Expression::Evaluate(String(), Length, status);
    EXPECT_EQ(status, Expression::NoText);
    status = Expression::Valid;
    EXPECT_TRUE(Expression::Check(u"10/2"_s, Length, status));
    // Check is stricter than Evaluate: it turns down the empty text. 0-3 fails because a Length
    // may not be negative.
    for (const char* text : {"10/0", "0-3", ""}) {
        status = Expression::Valid;
        EXPECT_FALSE(Expression::Check(String::FromLatin1(text), Length, status)) << text;
    }
    status = Expression::Valid;
    // Pasted nonsense must not exhaust the stack.
    String nested;
    for (int i = 0; i < 100000; ++i) nested.Append(u"(");
    // A single open parenthesis is tolerated, but this depth has to be refused with a status.
    Expression::Evaluate(nested + u"1", Number, status);
    EXPECT_EQ(status, Expression::UnmatchedParenthesis);
}

TEST_F(ExpressionTest, WhatIsShownCanBeTyped) {
    for (bool imperial : {false, true}) {
        Expression::UseImperialUnits = imperial;
        // The loop relies on the kinds from Number to Illuminance having consecutive values.
        for (int32_t kind = Number; kind <= Illuminance; ++kind) {
            for (float value : {4.0f, 37.0f, 1250.0f}) {
                String text = Expression::FormatValue(value, kind);
                int32_t status = Expression::Valid;
                float back = Expression::Evaluate(text, kind, status);
                EXPECT_EQ(status, Expression::Valid) << text.ToNative();
                // Shown text is rounded, so the way back is not exact: 4 kg becomes 8.8lbs, which
                // reads as 3.9952.
                EXPECT_NEAR(back, value, value * 0.02f) << text.ToNative();
                for (char16_t unit : text.View()) {
                    bool sign = unit == u'+'; // only ever shown
                    EXPECT_TRUE(sign || Expression::GetAllowedCharacters(kind).Contains(unit)) << text.ToNative();
                }
            }
        }
    }
}
