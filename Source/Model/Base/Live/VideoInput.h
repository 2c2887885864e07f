#pragma once

#include "Model/Base/Live/MediaStreamBinding.h"
#include "Model/Base/Stored.h"
#include "Model/RealTime/Video.h"

namespace Model::Base {

/// A camera of this computer, offered as a media stream while the input is part of the project.
class VideoInput final : public Stored<VideoInput, ProjectItem> {
  public:
    using String = Core::Types::String;

    static constexpr uint32_t ClassCode = 0x460000;

    explicit VideoInput(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> DeviceIdentifier{this, 0x460002, String::Empty()}; ///< its path in /dev/v4l/by-id
    DocumentProperty<String> DeviceName{this, 0x460003, String::Empty()};
    DocumentProperty<String> Name{this, 0x460001, String::Empty()}; ///< of the stream, too

    /// With which materials and lamps show the camera's picture.
    MediaStreamBinding GetBinding() const;
    std::unique_ptr<VideoInput> Clone(Project* target) const;

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void Detach(bool restoring) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;

    void StreamFields(StreamArchive& archive);

  private:
    Core::Types::Ref<RealTime::Video> video_;
    String streamName_; ///< which others know
};

} // namespace Model::Base
