/*
 * Gives the members of a group their slots in a shared LightBuffer and sizes that buffer, with its
 * texture arrays, to the group. Allocate does this work when hasChanged_ is set: it creates a new
 * buffer if the capacity no longer suits the number of members, then hands free slots to the
 * lights that have none. A light with a slot keeps it here until the buffer is replaced, which
 * sets all slots back to -1. Without room on the card there is no buffer, and no member counts as
 * lit.
 */
#include "UI/Gx/Lights/LightSourceGroup.h"

#include "Core/Log.h"

#include <bit>

namespace UI::Gx {

using Core::operator""_s;
using Core::Types::String;
using Kind = LightBufferDescription::Kind;

LightBuffer* LightSourceGroup::Allocate(Renderer& renderer) {
    // The flag is cleared before the attempt, so after a failure further calls return null without
    // trying or logging again until it is set once more.
    if (!std::exchange(hasChanged_, false)) return buffer_.Get();
    const uint32_t count = uint32_t(GetCount());
    if (count > capacity_ || count < capacity_ / 4) {
        // Drawing all members anew takes long, so where some have come more are expected.
        const uint32_t limit = IsForSpheres() ? SpheresPerGroup : BeamsPerGroup;
        // The first buffer fits the count exactly, and later ones have room for half as many
        // again, but at least 8: five lights after a capacity of 4 give 8, and nine after 8 give
        // 13. The group must not have more members than the limit, or the search for free slots
        // below would run off the end.
        capacity_ = capacity_ == 0 ? count : std::min(std::max(count * 3 / 2, 8u), limit);
        CreateBuffer(renderer);
        // The new buffer holds nothing yet, so the old slots are void and each light has to be
        // given one again.
        ForEachLight([](auto& light) { light.slot = -1; });
    }
    if (!buffer_) {
        Core::Log(Core::LogLevel::Error, u"UI::Gx::LightSourceGroup::Allocate"_s,
                  u"The graphics card has no room for "_s + String::FromInteger(int32_t(count)) +
                      u" lights, which stay dark");
        // A capacity of 0 makes the next attempt with any members create a buffer anew, sized to
        // their exact count.
        capacity_ = 0;
        return nullptr;
    }

    std::vector<bool> isTaken(capacity_);
    ForEachLight([&](auto& light) {
        if (light.slot >= 0) isTaken[size_t(light.slot)] = true;
    });
    auto free = isTaken.begin();
    ForEachLight([&](auto& light) {
        if (light.slot >= 0) return;
        // The search goes on from the last slot given out, since those before it are taken. With
        // slots 0 and 2 of 4 in use, two new lights get 1 and 3.
        free = std::find(free, isTaken.end(), false);
        light.slot = int32_t(free++ - isTaken.begin());
        light.Invalidate();
        // The parameter is auto&, so the type to compare with must be a reference too.
        if constexpr (std::is_same_v<decltype(light), LightBeamInstance&>) {
            buffer_->SetApertures(uint32_t(light.slot), light.GetApertures(), light.GetApertureShapes());
        }
    });
    return buffer_.Get();
}

void LightSourceGroup::CreateBuffer(Renderer& renderer) {
    buffer_ = nullptr; // first, to make room
    LightBufferDescription description = {.kind = category_.kind,
                                          .capacity = capacity_,
                                          .aperturesPerLight = IsForSpheres() ? 0 : category_.aperturesPerLight,
                                          .hasApertureShapes = !IsForSpheres()};
    bool isComplete = true;
    auto create = [&](const TextureDescription& texture) {
        Core::Types::Ref<Texture> created = renderer.CreateTexture(texture);
        isComplete = isComplete && created;
        return created;
    };
    const uint32_t resolution = category_.imageResolution;
    if (category_.kind == Kind::Beams && !category_.IsLaser()) {
        description.beamIntensities = create({.name = "Beam Intensity Array",
                                              .kind = TextureKind::Array,
                                              .format = TextureFormat::R8,
                                              .width = Model::Base::PhotometricDataImage::Size,
                                              .height = Model::Base::PhotometricDataImage::Size,
                                              .mipCount = 3,
                                              .arraySize = capacity_});
    }
    // Lenses that throw no light glow with their picture all the same.
    const bool glows = category_.kind == Kind::Beams || category_.emission == Model::Base::LightBeam::Emission::None;
    if (glows && category_.layout == BeamCategory::Layout::Single) {
        // The mip levels end at 4 x 4 texels: a resolution of 256 has 8 trailing zero bits and
        // gets 7 levels. The resolution has to be a power of two and at least 4.
        description.beamImages = create({.name = "Beam Image Array",
                                         .kind = TextureKind::Array,
                                         .format = TextureFormat::R11G11B10Float,
                                         .width = resolution,
                                         .height = resolution,
                                         .mipCount = uint32_t(std::countr_zero(resolution)) - 1,
                                         .arraySize = capacity_});
    }
    if (category_.kind != Kind::Lenses) {
        description.shadowMaps =
            create({.name = "Shadow Map Array",
                    .kind = IsForSpheres() ? TextureKind::CubeArray : TextureKind::Array,
                    .format = category_.IsLaser() ? TextureFormat::R32Float : TextureFormat::Rg32Float,
                    .width = category_.shadowResolution,
                    .height = category_.shadowResolution,
                    .arraySize = capacity_});
    }
    // If a texture could not be created, buffer_ stays null, which Allocate reports as a lack of
    // room.
    if (isComplete) buffer_ = LightBuffer::Create(renderer, description);
}

bool LightSourceGroup::HasLitMember() const {
    return CountLitMembers() != 0;
}

uint32_t LightSourceGroup::CountLitMembers() const {
    // Lenses throw no light, so they count as none even when they can be seen.
    if (category_.kind == Kind::Lenses || !buffer_) return 0;
    auto isLit = [](const auto* light) { return light->IsLit(); };
    return uint32_t(std::ranges::count_if(beams_, isLit) + std::ranges::count_if(spheres_, isLit));
}

} // namespace UI::Gx
