#pragma once

#include "Model/Base/LibraryOrigin.h"
#include "Model/Base/StoredObject.h"
#include "Model/Base/Surfaces/ObjectBody.h"
#include "Model/Base/Trusses/TrussAnnotation.h"
#include "Model/Base/Trusses/TrussShape.h"

namespace Model::Base {

/// A piece of rigging: a section, a corner or a sleeve. Its body follows its parameters while it is part of a project.
class Truss final : public StoredObject<Truss> {
  public:
    static constexpr uint32_t ClassCode = 0xA0000;
    static constexpr auto TreeName = u"Truss";
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitTruss;

    using Types = TrussShape::Types;
    using EndingStyles = TrussShape::EndingStyles;
    using BracingPatterns = TrussShape::BracingPatterns;

    explicit Truss(Project* project)
        : StoredObject(ObjectType::Truss, project, ClassCode) {
        AffectsLight.Load(true);
    }
    /// Of no maker, with sizes that suit the type.
    static std::unique_ptr<Truss> CreateGeneric(Project* project, Types type);

    DocumentProperty<String> Make{this, 0xA0001, String::Empty()}; ///< "Generic" for those that no maker has
    DocumentProperty<String> Name{this, 0xA0002, String::Empty()};
    DocumentProperty<String> Part{this, 0xA0003, String::Empty()}; ///< its number
    DocumentProperty<String> ShortName{this, 0xA0004, String::Empty()};
    DocumentProperty<Types> Type{this, 0xA0005};
    DocumentProperty<EndingStyles> Endings{this, 0xA0006};
    DocumentProperty<BracingPatterns> VerticalBracings{this, 0xA0007};
    DocumentProperty<BracingPatterns> TopBracings{this, 0xA0008};
    DocumentProperty<BracingPatterns> BottomBracings{this, 0xA0009};
    DocumentProperty<float> Weight{this, 0xA000A}; ///< in kilograms
    DocumentProperty<Core::Types::Color> Color{this, 0xA000B, Core::Types::Color(220, 200, 200, 0)};
    // Metres and degrees; the section is measured over its tubes.
    DocumentProperty<float> TubeDiameter{this, 0xA000C, 0.05f};
    DocumentProperty<float> BraceDiameter{this, 0xA000D, 0.02f};
    DocumentProperty<float> SectionWidth{this, 0xA000E, 0.34f};
    DocumentProperty<float> SectionHeight{this, 0xA000F, 0.34f};
    DocumentProperty<float> SectionLength{this, 0xA0010, 2.0f};
    DocumentProperty<float> CircleAngle{this, 0xA0011}; ///< 0 is straight; between the legs of angle pieces
    DocumentProperty<float> CircleDiameter{this, 0xA0012, 6.0f};
    // Of corners, from their middle.
    DocumentProperty<float> CornerNorthLength{this, 0xA0013};
    DocumentProperty<float> CornerEastLength{this, 0xA0014};
    DocumentProperty<float> CornerSouthLength{this, 0xA0015};
    DocumentProperty<float> CornerWestLength{this, 0xA0016};
    DocumentProperty<float> CornerDownLength{this, 0xA0017};
    DocumentProperty<float> CornerUpLength{this, 0xA0018};
    // Braces on a face; 0 for as many as fit.
    DocumentProperty<uint32_t> VerticalBracingCount{this, 0xA0019};
    DocumentProperty<uint32_t> TopBracingCount{this, 0xA001A};
    DocumentProperty<uint32_t> BottomBracingCount{this, 0xA001B};

    DocumentNodeProperty<Base::Body> Body{this, 0xA001C, std::make_unique<Base::Body>(GetProject())};
    MaterialProperty Material{this, 0xA001D};
    DocumentNodeProperty<TrussAnnotation> UnitAnnotation{this, 0xA001E, std::make_unique<TrussAnnotation>(this)};
    // What the label shows besides the unit.
    DocumentProperty<String> Annotation{this, 0xA001F, String::Empty()};
    DocumentProperty<bool> ShowType{this, 0xA0020};
    DocumentProperty<bool> ShowDimensions{this, 0xA0021};
    DocumentProperty<bool> ShowTrimHeight{this, 0xA0022};
    DocumentProperty<LengthRounding> TrimHeightPrecision{this, 0xA0023, LengthRounding::Fine};
    DocumentProperty<LengthUnit> TrimHeightUnit{this, 0xA0024};

    bool editable = false;
    LibraryOrigin library;

    DocumentProperty<float>& GetArmLength(TrussShape::Arm arm);
    String GetDimensionsText() const;
    void BuildGeometry();

    Base::Annotation* GetLabel() const override { return UnitAnnotation.Get(); }
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    bool AcceptChildren(ProjectVisitor& visitor) override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    BoundingBox GetExtent(const ExtentView& view) const override;
    std::vector<ObjectBody> GetBodies() override;
    void CollectGeometry(GeometryCollector& collector) const override { Body->CollectGeometry({}, collector); }

    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);

  private:
    /// What old files store in place of a corner's arms.
    struct LegacyDimensions {
        float length;
        bool asymmetric;
    };
    LegacyDimensions GetLegacyDimensions() const;
    void SetLegacyArms(bool asymmetric);

    TrussShape GetShape() const;
};

} // namespace Model::Base
