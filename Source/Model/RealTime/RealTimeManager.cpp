/*
 * Keeps unowned pointers to whatever moves, advances it once a frame and then lets the renderers
 * draw. Tick leads the way: Update spreads videos and particle systems over the worker pool,
 * ApplyLiveData writes outside data and mechanical movement into the project, UpdateMediaImages
 * serves its fixtures, and the renderers come last, so that they show this frame's state. Update
 * gathers elapsed time in mechanicalsBehind_, and ApplyLiveData spends it once it gets a write
 * transaction.
 */
#include "Model/RealTime/RealTimeManager.h"

#include "Core/Concurrency/WorkerThread.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/Video.h"
#include "Platform/Clock.h"

#include <algorithm>
#include <utility>

namespace Model::RealTime {

using Core::CriticalSectionGuard;
using Core::Concurrency::WorkerThread;

namespace {

template<class T>
void Add(Core::CriticalSection& lock, std::vector<T*>& items, T* item) {
    CriticalSectionGuard guard(lock);
    items.push_back(item);
}

template<class T>
void Remove(Core::CriticalSection& lock, std::vector<T*>& items, T* item) {
    CriticalSectionGuard guard(lock);
    auto at = std::ranges::find(items, item);
    // An item that is not in the list is no error. Add does not look for duplicates, so an item
    // added twice needs two removals.
    if (at != items.end()) items.erase(at);
}

} // namespace

RealTimeManager::RealTimeManager()
    : videoServer_(std::make_unique<VideoMediaServer>()) {
    current_ = this;
}

RealTimeManager::~RealTimeManager() {
    // The exchange clears current_ only while it still names this manager, so a newer one stays in
    // place. On failure it writes the value it found into self, hence the local variable.
    RealTimeManager* self = this;
    current_.compare_exchange_strong(self, nullptr);
}

void RealTimeManager::AddRenderer(RealTimeRenderer* renderer) {
    Add(rendererLock_, renderers_, renderer);
}
void RealTimeManager::RemoveRenderer(RealTimeRenderer* renderer) {
    Remove(rendererLock_, renderers_, renderer);
}
void RealTimeManager::AddParticleSystem(ParticleSystem* system) {
    Add(registryLock_, particleSystems_, system);
}
void RealTimeManager::RemoveParticleSystem(ParticleSystem* system) {
    Remove(registryLock_, particleSystems_, system);
}
void RealTimeManager::AddVideo(Video* video) {
    Add(registryLock_, videos_, video);
}
void RealTimeManager::RemoveVideo(Video* video) {
    Remove(registryLock_, videos_, video);
}
void RealTimeManager::AddMechanical(Mechanical* mechanical) {
    Add(registryLock_, mechanicals_, mechanical);
}
void RealTimeManager::RemoveMechanical(Mechanical* mechanical) {
    Remove(registryLock_, mechanicals_, mechanical);
}
void RealTimeManager::AddMediaFixture(Base::LightingFixture* fixture) {
    Add(registryLock_, mediaFixtures_, fixture);
}
void RealTimeManager::RemoveMediaFixture(Base::LightingFixture* fixture) {
    Remove(registryLock_, mediaFixtures_, fixture);
}

uint32_t RealTimeManager::GetTime() const {
    // Zero means unset for both times. Each is read once into a local, so that another thread
    // clearing it after the check cannot turn the result into zero.
    if (uint32_t fixed = fixedTime_) return fixed;
    uint32_t live = liveTime_;
    return live ? live : Platform::GetMilliseconds();
}

void RealTimeManager::Update() {
    // Held until the jobs are done, so that a Remove waits for them and no job meets an item
    // already taken out. A job must not add or remove items here itself: it would wait for this
    // thread, which waits for it.
    CriticalSectionGuard guard(registryLock_);
    uint32_t now = GetTime();
    // The unsigned difference survives the clock's wrap: from 0xFFFFFFF0 to 0x10 it is 32. The
    // first call has nothing to measure from and passes -1, which counts as 0 for the mechanics.
    int32_t elapsed = started_ ? int32_t(now - previousTime_) : -1;
    previousTime_ = now;
    started_ = true;
    mechanicalsBehind_ += std::max(elapsed, 0);

    int32_t jobs = 0;
    for (Video* video : videos_) {
        WorkerThread::Submit(&jobs, [video] { video->Update(); });
    }
    // Many small systems share a job.
    size_t count = particleSystems_.size();
    if (count) {
        // With 10 systems and 4 cores, size is 3 and the jobs take 3, 3, 3 and 1. At least one
        // core is assumed, which keeps the division from zero.
        size_t chunks = std::min<size_t>(count, std::max(1u, Core::Thread::GetProcessorCoreCount()));
        size_t size = (count + chunks - 1) / chunks;
        for (size_t first = 0; first < count; first += size) {
            WorkerThread::Submit(&jobs, [this, now, elapsed, first, last = std::min(first + size, count)] {
                for (size_t i = first; i < last; ++i) particleSystems_[i]->Update(now, elapsed);
            });
        }
    }
    WorkerThread::WaitForGroup(&jobs);
}

std::vector<Mechanical*> RealTimeManager::GetMechanicals(const Base::Project& project) {
    CriticalSectionGuard guard(registryLock_);
    std::vector<Mechanical*> own;
    std::ranges::copy_if(mechanicals_, std::back_inserter(own),
                         [&](const Mechanical* mechanical) { return mechanical->project_ == &project; });
    return own;
}

void RealTimeManager::ApplyLiveData(Base::Project& project) {
    auto isAnyAwake = [&] {
        CriticalSectionGuard guard(registryLock_);
        return std::ranges::any_of(mechanicals_, [&](const Mechanical* mechanical) {
            return mechanical->project_ == &project && mechanical->IsAwake();
        });
    };
    if (!project.HasLiveDataPending() && !isAnyAwake()) {
        // Time that passed while all of them slept is dropped; otherwise one that wakes would make
        // up for it in a single leap.
        mechanicalsBehind_ = 0;
        return;
    }
    // A refusal leaves mechanicalsBehind_ alone: after busy frames of 16 and 17 ms and a free one
    // of 17, Advance gets 50.
    if (!project.TryBeginWrite(Base::Document::BeginMode::NewGroup)) return;
    const uint32_t now = GetTime();
    liveTime_ = now;
    project.ApplyLiveData();
    liveTime_ = 0;
    // Handlers take the document's way to other devices, so none of our locks is held. A project's devices come and go
    // inside its write transactions only, and no handler takes one away.
    const int32_t elapsed = std::exchange(mechanicalsBehind_, 0);
    for (Mechanical* mechanical : GetMechanicals(project)) {
        if (!mechanical->Advance(now, elapsed)) continue;
        mechanical->changed_ = false;
        mechanical->handler_->MechanicalChanged(*mechanical);
    }
    project.EndWrite(Base::Document::EndMode::Commit);
}

void RealTimeManager::UpdateMediaImages(Base::Project& project) {
    {
        // With no fixtures registered the read transaction is spared. The lock is let go before
        // that transaction, whose lock has to come first, and the list is walked under a fresh
        // one, as it may have changed.
        CriticalSectionGuard guard(registryLock_);
        if (mediaFixtures_.empty()) return;
    }
    Base::Document::ReadTransactionLock reading(&project);
    CriticalSectionGuard guard(registryLock_);
    for (Base::LightingFixture* fixture : mediaFixtures_) {
        if (fixture->GetProject() == &project) fixture->UpdateMediaImages();
    }
}

void RealTimeManager::Tick(Base::Project* project) {
    if (!fixedTime_) {
        Update();
        if (project) {
            ApplyLiveData(*project);
            UpdateMediaImages(*project);
        }
    }
    CriticalSectionGuard guard(rendererLock_);
    // A renderer may leave the list while it draws.
    auto forEach = [this](auto&& call) {
        for (size_t i = 0; i < renderers_.size(); ++i) call(renderers_[i]);
    };
    // None draws before all have begun, and none ends its frame before the last has drawn.
    forEach([](RealTimeRenderer* renderer) { renderer->BeginFrame(); });
    forEach([](RealTimeRenderer* renderer) { renderer->Refresh(false); });
    forEach([](RealTimeRenderer* renderer) { renderer->EndFrame(); });
}

} // namespace Model::RealTime
