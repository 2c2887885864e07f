#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Geometry/GeometryKey.h"

#include <span>

namespace Model::Base {

/// All that decides a truss's body, in the order in which it makes the key of its geometry. Lengths are metres, angles
/// degrees.
///
/// Straight trusses run along X, curved ones lie flat around their origin. Corners reach out from theirs.
struct TrussShape {
    enum class Types : uint32_t {
        BarSection = 100,
        LadderSection = 200,
        TriangularSection = 300,
        Triangular2Way,
        Triangular3Way,
        Triangular4Way,
        Triangular2WayDown,
        Triangular3WayDown,
        Triangular3WayBox,
        Triangular3WayBoxDown,
        Triangular4WayBox,
        TriangularAngle,
        FoldingSection = 350,
        Folding2Way,
        Folding3Way,
        Folding4Way,
        RectangularSection = 400,
        Rectangular2Way,
        Rectangular3Way,
        Rectangular4Way,
        Rectangular3WayBox,
        Rectangular4WayBox,
        Rectangular5WayBox,
        Rectangular6WayBox,
        RectangularAngle,
        TowerSleeve = 501,
        Triangular2WayUp,
        Triangular3WayUp,
        Triangular3WayUpBox,
        Triangular3WayUpBoxDown,
        Ladder2Way,
        Ladder2WayDown,
        Ladder3Way,
        Ladder3WayDown,
        Ladder4Way,
        Ladder4WayDown,
        TriangularSectionIn,
        TriangularSectionOut,
    };
    /// Of rectangular trusses. The last five are made of flat bars.
    enum class EndingStyles : uint32_t {
        BraceFrame,
        CrossBraces,
        TubeFrame,
        BarFrame,
        CornerPlates,
        SidePlates,
        TopBottomPlates,
        AllEdgePlates,
    };
    enum class BracingPatterns : uint32_t { Zigzag, Rungs, ZigzagWithRungs, AlternatingRungs, NoBracing };
    /// Where a truss has bracings of its own.
    enum Side { Vertical, Top, Bottom };
    /// Of corners: -Z, +X, +Z, -X, -Y, +Y.
    enum Arm { North, East, South, West, Down, Up };

    Types type = {};
    EndingStyles endings = {};
    BracingPatterns bracings[3] = {}; ///< by Side
    uint32_t color = 0;               ///< red in the lowest byte, alpha in the highest; no part of the geometry
    float tubeDiameter = 0;
    float braceDiameter = 0;
    float width = 0;
    float height = 0;
    float length = 0;
    float circleAngle = 0;    ///< 0 is straight
    float circleDiameter = 0; ///< over the section
    float arms[6] = {};       ///< by Arm
    uint32_t bracingCounts[3] = {};

    bool IsFinite() const;
    /// What lies between the circle's diameter and that of the centre line.
    float GetCircleOffset() const;
    GeometryKey GetKey() const;
};

struct TrussType {
    using String = Core::Types::String;

    TrussShape::Types type;
    const char16_t* name;
    /// The letters of the arms that a corner has. Old files store one length for all of them, that of the first, and
    /// whether the corner is asymmetric: then "N>W" is longer than W by half the section.
    const char* arms;

    /// In the user's language.
    String GetName() const;
    bool HasArm(TrussShape::Arm arm) const;
    /// Hands over each arm and the one that it may be longer than, which otherwise is the arm itself.
    template<class F>
    void ForEachArm(F&& visit) const {
        for (const char* at = arms; *at; ++at) {
            if (*at == ' ') continue;
            TrussShape::Arm arm = ParseArm(*at), shorter = arm;
            if (at[1] == '>') shorter = ParseArm(*(at += 2));
            visit(arm, shorter);
        }
    }

    static constexpr TrussShape::Arm ParseArm(char letter) {
        return TrussShape::Arm(std::string_view("NESWDU").find(letter));
    }

    /// In the order of their numbers.
    static std::span<const TrussType> GetAll();
    /// Null for numbers that aren't types.
    static const TrussType* Find(TrussShape::Types type);
};

} // namespace Model::Base
