#pragma once

#include "Model/Base/Object.h"

#include <array>

namespace Model::Base {

/// Measures texts in the font of the view that is drawn.
class TextMetrics {
  public:
    virtual ~TextMetrics() = default;
    /// At text size 1.
    virtual float MeasureWidth(const Core::Types::String& text) const = 0;
};

/// What sets the labels of one class of objects apart.
struct LabelKind {
    /// Room around the text, in parts of the text's size.
    Core::Types::Composite::Vector2f margin{0.23f, 0.11f};
    /// How far from its object the label is drawn, unless that follows from the object.
    float distance = 0;
    bool distanceFollowsObject = false;
    /// The plot style's switch for these labels; null for ObjectAnnotations.
    DocumentProperty<bool> Plots::PlotStyle::*shown = nullptr;
};

/// The label that an object carries on plots. It belongs to the object, takes over its layer and its place, and has
/// placements of its own on the plots. An object gets one with a property and an override:
///
///     DocumentNodeProperty<Annotation> UnitAnnotation{this, 0x20002, std::make_unique<Annotation>(this)};
///     Annotation* GetLabel() const override { return UnitAnnotation.Get(); }
///
/// As it stands, it shows the object's unit in a rectangle. Classes with other texts or shapes override that.
class Annotation : public Object {
  public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t ClassCode = 0x3B0000;
    enum class Styles : uint32_t { Transparent, Opaque };

    explicit Annotation(Object* owner, const LabelKind& kind = {});

    /// Set while attached; through it the label hears of its owner's changes.
    DocumentNodeReferenceProperty<Object> AnnotatedObject{this, 0x3B0001};
    DocumentProperty<bool> Visible{this, 0x3B0002, true};
    DocumentProperty<Styles> Style{this, 0x3B0003, Styles::Transparent};

    Object* GetOwner() const { return owner_; }
    const LabelKind& GetKind() const { return kind_; }

    virtual String GetText() const { return owner_->Unit; }
    /// Moves the label before GetLabelPlane turns it.
    virtual Vector3f GetLabelOffset(PlotView view, const Plots::PlotStyle* style) const { return {}; }
    /// Turns the label with its owner.
    virtual Matrix4f GetRotation(PlotView view) const;
    /// Turns the owner's plot placement, where the label is anchored.
    virtual Matrix4f GetAnchorRotation(PlotView view) const { return GetRotation(view); }
    /// One text of the label with its frame, in the label's plane. There y runs down the page.
    struct Line {
        enum class Shapes { Text, Rectangle, Tag, Circle };
        String text;
        Shapes shape;
        Vector2f center, size;
        float textSize;
    };
    /// None when the style hides the label; without a style everything is shown.
    virtual std::vector<Line> GetLines(PlotView view, const Plots::PlotStyle* style, const TextMetrics* metrics) const;
    /// The matrix takes the label's plane to the view.
    BoundingBox GetLabelExtent(const ExtentView& view, const Matrix4f& labelMatrix) const;

    /// From the label's plane to the scene, as the plot of that view shows it, with or without the label's own
    /// placement.
    Matrix4f GetLabelMatrix(PlotView view, const Plots::PlotStyle* style, bool isAdjusted = true) const;
    /// Turns the label's plane into that of a plot.
    static Matrix4f GetLabelPlane(PlotView view);
    static float GetTextSize(const Plots::PlotStyle* style);

    // Width and height of the frame around a text.
    Vector2f MeasureText(const String& text, const TextMetrics* metrics, float size) const;
    Vector2f MeasureTagText(const String& text, const TextMetrics* metrics, float size) const; ///< with pointed ends
    Vector2f MeasureCircleText(const String& text, const TextMetrics* metrics, float size) const;

    void Attach(DocumentNode* parent, bool restoring, bool silent) override;
    void NotifyPropertyChanged(uint32_t property, Change change) override;
    void ReferencedNodeChanged(DocumentNode* referenced, uint32_t property, Change change) override;
    bool Accept(ProjectVisitor& visitor) override;
    void CopyProperties(const Object& source, uint32_t flags) override;
    void Transform(Placement placement, const Matrix4f& matrix, TransformMode mode, bool undoable) override;
    void ResetPlotTransformation(Placement placement, bool undoable) override;
    /// Empty but on plots.
    BoundingBox GetExtent(const ExtentView& view) const override;

    // A label is stored within its owner's record: archive(*UnitAnnotation.Get()).
    void StreamFields(StreamArchive& archive);
    /// The plot placements, under keys that begin with the prefix.
    void TreeFields(TreeArchive& archive, const String& prefix);

  private:
    void FollowOwner(uint32_t property);
    void StayWithOwner(Change change);

    Object* const owner_;
    const LabelKind kind_;
    /// How it was last turned with its owner, on each plot.
    std::array<Matrix4f, 3> rotations_;
};

} // namespace Model::Base
