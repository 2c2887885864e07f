/*
 * Copies and stores the legend of layers by fitting its one switch between the pieces that PlotKey
 * supplies. It also gives visitors their entry point.
 */
#include "Model/Plots/PlotLayerKey.h"

#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

void ProjectVisitor::VisitPlotLayerKey(Plots::PlotLayerKey* key) {
    VisitPlotItem(key);
}

} // namespace Model::Base

namespace Model::Plots {

using namespace Core;

void PlotLayerKey::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlotLayerKey(this);
}

void PlotLayerKey::CopyContent(const PlotLayerKey& source) {
    PlotKey::CopyContent(source);
    ShowSolidColor.Load(source.ShowSolidColor);
}

// The fields carry no names here, so the order of the calls is the format. The switch stands
// between layer set and texts.
void PlotLayerKey::StreamFields(Base::StreamArchive& archive) {
    PlotItem::StreamFields(archive);
    TitleFields(archive);
    LayerSetField(archive);
    archive(ShowSolidColor);
    TextFields(archive);
}

void PlotLayerKey::TreeFields(Base::TreeArchive& archive) {
    PlotItem::TreeFields(archive);
    TitleFields(archive);
    LayerSetField(archive);
    archive.Bool32(u"ShowSolidColor"_s, ShowSolidColor);
    TextFields(archive);
}

} // namespace Model::Plots
