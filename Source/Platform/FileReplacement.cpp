#include "Platform/FileReplacement.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Platform {

namespace {

/// Where a path leads, even when nothing is there yet.
std::string FollowLinks(std::string path) {
    for (int i = 0; i < 40; ++i) { // or in a circle
        std::unique_ptr<char, decltype(&std::free)> real(::realpath(path.c_str(), nullptr), &std::free);
        if (real) return real.get();
        std::error_code error;
        std::filesystem::path target = std::filesystem::read_symlink(path, error);
        if (error) break;
        path = std::filesystem::path(path).parent_path() / target;
    }
    return path;
}

/// Renaming would replace such a file all the same: it asks for the folder's permissions only.
bool IsProtected(const std::string& path) {
    return ::access(path.c_str(), F_OK) == 0 && ::access(path.c_str(), W_OK) != 0;
}

/// For names that don't come from the user. Somebody else, such as whoever packed an archive, may have put a link there
/// that leads elsewhere, or a pipe that would keep us waiting; those are removed.
FileHandle OpenOwnFile(const std::string& path, int flags) {
    struct stat status;
    if (::lstat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode)) ::unlink(path.c_str());
    return FileHandle(::open(path.c_str(), flags | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, 0666));
}

/// Some network folders know no locks. Nobody has one there, and the file is as good without.
bool LockUnlessTaken(const FileHandle& file) {
    return ::flock(file.GetDescriptor(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

std::string FolderOf(const std::string& path) {
    size_t slash = path.rfind('/');
    return slash == std::string::npos ? "./" : path.substr(0, slash + 1);
}

bool Rename(const std::string& from, const std::string& to, bool overwrite) {
    if (overwrite) return ::rename(from.c_str(), to.c_str()) == 0;
    if (::renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
    // Some network and removable file systems can't promise it.
    if (errno != EINVAL && errno != ENOSYS) return false;
    struct stat status;
    return ::lstat(to.c_str(), &status) != 0 && ::rename(from.c_str(), to.c_str()) == 0;
}

} // namespace

FileReplacement::FileReplacement(const std::string& path, unsigned newFileMode)
    : path_(FollowLinks(path)) {
    if (IsProtected(path_)) return;
    struct stat old;
    bool exists = ::stat(path_.c_str(), &old) == 0;
    if (!exists || S_ISREG(old.st_mode)) {
        static std::atomic<unsigned> counter;
        do {
            temporaryPath_ = FolderOf(path_) + ".~" + std::to_string(::getpid()) + "-" + std::to_string(++counter);
            handle_ = FileHandle(::open(temporaryPath_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, newFileMode));
        } while (!handle_.IsOpen() && errno == EEXIST);
        if (handle_.IsOpen()) {
            if (exists) ::fchmod(handle_.GetDescriptor(), old.st_mode & 07777);
            return;
        }
        temporaryPath_.clear();
        // Emptying the file itself is the last resort, and never one when the disk is full.
        if (errno != EACCES && errno != EPERM) return;
    }
    if (exists) handle_ = FileHandle(::open(path_.c_str(), O_WRONLY | O_TRUNC | O_CLOEXEC));
}

FileReplacement::FileReplacement(const std::string& path, const std::string& temporaryPath)
    : path_(FollowLinks(path)) {
    if (IsProtected(path_)) return;
    // Emptied only once it is ours: another instance may be saving the same file.
    handle_ = OpenOwnFile(temporaryPath, O_WRONLY | O_CREAT);
    if (!handle_.IsOpen()) return;
    int descriptor = handle_.GetDescriptor();
    if (!LockUnlessTaken(handle_) || ::ftruncate(descriptor, 0) != 0) {
        handle_ = FileHandle();
        return;
    }
    temporaryPath_ = temporaryPath;
    struct stat old;
    if (::stat(path_.c_str(), &old) == 0) ::fchmod(descriptor, old.st_mode & 07777);
}

FileReplacement::~FileReplacement() {
    if (!temporaryPath_.empty()) ::unlink(temporaryPath_.c_str());
}

bool FileReplacement::Flush() {
    // Devices and pipes have nothing to wait for.
    return ::fsync(handle_.GetDescriptor()) == 0 || errno == EINVAL;
}

bool FileReplacement::Place(bool overwrite) {
    if (!handle_.IsOpen()) return false;
    if (!temporaryPath_.empty()) {
        if (!MoveFile(temporaryPath_, path_, overwrite)) return false;
        temporaryPath_.clear();
        FileHandle folder(::open(FolderOf(path_).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
        if (folder.IsOpen()) ::fsync(folder.GetDescriptor()); // the new name lasts, too
    }
    return true;
}

bool CopyFile(const std::string& from, const std::string& to, bool overwrite) {
    FileHandle source = FileHandle::OpenForReading(from);
    struct stat status, target;
    if (!source.IsOpen() || ::fstat(source.GetDescriptor(), &status) != 0) return false;
    if (::stat(to.c_str(), &target) == 0) {
        bool same = target.st_dev == status.st_dev && target.st_ino == status.st_ino;
        if (!overwrite || same) return false;
    }
    FileReplacement copy(to, status.st_mode & 0777);
    if (!copy.GetHandle().IsOpen()) return false;
    constexpr size_t BlockSize = 1 << 18;
    auto block = std::make_unique<char[]>(BlockSize);
    off_t copied = 0;
    while (size_t count = source.Read(block.get(), BlockSize)) {
        if (!copy.GetHandle().Write(block.get(), count)) return false;
        copied += off_t(count);
    }
    if (copied < status.st_size) return false;
    timespec times[] = {status.st_atim, status.st_mtim};
    ::futimens(copy.GetHandle().GetDescriptor(), times);
    return copy.Flush() && copy.Place(overwrite);
}

bool MoveFile(const std::string& from, const std::string& to, bool overwrite) {
    const std::string target = overwrite ? FollowLinks(to) : to;
    if (overwrite && IsProtected(target)) return false;
    if (Rename(from, target, overwrite)) return true;
    return errno == EXDEV && CopyFile(from, target, overwrite) && DeleteFile(from);
}

bool DeleteFile(const std::string& path) {
    return ::unlink(path.c_str()) == 0;
}

void DeleteUnlockedFile(const std::string& path) {
    FileHandle file = OpenOwnFile(path, O_RDONLY);
    if (file.IsOpen() && LockUnlessTaken(file)) DeleteFile(path);
}

} // namespace Platform
