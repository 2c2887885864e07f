#pragma once

#include <cstdint>
#include <string>

namespace Platform {

/// Tells whether a file is still the one it was, without reading it.
struct FileStamp {
    uint64_t device = 0, node = 0, size = 0;
    int64_t changed = 0; // ns

    /// All zeros when there is no such file.
    static FileStamp Of(const std::string& path);
    bool operator==(const FileStamp&) const = default;
};

} // namespace Platform
