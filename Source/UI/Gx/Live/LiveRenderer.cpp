/*
 * Draws a view's live picture and decides how fine it gets. Render fits the textures, has
 * ChooseResolution pick the part of them to use, then records mirrors, scene and the closing
 * passes into one command buffer, which times_.End submits. What a picture leaves behind, such as
 * its time, its light assignments and whether something moved, goes into the choice for later
 * ones. The steps therefore depend on their order: textures before resolution, and the flags of
 * motion after drawing.
 */
#include "UI/Gx/Live/LiveRenderer.h"

#include "Platform/Clock.h"
#include "UI/Gx/Drawing/DrawingProgress.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using Core::Types::Ref;

namespace {

// Planes that exist but aren't shown don't count, so no texture is asked for on their account.
bool HasHeatMap(const RenderingContext& context, ProjectRenderer& scene) {
    return context.focusPlanes == ViewportOptions::FocusPlanes::Heatmap &&
           std::ranges::any_of(scene.GetBodies().GetFocusPlanes(),
                               [&](const auto* plane) { return context.IsFocusPlaneShown(plane->GetObject()); });
}

bool HasLaser(ProjectRenderer& scene) {
    return std::ranges::any_of(scene.GetLights().GetGroups(), [](const auto& group) {
        return group->GetCategory().IsLaser() && group->HasLitMember();
    });
}

/// In all lights, as of the last picture.
double MeasureLightCost(ProjectRenderer& scene) {
    double cost = 0;
    for (const auto& group : scene.GetLights().GetGroups()) {
        if (!group->HasLitMember()) continue;
        const uint32_t apertures = group->GetCategory().aperturesPerLight;
        // The work grows in steps and much more slowly than the apertures: a light with 19 counts
        // as 5, so 100 assignments add 500.
        const int work = apertures <= 1 ? 1 : apertures <= 7 ? 3 : apertures <= 19 ? 5 : apertures <= 63 ? 7 : 9;
        cost += double(group->GetBuffer()->CountAssignments()) * work;
    }
    return cost;
}

} // namespace

void LiveRenderer::Rest() {
    // The scene holds only a weak reference, so this takes the view out of the sharing. GetShare
    // of another view then drops the entry.
    share_ = nullptr;
    resolution_.Rest();
}

/// Views that are drawn side by side share the time by their pixels.
double LiveRenderer::GetShare(ProjectRenderer& scene) const {
    double all = 0;
    // Expired entries must go first, because lock() would give null for them in the loop below.
    std::erase_if(scene.liveViews, [](const auto& view) { return view.expired(); });
    for (const auto& view : scene.liveViews) all += view.lock()->CountPixels();
    // ChooseResolution has put this view into the list too, so it is part of the sum. Two views of
    // equal size get 0.5 each, and a single one gets 1.
    return share_->CountPixels() / all;
}

float LiveRenderer::ChooseResolution(const RenderingContext& context, ProjectRenderer& scene) {
    const Quality quality = *context.quality;
    resolution_.SetMaximum(textures_.GetSize().height);
    if (!IsAutomatic(quality)) {
        // A fixed quality needs neither times nor a share, so the view isn't added to liveViews
        // for it.
        resolution_.Fix(GetResolutionFactor(quality));
        return resolution_.GetFactor();
    }
    if (!share_) {
        share_ = std::make_shared<PictureSize>();
        scene.liveViews.push_back(share_);
    }
    *share_ = textures_.GetSize();
    // This gathers what can make two pictures differ: the transforms, the size, the scene's
    // revision and the live pictures on bodies.
    const Look look = {context.viewMatrix, context.projectionMatrix, *share_, scene.GetRevision({.shines = true}),
                       scene.GetBodies().HashLivePictures()};
    // The exchange stands first so that the new look is stored even when the other conditions
    // fail. hasMotion_ is from the picture before, since this one hasn't been drawn yet.
    const bool isSame = std::exchange(look_, look) == look && !hasMotion_ && !context.hasInput;
    const uint32_t time = Platform::GetMilliseconds();
    const double interval = double(time - std::exchange(lastTime_, time)) / 1000;
    const double patience = resources_.GetRenderer().GetDevice().IsSoftware() ? context.softwarePatience : 1;
    // Update steers the quick factor, so it needs the time for that size, even while a calm view
    // is drawn finer.
    const PictureSize quickSize = GetRenderSize(textures_.GetSize(), resolution_.GetQuickFactor());
    resolution_.Update(quality, {.width = quickSize.width,
                                 .lightCost = MeasureLightCost(scene),
                                 .time = times_.GetSeconds(quickSize),
                                 .patience = patience,
                                 .share = GetShare(scene),
                                 .interval = interval,
                                 .isSame = isSame});
    return resolution_.GetFactor();
}

bool LiveRenderer::Render(RenderingContext& context, ProjectRenderer& scene, const Ref<Texture>& target) {
    Renderer& renderer = resources_.GetRenderer();
    const Quality quality = *context.quality;
    const PictureSize textureSize = GetLiveTextureSize({context.width, context.height}, quality);
    const std::vector<Mirror> mirrors = FindMirrors(context, scene);
    // Each mirror is a picture of its own, and the view itself is one more: three mirrors make
    // four parts.
    if (DrawingProgress* progress = DrawingProgress::GetCurrent()) progress->SetPartCount(mirrors.size() + 1);
    const bool hasTransparentBodies = !scene.GetBodies().GetTransparent().empty() || !scene.GetEffects().empty();
    const LiveTextureNeeds needs = {.isOffline = quality == Quality::Offline,
                                    .hasMirrors = !mirrors.empty(),
                                    .hasHaze = !scene.GetSmokes().empty(),
                                    .hasTransparentBodies = hasTransparentBodies,
                                    .hasSharpFrontHaze =
                                        hasTransparentBodies && (quality == Quality::Offline || HasLaser(scene)),
                                    .hasHeatMap = HasHeatMap(context, scene),
                                    .hasHighRange = context.output.HasHighRange()};
    // Leaving here is still harmless to the timers, as no command buffer has been acquired and no
    // mark set.
    if (!textures_.Fit(renderer, textureSize, needs)) return false;
    // This has to follow Fit, because the choice reads the height and the pixels of the textures.
    // CopyDepth needs size_ later.
    size_ = GetRenderSize(textureSize, ChooseResolution(context, scene));
    frameRate_.Count(Platform::GetMilliseconds());
    Frame frame{renderer.AcquireCommandBuffer(), context, scene, resources_, textures_, size_, mirrors, &times_};

    frame.Mark(FrameMark::Preparation);
    DrawMirrors(frame);
    frame.Mark(FrameMark::Mirrors);
    DrawScene(frame);
    // Such a target gets the light itself, without bloom or exposure. The exposure's adapted state
    // stays as it was.
    if (target->GetFormat() == TextureFormat::Rgba16Float && !context.output.HasHighRange()) {
        Scale(frame, textures_[LiveTexture::Light], target);
    } else {
        // Exposure reads Light, so the bloom has to be done before. The heat map goes onto the
        // finished target, where neither exposure nor smoothing changes its colours.
        AddBloom(frame);
        exposure_.Apply(frame);
        Smooth(frame, target);
        DrawHeatMap(frame, target);
    }

    times_.End(frame.commandBuffer, size_);
    // Drifting haze is left out here, so a view in which only haze moves can still count as calm
    // and become sharp.
    hasMotion_ = frame.isMoving;
    // Any of these calls for another picture. The resolution counts only for automatic qualities,
    // since Update doesn't run for the others and IsChanging would keep an old answer.
    isMoving_ = frame.isMoving || frame.isHazeDrifting || scene.GetLights().AreShadowsRough() ||
                (IsAutomatic(quality) && resolution_.IsChanging());
    return true;
}

void LiveRenderer::CopyDepth(CommandBuffer& commandBuffer, const Ref<Texture>& target) const {
    // The last picture may fill only part of Depth. With 960 of 1920 pixels in use the program
    // gets 0.5, and so knows which part to spread over the target.
    const PictureSize whole = textures_.GetSize();
    const Core::Types::Composite::Vector2f usedPart = {float(size_.width) / float(whole.width),
                                                       float(size_.height) / float(whole.height)};
    RunPass(commandBuffer, resources_,
            {.program = resources_.bilinearDepthInterpolation,
             .inputs = {textures_[LiveTexture::Depth]},
             .parameters = usedPart,
             .target = target});
}

} // namespace UI::Gx
