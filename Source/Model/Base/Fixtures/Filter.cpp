/*
 * Copies a colour filter, describes it for rendering and stores it as stream or tree. Color is the
 * exact value from which the description and the simpler stored colours are derived. Both formats
 * have an older form with just an sRGB colour, which is converted when read.
 */
#include "Model/Base/Fixtures/Filter.h"

namespace Model::Base {

using namespace Core;

namespace {

/// That of the library's filters. From 2 on they have an exact colour.
constexpr uint32_t LibrarySchemeRevision = 2;
/// The light that wheels and slots are shown with.
constexpr float FrameLightTemperature = 6003;

} // namespace

std::unique_ptr<Filter> Filter::Clone(Project* target) const {
    auto copy = std::make_unique<Filter>(target);
    // Not a property, hence copied apart from the list below, which has to name each property that
    // a copy should keep.
    copy->library = library;
    CopyValues(*copy, *this, &Filter::Make, &Filter::Code, &Filter::Name, &Filter::PartNo, &Filter::Origin,
               &Filter::Color, &Filter::HorizontalFrost, &Filter::VerticalFrost);
    return copy;
}

FrameDescription Filter::GetFrameDescription() const {
    return {.kind = FrameDescription::Kind::Filter,
            .color = Color.Get().GetAcesCg(FrameLightTemperature),
            .horizontalFrost = HorizontalFrost,
            .verticalFrost = VerticalFrost};
}

void Filter::StreamFields(StreamArchive& archive) {
    archive.Identifier(*this);
    library.StreamFields(archive, LibrarySchemeRevision);
    archive(Make);
    archive(Code);
    archive(Name);
    archive(PartNo);
    archive(Origin);
    if (archive.Since(230000006)) {
        archive(Color);
    } else {
        // Older streams hold display levels. Writing converts to them without adapting to the
        // light, and reading takes them as daylight colours.
        Types::Color color = Color.Get().GetUnadaptedColor();
        archive(color);
        if (archive.IsReading()) Color.Load(FilterColor::FromSrgb(color));
    }
    archive(HorizontalFrost);
    archive(VerticalFrost);
}

void Filter::TreeFields(TreeArchive& archive) {
    archive.Identifier(*this);
    library.TreeFields(archive, LibrarySchemeRevision);
    archive(u"Make"_s, Make);
    archive(u"Code"_s, Code);
    archive(u"Name"_s, Name);
    archive(u"PartNo"_s, PartNo);
    archive(u"Origin"_s, Origin);
    FilterColor exact = Color;
    Types::Color color = exact.GetDisplayColor();
    // The display colour counts just for entries of an older scheme. The exact fields come after
    // it and, where present, override it; otherwise the value so far stays.
    if (archive(u"Color"_s, color) && archive.IsReading() && library.schemeRevision < 2) {
        exact = FilterColor::FromSrgb(color);
    }
    archive(u"XyyColor"_s, exact.color);
    archive(u"XyyColorRefTemp"_s, exact.temperature);
    if (archive.IsReading()) Color.Load(exact);
    archive(u"HorizontalFrost"_s, HorizontalFrost);
    archive(u"VerticalFrost"_s, VerticalFrost);
}

} // namespace Model::Base
