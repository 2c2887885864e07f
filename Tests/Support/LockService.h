#pragma once

#include <cerrno>
#include <sys/file.h>
#include <sys/syscall.h>
#include <unistd.h>

/// Takes the place of the library's function, so that a test can have a disk without locks.
inline bool HasLockService = true;

extern "C" int flock(int file, int operation) noexcept {
    if (HasLockService) return int(syscall(SYS_flock, file, operation));
    errno = ENOLCK;
    return -1;
}
