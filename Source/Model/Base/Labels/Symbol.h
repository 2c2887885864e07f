#pragma once

#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/Labels/PlotSymbol.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/StoredObject.h"

namespace Model::Base {

class Symbol;

/// The label of a placed symbol: its texts, and below them where it stands.
class SymbolAnnotation final : public Annotation {
  public:
    explicit SymbolAnnotation(Symbol* owner);

    struct LabelLines {
        String text;       ///< empty for none
        String coordinate; ///< null for none
    };
    LabelLines GetLabelLines() const;

    String GetText() const override { return GetLabelLines().text; }
    Vector3f GetLabelOffset(PlotView view, const Plots::PlotStyle* style) const override;
    Matrix4f GetRotation(PlotView) const override { return {}; }
    std::vector<Line> GetLines(PlotView view, const Plots::PlotStyle* style, const TextMetrics* metrics) const override;

  private:
    const Symbol& symbol_;
};

/// A plot symbol that stands for itself at a place in the scene.
class Symbol final : public StoredObject<Symbol> {
  public:
    static constexpr uint32_t ClassCode = 0xC0000;
    static constexpr auto TreeName = u"Symbol";
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitSymbol;

    /// How the label tells the place; the last two as they are called on stage and in the house.
    enum class CoordinateStyles : uint32_t { XYZ, XZ, Stage, House };

    explicit Symbol(Project* project)
        : StoredObject(ObjectType::Symbol, project, ClassCode) {}

    DocumentNodeProperty<Base::PlotSymbol> PlotSymbol{this, 0xC0001};
    DocumentProperty<float> PlotSymbolScale{this, 0xC0002, 1.0f};
    // Kept for whoever stored them.
    DocumentProperty<String> AuxiliaryText{this, 0xC0004, String::Empty()};
    DocumentProperty<float> AuxiliaryValue1{this, 0xC0005, 0.0f};
    DocumentProperty<float> AuxiliaryValue2{this, 0xC0006, 0.0f};
    DocumentNodeProperty<SymbolAnnotation> UnitAnnotation{this, 0xC000A, std::make_unique<SymbolAnnotation>(this)};
    DocumentProperty<String> Annotation{this, 0xC0007, String::Empty()};
    DocumentProperty<bool> ShowCoordinate{this, 0xC0008, false};
    DocumentProperty<LengthRounding> CoordinatePrecision{this, 0xC0009, LengthRounding::Fine};
    // With the code of the label: nothing finds a property by its code alone.
    DocumentProperty<LengthUnit> CoordinateUnit{this, 0xC000A, LengthUnit::Measurements};
    DocumentProperty<CoordinateStyles> CoordinateStyle{this, 0xC000B, CoordinateStyles::XZ};

    String GetCoordinateText() const;

    Base::Annotation* GetLabel() const override { return UnitAnnotation.Get(); }
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    bool Accept(ProjectVisitor& visitor) override;
    bool AcceptChildren(ProjectVisitor& visitor) override;
    BoundingBox GetExtent(const ExtentView& view) const override;
    void CollectGeometry(GeometryCollector& collector) const override;

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
};

} // namespace Model::Base
