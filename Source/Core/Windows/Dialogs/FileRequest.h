#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Core::Windows::Dialogs {

/// Asks the user for the name of a file.
class FileRequest {
  public:
    struct FileFormat : Destructable {
        /// Patterns like "*.jpg;*.jpeg".
        FileFormat(const String& description, const String& pattern)
            : description(description)
            , pattern(pattern) {}
        String description;
        String pattern;
        bool showPattern = true; // in parentheses after the description
    };
    using FileFormats = Types::Collections::PtrArrayList<FileFormat>;

    // The first format is the default. False, with the path unchanged, when the user thinks better of it.
    static bool Open(WindowHandle owner, const String& title, const FileFormats& formats, String& path);
    /// Adds the ending of the chosen format to a name that has none of any format, and asks before an existing file is
    /// taken.
    static bool Save(WindowHandle owner, const String& title, const FileFormats& formats, String& path);
};

} // namespace Core::Windows::Dialogs
