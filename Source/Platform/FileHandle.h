#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <utility>

namespace Platform {

/// An open file or nothing. Child processes don't inherit it.
class FileHandle {
  public:
    FileHandle() = default;
    explicit FileHandle(int descriptor)
        : descriptor_(descriptor) {}
    FileHandle(FileHandle&& other) noexcept
        : descriptor_(std::exchange(other.descriptor_, -1)) {}
    FileHandle& operator=(FileHandle other) noexcept {
        std::swap(descriptor_, other.descriptor_);
        return *this;
    }
    ~FileHandle();

    /// An existing file; a folder is none.
    static FileHandle OpenForReading(const std::string& path);
    /// Creates the file, or empties it.
    static FileHandle OpenForWriting(const std::string& path);

    bool IsOpen() const { return descriptor_ >= 0; }
    int GetDescriptor() const { return descriptor_; }

    /// How many bytes came; fewer than asked for at the end of the file or after an error.
    size_t Read(void* destination, size_t count);
    bool Write(const void* bytes, size_t count);
    bool Seek(int64_t offset);

  private:
    int descriptor_ = -1;
};

} // namespace Platform
