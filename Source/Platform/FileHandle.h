#pragma once

#include "Platform/Descriptor.h"

#include <cstddef>
#include <cstdint>
#include <string>

namespace Platform {

/// An open file or nothing. Child processes don't inherit it.
class FileHandle {
  public:
    FileHandle() = default;
    explicit FileHandle(int descriptor)
        : descriptor_(descriptor) {}

    /// An existing file; folders, devices and pipes are none.
    static FileHandle OpenForReading(const std::string& path);
    /// Creates the file, or empties it.
    static FileHandle OpenForWriting(const std::string& path);

    bool IsOpen() const { return bool(descriptor_); }
    int GetDescriptor() const { return descriptor_.Get(); }

    /// How many bytes came; fewer than asked for at the end of the file or after an error.
    size_t Read(void* destination, size_t count);
    bool Write(const void* bytes, size_t count);
    bool Seek(int64_t offset);
    uint64_t GetSize() const;

  private:
    Descriptor descriptor_;
};

} // namespace Platform
