/*
 * Joins a file request for PNG and JPEG files to the loading of the chosen one, and returns the
 * image together with its file name.
 */
#include "UI/Dialogs/PictureRequest.h"

#include "Core/IO/File.h"
#include "Core/Translation.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/Dialogs/MessageBox.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Dialogs;

std::optional<PictureRequest::Picture> PictureRequest::Run(Core::Windows::WindowHandle owner,
                                                           const Types::String& title) {
    FileRequest::FileFormats formats;
    formats.Append(new FileRequest::FileFormat(Translate(u"PictureRequest"_s, u"Pictures"_s), u"*.png;*.jpg;*.jpeg"_s));
    Types::String path;
    if (!FileRequest::Open(owner, title, formats, path)) return std::nullopt;
    const Types::String name = IO::File::GetFileName(path);
    // A null image falls through to the message. Cancelling has returned before this, so it brings
    // up no message.
    if (auto image = Imaging::Image::LoadFromFile(path, true, true)) return Picture{name, image};
    MessageBox::Show(owner, title, Translate(u"PictureRequest"_s, u"NotReadable"_s).Arg(name), MessageBox::Icon::Error,
                     {Translate(u"Common"_s, u"Ok"_s)});
    return std::nullopt;
}

} // namespace UI::Dialogs
