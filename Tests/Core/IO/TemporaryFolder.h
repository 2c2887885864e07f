/*
 * Makes a folder with a unique name for a test, turns names into paths below it and removes it
 * with its contents at the end.
 */
#pragma once

#include "Core/Types/String.h"

#include <cstdlib>
#include <filesystem>

/// A folder of a test's own that goes with it.
class TemporaryFolder {
  public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "lumivex-files-XXXXXX").string();
        // mkdtemp puts the unique letters into name itself.
        if (!mkdtemp(name.data())) std::abort();
        path_ = name;
    }
    // A copy would remove the folder under the first one.
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder() { std::filesystem::remove_all(path_); }

    const std::filesystem::path& GetPath() const { return path_; }
    Core::Types::String operator/(std::string_view name) const {
        return Core::Types::String::FromNative((path_ / name).native());
    }

  private:
    std::filesystem::path path_;
};
