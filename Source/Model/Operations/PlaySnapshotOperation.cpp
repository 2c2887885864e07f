/*
 * Shows a recorded frame in the project and takes it away again. Pictures and laser frames are
 * decoded first; then, under the write lock, a visitor sets cameras and media content directly but
 * only collects channel levels in the context. The universes get these after the walk, when all
 * devices have added theirs. The context has to be the same from the first frame to Release, as it
 * remembers which universes were overridden and how far each video stream has come.
 */
#include "Model/Operations/PlaySnapshotOperation.h"

#include "Communication/Base/LaserImage.h"
#include "Core/Constants.h"
#include "Core/Imaging/Image.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/SimulatorView.h"

namespace Model::Operations {

using namespace Core;
using Base::Snapshot;
using Communication::Base::LaserImage;
using Core::Imaging::Image;
using Types::Ref;
using Types::String;
using Types::Uuid;
using Context = PlaySnapshotOperationContext;

namespace {

// Either may be null: a stream can carry a picture, a laser frame or both, and a picture that
// can't be decoded stays null.
struct Content {
    Ref<Image> image;
    Ref<LaserImage> laserImage;
};
using Contents = std::map<std::u16string, Content>;

/// Decoding takes time, so it comes before the document is entered.
Contents DecodeMedia(Context& context, const Snapshot::Frame& frame) {
    Contents contents;
    for (const Snapshot::MediaStreamRecord& record : frame.MediaStreamRecords) {
        if (record.StreamName.IsEmpty()) continue;
        auto [at, isNew] = contents.try_emplace(std::u16string(record.StreamName.View()));
        if (!isNew) continue;
        if (!record.VideoFrameData.IsEmpty()) {
            auto bytes = std::as_bytes(record.VideoFrameData.AsSpan());
            Ref<Image> image = Image::Decode(Uuid(), bytes, true);
            if (!image) continue;
            Context::MediaStreamVideoState& state = context.videoStates[at->first];
            // While the size stays the same, so does the identifier, and the counter becomes the
            // revision. The third frame of one size has revision 3, which tells it from the
            // second; a new size starts again at 1 under a new identifier.
            if (state.width != image->GetWidth() || state.height != image->GetHeight()) {
                state = {image->GetWidth(), image->GetHeight(), Uuid::Create(), 0};
            }
            ++state.frameCounter;
            // The decoded image was made with an empty identifier, so its pixels are copied into
            // one that carries the identifier of the stream.
            at->second.image = Image::Create(state.identifier, state.width, state.height, image->HasAlpha());
            if (!at->second.image || !image->CopyTo(*at->second.image)) continue;
            while (at->second.image->GetRevision() != state.frameCounter) at->second.image->AdvanceRevision();
        }
        if (!record.LaserFrameData.IsEmpty()) {
            IO::MemoryStreamReader reader(record.LaserFrameData.GetData(), record.LaserFrameData.GetCount());
            at->second.laserImage = LaserImage::ReadFrom(reader);
        }
    }
    return contents;
}

/// Goes to everything that a frame can change.
class Player final : public Base::ProjectVisitor {
  public:
    Player(Context& context, const Snapshot* snapshot, const Snapshot::Frame* frame, const Contents& contents)
        : context_(context)
        , snapshot_(snapshot)
        , frame_(frame)
        , contents_(contents) {
        if (!frame) return;
        for (const Snapshot::DmxLevelsRecord& record : frame->DmxLevelsRecords) {
            levels_.try_emplace({record.DeviceIdentifier, record.PersonalityIdentifier}, &record.Levels);
        }
    }

    void VisitFixture(Base::Fixture* fixture) override {
        for (Base::FixtureController* controller : fixture->Controllers) ApplyLevels(*controller);
    }
    void VisitLightingFixture(Base::LightingFixture* fixture) override {
        VisitFixture(fixture);
        ApplyContent(fixture->VideoStream.Get().name, fixture->GetVideoBroker());
    }
    void VisitCamera(Base::Camera* camera) override {
        // Release passes neither frame nor snapshot, so this test has to come before the snapshot
        // is used.
        if (!frame_ || !camera->IsViewCamera()) return;
        if (!snapshot_->UseCameraRecords) return ApplyLevels(*camera);
        auto at = std::ranges::find(frame_->CameraRecords, camera->GetIdentifier(),
                                    &Snapshot::CameraRecord::CameraIdentifier);
        if (at == frame_->CameraRecords.end()) return;
        // Its own levels arrive anew when the show is over, also where no lamp listens.
        if (camera->Patch.Universe) context_.overrides.try_emplace(camera->Patch.Universe->GetIdentifier());
        if (at->Transformation.IsValid()) camera->Transformation.Set(at->Transformation, false);
        auto set = [](Base::DocumentProperty<float>& property, float value) {
            if (value != Snapshot::CameraRecord::NotRecorded && std::isfinite(value)) property.Set(value, false);
        };
        set(camera->VerticalFieldOfView, at->VerticalFieldOfView);
        set(camera->AmbientLighting, at->AmbientLighting);
        set(camera->ExposureAdjustment, at->Exposure);
    }
    void VisitSmoke(Base::Smoke* smoke) override { ApplyLevels(*smoke); }
    void VisitMediaPlayer(Base::MediaPlayer* player) override { ApplyLevels(*player); }
    void VisitTextureGenerator(Base::TextureGenerator* generator) override {
        // The patch mode serves as an index, so the table has to keep the order of the modes.
        ApplyLevels(*generator, Constants::SnapshotModes[size_t(generator->PatchMode.Get())]);
    }
    void VisitMaterial(Base::Material* material) override {
        ApplyContent(material->VideoStream.Get().name, material->GetVideoBroker());
    }

  private:
    /// Old snapshots name the modes of texture generators otherwise.
    void ApplyLevels(Base::UniversePatchable& device, const Uuid& oldPersonality = {}) {
        Base::UniversePatchProperty& patch = *device.GetPatchProperty();
        if (levels_.empty() || !patch.Universe) return;
        // The personality is part of the key, so a device that has another one by now doesn't get
        // levels recorded for a different layout of channels.
        auto at = levels_.find({device.GetPatchableIdentifier(), device.GetPersonalityIdentifier()});
        if (at == levels_.end() && oldPersonality.IsValid()) {
            at = levels_.find({device.GetPatchableIdentifier(), oldPersonality});
        }
        if (at == levels_.end()) return;
        const Snapshot::Bytes& levels = *at->second;
        Context::Overrides& overrides = context_.overrides[patch.Universe->GetIdentifier()];
        uint32_t count = std::min(device.GetChannelCount(), levels.GetCount());
        // Ends with the recorded levels, the device or the universe, whichever comes first. With
        // 12 levels for a device of 16 channels at channel 505 of 512, the first 7 are written, to
        // 505 up to 511.
        for (size_t i = 0; i < count && patch.Channel + i < overrides.levels.size(); ++i) {
            overrides.levels[patch.Channel + i] = levels[i];
            // The bit is needed because a recorded level of 0 looks like none. Bits stay set from
            // frame to frame, so a device that a later frame leaves out keeps its last levels.
            overrides.channels.set(patch.Channel + i);
        }
    }
    void ApplyContent(const String& stream, Base::MediaStreamBroker& broker) {
        if (stream.IsEmpty()) return;
        if (!frame_) return broker.ClearStaticContent();
        auto at = contents_.find(std::u16string(stream.View()));
        // A stream that the frame has no record of goes on showing what it had.
        if (at != contents_.end()) broker.SetStaticContent(at->second.image, at->second.laserImage);
    }

    Context& context_;
    const Snapshot* snapshot_;
    const Snapshot::Frame* frame_;
    const Contents& contents_;
    std::map<std::pair<Uuid, Uuid>, const Snapshot::Bytes*> levels_; ///< of the frame, by device and personality
};

void Play(Context& context, const Snapshot* snapshot, const Snapshot::Frame* frame) {
    const Contents contents = frame ? DecodeMedia(context, *frame) : Contents();
    Base::Document::WriteTransactionLock lock(&context.project);
    Player player(context, snapshot, frame, contents);
    context.project.Visit(player);
    // The context outlives the write lock, so it knows universes by identifier, and one that has
    // been removed between two frames is passed over.
    for (auto& [identifier, overrides] : context.overrides) {
        if (auto* universe = context.project.DmxUniverses.FindItem(identifier)) {
            universe->SetOverrides(overrides.levels, overrides.channels);
        }
    }
}

} // namespace

void PlaySnapshotOperation::ApplyFrame(Context& context, const Snapshot& snapshot, uint32_t index) {
    // An index past the last frame clears the media content, but levels from earlier frames stay
    // in force until Release.
    Play(context, &snapshot, index < snapshot.Frames.size() ? &snapshot.Frames[index] : nullptr);
}

void PlaySnapshotOperation::Release(Context& context) {
    // The entries stay while their channels are reset, so that Play hands each of these universes
    // an empty set and thereby ends its overrides. If the map were cleared first, Play would find
    // no universe to tell.
    for (auto& [identifier, overrides] : context.overrides) overrides.channels.reset();
    Play(context, nullptr, nullptr);
    context.overrides.clear();
}

} // namespace Model::Operations
