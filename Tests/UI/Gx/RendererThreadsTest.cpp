/*
 * Runs three threads against one renderer for a set time and checks that every picture still comes
 * out white and the device reports no error. One thread draws the shared scene into two windows
 * and reads them back, another draws scenes of its own into textures, and the main thread resizes
 * the windows and replaces the shared scene. The scene is guarded by a mutex, and whoever calls
 * Draw holds a device scope. The shaders are set before the threads start and only read
 * afterwards.
 */
#include "UI/Gx/Drawing/RenderCommandEncoder.h"
#include "UI/Gx/Drawing/Renderer.h"
#include "UI/Gx/Drawing/WindowSurface.h"
#include "UI/Gx/Gpu/GpuTest.h"

#include <thread>

namespace UI::Gx {
namespace {

using Core::Types::Ref;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector4f;

/// Views are drawn on one thread while others resize them, render pictures of their own, and drop what frames still
/// use.
class RendererThreadsTest : public testing::Test {
  protected:
    struct Scene {
        Ref<VertexBuffer> mesh;
        Ref<Texture> texture;
    };

    static Scene MakeScene(Renderer& renderer) {
        // One triangle that covers the whole target: its long side runs exactly through the corner
        // (1, 1).
        const Vector2f corners[] = {{-1, -1}, {3, -1}, {-1, 3}};
        const uint32_t pixels[] = {~0u, ~0u, ~0u, ~0u};
        return {renderer.CreateVertexBuffer(VertexElementDescriptor().Add(VertexSemantic::Position, 2), sizeof corners,
                                            corners),
                renderer.CreateTexture({.width = 2, .height = 2}, std::as_bytes(std::span(pixels)))};
    }

    void Draw(Renderer& renderer, const Ref<Texture>& target, const Scene& scene) {
        OutputDescriptor output;
        output.color[0].texture = target;
        CommandBuffer& buffer = renderer.AcquireCommandBuffer();
        RenderCommandEncoder encoder(buffer, output);
        encoder.state.vertexProgram = vertex_;
        encoder.state.fragmentProgram = fragment_;
        encoder.state.vertexBuffer = scene.mesh;
        encoder.state.textures[0] = scene.texture;
        for (int i = 0; i < 20; ++i) {
            // Green is 0 in the first draw and at least 1, which is clamped to 1, in the others.
            // The target ends up white only if later draws get their own parameters; with those of
            // the first it would be magenta.
            encoder.SetParameters(ParameterSlot::Fragment0, Vector4f{1, float(i), 1, 1});
            encoder.Draw(PrimitiveKind::TriangleList, 3);
        }
        buffer.Submit();
    }

    Ref<Shader> vertex_, fragment_;
};

TEST_F(RendererThreadsTest, DrawResizeCreateAndDropAtOnce) {
    FailingLog log;
    std::unique_ptr<Renderer> renderer = Renderer::Create();
    ASSERT_TRUE(renderer);
    vertex_ = Compile(renderer->GetDevice(), ShaderKind::Vertex,
                      "layout(location = 0) in vec2 position;\nvoid main() { gl_Position = vec4(position, 0, 1); }\n");
    fragment_ = Compile(renderer->GetDevice(), ShaderKind::Fragment,
                        "layout(location = 0) out vec4 color;\nlayout(binding = 6) uniform sampler2D picture;\n"
                        "layout(std140, binding = 19) uniform ParameterBuffer { vec4 value; };\n"
                        "void main() { color = texture(picture, vec2(0.5)) * value; }\n");

    // Has to be a positive number: with 0 no loop would run, and the counts at the end would fail.
    const char* seconds = getenv("LUMIVEX_STRESS_SECONDS");
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? atoi(seconds) : 1);
    auto isRunning = [&] { return std::chrono::steady_clock::now() < end; };

    std::mutex sceneLock; // as a document's
    Scene scene = MakeScene(*renderer);
    WindowSurface windows[] = {WindowSurface(*renderer), WindowSurface(*renderer)};
    for (WindowSurface& window : windows) window.Resize(64, 64);
    std::atomic<uint32_t> frames = 0, pictures = 0;

    std::thread views([&] {
        while (isRunning()) {
            Device::Scope frame(renderer->GetDevice());
            for (WindowSurface& window : windows) {
                Ref<Texture> target = window.BeginFrame();
                {
                    // Taken inside the device scope and held until the frame is submitted. The
                    // scene can be replaced right after that, while the device may still be
                    // drawing it.
                    std::lock_guard reading(sceneLock);
                    Draw(*renderer, target, scene);
                }
                Ref<Core::Imaging::Image> picture = window.ReadFrame();
                if (!picture || picture->GetPixels()[0] != Core::Types::Color::White()) {
                    ADD_FAILURE();
                    // Ends this thread only; the others go on until the time is up, and are joined
                    // as usual.
                    return;
                }
                ++frames;
            }
        }
    });
    std::thread producer([&] {
        while (isRunning()) {
            Scene own = MakeScene(*renderer);
            Ref<Texture> target = renderer->CreateTexture({.width = 32, .height = 32});
            {
                // Covers the drawing alone. Creating the scene and reading the pixel happen
                // outside, and so compete with the views.
                Device::Scope lock(renderer->GetDevice());
                Draw(*renderer, target, own);
            }
            uint32_t pixel = 0;
            // The last pixel, in the corner farthest from the first.
            EXPECT_TRUE(target->Read(std::as_writable_bytes(std::span(&pixel, 1)), 31, 31, 1, 1));
            EXPECT_EQ(pixel, ~0u);
            ++pictures;
        }
    });
    for (uint32_t i = 0; isRunning(); ++i) {
        // The windows take turns, with sides from 16 to 115 and 16 to 92, also between the start
        // of a frame and its reading.
        windows[i % 2].Resize(16 + i % 100, 16 + i % 77);
        // The views hold the device while they wait for the scene. If this thread held the scene
        // and waited for the device, neither could go on.
        Scene next = MakeScene(*renderer); // before the writing begins
        {
            std::lock_guard writing(sceneLock);
            scene = std::move(next); // drops the old one without the device
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    views.join();
    producer.join();
    // Without these, a thread that never got a turn would pass unnoticed.
    EXPECT_GT(frames, 0u);
    EXPECT_GT(pictures, 0u);
    EXPECT_TRUE(renderer->GetDevice().GetLastError().IsNull());
}

} // namespace
} // namespace UI::Gx
