/*
 * Lets one project be edited, ticked, drawn, opened and saved on several threads at once and
 * checks that nothing is lost. The first test edits on its own thread while others send levels,
 * tick the manager and read beams, until all pass a common deadline. The second opens projects
 * from memory while another is ticked, and the third saves one project from two threads. Changes
 * are made under a write lock and the walks over the objects for drawing and saving under a read
 * lock. Threads reach the project by reference, so they are joined before it goes.
 */
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Random.h"
#include "Library/ExampleRig.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Labels/Measure.h"
#include "Model/Base/Project/ProjectEncoding.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Support/DmxChase.h"

#include <gtest/gtest.h>

#include <thread>

namespace Library {
namespace {

using namespace Model::Base;
using Core::Types::Ref;

/// What a user does to a rig that is playing. Each call is one undo step.
class Editor {
  public:
    explicit Editor(Project& project)
        : project_(project) {}

    // One draw out of six picks the change. Draws 4 and 5 both reach the default branch, so gobos
    // change twice as often as anything else.
    void Edit() {
        // Held until the method returns, so the pointers gathered below stay valid while one of
        // them is chosen and changed.
        Document::WriteTransactionLock lock(&project_);
        std::vector<LightingFixture*> spots;
        for (Object* object : project_.Objects) {
            auto* fixture = dynamic_cast<LightingFixture*>(object);
            if (fixture && !fixture->Wheels.IsEmpty()) spots.push_back(fixture);
        }
        // Earlier calls may have removed the last such fixture, and the remainder by zero below
        // would be undefined.
        if (spots.empty()) return;
        LightingFixture& spot = *spots[random_.Next() % spots.size()];
        LightingFixtureWheel& wheel = *spot.Wheels[1];
        FrameList& list = *wheel.FrameList.Get();
        FrameList::Frame* frame = list.Frames[random_.Next() % list.Frames.GetCount()];
        switch (random_.Next() % 6) {
        case 0:
            project_.Objects.Remove(&spot);
            return;
        case 1:
            // At least two frames stay, so the remainder by the frame count above never divides by
            // zero.
            if (list.Frames.GetCount() > 2) list.Frames.Remove(frame);
            return;
        case 2:
            list.Frames.Insert(frame->Clone(&project_));
            return;
        case 3:
            wheel.FrameList.Set(list.Clone(&project_));
            return;
        default:
            // A frame without a gobo has nothing to change.
            if (!frame->Gobo) return;
            frame->Gobo->Type.Set(Gobo::Types::FirstPrism);
            frame->Gobo->Facets.Set(new GoboFacets({{0.1f, 0, float(random_.Next() % 9)}}));
            frame->Gobo->Image.Set(nullptr);
        }
    }

  private:
    Project& project_;
    // The fixed seed repeats the same draws in each run, though timing still decides how many are
    // used.
    Core::Types::Random random_{7};
};

TEST(FixtureThreadsTest, RigIsEditedWhileItPlays) {
    Model::RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = MakeExampleRig();
    DmxUniverse& universe = *project->DmxUniverses[0];
    // The state that each pass of the editing loop returns to, taken before any thread starts.
    const uint32_t count = project->Objects.GetCount(), steps = project->GetUndo().GetUndoCount();

    // The variable must hold a positive whole number. With 0 no loop would make a pass, and the
    // checks for copies and edits would fail.
    const char* seconds = getenv("LUMIVEX_STRESS_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? atoi(seconds) : 2);
    auto isRunning = [&] { return std::chrono::steady_clock::now() < end; };
    auto rest = [] { std::this_thread::sleep_for(std::chrono::milliseconds(1)); };

    std::thread console([&] {
        DmxChase chase;
        for (uint32_t frame = 0; isRunning(); ++frame) {
            chase.Send(frame, universe);
            rest();
        }
    });
    std::thread frames([&] {
        while (isRunning()) {
            manager.Tick(project.get());
            rest();
        }
    });
    // Only the renderer writes this, and it is read after the join, so it need not be atomic.
    uint32_t copies = 0;
    std::thread renderer([&] {
        float sum = 0;
        while (isRunning()) {
            // Declared outside the locked block because the beams are used after the lock is
            // released.
            std::vector<Ref<LightBeam>> beams;
            {
                Document::ReadTransactionLock lock(project.get());
                for (Object* object : project->Objects)
                    if (auto* fixture = dynamic_cast<LightingFixture*>(object))
                        beams.insert(beams.end(), fixture->Beams.begin(), fixture->Beams.end());
            }
            // Fixtures may go meanwhile, and take their gobos along.
            rest();
            for (const Ref<LightBeam>& beam : beams) {
                LightBeam::State state;
                uint32_t revision = 0;
                copies += beam->GetNewState(state, revision);
                // A failure leaves only this lambda. The other threads run on to the deadline and
                // are joined as usual.
                ASSERT_TRUE(state.Parameters.Transformation.IsFinite());
                for (const FrameDescription& frame : state.Parameters.WheelFrames) {
                    sum += frame.GetFacetExtent();
                    // Touches the pixels themselves, as an edit may have taken the image from its
                    // gobo since the beams were gathered.
                    if (frame.image) sum += frame.image->GetPixels()[0].red;
                }
            }
        }
        EXPECT_GT(sum, 0);
    });

    Editor editor(*project);
    uint32_t edits = 0;
    for (; isRunning(); ++edits) {
        for (int i = 0; i < 5; ++i) editor.Edit();
        rest();
        // The last step is undone and redone, then all steps beyond the initial count are undone,
        // however many the five edits left.
        project->GetUndo().Undo();
        project->GetUndo().Redo();
        while (project->GetUndo().GetUndoCount() > steps) project->GetUndo().Undo();
        rest();
    }
    console.join();
    frames.join();
    renderer.join();
    EXPECT_GT(copies, 0u);
    EXPECT_GT(edits, 0u);
    EXPECT_EQ(project->Objects.GetCount(), count);
}

TEST(FixtureThreadsTest, ProjectsAreOpenedWhileAnotherPlays) {
    Model::RealTime::RealTimeManager manager;
    std::unique_ptr<Project> project = MakeExampleRig();
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(&bytes);
    ProjectSerializationContext writing(SoftwareVersion::Current);
    ASSERT_TRUE(ProjectEncoding::WriteStream(*project, writing, writer));

    // Written here and read by the other thread, which a plain bool would not allow. The flag
    // keeps the other project playing through all ten loads.
    std::atomic<bool> isRunning = true;
    std::thread frames([&] {
        DmxChase chase;
        for (uint32_t frame = 0; isRunning; ++frame) {
            chase.Send(frame, *project->DmxUniverses[0]);
            manager.Tick(project.get());
        }
    });
    for (int i = 0; i < 10; ++i) {
        // Every other one is cut off, so that it goes while it is being read.
        Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount() - i % 2 * 100);
        // New for each round, so that nothing of a shortened read reaches the next one. Odd rounds
        // lack the last 100 bytes and must give null.
        ProjectDeserializationContext reading;
        LoadResult result;
        EXPECT_EQ(ProjectEncoding::ReadStream(reading, reader, result) != nullptr, i % 2 == 0);
    }
    isRunning = false;
    frames.join();
}

TEST(FixtureThreadsTest, SavingOnlyReads) {
    std::unique_ptr<Project> project = MakeExampleRig();
    // Adds more kinds of objects, so that their writing is run by both threads too.
    project->Objects.Add(std::make_unique<Measure>(project.get()));
    project->Objects.Add(std::make_unique<MotionFixture>(project.get()));
    project->Objects.Add(std::make_unique<EffectFixture>(project.get(), EffectFixture::Effects::Gas));
    // Buffer, writer and context belong to each call. The two threads share nothing but the
    // project.
    auto save = [&] {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(&bytes);
        ProjectSerializationContext context(SoftwareVersion::Current);
        // A read lock is enough only as long as writing the stream changes nothing in the project.
        Document::ReadTransactionLock lock(project.get());
        EXPECT_TRUE(ProjectEncoding::WriteStream(*project, context, writer));
    };
    std::thread other(save);
    save();
    other.join();
}

} // namespace
} // namespace Library
