/*
 * Keeps a pointer to the current process object and answers questions about the program's location
 * and the machine. The pointer is set and cleared without a lock.
 */
#include "Core/Process.h"

#include "Core/Cryptography/Sha1.h"
#include "Core/IO/File.h"
#include "Platform/Environment.h"

namespace Core {

using Types::String;

namespace {
constinit Process* current = nullptr;
}

Process::Process() {
    if (!current) current = this;
}

Process::~Process() {
    // Destroying a later object leaves the current one in place.
    if (current == this) current = nullptr;
}

Process* Process::GetCurrent() {
    return current;
}

String Process::GetApplicationDirectory() const {
    return applicationDirectory_.IsEmpty() ? IO::File::GetDirectory(GetModuleFileName()) : applicationDirectory_;
}

String Process::GetModuleFileName() {
    std::string path = Platform::GetProgramPath();
    return path.empty() ? String() : String::FromNative(path);
}

uint32_t Process::GetVolumeSerialNumber() {
    static const uint32_t number = [] {
        std::string identifier = Platform::GetMachineIdentifier();
        if (identifier.empty()) return 0u;
        // Stored projects travel, the machine's own identifier must not.
        identifier.insert(0, "Lumivex machine ");
        // The first four bytes of the digest form the number, highest first: 12 34 56 78 gives
        // 0x12345678. Another prefix would change it and disown values already stored.
        auto digest = Cryptography::Sha1::Compute(std::as_bytes(std::span(identifier)));
        return uint32_t(digest[0]) << 24 | uint32_t(digest[1]) << 16 | uint32_t(digest[2]) << 8 | digest[3];
    }();
    return number;
}

} // namespace Core
