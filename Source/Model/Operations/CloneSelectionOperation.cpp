/*
 * Clones objects into a project, from another one or within the same, with what they need there.
 * Run first copies layers, then for each object the listed items and universes it uses, and then
 * the object itself. A second pass links the copies to each other and collects devices in
 * Arrivals, after which the copies are moved into place. Arrivals patches its devices last, when
 * all of them are known, and reports how many had to change their address.
 */
#include "Model/Operations/CloneSelectionOperation.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Labels/PlotSymbol.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/StreamNames.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Live/VideoInput.h"
#include "Model/Base/Object.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Surfaces/Material.h"
#include "Model/Operations/FindRoom.h"
#include "Model/Operations/Selection.h"
#include "Model/Operations/TransformOperation.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace Model::Operations {

using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

namespace {

// Layers that the target has by identifier stay as they are. For OfSelection the selected objects
// of the source are visited first to learn which layers they use.
void CopyLayers(Base::Project& source, Base::Project& target, CloneSelectionOperation::Layers layers) {
    using enum CloneSelectionOperation::Layers;
    std::unordered_set<const Base::Layer*> used;
    Base::FunctionVisitor collector([&](Base::Object* object) { used.insert(object->Layer.Get()); },
                                    Base::StateFilter::Selected);
    if (layers == OfSelection) source.VisitObjects(collector);
    for (const Base::Layer* layer : source.Layers) {
        if (layers == OfSelection && !used.contains(layer)) continue;
        if (target.Layers.FindItem(layer->GetIdentifier())) continue;
        target.Layers.Insert(layer->Clone(&target, true));
        Base::FilterSet::AddToAll(target.FilterSets, *layer);
    }
}

/// The target's own of the same number, where it has one.
Base::DmxUniverse& CopyUniverse(const Base::DmxUniverse& universe, Base::Project& target) {
    const int32_t number = universe.PatchBase;
    // Looking first makes repeated calls harmless: the second controller on universe 3 finds the
    // one that was added for the first.
    for (Base::DmxUniverse* each : target.DmxUniverses) {
        if (each->PatchBase == number) return *each;
    }
    auto copy = std::make_unique<Base::DmxUniverse>(&target);
    copy->Name.Load(universe.Name);
    copy->PatchStyle.Load(universe.PatchStyle);
    copy->PatchBase.Load(number);
    Base::DmxUniverse& added = *copy;
    target.DmxUniverses.Insert(std::move(copy));
    Base::FilterSet::AddToAll(target.FilterSets, added);
    return added;
}

/// Devices from another project, which go on with what they do there without disturbing others.
class Arrivals final {
  public:
    explicit Arrivals(Base::Project& target)
        : target_(target) {}

    /// Its addresses wait until all are there.
    void Add(const Base::Fixture& original, Base::Fixture& copy) {
        for (Base::FixtureController* controller : copy.Controllers) {
            if (!controller->Patch.Universe) continue;
            // Remembered before the patch is cleared. Without its address the copy isn't taken for
            // a device that already occupies the place when Patch looks for others there.
            const PatchAddress address{controller->Patch.Universe.Get(), controller->Patch.Channel};
            controller->Patch.Universe.Set(nullptr, false);
            Join(address, *controller);
        }
        // The look is taken once no controller has an address any more.
        copy.TakeLook(original);
    }
    /// Others do what the levels say, so these come along.
    void Add(const Base::UniversePatchProperty& original, Base::UniversePatchable& copy) {
        if (!original.Universe) return;
        Group& group = Join({&CopyUniverse(*original.Universe.Get(), target_), original.Channel}, copy);
        // Join may just have widened the group. If a device with 4 channels is followed by one
        // with 10, the levels grow from 4 to 10 and the new ones start at 0.
        group.levels.resize(group.channelCount);
        original.CopyLevels(group.levels);
    }

    /// Returns how many have another address than before.
    uint32_t Patch() {
        // Those that can stay come first, so that nobody else takes their place.
        const auto moving = std::ranges::stable_partition(groups_, [](const Group& group) {
            return group.address.universe->FindDevices(group.address.channel, group.channelCount).empty();
        });
        const size_t stayingCount = groups_.size() - moving.size();
        uint32_t movedCount = 0;
        for (size_t i = 0; i < groups_.size(); ++i) {
            auto& [address, devices, channelCount, levels] = groups_[i];
            if (i >= stayingCount) {
                // The groups before this one are patched by now, so their channels count as taken.
                // The new address replaces the old one in the group and is used for all its
                // devices.
                address = FindRoom(target_, address, channelCount);
                // Counts devices, not groups: three controllers that shared an address and move
                // together add 3.
                movedCount += uint32_t(devices.size());
            }
            for (Base::UniversePatchable* device : devices) {
                device->GetPatchProperty()->Set(address.universe, address.channel, true);
            }
            // Last, since new devices bring levels of their own.
            if (!levels.empty() && !address.universe->GetExternalUniverse().IsValid()) {
                address.universe->SetLevelsWithUndo(address.channel, levels);
            }
        }
        return movedCount;
    }

  private:
    // Devices that start at the same address. They overlap, so the widest decides how much room
    // they need: 12 and 20 channels take 20, not 32.
    struct Group {
        PatchAddress address;
        std::vector<Base::UniversePatchable*> devices = {};
        uint32_t channelCount = 0;
        std::vector<uint8_t> levels = {}; ///< none for fixtures, which bring their look
    };

    /// Those that share an address go on sharing one.
    Group& Join(const PatchAddress& address, Base::UniversePatchable& device) {
        auto group = std::ranges::find(groups_, address, &Group::address);
        if (group == groups_.end()) group = groups_.insert(group, {.address = address});
        group->devices.push_back(&device);
        group->channelCount = std::max(group->channelCount, device.GetChannelCount());
        return *group;
    }

    Base::Project& target_;
    std::vector<Group> groups_;
};

/// What the project's lists lack of what the objects use. With undo; clones that miss their materials would add them
/// without.
class ItemCopier final : public Base::ProjectVisitor {
  public:
    /// The source is null within a project.
    ItemCopier(const Base::Project* source, Base::Project& target, Arrivals& arrivals)
        : source_(source)
        , target_(target)
        , arrivals_(arrivals) {}

    void VisitMaterial(Base::Material* material) override {
        const Base::TextureGenerator* generator = material->TextureGenerator.Get();
        // The generator goes in before the material that refers to it. One that the target has by
        // identifier is neither copied nor patched again.
        if (generator && !target_.TextureGenerators.FindItem(generator->GetIdentifier())) {
            std::unique_ptr<Base::TextureGenerator> copy = generator->Clone(&target_);
            arrivals_.Add(generator->Patch, *copy);
            // Arrivals keeps a pointer to the copy. Moving the owner leaves the object itself
            // where it is, so the pointer stays good.
            target_.TextureGenerators.Insert(std::move(copy));
        }
        if (!target_.Materials.FindItem(material->GetIdentifier())) target_.Materials.Insert(material->Clone(&target_));
        CopyStream(material->VideoStream);
    }
    void VisitLightingFixture(Base::LightingFixture* lamp) override { CopyStream(lamp->VideoStream); }

    void VisitGobo(Base::Gobo* gobo) override { CopyListed(*gobo, &Base::Project::Gobos); }
    void VisitFrameList(Base::FrameList* frames) override { CopyListed(*frames, &Base::Project::FrameLists); }
    void VisitPlotSymbol(Base::PlotSymbol* symbol) override { CopyListed(*symbol, &Base::Project::PlotSymbols); }

  private:
    /// What the user keeps there, he will look for here.
    template<class T>
    void CopyListed(const T& item, Base::DocumentNodeList<T> Base::Project::*list) {
        // An item that the source doesn't list is left out here, as is everything when cloning
        // within a project.
        if (!source_ || !(source_->*list).FindItem(item.GetIdentifier())) return;
        if (!(target_.*list).FindItem(item.GetIdentifier())) (target_.*list).Insert(item.Clone(&target_));
    }

    /// The film or camera that is shown.
    void CopyStream(const Base::MediaStreamBinding& binding) {
        if (!source_ || binding.name.IsEmpty()) return;
        // The stream has to carry the bound name, and its own name must still be free in the
        // target. So a second object with the same film doesn't add another player.
        auto isWanted = [&](const auto& stream) {
            return stream.GetBinding().name == binding.name && !Base::StreamNames::IsTaken(target_, stream.Name);
        };
        for (const Base::MediaPlayer* player : source_->MediaPlayers) {
            if (!isWanted(*player)) continue;
            std::unique_ptr<Base::MediaPlayer> copy = player->CopyFor(&target_);
            arrivals_.Add(player->Patch, *copy);
            // Without an address no levels come along to choose an entry, so the first one is
            // selected.
            if (!player->Patch.Universe) copy->SelectPlaylistEntry(0);
            target_.MediaPlayers.Insert(std::move(copy));
        }
        for (const Base::VideoInput* input : source_->VideoInputs) {
            if (isWanted(*input)) target_.VideoInputs.Insert(input->Clone(&target_));
        }
    }

    const Base::Project* source_;
    Base::Project& target_;
    Arrivals& arrivals_;
};

void SetStates(Base::Object* object, CloneSelectionOperation::States states) {
    using enum CloneSelectionOperation::States;
    // Either state reaches the whole subtree. Any other value leaves the copies as they were
    // cloned.
    if (states == Selected) Base::Selection::SelectSubtree(object, true);
    if (states != Marked) return;
    Base::FunctionVisitor marker([](Base::Object* each) { each->SetMarked(true); });
    Base::Project::VisitObject(marker, object);
}

} // namespace

uint32_t CloneSelectionOperation::Run(std::span<Base::Object* const> objects, Base::Project* source,
                                      Base::Project& target, Layers layers, States states, const Matrix4f& placement) {
    Base::Document::WriteTransactionLock lock(&target);
    // Layers come before the clones that may lie on them.
    if (source && layers != Layers::None) CopyLayers(*source, target, layers);

    std::unordered_map<Uuid, Base::Object*> copies; // by what they were copied from
    // Filled from each clone and everything in it, so parts deep inside a group can be found by
    // the identifier of their original too.
    Base::FunctionVisitor collector([&](Base::Object* copy) { copies[copy->copiedFrom] = copy; });
    Base::FunctionVisitor universes([&](Base::Object* object) {
        const auto* fixture = dynamic_cast<const Base::Fixture*>(object);
        if (!fixture) return;
        for (const Base::FixtureController* controller : fixture->Controllers) {
            if (controller->Patch.Universe) CopyUniverse(*controller->Patch.Universe.Get(), target);
        }
    });
    Arrivals arrivals(target);
    ItemCopier items(source, target, arrivals);
    // Marks where the new objects begin, so that the placement below leaves the older ones alone.
    const uint32_t first = target.Objects.GetCount();
    for (Base::Object* object : objects) {
        // The items have to be in the lists before the clone is made, or it would add missing
        // materials by itself.
        object->Visit(items);
        // Also before the clone: Arrivals reads the address from the copy, which needs a universe
        // of the target for that. Within a project the universes are already there.
        if (source) Base::Project::VisitObject(universes, object);
        std::unique_ptr<Base::Object> clone = object->Clone(&target);
        // An object may refuse to be cloned. It gets no entry in the map, and the linker passes
        // over it.
        if (!clone) continue;
        Base::Object* copy = clone.get();
        Base::Project::VisitObject(collector, copy);
        target.Objects.Insert(std::move(clone));
        SetStates(copy, states);
    }

    // Kept until the patch is done, as the levels set there may change the values.
    std::vector<std::pair<const Base::Smoke*, Base::Smoke*>> hazes;
    // Runs over the originals in a pass of its own, because a lamp may come before the hoist it
    // rides on. Both copies have to exist before they can be linked.
    Base::FunctionVisitor linker([&](Base::Object* object) {
        auto copy = copies.find(object->GetIdentifier());
        if (copy == copies.end()) return;
        // Within a project copies have no address that could light them.
        if (const auto* fixture = dynamic_cast<const Base::Fixture*>(object)) {
            // The copy was found by the identifier of its original, so it has the same type and
            // the static cast holds.
            arrivals.Add(*fixture, *static_cast<Base::Fixture*>(copy->second));
        } else if (const auto* haze = dynamic_cast<const Base::Smoke*>(object); haze && source) {
            hazes.emplace_back(haze, static_cast<Base::Smoke*>(copy->second));
            arrivals.Add(haze->Patch, *hazes.back().second);
        }
        if (!object->MotionFixture) return;
        // Only a fixture that was cloned along has a copy to ride on. Otherwise the link isn't
        // changed here.
        auto fixture = copies.find(object->MotionFixture.GetNode()->GetIdentifier());
        // With undo, or redo would bring the copies back without it.
        if (fixture != copies.end()) copy->second->MotionFixture.SetNode(fixture->second, true);
    });
    for (Base::Object* object : objects) Base::Project::VisitObject(linker, object);
    // Only now labels follow them.
    for (uint32_t i = first; !(placement == Matrix4f()) && i < target.Objects.GetCount(); ++i) {
        TransformOperation::RunOnObject(target.Objects[i], Base::Placement::Scene, placement, Base::StateFilter::All,
                                        false);
    }
    // Has to wait for the linker, since only then all groups are complete and it is known which of
    // them can stay.
    const uint32_t movedCount = arrivals.Patch();
    // It may have been set by hand since the console last spoke.
    for (const auto& [original, copy] : hazes) {
        copy->Density.Set(original->Density);
        copy->Variation.Set(original->Variation);
    }
    return movedCount;
}

} // namespace Model::Operations
