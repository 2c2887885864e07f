#include "UI/Gx/Lights/FillLights.h"

#include "Core/Types/Random.h"
#include "UI/Gx/ScreenPass.h"

#include <numbers>

namespace UI::Gx {

using Core::Types::Ref;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;

namespace {

/// From a lamp to what it shines on, by and large.
constexpr float Throw = 5; // metres

/// How much of the beam comes back.
float GetWeight(const LightBeamInstance& beam) {
    const LightBeamInstance::Parameters& p = beam.GetParameters();
    const auto &narrow = p.MinZoomPhotometry, &wide = p.MaxZoomPhotometry;
    constexpr float Distance = 7, Pi = std::numbers::pi_v<float>;
    float weight = (wide.Lumen + (narrow.Lumen - wide.Lumen) * p.Zoom) * p.IntensityScale;
    if (beam.GetBeam().EmissionKind == Model::Base::LightBeam::Emission::None) weight *= 5;
    weight *= 0.378f / (4 * Pi * Distance * Distance);
    const float zoomRange = std::min(wide.EdgeAngle - narrow.EdgeAngle, 40.0f) / 40;
    return weight * (1 - zoomRange * p.Zoom * 0.5f);
}

} // namespace

FillLights::FillLights(GlobalResources& resources)
    : resources_(resources)
    , colors_(resources.GetRenderer().CreateTexture({.name = "Cluster Average Color",
                                                     .kind = TextureKind::Array,
                                                     .format = TextureFormat::R11G11B10Float,
                                                     .width = 1,
                                                     .height = 1,
                                                     .arraySize = MaximumCount})) {}

std::vector<FillLights::Source> FillLights::FindSources(const LightSources& lights) {
    std::vector<Source> sources;
    for (const auto& lamp : lights.GetInstances()) {
        if (lamp->beams.empty()) continue;
        const Model::Base::Object& object = lamp->GetLamp();
        const bool isCarried = object.FindMotionFixture() != nullptr;
        const Core::Types::Composite::Matrix4f& transformation = object.Transformation.Get();
        Vector3f place = transformation.GetTranslation();
        if (!isCarried) place -= transformation.GetAxis(1).Normalized() * Throw;
        sources.push_back({lamp.get(), place, isCarried});
    }
    return sources;
}

uint32_t FillLights::Group(std::vector<Source>& sources) {
    const uint32_t count = uint32_t(sources.size());
    const uint32_t carried = uint32_t(std::ranges::count(sources, true, &Source::isCarried));
    if (count <= MaximumCount) {
        for (uint32_t i = 0; i < count; ++i) sources[i].item = i;
        return count;
    }
    const uint32_t carriedItems = carried == 0 ? 0 : std::max(1u, carried * MaximumCount / count);
    const uint32_t firstCarried = carried == count ? 0 : std::min(MaximumCount - carriedItems, MaximumCount - 1);
    auto getRange = [&](const Source& source) {
        return source.isCarried ? std::pair(firstCarried, MaximumCount)
                                : std::pair(0u, carried ? firstCarried : MaximumCount);
    };
    // The same lamps always give the same groups.
    Core::Types::Random random(42);
    for (Source& source : sources) {
        auto [first, end] = getRange(source);
        source.item = first + random.Next() % (end - first);
    }
    constexpr int MaximumStepCount = 128;
    for (int step = 0; step < MaximumStepCount; ++step) {
        Vector3f centers[MaximumCount];
        uint32_t sizes[MaximumCount] = {};
        for (const Source& source : sources) {
            centers[source.item] += source.place;
            ++sizes[source.item];
        }
        for (uint32_t i = 0; i < MaximumCount; ++i) {
            if (sizes[i]) centers[i] = centers[i] / float(sizes[i]);
        }
        bool hasMoved = false;
        for (Source& source : sources) {
            auto [first, end] = getRange(source);
            uint32_t nearest = first;
            for (uint32_t i = first; i < end; ++i) {
                if ((centers[i] - source.place).GetLength() < (centers[nearest] - source.place).GetLength())
                    nearest = i;
            }
            hasMoved |= std::exchange(source.item, nearest) != nearest;
        }
        if (!hasMoved) break;
    }
    return MaximumCount;
}

void FillLights::Update(const LightSources& lights, bool hasChanged) {
    const uint32_t revision = Model::Base::LightChanges;
    if (std::exchange(lightRevision_, revision) == revision && !hasChanged) return;
    if (!colors_) return;
    std::vector<Source> sources = FindSources(lights);
    if (!std::ranges::equal(sources, sources_, &Source::HasSamePlace)) {
        groupCount_ = Group(sources);
        sources_ = std::move(sources);
    }
    const std::vector<Item> oldItems = std::exchange(items_, std::vector<Item>(groupCount_));
    for (const Source& source : sources_) {
        for (const auto& beam : source.lamp->beams) {
            if (!beam->IsLit() || beam->GetCategory().IsLaser()) continue;
            Item& item = items_[source.item];
            item.beams.push_back(beam.get());
            item.lastChange = std::max(item.lastChange, beam->lastChange);
        }
    }
    std::erase_if(items_, [](const Item& item) { return item.beams.empty(); });
    if (items_.empty()) return;

    CommandBuffer& commandBuffer = resources_.GetRenderer().AcquireCommandBuffer();
    for (uint32_t i = 0; i < items_.size(); ++i) {
        Item& item = items_[i];
        if (i < oldItems.size() && item.beams == oldItems[i].beams && item.lastChange == oldItems[i].lastChange) {
            item.position = oldItems[i].position;
            continue;
        }
        for (const LightBeamInstance* beam : item.beams) {
            const LightBeamRecord record = beam->GetRecord();
            item.position += record.apertureCenter + record.direction * Throw;
        }
        item.position = item.position / float(item.beams.size());
        DrawColor(commandBuffer, item, i);
    }
    commandBuffer.Submit();
}

void FillLights::DrawColor(CommandBuffer& commandBuffer, const Item& item, uint32_t slice) {
    auto hasPicture = [](const LightBeamInstance* beam) {
        return beam->GetCategory().layout == BeamCategory::Layout::Single && beam->group->GetBuffer() &&
               beam->group->GetBuffer()->beamImages;
    };
    Vector3f plain;
    for (const LightBeamInstance* beam : item.beams) {
        if (!hasPicture(beam)) plain += beam->GetColor() * GetWeight(*beam);
    }
    OutputDescriptor output;
    output.color[0] = {.texture = colors_, .slice = slice, .clear = {plain.x, plain.y, plain.z, 1}};
    commandBuffer.Append(SetOutputCommand{output});
    for (const LightBeamInstance* beam : item.beams) {
        if (!hasPicture(beam)) continue;
        const Ref<Texture>& pictures = beam->group->GetBuffer()->beamImages;
        const Vector3f color = beam->GetColor() * GetWeight(*beam);
        const struct {
            Vector4f color;
            int32_t slice, level;
        } parameters = {{color.x, color.y, color.z, 1}, beam->slot, int32_t(pictures->GetMipCount()) - 1};
        RunPass(commandBuffer, resources_,
                {.program = resources_.fillLightClusterLightSource,
                 .inputs = {pictures},
                 .parameters = parameters,
                 .target = colors_,
                 .slice = slice,
                 .adds = true});
    }
}

FillLights::Parameters FillLights::GetParameters(float amount) const {
    Parameters parameters;
    parameters.count = uint32_t(items_.size());
    parameters.amount = amount;
    for (uint32_t i = 0; i < parameters.count; ++i) {
        const Vector3f& position = items_[i].position;
        parameters.positions[i] = {position.x, position.y, position.z, 1};
    }
    return parameters;
}

} // namespace UI::Gx
