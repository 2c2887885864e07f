/*
 * Gives a placed symbol its label, its extent, the lines it hands to a geometry collector, and its
 * two storage encodings. The label gathers its texts from the symbol when asked and keeps none
 * itself, so a changed property shows at the next call; NotifyPropertyChanged raises the
 * appearance changes that go with it. The drawing is optional: without one the extent and the
 * collected geometry are empty. Reading builds a drawing apart and hands it to the symbol once it
 * proves to hold something.
 */
#include "Model/Base/Labels/Symbol.h"

#include "Model/Base/Geometry/GeometryCollector.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using namespace Core;
using Types::String;
using Types::Composite::BoundingBox;
using Types::Composite::Matrix4f;
using Types::Composite::Vector2f;
using Types::Composite::Vector3f;

// --- label ---

SymbolAnnotation::SymbolAnnotation(Symbol* owner)
    : Annotation(owner,
                 {.distance = 1.5f, .distanceFollowsObject = true, .shown = &Plots::PlotStyle::SymbolAnnotations})
    , symbol_(*owner) {}

SymbolAnnotation::LabelLines SymbolAnnotation::GetLabelLines() const {
    LabelLines lines{String::Empty(), {}};
    // Unlike those of fixtures, the drawing itself shows no texts.
    lines.text = symbol_.Unit;
    const String& annotation = symbol_.Annotation;
    // Unit 12 with the annotation Spare gives "12, Spare"; when one of them is empty, the other
    // stands without the comma.
    if (!annotation.IsEmpty()) lines.text = lines.text.IsEmpty() ? annotation : lines.text + u", " + annotation;
    if (symbol_.ShowCoordinate) lines.coordinate = symbol_.GetCoordinateText();
    return lines;
}

Vector3f SymbolAnnotation::GetLabelOffset(PlotView, const Plots::PlotStyle* style) const {
    const PlotSymbol* drawing = symbol_.PlotSymbol.Get();
    if (!drawing) return {};
    // The label starts at the drawing's upper edge as plotted, so both scales count: an edge at
    // 0.4, a symbol scale of 3 and a style scale of 0.5 give 0.6.
    return {0, (style ? style->SymbolScale : 1.0f) * drawing->GetScaledBounds().maximum.y * symbol_.PlotSymbolScale, 0};
}

std::vector<Annotation::Line> SymbolAnnotation::GetLines(PlotView, const Plots::PlotStyle* style,
                                                         const TextMetrics* metrics) const {
    if (style && !style->SymbolAnnotations) return {};
    const float size = GetTextSize(style);
    const LabelLines texts = GetLabelLines();
    std::vector<Line> lines;
    // The height reached so far. The tag goes in first and the text is stacked on it, both centred
    // on half their own height. With a size of 0.2 and a tag 0.3 high, the text's box begins at
    // 0.3 + 0.45 * 0.2 = 0.39; without a tag it begins at 0.
    float base = 0;
    if (!texts.coordinate.IsEmpty()) {
        Vector2f box = MeasureTagText(texts.coordinate, metrics, size);
        lines.push_back({texts.coordinate, Line::Shapes::Tag, {0, box.y / 2}, box, size});
        base = box.y + 0.45f * size;
    }
    if (!texts.text.IsEmpty()) {
        Vector2f box = MeasureText(texts.text, metrics, size);
        lines.push_back({texts.text, Line::Shapes::Rectangle, {0, base + box.y / 2}, box, size});
    }
    return lines;
}

String Symbol::GetCoordinateText() const {
    Vector3f place = Transformation.Get().GetTranslation();
    auto format = [&](float value) { return FormatLength(value, CoordinatePrecision, CoordinateUnit); };
    // Zero and above get a blank after the axis; a negative value has none there and relies on the
    // formatted number for its sign.
    auto signedText = [&](const char16_t* axis, float value) {
        return String::FromLiteral(axis) + (value < 0 ? u"" : u" ") + format(value);
    };
    // The side takes the place of the sign, hence the absolute value. Zero counts as positive: in
    // the stage style, x = -2 reads SR with the length 2, and x = 0 reads SL.
    auto onStage = [&](const char16_t* negative, const char16_t* positive, float value) {
        return String::FromLiteral(value < 0 ? negative : positive) + u" " + format(std::abs(value));
    };
    switch (CoordinateStyle) {
    case CoordinateStyles::XZ:
        return signedText(u"X", place.x) + u" " + signedText(u"Z", place.z);
    case CoordinateStyles::Stage:
        return onStage(u"SR", u"SL", place.x) + u" " + onStage(u"US", u"DS", place.z);
    case CoordinateStyles::House:
        return onStage(u"HL", u"HR", place.x) + u" " + onStage(u"US", u"DS", place.z);
    default:
        return signedText(u"X", place.x) + u" " + signedText(u"Y", place.y) + u" " + signedText(u"Z", place.z);
    }
}

// --- changes ---

void Symbol::NotifyPropertyChanged(uint32_t property, Change change) {
    StoredObject::NotifyPropertyChanged(property, change);
    if (!IsAttached()) return;
    // This enters the same method again with another code, as does the call below. Neither code
    // may pass the test that raises it, or the calls would never end.
    if (property == PlotSymbolScale.GetIdentifier()) NotifyPropertyChanged(AppearanceChanged, change);
    // Goes by the order of the codes: those from 0xC0007 up belong to the label, while the
    // drawing, its scale and the auxiliary values lie below. The code given to a new property
    // therefore decides whether it raises this change.
    if (IsOwnProperty(property) && property >= Annotation.GetIdentifier()) {
        NotifyPropertyChanged(PlotAppearanceChanged, change);
    }
}

std::unique_ptr<Object> Symbol::Clone(Project* target) const {
    auto copy = std::make_unique<Symbol>(target);
    copy->CopyProperties(*this, CopyTypeData | CopyState);
    // The drawing is cloned too, so that the two symbols do not share one node.
    if (PlotSymbol) copy->PlotSymbol.Set(PlotSymbol->Clone(target), false);
    // A property added to the class has to be added to this list as well, or a clone falls back to
    // its default.
    CopyValues(*copy, *this, &Symbol::PlotSymbolScale, &Symbol::AuxiliaryText, &Symbol::AuxiliaryValue1,
               &Symbol::AuxiliaryValue2, &Symbol::Annotation, &Symbol::ShowCoordinate, &Symbol::CoordinatePrecision,
               &Symbol::CoordinateUnit, &Symbol::CoordinateStyle);
    // The copy's label was made by its constructor and refers to the copy. Its properties are
    // taken over rather than the node, whose reference would lead to the old symbol.
    copy->UnitAnnotation->CopyProperties(*UnitAnnotation.Get(), CopyTypeData | CopyState);
    return copy;
}

// --- visitors and geometry ---

void ProjectVisitor::VisitSymbol(Symbol* symbol) {
    VisitObject(symbol);
}

bool Symbol::Accept(ProjectVisitor& visitor) {
    if (!visitor.Passes(*this)) return false;
    visitor.VisitSymbol(this);
    return true;
}

bool Symbol::AcceptChildren(ProjectVisitor& visitor) {
    // The drawing is visited in project scope alone and ahead of the other children, which are
    // visited in either case.
    if (PlotSymbol && visitor.Passes(*this) && visitor.GetScope() == ProjectVisitor::Scope::Project) {
        visitor.VisitPlotSymbol(PlotSymbol.Get());
    }
    return StoredObject::AcceptChildren(visitor);
}

/// The drawing stands upright on each plot, wherever the object is turned to.
BoundingBox Symbol::GetExtent(const ExtentView& view) const {
    if (!PlotSymbol) return {};
    Matrix4f matrix = Base::Annotation::GetLabelPlane(view.view <= PlotView::Section ? view.view : PlotView::Top);
    if (view.view <= PlotView::Section) {
        bool isPlot = view.space == ModelSpace::Plot;
        // The style's scale belongs to plots: a symbol scale of 2 with a style scale of 0.5 gives
        // 1 on a plot and 2 in the model.
        float scale = PlotSymbolScale * (isPlot && view.style ? view.style->SymbolScale : 1.0f);
        matrix = matrix * Matrix4f::Scaling(scale, scale, scale);
        if (isPlot) matrix = matrix * GetArrangement(view.view);
    }
    // Comes after plane and scale, so that the place itself is neither turned nor scaled. Taking
    // the translation alone leaves the object's rotation out.
    matrix = matrix * Matrix4f::Translation(Transformation.Get().GetTranslation()) * view.matrix;
    return PlotSymbol->GetTransformedBounds(0, matrix);
}

void Symbol::CollectGeometry(GeometryCollector& collector) const {
    if (!PlotSymbol) return;
    auto place = [&](Vector2f point) {
        // Lays the flat drawing on the floor, its y running towards negative z. With a drawing
        // scale of 0.01, an offset of 0.1 and a symbol scale of 2, the point (10, 20) lands at
        // (0.2, 0, -0.6).
        return Vector3f{point.x * PlotSymbol->Scale, 0, -PlotSymbol->VerticalOffset - point.y * PlotSymbol->Scale} *
               PlotSymbolScale.Get();
    };
    for (const PlotSymbol::Shape& shape : PlotSymbol->GetShapes()) {
        if (shape.Type != PlotSymbol::Shape::Types::Polyline) continue;
        // Joins neighbours, starting at the second point, so an empty polyline or a single point
        // adds nothing.
        for (uint32_t i = 1; i < shape.Vectors.GetCount(); ++i) {
            collector.AddLine(place(shape.Vectors[i - 1]), place(shape.Vectors[i]));
        }
    }
}

// --- storage ---

void Symbol::StreamFields(StreamArchive& archive) {
    // One sequence serves reading and writing, so the order of these calls is the layout of the
    // record.
    archive(*UnitAnnotation.Get());
    // The record always holds a drawing, if need be an empty one.
    std::unique_ptr<Base::PlotSymbol> drawing;
    if (archive.IsReading() || !PlotSymbol) drawing = std::make_unique<Base::PlotSymbol>(GetProject());
    if (drawing && !archive.IsReading()) {
        drawing->SetIdentifier({});
        drawing->libraryIdentifier = {};
    }
    archive(drawing ? *drawing : *PlotSymbol.Get());
    // Tells a real drawing from the empty one that stands in for none. Type, shapes or a library
    // identifier are enough to count; otherwise PlotSymbol stays as it was.
    bool isDrawn = drawing && (drawing->type || !drawing->GetShapes().empty() || drawing->libraryIdentifier.IsValid());
    if (archive.IsReading() && isDrawn) PlotSymbol.Set(std::move(drawing), false);
    // The numbers do not rise from line to line: a field keeps its position in the record,
    // whichever number it has.
    archive.Since(240000009, PlotSymbolScale);
    archive(Annotation);
    archive.Since(2019000007, ShowCoordinate);
    archive.Since(2019001001, CoordinatePrecision);
    archive.Since(2022000010, CoordinateUnit);
    archive.Since(2020000015, CoordinateStyle);
    archive.Since(240000005, AuxiliaryText);
    archive.Since(2019000016, Location);
    archive.Since(240000005, AuxiliaryValue1);
    archive.Since(240000005, AuxiliaryValue2);
}

void Symbol::TreeFields(TreeArchive& archive) {
    UnitAnnotation->TreeFields(archive, u"UnitAnnotation"_s);
    if (archive.IsReading()) {
        auto drawing = std::make_unique<Base::PlotSymbol>(GetProject());
        bool isDrawn = archive(u"PlotSymbol"_s, *drawing);
        // Older files have it one level deeper.
        const BlockTree* older = isDrawn ? nullptr : archive.GetNode().FindChild(u"Symbol"_s);
        if (older) {
            TreeArchive child(archive.GetReadingContext(), *older, GetProject());
            isDrawn = child(u"PlotSymbol"_s, *drawing);
            // An older node without a drawing in it is an error, whereas having neither form just
            // means a symbol without a drawing.
            if (!isDrawn) archive.SetFailed();
        }
        if (isDrawn) PlotSymbol.Set(std::move(drawing), false);
    } else if (PlotSymbol) {
        // Unlike the stream record, the tree simply leaves the entry out when there is no drawing.
        archive(u"PlotSymbol"_s, *PlotSymbol.Get());
    }
    archive(u"Annotation"_s, Annotation);
}

} // namespace Model::Base
