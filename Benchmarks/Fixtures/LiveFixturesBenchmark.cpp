/*
 * Measures the work per frame for 64 lamps that are patched into DMX universes. TickFixtures sends
 * new levels and ticks the real-time manager, against ComputeBeams, which does similar arithmetic
 * on plain arrays. DecodeSameLevels applies unchanged levels again, against a mere memcmp of as
 * many bytes. The two functions that need fixtures share one Rig, which is built on first use and
 * keeps its state from one to the other.
 */
#include "Benchmarks/Measure.h"
#include "Library/ExampleFixtures.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Tests/Support/DmxChase.h"

#include <cmath>
#include <cstring>
#include <numbers>

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// Few enough for the near cache: what is measured is the work for each lamp, not the machine's memory.
constexpr uint32_t Count = 64;

/// Moving heads and lamps in turns, with new levels on every channel for each frame.
struct Rig {
    /// Made once, because that takes longer than all the frames.
    static Rig& Get() {
        static Rig rig;
        return rig;
    }

    // Builds the fixtures, patches them one after another, then sends levels and ticks once, so
    // that the first tick is not among the measured ones.
    Rig() {
        for (uint32_t i = 0; i < Count; ++i) {
            auto fixture = i % 2 ? Library::ExampleFixtures::MakePar(project.get())
                                 : Library::ExampleFixtures::MakeSpot(project.get());
            const auto channels = uint16_t(fixture->Controllers[0]->GetChannelCount());
            // A fixture is never split between universes. With next at 500 and 16 channels the end
            // would be 516, so a new universe starts at 0; an end of exactly 512 still fits.
            if (!universe || next + channels > 512) {
                auto added = std::make_unique<DmxUniverse>(project.get());
                universe = added.get();
                project->DmxUniverses.Insert(std::move(added));
                next = 0;
            }
            fixture->Controllers[0]->Patch.Set(universe, next, false);
            next = uint16_t(next + channels);
            fixture->Transformation.Load(Matrix4f::Translation(float(i % 32), 6, float(i) / 32));
            // The plain pointer has to be taken before the next line moves the ownership into the
            // project.
            fixtures.push_back(fixture.get());
            project->Objects.Insert(std::move(fixture));
        }
        SetLevels();
        manager.Tick(project.get());
    }

    // The frame number rises with each call and is handed to the chase for every universe of the
    // project.
    void SetLevels() {
        ++frame;
        for (DmxUniverse* changed : project->DmxUniverses) chase.Send(frame, *changed);
    }

    DmxChase chase;
    Model::RealTime::RealTimeManager manager;
    // Declared after the manager and therefore destroyed before it. The pointers in fixtures and
    // universe refer to objects that were handed to this project.
    std::unique_ptr<Project> project = Project::Create();
    std::vector<LightingFixture*> fixtures;
    DmxUniverse* universe = nullptr;
    uint16_t next = 0;
    uint32_t frame = 0;
};

void TickFixtures(benchmark::State& state) {
    Rig& rig = Rig::Get();
    // Pausing while the levels are set would take longer than setting them, and slow down what follows.
    for (auto _ : state) {
        rig.SetLevels();
        rig.manager.Tick(rig.project.get());
    }
}

/// The same beams from arrays: where each points to, and its colour through five flags.
void ComputeBeams(benchmark::State& state) {
    struct Beam {
        float pan, tilt, dimmer, flags[5];
        Matrix4f placement;
        Vector3f color, direction;
    };
    std::vector<Beam> beams(Count);
    const Vector3f flags[5] = {{0, 1, 1}, {1, 0, 1}, {1, 1, 0}, {0, 0.36f, 0.69f}, {0.5f, 0.25f, 0}};
    uint32_t frame = 0;
    for (auto _ : state) {
        ++frame;
        for (uint32_t i = 0; i < Count; ++i) {
            Beam& beam = beams[i];
            // Runs through 0 to 1 in 256 steps, shifted by one step from lamp to lamp, so the
            // values change in each frame.
            beam.pan = beam.tilt = beam.dimmer = float((frame + i) % 256) / 255;
            for (float& flag : beam.flags) flag = beam.pan;
            // The range 0 to 1 becomes plus or minus 1.5 pi, or 270 degrees to either side; the
            // tilt below reaches 135 degrees to either side.
            const float pan = (beam.pan - 0.5f) * 3 * std::numbers::pi_v<float>;
            const float tilt = (beam.tilt - 0.5f) * 1.5f * std::numbers::pi_v<float>;
            const Matrix4f matrix = Matrix4f::RotationX(tilt) * Matrix4f::RotationY(pan) * beam.placement;
            beam.direction = Vector3f::RotateBy({0, -1, 0}, matrix);
            Vector3f color = Vector3f{1, 0.98f, 0.9f} * beam.dimmer;
            if (i % 2) {
                // A filament.
                const double e = beam.dimmer;
                // The mix between two filament colours. At e = 0 the term is 1.159 - 1.93, which
                // is clamped to 0 and gives the reddest colour; at e = 1 it comes to about 1 and
                // gives the first colour.
                const double own = std::clamp(1.159 - 1.93 / std::pow(std::pow(e / 0.09, 33.5) + 1, 0.031), 0.0, 1.0);
                // At e = 0.5 this is about 0.39. Near zero the linear term wins and the result
                // would be negative, as at e = 0.1, so the clamp keeps the lamp dark there.
                const double brightness = std::clamp(3.19 * e * e - 0.37 * e - 1.81 * e * e * e, 0.0, 1.0);
                color = (Vector3f{1, 0.7f, 0.34f} * float(own) + Vector3f{1.93f, 0.7f, 0.09f} * float(1 - own)) *
                        float(brightness);
            }
            for (int k = 0; k < 5; ++k) {
                // A flag that is out multiplies by 1 and one that is fully in by its own colour.
                // Half in, the fourth flag scales green by 0.36 * 0.5 + 0.5 = 0.68.
                const float in = beam.flags[k], out = 1 - in;
                color = {color.x * (flags[k].x * in + out), color.y * (flags[k].y * in + out),
                         color.z * (flags[k].z * in + out)};
            }
            beam.color = color;
        }
        // Exposes the array, and the line below counts as a use of memory, so the results have to
        // be stored in each pass.
        benchmark::DoNotOptimize(beams.data());
        benchmark::ClobberMemory();
    }
}

const Measure tick = Measure::AtMost("tick of 64 fixtures", 6, TickFixtures, ComputeBeams);

void DecodeSameLevels(benchmark::State& state) {
    Rig& rig = Rig::Get();
    const DmxUniverse::Levels levels{};
    std::vector<std::pair<LightingFixture*, FixtureControllerMode*>> modes;
    for (LightingFixture* fixture : rig.fixtures) modes.emplace_back(fixture, fixture->Controllers[0]->GetActiveMode());
    auto decode = [&] {
        for (auto& [fixture, mode] : modes) mode->ApplyLevels(*fixture, levels);
    };
    // Applied once before the clock starts, so that every measured call meets the levels that the
    // fixtures already have.
    decode();
    for (auto _ : state) decode();
}

void CompareLevels(benchmark::State& state) {
    Rig& rig = Rig::Get();
    const DmxUniverse::Levels levels{};
    std::vector<std::vector<uint8_t>> last;
    // Filled with zeros like the levels, so that memcmp finds no difference and has to look at all
    // channels of the fixture.
    for (LightingFixture* fixture : rig.fixtures) last.emplace_back(fixture->Controllers[0]->GetChannelCount());
    for (auto _ : state)
        for (const auto& bytes : last) benchmark::DoNotOptimize(std::memcmp(levels.data(), bytes.data(), bytes.size()));
}

const Measure decode = Measure::AtMost("levels that stay the same", 4, DecodeSameLevels, CompareLevels);

} // namespace
