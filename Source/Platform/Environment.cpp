/*
 * Answers questions about the user's folders, language and locale and about the machine, from
 * environment variables, the C library and files of the system. The folder functions prefer a
 * variable with an absolute path and otherwise fall back to a usual place, mostly below the home
 * folder. Nothing is kept between calls, so each call sees the environment as it is then.
 */
#include "Platform/Environment.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <langinfo.h>
#include <locale.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Platform {

namespace {

/// The first folder of a variable; relative ones don't count.
std::string FromVariable(const char* name) {
    const char* value = std::getenv(name);
    if (!value || *value != '/') return {};
    std::string folders = value;
    // Without a colon, find gives npos and the whole value stays. "/a/xdg:/b/xdg" gives "/a/xdg".
    return folders.substr(0, folders.find(':'));
}

std::string BelowHome(const char* variable, const char* usual) {
    std::string folder = FromVariable(variable);
    if (!folder.empty()) return folder;
    return GetHomeFolder() + usual;
}

} // namespace

std::string GetHomeFolder() {
    std::string home = FromVariable("HOME");
    if (!home.empty()) return home;
    const passwd* user = ::getpwuid(::getuid());
    return user ? user->pw_dir : "/";
}

std::string GetConfigurationFolder() {
    return BelowHome("XDG_CONFIG_HOME", "/.config");
}

std::string GetMachineConfigurationFolder() {
    std::string folder = FromVariable("XDG_CONFIG_DIRS");
    return folder.empty() ? "/etc/xdg" : folder;
}

std::string GetDataFolder() {
    return BelowHome("XDG_DATA_HOME", "/.local/share");
}

std::string GetStateFolder() {
    return BelowHome("XDG_STATE_HOME", "/.local/state");
}

bool CreateFolders(const std::string& path, unsigned mode) {
    if (::mkdir(path.c_str(), mode) == 0) return true;
    if (errno == EEXIST) return std::filesystem::is_directory(path);
    size_t slash = path.rfind('/');
    if (errno != ENOENT || slash == std::string::npos || slash == 0) return false;
    // For "/a/b/c" with only "/a" there, the first mkdir fails with ENOENT, the call for "/a/b"
    // succeeds, and the second mkdir makes "c". EEXIST is fine by then: another process may have
    // been faster, or the path ends in a slash.
    return CreateFolders(path.substr(0, slash), mode) && (::mkdir(path.c_str(), mode) == 0 || errno == EEXIST);
}

std::string GetLanguage() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        // An empty variable counts as unset, but the first one with a value decides, even if it is
        // "C".
        if (!value || !*value) continue;
        std::string locale = value;
        // "de_AT.UTF-8" becomes "de", and "C.UTF-8" becomes "C", which counts as no language.
        // Without any of these characters, min turns npos into the full length.
        locale.resize(std::min(locale.find_first_of("_.@"), locale.size()));
        return locale == "C" || locale == "POSIX" ? std::string() : locale;
    }
    return {};
}

/// One item of the locale that the environment names; the process's own stays "C". Items that are numbers have one byte
/// and no end.
static std::string GetLocaleItem(nl_item item, size_t longest = 100) {
    locale_t locale = ::newlocale(LC_ALL_MASK, "", nullptr);
    if (!locale) return {};
    const char* value = ::nl_langinfo_l(item, locale);
    // The value belongs to the locale, so it is copied before that is freed.
    std::string text(value, ::strnlen(value, longest));
    ::freelocale(locale);
    return text;
}

bool UsesImperialUnits() {
    return GetLocaleItem(_NL_MEASUREMENT_MEASUREMENT, 1) == "\2";
}

char16_t GetDecimalSeparator() {
    std::string separator = GetLocaleItem(RADIXCHAR);
    // A separator of several bytes doesn't fit the cast, and without a locale the text is empty;
    // both give a point.
    return separator.size() == 1 ? char16_t(separator[0]) : u'.';
}

uint64_t GetMemorySize() {
    return uint64_t(::sysconf(_SC_PHYS_PAGES)) * uint64_t(::sysconf(_SC_PAGESIZE));
}

std::string GetProgramPath() {
    std::error_code error;
    // With the error argument a failure gives an empty path instead of an exception.
    return std::filesystem::read_symlink("/proc/self/exe", error).native();
}

std::string GetMachineIdentifier() {
    std::string identifier;
    // Reads one word, so the line's end stays out; if the file can't be opened, the string stays
    // empty.
    std::ifstream("/etc/machine-id") >> identifier;
    return identifier;
}

} // namespace Platform
