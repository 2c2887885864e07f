/*
 * Shows the project's video inputs as a table, one row each with a name cell and a camera cell,
 * and writes the user's choice of camera back to the input. A camera cell is bound to the device
 * identifier, while the device name is stored beside it so that the cell has something readable to
 * show for a camera that is no longer plugged in. Changes made here to the project run under a
 * write transaction lock.
 */
#include "UI/Windows/VideoInputsToolPane.h"

#include "Core/Imaging/VideoReader.h"
#include "Model/Base/Live/StreamNames.h"
#include "Model/Base/Live/VideoInput.h"
#include "UI/Support/Cells/StreamCell.h"

namespace UI::Windows {

using namespace Core;
using namespace Model::Base;
using Imaging::VideoReader;
using Types::String;

namespace {

void SetCamera(VideoInput& input, const VideoReader::Camera& camera) {
    input.DeviceName.Set(camera.name);
    input.DeviceIdentifier.Set(camera.path);
}

/// Any of those that are plugged in.
class CameraCell final : public Support::ValueUIProperty<String> {
  public:
    CameraCell(const String& name, VideoInput& input, PropertyHandler* handler)
        : ValueUIProperty(name, input.DeviceIdentifier, handler)
        , input_(input) {}

    std::vector<Choice> GetChoices() const override {
        // The list is kept because GetChoice and Choose use its indices. A fresh search in either
        // of them could number the cameras differently from what the user was offered.
        cameras_ = VideoReader::FindCameras();
        std::vector<Choice> choices = {{Translate(u"Object"_s, u"None"_s), -1}};
        // The size is read before the entry is added: with only "None" in the list, the first
        // camera gets 1 - 1 = 0, its index in cameras_.
        for (const auto& camera : cameras_) choices.push_back({camera.name, int32_t(choices.size()) - 1});
        return choices;
    }
    int32_t GetChoice() const override {
        // An identifier that isn't among the cameras last offered gives -1, the value of "None".
        // So does any identifier before GetChoices has filled the list.
        auto found = std::ranges::find(cameras_, bound_.Get(), &VideoReader::Camera::path);
        return found == cameras_.end() ? -1 : int32_t(found - cameras_.begin());
    }
    void Choose(int32_t value) override {
        if (!IsBound()) return;
        Document::WriteTransactionLock lock(GetDocument());
        SetCamera(input_, value < 0 ? VideoReader::Camera() : cameras_[size_t(value)]);
    }

  private:
    Editors GetBoundEditor() const override { return Editors::Choice; }
    String GetBoundText() const override {
        if (bound_.Get().IsEmpty()) return Translate(u"Object"_s, u"None"_s);
        return input_.DeviceName.Get().IsEmpty() ? bound_.Get() : input_.DeviceName.Get();
    }

    VideoInput& input_;
    mutable std::vector<VideoReader::Camera> cameras_; ///< as they were offered
};

} // namespace

VideoInputsToolPane* VideoInputsToolPane::Open(WindowHandle owner, Project& project) {
    std::unique_ptr<VideoInputsToolPane> pane(new VideoInputsToolPane(project));
    return ToolPaneWindow::Open(std::move(pane), owner, Translate(u"VideoInputsToolPane"_s, u"Title"_s), 440, 280);
}

VideoInputsToolPane::VideoInputsToolPane(Project& project)
    : ItemsToolPane(project, u"VideoInputsToolPane"_s, project.VideoInputs) {}

bool VideoInputsToolPane::OnCreate(Event&) {
    UserAction* const adding[] = {&add_};
    BuildTable(adding, {});
    const String titles[] = {Translate(u"Common"_s, u"Name"_s), Translate(name_, u"Camera"_s)};
    FillTable(titles, {150, 220});
    return true;
}

std::unique_ptr<ItemRow> VideoInputsToolPane::MakeRow(DocumentNode& item) {
    auto& input = static_cast<VideoInput&>(item);
    auto row = std::make_unique<ItemRow>(input);
    row->AddCell<Support::StreamNameCell>(input.Name);
    row->AddCell<CameraCell>(input);
    return row;
}

void VideoInputsToolPane::AddItem() {
    // Held from the search for a free name and camera until the insertion, so that both are still
    // free when the input goes in.
    Document::WriteTransactionLock lock(&project_);
    auto input = std::make_unique<VideoInput>(&project_);
    input->Name.Load(StreamNames::MakeFree(project_, GetNewName()));
    // When every camera is taken, or none is plugged in, the loop ends without a choice and the
    // input is inserted with no device set.
    for (const VideoReader::Camera& camera : VideoReader::FindCameras()) {
        auto isSame = [&](const VideoInput* other) { return other->DeviceIdentifier == camera.path; };
        if (project_.VideoInputs.AnyOf(isSame)) continue;
        input->DeviceIdentifier.Load(camera.path);
        input->DeviceName.Load(camera.name);
        break;
    }
    project_.VideoInputs.Insert(std::move(input));
}

} // namespace UI::Windows
