/*
 * Handles a view of the project on a plot: its changes, copies and storage. The view owns its
 * camera but only refers to a layer set and a style. Movements of the camera and changes of the
 * style are therefore passed on as ContentChanged of the view. Views from old trees have switches
 * of their own, which ReadOldStyle exchanges for a shared style.
 */
#include "Model/Plots/PlotView.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/ProjectVisitor.h"

namespace Model::Base {

void ProjectVisitor::VisitPlotView(Plots::PlotView* view) {
    VisitPlotItem(view);
}

} // namespace Model::Base

namespace Model::Plots {

using namespace Core;

// The camera exists from the start, as copying, storage and notification use it without a check.
PlotView::PlotView(Base::Project* project)
    : PlotItemOf(project, ClassCode)
    , Camera(this, 0x1C0004, std::make_unique<Base::Camera>(project)) {}

void PlotView::NotifyChildChanged(DocumentNode* child, uint32_t property, Base::Change change) {
    PlotItemOf::NotifyChildChanged(child, property, change);
    // Only a new transformation counts as content. Other properties of the camera go no further
    // than the base class.
    if (IsAttached() && child == Camera.GetNode() && property == Camera->Transformation.GetIdentifier()) {
        NotifyPropertyChanged(ContentChanged, change);
    }
}

void PlotView::ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Base::Change change) {
    PlotItemOf::ReferencedNodeChanged(referenced, property, change);
    // The style raises this for anything but its name, so renaming a style leaves its views alone.
    if (IsAttached() && property == PlotStyle::ContentChanged) NotifyPropertyChanged(ContentChanged, change);
}

void PlotView::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlotView(this);
}

void PlotView::CopyContent(const PlotView& source) {
    // Values are copied into the view's own camera; the node itself is not replaced.
    Camera->CopyProperties(*source.Camera.Get(), Base::Object::CopyTypeData | Base::Object::CopyState);
    // Layer set and style are given with the lists of this project, because the source may belong
    // to another one.
    CopyReference(LayerSet, source.LayerSet, GetProject()->FilterSets);
    CopyReference(PlotStyle, source.PlotStyle, GetProject()->PlotStyles);
    CopyValues(*this, source, &PlotView::Title, &PlotView::TitleSize, &PlotView::Type, &PlotView::Grid,
               &PlotView::GridWidth, &PlotView::GridHeight, &PlotView::ShowScale, &PlotView::ScaleSize);
}

void PlotView::StreamFields(Base::StreamArchive& archive) {
    PlotItem::StreamFields(archive);
    archive(Title);
    TextSizeField(archive, TitleSize);
    archive(Type);
    archive(Grid);
    archive(GridWidth);
    archive(GridHeight);
    archive(ShowScale);
    TextSizeField(archive, ScaleSize);
    // The references come after the sizes here but before the grid in the tree, so the two methods
    // cannot share one order.
    archive.Reference(LayerSet, GetProject()->FilterSets);
    archive.Reference(PlotStyle, GetProject()->PlotStyles);
    Base::Camera::OwnedField(archive, Camera);
}

void PlotView::TreeFields(Base::TreeArchive& archive) {
    PlotItem::TreeFields(archive);
    archive(u"Title"_s, Title);
    TextSizeField(archive, u"TitleSize"_s, TitleSize, 11);
    archive(u"Type"_s, Type);
    archive.Reference(u"LayerSet"_s, LayerSet, GetProject()->FilterSets);
    // Older trees have no reference to a style, only the switches that ReadOldStyle reads.
    if (archive.Since(200000000)) {
        archive.Reference(u"PlotStyle"_s, PlotStyle, GetProject()->PlotStyles);
    } else {
        ReadOldStyle(archive);
    }
    archive.Bool32(u"Grid"_s, Grid);
    archive(u"GridWidth"_s, GridWidth);
    archive(u"GridHeight"_s, GridHeight);
    archive.Bool32(u"ShowScale"_s, ShowScale);
    TextSizeField(archive, u"ScaleSize"_s, ScaleSize, 8);
    if (!archive.IsReading()) {
        // The camera is written as a child record and not as a named field, which is why reading
        // searches the children.
        if (!Camera->WriteRecordTree(archive.GetWritingContext(), archive.GetWritableNode())) archive.SetFailed();
        return;
    }
    for (const IO::BlockTree* node : archive.GetNode().GetChildren()) {
        auto camera = Base::Camera::ReadTree(archive.GetReadingContext(), *node, GetProject());
        // A child that yields no camera is passed over, and if none yields one, the camera from
        // the constructor stays. If several do, the last one wins.
        if (camera) Camera.Set(std::move(camera), false);
    }
}

void PlotView::ReadOldStyle(Base::TreeArchive& archive) {
    constexpr struct {
        const char16_t* key;
        bool PlotStyle::FixtureSwitches::*value;
    } Switches[] = {{u"ShowSymbolFocus", &PlotStyle::FixtureSwitches::focus},
                    {u"ShowSymbolSlotFrames", &PlotStyle::FixtureSwitches::slotFrames},
                    {u"ShowSymbolOptics", &PlotStyle::FixtureSwitches::optics},
                    {u"ShowSymbolUnit", &PlotStyle::FixtureSwitches::unit},
                    {u"ShowSymbolWattage", &PlotStyle::FixtureSwitches::wattage},
                    {u"ShowSymbolChannel", &PlotStyle::FixtureSwitches::channel},
                    {u"ShowSymbolPatch", &PlotStyle::FixtureSwitches::patch},
                    {u"ShowSymbolCircuit", &PlotStyle::FixtureSwitches::circuit}};
    PlotStyle::FixtureSwitches switches{};
    for (auto& [key, value] : Switches) {
        // Set before the read, so that a switch counts as on wherever the archive leaves the value
        // untouched.
        switches.*value = true;
        archive.Bool32(String::FromLiteral(key), switches.*value);
    }
    // This can add a style to the project while it is being read. If only ShowSymbolFocus is off,
    // the view gets the first style that differs from all switches on in LightingFixtureFocus
    // alone, or a new one like that.
    PlotStyle.Set(PlotStyle::FindOrCreate(*GetProject(), switches), false);
}

} // namespace Model::Plots
