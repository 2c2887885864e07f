/*
 * Keeps a symbol's drawing, tells how much room it takes on a plot, and reads and writes it.
 * SetShapes derives the bounds and the hash from the shapes, and the size methods build on those
 * bounds. Shapes have y upwards but the bounds and all sizes have y downwards, so signs change
 * between the two. Clones share one drawing, which is why a change replaces it and leaves the old
 * one as it was.
 */
#include "Model/Base/Labels/PlotSymbol.h"

#include "Model/Base/Project/CopiesInStep.h"

namespace Model::Base {

using namespace Core;
using Core::Types::Ref;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

// Clone and NotifyPropertyChanged both work from this list. A property left out of it would
// neither be cloned nor reach the other copies.
constexpr std::tuple Values(&PlotSymbol::Name, &PlotSymbol::Scale, &PlotSymbol::VerticalOffset,
                            &PlotSymbol::FixtureApertureWidth, &PlotSymbol::FixtureShowOptics,
                            &PlotSymbol::FixtureShowInstrumentNumber, &PlotSymbol::FixtureInstrumentNumberY,
                            &PlotSymbol::FixtureShowWattage, &PlotSymbol::FixtureWattageY,
                            &PlotSymbol::FixtureTailPosition);

} // namespace

// --- the library ---

static PlotSymbol::Library& TheLibrary() {
    // Created at the first call, so SetLibrary works even while other statics are still being set
    // up.
    static PlotSymbol::Library library;
    return library;
}

void PlotSymbol::SetLibrary(Library library) {
    TheLibrary() = std::move(library);
}

const PlotSymbol* PlotSymbol::FindLibrarySymbol(uint32_t type) {
    // Numbers that symbols had before.
    constexpr struct {
        uint32_t old, current;
    } Renumbered[] = {{21003, 4500}, {22003, 4500}, {22001, 8003}, {22002, 10004}, {23000, 23002}, {25001, 25000}};
    for (auto [old, current] : Renumbered) {
        // The first match ends the search, so a replaced number is not looked up again. Both 21003
        // and 22003 lead to 4500.
        if (type == old) {
            type = current;
            break;
        }
    }
    // Calling an empty std::function would throw, so until a library is set the answer is null.
    return TheLibrary() ? TheLibrary()(type) : nullptr;
}

// --- the drawing ---

void PlotSymbol::SetShapes(Shapes shapes) {
    // The present drawing may belong to clones too, so a new one is filled and then put in its
    // place.
    Ref<Drawing> drawing = new Drawing;
    for (const Shape& shape : shapes) {
        for (const Vector2f& point : shape.Vectors) {
            Vector3f onPlot{point.x, -point.y, 0};
            // A point that isn't finite would spoil the bounds, so it stays out of them, though it
            // is still kept and hashed.
            if (onPlot.IsFinite()) drawing->bounds.Include(onPlot);
        }
        Types::Hash::Value(drawing->hash, uint32_t(shape.Type));
        Types::Hash::AddBytes(drawing->hash, shape.Vectors.GetData(), int64_t(shape.Vectors.AsSpan().size_bytes()));
    }
    // Moved only after the loop, which still reads the shapes.
    drawing->shapes = std::move(shapes);
    drawing_ = drawing;
}

BoundingBox PlotSymbol::GetScaledBounds() const {
    const BoundingBox& bounds = drawing_->bounds;
    BoundingBox scaled;
    if (!bounds.valid) return scaled;
    // An offset upwards lowers y here. Bounds from -0.2 to 0.4 with a scale of 2 and an offset of
    // 0.1 become -0.5 to 0.7.
    Vector3f offset{0, VerticalOffset, 0};
    scaled.Include(bounds.minimum * Scale - offset);
    scaled.Include(bounds.maximum * Scale - offset);
    return scaled;
}

float PlotSymbol::GetScaledHeight(float apertureWidth) const {
    constexpr float gap = 0.02f;
    float height = GetScaledBounds().GetSize().y;
    // A width of 0 on either side leaves the height unscaled and avoids a division by zero. A
    // height of 0.5 drawn for 0.3 becomes 1.0 at an aperture of 0.6, and the gap is added
    // unscaled.
    if (apertureWidth != 0 && FixtureApertureWidth != 0) height *= apertureWidth / FixtureApertureWidth;
    return height + gap;
}

Vector3f PlotSymbol::GetAnnotationAnchor() const {
    BoundingBox bounds = GetScaledBounds();
    switch (FixtureTailPosition) {
    case AnnotationPositions::Below:
        // With y downwards the maximum is the lower edge.
        return {0, bounds.maximum.y + 0.09f, 0};
    case AnnotationPositions::Right:
        return {bounds.maximum.x + 0.2f, 0, 0};
    case AnnotationPositions::Left:
        return {bounds.minimum.x - 0.2f, 0, 0};
    }
    return {};
}

BoundingBox PlotSymbol::GetTransformedBounds(float position, const Matrix4f& matrix) const {
    float y = GetOffsetBelow(position) - VerticalOffset;
    BoundingBox bounds;
    for (const Shape& shape : GetShapes()) {
        for (const Vector2f& point : shape.Vectors) {
            // Each point is transformed, not the corners of the finished box, so a rotation
            // doesn't widen the result. At position 0, scale 1 and a vertical offset of 0.1, a
            // point at 0.3 lands at -0.4, as in GetScaledBounds.
            bounds.Include(Vector3f::TransformBy({Scale * point.x, y - Scale * point.y, 0}, matrix));
        }
    }
    return bounds;
}

// --- copies ---

std::unique_ptr<PlotSymbol> PlotSymbol::Clone(Project* target) const {
    auto copy = std::make_unique<PlotSymbol>(target, type);
    // The same identifier marks the clone as a copy of this symbol.
    copy->SetIdentifier(GetIdentifier());
    copy->libraryIdentifier = libraryIdentifier;
    copy->drawing_ = drawing_;
    std::apply([&](auto... values) { CopyValues(*copy, *this, values...); }, Values);
    return copy;
}

void PlotSymbol::NotifyPropertyChanged(uint32_t property, Change change) {
    bool isOwn = IsOwnProperty(property);
    // The other copies take over the value before the base class hears of the change.
    if (isOwn && CopiesInStep<PlotSymbol>::Concerns(*this, change)) {
        CopiesInStep<PlotSymbol>::Renew(*this, change.undoable, [&](PlotSymbol& copy) {
            std::apply(
                [&](auto... values) {
                    CopiesInStep<PlotSymbol>::TakeOver(copy, *this, property, change.undoable, values...);
                },
                Values);
        });
    }
    Stored::NotifyPropertyChanged(property, change);
    // DrawingChanged passes through this method as well, so IsOwnProperty must not hold for it, or
    // the calls would not end.
    if (isOwn && IsAttached() && property != Name.GetIdentifier()) NotifyPropertyChanged(DrawingChanged, change);
}

// --- storage ---

void PlotSymbol::Shape::StreamFields(StreamArchive& archive) {
    archive(Type);
    archive(Vectors);
}

void PlotSymbol::Shape::TreeFields(TreeArchive& archive) {
    archive(u"Type"_s, Type);
    archive(u"Vectors"_s, Vectors);
}

/// Their symbols had no number at first.
void PlotSymbol::RecogniseRiggingPoint() {
    if (type == 0 && Name.Get().View().starts_with(u"Rigging Point")) type = RiggingPoint;
}

void PlotSymbol::StreamFields(StreamArchive& archive) {
    constexpr uint32_t ownIdentifiers = 2022000003;
    archive(type);
    if (archive.Since(ownIdentifiers)) archive.Identifier(*this);
    archive(Name);
    archive(libraryIdentifier);
    // Without a stored identifier the library's serves instead, so copies from one library symbol
    // still match. It must have been read by now.
    bool takesIdentifier = !archive.Since(ownIdentifiers) && libraryIdentifier.IsValid();
    if (archive.IsReading() && takesIdentifier) SetIdentifier(libraryIdentifier);

    Shapes shapes = GetShapes();
    auto count = uint32_t(shapes.size());
    archive(count);
    // Reading appends, so it counts on a symbol that has no shapes yet. A failed archive ends the
    // loop whatever the count says.
    for (uint32_t i = 0; i < count && !archive.HasFailed(); ++i) {
        if (archive.IsReading()) shapes.emplace_back();
        archive(shapes[i]);
    }

    archive.Since(ownIdentifiers, Scale);
    archive.Since(ownIdentifiers, VerticalOffset);
    archive(FixtureApertureWidth);
    archive(FixtureShowOptics);
    archive(FixtureShowInstrumentNumber);
    archive(FixtureInstrumentNumberY);
    archive(FixtureShowWattage);
    archive(FixtureWattageY);
    archive(FixtureTailPosition);
    if (!archive.IsReading()) return;
    // Bounds and hash aren't stored; this derives them again.
    SetShapes(std::move(shapes));
    // Needs the type and the name, both read above.
    if (!archive.Since(240000005)) RecogniseRiggingPoint();
}

void PlotSymbol::TreeFields(TreeArchive& archive) {
    archive(u"Type"_s, type);
    archive(u"Name"_s, Name);
    archive(u"LibraryIdentifier"_s, libraryIdentifier);
    Shapes shapes = GetShapes();
    archive.Children(u"Shape"_s, uint32_t(shapes.size()), [&](TreeArchive& child, uint32_t index) {
        if (child.IsReading()) shapes.emplace_back();
        shapes[index].TreeFields(child);
    });
    if (archive.IsReading()) {
        // In the oldest files; the later keys win.
        archive(u"FixtureShowInstrumentNumber"_s, FixtureShowInstrumentNumber);
        archive(u"FixtureShowWattage"_s, FixtureShowWattage);
    }
    archive(u"FixtureApertureWidth"_s, FixtureApertureWidth);
    archive.Bool32(u"FixtureShowOptics"_s, FixtureShowOptics);
    archive.Bool32(u"FixtureShowInstrumentNumber_v2"_s, FixtureShowInstrumentNumber);
    archive(u"FixtureInstrumentNumberY"_s, FixtureInstrumentNumberY);
    archive.Bool32(u"FixtureShowWattage_v2"_s, FixtureShowWattage);
    archive(u"FixtureWattageY"_s, FixtureWattageY);
    archive(u"FixtureTailPosition"_s, FixtureTailPosition);
    if (!archive.IsReading()) return;
    // Trees hold no identifier of the symbol's own, so a valid one from the library takes its
    // place.
    if (libraryIdentifier.IsValid()) SetIdentifier(libraryIdentifier);
    SetShapes(std::move(shapes));
    RecogniseRiggingPoint();
}

} // namespace Model::Base
