/*
 * Compiles GLSL text into a program of a single stage and works out which samplers it needs.
 * Create enters the device, has the driver compile and link in one call, and constructs a Shader
 * only when that succeeds. The constructor then asks the linked program for its uniforms, so the
 * list of units and kinds is fixed from then on. Units of the material's textures stay out of the
 * list, because the material chooses how they are sampled.
 */
#include "UI/Gx/Gpu/Shader.h"

#include "UI/Gx/Gpu/OpenGl.h"
#include "UI/Gx/Gpu/ShaderInterface.h"

#include <string_view>

namespace UI::Gx::Gpu {

using Core::Types::Ref;

namespace {

constexpr std::pair<std::string_view, SamplerKind> SamplerNames[] = {
    {"linearSampler", SamplerKind::Linear},
    {"repeatingSampler", SamplerKind::Repeating},
    {"anisotropicSampler", SamplerKind::Anisotropic},
    {"maskSampler", SamplerKind::Mask},
    {"linearZeroClampSampler", SamplerKind::LinearZeroClamp},
    {"anisotropicZeroClampSampler", SamplerKind::AnisotropicZeroClamp},
};

SamplerKind GetSamplerKind(std::string_view uniform) {
    for (auto [name, kind] : SamplerNames) {
        // Only the ending counts: `depth_linearSampler` gives Linear, while `depth_pointSampler`
        // matches no entry and falls through to Point.
        if (uniform.ends_with(name)) return kind;
    }
    return SamplerKind::Point;
}

bool IsMaterialUnit(uint32_t unit) {
    // One unsigned comparison tests both ends: unit 11 wraps to a huge number and fails, 12 to 18
    // give 0 to 6 and pass, 19 gives 7 and fails.
    return unit - uint32_t(TextureUnit::BaseColor) < MaterialTextureCount;
}

std::vector<Shader::Sampler> FindSamplers(GLuint program) {
    std::vector<Shader::Sampler> samplers;
    GLint count = 0;
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i) {
        char name[256];
        GLint size;
        GLenum type;
        glGetActiveUniform(program, i, sizeof name, nullptr, &size, &type, name);
        GLint location = glGetUniformLocation(program, name);
        bool isImage = type >= GL_IMAGE_1D && type <= GL_UNSIGNED_INT_IMAGE_2D_MULTISAMPLE_ARRAY;
        if (location < 0 || isImage) continue; // a member of a block has no location
        GLint unit;
        // The value of a sampler uniform is its unit, which `layout(binding = ...)` has set by the
        // time the program is linked.
        glGetUniformiv(program, location, &unit);
        if (!IsMaterialUnit(unit)) samplers.push_back({uint32_t(unit), GetSamplerKind(name)});
    }
    return samplers;
}

} // namespace

Shader::Shader(Device& device, uint32_t name)
    : device_(&device)
    , name_(name)
    , samplers_(FindSamplers(name)) {}

Ref<Shader> Shader::Create(Device& device, ShaderKind kind, const std::string& text, std::string* error) {
    Device::Scope scope(device);
    const char* source = text.c_str();
    GLuint program =
        glCreateShaderProgramv(kind == ShaderKind::Vertex ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER, 1, &source);
    GLint linked = GL_FALSE;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (linked) return new Shader(device, program);
    if (error) {
        GLint length = 0;
        // This length counts the closing zero, but the one that glGetProgramInfoLog returns
        // doesn't, so the second resize trims it.
        glGetProgramiv(program, GL_INFO_LOG_LENGTH, &length);
        error->resize(length);
        glGetProgramInfoLog(program, length, &length, error->data());
        error->resize(length);
    }
    glDeleteProgram(program);
    return nullptr;
}

Shader::~Shader() {
    device_->Release(Device::ObjectKind::Program, name_);
}

} // namespace UI::Gx::Gpu
