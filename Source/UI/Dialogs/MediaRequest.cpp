/*
 * Asks for a media file and, in a separate step, makes a player for it. Run gives back a path only
 * after checking that it can be stored and read; AddPlayer does not repeat these checks, so its
 * path should come from Run.
 */
#include "UI/Dialogs/MediaRequest.h"

#include "Core/IO/File.h"
#include "Core/Translation.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/StreamNames.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/FrameSource.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Dialogs;
using namespace Model::Base;
using Types::String;

String MediaRequest::Run(Core::Windows::WindowHandle owner) {
    const String title = Translate(u"MediaPlayersToolPane"_s, u"ChooseFile"_s);
    FileRequest::FileFormats formats;
    formats.Append(
        new FileRequest::FileFormat(Translate(u"SimulatorView"_s, u"MediaFiles"_s),
                                    u"*.mp4;*.mov;*.avi;*.mkv;*.webm;*.m4v;*.mpg;*.mpeg;*.mts;*.m2ts;*.wmv;*.gif;"
                                    u"*.png;*.jpg;*.jpeg;*.ild"_s));
    String path;
    if (!FileRequest::Open(owner, title, formats, path)) return {};
    // The separator is reserved by the media player, so a path that contains it is refused. Such a
    // path isn't tested for readability, and its message differs from that for an unreadable file.
    const bool isStorable = !path.Contains(MediaPlayer::Separator);
    if (isStorable && Model::RealTime::FrameSource::IsReadable(path)) return path;
    String problem =
        isStorable ? Translate(u"ImportRequest"_s, u"NotReadable"_s) : Translate(u"SimulatorView"_s, u"PathRefused"_s);
    MessageBox::Show(owner, title, problem.Arg(IO::File::GetFileName(path)), MessageBox::Icon::Error,
                     {Translate(u"Common"_s, u"Close"_s)});
    return {};
}

void MediaRequest::AddPlayer(Project& project, const String& path) {
    Document::WriteTransactionLock lock(&project);
    auto player = std::make_unique<MediaPlayer>(&project);
    player->Name.Load(StreamNames::MakeFree(project, IO::File::GetFileName(path)));
    player->AddFile(path);
    // The player is new, so entry 0 is the file just added; the selection has to come after
    // AddFile.
    player->SelectPlaylistEntry(0);
    project.MediaPlayers.Insert(std::move(player));
}

} // namespace UI::Dialogs
