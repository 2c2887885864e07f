/*
 * Stores an LED panel, builds its face and cabinet, and describes its pixels to the renderer. The
 * geometry depends on the outer sizes and the bars, while the pixels are a separate record that is
 * worked out from pitch, pixel sizes and brightness. That record is renewed before each build and
 * whenever the brightness changes, and the bodies point to it. Its masks come from a store that
 * the project shares among panels.
 */
#include "Model/Wizards/Panel.h"

#include "Model/Base/Project/Project.h"
#include "Model/Wizards/PanelMasks.h"

namespace Model::Wizards {

using namespace Core;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;

// --- storage ---

void Panel::Fields(FieldList& list) {
    constexpr uint32_t frames = 220000002, schemeRevision = 1;
    // The order of the calls below is that of the stream record, so a new field must not be put in
    // between without a version of its own.
    Base::StreamArchive* stream = list.GetStream();
    if (stream) {
        stream->Since(frames, editable);
        library.StreamFields(*stream, schemeRevision);
    } else {
        (*list.GetTree())(u"Editable"_s, editable);
        library.TreeFields(*list.GetTree(), schemeRevision);
    }
    list(Make);
    list(Name);
    list(Width);
    list.Since(frames, FrameWidth);
    list.Since(frames, RibWidth);
    list(Height);
    list.Since(frames, FrameHeight);
    list.Since(frames, RibHeight);
    list(Depth);
    list(PixelPitch);
    list(PixelWidth);
    list(PixelHeight);
    list.Since(frames, PixelStripGapWidth);
    list.Since(frames, PixelStripGapHeight);
    list(Luminance);
    list(Intensity);
    list(Weight);
    list(Rating);
    list(*Face.Get());
}

void Panel::CopyProperties(const Object& source, uint32_t flags) {
    WizardOf::CopyProperties(source, flags);
    // The cast below is valid only for a source of the same class.
    if (source.GetClassCode() != ClassCode || !(flags & CopyTypeData)) return;
    const auto& panel = static_cast<const Panel&>(source);
    editable = panel.editable;
    library = panel.library;
}

// --- pixels ---

Panel::Grid Panel::GetGrid() const {
    // The defaults give 0.4 / 0.0111 = 36.04, so 36 cells, and a quotient of 35.9995 also counts
    // as 36. The upper limit keeps the conversion to an integer in range. With a pitch of 0 the
    // quotient is infinite or no number, but the test of the pitch turns it into 0.
    auto count = [&](float size) {
        // An exact multiple of the pitch may be a little less by rounding.
        constexpr float tolerance = 0.001f, most = 1e6f;
        const float cells = size / PixelPitch + tolerance;
        return PixelPitch > 0 && cells >= 1 ? int32_t(std::min(cells, most)) : 0;
    };
    return {count(Width), count(Height)};
}

// Needs a project, which owns the masks. Columns and rows are cells per metre here, so a size
// times them is a fraction of a cell. With the defaults, 36 / 0.4 = 90 per metre, and pixels of
// 0.005 by 0.0025 cover 0.45 by 0.225 of a cell.
void Panel::UpdatePixels() {
    const Grid grid = GetGrid();
    // Without any pixels there is nothing for them to be a part of.
    const float columns = Width != 0 ? float(grid.columns) / Width : 0;
    const float rows = Height != 0 ? float(grid.rows) / Height : 0;
    const float pixelWidth = PixelWidth * columns, pixelHeight = PixelHeight * rows;
    // The luminance is that of the whole panel, so small pixels shine the more.
    constexpr float leastPart = 1 / 16384.0f;
    // The lower limit avoids a division by 0 for pixels without a size. The defaults light 0.101
    // of a cell, which raises a luminance of 5000 to about 49400.
    const float litPart = std::max(leastPart, pixelWidth * pixelHeight);
    const bool hasGaps = PixelStripGapWidth > 0 || PixelStripGapHeight > 0, hasPixels = columns > 0 && rows > 0;
    PanelMasks& masks = GetProject()->GetPanelMasks();
    using enum PanelMasks::Kinds;
    pixels_ = {.cell = hasPixels ? Vector2f{1 / columns, 1 / rows} : Vector2f(),
               .luminance = Intensity * Luminance / litPart,
               .size = {Width, Height},
               .meanLuminance = hasPixels ? Intensity * Luminance : 0,
               .mask = masks.Get(Pixel, pixelWidth, pixelHeight),
               .strips =
                   hasGaps ? masks.Get(StripGaps, PixelStripGapWidth * columns, PixelStripGapHeight * rows) : nullptr};
}

// Brightness is only stored and does not shape the panel, so the pixels are renewed here, before
// the base class passes on the change. The nested call reports the new appearance and ends there,
// as its property is neither of the two.
void Panel::NotifyPropertyChanged(uint32_t property, Base::Change change) {
    const bool isLight = property == Luminance.GetIdentifier() || property == Intensity.GetIdentifier();
    if (isLight && IsAttached()) UpdatePixels();
    WizardOf::NotifyPropertyChanged(property, change);
    if (isLight && IsAttached()) NotifyPropertyChanged(AppearanceChanged, change);
}

std::vector<Base::ObjectBody> Panel::GetBodies() {
    // Static because the body keeps a pointer to it.
    static constexpr Core::Types::Color faceColor(41, 41, 41);
    std::vector<Base::ObjectBody> bodies = WizardOf::GetBodies();
    // Relies on the face being the first body. The body points into this panel and must not be
    // used after it is gone.
    bodies[0].color = &faceColor;
    bodies[0].roughness = 0.2f;
    bodies[0].pixels = &pixels_;
    return bodies;
}

// --- geometry ---

void Panel::BuildBody() {
    // Comes first so that the pixels already fit the new sizes when the body is built.
    if (GetProject()) UpdatePixels();
    WizardOf::BuildBody();
}

Matrix4f Panel::GetDefaultMaterialMapping(const Base::Material& material) const {
    return WizardOf::GetDefaultMaterialMapping(material) * Matrix4f::Translation(-Width / 2, -Height / 2, 0);
}

// The pixel sizes are left out, so panels that differ only in their pixels have equal keys.
void Panel::AddShape(Base::GeometryKey& key) const {
    for (const auto* size : {&Width, &FrameWidth, &RibWidth, &Height, &FrameHeight, &RibHeight, &Depth})
        size->AddTo(key);
}

void Panel::Build(BodyModelBuilder& builder, const WizardPart& part) const {
    if (&part == Face.Get()) {
        constexpr float distance = 0.002f; // before the cabinet
        // On the same plane as the cabinet's front, the two surfaces would flicker.
        const float x = Width / 2, y = Height / 2, z = Depth / 2 + distance;
        builder.AddQuad({{-x, -y, z}, {-x, y, z}, {x, y, z}, {x, -y, z}},
                        {{0, 0}, {0, Height}, {Width, Height}, {Width, 0}});
    } else {
        BuildCabinet(builder);
    }
    builder.RefineEdges(0.1f, false);
}

// The horizontal frame bars span the whole width, and the vertical ones fit between them, so that
// they don't overlap.
void Panel::BuildCabinet(BodyModelBuilder& builder) const {
    auto addBar = [&](float x, float y, float width, float height) {
        BodyModelBuilder::TransformationScope scope(builder, Matrix4f::Translation(x, y, 0));
        builder.AddBox({width, height, Depth});
    };
    const float frameWidth = FrameWidth, frameHeight = FrameHeight, ribWidth = RibWidth, ribHeight = RibHeight;
    if (frameWidth == 0 && frameHeight == 0 && ribWidth == 0 && ribHeight == 0) return addBar(0, 0, Width, Height);

    const float innerWidth = Width - 2 * frameWidth, innerHeight = Height - 2 * frameHeight;
    for (float side : {1.0f, -1.0f}) {
        if (frameHeight > 0) addBar(0, side * (Height - frameHeight) / 2, Width, frameHeight);
        if (frameWidth > 0) addBar(side * (Width - frameWidth) / 2, 0, frameWidth, innerHeight);
    }
    if (ribWidth > 0) addBar(0, 0, ribWidth, innerHeight);
    if (!(ribHeight > 0)) return;
    if (ribWidth == 0) return addBar(0, 0, innerWidth, ribHeight);
    // The vertical rib splits the horizontal one in two. With a width of 0.4, a frame of 0.02 and
    // a rib of 0.04, each half is 0.16 long and centred at 0.1 from the middle, so it reaches from
    // 0.02 to 0.18, where the frame begins.
    const float length = (innerWidth - ribWidth) / 2;
    for (float side : {1.0f, -1.0f}) addBar(side * (ribWidth + length) / 2, 0, length, ribHeight);
}

} // namespace Model::Wizards
