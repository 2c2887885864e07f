/*
 * Holds what straight trusses and corners share: plain braces and the frame that closes the end of
 * a rectangular arm. AddEndFrame moves the four chord ends inwards by GetEndFrameInset and then,
 * by the shape's ending style, lays crossed braces, a ring of tubes or the bars and plates of
 * AddBars between them.
 */
#include "Model/Base/Trusses/TrussParts.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using enum TrussShape::EndingStyles;

TrussParts::Tube TrussParts::MakeBrace(const Vector3f& start, const Vector3f& end) const {
    return {.start = start,
            .end = end,
            .startDiameter = shape_.braceDiameter,
            .endDiameter = shape_.braceDiameter,
            .startCap = false,
            .endCap = false,
            .startRim = false,
            .endRim = false};
}

float TrussParts::GetEndFrameInset() const {
    if (shape_.endings == TubeFrame) return shape_.tubeDiameter;
    // The bars are one brace diameter deep, so half of that brings their outer faces level with
    // the chord ends. The styles from BarFrame to AllEdgePlates have to stay together in the enum.
    if (shape_.endings >= BarFrame && shape_.endings <= AllEdgePlates) return shape_.braceDiameter / 2;
    return GetBraceInset();
}

void TrussParts::AddEndFrame(const Vector3f (&chordEnds)[4], const Vector3f& outward) {
    Vector3f corners[4];
    for (int k = 0; k < 4; ++k) corners[k] = chordEnds[k] - outward * GetEndFrameInset();
    if (shape_.endings == CrossBraces) {
        AddBrace(corners[0], corners[2]);
        AddBrace(corners[1], corners[3]);
    } else if (shape_.endings >= BarFrame && shape_.endings <= AllEdgePlates) {
        AddBars(corners);
    } else {
        for (int k = 0; k < 4; ++k) {
            Tube tube = MakeBrace(corners[k], corners[(k + 1) % 4]);
            if (shape_.endings == TubeFrame) tube.startDiameter = tube.endDiameter = shape_.tubeDiameter;
            builder_.AddShapeBetweenPoints(tube);
        }
    }
}

void TrussParts::AddBars(const Vector3f (&corners)[4]) {
    constexpr float plateThickness = 0.003f, plateSize = 0.15f; // of the section
    const float bar = shape_.braceDiameter;
    for (int k = 0; k < 4; ++k) {
        // Along the edge, into the frame, out of the truss.
        Vector3f edge = corners[(k + 1) % 4] - corners[k];
        Vector3f along = edge.Normalized(), inward = (corners[(k + 3) % 4] - corners[k]).Normalized();
        // Depends on the corners running counter-clockwise as seen from outside. The other way
        // round it would point into the truss and put the plates on the inner faces of the bars.
        Vector3f outward = Cross(along, inward);
        auto addBox = [&](const Vector3f& centre, const Vector3f& size) {
            Matrix4f frame = Matrix4f::Translation(centre);
            for (auto [row, axis] : {std::pair{0, along}, {4, inward}, {8, outward}}) {
                frame[row] = axis.x, frame[row + 1] = axis.y, frame[row + 2] = axis.z;
            }
            BodyModelBuilder::TransformationScope scope(builder_, frame);
            builder_.AddBox(size);
        };
        // With bars 0.02 deep a plate moves out by 0.0085, and half its thickness brings its outer
        // face to 0.01, level with that of the bar.
        const Vector3f middle = corners[k] + edge * 0.5f, flush = outward * ((bar - plateThickness) / 2);
        const float length = edge.GetLength();
        auto addPlate = [&](float size) {
            addBox(middle + inward * (size / 2) + flush, {length, size, plateThickness});
        };

        if (shape_.endings == BarFrame) {
            addBox(middle, {length, 0.8f * shape_.tubeDiameter, bar});
            continue;
        }
        addBox(middle - inward * (bar / 2), {length, shape_.tubeDiameter / 2, bar});
        // The first edge is an upper or lower one on level arms, so the odd edges are the sides.
        const bool isSide = k % 2;
        if (shape_.endings == CornerPlates) {
            float size = plateSize * std::min(shape_.width, shape_.height);
            addBox(corners[k] + (along + inward) * (size / 2) + flush, {size, size, plateThickness});
        } else if (shape_.endings == AllEdgePlates || (shape_.endings == TopBottomPlates && !isSide)) {
            addPlate(plateSize * shape_.height);
        } else if (shape_.endings == SidePlates && isSide) {
            addPlate(plateSize * shape_.width);
        }
    }
}

} // namespace Model::Base
