/*
 * Settles the colours of an object in steps that build on each other. The layer gives the base
 * colours, for paper in plots and for the screen elsewhere. These are then made opaque, and either
 * faded for the pass of plot origins or joined by an emphasis. A filter colour comes last and
 * replaces the fill, so it is not faded.
 */
#include "UI/Gx/Overlays/ViewColors.h"

#include "Core/Types/ColourScience.h"
#include "Model/Base/Fixtures/FrameList.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Layer.h"

namespace UI::Gx {

using Core::Types::Color;

namespace {

/// Towards the white of the paper.
Color Fade(Color color, float strength) {
    // A strength of 1 keeps the colour and 0 gives white; black at 0.4 becomes 153.
    auto fade = [&](uint8_t channel) { return uint8_t((1 - (1 - float(channel) / 255) * strength) * 255 + 0.5f); };
    return {fade(color.red), fade(color.green), fade(color.blue)};
}

/// What the fixture's filters make of white light, for plots of those that show it.
std::optional<Color> GetFilterColor(const Model::Base::Object& object) {
    // Both checks must come before the cast to a lighting fixture below.
    if (object.GetObjectType() != Model::Base::ObjectType::Fixture ||
        static_cast<const Model::Base::Fixture&>(object).GetKind() != Model::Base::Fixture::Kinds::Lighting) {
        return std::nullopt;
    }
    const auto& fixture = static_cast<const Model::Base::LightingFixture&>(object);
    if (!fixture.PlotSymbolColorByFilter || !fixture.SlotFrames) return std::nullopt;
    namespace Science = Core::Types::ColourScience;
    const auto light = fixture.SlotFrames->GetFilterTransmission(Model::Base::FilterColor::DaylightTemperature);
    const auto encoded = Science::XyzToSrgb(Science::AcesCgToXyz(light));
    // Filters can give levels outside 0 to 1, which would not fit into a byte.
    auto convert = [](float level) { return uint8_t(std::clamp(level, 0.0f, 1.0f) * 255 + 0.5f); };
    return Color(convert(encoded.x), convert(encoded.y), convert(encoded.z));
}

} // namespace

ViewColors ViewColors::Get(const RenderingContext& context, const Model::Base::Object& object) {
    bool isPlot = context.view.modelSpace == Model::Base::ModelSpace::Plot;
    ViewColors colors;
    if (const Model::Base::Layer* layer = object.Layer.Get()) {
        colors.line = isPlot ? layer->PaperColor : layer->ScreenColor;
        colors.fill = isPlot ? layer->PaperSolidColor : layer->ScreenColor;
        colors.text = isPlot ? layer->PaperTextColor : layer->ScreenColor;
        if (isPlot) colors.lineWeight = layer->PaperWeight;
    } else {
        // Without a layer, text keeps its default colour, and so does the line in plots.
        if (!isPlot) colors.line = Color::White();
        colors.fill = Color::White();
    }
    for (Color* color : {&colors.line, &colors.fill, &colors.text}) color->alpha = 255; // layers store anything there

    if (context.pass == PassType::PlotOrigins) {
        for (Color* color : {&colors.line, &colors.fill, &colors.text}) {
            *color = Fade(*color, context.palette.plotOriginStrength);
        }
    } else if (context.showsSelection && object.Highlighted) {
        // Highlighting wins over selection when an object has both.
        colors.emphasis = context.palette.highlight;
    } else if (context.showsSelection && object.Selected) {
        colors.emphasis = context.palette.selection;
    }
    colors.textOnFill = colors.text;
    if (const std::optional<Color> filter = isPlot ? GetFilterColor(object) : std::nullopt) {
        colors.fill = *filter;
        // Weighs red, green and blue 3 : 6 : 1 against a brightness of 100. Pure red gives 765,
        // below 1000, and gets white text; pure green gives 1530 and keeps the text colour.
        const bool isDark = 3 * filter->red + 6 * filter->green + filter->blue < 10 * 100;
        if (isDark) colors.textOnFill = Color::White();
    }
    return colors;
}

} // namespace UI::Gx
