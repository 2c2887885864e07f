/*
 * Draws a view of the project into a target, lit or flat, and finds the points and objects under
 * the pointer or in a rectangle. Pictures are drawn into textures of its own, then finished with
 * texts and overlay while they are resolved into the target; light for a linear target goes there
 * directly. Picking draws the scene again, with object numbers or depth in place of colours, and
 * reads back a few pixels. Render and the picking methods first enter the device's scope, then
 * take the document's read lock, and the private methods rely on both. Render also remembers time,
 * revision and format, which IsOutdated and picking use later.
 */
#include "UI/Gx/ViewportRenderer.h"

#include "Model/Base/Project/Project.h"
#include "UI/Gx/Billboards/BillboardRenderer.h"
#include "UI/Gx/Overlays/PlotOverlay.h"
#include "UI/Gx/Overlays/ViewGrid.h"
#include "UI/Gx/Scene/BodyPass.h"

namespace UI::Gx {

using Core::Types::Ref;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector4f;
using Model::Base::Document;
using Model::Base::ModelSpace;
using Model::Base::PlotView;

// --- pictures ---

bool ViewportRenderer::FitTextures(const RenderingContext& context, TextureFormat format) {
    const PictureSize size = {context.width, context.height};
    // Displays whose pixels are that small show lines smooth enough, but drawings to keep are looked at more closely.
    const bool isDrawing = context.isStill && !context.IsLit();
    // A live view at a scale of 2 gets one sample, a plot to keep gets 4 even there. The two
    // textures for picking have one in any case, since numbers can't be blended and single pixels
    // are read from them.
    const uint32_t samples = isDrawing || context.displayScale < 1.95f ? 4 : 1;
    if (size == size_ && format == format_ && samples == sampleCount_) return true;
    // Forgotten until all four textures exist. If one fails, the next call doesn't take the
    // incomplete set for a fitting one but starts over.
    size_ = {};
    const struct {
        Ref<Texture>& texture;
        const char* name;
        TextureFormat format;
        uint32_t sampleCount;
    } textures[] = {{color_, "MSAA Color", format, samples},
                    {depth_, "MSAA Depth", TextureFormat::Depth32Float, samples},
                    {numbers_, "ID Buffer", TextureFormat::R32Uint, 1},
                    {pickDepth_, "Native Depth Buffer", TextureFormat::Depth32Float, 1}};
    for (const auto& entry : textures) entry.texture = nullptr; // makes room first
    for (const auto& [texture, name, format, sampleCount] : textures) {
        texture = resources_.GetRenderer().CreateTexture(
            {.name = name, .format = format, .width = size.width, .height = size.height, .sampleCount = sampleCount});
        if (!texture) return false;
    }
    size_ = size;
    format_ = format;
    sampleCount_ = samples;
    return true;
}

// Draws one picture. isComplete_ tells whether it is whole and stays false on every early failure.
// After the full course the result tells whether the live view is still moving and wants another
// picture.
bool ViewportRenderer::Render(const Ref<Texture>& target, const SimulatorView& view, const ViewportOptions& options,
                              const Overlay& overlay) {
    Device::Scope rendering(resources_.GetRenderer().GetDevice());
    Document::ReadTransactionLock reading(&project_);
    isComplete_ = false;
    if (!target) return false;
    RenderingContext context = RenderingContext::Create(view, options, target->GetWidth(), target->GetHeight());
    isComplete_ = FitTextures(context, target->GetFormat());
    if (!isComplete_) return false;
    ProjectRenderer& scene = ProjectRenderer::Get(project_, resources_);
    scene_ = &scene;
    const bool isLit = context.IsLit();
    light_ = {.shines = isLit, .isTold = context.view.fixtureInformation};
    // Taken before Prepare, so that whatever counts up from here on makes this picture outdated
    // instead of being missed.
    revision_ = scene.GetRevision(light_);
    if (isLit) live_.Begin();
    scene.Prepare(options.time, isLit, options.isStill);
    // Views draw only when something changes, and eyes don't get used to light in between.
    const float elapsed = float(options.time - std::exchange(lastTime_, options.time)) / 1000;
    // If the last picture didn't move, a pause of 5 s counts as 1/60 s. MoveHaze reads timeStep,
    // so it has to be set before.
    context.timeStep = isMoving_ ? elapsed : std::min(elapsed, 1 / 60.0f);
    context.hazeTime = MoveHaze(context);
    resources_.GetRenderer().SetAnisotropicFiltering(context.quality == Quality::Offline);

    // A floating point target without a high range display behind it takes the light itself. Such
    // a picture gets no marks, texts or overlay, and here the result tells whether it is complete.
    const bool takesLight = format_ == TextureFormat::Rgba16Float && !options.output.HasHighRange();
    if (isLit && takesLight) return isComplete_ = live_.Render(context, scene, target);
    if (isLit) isComplete_ = live_.Render(context, scene, color_);
    CommandBuffer& commandBuffer = resources_.GetRenderer().AcquireCommandBuffer();
    if (isLit) {
        DrawMarks(commandBuffer, context, scene);
    } else {
        live_.Rest();
        DrawFlatView(commandBuffer, context, scene);
    }
    // The last pass keeps what the earlier ones drew, adds the texts and the caller's overlay, and
    // resolves color_ into the target. Whatever is to be seen has to be in color_ by its end.
    OutputDescriptor output;
    output.color[0] = {.texture = color_, .resolveTarget = target, .load = LoadAction::Keep};
    output.depth = {.texture = depth_, .load = LoadAction::Keep};
    RenderCommandEncoder encoder(commandBuffer, output);
    projectInformation_.Draw(encoder, context, project_);
    if (overlay) overlay(encoder);
    if (isLit && (options.showsStatus || options.showsStatistics)) statusTexts_.Draw(encoder, context, scene, live_);
    commandBuffer.Submit();
    // Tells IsOutdated whether the hash of the live pictures matters. Flat views without material
    // mapping skip it, and with it the locks.
    showsMaterials_ = isLit || options.showsMaterialMapping;
    livePictures_ = scene.GetBodies().HashLivePictures();
    isMoving_ = isLit && live_.IsMoving();
    return isMoving_;
}

// Asks the revision first without any lock, so that the frequent answers come cheaply. Only views
// that show materials go on to the locks, which the bodies' pictures need. Before the first
// picture nothing is outdated.
bool ViewportRenderer::IsOutdated() const {
    if (!scene_) return false;
    if (scene_->GetRevision(light_) != revision_) return true;
    if (!showsMaterials_) return false;
    Device::Scope rendering(resources_.GetRenderer().GetDevice());
    Document::ReadTransactionLock reading(&project_);
    // Asked again, because the document may have changed while this thread waited for the locks.
    return scene_->GetRevision(light_) != revision_ || scene_->GetBodies().HashLivePictures() != livePictures_;
}

float ViewportRenderer::MoveHaze(const RenderingContext& context) {
    // With a TimeFactor of 1, 40 s make 120, which wraps to 20. Wrapping loses nothing, as the
    // haze repeats after 100, and it keeps the number small enough for a precise float.
    const double speed = 3 * project_.RenderingSettings->TimeFactor;
    // Only steps let the user change the speed without a leap. Pictures to keep follow their time alone.
    hazeTime_ = context.quality == Quality::Offline ? double(context.time) / 1000 * speed
                                                    : hazeTime_ + double(context.timeStep) * speed;
    return float(hazeTime_ = std::fmod(hazeTime_, 100.0));
}

void ViewportRenderer::DrawFlatView(CommandBuffer& commandBuffer, RenderingContext& context, ProjectRenderer& scene) {
    const bool isPlot = context.view.modelSpace == ModelSpace::Plot;
    const float white = context.output.colors == ViewportOptions::Output::Colors::HighRangeDisplay ? 3 : 1;
    OutputDescriptor output;
    output.color[0] = {.texture = color_, .clear = isPlot ? Vector4f{white, white, white, 0} : Vector4f{0, 0, 0, 0}};
    output.depth.texture = depth_;
    RenderCommandEncoder encoder(commandBuffer, output);
    DrawViewGrid(encoder, context, resources_, isPlot ? context.palette.paperGrid : context.palette.screenGrid);
    // The order matters: the unadjusted places lie beneath the objects, and transparent parts come
    // last to blend over the solid ones. Bodies, overlay and the visibility test all read
    // context.pass, so it is set before they draw.
    for (PassType pass : {PassType::PlotOrigins, PassType::Design, PassType::DesignTransparent}) {
        if (pass == PassType::PlotOrigins && !context.IsAlignedPlot()) continue;
        context.pass = pass;
        encoder.SetTransforms(context.viewMatrix, context.projectionMatrix);
        BodyPass(encoder, context, scene).Draw();
        scene.GetPlotOverlay().Draw(encoder, context);
    }
    context.pass = PassType::Billboards;
    if (scene.GetBillboards().Collect(context)) scene.GetBillboards().Draw(encoder, context);
    DrawAspectMask(encoder, context);
}

// Adds outlines and billboards to a finished live picture. Both are looked for first, because the
// depth is copied only if one of them needs it, and that has to happen before the encoder opens a
// pass with depth_ as its target.
void ViewportRenderer::DrawMarks(CommandBuffer& commandBuffer, RenderingContext& context, ProjectRenderer& scene) {
    const bool hasOutlines =
        context.showsSelection && std::ranges::any_of(scene.GetBodies().GetInstances(), [](const auto& instance) {
            return instance->GetObject().Selected || instance->GetObject().Highlighted;
        });
    // Collect works for the pass that is set, so this comes before it; the outlines then change
    // the pass, and it is set back for drawing.
    context.pass = PassType::Billboards;
    const bool hasBillboards = scene.GetBillboards().Collect(context);
    if (hasOutlines || hasBillboards) live_.CopyDepth(commandBuffer, depth_);
    OutputDescriptor output;
    output.color[0] = {.texture = color_, .load = LoadAction::Keep};
    output.depth = {.texture = depth_, .load = LoadAction::Keep};
    RenderCommandEncoder encoder(commandBuffer, output);
    encoder.SetTransforms(context.viewMatrix, context.projectionMatrix);
    context.pass = PassType::SelectionOutline;
    if (hasOutlines) BodyPass(encoder, context, scene).Draw();
    context.pass = PassType::Billboards;
    if (hasBillboards) scene.GetBillboards().Draw(encoder, context);
    DrawAspectMask(encoder, context);
}

/// Darkens what a camera of a fixed shape doesn't see.
void ViewportRenderer::DrawAspectMask(RenderCommandEncoder& encoder, const RenderingContext& context) const {
    const float width = float(context.width), height = float(context.height), aspect = context.camera.aspectRatio;
    if (context.view.projection != PlotView::Perspective || !context.camera.hasFixedAspect) return;
    encoder.ResetState();
    encoder.SetTransforms({}, Matrix4f::Scaling(2 / width, -2 / height, 1) * Matrix4f::Translation(-1, 1, 0));
    encoder.state.vertexProgram = resources_.uiColor.vertex;
    encoder.state.fragmentProgram = resources_.uiColor.fragment;
    encoder.state.vertexBuffer = resources_.quadXY;
    encoder.SetBlendState(Blending::Over);
    encoder.SetColorParameters({0x40, 0x40, 0x40, 0xEB}, int32_t(context.output.colors), 0);
    // A camera wider than the picture gets bars above and below, otherwise they stand left and
    // right. For an aspect of 2 in 1000 by 1000 pixels, 500 are left over, and bars of 250 start
    // at 0 and at 750.
    const bool isWide = aspect > width / height;
    // The division is one of integers, so bars end at whole pixels: 501 left over make two of 250.
    const float bar = float(int32_t(isWide ? height - width / aspect : width - height * aspect) / 2);
    const Matrix4f size = isWide ? Matrix4f::Scaling(width, bar, 1) : Matrix4f::Scaling(bar, height, 1);
    for (float side : {0.0f, 1.0f}) {
        encoder.model =
            size * Matrix4f::Translation(isWide ? 0 : side * (width - bar), isWide ? side * (height - bar) : 0, 0);
        encoder.Draw(PrimitiveKind::TriangleStrip, 4);
    }
}

// --- picking ---

bool ViewportRenderer::DrawForPicking(RenderingContext& context, const Rect* rectangle) {
    // Keeps the format of the last picture, so that a pick of the same size and kind doesn't make
    // all textures anew.
    if (!FitTextures(context, format_)) return false;
    ProjectRenderer& scene = ProjectRenderer::Get(project_, resources_);
    // The time of the last picture leaves moving objects where the user sees them. Numbers and
    // depth need no lamps.
    scene.Prepare(lastTime_, false);
    CommandBuffer& commandBuffer = resources_.GetRenderer().AcquireCommandBuffer();
    OutputDescriptor output;
    output.color[0].texture = numbers_;
    output.depth.texture = pickDepth_;
    if (rectangle) output.images[0].texture = pickMap_;
    RenderCommandEncoder encoder(commandBuffer, output);
    encoder.SetTransforms(context.viewMatrix, context.projectionMatrix);
    if (rectangle) {
        encoder.SetParameters(ParameterSlot::Global, Vector4f{float(rectangle->left), float(rectangle->top),
                                                              float(rectangle->right), float(rectangle->bottom)});
    }
    BodyPass(encoder, context, scene).Draw();
    scene.GetPlotOverlay().Draw(encoder, context);
    // Billboards have no place in the scene's depth that a point could be taken from, so only
    // searches for objects include them.
    const bool findsObjects = context.pass != PassType::Depth;
    if (findsObjects && scene.GetBillboards().Collect(context)) scene.GetBillboards().Draw(encoder, context);
    commandBuffer.Submit();
    return true;
}

std::optional<ViewportRenderer::Vector3f> ViewportRenderer::PickPoint(const SimulatorView& view,
                                                                      const ViewportOptions& options, Vector2i size,
                                                                      Vector2i position) {
    if (!Rect::FromSize(0, 0, size.x, size.y).Contains(position)) return std::nullopt;
    Device::Scope rendering(resources_.GetRenderer().GetDevice());
    Document::ReadTransactionLock reading(&project_);
    RenderingContext context = RenderingContext::Create(view, options, uint32_t(size.x), uint32_t(size.y));
    context.pass = PassType::Depth;
    float depth;
    if (!DrawForPicking(context) || !pickDepth_->Read(std::as_writable_bytes(std::span(&depth, 1)),
                                                      uint32_t(position.x), uint32_t(position.y), 1, 1)) {
        return std::nullopt;
    }
    // The depth that an untouched pixel keeps: there is nothing under the pointer.
    if (depth == 1) return std::nullopt;
    // From where its layer's priority moved it to the middle third, where it stands.
    if (context.HasPaperPriorities()) depth -= std::round(3 * depth - 1.5f) / 3;
    Matrix4f inverse = context.viewMatrix * context.projectionMatrix;
    inverse.Invert();
    // Aims at the middle of the pixel, hence the half: pixel 49 of 100 comes to -0.01. y is turned
    // over, as pixels count downwards.
    return inverse.TransformProjective({(float(position.x) + 0.5f) / float(size.x) * 2 - 1,
                                        1 - (float(position.y) + 0.5f) / float(size.y) * 2, depth});
}

// Looks at a block of 5 by 5 pixels and takes the object whose pixel is nearest, so that thin
// lines needn't be hit exactly.
ViewportRenderer::Object* ViewportRenderer::PickObject(const SimulatorView& view, const ViewportOptions& options,
                                                       Vector2i size, Vector2i position, bool picksUnselectable) {
    constexpr int32_t Reach = 2, BlockSize = 2 * Reach + 1;
    if (size.x < BlockSize || size.y < BlockSize) return nullptr;
    Device::Scope rendering(resources_.GetRenderer().GetDevice());
    Document::ReadTransactionLock reading(&project_);
    RenderingContext context = RenderingContext::Create(view, options, uint32_t(size.x), uint32_t(size.y));
    ObjectPicks picks;
    context.picks = &picks;
    context.picksUnselectable = picksUnselectable;
    context.pass = PassType::Selection;
    if (!DrawForPicking(context)) return nullptr;

    uint32_t numbers[BlockSize * BlockSize];
    // At an edge the block is pushed back into the picture and the pointer is no longer in its
    // middle, so distances are measured from the pointer itself.
    const int32_t left = std::clamp(position.x - Reach, 0, size.x - BlockSize);
    const int32_t top = std::clamp(position.y - Reach, 0, size.y - BlockSize);
    if (!numbers_->Read(std::as_writable_bytes(std::span(numbers)), uint32_t(left), uint32_t(top), BlockSize,
                        BlockSize)) {
        return nullptr;
    }
    uint32_t nearest = 0;
    int32_t shortest = INT32_MAX;
    for (int32_t i = 0; i < BlockSize * BlockSize; ++i) {
        int32_t x = left + i % BlockSize - position.x, y = top + i / BlockSize - position.y;
        if (numbers[i] == 0) continue;
        // Groups have but a mark, which gives way to what lies beside it.
        const bool isMark = picks.Find(numbers[i])->GetObjectType() == Model::Base::ObjectType::Group;
        // Around a centred pointer the farthest corner has a squared distance of 8, so a mark,
        // with 25 added, loses to anything else in the block. Marks still win where they are
        // alone. Of equal distances the first in reading order stays.
        const int32_t distance = x * x + y * y + (isMark ? BlockSize * BlockSize : 0);
        if (distance >= shortest) continue;
        shortest = distance;
        nearest = numbers[i];
    }
    return picks.Find(nearest);
}

// Finds what a rectangle touches or, with wholly, what doesn't reach beyond it. Both edges belong
// to the rectangle, so a single pixel has a width of 0 and counts as 1.
std::vector<ViewportRenderer::Object*> ViewportRenderer::PickObjects(const SimulatorView& view,
                                                                     const ViewportOptions& options, Vector2i size,
                                                                     const Rect& rectangle, bool wholly,
                                                                     bool picksUnselectable) {
    if (size.x < 5 || size.y < 5 || rectangle.GetWidth() < 0 || rectangle.GetHeight() < 0) return {};
    Device::Scope rendering(resources_.GetRenderer().GetDevice());
    Document::ReadTransactionLock reading(&project_);
    constexpr uint32_t Width = ObjectPicks::MapWidth;
    // Its size depends on the count of numbers, not on the picture, so it is made once and kept.
    if (!pickMap_) {
        pickMap_ = resources_.GetRenderer().CreateTexture(
            {.name = "Active IDs Buffer", .format = TextureFormat::R8Uint, .width = Width, .height = 2 * Width});
        if (!pickMap_) return {};
    }
    RenderingContext context = RenderingContext::Create(view, options, uint32_t(size.x), uint32_t(size.y));
    ObjectPicks picks;
    context.picks = &picks;
    context.picksUnselectable = picksUnselectable;
    context.pass = PassType::RectangleSelection;
    // Stretches the rectangle over the whole view.
    const float width = float(rectangle.GetWidth() + 1), height = float(rectangle.GetHeight() + 1);
    // Brings the rectangle's edges to -1 and 1. In a view 800 pixels wide with a rectangle from
    // 200 to 399, the edge at 200 goes from -0.5 to -1 and the one at 400 from 0 to 1.
    const Matrix4f stretch = Matrix4f::Scaling(float(size.x) / width, float(size.y) / height, 1) *
                             Matrix4f::Translation((float(size.x) - float(rectangle.left) * 2) / width - 1,
                                                   1 - (float(size.y) - float(rectangle.top) * 2) / height, 0);
    context.pickFrustum = Frustum::FromMatrix(context.viewMatrix * context.projectionMatrix * stretch);
    if (!DrawForPicking(context, &rectangle)) return {};

    std::vector<uint8_t> map(2 * Width * Width);
    if (!pickMap_->Read(std::as_writable_bytes(std::span(map)), 0, 0, Width, 2 * Width)) return {};
    std::vector<Object*> result = std::move(picks.whollyInside);
    // Numbers start at 1, as 0 stands for no object. The upper half of the map tells which have
    // pixels inside, the lower half which have some outside; an object with both is dropped only
    // if wholly is asked for.
    for (uint32_t number = 1; number <= picks.objects.size(); ++number) {
        bool isInside = map[number], isOutside = map[Width * Width + number];
        if (isInside && !(wholly && isOutside)) result.push_back(picks.Find(number));
    }
    return result;
}

} // namespace UI::Gx
