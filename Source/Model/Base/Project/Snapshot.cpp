/*
 * Encodes what media streams showed and stores a snapshot in two forms, the binary stream and the
 * block tree. The same StreamFields or TreeFields serves for reading and writing, from the
 * snapshot down through its frames to their records, so the order of calls is the layout of the
 * stream. The tree holds less: frame rate, the use of camera records and three values of each
 * camera are kept only in the stream.
 */
#include "Model/Base/Project/Snapshot.h"

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Jpeg.h"

namespace Model::Base {

using namespace Core;
using Core::Imaging::Image;

Snapshot::MediaStreamRecord::MediaStreamRecord(const String& streamName, const Image* picture,
                                               const Communication::Base::LaserImage* laser)
    : StreamName(streamName) {
    // A null picture or laser image leaves its bytes empty, which stands for nothing shown.
    if (picture) Imaging::Jpeg::Encode(*picture, VideoFrameData);
    if (laser) {
        IO::MemoryStreamWriter writer(&LaserFrameData);
        laser->WriteTo(writer);
    }
}

const Snapshot::MediaStreamRecord* Snapshot::Frame::FindMediaStreamRecord(const String& name) const {
    // A record's name is empty by default, so an empty name could otherwise match a record that
    // was never named.
    if (name.IsEmpty()) return nullptr;
    auto at = std::ranges::find_if(MediaStreamRecords, [&](auto& record) { return record.StreamName == name; });
    // Points into the vector, so it holds only until the frame's records change.
    return at == MediaStreamRecords.end() ? nullptr : &*at;
}

// --- the binary form ---

template<class T>
static void Records(StreamArchive& archive, std::vector<T>& records) {
    archive.Records(records, [&](T& record) { archive(record); });
}

void Snapshot::CameraRecord::StreamFields(StreamArchive& archive) {
    archive(CameraIdentifier);
    archive(Transformation);
    // The order in the braces is the order in the stream. A new record holds NotRecorded in all
    // three until they are read.
    for (float* value : {&VerticalFieldOfView, &AmbientLighting, &Exposure}) archive.Since(2021000008, *value);
}

void Snapshot::DmxLevelsRecord::StreamFields(StreamArchive& archive) {
    archive(DeviceIdentifier);
    archive(PersonalityIdentifier);
    archive(Levels);
}

void Snapshot::MediaStreamRecord::StreamFields(StreamArchive& archive) {
    archive(StreamName);
    archive(VideoFrameData);
    archive(LaserFrameData);
}

void Snapshot::Frame::StreamFields(StreamArchive& archive) {
    archive(TimeOffset);
    Records(archive, CameraRecords);
    Records(archive, DmxLevelsRecords);
    Records(archive, MediaStreamRecords);
}

void Snapshot::StreamFields(StreamArchive& archive) {
    archive.Since(2021000019, FrameRate, 25u);
    // Streams from before this version get true, although a new snapshot starts with false.
    archive.Since(2022000015, UseCameraRecords, true);
    archive(Name);
    // The flag goes ahead of the image, so that the reader knows whether one follows.
    bool hasThumbnail = bool(Thumbnail.Get());
    archive(hasThumbnail);
    if (hasThumbnail && archive.IsReading()) {
        Thumbnail.Load(Image::ReadStream(archive.GetReadingContext(), archive.GetReader()));
    } else if (hasThumbnail && !Thumbnail.Get()->WriteStream(archive.GetWriter())) {
        archive.SetFailed();
    }
    Records(archive, Frames);
    archive(Duration);
}

// --- the block tree ---

void Snapshot::CameraRecord::TreeFields(TreeArchive& archive) {
    // These names are part of the stored form: with another name, values in existing trees would
    // no longer be found.
    archive(u"CI"_s, CameraIdentifier);
    archive(u"T"_s, Transformation);
}

void Snapshot::DmxLevelsRecord::TreeFields(TreeArchive& archive) {
    archive(u"FI"_s, DeviceIdentifier);
    archive(u"AMLI"_s, PersonalityIdentifier);
    archive(u"LV"_s, Levels);
}

void Snapshot::MediaStreamRecord::TreeFields(TreeArchive& archive) {
    archive(u"MSRD"_s, StreamName);
    archive(u"VFD"_s, VideoFrameData);
    archive(u"LFD"_s, LaserFrameData);
}

void Snapshot::Frame::TreeFields(TreeArchive& archive) {
    archive(u"TimeOffset"_s, TimeOffset);
    archive.Records(u"CR"_s, CameraRecords);
    archive.Records(u"FCR"_s, DmxLevelsRecords);
    archive.Records(u"MSFR"_s, MediaStreamRecords);
}

void Snapshot::TreeFields(TreeArchive& archive) {
    archive(u"Name"_s, Name);
    if (archive.IsReading()) {
        // The tree has no entry for this, so it gets the same value as an old stream.
        UseCameraRecords = true;
        // A snapshot without a thumbnail is written without this child, so its absence is no
        // failure.
        if (const IO::BlockTree* node = archive.GetNode().FindChild(u"Thumbnail"_s)) {
            Thumbnail.Load(Image::ReadTree(archive.GetReadingContext(), *node, u"Thumbnail"_s));
        }
    } else if (Thumbnail.Get() &&
               !Thumbnail.Get()->WriteTree(archive.GetWritingContext(), &archive.GetWritableNode(), u"Thumbnail"_s)) {
        archive.SetFailed();
    }
    archive.Records(u"Frame"_s, Frames);
    archive(u"Duration"_s, Duration);
}

} // namespace Model::Base
