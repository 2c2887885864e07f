#pragma once

#include "Model/Base/Labels/MeasureAnnotation.h"
#include "Model/Base/Labels/MeasureHandle.h"
#include "Model/Base/StoredObject.h"

namespace Model::Base {

/// Shows a distance, an angle, a line, a ruler or a run of cable. There are always at least two handles and one unit
/// label.
class Measure final : public StoredObject<Measure> {
  public:
    static constexpr uint32_t ClassCode = 0x390000;
    static constexpr auto TreeName = u"Measure";
    static constexpr auto VisitorOperation = &ProjectVisitor::VisitMeasure;
    static constexpr uint32_t HandlesMoved = 0x39F001;

    /// An angle has its vertex at the measure's own place.
    enum class Types : int32_t { None = 0, Distance = 10, Angle = 30, Line = 40, Ruler = 50, Cable = 60 };
    enum class LineStyles : uint32_t { Solid = 0, ShortDashes = 10, MediumDashes = 11, LongDashes = 12, Mixed = 13 };
    enum class Alignments : uint32_t { Left = 1, Centre = 2, Right = 3 };

    explicit Measure(Project* project, Types type = Types::None);

    DocumentNodeList<MeasureHandle> Handles{this, 0x390001};
    /// One for each segment from a handle to the next.
    DocumentNodeList<MeasureAnnotation> UnitAnnotations{this, 0x390002};
    DocumentProperty<bool> ShowCableType{this, 0x390003, true};
    DocumentNodeProperty<MeasureAnnotation> StartAnnotation{
        this, 0x390004, std::make_unique<MeasureAnnotation>(this, MeasureAnnotation::Roles::Start)};
    DocumentNodeProperty<MeasureAnnotation> EndAnnotation{
        this, 0x390005, std::make_unique<MeasureAnnotation>(this, MeasureAnnotation::Roles::End)};
    DocumentProperty<LengthRounding> Precision{this, 0x390006, LengthRounding::Fine};
    DocumentProperty<Object::LengthUnit> LengthUnit{this, 0x390007, Object::LengthUnit::Measurements};
    DocumentProperty<LineStyles> LineStyle{this, 0x390008, LineStyles::MediumDashes};
    /// Each segment of a distance shows the length from the first handle on.
    DocumentProperty<bool> Cumulative{this, 0x390009, false};
    DocumentProperty<float> SegmentLength{this, 0x39000A, 1.0f}; ///< between the ticks of a ruler, in metres
    DocumentProperty<Alignments> Alignment{this, 0x39000B, Alignments::Left};
    DocumentProperty<String> CableType{this, 0x39000C, String::Empty()};
    DocumentProperty<float> CableExtra{this, 0x39000D, 0.0f}; ///< metres
    /// Cables come in multiples of this length; 0 for any length.
    DocumentProperty<float> CableRounding;
    DocumentProperty<String> CableStart{this, 0x39000F, String::Empty()};
    DocumentProperty<String> CableEnd{this, 0x390010, String::Empty()};

    Types type;

    /// Along the handles between two of them, and what a cable has in addition.
    float GetLength(uint32_t first, uint32_t last) const;
    float GetCableLength() const;

    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void NotifyChildChanged(DocumentNode* child, uint32_t property, Change change) override;
    void SetSelected(bool selected, bool withLabel = false) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    bool AcceptChildren(ProjectVisitor& visitor) override;
    void ForEachPart(const std::function<void(Object*)>& visit) const override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    BoundingBox GetExtent(const ExtentView& view) const override;

    bool CanWriteStream(const ProjectSerializationContext& context) const override;
    /// The type stands before what all objects share.
    void ObjectFields(StreamArchive& archive);
    using StoredObject::ObjectFields;
    void StreamFields(StreamArchive& archive);
    void TreeFields(TreeArchive& archive);
    void FinishReading() { PassLayerOn(); }

  private:
    void PassLayerOn();
};

} // namespace Model::Base
