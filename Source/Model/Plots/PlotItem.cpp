/*
 * Holds what the plot items have in common: notification, geometry, copying and the fields that
 * begin their records. Changes that show on the page are turned into one `ContentChanged` notice.
 * The stream keeps old layouts by version checks, while the tree has a fixed, older set of fields,
 * from which reading derives the rest.
 */
#include "Model/Plots/PlotItem.h"

#include "Model/Base/ProjectVisitor.h"

namespace Model::Plots {

using namespace Core;

void PlotItem::Detach(bool restoring) {
    Selected.Assign(false);
    ProjectItem::Detach(restoring);
}

void PlotItem::NotifyPropertyChanged(uint32_t property, Base::Change change) {
    ProjectItem::NotifyPropertyChanged(property, change);
    // The inner call comes back here with `ContentChanged`, which lies outside the common range in
    // `IsContent`, so it doesn't raise itself again. A change of structure is reported even while
    // the item is detached.
    if (property == Base::NodeChange::StructureChanged || (IsAttached() && IsContent(property))) {
        NotifyPropertyChanged(ContentChanged, change);
    }
}

bool PlotItem::IsContent(uint32_t property) const {
    const bool isCommon = property > CommonCode && property < ContentChanged;
    // `Selected` lies within the common range but must be left out, or each selection would count
    // as a change of content.
    return (isCommon || IsOwnProperty(property)) && property != Selected.GetIdentifier();
}

void PlotItem::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlotItem(this);
}

void PlotItem::Transform(const Types::Composite::Matrix4f& matrix, bool undoable) {
    auto map = [&](Vector2f point) {
        auto mapped = Types::Composite::Vector3f::TransformBy({point.x, point.y, 1}, matrix);
        return Vector2f(mapped.x, mapped.y);
    };
    Vector2f position = map(Position);
    // The end depends on the old position, so it is mapped before `Position` is set. Doubling an
    // item at (1, 1) of size (2, 1) maps the corners to (2, 2) and (6, 4), so the size becomes (4,
    // 2).
    Vector2f end = map(Position.Get() + Size);
    Base::Document::WriteTransactionLock lock(GetDocument());
    Position.Set(position, undoable);
    Size.Set(end - position, undoable);
}

bool PlotItem::HitTest(Vector2f first, Vector2f second, bool contained) const {
    float line = Border * Point;
    Vector2f start = Position.Get() - Vector2f(line / 2, line / 2);
    Vector2f end = Position.Get() + Size + Vector2f(line, line);
    if (contained) return start.x > first.x && start.y > first.y && end.x < second.x && end.y < second.y;
    // The comparisons are strict, so edges that merely touch don't meet, but a rectangle shrunk to
    // a point inside the item does.
    return end.x > first.x && second.x > start.x && end.y > first.y && second.y > start.y;
}

void PlotItem::CopyCommon(const PlotItem& source) {
    CopyValues(*this, source, &PlotItem::Border, &PlotItem::CornerRadius, &PlotItem::BackgroundColor,
               &PlotItem::TextColor, &PlotItem::ForegroundColor);
}

void PlotItem::StreamFields(Base::StreamArchive& archive) {
    archive(Position);
    archive(Size);
    archive(ZOrder);
    if (archive.Since(2021000003)) {
        archive(Border);
    } else {
        // Older streams know only whether there is a border. One of 2.5 points is written as true
        // and comes back as 1.
        bool hasBorder = Border > 0;
        archive(hasBorder);
        if (archive.IsReading()) Border.Load(hasBorder);
    }
    archive.Since(2021000005, CornerRadius);
    archive(ForegroundColor);
    archive(BackgroundColor);
    // The text takes the border's colour where the stream has none of its own, so
    // `ForegroundColor` must be read first.
    archive.Since(2021000028, TextColor, ForegroundColor.Get());
}

void PlotItem::TreeFields(Base::TreeArchive& archive) {
    archive(u"Position"_s, Position);
    archive(u"Size"_s, Size);
    archive(u"ZOrder"_s, ZOrder);
    bool hasBorder = Border > 0;
    archive.Bool32(u"Border"_s, hasBorder);
    archive(u"ForegroundColor"_s, ForegroundColor);
    archive(u"BackgroundColor"_s, BackgroundColor);
    if (!archive.IsReading()) return;
    Border.Load(hasBorder);
    TextColor.Load(ForegroundColor);
}

// A size of 13 is stored as 13 / 1.3 = 10 for versions before `FirstWithPoints` and multiplied
// back when read; later ones store 13.
float PlotItem::TextSizeField(Base::StreamArchive& archive, DocumentProperty<float>& size) {
    float factor = !archive.Since(FirstWithPoints) ? OldPoint : 1;
    float stored = size / factor;
    archive(stored);
    if (archive.IsReading()) size.Load(stored * factor);
    return stored;
}

float PlotItem::TextSizeField(Base::TreeArchive& archive, const String& key, DocumentProperty<float>& size,
                              float missing) {
    // `missing` is in the old, larger points, as it is scaled like a stored value: 10 gives a size
    // of 13.
    float stored = archive.IsReading() ? missing : size / OldPoint;
    archive(key, stored);
    if (archive.IsReading()) size.Load(stored * OldPoint);
    return stored;
}

} // namespace Model::Plots
