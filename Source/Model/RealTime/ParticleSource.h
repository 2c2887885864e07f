#pragma once

#include "Core/Types/Composite.h"
#include "Core/Types/Random.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::RealTime {

/// The cloud of particles that a flame, a gas jet or a water jet shows. Its fixture says how it emits, the frames move
/// it, and the renderer takes a copy.
class ParticleSource final : public ParticleSystem {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr size_t MaximumParticles = 14000;
    enum class Kinds : uint32_t { Gas, Fire, Water };

    struct Emitter {
        Vector3f position = {};
        Vector3f velocity = {}; ///< metres per second; zero emits nothing
        float diameter = 0;
        float reach = 0;       ///< of gas and fire: how far a particle comes in its life
        float floorHeight = 0; ///< where droplets end
    };
    struct Particle {
        Vector3f position = {};
        float size;
        float alpha;
    };
    struct Cloud {
        std::vector<Particle> particles = {};
        Vector3f center = {};
        float radius = 0; ///< around all of them with their sizes
    };

    explicit ParticleSource(Kinds kind);
    ~ParticleSource() override;

    Kinds GetKind() const { return kind_; }
    void SetEmitter(const Emitter& emitter);
    void Update(uint32_t now, int32_t elapsed) override;

    /// There are particles, or there will be.
    bool IsActive() const;
    void CopyTo(Cloud& cloud) const;

  private:
    struct Moving {
        float age; // seconds
        float life;
        Vector3f start;
        float startSize;
        Vector3f velocity;
        Particle shown;
    };

    /// False when its life is over.
    bool Place(Moving& particle) const;
    void Emit(float elapsed);
    float Spread(float width) { return width * (float(random_.Next()) / float(UINT32_MAX) - 0.5f); }

    const Kinds kind_;
    mutable Core::CriticalSection lock_;
    Emitter emitter_;
    std::vector<Moving> particles_;
    Core::Types::Random random_{1};
    double due_ = 0; // particles, the last one begun
    uint32_t lastUpdate_ = 0;
    bool started_ = false;
};

} // namespace Model::RealTime
