/*
 * Loads and saves project files, and falls back on a recovery copy when a file is missing or
 * broken. A file starts with its own length, then comes a block tree, and for newer versions the
 * binary stream behind it. Save builds all this in memory under a read transaction, writes it by
 * way of the recovery path and fills in the length last. Load checks that length before it parses,
 * and Open decides whether a failed load may be repeated with the copy.
 */
#include "Model/Base/Project/ProjectFile.h"

#include "Core/IO/Buffer.h"
#include "Core/Process.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Platform/FileReplacement.h"

#include <cerrno>
#include <cstring>

namespace Model::Base {

using namespace Core;
using Types::Ref;
using Types::String;

/// The length at the beginning is written last, so a file that was not finished or was cut off has another.
static bool IsWhole(const IO::File& file, IO::StreamReader& reader) {
    // The length includes its own four bytes: a file of 1000 bytes starts with 1000. Afterwards
    // the reader stands at the tree, where Load goes on.
    const uint32_t size = reader.ReadUInt32();
    return !reader.HasError() && size == file.GetOpenSize();
}

static bool HasRecoveryCopy(const String& path) {
    IO::File file(path);
    IO::FileStreamReader reader(&file);
    return IsWhole(file, reader);
}

std::unique_ptr<Project> ProjectFile::Load(ProjectDeserializationContext& context, const String& path,
                                           LoadResult& result) {
    if (!IO::File::Exists(path)) {
        result = LoadResult::NoFile;
        return nullptr;
    }
    Ref<IO::File> file = new IO::File(path);
    if (!file->OpenRead()) {
        result = LoadResult::NotReadable;
        return nullptr;
    }
    IO::FileStreamReader reader(file.Get());
    if (!IsWhole(*file, reader)) {
        result = LoadResult::Truncated;
        return nullptr;
    }
    Ref<IO::BlockTree> tree = IO::BlockTree::ParseFromStream(nullptr, 1, &reader);
    if (!tree) {
        result = LoadResult::Damaged;
        return nullptr;
    }
    std::unique_ptr<Project> project = ProjectEncoding::ReadTree(context, *tree, path.EndsWith(u"q7o"), result);
    // What is too new for the tree follows it in the other encoding.
    if (result == LoadResult::TooNew) project = ProjectEncoding::ReadStream(context, reader, result);
    file->Close();
    if (!project) return nullptr;
    // Set before FindFiles, because media players look for their files beside the project's file.
    project->file = file;
    MediaPlayer::FindFiles(*project);
    return project;
}

std::unique_ptr<Project> ProjectFile::Open(ProjectDeserializationContext& context, const String& path,
                                           const std::function<bool()>& useRecoveryCopy, LoadResult& result) {
    String recoveryPath = GetRecoveryPath(path);
    if (std::unique_ptr<Project> project = Load(context, path, result)) {
        // The file itself has just loaded, so a copy left over from an earlier save is of no more
        // use.
        Platform::DeleteUnlockedFile(recoveryPath.ToNative());
        return project;
    }
    // Kept now, because the second Load overwrites `result`.
    const bool isReadable = result != LoadResult::NotReadable;
    // The other failures, such as TooNew or AccessDenied, say nothing about damage, so they are
    // reported as they are.
    const bool isRecoverable = result == LoadResult::NoFile || result == LoadResult::NotReadable ||
                               result == LoadResult::Truncated || result == LoadResult::Damaged;
    // The order matters: the user is asked only when there is a complete copy to offer. On a
    // refusal `result` still holds the first failure.
    if (!isRecoverable || !HasRecoveryCopy(recoveryPath) || !useRecoveryCopy()) return nullptr;
    // The failed attempt has spent its context.
    ProjectDeserializationContext second;
    // The settings of the caller move over, so the copy is subject to the same access check as the
    // file.
    second.imageLookup = context.imageLookup;
    second.checkAccess = context.checkAccess;
    second.expectedAccessText = context.expectedAccessText;
    std::unique_ptr<Project> project = Load(second, recoveryPath, result);
    if (!project) return nullptr;
    // What can't be read may be sound.
    if (isReadable) IO::File::Replace(recoveryPath, path);
    // Load has set this to the path of the copy; from now on the project belongs to the path that
    // was asked for.
    project->file = new IO::File(path);
    return project;
}

// Looks beside the program for a file of the same name: Viewer.exe gets Viewer.bin. The callback
// declines recovery copies, and every failure ends in null without a reason.
std::unique_ptr<Project> ProjectFile::OpenCompanion() {
    String path = IO::File::ChangeExtension(Process::GetModuleFileName(), u"bin"_s);
    if (!IO::File::Exists(path)) return nullptr;
    ProjectDeserializationContext context;
    LoadResult result;
    return Open(
        context, path, [] { return false; }, result);
}

bool ProjectFile::Save(Project& project, const String& path, uint32_t targetVersion, String* reason) {
    // Has to come before project.file moves to the new folder, since the players look beside it.
    if (project.file && !(IO::File::GetDirectory(project.file->GetPath()) == IO::File::GetDirectory(path))) {
        MediaPlayer::KeepFiles(project);
    }
    IO::Buffer content; // it grows without being copied
    {
        Document::ReadTransactionLock lock(&project);
        IO::MemoryStreamWriter writer(&content);
        ProjectSerializationContext context(targetVersion);
        // Holds the place of the length. As long as it is 0, IsWhole rejects the file.
        writer.WriteValue<uint32_t>(0);
        if (targetVersion < SoftwareVersion::FirstBinary) {
            Ref<IO::BlockTree> tree = ProjectEncoding::WriteTree(project, context);
            if (!tree) return false;
            tree->Write(&writer);
        } else {
            // Carries nothing but the version, which makes ReadTree answer TooNew and sends Load
            // on to the stream behind it.
            Ref<IO::BlockTree> header = IO::BlockTree::Create(u"Project"_s, nullptr);
            header->PutUInt32(&context, u"SoftwareVersion"_s, targetVersion);
            header->Write(&writer);
            if (!ProjectEncoding::WriteStream(project, context, writer)) return false;
        }
        if (writer.HasError()) return false;
    }
    // The length comes last: a copy that was cut off says so itself.
    uint32_t size = content.GetLength();
    Platform::FileReplacement file(path.ToNative(), GetRecoveryPath(path).ToNative());
    Platform::FileHandle& handle = file.GetHandle();
    // The content is flushed with a length of 0 before the real one goes in. If writing stops in
    // between, 5000 bytes may be there, but the file says 0 and does not count as whole. Place
    // comes only after the second flush.
    if (!handle.IsOpen() || !handle.Write(content.GetData(), size) || !file.Flush() || !handle.Seek(0) ||
        !handle.Write(&size, sizeof size) || !file.Flush() || !file.Place()) {
        // Only this failure fills in `reason`; the returns above leave it untouched.
        if (reason) *reason = String::FromNative(std::strerror(errno));
        return false;
    }
    // Media players look for their files beside it whenever a console or a snapshot chooses another.
    Document::WriteTransactionLock lock(&project);
    project.file = new IO::File(path);
    return true;
}

String ProjectFile::GetRecoveryPath(const String& path) {
    String name = IO::File::GetFileName(path);
    // Drops the last five characters: a name of 12 keeps 7. The maximum keeps the unsigned
    // subtraction from wrapping round, so a name of 3 gives 0 and the copy is called ~.tmp.
    uint32_t length = std::max<uint32_t>(name.GetLength(), 5) - 5;
    String copy = u"~"_s + name.Substring(0, length) + u".tmp";
    String folder = IO::File::GetDirectory(path);
    return folder.IsNull() ? copy : IO::File::CombinePath(folder, copy);
}

} // namespace Model::Base
