/*
 * Builds straight and curved trusses by running chords, end pieces and braces along a centre line.
 * AddSection picks the Layout of the shape's type, which says where chords lie across the truss
 * and which pairs of them form faces. Section measures along the truss, and GetPoint turns such
 * distances into coordinates, so chords and braces are laid by the same code on a line and on an
 * arc. GetSpacing fits the braces of a face into its length, and AddBracing then places them one
 * by one.
 */
#include "Model/Base/Trusses/TrussGeometry.h"
#include "Model/Base/Trusses/TrussParts.h"

#include <numbers>
#include <optional>

namespace Model::Base {

using Core::Types::Pi;
using enum TrussShape::Types;
using enum TrussShape::Side;
using enum TrussShape::BracingPatterns;
using Core::Types::Composite::Vector3f;

namespace {

/// The axis of a chord across the truss: in half heights, half widths and tube diameters.
struct Chord {
    float up, across, tubes = 0;
};

constexpr uint32_t MaximumBraces = 1000; // of a face

/// Between two chords.
struct Face {
    uint32_t a, b;
    TrussShape::Side side;
    std::optional<TrussShape::BracingPatterns> pattern = {}; ///< none for the one chosen for the side
};

struct Layout {
    TrussShape::Types type;
    std::span<const Chord> chords;
    std::span<const Face> faces;
};

constexpr Chord Bar[] = {{0, 0}};
constexpr Chord Ladder[] = {{0, -1}, {0, 1}};
constexpr Chord Triangle[] = {{-1, 0}, {1, -1}, {1, 1}};
constexpr Chord TriangleIn[] = {{0, -1}, {-1, 1}, {1, 1}};
constexpr Chord TriangleOut[] = {{0, 1}, {-1, -1}, {1, -1}};
constexpr Chord Folding[] = {{1, 0, -0.7f}, {1, 0, 0.7f}, {-1, 1}, {-1, -1}};
// Goes round the section, because AddEnd passes these on as the corners of a frame, in this order
// or its reverse.
constexpr Chord Rectangle[] = {{1, -1}, {1, 1}, {-1, 1}, {-1, -1}};

constexpr Face LadderFaces[] = {{0, 1, Top, Zigzag}};
// Shared by the three triangular layouts, so chord 0 of each has to be the single one and chords 1
// and 2 the pair.
constexpr Face TriangleFaces[] = {{0, 1, Vertical}, {1, 2, Top}, {2, 0, Vertical}};
constexpr Face FoldingFaces[] = {{1, 2, Vertical, Zigzag}, {3, 0, Vertical, Zigzag}, {2, 3, Bottom, Rungs}};
constexpr Face RectangleFaces[] = {{0, 1, Top}, {1, 2, Vertical}, {2, 3, Bottom}, {3, 0, Vertical}};

constexpr Layout Layouts[] = {
    {BarSection, Bar, {}},
    {LadderSection, Ladder, LadderFaces},
    {TriangularSection, Triangle, TriangleFaces},
    {TriangularSectionIn, TriangleIn, TriangleFaces},
    {TriangularSectionOut, TriangleOut, TriangleFaces},
    {FoldingSection, Folding, FoldingFaces},
    {RectangularSection, Rectangle, RectangleFaces},
};

/// One brace of a pattern, which repeats: where it starts and ends within its run.
struct Element {
    bool isRung;
    float start, end;
};
// AddBracing swaps the two chords after each brace, rungs included. Forth alone therefore makes a
// zigzag, but a rung in between uses up a swap, and the next diagonal has to be a Back to go on
// from the chord where the last one ended.
constexpr Element Forth{false, 0, 1}, Back{false, 1, 0}, Rung{true, 0.5f, 0.5f};

constexpr Element ZigzagElements[] = {Forth};
constexpr Element RungsElements[] = {Rung};
constexpr Element ZigzagWithRungsElements[] = {Forth, Rung, Back, Back, Rung, Forth};
constexpr Element AlternatingRungsElements[] = {Forth, Rung, Back, Rung};
/// By their number; NoBracing has none.
constexpr std::span<const Element> Patterns[] = {ZigzagElements, RungsElements, ZigzagWithRungsElements,
                                                 AlternatingRungsElements};

/// The braces of a face, one behind the other.
struct Spacing {
    uint32_t count = 0;
    float diagonal = 0, rung = 0; ///< their runs along the truss
    float start = 0, gap = 0;
};

class Section final : TrussParts {
  public:
    Section(const TrussShape& shape, const Layout& layout, BodyModelBuilder& builder);
    void Build();

  private:
    Vector3f GetPoint(const Chord& chord, float distance) const { return GetPoint(chord, distance, segments_); }
    Vector3f GetPoint(const Chord& chord, float distance, uint32_t segments) const;
    void AddAssemblyPoints();
    void AddChords();
    void AddEnd(bool isFar);
    Spacing GetSpacing(TrussShape::BracingPatterns pattern, uint32_t count, float length) const;
    void AddBracing(const Face& face);

    const Layout& layout_;
    bool isCircular_ = false;
    float angle_ = 0;  ///< of the circle
    float radius_ = 0; ///< of its centre line
    float length_;
    uint32_t segments_ = 1;
    float tilt_ = 0; ///< of the cuts between them
};

Section::Section(const TrussShape& shape, const Layout& layout, BodyModelBuilder& builder)
    : TrussParts(shape, builder)
    , layout_(layout)
    , length_(shape.length) {
    const float diameter = shape.circleDiameter - shape.GetCircleOffset();
    isCircular_ = shape.circleAngle > 0 && diameter > 0 && shape.type != FoldingSection;
    if (!isCircular_) return;
    constexpr float segmentAngle = 5;
    angle_ = std::min(shape.circleAngle, 360.0f);
    radius_ = diameter / 2;
    length_ = diameter * Pi * angle_ / 360;
    // Keeps each segment below 5 degrees: an arc of 90 gets 19 segments of 4.74. Each end is then
    // cut by half of that, 2.37 degrees, so that neighbouring tubes meet in a mitre.
    segments_ = uint32_t(angle_ / segmentAngle + 1);
    tilt_ = angle_ / float(segments_) / 2;
}

/// Curved trusses have their -Z side inside.
Vector3f Section::GetPoint(const Chord& chord, float distance, uint32_t segments) const {
    const float y = chord.up * GetHalfHeight();
    const float z = chord.across * GetHalfWidth() + chord.tubes * shape_.tubeDiameter;
    if (!isCircular_) return {distance - length_ / 2, y, z};
    const double position = double(distance) / length_ * segments;
    // Rounding may put a joint just short of a whole number; the small addition counts it as the
    // start of the next segment.
    const double segment = std::floor(position + 0.001), part = position - segment;
    const double step = double(angle_) / segments * std::numbers::pi / 180;
    auto interpolate = [&](double (*function)(double)) {
        // Goes straight from joint to joint instead of following the circle, so braces end on the
        // axes of the straight tubes that make up the arc.
        return float((radius_ + z) * ((1 - part) * function(segment * step) + part * function((segment + 1) * step)));
    };
    return {interpolate(std::cos), y, interpolate(std::sin)};
}

void Section::Build() {
    AddAssemblyPoints();
    AddChords();
    // For rectangular trusses AddEnd takes its direction from a point 0.1 inside the end, which
    // has to exist.
    if (length_ > 0.1f) {
        AddEnd(false);
        AddEnd(true);
    }
    for (const Face& face : layout_.faces) AddBracing(face);
}

void Section::AddAssemblyPoints() {
    constexpr uint32_t fineSegments = 3600;
    auto getCentre = [&](float distance) { return GetPoint({0, 0}, distance, fineSegments); };
    const float step = length_ / fineSegments;
    // Both directions point out of the truss. The fine steps make them nearly tangent to the arc,
    // where the chords' own segments would be up to 2.5 degrees off.
    builder_.AddAssemblyPoint(getCentre(0), getCentre(0) - getCentre(step));
    builder_.AddAssemblyPoint(getCentre(length_), getCentre(length_) - getCentre(length_ - step));
}

void Section::AddChords() {
    const float step = length_ / float(segments_);
    for (uint32_t i = 0; i < segments_; ++i) {
        const bool isFirst = i == 0, isLast = i + 1 == segments_;
        for (const Chord& chord : layout_.chords) {
            Vector3f start = GetPoint(chord, float(i) * step), end = GetPoint(chord, float(i + 1) * step);
            builder_.AddAssemblyLine(start, end);
            builder_.AddShapeBetweenPoints({.start = start,
                                            .end = end,
                                            .startDiameter = shape_.tubeDiameter,
                                            .endDiameter = shape_.tubeDiameter,
                                            .startCap = isFirst,
                                            .endCap = isLast,
                                            .startRim = isFirst,
                                            .endRim = isLast,
                                            .startTilt = -tilt_,
                                            .endTilt = tilt_});
        }
    }
    // The label of a curved truss stands on its arc.
    if (segments_ == 1) return;
    // Taken at the joint halfway along, rounded down: joint 9 of 19 segments. Averaging the chords
    // puts it inside the section.
    Vector3f sum;
    for (const Chord& chord : layout_.chords) sum += GetPoint(chord, float(segments_ / 2) * step);
    builder_.SetCenterPoint(sum / float(layout_.chords.size()));
}

void Section::AddEnd(bool isFar) {
    auto getPoint = [&](uint32_t chord, float inset) {
        return GetPoint(layout_.chords[chord], isFar ? length_ - inset : inset);
    };
    if (layout_.type == RectangularSection) {
        // AddEndFrame wants its corners counter-clockwise from outside, so the two ends need
        // opposite orders. A straight truss runs along +X, but an arc starts on +X and heads for
        // +Z, which mirrors the section and swaps the two cases.
        const bool isForward = isFar != isCircular_;
        Vector3f ends[4];
        for (uint32_t k = 0; k < 4; ++k) ends[k] = getPoint(isForward ? k : 3 - k, 0);
        AddEndFrame(ends, (ends[0] - getPoint(isForward ? 0 : 3, 0.1f)).Normalized());
        return;
    }
    for (const Face& face : layout_.faces) {
        // Looks at the layout's own pattern alone: a face whose rungs were chosen by the shape
        // still gets its end rung.
        if (face.pattern == Rungs) continue; // the open bottom of folding trusses
        Vector3f start = getPoint(face.a, GetBraceInset());
        Tube rung = MakeBrace(start, start + getPoint(face.b, 0) - getPoint(face.a, 0));
        rung.startTilt = -tilt_;
        rung.endTilt = tilt_;
        rung.endRim = true;
        builder_.AddShapeBetweenPoints(rung);
    }
}

// --- bracing ---

Spacing Section::GetSpacing(TrussShape::BracingPatterns pattern, uint32_t count, float length) const {
    // Braces at 45 degrees between chords that stand as far apart as those across the truss, whatever the face.
    const float rung = shape_.braceDiameter;
    // The run is the clear space between two chords plus the width of a slanting brace, measured
    // along the truss. Width 0.3, tubes of 0.05 and braces of 0.02 give 0.2 + 0.028 = 0.228.
    float diagonal = shape_.width - 2 * shape_.tubeDiameter + std::numbers::sqrt2_v<float> * rung;
    if (!(length > 0 && diagonal > 0 && diagonal >= rung) || (rung <= 0 && pattern != Zigzag)) return {};
    count = std::min(count, MaximumBraces);
    auto fit = [](float room, float run) { return uint32_t(std::min(room / run, float(MaximumBraces))); };

    if (pattern == Rungs) {
        if (count == 0) count = fit(length, diagonal);
        // In a length of 2 a run of 0.228 fits 8 times. Eight rungs of 0.02 leave 1.84, which
        // makes 9 gaps of 0.204, or 8 of 0.23 in a folding truss.
        const float room = length - float(count) * rung;
        // Those of folding trusses stand in the middle of equal cells.
        const float cells = float(count) + (shape_.type == FoldingSection ? 0 : 1), gap = room / cells;
        return {count, diagonal, rung, shape_.type == FoldingSection ? gap / 2 : gap, gap};
    }
    if (pattern == Zigzag) {
        if (count == 0) {
            count = fit(length, diagonal);
        } else if (float(count) * diagonal > length) {
            // Too many braces for the length become steeper, not fewer. Ten in a length of 2 have
            // 0.2 each, and less one brace diameter of 0.02 for the gaps their run is 0.18.
            diagonal = length / float(count) - rung;
        }
        const float gap = (length - float(count) * diagonal) / float(count + 1);
        return {diagonal > 0 ? count : 0, diagonal, rung, gap, gap};
    }

    const bool isAlternating = pattern == AlternatingRungs;
    const float pair = diagonal + rung;
    float room = length;
    if (count == 0) {
        if (length < diagonal) return {};
        count = 1;
        room -= diagonal;
        if (isAlternating) {
            // The first diagonal is already counted, so each pair adds a rung and a diagonal, and
            // a diagonal comes last. A length of 2 leaves 1.772 after the first, where 7 pairs of
            // 0.248 fit: 15 braces.
            const uint32_t pairs = fit(room, pair);
            count += 2 * pairs;
            room -= float(pairs) * pair;
        } else {
            // The second diagonal of a group takes the room of a pair, so the last braces may overlap a little.
            while (room >= pair && count < MaximumBraces) {
                room -= pair;
                count += 2;
                if (room < diagonal) break;
                room -= pair;
                ++count;
            }
        }
    } else {
        // A rung is never the last.
        const uint32_t group = isAlternating ? 2 : 3;
        // The second brace of each group is a rung, and a remainder of 1 means that the row would
        // end on it. In groups of three 5 becomes 4, in groups of two 4 becomes 3.
        if ((count - 1) % group == 1) --count;
        const uint32_t rungs = count / group, diagonals = count - rungs;
        room -= float(rungs) * rung;
        if (room < float(diagonals) * diagonal) diagonal = room / float(diagonals) - rung;
        if (diagonal <= 0) return {};
        room = std::max(0.0f, room - float(diagonals) * diagonal);
    }
    const float gap = room / float(count);
    return {count, diagonal, rung, gap / 2, gap};
}

void Section::AddBracing(const Face& face) {
    const TrussShape::BracingPatterns pattern = face.pattern.value_or(shape_.bracings[face.side]);
    // The number of a pattern is its index in Patterns, so NoBracing has to follow the four
    // patterns in the enum.
    if (pattern >= NoBracing) return;
    const std::span<const Element> elements = Patterns[uint32_t(pattern)];
    const float inset = GetBracingInset();
    const Spacing spacing = GetSpacing(pattern, shape_.bracingCounts[face.side], length_ - 2 * inset);
    const Chord *from = &layout_.chords[face.b], *to = &layout_.chords[face.a];
    float distance = inset + spacing.start;
    for (uint32_t i = 0; i < spacing.count; ++i) {
        const Element& element = elements[i % elements.size()];
        const float run = element.isRung ? spacing.rung : spacing.diagonal;
        AddBrace(GetPoint(*from, distance + element.start * run), GetPoint(*to, distance + element.end * run));
        distance += run + spacing.gap;
        std::swap(from, to);
    }
}

} // namespace

void TrussGeometry::AddSection(const TrussShape& shape, BodyModelBuilder& builder) {
    const Layout* layout = std::ranges::find(Layouts, shape.type, &Layout::type);
    // Types that have no layout, such as corners, add nothing.
    if (layout != std::end(Layouts)) Section(shape, *layout, builder).Build();
}

} // namespace Model::Base
