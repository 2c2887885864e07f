/*
 * Takes a lit picture from the scene to the target in a fixed order of passes that share one Frame
 * and the view's textures. What the scene contains is found out first, since it decides which
 * textures are needed. CopyDepth can later read the depth that the last picture left there.
 */
#include "UI/Gx/LiveRenderer.h"

#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using Core::Types::Ref;

namespace {

bool HasHeatMap(const RenderingContext& context, ProjectRenderer& scene) {
    return context.focusPlanes == ViewportOptions::FocusPlanes::Heatmap &&
           std::ranges::any_of(scene.GetBodies().GetFocusPlanes(),
                               [&](const auto* plane) { return context.IsFocusPlaneShown(plane->GetObject()); });
}

} // namespace

void LiveRenderer::Render(RenderingContext& context, ProjectRenderer& scene, const Ref<Texture>& target) {
    Renderer& renderer = resources_.GetRenderer();
    const Quality quality = *context.quality;
    const PictureSize textureSize = GetLiveTextureSize({context.width, context.height}, quality);
    const std::vector<Mirror> mirrors = FindMirrors(context, scene);
    const LiveTextureNeeds needs = {.isOffline = quality == Quality::Offline,
                                    .hasMirrors = !mirrors.empty(),
                                    .hasHaze = !scene.GetSmokes().empty(),
                                    .hasTransparentBodies = !scene.GetBodies().GetTransparent().empty(),
                                    .hasHeatMap = HasHeatMap(context, scene)};
    // Leaves before size_ and isMoving_ change, so both still tell of the last picture that was
    // drawn, and the target isn't touched.
    if (!textures_.Fit(renderer, textureSize, needs)) return;
    size_ = GetRenderSize(textureSize, GetResolutionFactor(quality));
    Frame frame{renderer.AcquireCommandBuffer(), context, scene, resources_, textures_, size_, mirrors};

    DrawMirrors(frame);
    DrawScene(frame);
    AddBloom(frame);
    exposure_.Apply(frame);
    Smooth(frame, target);
    // Comes after smoothing, which writes the target, and goes onto that directly.
    DrawHeatMap(frame, target);

    frame.commandBuffer.Submit();
    isMoving_ = frame.isMoving;
}

void LiveRenderer::CopyDepth(CommandBuffer& commandBuffer, const Ref<Texture>& target) const {
    const PictureSize whole = textures_.GetSize();
    // The picture may fill only a part of its textures, and the rest must not be stretched into
    // the target. 1280 x 720 in 2400 x 1352 gives about 0.53 both ways.
    const Core::Types::Composite::Vector2f usedPart = {float(size_.width) / float(whole.width),
                                                       float(size_.height) / float(whole.height)};
    RunPass(commandBuffer, resources_,
            {.program = resources_.bilinearDepthInterpolation,
             .inputs = {textures_[LiveTexture::Depth]},
             .parameters = usedPart,
             .target = target});
}

} // namespace UI::Gx
