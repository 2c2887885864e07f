#pragma once

#include "Platform/FileHandle.h"

#include <string>

namespace Platform {

/// New content for a file: written beside it and put in its place in one step, so that a crash or a full disk leaves
/// the old content whole. Links are followed, and an existing file keeps its permissions. One that the user may not
/// write isn't replaced either: then, as after any other failure, no handle is open and errno says why.
class FileReplacement {
  public:
    explicit FileReplacement(const std::string& path, unsigned newFileMode = 0666);
    /// Under a name by which it can be found again after a crash, and locked until it is placed.
    FileReplacement(const std::string& path, const std::string& temporaryPath);
    FileReplacement(const FileReplacement&) = delete;
    /// Gives up what was not placed.
    ~FileReplacement();

    FileHandle& GetHandle() { return handle_; }
    /// Waits until the bytes are on the disk.
    bool Flush();
    bool Place(bool overwrite = true);

  private:
    std::string path_;
    // Empty while the file itself is written: a device, or a file in a folder that takes no new ones.
    std::string temporaryPath_;
    FileHandle handle_;
};

bool CopyFile(const std::string& from, const std::string& to, bool overwrite);
/// Also from one file system to another. Overwriting follows links and spares protected files, as saving does.
bool MoveFile(const std::string& from, const std::string& to, bool overwrite);
/// Never a folder.
bool DeleteFile(const std::string& path);
/// Not while a FileReplacement still writes it, in whatever process.
void DeleteUnlockedFile(const std::string& path);

} // namespace Platform
