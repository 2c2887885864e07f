/*
 * Gives tests a device, a context and short ways to compile shaders, build draw items, run a pass
 * and read the pixels. One device and context serve a whole suite, while each test enters the
 * device before its body and leaves it afterwards. A test usually makes a target, passes it
 * through MakeOutput and Draw, and compares what Read returns. Errors logged meanwhile fail the
 * test through FailingLog.
 */
#pragma once

#include "Core/Log.h"
#include "UI/Gx/Gpu/Context.h"

#include <gtest/gtest.h>

namespace UI::Gx::Gpu {

/// Turns what the driver complains about into failures.
class FailingLog final : public Core::LogSink {
  public:
    FailingLog() {
        Core::Logger::SetSink(this);
        Core::Logger::SetEnabled(true);
    }
    // The logger was given the address of this object, so it has to be detached before the object
    // goes.
    ~FailingLog() {
        Core::Logger::SetEnabled(false);
        Core::Logger::SetSink(nullptr);
    }
    void Log(Core::LogLevel level, const Core::Types::String& source, const Core::Types::String& message) override {
        if (level == Core::LogLevel::Error) ADD_FAILURE() << source.ToNative() << ": " << message.ToNative();
    }
};

inline Core::Types::Ref<Shader> Compile(Device& device, ShaderKind kind, const std::string& text) {
    std::string error;
    // GLSL wants the version first, so the texts passed in must not bring their own. For vertex
    // programs the block of built-in outputs is declared again, as OpenGL requires when stages are
    // linked separately.
    std::string head = "#version 450 core\n";
    if (kind == ShaderKind::Vertex) head += "out gl_PerVertex { vec4 gl_Position; };\n";
    auto shader = Shader::Create(device, kind, head + text, &error);
    // A failure prints the error with the source and does not stop the test; the caller then gets
    // null.
    EXPECT_TRUE(shader) << error << text;
    return shader;
}

/// A device and small pictures to draw into.
class GpuTest : public testing::Test {
  protected:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Vector4f = Core::Types::Composite::Vector4f;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    template<class T>
    using Ref = Core::Types::Ref<T>;

    static void SetUpTestSuite() {
        device = Device::Create();
        ASSERT_TRUE(device);
        context = std::make_unique<Context>(*device);
    }
    static void TearDownTestSuite() {
        // The context was built on a reference to the device, so it goes first.
        context.reset();
        device = nullptr;
    }
    void SetUp() override { device->Enter(); }
    void TearDown() override {
        // The check runs while the device is still entered and log_ still listens, as members
        // outlive TearDown.
        EXPECT_TRUE(device->Check());
        device->Leave();
    }

    static Ref<Texture> MakeTarget(TextureFormat format, uint32_t size = 8) {
        return Texture::Create(*device, {.format = format, .width = size, .height = size});
    }

    static Ref<Shader> MakeFragment(const std::string& text) { return Compile(*device, ShaderKind::Fragment, text); }

    /// Corners of triangles in clip space, moved by the model matrix.
    static DrawItem MakeItem(const std::vector<Vector3f>& corners, Ref<Shader> fragment) {
        // The matrix takes the four locations 6 to 9, one for each column.
        static const char Text[] = "layout(location = 0) in vec3 position;\n"
                                   "layout(location = 6) in mat4 transform;\n"
                                   "void main() { gl_Position = transform * vec4(position, 1); }\n";
        DrawItem item;
        item.state.vertexProgram = Compile(*device, ShaderKind::Vertex, Text);
        item.state.fragmentProgram = std::move(fragment);
        item.state.vertexBuffer =
            VertexBuffer::Create(*device, VertexElementDescriptor().Add(VertexSemantic::Position, 3),
                                 uint32_t(corners.size() * sizeof(Vector3f)), corners.data());
        // All corners are drawn in order, three to a triangle; a test with indices sets its own
        // range.
        item.range.vertexCount = uint32_t(corners.size());
        return item;
    }

    /// Covers everything, and its middle is at the depth.
    static DrawItem MakeScreen(Ref<Shader> fragment, float depth = 0) {
        // One triangle is enough: its long side runs from (3, -1) to (-1, 3) through the corner
        // (1, 1), so the square from -1 to 1 lies inside it.
        return MakeItem({{-1, -1, depth}, {3, -1, depth}, {-1, 3, depth}}, std::move(fragment));
    }

    static OutputDescriptor MakeOutput(Ref<Texture> color, Ref<Texture> depth = nullptr) {
        OutputDescriptor output;
        output.color[0].texture = std::move(color);
        output.depth.texture = std::move(depth);
        return output;
    }

    static void Draw(const OutputDescriptor& output, std::vector<DrawItem> items, bool instanced = false) {
        DrawListCommand list;
        list.items = std::move(items);
        list.instanced = instanced;
        // The pass is closed before returning, so callers can read the targets at once.
        context->BeginOutput(output);
        context->Draw(list);
        context->EndOutput();
    }

    template<class T = uint32_t>
    static std::vector<T> Read(const Texture& texture, uint32_t slice = 0) {
        // Row by row, with T as large as a pixel, such as Vector4f for the 16 bytes of
        // Rgba32Float.
        std::vector<T> pixels(size_t(texture.GetWidth()) * texture.GetHeight());
        EXPECT_EQ(texture.GetBytesPerPixel(), sizeof(T));
        EXPECT_TRUE(texture.Read(std::as_writable_bytes(std::span(pixels)), 0, 0, texture.GetWidth(),
                                 texture.GetHeight(), slice));
        return pixels;
    }

    static inline Ref<Device> device;
    static inline std::unique_ptr<Context> context;

  private:
    // Each test has its own, made before SetUp and destroyed after TearDown.
    FailingLog log_;
};

} // namespace UI::Gx::Gpu
