/*
 * Renders a project on one thread while the test's own thread adds, removes and alters fixtures,
 * undoes and redoes, sends and drops media streams and sets DMX levels. Clashes between the two
 * would show as a crash, a frame that can't be read or an error of the graphics device. SetUp
 * prepares the project and the renderer, ChangeSomething makes one random change per call, and the
 * test repeats it until the time is up.
 */
#include "Application/Resources/EmbeddedResources.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/Types/Random.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureLightSource.h"
#include "Model/Base/Fixtures/LightingFixtureOptics.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/ProjectFile.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Support/ShowStream.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/ViewportRenderer.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Core;
using namespace Model::Base;
using Communication::Base::LaserImage;
using Types::Color;
using Types::Ref;
using Types::String;
using Types::Composite::Matrix4f;

namespace {

/// The example rig with a screen and a laser, drawn on one thread while another changes whatever it can.
class LiveShowTest : public testing::Test {
  protected:
    using Kinds = LightingFixtureLightSource::Kinds;

    void SetUp() override {
        Resources::SetTable(EmbeddedResources);
        modelResources.videoTestCard = MakePicture(Color::White());
        modelResources.laserTestCard = LaserImage::Create(1);
        ProjectDeserializationContext context;
        LoadResult result;
        project = ProjectFile::Load(context, String::FromNative(LUMIVEX_SOURCE "/../Examples/Rig.q7p"), result);
        // A fatal failure in SetUp keeps the test body from running, so the body can use the
        // project, the renderer and the resources unchecked.
        ASSERT_TRUE(project);
        project->RenderingSettings->Quality.Load(RenderingSettings::Qualities::Minimal);
        Add(Kinds::VideoSurface, {-2, 2, 0});
        Add(Kinds::Laser, {2, 5, 0});
        renderer = UI::Gx::Renderer::Create();
        ASSERT_TRUE(renderer);
        resources = UI::Gx::GlobalResources::Create(*renderer);
        ASSERT_TRUE(resources);
    }

    void Add(Kinds kind, const Types::Composite::Vector3f& position) {
        auto fixture = std::make_unique<LightingFixture>(project.get());
        auto source = std::make_unique<LightingFixtureLightSource>(project.get());
        source->Kind = kind;
        source->Apertures = {{1, {}, 0.5f}};
        auto optics = std::make_unique<LightingFixtureOptics>(project.get());
        optics->MinField = optics->MaxField = {.HorizontalAngle = 30, .VerticalAngle = 30, .Lumen = 5000};
        source->Optics.Add(std::move(optics));
        source->ActiveOptics.Load(0);
        fixture->LightSources.Add(std::move(source));
        fixture->FinishReading();
        // Each fixture made here names the same stream, whether or not it is being sent at the
        // moment.
        fixture->VideoStream.Set({.identifier = {}, .name = u"Server/Show"_s}, false);
        fixture->Transformation.Load(Matrix4f::Translation(position));
        project->Objects.Insert(std::move(fixture));
    }

    LightingFixture* PickFixture() {
        // Not every object is a lighting fixture, so a few draws may miss. After 20 of them, or
        // with no objects left, the result is null, and callers have to expect that. The count is
        // tested before each draw because the remainder by zero is undefined.
        for (int attempt = 0; attempt < 20 && project->Objects.GetCount() > 0; ++attempt) {
            Object* object = project->Objects[random.Next() % project->Objects.GetCount()];
            if (auto* fixture = dynamic_cast<LightingFixture*>(object)) return fixture;
        }
        return nullptr;
    }

    void SendPictures() {
        // The stream is made when first needed, and again after DropStream. The project is told
        // only once the stream is registered, so that it can find it.
        if (!stream) {
            stream = new ShowStream(server);
            communication.AddMediaStream(stream.Get());
            project->MediaStreamsChanged();
        }
        auto byte = [&] { return uint8_t(random.Next()); };
        stream->GetConduit()->SetImage(MakePicture(Color(byte(), byte(), byte())));
        // From 0 to 1999 points, so an empty figure may come up too.
        std::vector<LaserImage::RawVertex> points(random.Next() % 2000);
        for (auto& point : points) {
            // Dividing by 255 brings both coordinates into the range from 0 to 1; the other three
            // values stay whole bytes.
            point = {float(byte()) / 255, float(byte()) / 255, byte(), byte(), byte()};
        }
        Ref<LaserImage> figure = LaserImage::Create(uint32_t(points.size()));
        figure->SetPoints(points);
        stream->GetConduit()->SetLaserImage(figure);
    }
    // Undoes what SendPictures set up: the stream is unregistered first, then released, and then
    // the project is told. Without a stream it does nothing, so it can be called at any time.
    void DropStream() {
        if (!stream) return;
        communication.RemoveMediaStream(stream.Get());
        stream = nullptr;
        project->MediaStreamsChanged();
    }

    void ChangeSomething() {
        // Picked before the case is drawn, and possibly null, which is why each case that uses it
        // checks first.
        LightingFixture* fixture = PickFixture();
        switch (random.Next() % 12) {
        case 0:
            if (fixture) project->Objects.Remove(fixture);
            break;
        case 1:
            Add(random.Next() % 2 ? Kinds::Lamp : Kinds::Laser, {float(random.Next() % 8) - 4, 4, 0});
            break;
        // Undo has two of the twelve numbers and redo one, so changes are taken back more often
        // than they are repeated.
        case 2:
        case 3:
            project->GetUndo().Undo();
            break;
        case 4:
            project->GetUndo().Redo();
            break;
        case 5:
            if (fixture) fixture->Hidden.Set(!fixture->Hidden);
            break;
        case 6:
            if (fixture) fixture->ThrowsLightOverride.Set(!fixture->ThrowsLightOverride);
            break;
        case 7:
            if (fixture) fixture->DisplayTestCard.Set(!fixture->DisplayTestCard);
            break;
        case 8:
            SendPictures();
            break;
        case 9:
            DropStream();
            break;
        case 10:
            if (fixture) fixture->ExternalAccessory.Set(fixture->ExternalAccessory ? 0 : LightingFixture::BarnDoors);
            break;
        // Only 11 is left for this case. It sets 40 random levels in each universe, at places from
        // 0 to 511.
        default:
            for (DmxUniverse* universe : project->DmxUniverses) {
                for (int i = 0; i < 40; ++i) universe->SetLevel(uint16_t(random.Next() % 512), uint8_t(random.Next()));
            }
        }
    }

    // Members are destroyed from the last to the first: the stream goes before the server it was
    // made with, and the project before the graphics resources, the renderer and the managers.
    Communication::Base::CommunicationManager communication;
    Model::RealTime::RealTimeManager manager;
    ModelResources modelResources;
    std::unique_ptr<UI::Gx::Renderer> renderer;
    std::unique_ptr<UI::Gx::GlobalResources> resources;
    std::unique_ptr<Project> project;
    ShowServer server;
    Ref<ShowStream> stream;
    // The fixed seed gives the same row of numbers in each run, though how the two threads meet
    // still varies. Only the changing thread may draw from it.
    Types::Random random{1};
};

TEST_F(LiveShowTest, GoesOnWhileEverythingChanges) {
    // The variable allows longer runs than the usual 3 seconds. Text that isn't a number counts as
    // 0, and then just the minimum of frames is drawn.
    const char* seconds = getenv("LUMIVEX_STRESS_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? atoi(seconds) : 3);
    auto isRunning = [&] { return std::chrono::steady_clock::now() < end; };
    std::atomic<uint32_t> frames = 0;
    std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), 1, {1, 2.5f, 11}, {0, 2.5f, 0});
    view->Type.Load(SimulatorView::Types::Live);

    std::thread drawing([&] {
        UI::Gx::ViewportRenderer viewport(*project, *resources);
        UI::Gx::Device::Scope scope(renderer->GetDevice());
        UI::Gx::WindowSurface surface(*renderer);
        surface.Resize(64, 48);
        // At least three frames are drawn even if the time is up before the first one is done, so
        // a slow machine still tests something.
        while (isRunning() || frames < 3) {
            manager.Tick(project.get());
            viewport.Render(surface.BeginFrame(), *view);
            EXPECT_TRUE(surface.ReadFrame());
            ++frames;
        }
    });
    while (isRunning()) {
        ChangeSomething();
        // Pauses of 0 to 19 milliseconds let changes fall at different moments of a frame.
        std::this_thread::sleep_for(std::chrono::milliseconds(random.Next() % 20));
    }
    // The thread uses the view, the counter and the fixture by reference, so it has to end before
    // any of them goes. Only then is the device's last error final.
    drawing.join();
    EXPECT_TRUE(renderer->GetDevice().GetLastError().IsNull());
    DropStream();
}

} // namespace
