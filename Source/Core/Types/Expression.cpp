/*
 * Turns typed text such as 5' 6" into a float in the base unit of its kind. Tokenize splits the
 * text into numbers, units and operators, CheckUnits refuses foreign units and bad nesting, and
 * Evaluator computes the result by recursive descent from Sum through Product to Factor. That
 * order matters, because the evaluator reports nothing but division by zero and relies on tokens
 * that have passed both steps. Failures travel in the caller's status, while half-typed input such
 * as 5+ still gives a value.
 */
#include "Core/Types/Expression.h"

#include "Platform/Environment.h"

#include <array>
#include <charconv>
#include <cmath>

namespace Core::Types {

namespace {

struct UnitText {
    std::string_view text;
    int32_t kind;
    // Takes the typed number to the base unit: 250g is 250 * 0.001 = 0.25 kilograms.
    float factor;
};

// Sum tests a term's unit for equality with FootFactor, so the table has to use this very
// constant.
constexpr float FootFactor = 0.3048f, InchFactor = 0.0254f;

// In the order in which they are tried. The texts are Latin-1.
constexpr UnitText Units[] = {
    {"mm", Expression::Length, 0.001f},
    {"cm", Expression::Length, 0.01f},
    {"dm", Expression::Length, 0.1f},
    {"m", Expression::Length, 1},
    {"'", Expression::Length, FootFactor},
    {"\"", Expression::Length, InchFactor},
    {"kgs", Expression::Weight, 1},
    {"kg", Expression::Weight, 1},
    {"gs", Expression::Weight, 0.001f},
    {"g", Expression::Weight, 0.001f},
    {"lbs", Expression::Weight, 0.454f},
    {"lb", Expression::Weight, 0.454f},
    {"kw", Expression::Power, 1000},
    {"kva", Expression::Power, 1000},
    {"w", Expression::Power, 1},
    {"va", Expression::Power, 1},
    {"s", Expression::Time, 1},
    {"\xB0", Expression::Angle, 1},
    {"Hz", Expression::Frequency, 1},
    {"%", Expression::Percentage, 0.01f},
    {"pt", Expression::Points, 1},
    {"nit", Expression::Luminance, 1},
    {"lm", Expression::LuminousFlux, 1},
    {"EV", Expression::ExposureValue, 1},
    {"K", Expression::ColourTemperature, 1},
    {"lx", Expression::Illuminance, 1},
};

char ToLower(char c) {
    return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}

// The first entry that the text starts with wins, so a longer unit has to stand before its own
// beginning: with m ahead of mm, 5mm would leave a stray m where a number is expected.
const UnitText* FindUnit(std::string_view text) {
    for (const UnitText& unit : Units) {
        std::string_view start = text.substr(0, unit.text.size());
        // Watts are shown as "kW", "KW" and "W".
        bool anyCase = unit.kind == Expression::Power;
        // Only the typed character is lowered, so power units have to be lower case in the table.
        if (std::ranges::equal(start, unit.text, {}, [=](char c) { return anyCase ? ToLower(c) : c; })) return &unit;
    }
    return nullptr;
}

/// A number, a unit or an operator.
struct Token {
    char character = 0;
    const UnitText* unit = nullptr;
    double number = 0;

    bool IsNumber() const { return !character && !unit; }
};
using Tokens = Collections::ValBuffer<Token>;

void SkipBlanks(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
}

/// Takes operators of the set as long as they follow each other, with blanks between them.
void TakeOperators(std::string_view& text, std::string_view set, size_t most, Tokens& tokens) {
    SkipBlanks(text);
    // With a limit of 1, 5--3 gives up one minus here and leaves the other for the next pass of
    // Tokenize.
    for (; most > 0 && !text.empty() && set.find(text[0]) != std::string_view::npos; --most) {
        tokens.Append({.character = text[0]});
        text.remove_prefix(1);
        SkipBlanks(text);
    }
}

bool TakeNumber(std::string_view& text, Tokens& tokens) {
    if (text.starts_with('+')) text.remove_prefix(1);
    // Otherwise "nan" and "inf" would be numbers.
    if (text.find_first_of("0123456789.") != 0) return false;
    Token token;
    // Expects a point whatever the locale is, and fails for numbers beyond a double, such as
    // 1e999.
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), token.number);
    if (error != std::errc()) return false;
    tokens.Append(token);
    text.remove_prefix(end - text.data());
    return true;
}

int32_t Tokenize(const String& expression, Tokens& tokens) {
    if (expression.IsNull()) return Expression::NoText;
    std::string latin1;
    // A comma is a decimal point, so 1,500 is one and a half. Characters outside Latin-1 become a
    // question mark, which matches nothing, instead of being cut down to a byte that might.
    for (char16_t unit : expression.View()) latin1 += unit == u',' ? '.' : unit < 256 ? char(unit) : '?';
    for (std::string_view text = latin1; !text.empty();) {
        TakeOperators(text, "(", text.size(), tokens);
        // A leading minus is left to the operator step below, and the next pass looks for its
        // number.
        if (!text.starts_with('-')) {
            if (!TakeNumber(text, tokens)) return Expression::NumberExpected;
            SkipBlanks(text);
            if (const UnitText* unit = FindUnit(text)) {
                tokens.Append({.unit = unit});
                text.remove_prefix(unit->text.size());
            }
            TakeOperators(text, ")", text.size(), tokens);
        }
        TakeOperators(text, "+-*/():", 1, tokens);
    }
    return Expression::Valid;
}

int32_t CheckUnits(const Tokens& tokens, int32_t kind) {
    // Evaluating recurses at each level.
    constexpr int DeepestNesting = 100;
    if (kind == Expression::SignedLength) kind = Expression::Length;
    int open = 0;
    for (const Token& token : tokens) {
        if (token.unit && token.unit->kind != kind) return Expression::WrongUnit;
        open += (token.character == '(') - (token.character == ')');
        // A surplus closing parenthesis fails at once, but one that is still open at the end
        // passes: (1+2 is read as 3.
        if (open < 0 || open > DeepestNesting) return Expression::UnmatchedParenthesis;
    }
    return Expression::Valid;
}

/// A number and the factor of its unit; 0 when it has none yet.
struct Quantity {
    double number = 0;
    double unit = 0;
};

/// The tokens of a text whose units fit.
int32_t Read(const String& text, int32_t kind, Tokens& tokens) {
    int32_t status = Tokenize(text, tokens);
    return status == Expression::Valid ? CheckUnits(tokens, kind) : status;
}

class Evaluator {
  public:
    Evaluator(const Tokens& tokens, double defaultUnit)
        : tokens_(tokens)
        , defaultUnit_(defaultUnit) {}

    // Works only once per evaluator, since the position is not reset.
    double Evaluate() { return InBaseUnit(Sum()); }
    bool HasDividedByZero() const { return dividedByZero_; }

  private:
    double InBaseUnit(Quantity q) const { return q.number * (q.unit ? q.unit : defaultUnit_); }
    const Token& Peek(uint32_t ahead = 0) const {
        // Stands behind the last token, so that Sum ends alike at the end of a group and of the
        // text. Take looks at real tokens only and cannot step over it.
        static constexpr Token end{.character = ')'};
        return at_ + ahead < tokens_.GetCount() ? tokens_[at_ + ahead] : end;
    }
    bool Take(char character) {
        bool found = at_ < tokens_.GetCount() && tokens_[at_].character == character;
        at_ += found;
        return found;
    }

    /// Terms that stand next to each other share the last sign: -1' 6" is minus one foot and minus six inches.
    Quantity Sum() {
        Quantity sum;
        double sign = 1;
        double following = 0; // the unit of a number without one: 1'6 leaves out the inch mark
        while (Peek().character != ')') {
            if (Take('+')) {
                sign = 1;
                following = 0;
            } else if (Take('-')) {
                sign = -1;
                following = 0;
            }
            if (Peek().character == ')') break;
            Quantity term = Product();
            term.number *= sign;
            if (term.unit) {
                // After feet, a bare number is inches: 1'6 is 0.3048 + 6 * 0.0254 = 0.4572. A new
                // sign clears this, so the 6 in 1'+6 has the default unit.
                following = term.unit == FootFactor ? InchFactor : 0;
            } else {
                term.unit = following;
            }
            // Without units on both sides the sum has none either, so that (1+2)*3cm can still
            // become 9cm. Unequal units meet in the base unit: with feet as default, 2+1m is
            // 0.6096 + 1 = 1.6096.
            if (term.unit == sum.unit) {
                sum.number += term.number;
            } else {
                sum = {InBaseUnit(sum) + InBaseUnit(term), 1};
            }
        }
        return sum;
    }

    Quantity Product() {
        Quantity result = Factor();
        while (true) {
            if (Take('*')) {
                Quantity right = Factor();
                result.number *= right.number;
                // A missing unit is 0, so adding keeps the one that is there: 2*3cm is 6cm.
                result.unit = result.unit && right.unit ? result.unit * right.unit : result.unit + right.unit;
            } else if (Take('/') || Take(':')) {
                Quantity right = Factor();
                // Dividing by 1 instead keeps the number finite here; Parse turns the flag into a
                // status.
                if (right.number == 0) dividedByZero_ = true;
                result.number /= right.number ? right.number : 1;
                if (result.unit && right.unit) {
                    // Two units cancel out: 1'/6" is 1/6 * 0.3048 / 0.0254 = 2, which has no unit
                    // again.
                    result = {result.number * result.unit / right.unit, 0};
                } else {
                    result.unit += right.unit; // 1/2" is half an inch
                }
            } else {
                return result;
            }
        }
    }

    Quantity Factor() {
        double sign = 1;
        while (Take('-')) sign = -sign;
        Quantity result{1}; // for an operator that nothing follows yet
        if (Take('(')) {
            result = Sum();
            Take(')');
        } else if (Peek().IsNumber()) {
            result.number = Peek().number;
            // A whole number before a fraction looks ahead for the fraction's unit. With metres as
            // default, 5 1/2" would otherwise be five metres and half an inch.
            if (Peek(1).unit) {
                result.unit = Peek(1).unit->factor;
                ++at_;
            } else if (Peek(1).IsNumber() && Peek(2).character == '/' && Peek(3).IsNumber() && Peek(4).unit) {
                result.unit = Peek(4).unit->factor; // 5 1/2" is inches throughout
            }
            ++at_;
        }
        result.number *= sign;
        return result;
    }

    // Refers to the caller's list, which has to outlive the evaluator.
    const Tokens& tokens_;
    double defaultUnit_;
    uint32_t at_ = 0;
    bool dividedByZero_ = false;
};

// A unit that does not fit the kind gives the base unit, so Metre means kilograms for weights. A
// bare 50 as a percentage becomes 0.5.
double GetDefaultFactor(int32_t kind, Expression::Unit unit) {
    switch (kind) {
    case Expression::Length:
    case Expression::SignedLength:
        return unit == Expression::Foot ? 0.3048 : unit == Expression::Inch ? 0.0254 : 1;
    case Expression::Weight:
        return unit == Expression::Pound ? 0.454 : 1;
    case Expression::Percentage:
        return 0.01;
    default:
        return 1;
    }
}

bool IsInRange(float value, int32_t kind) {
    switch (kind) {
    case Expression::Number:
    case Expression::SignedLength:
    case Expression::Angle:
    case Expression::ExposureValue:
        return true;
    case Expression::Ratio:
        return value > 0;
    default:
        return value >= 0;
    }
}

} // namespace

float Expression::Evaluate(const String& text, int32_t kind, int32_t& status) {
    // A number without a unit has the one that is shown.
    const Unit imperial = kind == Weight ? Pound : Foot;
    return Parse(text, kind, UseImperialUnits ? imperial : Metre, status);
}

float Expression::Parse(const String& text, int32_t kind, Unit defaultUnit, int32_t& status) {
    // An earlier failure stays in place, so a caller can read several texts in a row and test the
    // status once.
    if (status != Valid) return 0;
    Tokens tokens;
    status = Read(text, kind, tokens);
    if (status != Valid) return 0;
    Evaluator evaluator(tokens, GetDefaultFactor(kind, defaultUnit));
    float value = float(evaluator.Evaluate());
    if (evaluator.HasDividedByZero()) {
        status = DivisionByZero;
        return 0;
    }
    // Tested after narrowing, since 1e39 fits a double but not a float.
    if (!std::isfinite(value)) {
        status = OutOfRange;
        return 0;
    }
    // Unlike the failures above, this one keeps the value: -2m as a Length returns -2 together
    // with OutOfRange.
    if (!IsInRange(value, kind)) status = OutOfRange;
    return value;
}

bool Expression::Check(const String& text, int32_t kind, int32_t& status) {
    // Evaluate then leaves the status alone; it would take an empty text that is not null for a
    // valid 0.
    if (status == Valid && text.IsEmpty()) status = NoText;
    Evaluate(text, kind, status);
    return status == Valid;
}

String Expression::GetAllowedCharacters(int32_t kind) {
    // Indexed by UnitKind, so the entries follow the order of the enum. A unit added to the table
    // above needs its characters here too.
    static constexpr const char16_t* Characters[] = {
        u"+-*/()",  u"+-*/()mcd'\"", u"+-*/()mcd'\"", u"+-*/()kglbs", u"+-*/()kwvaKWVA",
        u"+-*/()s", u"+-*/()°",      u"+-*/()Hz",     u"+-*/()%",     u":",
        u"pt",      u"nit",          u"lm",           u"EV",          u"K",
        u"lx",
    };
    if (kind < 0 || size_t(kind) >= std::size(Characters)) return String();
    return u".,-0123456789 \t\b"_s + Characters[kind];
}

String Expression::GetLocaleText() {
    std::string language = Platform::GetLanguage();
    return language.empty() ? String() : String::FromNative(language);
}

} // namespace Core::Types
