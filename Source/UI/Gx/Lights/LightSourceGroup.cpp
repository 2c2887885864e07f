#include "UI/Gx/Lights/LightSourceGroup.h"

#include <bit>

namespace UI::Gx {

using Kind = LightBufferDescription::Kind;

LightBuffer* LightSourceGroup::Allocate(Renderer& renderer) {
    if (isAllocated_) return buffer_.Get();
    isAllocated_ = true;
    buffer_ = nullptr; // first, to make room

    const uint32_t count = uint32_t(GetCount());
    LightBufferDescription description = {.kind = category_.kind,
                                          .capacity = count,
                                          .aperturesPerLight = IsForSpheres() ? 0 : category_.aperturesPerLight,
                                          .hasApertureShapes = !IsForSpheres()};
    const uint32_t resolution = category_.imageResolution;
    if (category_.kind == Kind::Beams && !category_.IsLaser()) {
        description.beamIntensities = renderer.CreateTexture({.name = "Beam Intensity Array",
                                                              .kind = TextureKind::Array,
                                                              .format = TextureFormat::R8,
                                                              .width = Model::Base::PhotometricDataImage::Size,
                                                              .height = Model::Base::PhotometricDataImage::Size,
                                                              .mipCount = 3,
                                                              .arraySize = count});
    }
    if (category_.kind == Kind::Beams && category_.layout == BeamCategory::Layout::Single) {
        description.beamImages = renderer.CreateTexture({.name = "Beam Image Array",
                                                         .kind = TextureKind::Array,
                                                         .format = TextureFormat::R11G11B10Float,
                                                         .width = resolution,
                                                         .height = resolution,
                                                         .mipCount = uint32_t(std::countr_zero(resolution)) - 4,
                                                         .arraySize = count});
    }
    if (category_.kind != Kind::Lenses) {
        description.shadowMaps =
            renderer.CreateTexture({.name = "Shadow Map Array",
                                    .kind = IsForSpheres() ? TextureKind::CubeArray : TextureKind::Array,
                                    .format = category_.IsLaser() ? TextureFormat::R32Float : TextureFormat::Rg32Float,
                                    .width = category_.shadowResolution,
                                    .height = category_.shadowResolution,
                                    .arraySize = count});
    }
    buffer_ = LightBuffer::Create(renderer, description);
    if (!buffer_) return nullptr;

    int32_t slot = 0;
    for (LightBeamInstance* beam : beams_) {
        beam->slot = slot++;
        beam->Invalidate();
        buffer_->SetApertures(uint32_t(beam->slot), beam->GetApertures(), beam->GetApertureShapes());
    }
    for (LightSphereInstance* sphere : spheres_) {
        sphere->slot = slot++;
        sphere->Invalidate();
    }
    return buffer_.Get();
}

bool LightSourceGroup::HasLitMember() const {
    return CountLitMembers() != 0;
}

uint32_t LightSourceGroup::CountLitMembers() const {
    if (category_.kind == Kind::Lenses || !buffer_) return 0;
    auto isLit = [](const auto* light) { return light->IsLit(); };
    return uint32_t(std::ranges::count_if(beams_, isLit) + std::ranges::count_if(spheres_, isLit));
}

} // namespace UI::Gx
