#pragma once

#include <functional>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

/// What the system allows everybody may be seen by tests that run as root, too. Only the thread changes its user, which
/// glibc's own functions would do for the whole process.
inline void AsOrdinaryUser(const std::function<void()>& run) {
    std::thread([&] {
        constexpr long Nobody = 65534;
        if (geteuid() == 0) syscall(SYS_setresuid, Nobody, Nobody, Nobody);
        run();
    }).join();
}
