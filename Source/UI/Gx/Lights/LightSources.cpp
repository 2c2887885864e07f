/*
 * Ties a lamp object's lights to that object and sorts them into groups that share a buffer and
 * textures. SetBeams and SetSphere only build instances and enter them into groups; the graphics
 * card gets its data in Update. Update runs in steps that build on each other: forget objects that
 * are gone, copy states, regroup, allocate slots, find out what has changed, and draw. What has to
 * be drawn travels as request flags on each light, which DrawChanges takes down. The per-light
 * checks run on the pool, while groups change and commands are recorded only outside those
 * parallel runs.
 */
#include "UI/Gx/Lights/LightSources.h"

#include "Core/Concurrency/WorkerThread.h"
#include "Model/Base/Project/FilterSet.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

namespace UI::Gx {

using Core::Concurrency::WorkerThread;
using Core::Types::Ref;
using Core::Types::Composite::Frustum;
using Model::Base::LightBeam;
using Model::Base::LightSphere;

namespace {

/// How many lights are drawn anew before the graphics card gets to work on them.
constexpr uint32_t LightsPerSubmission = 17;

/// On the pool, in as many runs as it has threads.
template<class Function>
void ForEachInParallel(const std::vector<std::unique_ptr<LightSourceInstance>>& instances, Function function) {
    // With 10 instances and 4 threads the runs are 0-2, 2-5, 5-7 and 7-10, each without its end,
    // so none is skipped or taken twice. Without instances there are no jobs.
    size_t jobs = std::min<size_t>(instances.size(), std::max(WorkerThread::GetCount(), 1u));
    int32_t batch = 0;
    for (size_t job = 0; job < jobs; ++job) {
        // `job` is copied because the loop goes on changing it; the rest may be captured by
        // reference thanks to the wait below.
        WorkerThread::Submit(&batch, [&, job] {
            size_t end = instances.size() * (job + 1) / jobs;
            for (size_t i = instances.size() * job / jobs; i < end; ++i) function(*instances[i]);
        });
    }
    // The jobs use `batch`, `function` and `jobs` from this stack frame, so it must not end before
    // they do.
    WorkerThread::WaitForGroup(&batch);
}

} // namespace

LightSourceInstance::LightSourceInstance(Model::Base::Object& lamp)
    : DocumentNodeExtension(ExtensionKey)
    , lamp_(lamp) {
    lamp.AddExtension(this);
}

LightSourceInstance::~LightSourceInstance() {
    // Without a node the object is gone and `lamp_` refers to nothing, so it must not be touched.
    if (GetNode()) lamp_.RemoveExtension(this);
}

LightSources::LightSources(ProjectRenderer& scene, TextureCache& textures)
    : scene_(scene)
    , beamTextures_(scene.GetResources(), textures)
    , shadowMaps_(scene) {}

LightSourceInstance& LightSources::GetInstance(Object& lamp) {
    if (auto* extension = lamp.FindExtension(LightSourceInstance::ExtensionKey)) {
        return static_cast<LightSourceInstance&>(*extension);
    }
    // The constructor enters the instance as an extension of the lamp, where the next call finds
    // it. The lamp holds its address, hence the pointer: the instance stays put when the vector
    // grows.
    return *instances_.emplace_back(std::make_unique<LightSourceInstance>(lamp));
}

// Takes the first group of the category with room, or appends a new one. The light has no slot
// until the group's next Allocate.
template<class T>
void LightSources::Enter(T& light, const BeamCategory& category) {
    auto place = std::ranges::find_if(
        groups_, [&](const auto& group) { return group->GetCategory() == category && !group->IsFull(); });
    if (place == groups_.end()) place = groups_.insert(place, std::make_unique<LightSourceGroup>(category));
    (*place)->Add(light);
}

// Compares by identity and order, after leaving out beams without configurations: the same beams
// in another order are built anew. No reference may be null.
void LightSources::SetBeams(Object& lamp, std::span<const Ref<LightBeam>> beams) {
    LightSourceInstance& instance = GetInstance(lamp);
    auto shines = [](const Ref<LightBeam>& beam) { return !beam->Configurations.empty(); };
    std::vector<Ref<LightBeam>> shining;
    std::ranges::copy_if(beams, std::back_inserter(shining), shines);
    if (std::ranges::equal(
            instance.beams, shining, {}, [](const auto& old) { return &old->GetBeam(); },
            [](const auto& beam) { return beam.Get(); })) {
        return;
    }
    // This takes out a sphere as well, so an object shines with beams or with a sphere. An empty
    // list for an object without beams has returned above and leaves its sphere alone.
    Remove(instance);
    for (const Ref<LightBeam>& beam : shining) {
        instance.beams.push_back(std::make_unique<LightBeamInstance>(beam, lamp));
        Enter(*instance.beams.back(), instance.beams.back()->GetCategory());
    }
}

void LightSources::SetSphere(Object& lamp, Ref<LightSphere> sphere) {
    LightSourceInstance& instance = GetInstance(lamp);
    // Without a sphere so far, only null means no change; otherwise it is the same sphere that
    // does.
    if (instance.spheres.empty() ? !sphere : &instance.spheres.front()->GetSphere() == sphere.Get()) return;
    Remove(instance);
    if (!sphere) return;
    instance.spheres.push_back(std::make_unique<LightSphereInstance>(std::move(sphere), lamp));
    Enter(*instance.spheres.back(), {.kind = LightBufferDescription::Kind::Spheres});
}

// The groups hold plain pointers to the lights, so they must let go before the lights are
// destroyed.
void LightSources::Remove(LightSourceInstance& instance) {
    for (auto& beam : instance.beams) beam->group->Remove(*beam);
    for (auto& sphere : instance.spheres) sphere->group->Remove(*sphere);
    instance.beams.clear();
    instance.spheres.clear();
}

void LightSources::Update(const Model::Base::FilterSet* filter, bool haveBodiesChanged, uint32_t time, bool isStill) {
    // Comes first, since all that follows reads the lamp, which must still exist.
    std::erase_if(instances_, [&](auto& instance) {
        if (instance->GetNode()) return false;
        Remove(*instance); // its object is gone
        return true;
    });

    auto isHidden = [filter](const Object& lamp) { return lamp.IsHidden() || (filter && !lamp.IsInLayerSet(*filter)); };
    std::atomic<bool> haveCategoriesChanged = false;
    ForEachInParallel(instances_, [&](LightSourceInstance& instance) {
        const bool hidden = isHidden(instance.GetLamp());
        for (auto& beam : instance.beams) {
            if (beam->CopyState(hidden)) haveCategoriesChanged = true;
        }
        for (auto& sphere : instance.spheres) sphere->CopyState();
    });
    // Regrouping waits until the pool is done, because the lists of a group have no lock.
    if (haveCategoriesChanged) {
        for (auto& instance : instances_) {
            for (auto& beam : instance->beams) {
                if (beam->GetCategory() == beam->group->GetCategory()) continue;
                beam->group->Remove(*beam);
                Enter(*beam, beam->GetCategory());
            }
        }
    }
    // Empty groups let go of their buffers before the others ask for room.
    std::erase_if(groups_, [](const auto& group) { return group->IsEmpty(); });
    for (auto& group : groups_) group->Allocate(scene_.GetResources().GetRenderer());

    constexpr uint32_t RestAfter = 300; // milliseconds
    // From the first picture in which nothing moved: the one before may have taken longer than that.
    if (hadMotion_) motionTime_ = time;
    // If shadows last moved in the picture at 1000 ms and the next comes at 1016, motionTime_
    // becomes 1016 and rest begins at 1316. The unsigned difference stays right when the clock
    // wraps round.
    const bool isAtRest = time - motionTime_ >= RestAfter;
    std::atomic<bool> hasMotion = false;
    std::atomic<uint32_t> sharpenedCount = 0;
    // The count rises only for beams that can be sharpened, and only at rest: of 40 such beams one
    // picture takes 17. A still takes them all.
    auto sharpens = [&](const LightBeamInstance& beam) {
        if (!beam.CanSharpenShadow()) return false;
        // A few in each picture, so that none takes much longer.
        return isStill || (isAtRest && sharpenedCount++ < LightsPerSubmission);
    };
    // Needs the buffers from Allocate above, as it asks which groups have one.
    ForEachInParallel(instances_, [&](LightSourceInstance& instance) {
        const bool hidden = isHidden(instance.GetLamp());
        for (auto& beam : instance.beams) {
            beam->Update(hidden, haveBodiesChanged, scene_.GetBodies());
            if (beam->DrawsShadow()) {
                beam->hasSharpShadow = isStill;
                // Without room on the card a shadow waits for ever, and nothing else may wait for it.
                if (!isStill && beam->group->GetBuffer()) hasMotion = true;
            } else if (sharpens(*beam)) {
                // Leaves hasMotion alone; otherwise each batch of sharpened shadows would start
                // the wait for rest again.
                beam->hasSharpShadow = beam->requests.shadow = true;
            } else {
                continue;
            }
            // Only beams whose shadow is due get this far. Searching for casters here puts that
            // work on the pool, and drawing just reads the list.
            const Frustum frustum = Frustum::FromMatrix(beam->GetShadowView() * beam->GetShadowProjection());
            beam->SetShadowCasters(scene_.GetBodies().FindShadowCasters(frustum, beam->GetLamp()));
        }
        for (auto& sphere : instance.spheres) sphere->Update(hidden, haveBodiesChanged, scene_.GetBodies());
    });
    hadMotion_ = hasMotion;
    DrawChanges();
}

// Groups without a buffer don't count: their shadows can't be drawn, and whoever waits for sharp
// ones would wait in vain.
bool LightSources::AreShadowsRough() const {
    return std::ranges::any_of(groups_, [](const auto& group) {
        return group->GetBuffer() && std::ranges::any_of(group->GetBeams(), &LightBeamInstance::CanSharpenShadow);
    });
}

void LightSources::DrawChanges() {
    CommandBuffer* commandBuffer = nullptr;
    uint32_t count = 0;
    auto draw = [&](auto& light) {
        // The requests stay set, so the light is drawn once its group has a buffer.
        if (!light.group->GetBuffer()) return;
        if (!commandBuffer) commandBuffer = &scene_.GetResources().GetRenderer().AcquireCommandBuffer();
        // Only lights that drew something count: 40 of them go out as 17, 17 and 6. The next light
        // after a submission acquires a new command buffer.
        if (!DrawChanges(light, *commandBuffer) || ++count < LightsPerSubmission) return;
        std::exchange(commandBuffer, nullptr)->Submit();
        count = 0;
    };
    for (auto& instance : instances_) {
        for (auto& beam : instance->beams) draw(*beam);
        for (auto& sphere : instance->spheres) draw(*sphere);
    }
    if (commandBuffer) commandBuffer->Submit();
}

bool LightSources::DrawChanges(LightBeamInstance& beam, CommandBuffer& commandBuffer) {
    LightBuffer& buffer = *beam.group->GetBuffer();
    LightBeamInstance::Requests& requests = beam.requests;
    // Must come before the flags are taken down. A higher number means a later change.
    if (requests.record || requests.apertureColors || requests.image) beam.lastChange = ++lastChange_;
    if (std::exchange(requests.record, false)) buffer.SetRecord(uint32_t(beam.slot), beam.GetRecord());
    if (std::exchange(requests.apertureColors, false))
        buffer.SetApertureColors(uint32_t(beam.slot), beam.GetApertureColors());
    // What can't be seen is drawn once it can.
    if (!beam.IsVisible()) return false;
    bool hasDrawn = false;
    if (beam.DrawsShadow()) {
        requests.shadow = false;
        hasDrawn = true;
        ++shadowMapCount_;
        shadowMaps_.RenderBeamShadowMap(beam, buffer.shadowMaps, commandBuffer);
    }
    // The request is taken down even if the group has no such texture.
    if (std::exchange(requests.intensity, false) && buffer.beamIntensities) {
        hasDrawn = true;
        beamTextures_.RenderIntensity(beam, buffer.beamIntensities, commandBuffer);
    }
    if (std::exchange(requests.image, false) && buffer.beamImages) {
        hasDrawn = true;
        beamTextures_.RenderImage(beam, buffer.beamImages, commandBuffer);
    }
    return hasDrawn;
}

bool LightSources::DrawChanges(LightSphereInstance& sphere, CommandBuffer& commandBuffer) {
    LightBuffer& buffer = *sphere.group->GetBuffer();
    if (std::exchange(sphere.requests.record, false)) buffer.SetRecord(uint32_t(sphere.slot), sphere.GetRecord());
    // A dark sphere keeps its request, and its shadow is drawn once it is lit.
    if (!sphere.requests.shadow || !sphere.IsLit()) return false;
    sphere.requests.shadow = false;
    // Counts the whole cube as one map, though it has six faces.
    ++shadowMapCount_;
    shadowMaps_.RenderSphereShadowMap(sphere, buffer.shadowMaps, commandBuffer);
    return true;
}

} // namespace UI::Gx
