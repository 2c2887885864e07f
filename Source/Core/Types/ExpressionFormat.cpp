/*
 * Turns a value in its base unit into the text that users see. FormatValue hands it to the
 * formatter of its kind, which picks the unit and as few decimals as the value needs, and puts in
 * the user's decimal separator only at the end. Lengths and weights also depend on the shared
 * UseImperialUnits switch. Remainder carries the tolerance that lets a float count as a round
 * number.
 */
#include "Core/Types/Expression.h"

#include <cmath>

namespace Core::Types {

namespace {

constexpr double Foot = 0.3048, Inch = 0.0254;
// A float like the parser's factor, so that a typed 1lb divides back to exactly 1.
constexpr float Pound = 0.454f;

/// The number with its unit. What rounds to zero has no sign.
String Format(double value, int decimals, const char16_t* unit) {
    // With one decimal, -0.05 and whatever is nearer to zero becomes 0 before a minus can be
    // printed.
    if (std::abs(value) <= 0.5 * std::pow(10, -decimals)) value = 0;
    return u"{0}"_s.Arg(float(value), decimals).Append(unit);
}

bool IsWhole(double value) {
    return std::fmod(value, 1) == 0;
}

bool IsMultiple(double value, double modulus) {
    return Expression::Remainder(value, modulus) == 0;
}

String FormatMetric(double metres) {
    // A length that lies just below a metre counts as one.
    if (std::abs(metres) + 0.00005 < 1) {
        double millimetres = metres * 1000;
        // Within a hundredth of a millimetre of a whole number the decimal is dropped: 12.004
        // shows as 12mm, 12.34 as 12.3mm.
        return Format(millimetres, std::abs(millimetres - std::round(millimetres)) < 0.01 ? 0 : 1, u"mm");
    }
    // The coarsest step that fits decides: 1.5 takes one decimal, 1.25 two and 1.255 three.
    int decimals = IsWhole(metres) ? 0 : IsMultiple(metres, 0.1) ? 1 : IsMultiple(metres, 0.01) ? 2 : 3;
    return Format(metres, decimals, u"m");
}

String FormatImperial(double metres, bool feetAndInches) {
    if (IsMultiple(metres, Foot)) return Format(std::round(metres / Foot), 0, u"'");
    if (!feetAndInches) return Format(metres / Foot, 2, u"'");
    // Below an inch, a tenth is half a pixel of a screen.
    if (std::abs(metres) < Inch && Expression::Remainder(metres, Inch / 10, 1e-6) != 0) {
        return Format(metres / Inch, 3, u"\"");
    }
    // Rounded before it is split, so that no 12 inches are left over.
    double tenths = std::round(metres / Inch * 10);
    // Both parts keep the sign of the length. The inches drop theirs when feet stand before them,
    // as the parser applies one minus to both: -0.4572 shows as -1' 6".
    double feet = std::trunc(tenths / 120), rest = std::fmod(tenths, 120);
    if (rest == 0) return Format(feet, 0, u"'");
    int decimals = std::fmod(rest, 10) == 0 ? 0 : 1;
    if (feet == 0) return Format(rest / 10, decimals, u"\"");
    return Format(feet, 0, u"' ") + Format(std::abs(rest) / 10, decimals, u"\"");
}

String WithAlternative(const String& text, const String& alternative) {
    return text + u" (" + alternative + u")";
}

String FormatLength(double metres, bool showAlternative, bool feetAndInches) {
    if (std::abs(metres) < 0.00005) return u"0m"_s; // a tenth of a millimetre is the least that is shown
    // Whether the length is round in imperial units. Metric text gets an alternative only if it
    // is, imperial text only if it is not: 0.6096 shows as 609.6mm (2'), but 0.5 just as 500mm.
    bool isImperial = IsMultiple(metres, metres > Foot ? Inch : Inch / 10);
    if (Expression::UseImperialUnits) {
        String text = FormatImperial(metres, feetAndInches);
        return isImperial || !showAlternative ? text : WithAlternative(text, FormatMetric(metres));
    }
    String text = FormatMetric(metres);
    return isImperial && showAlternative ? WithAlternative(text, FormatImperial(metres, feetAndInches)) : text;
}

/// "2kg", "1.5kg" or "1kg 250g", from the smaller unit and rounded to it before it is split.
String FormatThousands(double value, const char16_t* unit, const char16_t* unitOfFractions, const char16_t* smallUnit) {
    // Takes the value in the small unit: 1499.6 grams round to 1500 and show as 1.5kg, not as 1kg
    // 500g.
    value = std::round(value);
    if (std::fmod(value, 1000) == 0) return Format(value / 1000, 0, unit);
    if (std::fmod(value, 100) == 0) return Format(value / 1000, 1, unitOfFractions);
    return Format(std::trunc(value / 1000), 0, unit) + u" " + Format(std::abs(std::fmod(value, 1000)), 0, smallUnit);
}

String FormatWeight(float kilograms, bool showAlternative) {
    float pounds = kilograms / Pound;
    String imperial = Format(pounds, IsWhole(pounds) ? 0 : 1, u"lbs");
    if (Expression::UseImperialUnits) return imperial;
    String metric = FormatThousands(double(kilograms) * 1000, u"kg", u"kg", u"g");
    return showAlternative ? WithAlternative(metric, imperial) : metric;
}

String FormatPower(double watts) {
    // Rounds as FormatThousands does, so 999.6 watts show as 1kW and not as 1000W.
    return std::round(watts) < 1000 ? Format(watts, 0, u"W") : FormatThousands(watts, u"kW", u"KW", u"W");
}

String FormatRatio(double ratio) {
    // Written this way round to catch NaN as well.
    if (!(ratio > 0)) return String();
    // The side that is not 1: a ratio of 0.02 gives 50 and shows as 1:50.
    double larger = ratio < 1 ? 1 / ratio : ratio;
    int decimals = std::abs(larger - std::round(larger)) < 0.0099 ? 0 : 2;
    return ratio < 1 ? u"1:"_s + Format(larger, decimals, u"") : Format(larger, decimals, u":1");
}

String FormatPlain(double value, int32_t kind) {
    // Indexed by UnitKind. The empty entries have a null unit and belong to kinds that
    // FormatWithPoint sends elsewhere.
    static constexpr struct {
        const char16_t* unit;
        int decimals;
    } Forms[] = {{u"", 2}, {}, {},         {},          {},         {u"s", 3},  {u"°", 1}, {u"Hz", 1},
                 {},       {}, {u"pt", 2}, {u"nit", 2}, {u"lm", 2}, {u"EV", 2}, {u"K", 1}, {u"lx", 1}};
    return Format(value, IsWhole(value) ? 0 : Forms[kind].decimals, Forms[kind].unit);
}

String FormatWithPoint(float value, int32_t kind, bool showAlternative, bool feetAndInches) {
    switch (kind) {
    case Expression::Length:
    case Expression::SignedLength:
        return FormatLength(value, showAlternative, feetAndInches);
    case Expression::Weight:
        return FormatWeight(value, showAlternative);
    case Expression::Power:
        return FormatPower(value);
    case Expression::Angle:
        // Small negative angles show as 0.
        return FormatPlain(value > -0.5f && value < 0 ? 0 : value, kind);
    case Expression::Percentage:
        return Format(double(value) * 100, IsMultiple(value, 0.01) ? 0 : 1, u"%");
    case Expression::Ratio:
        return FormatRatio(value);
    case Expression::ExposureValue:
        return value > 0 ? u"+"_s + FormatPlain(value, kind) : FormatPlain(value, kind);
    default:
        // The range test keeps the index into Forms within bounds.
        return kind >= Expression::Number && kind <= Expression::Illuminance ? FormatPlain(value, kind) : String();
    }
}

} // namespace

String Expression::FormatValue(float value, int32_t kind, bool showAlternative, bool feetAndInches) {
    const char16_t separator[] = {DecimalSeparator, 0};
    // Replaces every point in the text, so no unit may contain one.
    return FormatWithPoint(value, kind, showAlternative, feetAndInches).Replace(u".", separator);
}

double Expression::Remainder(double x, double modulus, double tolerance) {
    double remainder = std::fmod(x, modulus);
    // The second test catches values just below a multiple: fmod(0.3, 0.1) is almost 0.1, not 0.
    // The modulus has to be positive, or that test would hold for any x.
    return std::abs(remainder) < tolerance || modulus - std::abs(remainder) < tolerance ? 0 : remainder;
}

} // namespace Core::Types
