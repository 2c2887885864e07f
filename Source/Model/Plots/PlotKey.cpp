/*
 * Copies and stores the properties that the legends have in common. Copying is one method, but
 * storage is cut into pieces, which each legend calls from its own StreamFields and TreeFields. A
 * piece serves reading and writing alike.
 */
#include "Model/Plots/PlotKey.h"

#include "Model/Base/Project/Project.h"

namespace Model::Plots {

using namespace Core;

void PlotKey::CopyContent(const PlotKey& source) {
    CopyReference(LayerSet, source.LayerSet, GetProject()->FilterSets);
    CopyValues(*this, source, &PlotKey::Title, &PlotKey::TitleSize, &PlotKey::Text, &PlotKey::TextSize,
               &PlotKey::Spacing);
}

void PlotKey::LayerSetField(Base::StreamArchive& archive) {
    archive.Reference(LayerSet, GetProject()->FilterSets);
}

void PlotKey::LayerSetField(Base::TreeArchive& archive) {
    archive.Reference(u"LayerSet"_s, LayerSet, GetProject()->FilterSets);
}

void PlotKey::TitleFields(Base::StreamArchive& archive) {
    archive(Title);
    TextSizeField(archive, TitleSize);
}

void PlotKey::TitleFields(Base::TreeArchive& archive) {
    archive(u"Title"_s, Title);
    TextSizeField(archive, u"TitleSize"_s, TitleSize, 11);
}

void PlotKey::TextFields(Base::StreamArchive& archive) {
    archive(Text);
    float textSize = TextSizeField(archive, TextSize);
    // Streams before FirstWithPoints hold no spacing, so it becomes half the text size that
    // TextSizeField returns: 8 gives 4.
    archive.Since(FirstWithPoints, Spacing, textSize * 0.5f);
}

void PlotKey::TextFields(Base::TreeArchive& archive) {
    archive(u"Text"_s, Text);
    float textSize = TextSizeField(archive, u"TextSize"_s, TextSize, 8);
    // The tree has no field for the spacing. Reading derives it from the text size, and writing
    // must leave the property alone.
    if (archive.IsReading()) Spacing.Load(textSize * 0.5f);
}

} // namespace Model::Plots
