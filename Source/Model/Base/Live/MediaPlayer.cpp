/*
 * Plays one file of a playlist through a video stream, steered by two levels of a universe or,
 * without one, by itself. Changes of levels, patch or playlist lead to ApplyDmx, which picks the
 * entry and then runs the transport. The stream exists while the player is attached; the selection
 * and the last transport and index outlive it, so a player brought back by undo resumes.
 * playedFile_ remembers which path was handed over, so that unrelated changes do not load the file
 * again.
 */
#include "Model/Base/Live/MediaPlayer.h"

#include "Core/IO/File.h"
#include "Core/Process.h"
#include "Model/Base/Document/ExchangeStep.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/StreamNames.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using namespace Core;
using RealTime::Video;
using Types::String;
using Types::Uuid;

// --- files ---

std::span<const MediaPlayer::OutputSize> MediaPlayer::GetOutputSizes() {
    // OutputResolution is stored as one of these codes, so a code in use must keep its size. They
    // have gaps and cannot serve as positions in the table.
    static constexpr OutputSize Sizes[] = {
        {0, {320, 256}},   {1, {320, 240}},    {2, {320, 213}},   {3, {320, 200}},    {4, {320, 180}},
        {5, {512, 270}},   {10, {640, 480}},   {11, {1024, 768}}, {12, {1600, 1200}}, {31, {640, 400}},
        {32, {1280, 800}}, {33, {1920, 1200}}, {41, {640, 360}},  {42, {1280, 720}},  {43, {1920, 1080}},
        {51, {1024, 540}}, {52, {2048, 1080}}};
    return Sizes;
}

Video::Size MediaPlayer::GetOutputSize(uint32_t code) {
    for (const OutputSize& entry : GetOutputSizes()) {
        if (entry.code == code) return entry.size;
    }
    // An unknown code, perhaps from a stored project, gives a default size.
    return {};
}

String MediaPlayer::ResolveMediaPath(const Project* project, const String& path) {
    if (path.IsEmpty()) return {};
    if (IO::File::Exists(path)) return path;
    // Where the full path leads nowhere, the bare file name is tried beside the project file, then
    // beside the application. A path to intro.mp4 on another computer thus finds a copy of
    // intro.mp4 next to the project.
    String name = IO::File::GetFileName(IO::File::FromForeignPath(path));
    String folders[2];
    if (project && project->file) folders[0] = IO::File::GetDirectory(project->file->GetPath());
    if (const Process* process = Process::GetCurrent()) folders[1] = process->GetApplicationDirectory();
    for (const String& folder : folders) {
        String candidate = folder.IsEmpty() ? String() : IO::File::CombinePath(folder, name);
        if (!candidate.IsEmpty() && IO::File::Exists(candidate)) return candidate;
    }
    return {};
}

void MediaPlayer::FindFiles(Project& project) {
    for (MediaPlayer* player : project.MediaPlayers) {
        // Resolves the path anew, since a file that was missing may be there now, then repeats the
        // last transport for it.
        player->PlaySelected();
        player->Run(player->lastTransport_);
    }
}

void MediaPlayer::KeepFiles(Project& project) {
    Document::WriteTransactionLock lock(&project);
    for (MediaPlayer* player : project.MediaPlayers) {
        for (PlaylistEntry* entry : player->Playlist) {
            const String found = ResolveMediaPath(&project, entry->MediaFile);
            // The playlist is stored as one text divided by Separator, so a path that contains it
            // would fall apart on reading and is not taken over.
            if (!found.IsEmpty() && !found.Contains(Separator)) entry->MediaFile.Load(found);
        }
        // Matching the rewritten path keeps the next property change from loading the same file
        // again.
        player->playedFile_ = player->GetSelectedFile(); // it plays on
    }
}

bool MediaPlayer::AddFile(const String& path) {
    if (path.IsEmpty() || path.Contains(Separator)) return false;
    Playlist.Insert(std::make_unique<PlaylistEntry>(GetProject(), path));
    return true;
}

void MediaPlayer::SelectPlaylistEntry(int32_t index) {
    if (index == selected_) return;
    selected_ = index;
    PlaySelected();
}

void MediaPlayer::PlayNow(int32_t index) {
    Document::WriteTransactionLock lock(GetDocument());
    // SelectPlaylistEntry does nothing for the entry that is already selected, so starting that
    // one again takes a reopening.
    if (index == selected_ && video_) video_->Reopen();
    SelectPlaylistEntry(index);
    DmxUniverse* universe = Patch.Universe.Get();
    if (!universe || universe->GetExternalUniverse().IsValid()) return; // a console would take it back
    // Makes the universe ask for the same entry; otherwise its old levels could choose another one
    // later.
    universe->SetLevelsWithUndo(Patch.Channel, GetLevels());
}

void MediaPlayer::RemoveFile(int32_t index) {
    Document::WriteTransactionLock lock(GetDocument());
    // Taken beforehand, since removing changes the playlist, which runs ApplyDmx and may move the
    // selection.
    const int32_t before = selected_;
    RecordSelection();
    Playlist.Remove(Playlist[size_t(index)]);
    // A console goes on asking for the same number, and so do levels that others listen to.
    const DmxUniverse* universe = Patch.Universe.Get();
    if (universe && universe->GetExternalUniverse().IsValid()) return;
    // The player itself is one of those found, so more than one means that others listen too.
    if (universe && universe->FindDevices(Patch.Channel, GetChannelCount()).size() > 1) return;
    // Follows the playing file. Of four entries with 2 playing, removing 0 gives 1, still the same
    // file. Removing 2 keeps 2, where the next file has moved up. With 3 playing, removing 3 gives
    // 2, the new last one. An emptied list gives -1 and plays nothing.
    const int32_t now = std::min(before - int32_t(index < before), int32_t(Playlist.GetCount()) - 1);
    if (now >= 0 && now != before) PlayNow(now);
}

/// Undo brings back which one plays now, unless a console has asked for another since.
void MediaPlayer::RecordSelection() {
    // Captures the state as it is now, so it has to be called before the change. Each run trades
    // the captured values for the current ones and so serves undo and redo alike.
    ExchangeStep::Record(*this, true, [this, selected = selected_, index = lastIndex_]() mutable {
        SelectPlaylistEntry(std::exchange(selected, selected_));
        // With the old index back in place, ApplyDmx selects again only if the levels now ask for
        // a different one.
        std::swap(index, lastIndex_);
        ApplyDmx();
    });
}

MediaStreamBinding MediaPlayer::GetBinding() const {
    return {GetIdentifier(), Video::GetStableName(Name), {}};
}

String MediaPlayer::GetSelectedFile() const {
    const int32_t count = int32_t(Playlist.GetCount());
    // Without a console the last one follows those that were deleted behind it.
    const int32_t index = Patch.Universe ? selected_ : std::min(selected_, count - 1);
    return index >= 0 && index < count ? Playlist[index]->MediaFile.Get() : String::Empty();
}

void MediaPlayer::PlaySelected() {
    if (!video_) return;
    // Keeps the path as the entry has it, not as resolved, because later comparisons are made with
    // the entry.
    playedFile_ = GetSelectedFile();
    video_->SetFile(ResolveMediaPath(GetProject(), playedFile_));
}

// --- changes ---

void MediaPlayer::Attach(DocumentNode* parent, bool restoring, bool silent) {
    Stored::Attach(parent, restoring, silent);
    // Remembers the name, so that a later renaming can tell what it was before.
    streamName_ = Name;
    if (!IsAttached()) return;
    if (!video_) {
        video_ = Video::Create(GetIdentifier(), Name, GetOutputSize(OutputResolution), ILDAFrameRate);
        // One that comes back goes on with what it had.
        if (selected_ >= 0) PlaySelected();
        Run(lastTransport_);
    }
    // A silent attachment leaves the universe and its levels alone.
    if (silent) return;
    UpdatePatchedUniverse(Patch.Universe.Get(), false, restoring);
    ApplyDmx();
}

void MediaPlayer::Detach(bool restoring) {
    // Leaves the universe before the base class detaches.
    UpdatePatchedUniverse(nullptr, false, restoring);
    Stored::Detach(restoring);
    // Later calls to PlaySelected and Run find no stream and return.
    video_ = nullptr;
}

void MediaPlayer::NotifyPropertyChanged(uint32_t property, Change change) {
    if (IsAttached()) {
        if (property == Patch.Channel.GetIdentifier()) {
            UpdatePatchedUniverse(Patch.Universe.Get(), change.undoable, change.restoring);
            ApplyDmx();
        } else if (property == Name.GetIdentifier()) {
            if (video_) video_->SetName(Name);
            // The property already holds the new name, so the old one comes from streamName_.
            // References to the stream follow it, except when undo or redo restores the name.
            const String before = std::exchange(streamName_, Name);
            if (!change.restoring) StreamNames::Follow(*GetProject(), before, Name, change.undoable);
            if (Patch.Universe) Patch.Universe->NotifyPropertyChanged(DmxUniverse::PatchChanged, change);
        } else if (property == OutputResolution.GetIdentifier()) {
            if (video_) video_->SetSize(GetOutputSize(OutputResolution));
        } else if (property == ILDAFrameRate.GetIdentifier()) {
            if (video_) video_->SetLaserRate(ILDAFrameRate);
        } else if (property == Playlist.GetIdentifier()) {
            ApplyDmx(); // may have asked for a file that came just now
        }
        // Without a console it begins by itself.
        if (selected_ < 0 && !Patch.Universe && !Playlist.IsEmpty()) SelectPlaylistEntry(0);
        // Catches whatever altered the selected file, such as a removed entry or a changed patch,
        // while other changes leave the video running.
        if (!(GetSelectedFile() == playedFile_)) PlaySelected();
    }
    Stored::NotifyPropertyChanged(property, change);
}

void MediaPlayer::NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) {
    // A new path in the entry that plays takes effect at once; in other entries it waits until
    // they are selected.
    if (IsAttached() && property == PlaylistEntry::MediaFileProperty && Playlist.FindNode(child) == uint32_t(selected_))
        PlaySelected();
    Stored::NotifyChildChanged(child, property, change);
}

void MediaPlayer::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) {
    Stored::ReferencedNodeChanged(referenced, property, change);
    if (DmxUniverse::IsLevelChange(property) && IsAttached()) ApplyDmx();
}

// --- the console ---

/// That play the selected file; only the first eight have a number. Levels of 0 would hold it at its first picture.
std::vector<uint8_t> MediaPlayer::GetLevels() const {
    if (selected_ >= 8) return {8};
    // Entry 2 gives 8 and 64, which ApplyDmx reads back as 8 / 8 = 1, play, and 64 / 32 = 2. From
    // entry 8 on, 32 times the index no longer fits into a byte, so the first level goes alone.
    return {8, uint8_t(32 * std::max(selected_, 0))};
}

void MediaPlayer::PrepareForPatch(DmxUniverse& universe, uint16_t channel) {
    if (!IsAttached()) return;
    RecordSelection(); // levels that are there may choose another
    universe.PrepareLevels(channel, GetLevels());
}

void MediaPlayer::ApplyDmx() {
    uint8_t levels[2];
    if (!Patch.CopyLevels(levels)) {
        // Without a console it goes on by itself.
        lastTransport_ = Transport::None;
        return Run(Transport::Play);
    }
    constexpr uint8_t step = 8;
    // Eight levels to a step: 0-7 pause, 8-15 play, 16-23 restart, 24-31 stop. From 32 up nothing
    // is asked for.
    constexpr Transport steps[] = {Transport::Pause, Transport::Play, Transport::Restart, Transport::Stop};
    Transport transport = levels[0] / step < std::size(steps) ? steps[levels[0] / step] : Transport::None;
    // A player at the universe's last channel has no second one.
    bool hasIndex = size_t(Patch.Channel) + 1 < Communication::Base::ChannelCount;
    int32_t index = levels[1] / 32;
    // A second level of 70 asks for entry 2. While there are two files, -1 is remembered instead,
    // so once a third arrives the index counts as new and is selected.
    if (uint32_t(index) >= Playlist.GetCount()) {
        index = -1; // until there is such a file
    } else if (hasIndex && (index != lastIndex_ || selected_ < 0)) {
        SelectPlaylistEntry(index);
    }
    // Comes after the selection, to act on the new file. Running on changes alone keeps a held
    // restart level from starting the video over with each update.
    if (transport != lastTransport_) Run(transport);
    lastTransport_ = transport;
    lastIndex_ = index;
}

void MediaPlayer::Run(Transport transport) {
    if (!video_) return;
    // Stop is pause and restart, which holds the beginning; restart is restart and play. None
    // matches no line and leaves the video as it is.
    if (transport == Transport::Pause || transport == Transport::Stop) video_->Pause();
    if (transport == Transport::Restart || transport == Transport::Stop) video_->Restart();
    if (transport == Transport::Play || transport == Transport::Restart) video_->Play();
}

String MediaPlayer::GetManufacturer() const {
    return u"Lumivex"_s;
}

String MediaPlayer::GetModel() const {
    return u"Video Player"_s;
}

Uuid MediaPlayer::GetPersonalityIdentifier() const {
    return Uuid::Literal("511E08F7-6D86-46C3-AE06-C82674CD58C0");
}

std::vector<UniversePatchable::ChannelDetail> MediaPlayer::GetChannelNames() const {
    // In the order in which ApplyDmx reads the levels.
    return {{.name = u"Control"_s}, {.name = u"Playlist Index"_s}};
}

// --- copies and storage ---

std::unique_ptr<MediaPlayer> MediaPlayer::CopyFor(Project* target) const {
    auto copy = std::make_unique<MediaPlayer>(target);
    CopyValues(*copy, *this, &MediaPlayer::Name, &MediaPlayer::OutputResolution, &MediaPlayer::ILDAFrameRate);
    for (const PlaylistEntry* entry : Playlist) {
        // The copy may belong to a project in another folder, where the search by name could fail,
        // so it gets the path as found here. A file that is not found keeps its path.
        const String found = ResolveMediaPath(GetProject(), entry->MediaFile);
        copy->Playlist.Add(std::make_unique<PlaylistEntry>(target, found.IsEmpty() ? entry->MediaFile.Get() : found));
    }
    return copy;
}

String MediaPlayer::GetPlaylistText() const {
    String text = String::Empty();
    for (const PlaylistEntry* entry : Playlist) {
        if (!text.IsEmpty()) text = text + String::FromCharacter(Separator);
        text = text + entry->MediaFile;
    }
    return text;
}

void MediaPlayer::SetPlaylistText(const String& text) {
    std::u16string_view rest = text.View();
    // Skips runs of separators, so empty parts make no entries. Entries are added to what the
    // playlist already holds, which suits a player that has just been made.
    for (size_t at; (at = rest.find_first_not_of(Separator)) != rest.npos;) {
        rest.remove_prefix(at);
        std::u16string_view path = rest.substr(0, rest.find(Separator));
        Playlist.Add(std::make_unique<PlaylistEntry>(GetProject(), String::FromView(path)));
        rest.remove_prefix(path.size());
    }
}

void MediaPlayer::StreamFields(StreamArchive& archive) {
    archive(Patch);
    archive(Name);
    archive(OutputResolution);
    archive.Since(2022000011, ILDAFrameRate);
    // Writing needs the joined text; reading overwrites it, and the entries are made from it
    // afterwards.
    String playlist = GetPlaylistText();
    archive(playlist);
    if (archive.IsReading()) SetPlaylistText(playlist);
}

void MediaPlayer::TreeFields(TreeArchive& archive) {
    Patch.DeviceFields(archive);
    archive(u"Name"_s, Name);
    archive(u"OutputResolution"_s, OutputResolution);
    String playlist = GetPlaylistText();
    archive(u"Playlist"_s, playlist);
    if (archive.IsReading()) SetPlaylistText(playlist);
}

} // namespace Model::Base
