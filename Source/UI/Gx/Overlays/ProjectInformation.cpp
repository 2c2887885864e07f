/*
 * Builds the title in pixels, measured upwards from near the bottom of the picture, and draws it
 * over the view. Draw sets up the projection and passes the left edge on: DrawLogo returns the
 * width it took, and DrawTexts begins to the right of it. Both only fill the buffer, which the
 * renderer then draws and empties. The fonts are kept between pictures and made anew when the
 * scale changes their height.
 */
#include "UI/Gx/Overlays/ProjectInformation.h"

#include "Model/Base/Geometry/ImageStore.h"
#include "Model/Base/Project/Project.h"

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;

namespace {

// Pixels of a picture of 1080 lines.
constexpr float LargeText = 32, SmallText = 16, LineGap = 6, TextBlock = LargeText + LineGap + SmallText;
constexpr float LogoSize = 96;

} // namespace

void ProjectInformation::Draw(RenderCommandEncoder& encoder, const RenderingContext& context,
                              const Model::Base::Project& project) {
    if (!context.view.projectInformation || context.hidesTitle || !context.IsLit()) return;
    const float scale = context.displayScale, bottom = float(context.height) - 5 * scale;
    float left = 15 * scale;
    DrawState state;
    // Puts the origin in the upper left corner with y downwards: in a picture 1920 wide, x = 960
    // becomes 960 * 2 / 1920 - 1 = 0.
    state.projection =
        Matrix4f::Scaling(2 / float(context.width), -2 / float(context.height), 1) * Matrix4f::Translation(-1, 1, 0);
    state.depthWrite = false;
    const auto& logo = project.DrawingLogo.Get();
    if (logo && logo->GetImage()) left += DrawLogo(state, *logo->GetImage(), left, bottom, scale) + 25 * scale;
    // Leaves 100 scaled pixels free on the right. At a width of 1920, a scale of 1 and a logo of
    // 96, left is 136 and 1684 remain.
    DrawTexts(state, project, left, bottom, scale, float(context.width) - left - 100 * scale);
    if (!buffer_.IsEmpty()) renderer_.Render(encoder, buffer_, int32_t(context.output.colors));
}

/// On the bottom, or beside the middle of the texts when it is lower than they are.
float ProjectInformation::DrawLogo(const DrawState& state, const Image& logo, float left, float bottom, float scale) {
    const float limit = std::floor(LogoSize * scale);
    float width = float(logo.GetWidth()), height = float(logo.GetHeight());
    // At least 1, so small logos are not enlarged. At a scale of 1, 192 by 96 is halved to 96 by
    // 48, and the lift is (54 - 48) / 2 = 3.
    const float reduction = std::max({width / limit, height / limit, 1.0f});
    width = std::floor(width / reduction);
    height = std::floor(height / reduction);
    DrawState picture = state;
    picture.picture = &logo;
    picture.blending = PrimitiveBuffer::Blending::Over;
    const float lift = std::max(0.0f, (TextBlock * scale - height) / 2);
    buffer_.AddRectangle(picture, left, bottom - height - lift, width, height);
    return width;
}

void ProjectInformation::DrawTexts(const DrawState& state, const Model::Base::Project& project, float left,
                                   float bottom, float scale, float maximumWidth) {
    const String &name = project.ProjectName, &date = project.ProjectDate, &place = project.ProjectLocation;
    if (name.IsEmpty() && date.IsEmpty() && place.IsEmpty()) return;
    float width = 0;
    auto write = [&](Ref<PrimitiveFont>& font, const String& text, float size, float top) {
        // Rounded to whole pixels, so that the text can be drawn at the font's own size with a
        // scale of 1.
        const auto height = uint32_t(std::max(size * scale + 0.5f, 1.0f));
        if (!font || font->GetHeight() != height) font = PrimitiveFont::Create(height);
        if (!font) return;
        font->DrawText(buffer_, state, text.View(), {left, bottom - top * scale}, 1, maximumWidth);
        width = std::max(width, font->MeasureText(text.View(), 1, maximumWidth));
    };
    write(large_, name, LargeText, TextBlock);
    const bool hasBoth = !date.IsEmpty() && !place.IsEmpty();
    write(small_, date + (hasBoth ? u" " : u"") + place, SmallText, SmallText);
    // The line lies in the gap between the texts, which reaches from 16 to 22 above the bottom. It
    // is 1.35 times as long as the wider text, 270 for 200, but ends at the maximum width.
    buffer_.AddRectangle(state, left, bottom - 20 * scale, std::min(maximumWidth, 1.35f * width), 2 * scale);
}

} // namespace UI::Gx
