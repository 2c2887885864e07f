#include "UI/Dialogs/VideoCardIssuesDialog.h"

#include "Core/Translation.h"
#include "Core/Windows/Dialogs/MessageBox.h"

namespace UI::Dialogs {

using namespace Core;
using Core::Windows::Dialogs::MessageBox;

void VideoCardIssuesDialog::Run(Core::Windows::WindowHandle owner, const Types::String& details) {
    Types::String text = Translate(u"VideoCardIssuesDialog"_s, u"Heading"_s) + u"\n\n" +
                         Translate(u"VideoCardIssuesDialog"_s, u"Details"_s).Arg(details.IsEmpty() ? u"-"_s : details) +
                         u"\n\n" + Translate(u"VideoCardIssuesDialog"_s, u"Advice"_s);
    MessageBox::Show(owner, u"Lumivex"_s, text, MessageBox::Icon::Error, {Translate(u"Common"_s, u"Continue"_s)});
}

} // namespace UI::Dialogs
