/*
 * Holds the fixed table of truss types and answers questions about a single shape: whether its
 * measures are finite, how far its curve's centre line lies inside the circle and which key its
 * geometry gets. IsFinite and GetKey view the struct as 22 plain words of 32 bits, so the order
 * and size of its fields are part of their logic. Each row of the table pairs a type with a name,
 * which also ends its translation key, and with the arms that ForEachArm parses.
 */
#include "Model/Base/Trusses/TrussShape.h"

#include "Core/Translation.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace Model::Base {

using namespace Core;
using enum TrussShape::Types;

namespace {

// Rows stand in ascending order of their numbers, as GetAll promises. For "E W N>W" ForEachArm
// visits E with E, W with W and N with W; an empty string gives no visits.
constexpr TrussType AllTypes[] = {
    {BarSection, u"BarSection", ""},
    {LadderSection, u"LadderSection", ""},
    {TriangularSection, u"TriangularSection", ""},
    {Triangular2Way, u"Triangular2Way", "N E"},
    {Triangular3Way, u"Triangular3Way", "E W N>W"},
    {Triangular4Way, u"Triangular4Way", "N E S W"},
    {Triangular2WayDown, u"Triangular2WayDown", "N D"},
    {Triangular3WayDown, u"Triangular3WayDown", "N S D>N"},
    {Triangular3WayBox, u"Triangular3WayBox", "N E D"},
    {Triangular3WayBoxDown, u"Triangular3WayBoxDown", "N E D"},
    {Triangular4WayBox, u"Triangular4WayBox", "N S E>N D>N"},
    {TriangularAngle, u"TriangularAngle", ""},
    {FoldingSection, u"FoldingSection", ""},
    {Folding2Way, u"Folding2Way", "E N"},
    {Folding3Way, u"Folding3Way", "E W N>W"},
    {Folding4Way, u"Folding4Way", "E N S W"},
    {RectangularSection, u"RectangularSection", ""},
    {Rectangular2Way, u"Rectangular2Way", "E N"},
    {Rectangular3Way, u"Rectangular3Way", "E W N>W"},
    {Rectangular4Way, u"Rectangular4Way", "E N S W"},
    {Rectangular3WayBox, u"Rectangular3WayBox", "E N D"},
    {Rectangular4WayBox, u"Rectangular4WayBox", "E W N>W D>W"},
    {Rectangular5WayBox, u"Rectangular5WayBox", "E N S W D>N"},
    {Rectangular6WayBox, u"Rectangular6WayBox", "E N S W D U"},
    {RectangularAngle, u"RectangularAngle", ""},
    {TowerSleeve, u"TowerSleeve", ""},
    {Triangular2WayUp, u"Triangular2WayUp", "N D"},
    {Triangular3WayUp, u"Triangular3WayUp", "N S D>N"},
    {Triangular3WayUpBox, u"Triangular3WayUpBox", "N E D"},
    {Triangular3WayUpBoxDown, u"Triangular3WayUpBoxDown", "N E D"},
    {Ladder2Way, u"Ladder2Way", "E N"},
    {Ladder2WayDown, u"Ladder2WayDown", "E N"},
    {Ladder3Way, u"Ladder3Way", "E W N>W"},
    {Ladder3WayDown, u"Ladder3WayDown", "E W N>W"},
    {Ladder4Way, u"Ladder4Way", "E N S W"},
    {Ladder4WayDown, u"Ladder4WayDown", "E N S W"},
    {TriangularSectionIn, u"TriangularSectionIn", ""},
    {TriangularSectionOut, u"TriangularSectionOut", ""},
};

} // namespace

// --- types ---

std::span<const TrussType> TrussType::GetAll() {
    return AllTypes;
}

const TrussType* TrussType::Find(TrussShape::Types type) {
    const TrussType* at = std::ranges::find(AllTypes, type, &TrussType::type);
    return at == std::end(AllTypes) ? nullptr : at;
}

Core::Types::String TrussType::GetName() const {
    return Translate(u"Truss"_s, u"Type"_s + name);
}

bool TrussType::HasArm(TrussShape::Arm arm) const {
    bool found = false;
    // ForEachArm can't be stopped early, so hits are gathered. The letter after ">" is only the
    // second argument and doesn't count as an arm here.
    ForEachArm([&](TrussShape::Arm each, TrussShape::Arm) { found |= each == arm; });
    return found;
}

// --- shapes ---

bool TrussShape::IsFinite() const {
    // Words 0 to 5 are type, endings, bracings and color, 6 to 18 the floats, 19 to 21 the bracing
    // counts. bit_cast stops compiling if the size changes, but not if fields trade places: then
    // these indexes must follow.
    auto values = std::bit_cast<std::array<float, 22>>(*this);
    // From the tube's diameter to the last arm.
    return std::all_of(&values[6], &values[19], [](float value) { return std::isfinite(value); });
}

float TrussShape::GetCircleOffset() const {
    if (circleAngle == 0) return 0;
    switch (type) {
    case BarSection:
        return tubeDiameter;
    case LadderSection:
    case TriangularSection:
    case RectangularSection:
    case TriangularSectionIn:
    case TriangularSectionOut:
        // A whole width, half for each end of a diameter: a circle of 4 m over a section 0.3 m
        // wide has a centre line of 3.7 m.
        return width;
    default:
        return 0;
    }
}

GeometryKey TrussShape::GetKey() const {
    GeometryKey key(Core::Types::Hash::Seed);
    // Bits are added, not values, so 0.0 and -0.0 give different keys.
    for (uint32_t word : std::bit_cast<std::array<uint32_t, 22>>(*this)) key.Add(word);
    return key;
}

} // namespace Model::Base
