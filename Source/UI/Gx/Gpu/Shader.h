#pragma once

#include "UI/Gx/Gpu/Device.h"

#include <string>
#include <vector>

namespace UI::Gx::Gpu {

/// How a texture is read. Programs ask for the first ones; the material decides among the last three for its textures.
enum class SamplerKind : uint8_t {
    Linear,
    Repeating,
    Point,
    Anisotropic,
    Mask,
    LinearZeroClamp,
    AnisotropicZeroClamp,
    Material,
    AnisotropicMaterial,
    PixelatedMaterial
};

enum class ShaderKind : uint32_t { Vertex = 1, Fragment };

/// The program of one stage; any vertex program goes with any fragment program that reads what it writes.
class Shader final : public Core::ReferenceCounted {
  public:
    /// Complete GLSL text. Null when the driver refuses it; the error then says why.
    static Core::Types::Ref<Shader> Create(Device& device, ShaderKind kind, const std::string& text,
                                           std::string* error = nullptr);
    ~Shader() override;

    uint32_t GetName() const { return name_; }

    struct Sampler {
        uint32_t unit;
        SamplerKind kind;
    };
    const std::vector<Sampler>& GetSamplers() const { return samplers_; }

  private:
    Shader(Device& device, uint32_t name);

    Core::Types::Ref<Device> device_;
    uint32_t name_;
    std::vector<Sampler> samplers_;
};

} // namespace UI::Gx::Gpu
