/*
 * Writes up to two right-aligned lines into a live view: the frame rate with the level of detail,
 * and a warning about what was left out. Draw collects the texts in a buffer and renders them
 * together, if there are any. With showsStatistics the rate appears whatever the project says, and
 * the warning is dropped.
 */
#include "UI/Gx/StatusTexts.h"

#include "Core/Translation.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Live/Haze.h"
#include "UI/Gx/Passes/Passes.h"

namespace UI::Gx {

using Core::operator""_s;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;

namespace {

String GetFrameRateText(const LiveRenderer& live) {
    // Rounds to the nearest: a factor of 1 reads as 50, one of 0.75 as 38.
    auto getDetail = [](float factor) { return uint32_t(factor * 50 + 0.5f); };
    String text = u"{0} fps, {1} / {2} det"_s;
    text.Arg(live.GetFrameRate().Get());
    text.Arg(getDetail(live.GetResolution().GetFactor()));
    text.Arg(getDetail(live.GetResolution().GetMaximum()));
    return text;
}

/// Null when all is drawn.
String GetWarning(const RenderingContext& context, const ProjectRenderer& scene) {
    VolumetricParameters parameters;
    bool hasTooMuchSmoke;
    // Called for the flag alone; the parameters are thrown away.
    FindHaze(scene.GetSmokes(), context.cameraPosition, context.cameraDirection, parameters, &hasTooMuchSmoke);
    String phrase;
    if (hasTooMuchSmoke) {
        phrase = u"TooManySmokeObjects"_s;
    } else if (scene.GetReflectionPlanes().size() > MaximumMirrorCount) {
        // Lighting follows one filter for all views, so a view with another layer set is told. Of
        // several reasons only the first is shown.
        phrase = u"TooManyReflectionPlanes"_s;
    } else if (scene.GetLightFilter() != context.view.layerSet) {
        phrase = u"TooManyLiveFilters"_s;
    }
    return phrase.IsNull() ? phrase : Core::Translate(u"Navigator"_s, phrase);
}

} // namespace

void StatusTexts::Draw(RenderCommandEncoder& encoder, const RenderingContext& context, const ProjectRenderer& scene,
                       const LiveRenderer& live) {
    const float scale = context.displayScale;
    const auto height = uint32_t(14 * scale);
    PrimitiveBuffer::DrawState state;
    // From pixels with y downwards to clip space: the upper left corner comes to (-1, 1), and z =
    // 0 to a depth of 0.5.
    state.projection = Matrix4f::Scaling(2 / float(context.width), -2 / float(context.height), -0.5f) *
                       Matrix4f::Translation(-1, 1, 0.5f);
    state.color = context.showsStatistics ? Core::Types::Color{0, 255, 155} : context.palette.statusText;
    auto write = [&](const String& text, float top) {
        if (text.IsEmpty()) return;
        // The height is cut to whole pixels, 17 at a scale of 1.25. If no font can be made the
        // text is left out, and the next one tries again.
        if (!font_ || font_->GetHeight() != height) font_ = PrimitiveFont::Create(height);
        if (!font_) return;
        font_->DrawRightAlignedText(buffer_, state, text.View(), {float(context.width) - 5 * scale, top * scale}, 1);
    };
    const bool showsRate = context.showsStatistics || scene.GetProject().RenderingSettings->QualityInformation;
    if (showsRate) write(GetFrameRateText(live), 5);
    if (!context.showsStatistics) write(GetWarning(context, scene), 20);
    if (!buffer_.IsEmpty()) renderer_.Render(encoder, buffer_, int32_t(context.output.colors));
}

} // namespace UI::Gx
