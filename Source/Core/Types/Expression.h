#pragma once

#include "Core/Types/String.h"

namespace Core::Types {

/// How physical values are shown, and what users may type for them: "2.5m", "5' 6 1/2\"", "(1+2)*3", "1:2".
class Expression {
  public:
    /// What a value measures, and the base unit in which it is held.
    enum UnitKind : int32_t {
        Number,
        Length,       // metres, at least 0
        SignedLength, // metres
        Weight,       // kilograms
        Power,        // watts
        Time,         // seconds
        Angle,        // degrees
        Frequency,    // hertz
        Percentage,   // 1 is 100 %
        Ratio,        // above 0
        Points,
        Luminance,    // nits
        LuminousFlux, // lumens
        ExposureValue,
        ColourTemperature, // kelvins
        Illuminance,       // lux
    };

    enum Status : int32_t {
        Valid,
        NoText,
        DivisionByZero,
        OutOfRange,
        NumberExpected,
        WrongUnit,
        UnmatchedParenthesis,
    };

    /// Taken for lengths and weights without a unit.
    enum Unit : int32_t { Metre = 1, Foot = 5, Inch = 6, Pound = 9 };

    // The user's habits, set before the first window opens.
    static inline bool UseImperialUnits = false;
    static inline char16_t DecimalSeparator = u'.';

    /// Null for unknown kinds. The alternative is the other system's unit in parentheses, where it says something;
    /// without feet and inches, imperial lengths are decimal feet.
    static String FormatValue(float value, int32_t kind, bool showAlternative = false, bool feetAndInches = true);

    // All of these do nothing when the status is not Valid on entry.

    /// In the base unit. 0 with any status but Valid and OutOfRange.
    static float Evaluate(const String& text, int32_t kind, int32_t& status);
    static float Parse(const String& text, int32_t kind, Unit defaultUnit, int32_t& status);
    /// Whether Evaluate makes a value of it that the kind can have. An empty text, which is 0 there, has none.
    static bool Check(const String& text, int32_t kind, int32_t& status);

    /// What an edit box for the kind lets through.
    static String GetAllowedCharacters(int32_t kind);

    /// Of x by the modulus, with x's sign; 0 when x lies within the tolerance of a multiple.
    static double Remainder(double x, double modulus, double tolerance = 0.00005);

    /// The ISO 639 code of the user's language, or null.
    static String GetLocaleText();
};

} // namespace Core::Types
