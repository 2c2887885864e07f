/*
 * Tests which picture a fixture's beam shows when several could apply. A video surface, a laser
 * and a lamp all name the same media stream, and each check runs a frame of the real-time manager
 * before it reads the beam's state. The expected order is a picture recorded in a snapshot, then
 * the live stream, then the test card, and nothing once the test card is switched off. The steps
 * of the test build on one another, so their order matters.
 */
#include "Communication/Base/CommunicationManager.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Snapshot.h"
#include "Model/Operations/PlaySnapshotOperation.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Support/ShowStream.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using namespace Core;
using Communication::Base::LaserImage;
using Core::Imaging::Image;
using Types::Color;
using Types::Ref;
using Kinds = LightingFixtureLightSource::Kinds;

class LightingFixtureMediaTest : public testing::Test {
  protected:
    void SetUp() override {
        // The test cards are made here so that the tests can compare the very objects and not just
        // their content.
        resources.videoTestCard = MakePicture(Color::White());
        resources.laserTestCard = LaserImage::Create(1);
        screen = Add(Kinds::VideoSurface);
        laser = Add(Kinds::Laser);
        lamp = Add(Kinds::Lamp);
    }
    LightingFixture* Add(Kinds kind) {
        auto fixture = std::make_unique<LightingFixture>(project.get());
        auto source = std::make_unique<LightingFixtureLightSource>(project.get());
        source->Kind = kind;
        fixture->LightSources.Add(std::move(source));
        fixture->FinishReading();
        // The stream is found by its name, as the identifier is left empty. The same name is used
        // for the stream and for the snapshot's record below.
        fixture->VideoStream.Set({.identifier = {}, .name = u"Server/Show"_s}, false);
        LightingFixture* added = fixture.get();
        project->Objects.Insert(std::move(fixture));
        return added;
    }
    /// As of the next frame.
    LightBeam::State Show(const LightingFixture* fixture) {
        // The beam takes up a new picture in a tick, so reading the state without one could still
        // give that of the last frame.
        manager.Tick(project.get());
        LightBeam::State state;
        uint32_t revision = 0;
        fixture->Beams[0]->GetNewState(state, revision);
        return state;
    }

    // Members are destroyed in reverse order, so the project and its fixtures go before the
    // resources and the two managers.
    Communication::Base::CommunicationManager communication;
    RealTime::RealTimeManager manager;
    ModelResources resources;
    std::unique_ptr<Project> project = Project::Create();
    LightingFixture *screen = nullptr, *laser = nullptr, *lamp = nullptr;
};

TEST_F(LightingFixtureMediaTest, ShowsItsStreamOrATestCard) {
    EXPECT_EQ(Show(screen).VideoPicture, resources.videoTestCard);
    EXPECT_EQ(Show(laser).LaserPicture, resources.laserTestCard);
    EXPECT_FALSE(Show(lamp).VideoPicture);

    ShowServer server;
    Ref<ShowStream> stream = new ShowStream(server);
    const Ref<Image> live = MakePicture(Color(0, 0, 200));
    const Ref<LaserImage> figure = LaserImage::Create(1);
    communication.AddMediaStream(stream.Get());
    // The fixtures named the stream before it existed, so the project has to learn that the set of
    // streams has changed.
    project->MediaStreamsChanged();
    stream->GetConduit()->SetLaserImage(figure);
    EXPECT_EQ(Show(laser).LaserPicture, figure);
    stream->GetConduit()->SetImage(live);
    EXPECT_EQ(Show(screen).VideoPicture, live);

    // The next frame comes in the same picture.
    const uint32_t before = Show(screen).VideoPictureCount;
    // The image object stays the same and just its revision moves on, so comparing pointers would
    // show nothing. The count has to tell that there is something new to draw.
    live->AdvanceRevision();
    EXPECT_NE(Show(screen).VideoPictureCount, before);

    // What a snapshot recorded goes before it.
    Snapshot snapshot(project.get());
    snapshot.Frames.emplace_back();
    snapshot.Frames[0].MediaStreamRecords.emplace_back(u"Server/Show"_s, MakePicture(Color(200, 0, 0)).Get(), nullptr);
    Operations::PlaySnapshotOperationContext context{*project};
    Operations::PlaySnapshotOperation::ApplyFrame(context, snapshot, 0);
    const Ref<Image> recorded = Show(screen).VideoPicture;
    ASSERT_TRUE(recorded);
    // The recorded picture has a red of 200 and the live one a red of 0, so a value above 150
    // tells them apart without asking for an exact match.
    EXPECT_GT(recorded->GetRow(0)->red, 150);
    Operations::PlaySnapshotOperation::Release(context);
    EXPECT_EQ(Show(screen).VideoPicture, live);

    // A fixture that comes back finds the stream again.
    project->GetUndo().Clear();
    // The pointer is used again after the removal, which relies on the undo history keeping the
    // fixture alive. Clearing the history first makes the removal the one step that Undo takes
    // back.
    project->Objects.Remove(screen);
    EXPECT_EQ(screen->GetVideoBroker().GetImage(), nullptr);
    project->GetUndo().Undo();
    EXPECT_EQ(Show(screen).VideoPicture, live);

    communication.RemoveMediaStream(stream.Get());
    EXPECT_EQ(Show(screen).VideoPicture, resources.videoTestCard);
    // With the stream gone the test card was the last thing to show, so the beam is left without a
    // picture.
    screen->DisplayTestCard.Set(false);
    EXPECT_FALSE(Show(screen).VideoPicture);
}

} // namespace
} // namespace Model::Base
