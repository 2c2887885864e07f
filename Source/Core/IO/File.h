#pragma once

#include "Core/Types/String.h"
#include "Platform/FileHandle.h"

namespace Core::IO {

/// One file, opened when first used.
class File final : public ReferenceCounted {
  public:
    using String = Types::String;

    explicit File(const String& path)
        : path_(path) {}
    File(const File&) = delete;

    const String& GetPath() const { return path_; }

    bool OpenRead();
    /// Creates the file, or empties it.
    bool OpenWrite();
    bool Read(void* destination, uint32_t count);
    bool Seek(int64_t offset);
    /// Of the file that is open for reading, whatever has its name by now.
    uint64_t GetOpenSize() const { return readHandle_.GetSize(); }
    bool WriteBytes(const void* bytes, uint32_t count);
    void Close();
    /// Replaces the whole content: the old one stays until the new one is safe on disk.
    bool Write(const void* bytes, uint32_t count);

    /// Projects and models from other systems hold paths whose separator is "\", which here is part of a name.
    static String FromForeignPath(const String& path);
    static String CombinePath(const String& folder, const String& name);
    static String GetDirectory(const String& path);
    static String GetFileName(const String& path);
    /// Of the last segment only; without the dot, null when there is none.
    static String GetExtension(const String& path);
    static String ChangeExtension(const String& path, const String& extension);

    static bool Exists(const String& path);
    static bool Copy(const String& from, const String& to, bool failIfExists);
    /// Fails when the target exists.
    static bool Move(const String& from, const String& to);
    /// Takes the target's place in one step, that of the file itself when the target is a link.
    static bool Replace(const String& from, const String& to);
    static bool Delete(const String& path);
    static uint64_t GetSize(const String& path);

  private:
    String path_;
    Platform::FileHandle readHandle_;
    Platform::FileHandle writeHandle_;
};

class Directory {
  public:
    using String = Types::String;

    class FileInfo final : public Destructable {
      public:
        String folder;
        String name;
        /// 100 ns since 1601.
        uint64_t lastWriteTime = 0;
        bool isDirectory = false;

        String GetPath() const { return File::CombinePath(folder, name); }
    };

    static bool Exists(const String& path);
    static bool Create(const String& path);
    /// Sorted by name; the suffix, unless null, is compared without case.
    static Types::Ref<Types::Collections::PtrList<FileInfo>> List(const String& folder,
                                                                  const String& suffix = String());
};

} // namespace Core::IO
