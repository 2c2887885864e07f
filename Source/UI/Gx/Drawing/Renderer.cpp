/*
 * Creates the objects that drawing needs on one device, lends out command buffers and runs them.
 * AcquireCommandBuffer and TakeBack pass buffers through a free list under a lock of its own,
 * apart from the render lock. Execute holds the render lock while it goes through the recorded
 * commands in order, handing each to the GPU context or to the object it names. A DrawingProgress,
 * when there is one, hears how far the run has come and can turn the remaining draws off.
 */
#include "UI/Gx/Drawing/Renderer.h"

#include "Core/Log.h"
#include "UI/Gx/Drawing/DrawingProgress.h"
#include "UI/Gx/Drawing/ShaderPack.h"
#include "UI/Gx/Gpu/Context.h"

namespace UI::Gx {

using Core::operator""_s;
using Core::Types::Ref;
using Core::Types::String;

std::unique_ptr<Renderer> Renderer::Create() {
    Ref<Device> device = Device::Create();
    // The constructor is private, which std::make_unique couldn't call.
    return device ? std::unique_ptr<Renderer>(new Renderer(std::move(device))) : nullptr;
}

// The context is built from the device, so device_ must stay declared before context_. Destruction
// then runs the other way round, and the context goes first.
Renderer::Renderer(Ref<Device> device)
    : device_(std::move(device))
    , context_(std::make_unique<Gpu::Context>(*device_)) {}

// Defined here because the header only declares Gpu::Context, and deleting it needs the full type.
Renderer::~Renderer() = default;

CommandBuffer& Renderer::AcquireCommandBuffer() {
    std::lock_guard guard(buffersLock_);
    if (freeBuffers_.empty()) {
        // buffers_ owns every buffer for the renderer's lifetime. It holds pointers, so references
        // handed out earlier stay valid when the vector grows.
        buffers_.emplace_back(new CommandBuffer(*this));
        return *buffers_.back();
    }
    CommandBuffer* buffer = freeBuffers_.back();
    freeBuffers_.pop_back();
    return *buffer;
}

void Renderer::TakeBack(CommandBuffer& commandBuffer) {
    std::lock_guard guard(buffersLock_);
    // A buffer must come back only once per acquisition; a second entry in the list would hand it
    // to two users at a time.
    freeBuffers_.push_back(&commandBuffer);
}

uint32_t Renderer::GetDrawCount() const {
    return context_->GetDrawCount();
}

void Renderer::SetAnisotropicFiltering(bool enabled) {
    Device::Scope scope(*device_);
    context_->SetAnisotropicFiltering(enabled);
}

Ref<MaterialResource> Renderer::CreateMaterial(const MaterialDescription& from) {
    // The position in this array is the texture's slot in the material, so the order matters.
    const Ref<Texture> textures[MaterialTextureCount] = {
        from.baseColorTexture, from.metallicTexture,  from.roughnessTexture,   from.normalTexture,
        from.emissiveTexture,  from.occlusionTexture, from.fluorescenceTexture};

    MaterialBuffer constants = {};
    // Transparency is stored as its opposite in alpha: 0.25 becomes 0.75.
    constants.baseColor = {from.baseColor.x, from.baseColor.y, from.baseColor.z, 1 - from.transparency};
    constants.emissiveColor = {from.emissiveColor.x, from.emissiveColor.y, from.emissiveColor.z, 0};
    constants.roughness = from.roughness;
    constants.metallic = from.metallic;
    constants.emissivity = from.emissivity;
    constants.fluorescence = from.fluorescence;
    constants.backprojection = from.backprojection;
    constants.generateTextureCoordinates = from.generateTextureCoordinates;
    // The flags tell the shader which slots are filled, so they must agree with the textures
    // copied below.
    constants.useBaseColorTexture = bool(from.baseColorTexture);
    constants.useNormalTexture = bool(from.normalTexture);
    constants.forwardise = from.forwardise;
    // Fluorescence takes the place of the metallic value.
    constants.useMetallicTexture = from.metallicTexture && !from.fluorescenceTexture;
    constants.useRoughnessTexture = bool(from.roughnessTexture);
    constants.useOcclusionTexture = bool(from.occlusionTexture);
    constants.useEmissiveTexture = bool(from.emissiveTexture);
    constants.useFluorescenceTexture = bool(from.fluorescenceTexture);
    constants.normalScale = from.normalScale;
    constants.occlusionStrength = from.occlusionStrength;
    constants.tint = from.tint;
    constants.frost = from.frost;
    constants.alphaCutoff = from.alphaCutoff;
    constants.textureMatrix = from.textureMatrix;

    Ref<MaterialResource> material = new MaterialResource;
    material->constants = Buffer::Create(*device_, sizeof constants, &constants);
    if (!material->constants) return nullptr;
    std::ranges::copy(textures, material->textures);
    material->sampling = from.sampling;
    return material;
}

Ref<Shader> Renderer::CreateShader(const ShaderDescription& description) {
    std::optional<std::string> text =
        LoadShaderText(GetShaderResourceName(description.name, description.defines, description.defineCount));
    // This function logs only a failed compilation; for a missing text it just returns null.
    if (!text) return nullptr;
    std::string error;
    Ref<Shader> shader = Shader::Create(*device_, description.kind, *text, &error);
    if (!shader) {
        Core::Log(Core::LogLevel::Error, u"UI::Gx::Renderer::CreateShader"_s,
                  String(u"Failed to create shader for '{0}' : {1}."_s).Arg(description.name).Arg(error.c_str()));
    }
    return shader;
}

void Renderer::Execute(CommandBuffer& commandBuffer) {
    // One overload for each kind of command, picked by std::visit. A new kind without an overload
    // here doesn't compile.
    struct Executor {
        Gpu::Context& context;
        const size_t count;
        DrawingProgress* const progress = DrawingProgress::GetCurrent();
        size_t executed = 0;

        void operator()(const SetOutputCommand& command) { context.BeginOutput(command.output); }
        void operator()(const SetViewportCommand& command) {
            context.SetViewport(command.x, command.y, command.width, command.height);
        }
        void operator()(const DrawListCommand& command) {
            // Once the progress is no longer wanted only the draws are left out. Writes to buffers
            // and textures still happen, so later command buffers find their contents up to date.
            if (!progress || progress->IsWanted()) context.Draw(command);
        }
        void operator()(const SetVertexBufferDataCommand& command) {
            command.buffer->Write(command.data.data(), uint32_t(command.data.size()));
        }
        void operator()(const SetTextureDataCommand& command) {
            const Core::Imaging::Image& image = *command.image;
            // An image whose width differs from the texture's is dropped, and the texture keeps
            // its contents.
            if (image.GetWidth() != command.texture->GetWidth()) return;
            command.texture->Write(std::as_bytes(image.GetPixels()));
        }
        void operator()(const GenerateMipmapsCommand& command) { command.texture->GenerateMipmaps(command.slice); }
        void operator()(const InsertTimestampCommand& command) { command.timer->Mark(command.index); }
        void operator()(const FlushCommand&) {
            if (!progress) return context.Flush();
            // Finishes the work instead of only flushing it, before the progress is told. If this
            // is command 30 of 120, it reports 0.25.
            context.Finish();
            progress->Reach(float(executed) / float(count));
        }
    };
    Device::Scope scope(*device_);
    Executor executor{*context_, commandBuffer.GetCommands().size()};
    for (const CommandBuffer::Command& command : commandBuffer.GetCommands()) {
        // Counted before the visit, so that a flush includes itself and one at the very end
        // reports 1.
        ++executor.executed;
        std::visit(executor, command);
    }
    // Commands begin outputs but none ends one, so the last is closed here.
    context_->EndOutput();
    device_->Check();
}

} // namespace UI::Gx
