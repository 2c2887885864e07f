#pragma once

#include "Core/Types/Uuid.h"
#include "Model/Base/Project/Snapshot.h"

#include <map>
#include <set>

namespace Model::Operations {

/// Takes down what the project shows live, for PlaySnapshotOperation to show it again: the levels of all devices, where
/// the views' cameras stand, and the pictures that come from outside. The project's own media players have their files.
class RecordSnapshotOperation {
  public:
    /// Pictures of a whole show would fill the memory.
    static constexpr uint64_t MaximumSize = uint64_t(512) << 20; ///< bytes

    explicit RecordSnapshotOperation(Base::Project& project);

    /// Of what stays as it was, the next frames keep nothing. Takes the document's read lock. The time counts from the
    /// start of the recording, in milliseconds. False once there is no room for more.
    bool RecordFrame(uint32_t time);
    /// A look, when only one frame was recorded, else what plays again and again. Not part of the project yet.
    std::unique_ptr<Base::Snapshot> Finish();

  private:
    class Collector;
    using Frame = Base::Snapshot::Frame;
    using CameraRecord = Base::Snapshot::CameraRecord;
    using Uuid = Core::Types::Uuid;
    /// Of a picture and of a laser figure: which one, and which version of it.
    using Picture = std::pair<std::pair<Uuid, uint32_t>, std::pair<Uuid, uint32_t>>;

    Base::Project& project_;
    std::vector<Frame> frames_;
    uint32_t duration_ = 0;
    uint64_t size_ = 0;
    std::set<Uuid> movedCameras_;
    // As last recorded.
    std::map<std::pair<Uuid, Uuid>, std::vector<uint8_t>> levels_; ///< by device and personality
    std::map<Uuid, CameraRecord> cameras_;
    std::map<std::u16string, Picture> pictures_; ///< by the stream's name
};

} // namespace Model::Operations
