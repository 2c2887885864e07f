#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite.h"
#include "Model/Base/Stored.h"

namespace Communication::Base {
class LaserImage;
}

namespace Model::Base {

/// A look or a piece of a show as it was recorded live, to play it without the consoles and servers that made it.
class Snapshot final : public Stored<Snapshot, ProjectItem> {
  public:
    using String = Core::Types::String;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    static constexpr uint32_t ClassCode = 0x3F0000;
    static constexpr auto TreeName = u"Snapshot";

    struct CameraRecord {
        static constexpr float NotRecorded = -1;

        Uuid CameraIdentifier = {};
        Matrix4f Transformation;
        float VerticalFieldOfView = NotRecorded;
        float AmbientLighting = NotRecorded;
        float Exposure = NotRecorded;

        friend bool operator==(const CameraRecord&, const CameraRecord&) = default;
        void StreamFields(StreamArchive& archive);
        void TreeFields(TreeArchive& archive);
    };

    /// The levels of a device from its first channel on, and how it understood them.
    struct DmxLevelsRecord {
        Uuid DeviceIdentifier = {};
        Uuid PersonalityIdentifier = {};
        Bytes Levels;

        void StreamFields(StreamArchive& archive);
        void TreeFields(TreeArchive& archive);
    };

    /// What a media stream showed, in encoded form; empty for nothing.
    struct MediaStreamRecord {
        String StreamName = String::Empty();
        Bytes VideoFrameData;
        Bytes LaserFrameData;

        MediaStreamRecord() = default;
        MediaStreamRecord(const String& streamName, const Core::Imaging::Image* picture,
                          const Communication::Base::LaserImage* laser);
        void StreamFields(StreamArchive& archive);
        void TreeFields(TreeArchive& archive);
    };

    struct Frame {
        uint32_t TimeOffset = 0; ///< ms from the start of a pass; rises from frame to frame
        std::vector<CameraRecord> CameraRecords;
        std::vector<DmxLevelsRecord> DmxLevelsRecords;
        std::vector<MediaStreamRecord> MediaStreamRecords;

        /// Null for an empty name.
        const MediaStreamRecord* FindMediaStreamRecord(const String& name) const;

        void StreamFields(StreamArchive& archive);
        void TreeFields(TreeArchive& archive);
    };

    explicit Snapshot(Project* project)
        : Stored(project, ClassCode) {}

    DocumentProperty<String> Name{this, 0x3F0001};
    DocumentProperty<Ref<Core::Imaging::Image>> Thumbnail{this, 0x3F0002};

    static constexpr uint32_t RecordingRate = 25;
    uint32_t FrameRate = RecordingRate;
    std::vector<Frame> Frames;
    uint32_t Duration = 0; ///< of a pass, in ms; 0 plays only once
    /// Cameras go where they stood; otherwise their levels move them.
    bool UseCameraRecords = false;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
};

} // namespace Model::Base
