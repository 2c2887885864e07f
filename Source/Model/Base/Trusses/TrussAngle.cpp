#include "Model/Base/Trusses/TrussGeometry.h"
#include "Model/Base/Trusses/TrussParts.h"

namespace Model::Base {

using Core::Types::Degree;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// From the end of a leg to the mitre.
struct Diagonal {
    int leg, from, to;
};
constexpr Diagonal TriangularDiagonals[] = {{0, 2, 0}, {1, 2, 0}, {0, 0, 1}, {1, 1, 1}, {0, 2, 1}, {1, 2, 1}};
constexpr Diagonal RectangularDiagonals[] = {{0, 3, 0}, {1, 2, 0}, {0, 0, 1}, {0, 3, 2}, {1, 1, 1}, {1, 2, 2}};

class Angle final : TrussParts {
  public:
    using TrussParts::TrussParts;
    void Build();
};

void Angle::Build() {
    const bool isTriangular = shape_.type == TrussShape::Types::TriangularAngle;
    const int chords = isTriangular ? 3 : 4;
    const float halfWidth = GetHalfWidth(), halfHeight = GetHalfHeight();

    // Half of what is missing to a straight piece. Only legs that are long anyway meet at a sharper angle.
    const float sharpest = std::max(80.0f, std::atan2(0.9f * shape_.length, std::max(shape_.width, 0.0f)) / Degree);
    const float wanted = shape_.circleAngle == 0 ? 0 : (180 - shape_.circleAngle) / 2;
    const float bend = std::clamp(wanted, -sharpest, sharpest);
    const float slope = std::tan(bend * Degree); // the legs meet in the plane x = slope * z
    // Too short ones are longer, so that the inner chords keep a tenth of their length.
    const float length = std::max(shape_.length, shape_.width * slope / 0.9f) - shape_.width / 2 * slope;

    // The first leg runs along X, the second is the same one turned about Y.
    struct Leg {
        Matrix4f turn;
        Vector3f direction, ends[4], insets[4];
    } legs[2];
    legs[1].turn = Matrix4f::RotationY((2 * bend - 180) * Degree);
    const Vector3f section[] = {{0, halfHeight, -halfWidth},
                                {0, halfHeight, halfWidth},
                                {0, -halfHeight, isTriangular ? 0 : halfWidth},
                                {0, -halfHeight, -halfWidth}};
    Vector3f mitre[4];
    for (int k = 0; k < chords; ++k) mitre[k] = section[k] + Vector3f{section[k].z * slope, 0, 0};
    for (Leg& leg : legs) {
        auto place = [&](const Vector3f& point, float x) {
            return Vector3f::TransformBy(point + Vector3f{x, 0, 0}, leg.turn);
        };
        leg.direction = place({}, 1);
        for (int k = 0; k < chords; ++k) {
            leg.ends[k] = place(section[k], length);
            leg.insets[k] = place(section[k], length - GetBraceInset());
        }
        builder_.AddAssemblyPoint(place({}, length), leg.direction);
    }

    for (const Leg& leg : legs) {
        const bool isSecond = &leg == &legs[1];
        for (int k = 0; k < chords; ++k) {
            // The turn has brought the second leg's outer side to the first one's inner side.
            const int end = !isSecond || (isTriangular && k == 2) ? k : k ^ 1;
            builder_.AddAssemblyLine(leg.ends[k], mitre[end]);
            builder_.AddShapeBetweenPoints({.start = leg.ends[k],
                                            .end = mitre[end],
                                            .startDiameter = shape_.tubeDiameter,
                                            .endDiameter = shape_.tubeDiameter,
                                            .endCap = false,
                                            .endRim = false,
                                            .endTilt = isSecond ? bend : -bend});
        }
    }
    for (int k = 0; k < chords; ++k) AddBrace(mitre[k], mitre[(k + 1) % chords]);
    for (const Diagonal& diagonal : isTriangular ? TriangularDiagonals : RectangularDiagonals) {
        AddBrace(legs[diagonal.leg].insets[diagonal.from], mitre[diagonal.to]);
    }
    for (const Leg& leg : legs) {
        if (isTriangular) {
            for (int k = 0; k < chords; ++k) AddBrace(leg.insets[k], leg.insets[(k + 1) % chords]);
        } else {
            AddEndFrame(leg.ends, leg.direction);
        }
    }
}

} // namespace

void TrussGeometry::AddAngle(const TrussShape& shape, BodyModelBuilder& builder) {
    using enum TrussShape::Types;
    if (shape.type == TriangularAngle || shape.type == RectangularAngle) Angle(shape, builder).Build();
}

} // namespace Model::Base
