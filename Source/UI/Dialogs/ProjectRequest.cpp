/*
 * Puts the file requests, questions and error messages around ProjectFile, which does the reading
 * and writing. Open and Save report their failures themselves, so a caller only has to look at the
 * result. The two questions turn the place of the pressed button into an enumerator.
 */
#include "UI/Dialogs/ProjectRequest.h"

#include "Core/Translation.h"
#include "Core/Types/StringFormat.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Model/Base/Project/ProjectFile.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Dialogs;
using Core::Types::String;
using Model::Base::LoadResult;
using Model::Base::ProjectFile;

constexpr Phrases GetText{u"ProjectFile"};

bool ProjectRequest::ChooseFile(WindowHandle owner, String& path) {
    FileRequest::FileFormats formats;
    // Opening takes *.bin as well, whereas ChooseTarget offers *.q7p alone.
    formats.Append(new FileRequest::FileFormat(GetText(u"Projects"), u"*.q7p;*.bin"_s));
    return FileRequest::Open(owner, GetText(u"OpenTitle"), formats, path);
}

bool ProjectRequest::ChooseTarget(WindowHandle owner, String& path) {
    FileRequest::FileFormats formats;
    formats.Append(new FileRequest::FileFormat(GetText(u"Projects"), u"*.q7p"_s));
    return FileRequest::Save(owner, GetText(u"SaveTitle"), formats, path);
}

// Returns a key for GetText, not a text to show. A result without a case of its own counts as
// Damaged.
static const char16_t* GetProblem(LoadResult result) {
    switch (result) {
    case LoadResult::NoFile:
        return u"NoFile";
    case LoadResult::NotReadable:
        return u"NotReadable";
    case LoadResult::NoProject:
        return u"NoProject";
    case LoadResult::TooNew:
        return u"TooNew";
    case LoadResult::TooLarge:
        return u"TooLarge";
    default:
        return u"Damaged";
    }
}

std::unique_ptr<Model::Base::Project> ProjectRequest::Open(WindowHandle owner, const String& path) {
    String name = IO::File::GetFileName(path);
    Model::Base::ProjectDeserializationContext context;
    LoadResult result = LoadResult::Loaded;
    bool isDeclined = false;
    // ProjectFile::Open calls this when it has a recovery copy to offer. The first button is
    // number 0, so any other answer declines. That is remembered outside, because a declined copy
    // also leaves the project null, and the user shouldn't get an error message for his own
    // decision.
    auto useRecoveryCopy = [&] {
        isDeclined = MessageBox::Show(owner, GetText(u"OpenTitle"), GetText(u"UseRecoveryCopy").Arg(name),
                                      MessageBox::Icon::Question,
                                      {GetText(u"OpenRecoveryCopy"), Translate(u"Common"_s, u"Cancel"_s)}) != 0;
        return !isDeclined;
    };
    std::unique_ptr<Project> project = ProjectFile::Open(context, path, useRecoveryCopy, result);
    if (!project && !isDeclined) {
        MessageBox::Show(owner, GetText(u"OpenTitle"), GetText(GetProblem(result)).Arg(name), MessageBox::Icon::Error,
                         {Translate(u"Common"_s, u"Ok"_s)});
    }
    return project;
}

bool ProjectRequest::Save(WindowHandle owner, Project& project, const String& path) {
    // Filled in by ProjectFile::Save, and shown after the path in the message.
    String reason;
    if (ProjectFile::Save(project, path, Model::Base::SoftwareVersion::Current, &reason)) return true;
    MessageBox::Show(owner, GetText(u"SaveTitle"), Types::FillIn(GetText(u"NotSaved"), {path, reason}),
                     MessageBox::Icon::Error, {Translate(u"Common"_s, u"Ok"_s)});
    return false;
}

ProjectRequest::ReplaceAnswer ProjectRequest::AskAboutForeignChanges(WindowHandle owner, const String& name) {
    // The number of the button is cast to the enumerator, so both must keep the same order: 0 is
    // SaveAs, 1 Replace and 2 Cancel.
    return ReplaceAnswer(MessageBox::Show(
        owner, GetText(u"SaveTitle"), GetText(u"ChangedMeanwhile").Arg(name), MessageBox::Icon::Warning,
        {GetText(u"SaveAs"), GetText(u"Replace"), Translate(u"Common"_s, u"Cancel"_s)}));
}

ProjectRequest::Answer ProjectRequest::AskAboutChanges(WindowHandle owner, const String& name) {
    // Here too the order counts: 0 is Save, 1 Discard and 2 Cancel. A button that is added or
    // moved needs the same change in Answer.
    return Answer(MessageBox::Show(owner, GetText(u"ChangesTitle"), GetText(u"SaveChanges").Arg(name),
                                   MessageBox::Icon::Question,
                                   {GetText(u"Save"), GetText(u"Discard"), Translate(u"Common"_s, u"Cancel"_s)}));
}

} // namespace UI::Dialogs
