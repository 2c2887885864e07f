/*
 * Turns what stat reports into a stamp; two paths to one file, even through links, give equal
 * stamps.
 */
#include "Platform/FileStamp.h"

#include <sys/stat.h>

namespace Platform {

FileStamp FileStamp::Of(const std::string& path) {
    struct stat status;
    if (::stat(path.c_str(), &status) != 0) return {};
    return {status.st_dev, status.st_ino, uint64_t(status.st_size),
            int64_t(status.st_mtim.tv_sec) * 1'000'000'000 + status.st_mtim.tv_nsec};
}

} // namespace Platform
