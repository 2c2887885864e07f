#pragma once

#include "UI/Gx/Drawing/RenderCommandEncoder.h"
#include "UI/Gx/Drawing/Renderer.h"

#include <gtest/gtest.h>

namespace UI::Gx {

/// Draws with the programs of the embedded pack and hands back what they wrote.
class ShaderRunner : public testing::Test {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Vector4f = Core::Types::Composite::Vector4f;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Pixels = std::vector<Vector4f>;

  protected:
    static void SetUpTestSuite();
    static void TearDownTestSuite() { renderer.reset(); }

    static Core::Types::Ref<Shader> LoadProgram(const char* name, std::vector<const char*> defines = {});
    static Core::Types::Ref<Texture> MakeTexture(uint32_t width, uint32_t height, const Pixels& pixels);
    /// An empty one of four floats, for drawing into.
    static Core::Types::Ref<Texture> MakeTarget(uint32_t width, uint32_t height,
                                                TextureFormat format = TextureFormat::Rgba32Float);
    static Pixels Read(const Texture& texture);

    /// Sets the encoder up for a triangle over the whole target.
    static void UseScreenProgram(RenderCommandEncoder& encoder, const char* program,
                                 std::initializer_list<Core::Types::Ref<Texture>> inputs);

    /// One pass of a whole-screen program without more than this.
    template<class Parameters>
    static Pixels Run(const char* program, std::initializer_list<Core::Types::Ref<Texture>> inputs,
                      const Parameters& parameters, uint32_t width, uint32_t height) {
        Device::Scope scope(renderer->GetDevice());
        OutputDescriptor output;
        output.color[0].texture = MakeTarget(width, height);
        CommandBuffer& commandBuffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commandBuffer, output);
        UseScreenProgram(encoder, program, inputs);
        encoder.SetParameters(ParameterSlot::Fragment0, parameters);
        encoder.Draw(PrimitiveKind::TriangleList, 3);
        commandBuffer.Submit();
        return Read(*output.color[0].texture);
    }

    static std::unique_ptr<Renderer> renderer;
};

} // namespace UI::Gx
