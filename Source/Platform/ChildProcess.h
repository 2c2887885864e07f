#pragma once

#include "Platform/Descriptor.h"

#include <sys/types.h>

#include <string>
#include <vector>

namespace Platform {

/// A program started with pipes as its standard input and output, and with no other descriptor of this process.
struct ChildProcess {
    // This process's ends; neither blocks.
    Descriptor input;
    Descriptor output;
    /// Readable once the program has ended.
    Descriptor process;
    pid_t id = -1;

    /// The first argument is the program's path. An empty folder means that of this process.
    bool Start(const std::string& folder, std::vector<std::string> arguments);
    void Kill();
    /// Takes the end of the program off the system's books. Once, after the end.
    void Reap();
};

} // namespace Platform
