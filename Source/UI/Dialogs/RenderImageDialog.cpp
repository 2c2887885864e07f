/*
 * Asks for a file and a resolution, then draws one still image and writes it. Run gets the path
 * and opens the dialog, whose OnConfirm posts the work to the drawing thread and leaves the dialog
 * open. There Save draws and writes, while a timer on the dialog's side shows the share done.
 * Finish comes back through the window, restores the controls and either reports a failure or
 * stores the size and closes. The two threads share the atomic share_ and isCancelled_, and the
 * future drawing_ tells whether a task is still to be waited for.
 */
#include "UI/Dialogs/RenderImageDialog.h"

#include "Core/Concurrency/ViewGate.h"
#include "Core/IO/File.h"
#include "Core/Imaging/ExrWriter.h"
#include "Core/Log.h"
#include "Core/Translation.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/UISettings.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Platform/Clock.h"
#include "UI/Dialogs/ModalDialog.h"
#include "UI/Support/RenderProducer.h"

#include <cstring>
#include <future>

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Controls;
using Core::Windows::Vector2i;
using Core::Windows::Dialogs::FileRequest;
using Core::Windows::Dialogs::MessageBox;
using Types::String;

namespace {

constexpr Vector2i Resolutions[] = {{1280, 720}, {1920, 1080}, {2560, 1440}, {3840, 2160}};
// An index into Resolutions, here 1920 x 1080.
constexpr int32_t DefaultResolution = 1;
constexpr uint32_t ProgressTimer = 1;

constexpr Phrases GetPhrase{u"RenderImageDialog"};

/// The project keeps the last choice: width and height, then some bytes that nobody reads.
constexpr const char16_t* StoredName = u"SaveImageDialogLastResolution";
// Two 32-bit numbers take 8 bytes. Reading accepts blobs from 9 bytes on, writing makes 11.
constexpr size_t StoredSize = 11, OldStoredSize = 9;

class Dialog final : public ModalDialog {
  public:
    Dialog(const Windows::Environment& environment, const Model::Base::SimulatorView& view, const String& path,
           WindowThread& thread)
        : environment_(environment)
        , view_(view)
        , path_(path)
        , thread_(thread) {}

    /// However it was closed, the drawing that it may have begun ends first.
    ~Dialog() override {
        // The future is valid from OnConfirm until Finish, so otherwise there is nothing to end.
        if (!drawing_.valid()) return;
        // Set before the wait, so that the producer's callback returns false and Save skips
        // writing. Without it the wait could last for the whole image.
        isCancelled_ = true;
        Concurrency::ViewGate::Released released; // a frame may be waiting for it
        // The task uses this object's members, so they must not go before it has ended.
        drawing_.wait();
        // Finish has not run in this case, so the time is released here.
        environment_.realTime.ClearFixedTime();
    }

  private:
    enum class Result : uint8_t { Saved, NotDrawn, NotWritten };
    static Result GetResult(bool isWritten) { return isWritten ? Result::Saved : Result::NotWritten; }

    void OnBuild() override {
        auto add = [&](auto& control) { layout_.AddWindow(control, control.GetPreferredSize(), {1, 0}); };
        add(*Static::Create(*this, GetPhrase(u"FileName")));
        EditBox* file = EditBox::Create(*this, nullptr, EditBox::ClientEdge | EditBox::ReadOnly);
        file->SetTextAtStart(path_);
        add(*file);
        add(*Static::Create(*this, GetPhrase(u"Resolution")));
        resolution_ = ComboBox::Create(*this, nullptr, false);
        for (const auto& [width, height] : Resolutions) {
            resolution_->AddItem(
                std::make_unique<ComboBoxItem>(String::FromInteger(width) + u" x " + String::FromInteger(height)));
        }
        resolution_->SetSelectedIndex(FindLastResolution());
        add(*resolution_);
        if (IsLight()) add(*Static::Create(*this, GetPhrase(u"LuminanceNote")));
        // Created with its phrase so that add measures the control with text in it. Created empty,
        // it could get too little room for the progress.
        progress_ = Static::Create(*this, GetPhrase(u"Progress"));
        add(*progress_);
        progress_->SetText(String::Empty()); // the place stays
        layout_.AddSpace({0, 0}, {1, 1});
        AddButtons({{GetPhrase(u"Render"), Confirm}, {Translate(u"Common"_s, u"Cancel"_s), Cancel}});
        resolution_->SetFocus();
    }

    /// Such a file holds the light of the scene instead of a picture for a screen.
    bool IsLight() const { return path_.ToLower().EndsWith(u".exr"); }

    // Gives an index into Resolutions: a stored 2560 x 1440 gives 2. A missing or short blob, or a
    // size that is no longer in the table, gives the default.
    int32_t FindLastResolution() const {
        const auto* blob = view_.GetProject()->GetUISettings().GetBlob(String::FromLiteral(StoredName));
        if (!blob || blob->GetCount() < OldStoredSize) return DefaultResolution;
        uint32_t size[2];
        std::memcpy(size, blob->AsSpan().data(), sizeof size);
        const auto found = std::ranges::find_if(Resolutions, [&](Vector2i resolution) {
            return uint32_t(resolution.x) == size[0] && uint32_t(resolution.y) == size[1];
        });
        return found == std::end(Resolutions) ? DefaultResolution : int32_t(found - Resolutions);
    }

    bool OnConfirm() override {
        // Both controls stay off while the task runs, so that no second drawing starts and the
        // size shown is the one drawn.
        resolution_->SetEnabled(false);
        EnableButton(Confirm, false);
        // An earlier attempt that failed may have left its share here.
        share_ = 0;
        ShowProgress();
        StartTimer(ProgressTimer, 100);
        // The picture shows one moment.
        environment_.realTime.SetFixedTime(Platform::GetMilliseconds());
        // No view draws meanwhile, so that none waits for the graphics card while it holds back the input.
        const auto end = std::make_shared<std::promise<void>>();
        drawing_ = end->get_future();
        // The size is read here and captured by value, so the drawing thread does not touch the
        // combo box. After PostCallback the task uses nothing but end, which it co-owns, because
        // Finish may already have closed the dialog.
        thread_.Post([end, window = WindowHandle(*this), this, size = Resolutions[resolution_->GetSelectedIndex()]] {
            const Result result = Save(size);
            window.PostCallback([this, size, result] { Finish(size, result); });
            end->set_value();
        });
        // Keeps the dialog open; Finish ends it once the file is written.
        return false;
    }

    void OnTimer(Event&, uint32_t) override { ShowProgress(); }

    // The cast cuts off the fraction, so a share of 0.999 shows as 99 and 100 appears only at the
    // full 1.
    void ShowProgress() { progress_->SetText(GetPhrase(u"Progress").Arg(int32_t(share_ * 100))); }

    void Finish(Vector2i size, Result result) {
        // Marks the task as done for the destructor. Dropping a future that came from a promise
        // does not block, even if set_value is still to come.
        drawing_ = {};
        StopTimer(ProgressTimer);
        // Released before the message box, so that time does not stand still while the box is
        // open.
        environment_.realTime.ClearFixedTime();
        progress_->SetText(String::Empty());
        resolution_->SetEnabled(true);
        EnableButton(Confirm, true);
        // After a failure the dialog stays open with its controls enabled for another try, and the
        // size is not stored.
        if (result != Result::Saved) {
            const String problem =
                result == Result::NotDrawn ? GetPhrase(u"ResourceError") : GetPhrase(u"NotWritten").Arg(path_);
            MessageBox::Show(*this, GetPhrase(u"Title"), problem, MessageBox::Icon::Error,
                             {Translate(u"Common"_s, u"Close"_s)});
            return;
        }
        // The numbers fill the first 8 bytes; the 3 after them stay zero.
        uint8_t stored[StoredSize] = {};
        const uint32_t values[] = {uint32_t(size.x), uint32_t(size.y)};
        std::memcpy(stored, values, sizeof values);
        view_.GetProject()->GetUISettings().SetBlob(String::FromLiteral(StoredName), stored);
        EndModal();
    }

    /// On the thread that draws.
    Result Save(Vector2i size) {
        // The callback publishes the share for the timer and answers whether to go on.
        const Support::RenderProducer producer(environment_.resources, view_, environment_.realTime.GetTime(),
                                               [this](float share) {
                                                   share_ = share;
                                                   return !isCancelled_;
                                               });
        if (IsLight()) {
            const std::vector<uint16_t> light = producer.RenderLight(size);
            if (!light.empty()) {
                // The flag is tested before the write, so an image finished after cancelling
                // leaves no file. An empty result falls through to NotDrawn below.
                return GetResult(!isCancelled_ &&
                                 Imaging::ExrWriter::Write(path_, light.data(), uint32_t(size.x), uint32_t(size.y)));
            }
        } else if (const auto picture = producer.RenderPicture(size)) {
            return GetResult(!isCancelled_ && picture->SaveToFile(path_));
        }
        // A cancelled drawing also ends here but is no error, so it is not logged.
        if (!isCancelled_) Log(LogLevel::Error, u"UI::Dialogs::RenderImageDialog"_s, u"Failed to render frame."_s);
        return Result::NotDrawn;
    }

    const Windows::Environment environment_;
    // Held by reference, as is the thread, so both must outlive the dialog. The environment is a
    // copy.
    const Model::Base::SimulatorView& view_;
    const String path_;
    WindowThread& thread_;
    ComboBox* resolution_ = nullptr;
    Static* progress_ = nullptr;
    std::future<void> drawing_;    ///< valid until its result is here
    std::atomic<float> share_ = 0; ///< of the picture that is drawn
    // Set by the destructor alone, so it never needs a reset between attempts.
    std::atomic<bool> isCancelled_ = false;
};

} // namespace

void RenderImageDialog::Run(Core::Windows::WindowHandle owner, const Windows::Environment& environment,
                            const Model::Base::SimulatorView& view, WindowThread& thread) {
    FileRequest::FileFormats formats;
    auto add = [&](const char16_t* phrase, const String& pattern) {
        formats.Append(new FileRequest::FileFormat(Translate(u"FileTypes"_s, String::FromLiteral(phrase)), pattern));
    };
    add(u"JPEGFiles", u"*.jpg;*.jpeg"_s);
    add(u"PNGFiles", u"*.png"_s);
    add(u"EXRFiles", u"*.exr"_s);
    String path;
    // Beside the project and named after it. The format adds the ending.
    if (const auto& file = view.GetProject()->file) {
        const String& project = file->GetPath();
        // A project path without an ending is suggested whole.
        const String& ending = IO::File::GetExtension(project);
        path = ending.IsNull() ? project : project.Substring(0, project.GetLength() - ending.GetLength() - 2);
    }
    if (!FileRequest::Save(owner, Translate(u"SimulatorView"_s, u"RenderImageDialogTitle"_s), formats, path)) return;
    ModalDialog::ShowModal(std::make_unique<Dialog>(environment, view, path, thread), owner, GetPhrase(u"Title"),
                           ModalDialog::CentreOnCursor, 300, 200);
}

} // namespace UI::Dialogs
