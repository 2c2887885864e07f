#pragma once

#include <cstdint>
#include <string>

namespace Platform {

// Where the desktop wants a user's files of each kind; the XDG variables redirect them.
std::string GetConfigurationFolder();
std::string GetMachineConfigurationFolder();
std::string GetDataFolder();
/// For logs and what else may be lost.
std::string GetStateFolder();
std::string GetHomeFolder();
/// With its parents; true when it is there afterwards.
bool CreateFolders(const std::string& path, unsigned mode = 0700);

/// The user's language as ISO 639 writes it, "de"; empty when none is set.
std::string GetLanguage();
// What the user's locale says.
bool UsesImperialUnits();
char16_t GetDecimalSeparator();

/// Of the whole machine, in bytes.
uint64_t GetMemorySize();

/// The running program's file; empty when unknown.
std::string GetProgramPath();
/// Fixed since the system's installation and confidential: derive from it, never store or send it. Empty when unknown.
std::string GetMachineIdentifier();

} // namespace Platform
