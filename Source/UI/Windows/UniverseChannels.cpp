/*
 * Collects the devices patched to one universe, for display. Objects of the scene come from a
 * visitor, media players and texture generators from the project's own lists; all pass through the
 * same lambda, which drops those patched elsewhere, and the result is sorted by first channel.
 */
#include "UI/Windows/UniverseChannels.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Live/DmxUniverse.h"
#include "Model/Base/Live/MediaPlayer.h"
#include "Model/Base/Live/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"

#include <algorithm>

namespace UI::Windows {

using namespace Model::Base;
using Core::Types::String;

std::vector<PatchedDevice> PatchedDevice::Find(Project& project, const DmxUniverse& universe) {
    std::vector<PatchedDevice> devices;
    auto add = [&](UniversePatchable& patchable, Object* object, int32_t number) {
        const UniversePatchProperty& patch = *patchable.GetPatchProperty();
        if (patch.Universe.Get() != &universe) return;
        String title = patchable.GetManufacturer();
        if (!title.IsEmpty()) title.Append(u" ");
        title.Append(patchable.GetModel());
        // Number 12 gives "12  Maker Model"; zero means there is no number to show.
        if (number) title = String::FromInteger(number) + u"  " + title;
        PatchedDevice& device = devices.emplace_back(title, patch.Channel);
        device.object = object;
        for (const auto& channel : patchable.GetChannelNames()) device.channelNames.push_back(channel.name);
    };
    FunctionVisitor visitor([&](Object* object) {
        if (object->GetObjectType() == ObjectType::Fixture) {
            auto* fixture = static_cast<Fixture*>(object);
            // Each controller has a patch of its own, so one fixture can yield several entries
            // that share its object and number.
            for (FixtureController* controller : fixture->Controllers) add(*controller, object, fixture->Channel);
        } else if (auto* patchable = dynamic_cast<UniversePatchable*>(object)) {
            add(*patchable, object, 0);
        }
    });
    project.VisitObjects(visitor);
    for (MediaPlayer* player : project.MediaPlayers) add(*player, nullptr, 0);
    for (TextureGenerator* generator : project.TextureGenerators) add(*generator, nullptr, 0);
    // Stable, so devices that start on the same channel stay in the order they were found.
    std::ranges::stable_sort(devices, {}, &PatchedDevice::firstChannel);
    return devices;
}

} // namespace UI::Windows
