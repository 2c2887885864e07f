#pragma once

#include "Core/Translation.h"
#include "UI/Support/Cells/ObjectCells.h"

/// What the tables of object cells are written in.
namespace UI::Support::CellRows {

using Core::operator""_s;
using Core::Types::Expression;
using Core::Types::String;
using Model::Base::DocumentProperty;
using Model::Base::Object;
using Cell = std::unique_ptr<UIProperty>;

constexpr int32_t MaximumChannel = 65'535;

inline String GetPhrase(const String& phrase) {
    return Core::Translate(u"Object"_s, phrase);
}

inline Cell MakeCell(const String& name, DocumentProperty<String>& property, int32_t) {
    return std::make_unique<StringUIProperty>(name, property);
}
inline Cell MakeCell(const String& name, DocumentProperty<bool>& property, int32_t) {
    return std::make_unique<CheckBoxUIProperty>(name, property);
}
inline Cell MakeCell(const String& name, DocumentProperty<Core::Types::Color>& property, int32_t) {
    return std::make_unique<ColorUIProperty>(name, property);
}
inline Cell MakeCell(const String& name, DocumentProperty<int32_t>& property, int32_t maximum) {
    return std::make_unique<Int32UIProperty>(name, property, 0, maximum, nullptr, true);
}
inline Cell MakeCell(const String& name, DocumentProperty<float>& property, int32_t unit) {
    constexpr float LargestLength = 1000; // nobody could take hold of what is still longer
    const float maximum = unit == Expression::Percentage ? 1 : unit == Expression::Length ? LargestLength : 0;
    // Equal bounds are none.
    return std::make_unique<ExpressionUIProperty>(name, property, unit, 0.0f, maximum);
}

template<class Owner, class T>
std::type_identity<Owner> GetOwner(DocumentProperty<T> Owner::*);
template<class Owner, class T>
std::type_identity<T> GetValue(DocumentProperty<T> Owner::*);

struct Phrase {
    char16_t text[28] = {};
    template<size_t Size>
    constexpr Phrase(const char16_t (&literal)[Size]) {
        std::copy_n(literal, Size, text);
    }
};

/// For a number, the last argument is its maximum, for physical values their unit.
template<Phrase Name, auto Member, int32_t Kind = 0>
constexpr ObjectCell Row{[](Object& object) {
    using Owner = typename decltype(GetOwner(Member))::type;
    return MakeCell(GetPhrase(String::FromLiteral(Name.text)), static_cast<Owner&>(object).*Member, Kind);
}};

struct NamedValue {
    int32_t value;
    const char16_t* phrase;
};
template<Phrase Name, auto Member, const auto& Choices>
constexpr ObjectCell ChoiceRow{[](Object& object) -> Cell {
    using Owner = typename decltype(GetOwner(Member))::type;
    using Value = typename decltype(GetValue(Member))::type;
    auto cell = std::make_unique<AlternativesUIProperty<Value>>(GetPhrase(String::FromLiteral(Name.text)),
                                                                static_cast<Owner&>(object).*Member);
    for (const NamedValue& each : Choices) {
        cell->AddAlternative(GetPhrase(String::FromLiteral(each.phrase)), Value(each.value));
    }
    return cell;
}};

/// Only of objects for which the condition holds.
template<auto Condition, const ObjectCell& Inner>
constexpr ObjectCell When{[](Object& object) -> Cell { return Condition(object) ? Inner.make(object) : nullptr; }};

/// What follows has a heading of its own.
template<Phrase Name>
constexpr ObjectCell Heading{[](Object&) -> Cell { return nullptr; }, Name.text};

/// Of lamps, effects and whatever else is a fixture; empty for other classes.
std::span<const ObjectCell> GetFixtureCells(uint32_t classCode);

} // namespace UI::Support::CellRows
