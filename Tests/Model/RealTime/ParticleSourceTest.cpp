/*
 * Runs sources of water and fire over made-up time and checks how many particles there are, how
 * long they live and what encloses them. Advance steps a source onward and copies out its cloud,
 * which the tests then examine.
 */
#include "Model/RealTime/ParticleSource.h"

#include <gtest/gtest.h>

namespace Model::RealTime {
namespace {

using Kinds = ParticleSource::Kinds;

ParticleSource::Cloud Advance(ParticleSource& source, uint32_t& now, uint32_t step, uint32_t duration) {
    // The last step may pass the end: 59 steps of 17 ms make 1003. The caller's clock moves along,
    // so a test can reckon with the time that really passed.
    for (uint32_t end = now + duration; now < end;) source.Update(now += step, 0);
    ParticleSource::Cloud cloud;
    source.CopyTo(cloud);
    return cloud;
}

TEST(ParticleSourceTest, EmitsAsMuchAtEveryFrameRate) {
    // Speed by diameter: what leaves the nozzle in a second.
    for (float flow : {1.0f, 0.05f}) {
        for (uint32_t step : {40, 17, 7}) {
            ParticleSource source(Kinds::Water);
            // 9.903 / 0.02 gives about 495 particles a second. At a flow of 0.05 it is 25, less
            // than one per step, so fractions must carry over between updates.
            source.SetEmitter({.velocity = {0, 9.903f * flow, 0}, .diameter = 0.02f, .floorHeight = -1000});
            uint32_t now = 5;
            source.Update(now, 0);
            size_t count = Advance(source, now, step, 1000).particles.size();
            EXPECT_NEAR(double(count), 495 * flow * double(now - 5) / 1000, 3) << step;
        }
    }
}

TEST(ParticleSourceTest, FlamesLiveAsLongAsTheyReach) {
    ParticleSource source(Kinds::Fire);
    // A reach of 2 at speed 4 makes a life of half a second, so two seconds are enough for a
    // steady number.
    source.SetEmitter({.position = {10, 0, 0}, .velocity = {0, 4, 0}, .diameter = 0.1f, .reach = 2});
    uint32_t now = 100;
    source.Update(now, 0);
    ParticleSource::Cloud cloud = Advance(source, now, 20, 2000);
    EXPECT_NEAR(double(cloud.particles.size()), 100, 8) << "200 a second for half a second";
    EXPECT_NEAR(cloud.center.y, 1, 0.2);
    for (const auto& particle : cloud.particles) {
        EXPECT_LT((particle.position - cloud.center).GetLength() + particle.size / 2, cloud.radius + 1e-3f);
        EXPECT_GE(particle.alpha, 0);
    }
    // Without velocity nothing new leaves, and 700 ms outlast the half second that the old flames
    // live.
    source.SetEmitter({.velocity = {}, .diameter = 0.1f, .reach = 2});
    EXPECT_TRUE(Advance(source, now, 20, 700).particles.empty());
}

TEST(ParticleSourceTest, StaysWithinItsRoom) {
    ParticleSource source(Kinds::Water);
    // By speed and diameter this would be 500000 particles a second, so the limit has to hold.
    source.SetEmitter({.velocity = {0, 50, 0}, .diameter = 0.0001f, .floorHeight = -1000});
    uint32_t now = 0;
    EXPECT_LE(Advance(source, now, 1000, 3000).particles.size(), ParticleSource::MaximumParticles);
    // A nozzle without an opening.
    ParticleSource closed(Kinds::Water);
    closed.SetEmitter({.velocity = {0, 50, 0}});
    EXPECT_TRUE(Advance(closed, now, 20, 1000).particles.empty());
}

} // namespace
} // namespace Model::RealTime
