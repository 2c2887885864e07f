/*
 * Keeps a video stream open while its project item is attached, under the item's own identifier.
 * Changes of name and device go straight to the open stream, and a rename is also passed to
 * StreamNames with the old and the new name.
 */
#include "Model/Base/Live/VideoInput.h"

#include "Model/Base/Live/StreamNames.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using RealTime::Video;

constexpr Video::Size PictureSize{640, 360};
constexpr uint32_t LaserRate = 25; // cameras send none

MediaStreamBinding VideoInput::GetBinding() const {
    return {GetIdentifier(), Video::GetStableName(Name), {}};
}

void VideoInput::Attach(DocumentNode* parent, bool restoring, bool silent) {
    Stored::Attach(parent, restoring, silent);
    // Set before the early return, so that a later rename knows the old name even without a
    // stream.
    streamName_ = Name;
    if (video_ || !IsAttached()) return;
    video_ = Video::Create(GetIdentifier(), Name, PictureSize, LaserRate);
    if (video_) video_->SetInputDevice(DeviceIdentifier);
}

void VideoInput::Detach(bool restoring) {
    Stored::Detach(restoring);
    video_ = nullptr;
}

void VideoInput::NotifyPropertyChanged(uint32_t property, Change change) {
    if (IsAttached() && property == Name.GetIdentifier()) {
        if (video_) video_->SetName(Name);
        // Name already holds the new value here; the old one survives only in streamName_.
        const String before = std::exchange(streamName_, Name);
        // While restoring, the names held elsewhere are left alone.
        if (!change.restoring) StreamNames::Follow(*GetProject(), before, Name, change.undoable);
    }
    if (IsAttached() && video_ && property == DeviceIdentifier.GetIdentifier()) {
        video_->SetInputDevice(DeviceIdentifier);
    }
    Stored::NotifyPropertyChanged(property, change);
}

std::unique_ptr<VideoInput> VideoInput::Clone(Project* target) const {
    auto copy = std::make_unique<VideoInput>(target);
    CopyValues(*copy, *this, &VideoInput::Name, &VideoInput::DeviceIdentifier, &VideoInput::DeviceName);
    return copy;
}

void VideoInput::StreamFields(StreamArchive& archive) {
    archive(Name);
    archive(DeviceIdentifier);
    archive(DeviceName);
}

} // namespace Model::Base
