/*
 * Starts a program with posix_spawn and ties it to this process by two pipes and a pidfd. Start
 * makes the pipes, lists what the child does before its program runs, and keeps this process's
 * ends; the child's ends close with the local pipes on return. Only then can the output come to
 * its end when the program's side is closed.
 */
#include "Platform/ChildProcess.h"

#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

extern "C" { // the header itself forgets to say so
#include <sys/pidfd.h>
}

namespace Platform {

namespace {

struct Pipe {
    Descriptor read;
    Descriptor write;

    // Close-on-exec: a program that held the other end of its own input would never see that input's end.
    bool Open() {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0) return false;
        read = Descriptor(ends[0]);
        write = Descriptor(ends[1]);
        return true;
    }
};

} // namespace

bool ChildProcess::Start(const std::string& folder, std::vector<std::string> arguments) {
    Pipe in, out;
    if (!in.Open() || !out.Open()) return false;
    // The flag belongs to one end of a pipe, so the program's own ends still block.
    fcntl(in.write.Get(), F_SETFL, O_NONBLOCK);
    fcntl(out.read.Get(), F_SETFL, O_NONBLOCK);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    // The copies that dup2 makes lack close-on-exec and so survive the start. Closing everything
    // from 3 up has to come after them, as the originals may be there.
    posix_spawn_file_actions_adddup2(&actions, in.read.Get(), STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, out.write.Get(), STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);

    // The program starts with the usual signals, whatever this process or thread ignores or blocks.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t signals;
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    // The attributes took a copy of the empty mask, so the set can serve again.
    sigaddset(&signals, SIGPIPE);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);

    std::vector<char*> pointers;
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    bool started = posix_spawn(&id, pointers[0], &actions, &attributes, pointers.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    if (!started) return false;

    process = Descriptor(pidfd_open(id, 0));
    if (!process) {
        // Without a pidfd nobody could wait for the end, so the program is killed and reaped
        // before Start reports failure.
        Kill();
        Reap();
        return false;
    }
    input = std::move(in.write);
    output = std::move(out.read);
    return true;
}

void ChildProcess::Kill() {
    kill(id, SIGKILL);
}

void ChildProcess::Reap() {
    while (waitpid(id, nullptr, 0) < 0 && errno == EINTR) {
    }
}

} // namespace Platform
