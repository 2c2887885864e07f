/*
 * Wraps the system's file calls so that callers needn't deal with partial transfers or
 * interrupting signals. The handle closes its descriptor itself, so the early returns leave
 * nothing open.
 */
#include "Platform/FileHandle.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Platform {

FileHandle FileHandle::OpenForReading(const std::string& path) {
    // A pipe would keep us waiting for somebody who writes.
    FileHandle file(::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    struct stat status;
    // The check works on the open descriptor and not on the path, so it judges the very file that
    // will be read.
    if (!file.IsOpen() || ::fstat(file.GetDescriptor(), &status) != 0 || !S_ISREG(status.st_mode)) return FileHandle();
    return file;
}

FileHandle FileHandle::OpenForWriting(const std::string& path) {
    return FileHandle(::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666));
}

size_t FileHandle::Read(void* destination, size_t count) {
    size_t total = 0;
    while (total < count) {
        ssize_t got = ::read(GetDescriptor(), static_cast<char*>(destination) + total, count - total);
        // Nothing was transferred before the signal, so the same request is made again.
        if (got < 0 && errno == EINTR) continue;
        if (got <= 0) break;
        total += size_t(got);
    }
    return total;
}

bool FileHandle::Write(const void* bytes, size_t count) {
    const char* at = static_cast<const char*>(bytes);
    while (count) {
        ssize_t written = ::write(GetDescriptor(), at, count);
        if (written < 0 && errno == EINTR) continue;
        // What was written before the error stays in the file, and the position has moved.
        if (written <= 0) return false;
        at += written;
        count -= size_t(written);
    }
    return true;
}

bool FileHandle::Seek(int64_t offset) {
    return ::lseek(GetDescriptor(), offset, SEEK_SET) == offset;
}

uint64_t FileHandle::GetSize() const {
    struct stat status;
    // 0 can mean an empty file or a failed query.
    return ::fstat(GetDescriptor(), &status) == 0 ? uint64_t(status.st_size) : 0;
}

} // namespace Platform
