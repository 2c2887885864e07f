/*
 * Reads and writes a file through two handles, of which at most one is open, and offers helpers
 * for paths, files and folders. OpenRead and OpenWrite each refuse while the other's handle is
 * open, so Close has to come between them. Write uses neither handle: it closes both and puts a
 * complete new file in place of the old one. The path helpers work on the text alone and rest on
 * LastSegment and FindExtension.
 */
#include "Core/IO/File.h"

#include "Platform/FileReplacement.h"

#include <algorithm>
#include <filesystem>

namespace Core::IO {

using Types::Ref;
using Types::String;
using Types::Collections::PtrList;

bool File::OpenRead() {
    if (writeHandle_.IsOpen() || path_.IsNull()) return false;
    // A second call keeps the open handle and its position, so it doesn't go back to the start.
    if (!readHandle_.IsOpen()) readHandle_ = Platform::FileHandle::OpenForReading(path_.ToNative());
    return readHandle_.IsOpen();
}

bool File::OpenWrite() {
    if (readHandle_.IsOpen() || path_.IsNull()) return false;
    if (!writeHandle_.IsOpen()) writeHandle_ = Platform::FileHandle::OpenForWriting(path_.ToNative());
    return writeHandle_.IsOpen();
}

bool File::Read(void* destination, uint32_t count) {
    return readHandle_.IsOpen() && readHandle_.Read(destination, count) == count;
}

bool File::Seek(int64_t offset) {
    Platform::FileHandle& handle = readHandle_.IsOpen() ? readHandle_ : writeHandle_;
    return handle.IsOpen() && handle.Seek(offset);
}

bool File::WriteBytes(const void* bytes, uint32_t count) {
    return writeHandle_.IsOpen() && writeHandle_.Write(bytes, count);
}

void File::Close() {
    readHandle_ = Platform::FileHandle();
    writeHandle_ = Platform::FileHandle();
}

bool File::Write(const void* bytes, uint32_t count) {
    if (path_.IsNull() || !bytes || count == 0) return false;
    Close();
    Platform::FileReplacement content(path_.ToNative());
    Platform::FileHandle& handle = content.GetHandle();
    // The order matters: Place comes only after all bytes are written and flushed, and a failure
    // in any step before it leaves the old content under the name.
    return handle.IsOpen() && handle.Write(bytes, count) && content.Flush() && content.Place();
}

namespace {

/// The last segment of a path, without the separators around it.
std::u16string_view LastSegment(std::u16string_view path) {
    while (!path.empty() && path.back() == u'/') path.remove_suffix(1);
    // "/a/b/" gives "b", and "/" an empty view. Even that one points into the path, because
    // GetDirectory and FindExtension compute offsets from its data.
    size_t separator = path.rfind(u'/');
    return separator == std::u16string_view::npos ? path : path.substr(separator + 1);
}

/// Where the dot before the extension stands; npos when there is none. Neither "file." nor ".hidden" has one.
size_t FindExtension(std::u16string_view path) {
    std::u16string_view name = LastSegment(path);
    while (name.ends_with(u'.')) name.remove_suffix(1);
    size_t dot = name.rfind(u'.');
    if (dot == std::u16string_view::npos || name.find_first_not_of(u'.') > dot) return std::u16string_view::npos;
    // Counted from the start of the whole path: in "a/b.tar.gz" the dot is at 5 in the name and at
    // 2 + 5 = 7 in the path.
    return size_t(name.data() - path.data()) + dot;
}

} // namespace

String File::FromForeignPath(const String& path) {
    String result = path;
    result.Replace(u"\\", u"/");
    return result;
}

String File::CombinePath(const String& folder, const String& name) {
    if (folder.IsEmpty()) return name;
    return folder.View().back() == u'/' ? folder + name : folder + u"/" + name;
}

String File::GetDirectory(const String& path) {
    std::u16string_view text = path.View();
    // For "/a/b" this is 3, and dropping the separator leaves "/a". The loop stops at 1, so that
    // "/a" gives "/". A path of one segment, or "/" itself, gives the null string.
    size_t end = size_t(LastSegment(text).data() - text.data());
    if (end == 0) return String();
    while (end > 1 && text[end - 1] == u'/') --end;
    return String::FromView(text.substr(0, end));
}

String File::GetFileName(const String& path) {
    std::u16string_view name = LastSegment(path.View());
    return name.empty() ? path : String::FromView(name);
}

String File::GetExtension(const String& path) {
    size_t dot = FindExtension(path.View());
    if (dot == std::u16string_view::npos) return String();
    // FindExtension passes over separators and dots at the end, so they are still here and must be
    // cut off: "a.txt/" and "a.txt." both give "txt".
    std::u16string_view extension = LastSegment(path.View().substr(dot + 1));
    return String::FromView(extension.substr(0, extension.find(u'.')));
}

String File::ChangeExtension(const String& path, const String& extension) {
    // Without an extension, npos keeps the whole path: "a/b" becomes "a/b.txt", just as "a/b.c"
    // does.
    return String::FromView(path.View().substr(0, FindExtension(path.View()))) + u"." + extension;
}

bool File::Exists(const String& path) {
    std::error_code error;
    auto status = std::filesystem::status(path.ToNative(), error);
    return std::filesystem::exists(status) && !std::filesystem::is_directory(status);
}

bool File::Copy(const String& from, const String& to, bool failIfExists) {
    return Platform::CopyFile(from.ToNative(), to.ToNative(), !failIfExists);
}

bool File::Move(const String& from, const String& to) {
    return Platform::MoveFile(from.ToNative(), to.ToNative(), false);
}

bool File::Replace(const String& from, const String& to) {
    return Platform::MoveFile(from.ToNative(), to.ToNative(), true);
}

bool File::Delete(const String& path) {
    return Platform::DeleteFile(path.ToNative());
}

uint64_t File::GetSize(const String& path) {
    std::error_code error;
    uint64_t size = std::filesystem::file_size(path.ToNative(), error);
    // A failure can't be told from an empty file.
    return error ? 0 : size;
}

bool Directory::Exists(const String& path) {
    std::error_code error;
    return std::filesystem::is_directory(path.ToNative(), error);
}

bool Directory::Create(const String& path) {
    std::error_code error;
    // Also false when the folder is there already; the parent folder must exist.
    return std::filesystem::create_directory(path.ToNative(), error);
}

Ref<PtrList<Directory::FileInfo>> Directory::List(const String& folder, const String& suffix) {
    Ref<PtrList<FileInfo>> result = new PtrList<FileInfo>;
    String wantedEnd = suffix.ToLower();
    std::error_code error;
    std::filesystem::directory_iterator entry(folder.ToNative(), error);
    // An error ends the loop without a report: the caller gets the entries found so far, or an
    // empty list for a folder that can't be read.
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        String name = String::FromNative(entry->path().filename().native());
        if (!suffix.IsNull() && !name.ToLower().EndsWith(wantedEnd.GetText())) continue;
        auto info = std::make_unique<FileInfo>();
        info->folder = folder;
        info->name = name;
        std::error_code missing;
        info->isDirectory = entry->is_directory(missing);
        auto written = entry->last_write_time(missing);
        // A link whose target is gone has no time to read; it is still listed, with 0.
        if (!missing) {
            using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
            constexpr int64_t From1601To1970 = 116'444'736'000'000'000;
            auto sinceEpoch = std::chrono::file_clock::to_sys(written).time_since_epoch();
            // The clock's own epoch varies between libraries, so the time goes through 1970 first.
            // One second after that is 10,000,000 ticks and gives 116,444,736,010,000,000.
            info->lastWriteTime = uint64_t(std::chrono::floor<Ticks>(sinceEpoch).count() + From1601To1970);
        }
        result->Append(std::move(info));
    }
    result->Sort(FunctionComparer<FileInfo>([](const FileInfo* a, const FileInfo* b) {
        int order = a->name.Compare(b->name, false);
        // Names that the first comparison finds equal still get a fixed order, whatever order the
        // file system lists them in.
        return order ? order : a->name.Compare(b->name);
    }));
    return result;
}

} // namespace Core::IO
