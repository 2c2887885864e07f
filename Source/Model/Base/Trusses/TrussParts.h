#pragma once

#include "Model/Base/Geometry/BodyModelBuilder.h"
#include "Model/Base/Trusses/TrussShape.h"

namespace Model::Base {

/// What all kinds of truss are made of: chords are the main tubes, braces the thin ones between them.
class TrussParts {
  public:
    TrussParts(const TrussShape& shape, BodyModelBuilder& builder)
        : shape_(shape)
        , builder_(builder) {}

  protected:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Tube = BodyModelBuilder::Tube;

    // From the middle of the section to the axis of a chord.
    float GetHalfWidth() const { return (shape_.width - shape_.tubeDiameter) / 2; }
    float GetHalfHeight() const { return (shape_.height - shape_.tubeDiameter) / 2; }
    /// From the end of a chord to that of the bracing.
    float GetBracingInset() const { return shape_.tubeDiameter + shape_.braceDiameter; }
    /// From the end of a chord to the axis of the last brace.
    float GetBraceInset() const { return shape_.tubeDiameter + shape_.braceDiameter / 2; }
    float GetEndFrameInset() const;

    /// Open and without drawn rims.
    Tube MakeBrace(const Vector3f& start, const Vector3f& end) const;
    void AddBrace(const Vector3f& start, const Vector3f& end) { builder_.AddShapeBetweenPoints(MakeBrace(start, end)); }
    /// Between the ends of four chords, which run counter-clockwise as seen from outside.
    void AddEndFrame(const Vector3f (&chordEnds)[4], const Vector3f& outward);

    const TrussShape& shape_;
    BodyModelBuilder& builder_;

  private:
    void AddBars(const Vector3f (&corners)[4]);
};

} // namespace Model::Base
