/*
 * Records frames on a background thread, each stamped with the milliseconds since Run began. The
 * callback answers false once isStopped_ is set or the operation refuses a frame.
 */
#include "UI/Support/SnapshotRecording.h"

#include "Platform/Clock.h"

namespace UI::Support {

using Core::operator""_s;

SnapshotRecording::SnapshotRecording(Model::Base::Project& project)
    : Thread(u"Snapshot Recording"_s)
    , operation_(project)
    , isStarted_(Start()) {}

SnapshotRecording::~SnapshotRecording() {
    // The thread uses operation_, so it has to end before the members are destroyed.
    isStopped_ = true;
    Join();
}

void SnapshotRecording::Run() {
    const uint32_t start = Platform::GetMilliseconds();
    RunAtRate(Model::Base::Snapshot::RecordingRate,
              [&] { return !isStopped_ && operation_.RecordFrame(Platform::GetMilliseconds() - start); });
}

std::unique_ptr<Model::Base::Snapshot> SnapshotRecording::Finish() {
    isStopped_ = true;
    Join();
    return isStarted_ ? operation_.Finish() : nullptr;
}

} // namespace UI::Support
