#include "UI/Dialogs/RenderImageDialog.h"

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

namespace UI::Dialogs {

using namespace Core;
using namespace Core::Windows::Controls;
using Core::Windows::CursorShape;
using Core::Windows::Vector2i;
using Core::Windows::Dialogs::FileRequest;
using Core::Windows::Dialogs::MessageBox;
using Types::String;

namespace {

constexpr Vector2i Resolutions[] = {{1280, 720}, {1920, 1080}, {2560, 1440}, {3840, 2160}};
constexpr int32_t DefaultResolution = 1;

String GetPhrase(const char16_t* phrase) {
    return Translate(u"RenderImageDialog"_s, String::FromLiteral(phrase));
}

/// The project keeps the last choice: width and height, then some bytes that nobody reads.
constexpr const char16_t* StoredName = u"SaveImageDialogLastResolution";
constexpr size_t StoredSize = 11, OldStoredSize = 9;

class Dialog final : public ModalDialog {
  public:
    Dialog(const Windows::Environment& environment, const Model::Base::SimulatorView& view, const String& path)
        : environment_(environment)
        , view_(view)
        , path_(path) {}

  private:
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
        layout_.AddSpace({0, 0}, {1, 1});
        AddButtons({{GetPhrase(u"Render"), Confirm}, {Translate(u"Common"_s, u"Cancel"_s), Cancel}});
        resolution_->SetFocus();
    }

    /// Such a file holds the light of the scene instead of a picture for a screen.
    bool IsLight() const { return path_.ToLower().EndsWith(u".exr"); }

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
        const Vector2i size = Resolutions[resolution_->GetSelectedIndex()];
        SetCursor(CursorShape::Wait);
        // The picture shows one moment.
        environment_.realTime.SetFixedTime(Platform::GetMilliseconds());
        const bool isSaved = Save(size);
        environment_.realTime.ClearFixedTime();
        SetCursor(CursorShape::Arrow);
        if (!isSaved) {
            MessageBox::Show(*this, GetPhrase(u"Title"), GetPhrase(u"ResourceError"), MessageBox::Icon::Error,
                             {Translate(u"Common"_s, u"Close"_s)});
            return false;
        }
        uint8_t stored[StoredSize] = {};
        const uint32_t values[] = {uint32_t(size.x), uint32_t(size.y)};
        std::memcpy(stored, values, sizeof values);
        view_.GetProject()->GetUISettings().SetBlob(String::FromLiteral(StoredName), stored);
        return true;
    }

    bool Save(Vector2i size) const {
        const Support::RenderProducer producer(environment_.resources, view_, environment_.realTime.GetTime());
        if (IsLight()) {
            const std::vector<uint16_t> light = producer.RenderLight(size);
            if (!light.empty()) {
                return Imaging::ExrWriter::Write(path_, light.data(), uint32_t(size.x), uint32_t(size.y));
            }
        } else if (const auto picture = producer.RenderPicture(size)) {
            return picture->SaveToFile(path_);
        }
        Log(LogLevel::Error, u"UI::Dialogs::RenderImageDialog"_s, u"Failed to render frame."_s);
        return false;
    }

    const Windows::Environment environment_;
    const Model::Base::SimulatorView& view_;
    const String path_;
    ComboBox* resolution_ = nullptr;
};

} // namespace

void RenderImageDialog::Run(Core::Windows::WindowHandle owner, const Windows::Environment& environment,
                            const Model::Base::SimulatorView& view) {
    FileRequest::FileFormats formats;
    auto add = [&](const char16_t* phrase, const String& pattern) {
        formats.Append(new FileRequest::FileFormat(Translate(u"FileTypes"_s, String::FromLiteral(phrase)), pattern));
    };
    add(u"JPEGFiles", u"*.jpg;*.jpeg"_s);
    add(u"PNGFiles", u"*.png"_s);
    add(u"EXRFiles", u"*.exr"_s);
    String path;
    if (!FileRequest::Save(owner, Translate(u"SimulatorView"_s, u"RenderImageDialogTitle"_s), formats, path)) return;
    ModalDialog::ShowModal(std::make_unique<Dialog>(environment, view, path), owner, GetPhrase(u"Title"),
                           ModalDialog::CentreOnCursor, 300, 200);
}

} // namespace UI::Dialogs
