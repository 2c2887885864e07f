/*
 * Reads and writes named values in a settings file chosen by user, company, product and an
 * optional section. Each call opens the file anew, so no state is kept between calls. ReadData is
 * the base of the other reads and yields plain bytes, with text turned into UTF-16; the typed
 * reads then check the size and form.
 */
#include "Core/Registry/Settings.h"

#include "Platform/SettingsFile.h"

namespace Core::Registry {

using Types::String;
using Types::Collections::ValBuffer;

namespace {

Platform::SettingsFile OpenKey(bool currentUser, const String& company, const String& product, const String& section) {
    std::string parts[] = {company.ToNative(), product.ToNative(), section.ToNative()};
    // A null section leaves out the third part, so the values belong to the product itself.
    return Platform::SettingsFile(currentUser, std::span(parts).first(section.IsNull() ? 2 : 3));
}

} // namespace

bool Settings::ReadData(const String& name, ValBuffer<uint8_t>& bytes) const {
    auto value = OpenKey(currentUser_, company_, product_, section_).Read(name.ToNative());
    if (!value) return false;
    // Cleared only now, so a missing value leaves the caller's bytes as they were.
    bytes.Clear();
    if (!value->isText)
        return bytes.AppendRange(reinterpret_cast<uint8_t*>(value->content.data()), value->content.size());
    String text = String::FromNative(value->content);
    // Two bytes for each unit and two for the terminating zero: "ab" gives 6 bytes.
    return bytes.AppendRange(reinterpret_cast<const uint8_t*>(text.GetText()), size_t(text.GetLength()) * 2 + 2);
}

bool Settings::ReadString(const String& name, String& value) const {
    ValBuffer<uint8_t> bytes;
    if (!ReadData(name, bytes) || bytes.IsEmpty() || bytes.GetCount() % 2) return false;
    // New arrays are aligned for every plain value.
    std::u16string_view units(reinterpret_cast<const char16_t*>(bytes.GetData()), bytes.GetCount() / 2);
    // Bytes stored as data pass as a string only if they end in a zero unit.
    if (units.back()) return false;
    value = String::FromView(units);
    return true;
}

bool Settings::ReadFourBytes(const String& name, void* value) const {
    ValBuffer<uint8_t> bytes;
    // Any other size is refused and leaves the caller's value untouched.
    if (!ReadData(name, bytes) || bytes.GetCount() != 4) return false;
    std::memcpy(value, bytes.GetData(), 4);
    return true;
}

bool Settings::WriteString(const String& name, const String& value) const {
    return OpenKey(currentUser_, company_, product_, section_).Write(name.ToNative(), {value.ToNative(), true});
}

bool Settings::WriteValue(const String& name, const void* bytes, uint32_t size) const {
    // Serves as a container of bytes; with the size given, zeros inside are kept.
    std::string content(static_cast<const char*>(bytes), size);
    return OpenKey(currentUser_, company_, product_, section_).Write(name.ToNative(), {std::move(content), false});
}

} // namespace Core::Registry
