/*
 * Checks how the manager hands time to particle systems and mechanics, and when their results
 * reach a project. Update advances what is registered, ApplyLiveData brings the results into the
 * project, and Tick is used where one call shall lead to both. While another thread reads the
 * project, the results wait and are delivered later.
 */
#include "Model/RealTime/RealTimeManager.h"

#include "Core/Concurrency/WorkerThread.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

#include <thread>

namespace Model::RealTime {
namespace {

using namespace Core;

struct Particles final : ParticleSystem {
    void Update(uint32_t, int32_t elapsed) override { this->elapsed = elapsed; }
    // Starts at a value that is neither the -1 of a first frame nor a real duration, so a system
    // that was left out is noticed.
    int32_t elapsed = -2;
};

TEST(RealTimeManagerTest, AdvancesEverySystemOnce) {
    Concurrency::WorkerThread::StartPool(3);
    RealTimeManager manager;
    Particles systems[10];
    for (Particles& system : systems) manager.AddParticleSystem(&system);
    manager.SetFixedTime(1000);
    manager.Update();
    for (Particles& system : systems) EXPECT_EQ(system.elapsed, -1) << "the first frame jumps to its targets";
    manager.SetFixedTime(1017);
    manager.Update();
    for (Particles& system : systems) EXPECT_EQ(system.elapsed, 17);
    Concurrency::WorkerThread::StopPool();
}

struct Movement final : MechanicalHandler {
    explicit Movement(const Base::Project& project)
        : mechanical(this, &project) {}
    void MechanicalChanged(Mechanical& changed) override {
        EXPECT_EQ(&changed, &mechanical);
        ++told;
    }
    Mechanical mechanical;
    int told = 0;
};

TEST(RealTimeManagerTest, LiveDataWaitsWhileTheDocumentIsBusy) {
    Communication::Base::CommunicationManager communication;
    communication.AddUniverse(std::make_unique<Communication::Base::Universe>(u"Desk"_s, 0));
    auto project = Base::Project::Create();
    auto universe = std::make_unique<Base::DmxUniverse>(project.get());
    Base::DmxUniverse* patched = universe.get();
    universe->PatchBase.Load(1);
    project->DmxUniverses.Insert(std::move(universe));
    EXPECT_TRUE(patched->GetExternalUniverseName() == u"Desk");
    // Taken after the universe was inserted, so that only steps added by live data would show.
    uint32_t steps = project->GetUndo().GetUndoCount();

    RealTimeManager manager;
    Movement movement(*project);
    movement.mechanical.Activate();
    movement.mechanical.Configure({});
    movement.mechanical.Apply({.type = MechanicalCommand::Type::Zoom}, 1);
    patched->SetExternalUniverse(communication.ListUniverses()[0].identifier, u"Desk"_s);
    project->BeginRead();
    // Tick runs on a thread of its own because the read must belong to another thread than the one
    // that wants to deliver.
    std::thread([&] { manager.Tick(project.get()); }).join();
    EXPECT_EQ(movement.told, 0);
    EXPECT_TRUE(project->HasLiveDataPending());
    project->EndRead();
    manager.Tick(project.get());
    EXPECT_EQ(movement.told, 1);
    EXPECT_FALSE(project->HasLiveDataPending());
    EXPECT_EQ(project->GetUndo().GetUndoCount(), steps) << "live data is no edit";
    manager.Tick(project.get());
    EXPECT_EQ(movement.told, 1) << "nothing moves any more";
    // The project goes first, while the movement and the manager still exist. At the end of the
    // scope the order would be the reverse.
    project.reset();
}

TEST(RealTimeManagerTest, MechanicsMoveForTheTimeThatPassed) {
    auto project = Base::Project::Create();
    RealTimeManager manager;
    Movement movement(*project);
    movement.mechanical.Activate();
    movement.mechanical.Configure({.axes = {{}}}); // two seconds for the whole range
    movement.mechanical.Reset();
    auto moveTo = [&](float value) {
        movement.mechanical.Apply(
            {.type = MechanicalCommand::Type::Pan, .code = Motion::Positioned, .first = 1, .last = 1}, value);
    };
    auto getAt = [&](uint32_t now) {
        manager.SetFixedTime(now);
        manager.Update();
        std::thread([&] { manager.ApplyLiveData(*project); }).join();
        // Stays -1, which no pan has, if GetValue finds nothing.
        float value = -1;
        movement.mechanical.GetValue(MechanicalCommand::Type::Pan, 0, 0, value);
        return value;
    };
    EXPECT_EQ(getAt(1000), 0.5f);
    moveTo(1);
    project->BeginRead();
    EXPECT_EQ(getAt(1250), 0.5f);
    project->EndRead();
    // The 250 ms that passed during the read are not lost: 500 ms of 2 seconds make 0.25, on from
    // 0.5.
    EXPECT_EQ(getAt(1500), 0.75f) << "what a busy project held up";
    EXPECT_EQ(getAt(3000), 1);
    EXPECT_EQ(getAt(9000), 1);
    moveTo(0);
    // Time counts from the frame at 9000, so 500 ms lead from 1 to 0.75. Counted from the arrival
    // at 1, the axis would already be at 0.
    EXPECT_EQ(getAt(9500), 0.75f) << "not the time that it stood still";
    project.reset();
}

} // namespace
} // namespace Model::RealTime
