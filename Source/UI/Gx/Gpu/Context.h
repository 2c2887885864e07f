#pragma once

#include "UI/Gx/Gpu/DrawState.h"
#include "UI/Gx/Gpu/Stream.h"

namespace UI::Gx::Gpu {

/// Draws. One for each device, used by whoever has entered it.
class Context final {
  public:
    explicit Context(Device& device);
    ~Context();

    /// Opens a pass over the whole target, with nothing bound that was bound before, and ends the last one.
    void BeginOutput(const OutputDescriptor& output);
    void EndOutput();
    /// In pixels from the top left, until the next pass.
    void SetViewport(float x, float y, float width, float height);
    void Draw(const DrawListCommand& list);

    uint32_t GetDrawCount() const { return drawCount_; } ///< since the start
    void Flush();
    void Finish(); ///< waits for all that was drawn
    void SetAnisotropicFiltering(bool enabled) { anisotropicMaterials_ = enabled; }

  private:
    void AttachDepth(const Texture* texture);
    void Clear();
    void PrepareStream(const DrawListCommand& list);
    void UploadView(const DrawListCommand& list);
    void BindLights(const LightResources& lights);
    uint32_t UploadTransforms(const DrawListCommand& list);
    void DrawInstances(const DrawItem& item, uint32_t count, uint32_t firstInstance);

    void Apply(const DrawState& state);
    void ApplyPrograms(const DrawState& state);
    void ApplyVertices(const DrawState& state);
    void ApplyMaterial(const MaterialResource& material);
    void ApplyParameters(ParameterSlot slot, const ParameterBlock& block);
    void BindSampler(uint32_t unit, SamplerKind kind);

    Core::Types::Ref<Device> device_;
    uint32_t pipeline_ = 0, vertexArray_ = 0;
    uint32_t framebuffer_ = 0, resolveFramebuffer_ = 0;
    std::vector<uint32_t> samplers_; // by SamplerKind
    bool anisotropicMaterials_ = false;

    Stream stream_; // views, parameters and model matrices

    OutputDescriptor output_;
    uint32_t width_ = 0, height_ = 0;
    Core::Types::Composite::Vector2f viewportSize_, viewportScale_;

    // Of the last draw in this pass, which is still in its list; null when nothing is known.
    const DrawState* applied_ = nullptr;
    uint32_t boundSamplers_[TextureUnitCount] = {};
    VertexElementDescriptor boundLayout_;

    std::vector<const DrawItem*> order_;
    uint32_t drawCount_ = 0;
};

} // namespace UI::Gx::Gpu
