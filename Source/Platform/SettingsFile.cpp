/*
 * Keeps settings as lines of the form name=text:... or name=bytes:..., where text is escaped and
 * bytes are hexadecimal. The constructor only works out paths; Read scans the lines for the first
 * matching name, and Write reads them all, changes or adds one and replaces the whole file. Names
 * are escaped in the same way on both sides and compared in that form. Writers in a folder take
 * turns through its lock file, while readers take no lock.
 */
#include "Platform/SettingsFile.h"

#include "Platform/Environment.h"
#include "Platform/FileReplacement.h"

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <fcntl.h>
#include <sys/file.h>
#include <vector>

namespace Platform {

namespace {

constexpr std::string_view TextMark = "text:";
constexpr std::string_view BytesMark = "bytes:";
constexpr char Digits[] = "0123456789abcdef";

void AppendHex(std::string& text, char byte) {
    text += Digits[uint8_t(byte) >> 4];
    text += Digits[uint8_t(byte) & 15];
}

std::optional<char> ParseHex(std::string_view digits) {
    size_t high = digits.size() == 2 ? std::string_view(Digits).find(digits[0]) : std::string_view::npos;
    size_t low = digits.size() == 2 ? std::string_view(Digits).find(digits[1]) : std::string_view::npos;
    if (high >= 16 || low >= 16) return std::nullopt;
    return char(high << 4 | low);
}

/// Writes control characters and those given as "%" with two digits.
std::string Escape(std::string_view text, std::string_view unsafe = {}) {
    std::string result;
    for (char c : text) {
        // The percent sign is escaped too, or Unescape would change a text that happens to contain
        // "%41". UTF-8 bytes above 0x7F pass unchanged.
        if (uint8_t(c) < ' ' || c == 0x7F || c == '%' || unsafe.find(c) != std::string_view::npos) {
            result += '%';
            AppendHex(result, c);
        } else {
            result += c;
        }
    }
    return result;
}

std::string Unescape(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // A percent sign without two valid digits after it stays as it is: "5%" remains "5%",
        // while "5%25" becomes "5%".
        std::optional<char> escaped = text[i] == '%' ? ParseHex(text.substr(i + 1, 2)) : std::nullopt;
        result += escaped.value_or(text[i]);
        if (escaped) i += 2;
    }
    return result;
}

std::string EncodeBytes(std::string_view bytes) {
    std::string result;
    for (char byte : bytes) AppendHex(result, byte);
    return result;
}

std::optional<std::string> DecodeBytes(std::string_view digits) {
    std::string result;
    for (; !digits.empty(); digits.remove_prefix(std::min<size_t>(2, digits.size()))) {
        std::optional<char> byte = ParseHex(digits.substr(0, 2));
        if (!byte) return std::nullopt;
        result += *byte;
    }
    return result;
}

char Fold(char c) {
    return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}

/// What follows "name=" in a line of that name.
std::optional<std::string_view> FindValue(std::string_view line, std::string_view escapedName) {
    size_t length = escapedName.size();
    // An equals sign within a name is escaped as %3d, so the one at this place is the separator.
    if (line.size() <= length || line[length] != '=') return std::nullopt;
    if (!std::ranges::equal(line.substr(0, length), escapedName, {}, Fold, Fold)) return std::nullopt;
    return line.substr(length + 1);
}

/// A missing file has no lines; null when there is one that can't be read.
std::optional<std::vector<std::string>> ReadLines(const std::string& path) {
    std::vector<std::string> lines;
    FileHandle file = FileHandle::OpenForReading(path);
    if (!file.IsOpen()) return errno == ENOENT ? std::optional(lines) : std::nullopt;
    std::string content(file.GetSize(), '\0');
    // A short read counts as a failure, or Write would put back only part of the settings.
    if (file.Read(content.data(), content.size()) != content.size()) return std::nullopt;
    for (size_t at = 0, end; at < content.size(); at = end + 1) {
        // The last line needs no line feed: "a\nb" and "a\nb\n" both give two lines.
        end = std::min(content.find('\n', at), content.size());
        lines.push_back(content.substr(at, end - at));
    }
    return lines;
}

} // namespace

SettingsFile::SettingsFile(bool ofUser, std::span<const std::string> key)
    : ofUser_(ofUser)
    , path_(ofUser ? GetConfigurationFolder() : GetMachineConfigurationFolder()) {
    // With the key {"a", "b/c"}, folder_ ends in "/a" and path_ in "/a/b%2fc.conf"; Write creates
    // folder_ before it needs the file.
    for (const std::string& part : key) {
        folder_ = path_;
        // A dot in front would hide the file or lead out of the folder.
        path_ += (part.starts_with('.') ? "/%2e" : "/") + Escape(part.substr(part.starts_with('.')), "/");
    }
    path_ += ".conf";
}

std::optional<SettingsFile::Value> SettingsFile::Read(std::string_view name) const {
    std::string escapedName = Escape(name, "=");
    // A file that can't be read counts as empty here, whereas Write refuses it rather than lose
    // its lines.
    for (const std::string& line : ReadLines(path_).value_or(std::vector<std::string>())) {
        std::optional<std::string_view> value = FindValue(line, escapedName);
        if (!value) continue;
        if (value->starts_with(TextMark)) return Value{Unescape(value->substr(TextMark.size())), true};
        if (!value->starts_with(BytesMark)) return std::nullopt;
        std::optional<std::string> bytes = DecodeBytes(value->substr(BytesMark.size()));
        return bytes ? std::optional(Value{*bytes, false}) : std::nullopt;
    }
    return std::nullopt;
}

bool SettingsFile::Write(std::string_view name, const Value& value) const {
    if (!CreateFolders(folder_, ofUser_ ? 0700 : 0755)) return false;
    // Two writers would each drop the other's value. Some network folders know no locks; values are kept there too.
    FileHandle lock(::open((folder_ + "/.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    if (!lock.IsOpen()) return false;
    // The lock is on a file of its own because Place puts a new file at path_, and a lock on the
    // old one would no longer keep others out.
    while (::flock(lock.GetDescriptor(), LOCK_EX) != 0 && errno == EINTR) {
    }

    // Only after the lock, so that what another writer has just stored is included.
    std::optional<std::vector<std::string>> lines = ReadLines(path_);
    if (!lines) return false;
    std::string escapedName = Escape(name, "=");
    auto old = std::ranges::find_if(*lines, [&](const auto& line) { return FindValue(line, escapedName).has_value(); });
    // An unknown name gets a new line at the end; a known one keeps its place but takes the
    // caller's spelling.
    if (old == lines->end()) old = lines->insert(old, std::string());
    *old = escapedName + '=';
    *old += value.isText ? TextMark : BytesMark;
    *old += value.isText ? Escape(value.content) : EncodeBytes(value.content);

    std::string content;
    for (const std::string& line : *lines) content += line + '\n';
    FileReplacement file(path_, ofUser_ ? 0600 : 0644);
    return file.GetHandle().IsOpen() && file.GetHandle().Write(content.data(), content.size()) && file.Place();
}

} // namespace Platform
