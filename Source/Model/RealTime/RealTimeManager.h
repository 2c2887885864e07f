#pragma once

#include "Core/CriticalSection.h"
#include "Model/RealTime/Mechanical.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

namespace Model::Base {
class LightingFixture;
class Project;
} // namespace Model::Base

namespace Model::RealTime {

class Video;
class VideoMediaServer;

/// Fire, gas or water. Several are updated side by side by the worker pool.
class ParticleSystem {
  public:
    virtual ~ParticleSystem() = default;
    virtual void Update(uint32_t now, int32_t elapsed) = 0;
};

/// What draws a frame: the mirror of a document, and every live view.
class RealTimeRenderer {
  public:
    virtual void BeginFrame() = 0;
    /// Draws what changed, and what changes all the time unless that is suppressed.
    virtual void Refresh(bool suppressContinuous) = 0;
    virtual void EndFrame() = 0;

  protected:
    ~RealTimeRenderer() = default;
};

/// Advances everything that moves without an edit, and drives the renderers: one Tick is one frame. The renderers'
/// lock comes before the document's, the registry's after it.
class RealTimeManager {
  public:
    RealTimeManager();
    ~RealTimeManager();
    RealTimeManager(const RealTimeManager&) = delete;

    /// Null in programs that simulate nothing.
    static RealTimeManager* GetCurrent() { return current_; }

    void AddRenderer(RealTimeRenderer* renderer);
    void RemoveRenderer(RealTimeRenderer* renderer);
    void AddParticleSystem(ParticleSystem* system);
    void RemoveParticleSystem(ParticleSystem* system);
    void AddVideo(Video* video);
    void RemoveVideo(Video* video);
    VideoMediaServer& GetVideoServer() { return *videoServer_; }
    /// The next stream's number on that server.
    uint32_t TakeVideoIndex() { return nextVideo_++; }
    void AddMechanical(Mechanical* mechanical);
    void RemoveMechanical(Mechanical* mechanical);
    // Those that show the pictures of streams.
    void AddMediaFixture(Base::LightingFixture* fixture);
    void RemoveMediaFixture(Base::LightingFixture* fixture);

    /// The simulation's clock. While a still image is drawn it stands, and nothing advances.
    uint32_t GetTime() const;
    void SetFixedTime(uint32_t milliseconds) { fixedTime_ = milliseconds; }
    void ClearFixedTime() { fixedTime_ = 0; }

    /// One frame of the thread that draws. Data that came from outside reaches the project here; when that is busy it
    /// waits for the next frame. The project may be null.
    void Tick(Base::Project* project);
    /// Advances what needs no project.
    void Update();
    /// Hands the project what came from outside, and moves the mechanics by it. While the project is busy both wait.
    void ApplyLiveData(Base::Project& project);
    /// Gives the project's fixtures the newest frames of their streams.
    void UpdateMediaImages(Base::Project& project);

  private:
    /// Without those of other projects, which another thread may just be reading or deleting.
    std::vector<Mechanical*> GetMechanicals(const Base::Project& project);

    static inline std::atomic<RealTimeManager*> current_ = nullptr;

    Core::CriticalSection rendererLock_;
    std::vector<RealTimeRenderer*> renderers_;

    Core::CriticalSection registryLock_;
    std::vector<Mechanical*> mechanicals_;
    std::vector<ParticleSystem*> particleSystems_;
    std::vector<Video*> videos_;
    std::vector<Base::LightingFixture*> mediaFixtures_;

    const std::unique_ptr<VideoMediaServer> videoServer_;
    std::atomic<uint32_t> nextVideo_ = 0;

    std::atomic<uint32_t> fixedTime_ = 0;
    std::atomic<uint32_t> liveTime_ = 0; // while live data is applied: all of it happens in one moment
    uint32_t previousTime_ = 0;
    int32_t mechanicalsBehind_ = 0; // milliseconds, while the project is busy
    bool started_ = false;
};

} // namespace Model::RealTime
