/*
 * Lets the user pick a file and adds its objects to an open project. The extension decides the
 * path: a model goes through the importer and arrives as one object, while another project is
 * opened beside this one and its objects are cloned over. Both paths change the project under a
 * single write lock, replace the selection, and show their messages after the lock is gone.
 */
#include "UI/Dialogs/ImportRequest.h"

#include "Core/IO/File.h"
#include "Core/Translation.h"
#include "Core/Types/StringFormat.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Interoperability/WaveFront/SceneryImporter.h"
#include "Model/Base/Live/StreamNames.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Operations/CloneSelectionOperation.h"
#include "Model/Operations/Selection.h"
#include "UI/Dialogs/ProjectRequest.h"

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Dialogs;
using namespace Model::Base;
using Core::Types::String;
using Core::Windows::WindowHandle;
using Model::Operations::CloneSelectionOperation;

constexpr Phrases GetText{u"ImportRequest"};

static void Tell(WindowHandle owner, const String& text, MessageBox::Icon icon) {
    MessageBox::Show(owner, GetText(u"Title"), text, icon, {Translate(u"Common"_s, u"Ok"_s)});
}

static bool ImportModel(WindowHandle owner, Project& project, const String& path) {
    const String name = IO::File::GetFileName(path);
    Interoperability::WaveFront::SceneryImporter importer;
    if (!importer.Load(path)) {
        Tell(owner, GetText(u"NotReadable").Arg(name), MessageBox::Icon::Error);
        return false;
    }
    // Outlives the block below, so that the messages can depend on the outcome once the lock has
    // been released.
    bool isImported = false;
    {
        // The inner block ends the transaction before a message box waits for the user.
        Document::WriteTransactionLock lock(&project);
        if (std::unique_ptr<Object> object = importer.CreateObject(project)) {
            // Kept because the move in the next line empties the owning pointer, and the selection
            // still needs the object.
            Object* inserted = object.get();
            project.Objects.Insert(std::move(object));
            Selection::Clear(project);
            Selection::SelectSubtree(inserted, true);
            isImported = true;
        }
    }
    // A problem doesn't have to mean failure: with an object inserted it is a warning, without one
    // it is part of the error.
    const String& problem = importer.GetProblem();
    if (!isImported) {
        Tell(owner, Types::FillIn(GetText(u"NoSurfaces"), {name, problem}), MessageBox::Icon::Error);
    } else if (!problem.IsEmpty()) {
        Tell(owner, Types::FillIn(GetText(u"Incomplete"), {name, problem}), MessageBox::Icon::Warning);
    }
    return isImported;
}

/// Haze that fills the whole stage. Twice as much of it would dim all light, and nothing can be moved with it.
static bool IsHallHaze(const Object* object) {
    const auto* smoke = dynamic_cast<const Smoke*>(object);
    return smoke && smoke->AutoSize;
}

static bool ImportProject(WindowHandle owner, Project& project, const String& path) {
    std::unique_ptr<Project> source = ProjectRequest::Open(owner, path);
    if (!source) return false;
    // Works on the source before anything is cloned, so the copies arrive with stream names that
    // already differ from those in this project.
    StreamNames::KeepApart(*source, project);
    std::vector<Object*> objects;
    // Asked once, before anything is added. If the project has such haze, that of the source is
    // left out; otherwise it comes along with the rest.
    const bool hasHaze = project.Objects.AnyOf(IsHallHaze);
    for (Object* object : source->Objects) {
        if (!hasHaze || !IsHallHaze(object)) objects.push_back(object);
    }
    // Taken before the cloning, since success is judged by whether the number of objects has
    // grown.
    const uint32_t count = project.Objects.GetCount();
    uint32_t movedCount = 0;
    {
        Document::WriteTransactionLock lock(&project);
        Selection::Clear(project);
        movedCount = CloneSelectionOperation::Run(objects, source.get(), project, CloneSelectionOperation::Layers::All,
                                                  CloneSelectionOperation::States::Selected, {});
    }
    // The clones are in the project by now; this tells how many of them were given new addresses.
    if (movedCount > 0) {
        Tell(owner, GetText(u"NewAddresses").Arg(String::FromInteger(int32_t(movedCount))),
             MessageBox::Icon::Information);
    }
    if (project.Objects.GetCount() > count) return true;
    Tell(owner, GetText(u"NoObjects").Arg(IO::File::GetFileName(path)), MessageBox::Icon::Error);
    return false;
}

bool ImportRequest::Run(WindowHandle owner, Project& project) {
    FileRequest::FileFormats formats;
    formats.Append(new FileRequest::FileFormat(GetText(u"Everything"), u"*.obj;*.q7p;*.bin"_s));
    formats.Append(new FileRequest::FileFormat(GetText(u"Models"), u"*.obj"_s));
    formats.Append(new FileRequest::FileFormat(GetText(u"Projects"), u"*.q7p;*.bin"_s));
    String path;
    if (!FileRequest::Open(owner, GetText(u"Title"), formats, path)) return false;
    // Lower case, so that "SHOW.Q7P" counts as a project too. Whatever is neither "q7p" nor "bin"
    // is tried as a model.
    const String ending = IO::File::GetExtension(path).ToLower();
    const bool isProject = ending == u"q7p" || ending == u"bin";
    return isProject ? ImportProject(owner, project, path) : ImportModel(owner, project, path);
}

} // namespace UI::Dialogs
