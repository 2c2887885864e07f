/*
 * Simulates a jet of water or flame-like particles and hands out copies of it for display. Update
 * ages the particles, drops those that are spent and then emits new ones, while Place derives the
 * look of each from its age. The emitter and the particles are shared under `lock_`; Place and
 * Emit don't take it themselves and rely on Update holding it.
 */
#include "Model/RealTime/ParticleSource.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

using Core::CriticalSectionGuard;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float Gravity = 9.80665f;

/// How the kinds differ.
struct Behaviour {
    float fall;   // the part of gravity that pulls
    float jitter; // metres per second across the jet, from end to end
};
// Indexed by the value of Kinds, so the order must match that enumeration.
constexpr Behaviour Behaviours[] = {{0.5f, 5}, {0.01f, 5}, {0.5f, 0.12f}};

constexpr double FlameRate = 200; // particles per second

} // namespace

ParticleSource::ParticleSource(Kinds kind)
    : kind_(kind) {
    // Without a current manager the source simply isn't registered.
    if (RealTimeManager* manager = RealTimeManager::GetCurrent()) manager->AddParticleSystem(this);
}

ParticleSource::~ParticleSource() {
    if (RealTimeManager* manager = RealTimeManager::GetCurrent()) manager->RemoveParticleSystem(this);
}

void ParticleSource::SetEmitter(const Emitter& emitter) {
    CriticalSectionGuard guard(lock_);
    emitter_ = emitter;
}

// Computes everything afresh from start and age, so errors don't add up and the frame rate doesn't
// matter. Returns false once the particle is to be removed.
bool ParticleSource::Place(Moving& particle) const {
    const float t = particle.age;
    Vector3f& position = particle.shown.position;
    position = particle.start + particle.velocity * t;
    // A `fall` of 0.5 is free fall: about 4.9 m after one second.
    position.y -= Gravity * t * t * Behaviours[size_t(kind_)].fall;
    if (kind_ == Kinds::Water) {
        // A drop falls apart on its way.
        particle.shown.size = particle.startSize * (1 + t);
        // Alpha falls with the square of the size: after one second a drop is twice as large and a
        // quarter as opaque.
        particle.shown.alpha = 1 / ((1 + t) * (1 + t));
        return position.y > emitter_.floorHeight;
    }
    // Flames swell within their first quarter of a second.
    const float swelling = std::min(4 * t, 1.0f);
    particle.shown.size = particle.startSize + (4 * particle.startSize + 1.1f) * swelling;
    const float spent = std::min(t / particle.life, 1.0f);
    // Fire fades early, the other kind late: at half its life fire has an alpha of about 0.16, the
    // other 0.75.
    particle.shown.alpha = 1 - (kind_ == Kinds::Fire ? std::pow(spent, 0.25f) : spent * spent);
    return t <= particle.life;
}

void ParticleSource::Emit(float elapsed) {
    const float speed = emitter_.velocity.GetLength();
    const bool isWater = kind_ == Kinds::Water;
    if (!(speed > 0) || !std::isfinite(speed) || !(emitter_.diameter > 0)) return;
    const float life = isWater ? std::sqrt(2 * MaximumParticles / Gravity) : emitter_.reach / speed;
    // What would have died in between never was.
    elapsed = std::min(elapsed, life);
    // Water drops follow one another at a distance of one diameter: 5 m/s and 0.05 m make 100 per
    // second.
    const double rate = isWater ? std::floor(speed / emitter_.diameter + 0.5) : FlameRate;
    due_ += elapsed * rate;
    // Drawn once, so flames emitted in the same call share their life.
    const float spreadLife = isWater ? life : life * (1 + Spread(0.1f));
    while (due_ >= 1) {
        due_ -= 1;
        if (particles_.size() >= MaximumParticles) {
            // Drops the whole particles that found no room, or they would burst out together
            // later. The fraction stays.
            due_ = std::fmod(due_, 1.0);
            return;
        }
        const float width = Behaviours[size_t(kind_)].jitter;
        // Ages spread the births evenly over the frame. At 200 per second, 16 ms make 3.2 due: the
        // ages are 11, 6 and 1 ms, and 0.2 is carried over.
        Moving particle{.age = float(due_ / rate),
                        .life = spreadLife,
                        .start = emitter_.position,
                        .startSize = emitter_.diameter,
                        .velocity = emitter_.velocity + Vector3f{Spread(width), 0, Spread(width)},
                        .shown = {}};
        if (Place(particle)) particles_.push_back(particle);
    }
}

void ParticleSource::Update(uint32_t now, int32_t) {
    CriticalSectionGuard guard(lock_);
    // The signed difference survives a wrap of the clock, and a clock that runs backwards counts
    // as 0.
    const float elapsed = started_ ? float(std::max(int32_t(now - lastUpdate_), 0)) / 1000 : 0;
    lastUpdate_ = now;
    // The first call only sets the clock, as there is no earlier time to measure from.
    if (!std::exchange(started_, true)) return;
    std::erase_if(particles_, [&](Moving& particle) {
        particle.age += elapsed;
        return !Place(particle);
    });
    // Comes last because new particles already have their age within this frame, and the removal
    // has made room for them.
    Emit(elapsed);
}

bool ParticleSource::IsActive() const {
    CriticalSectionGuard guard(lock_);
    // Particles still in flight keep the source active after its emitter has stopped.
    return !particles_.empty() || (emitter_.velocity.GetLength() > 0 && emitter_.diameter > 0);
}

void ParticleSource::CopyTo(Cloud& cloud) const {
    CriticalSectionGuard guard(lock_);
    cloud.particles.clear();
    BoundingBox bounds;
    float largest = 0;
    for (const Moving& particle : particles_) {
        cloud.particles.push_back(particle.shown);
        bounds.Include(particle.shown.position);
        largest = std::max(largest, particle.shown.size);
    }
    cloud.center = bounds.valid ? bounds.GetCentre() : Vector3f();
    // The box holds only centres, so half the largest size is added: a diagonal of 4 and a size of
    // 1 give 2.5.
    cloud.radius = bounds.valid ? (bounds.GetSize().GetLength() + largest) / 2 : 0;
}

} // namespace Model::RealTime
