/*
 * Holds named values that can be edited as text, compared, stored and watched. Text goes through
 * TakeText and stored bits through SetStored, and apart from strings read from settings both end
 * in the SetValue of the class, where limits apply and handlers are told. Loading is silent, while
 * accepted text notifies. FourByteProperty does the storing for the kinds that fit into 32 bits,
 * which only supply GetStored and SetStored.
 */
#include "Core/Types/Property.h"

#include "Core/IO/BlockTree.h"
#include "Core/Networking/Network.h"
#include "Core/Registry/Settings.h"

#include <bit>
#include <charconv>
#include <cmath>

namespace Core::Types {

namespace {

template<class T>
T Bound(T value, T minimum, T maximum) {
    // Equal limits mean that there are none. With 0 and 10, 12 becomes 10; with 0 and 0 it stays
    // 12.
    return minimum == maximum ? value : std::max(minimum, std::min(value, maximum));
}

/// By what `get` reads from both, when both are of the kind.
template<class Kind, class Get>
int CompareBy(const Kind& a, const Property& b, Get get) {
    auto* other = dynamic_cast<const Kind*>(&b);
    // Properties of different kinds count as equal, so a sort leaves their order open.
    if (!other) return 0;
    auto x = (a.*get)(), y = (other->*get)();
    return x < y ? -1 : y < x;
}

} // namespace

Property::Property(const String& name, PropertyHandler* handler, int32_t identifier)
    : name_(name)
    , identifier_(identifier) {
    AddHandler(handler);
}

bool Property::AddHandler(PropertyHandler* handler) {
    // The list does not look for duplicates: a handler added twice is called twice.
    if (handler) handlers_.Add(handler);
    return handler != nullptr;
}

void Property::SetReadOnly(bool readOnly) {
    if (readOnly == readOnly_) return;
    // Set before the handlers are called, so that they find the new state when they ask.
    readOnly_ = readOnly;
    handlers_.ForEach([this](PropertyHandler* handler) { handler->OnPropertyStateChanged(this); });
}

// Handlers may add or remove others during the walk, or delete this property and its list with it.
// So nothing that follows a notification, here or in the callers, may touch a member.
void Property::NotifyChanged() {
    handlers_.ForEach([this](PropertyHandler* handler) { handler->OnPropertyChanged(this); });
}

void StringProperty::SetValue(const String& value, bool silent) {
    value_ = value;
    if (!silent) NotifyChanged();
}

bool StringProperty::TakeText(const String& text) {
    SetValue(text);
    return true;
}

int StringProperty::Compare(const Property& other) const {
    auto* text = dynamic_cast<const StringProperty*>(&other);
    return text ? value_.Compare(text->value_) : 0;
}

bool StringProperty::Save(const Registry::Settings& settings, const String& valueName) const {
    return settings.WriteString(valueName, value_);
}

bool StringProperty::Load(const Registry::Settings& settings, const String& valueName) {
    // Reads straight into the value, so handlers hear nothing.
    return settings.ReadString(valueName, value_);
}

bool FourByteProperty::Save(const Registry::Settings& settings, const String& valueName) const {
    uint32_t stored = GetStored();
    return settings.WriteValue(valueName, &stored, sizeof stored);
}

bool FourByteProperty::Load(const Registry::Settings& settings, const String& valueName) {
    uint32_t stored;
    // The number is used only after a successful read; SetStored may still refuse it.
    return settings.ReadValue(valueName, stored) && SetStored(stored);
}

bool FourByteProperty::WriteTo(IO::StreamingContext*, IO::BlockTree* node) const {
    uint32_t stored = GetStored();
    return node->SetData(&stored, sizeof stored);
}

bool FourByteProperty::ReadFrom(IO::StreamingContext*, const IO::BlockTree* node) {
    uint32_t stored;
    // Data of another size is refused before the copy, which always takes four bytes.
    if (node->GetSize() != sizeof stored) return false;
    std::memcpy(&stored, node->GetData().data(), sizeof stored);
    return SetStored(stored);
}

void IPAddressProperty::SetAddress(uint32_t address, bool silent) {
    address_ = address;
    if (!silent) NotifyChanged();
}

String IPAddressProperty::GetText() const {
    return Networking::Network::FormatIPAddress(address_);
}

bool IPAddressProperty::TakeText(const String& text) {
    uint32_t address;
    if (!Networking::Network::ParseIPAddress(text, address)) return false;
    SetAddress(address);
    return true;
}

int IPAddressProperty::Compare(const Property& other) const {
    return CompareBy(*this, other, &IPAddressProperty::GetAddress);
}

bool IPAddressProperty::SetStored(uint32_t stored) {
    // Silent, as in the other kinds, because the value comes from storage and not from the user.
    SetAddress(stored, true);
    return true;
}

ExpressionProperty::ExpressionProperty(const String& name, int32_t unitKind, float value, float minimum, float maximum,
                                       PropertyHandler* handler)
    : FourByteProperty(name, handler)
    , unitKind_(unitKind)
    , minimum_(minimum)
    , maximum_(maximum)
    , value_(value)
    , previousValue_(value) {}

void ExpressionProperty::SetValue(float value, bool silent) {
    // The previous value is the one before this call, even if both are the same. Limits apply here
    // but not in the constructor, which takes its value as it is.
    previousValue_ = std::exchange(value_, Bound(value, minimum_, maximum_));
    if (!silent) NotifyChanged();
}

bool ExpressionProperty::TakeText(const String& text) {
    int32_t status = Expression::Valid;
    float value = Expression::Evaluate(text, unitKind_, status);
    // A value that its kind cannot have, such as a negative weight, is refused; one that only
    // exceeds this property's limits is moved to the nearest.
    if (status != Expression::Valid) return false;
    SetValue(value);
    return true;
}

int ExpressionProperty::Compare(const Property& other) const {
    return CompareBy(*this, other, &ExpressionProperty::GetValue);
}

uint32_t ExpressionProperty::GetStored() const {
    return std::bit_cast<uint32_t>(value_);
}

bool ExpressionProperty::SetStored(uint32_t stored) {
    float value = std::bit_cast<float>(stored);
    // Any 32 bits can come from storage, including those of NaN or infinity, which are turned away
    // and leave the value as it was.
    if (!std::isfinite(value)) return false;
    SetValue(value, true);
    return true;
}

IntProperty::IntProperty(const String& name, int32_t value, int32_t minimum, int32_t maximum, PropertyHandler* handler)
    : FourByteProperty(name, handler)
    , minimum_(minimum)
    , maximum_(maximum)
    , value_(value) {}

void IntProperty::SetValue(int32_t value, bool silent) {
    value_ = Bound(value, minimum_, maximum_);
    if (!silent) NotifyChanged();
}

int32_t IntProperty::Parse(const String& text) {
    std::string native = text.TrimStart().ToNative();
    // from_chars takes a minus but no plus, so a plus is stepped over.
    const char* start = native.c_str() + (native.starts_with('+') ? 1 : 0);
    int32_t value = 0;
    auto result = std::from_chars(start, native.c_str() + native.size(), value);
    // Too large numbers end at the nearest limit: 99999999999 gives INT32_MAX. Without a number at
    // the start the result is 0, and what follows a number is ignored, so 12px gives 12.
    if (result.ec == std::errc::result_out_of_range) return *start == '-' ? INT32_MIN : INT32_MAX;
    return value;
}

bool IntProperty::TakeText(const String& text) {
    if (text.IsEmpty()) return false;
    SetValue(Parse(text));
    return true;
}

int IntProperty::Compare(const Property& other) const {
    return CompareBy(*this, other, &IntProperty::GetValue);
}

bool IntProperty::SetStored(uint32_t stored) {
    SetValue(int32_t(stored), true);
    return true;
}

const AlternativesProperty::Alternative* AlternativesProperty::Find(int32_t value) const {
    for (const Alternative* alternative : alternatives_) {
        if (alternative->value == value) return alternative;
    }
    return nullptr;
}

void AlternativesProperty::SetValue(int32_t value, bool silent) {
    // A value that is not among the alternatives changes nothing and notifies nobody, also when it
    // comes from storage.
    if (!Find(value)) return;
    value_ = value;
    if (!silent) NotifyChanged();
}

String AlternativesProperty::GetText() const {
    const Alternative* alternative = Find(value_);
    return alternative ? alternative->label : String();
}

std::vector<Property::Choice> AlternativesProperty::GetChoices() const {
    std::vector<Choice> choices;
    for (const Alternative* alternative : alternatives_) {
        // Hidden alternatives are not offered, but they can still be set and keep their label in
        // GetText.
        if (alternative->visible) choices.push_back({alternative->label, alternative->value});
    }
    return choices;
}

int AlternativesProperty::Compare(const Property& other) const {
    auto* alternatives = dynamic_cast<const AlternativesProperty*>(&other);
    // Orders by the labels that users see, not by the numbers behind them.
    return alternatives ? GetText().Compare(alternatives->GetText()) : 0;
}

bool AlternativesProperty::SetStored(uint32_t stored) {
    SetValue(int32_t(stored), true);
    return true;
}

void ColorProperty::SetValue(Color value, bool silent) {
    value_ = value;
    if (!silent) NotifyChanged();
}

// Red in the lowest byte.
uint32_t ColorProperty::GetStored() const {
    // Red 0x11, green 0x22, blue 0x33 and alpha 0x44 give 0x44332211. SetStored has to take the
    // bytes apart in the same order.
    return uint32_t(value_.alpha) << 24 | uint32_t(value_.blue) << 16 | uint32_t(value_.green) << 8 | value_.red;
}

bool ColorProperty::SetStored(uint32_t stored) {
    SetValue(Color(uint8_t(stored), uint8_t(stored >> 8), uint8_t(stored >> 16), uint8_t(stored >> 24)), true);
    return true;
}

} // namespace Core::Types
