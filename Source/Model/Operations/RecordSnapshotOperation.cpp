/*
 * Builds a recording out of differences: each frame walks the project with a Collector, compares
 * what it finds with the values last recorded, and keeps only what has changed. Those last values
 * for levels, cameras and pictures live in the operation, so they outlast the Collector, which is
 * made anew for each frame. The walk runs under the document's read lock and only gathers
 * pictures, whose encoding and size accounting follow in RecordFrame. Finish hands the frames to a
 * Snapshot and strips the records of cameras that never changed.
 */
#include "Model/Operations/RecordSnapshotOperation.h"

#include "Communication/Base/LaserImage.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/Base/Views/Camera.h"

namespace Model::Operations {

using namespace Core;
using Base::Snapshot;
using Communication::Base::LaserImage;
using Core::Imaging::Image;
using Types::Ref;

/// Goes to everything that PlaySnapshotOperation can change.
class RecordSnapshotOperation::Collector final : public Base::ProjectVisitor {
  public:
    // The references keep the pictures alive until RecordFrame encodes them, by when the read lock
    // is gone.
    struct Content {
        Ref<Image> image;
        Ref<LaserImage> laserImage;
    };

    Collector(RecordSnapshotOperation& recording, Frame& frame)
        : recording_(recording)
        , frame_(frame) {}

    void Collect() {
        Base::Project& project = recording_.project_;
        Base::Document::ReadTransactionLock lock(&project);
        // The names must be complete before the visit begins, as AddContent skips every stream
        // found among them, whichever object is bound to it.
        for (const Base::MediaPlayer* player : project.MediaPlayers) {
            own_.emplace(RealTime::Video::GetStableName(player->Name).View());
        }
        project.Visit(*this);
    }

    void VisitFixture(Base::Fixture* fixture) override {
        for (Base::FixtureController* controller : fixture->Controllers) AddLevels(*controller);
    }
    void VisitLightingFixture(Base::LightingFixture* fixture) override {
        VisitFixture(fixture);
        AddContent(fixture->VideoStream, fixture->GetVideoBroker());
    }
    void VisitMaterial(Base::Material* material) override {
        AddContent(material->VideoStream, material->GetVideoBroker());
    }
    void VisitCamera(Base::Camera* camera) override {
        if (!camera->IsViewCamera()) return;
        AddLevels(*camera);
        const CameraRecord record{.CameraIdentifier = camera->GetIdentifier(),
                                  .Transformation = camera->Transformation,
                                  .VerticalFieldOfView = camera->VerticalFieldOfView,
                                  .AmbientLighting = camera->AmbientLighting,
                                  .Exposure = camera->ExposureAdjustment};
        // A camera seen for the first time is recorded but does not count as moved. With the
        // values A, A, B in three frames, the first yields a record, the second returns here, and
        // the third yields a record and enters the camera in movedCameras_. A change of exposure,
        // field of view or ambient light counts like a change of place.
        auto [last, isNew] = recording_.cameras_.try_emplace(record.CameraIdentifier, record);
        if (!isNew && last->second == record) return;
        if (!isNew) recording_.movedCameras_.insert(record.CameraIdentifier);
        last->second = record;
        frame_.CameraRecords.push_back(record);
    }
    /// It may have been set by hand since the console last spoke.
    void VisitSmoke(Base::Smoke* smoke) override {
        if (smoke->Patch.Universe) AddLevels(*smoke, smoke->GetShownLevels());
    }
    void VisitMediaPlayer(Base::MediaPlayer* player) override { AddLevels(*player); }
    void VisitTextureGenerator(Base::TextureGenerator* generator) override { AddLevels(*generator); }

    std::map<std::u16string, Content> contents; ///< what has changed

  private:
    void AddLevels(Base::UniversePatchable& device) {
        std::vector<uint8_t> levels(device.GetChannelCount());
        // Without channels, or when CopyLevels fails, nothing is recorded and the last known
        // levels stay for the next comparison.
        if (!levels.empty() && device.GetPatchProperty()->CopyLevels(levels)) AddLevels(device, std::move(levels));
    }
    void AddLevels(const Base::UniversePatchable& device, std::vector<uint8_t> levels) {
        const Uuid identifier = device.GetPatchableIdentifier(), personality = device.GetPersonalityIdentifier();
        // The personality is part of the key, so levels of one layout are never compared with
        // those of another. A new key starts with an empty vector, from which any real levels
        // differ.
        std::vector<uint8_t>& last = recording_.levels_[{identifier, personality}];
        if (last == levels) return;
        Snapshot::DmxLevelsRecord& record = frame_.DmxLevelsRecords.emplace_back(identifier, personality);
        record.Levels.AppendRange(levels);
        // Comes last, since the move empties the vector that the record has just been filled from.
        last = std::move(levels);
    }

    void AddContent(const Base::MediaStreamBinding& binding, const Base::MediaStreamBroker& broker) {
        std::u16string name(binding.name.View());
        // One look at each stream, or what shows it might not be of one frame.
        if (name.empty() || own_.contains(name) || !seen_.insert(name).second) return;
        Content content{broker.GetImage(), broker.GetLaserImage()};
        // A missing picture keeps the default identity. A stream that has shown nothing so far
        // therefore yields no record, while one whose picture disappears counts as changed and is
        // recorded without content.
        Picture picture;
        if (content.image) picture.first = {content.image->GetIdentifier(), content.image->GetRevision()};
        if (content.laserImage) {
            picture.second = {content.laserImage->GetIdentifier(), content.laserImage->GetFrameCounter()};
        }
        Picture& last = recording_.pictures_[name];
        // Stores the new identity and compares the old one in a single step. An image going from
        // revision 4 to 5 is kept, the same revision seen again is not.
        if (std::exchange(last, picture) != picture) contents.emplace(std::move(name), std::move(content));
    }

    RecordSnapshotOperation& recording_;
    Frame& frame_;
    std::set<std::u16string> own_, seen_;
};

RecordSnapshotOperation::RecordSnapshotOperation(Base::Project& project)
    : project_(project) {}

bool RecordSnapshotOperation::RecordFrame(uint32_t time) {
    // The limit is tested before a frame is taken, so the frame that crosses it is still kept
    // whole and the next call is refused. A refused call leaves the duration as it was.
    if (size_ > MaximumSize) return false;
    Frame frame;
    frame.TimeOffset = time;
    Collector collector(*this, frame);
    collector.Collect();
    // Encoding takes time, so it comes after the document has been left.
    for (const auto& [name, content] : collector.contents) {
        const Snapshot::MediaStreamRecord& record = frame.MediaStreamRecords.emplace_back(
            Types::String::FromView(name), content.image.Get(), content.laserImage.Get());
        size_ += record.VideoFrameData.GetCount() + record.LaserFrameData.GetCount();
    }
    for (const Snapshot::DmxLevelsRecord& record : frame.DmxLevelsRecords)
        size_ += sizeof record + record.Levels.GetCount();
    size_ += frame.CameraRecords.size() * sizeof(CameraRecord);
    // Set for empty frames too, so that a still stretch at the end counts. Calls at 0, 40 and 80
    // with no change at 80 give two frames and a duration of 80.
    duration_ = time;
    const bool isEmpty =
        frame.CameraRecords.empty() && frame.DmxLevelsRecords.empty() && frame.MediaStreamRecords.empty();
    // The first frame is kept even when empty, so a recording that has run at all has a frame to
    // begin with.
    if (frames_.empty() || !isEmpty) frames_.push_back(std::move(frame));
    return true;
}

// The frames leave the operation while the last values stay. Another recording needs a new object,
// or its first frame would lack whatever has not changed.
std::unique_ptr<Snapshot> RecordSnapshotOperation::Finish() {
    auto snapshot = std::make_unique<Snapshot>(&project_);
    snapshot->Frames = std::move(frames_);
    snapshot->Duration = duration_;
    // Whoever never moved while recording may look around while it plays.
    snapshot->UseCameraRecords = !movedCameras_.empty();
    // A camera that never changed has just its first record, which goes here. Frames emptied by
    // this stay in the list, so the times of the others are not affected.
    for (Frame& frame : snapshot->Frames) {
        std::erase_if(frame.CameraRecords,
                      [this](const CameraRecord& record) { return !movedCameras_.contains(record.CameraIdentifier); });
    }
    return snapshot;
}

} // namespace Model::Operations
