/*
 * Works out how a dragged thing has to shift or turn so that it fits what stands around it. The
 * Add methods fill the lists for one step of the drag: outlines become lines in the plane of the
 * camera, while targets, rails and moving connections stay in the scene. Find then hands one
 * Candidate through the four searches, which overwrite it when they have something that ranks
 * higher or lies nearer. What comes from lines is brought back from the camera to the scene at the
 * end. SetOffset has to come before the moving parts are added, since they take the offset in at
 * once.
 */
#include "UI/Support/Navigator/SnapOrchestrator.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>

namespace UI::Support {

using Core::Types::Pi;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Kind = Snap::Kind;

static constexpr float Better = 0.00001f; // metres by which a later line has to be nearer

struct SnapOrchestrator::Candidate {
    std::optional<Kind> kind;
    // The largest float, so that the first line within the tolerance is taken whatever its
    // distance.
    float score = std::numeric_limits<float>::max();
    // Of lines.
    Vector2f offset;
    ViewLine line, crossLine;
    // Of connections.
    Matrix4f transformation;
    Vector3f point;
};

static float GetDistance(Vector2f a, Vector2f b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

// --- candidates ---

void SnapOrchestrator::AddOutline(const ViewRect& outline) {
    const auto [low, high] = outline;
    const Vector2f middle = (low + high) * 0.5f;
    // Of what has no width, only where it stands. The length doesn't matter.
    if (low.x != high.x) {
        centreLines_.push_back({{low.x, middle.y}, {high.x, middle.y}});
        edgeLines_.push_back({{low.x, high.y}, {high.x, high.y}});
        edgeLines_.push_back({low, {high.x, low.y}});
    } else {
        // A line needs two separate points to have a direction, so it reaches 1 m to both sides:
        // at (3, 2) it goes from (2, 2) to (4, 2).
        centreLines_.push_back({{low.x - 1, middle.y}, {low.x + 1, middle.y}});
    }
    if (low.y != high.y) {
        centreLines_.push_back({{middle.x, low.y}, {middle.x, high.y}});
        edgeLines_.push_back({low, {low.x, high.y}});
        edgeLines_.push_back({{high.x, low.y}, high});
    } else {
        centreLines_.push_back({{middle.x, low.y - 1}, {middle.x, low.y + 1}});
    }
}

void SnapOrchestrator::AddGuides(const Vector3f& point) {
    const Vector2f place = ToView(point);
    // An outline without size yields one level and one upright centre line, and no edges.
    AddOutline({place, place});
}

void SnapOrchestrator::AddMovingOutline(const ViewRect& outline) {
    // The outline is in coordinates of the camera but the offset in those of the scene, so it is
    // turned with the view.
    const Vector3f offset = Vector3f::RotateBy(offset_, view_);
    const Vector2f from = {outline.minimum.x + offset.x, outline.minimum.y + offset.y};
    const Vector2f to = {outline.maximum.x + offset.x, outline.maximum.y + offset.y};
    // The first outline starts the box. Growing it from an empty one would pull in the origin.
    if (!movingOutline_) movingOutline_ = {from, to};
    auto& [low, high] = *movingOutline_;
    low = {std::min(low.x, from.x), std::min(low.y, from.y)};
    high = {std::max(high.x, to.x), std::max(high.y, to.y)};
}

void SnapOrchestrator::AddMoving(const Connection& connection) {
    moving_.push_back(connection);
    // Kept where the mouse has taken it, so that distances and the transformation both start from
    // there.
    moving_.back().position += offset_;
}

Vector2f SnapOrchestrator::ToView(const Vector3f& point) const {
    const Vector3f seen = Vector3f::TransformBy(point, view_);
    return {seen.x, seen.y};
}

/// Whether something that jumps from one to the other hardly moves in the picture.
bool SnapOrchestrator::AreSeenTogether(const Vector3f& a, const Vector3f& b) const {
    Vector3f seenA = Vector3f::TransformBy(a, view_), seenB = Vector3f::TransformBy(b, view_);
    if (isPerspective_) {
        if (seenA.z >= 0 || seenB.z >= 0) return false; // behind the camera
        // Both go to the plane at distance_, where size_ and so the tolerance hold. With a
        // distance of 10, a point 20 deep is halved: 0.4 m aside counts as 0.2 m.
        seenA = seenA * (-distance_ / seenA.z);
        seenB = seenB * (-distance_ / seenB.z);
    }
    return GetDistance({seenA.x, seenA.y}, {seenB.x, seenB.y}) < tolerance_;
}

// --- lines of the view ---

bool SnapOrchestrator::IsOutside(const ViewLine& line) const {
    // The origin is the middle of the view. A line is dropped only when both of its points lie
    // past the same edge.
    const float x = size_.x / 2, y = size_.y / 2;
    return (line.a.x < -x && line.b.x < -x) || (line.a.x > x && line.b.x > x) || (line.a.y < -y && line.b.y < -y) ||
           (line.a.y > y && line.b.y > y);
}

template<class F>
void SnapOrchestrator::ForEachLine(F&& function) const {
    // Centre lines go first. As a later line has to be nearer by Better, they hold their place
    // against edges at the same distance.
    for (const auto* lines : {&centreLines_, &edgeLines_}) {
        for (const ViewLine& line : *lines) {
            if (!IsOutside(line)) function(line);
        }
    }
}

/// The middle first, which wins over corners at the same distance.
std::vector<Vector2f> SnapOrchestrator::GetReferencePoints() const {
    // Without an outline no line is found, and Find goes on to the connections.
    if (!movingOutline_) return {};
    const auto [low, high] = *movingOutline_;
    return {(low + high) * 0.5f, {low.x, high.y}, high, low, {high.x, low.y}};
}

void SnapOrchestrator::FindLine(Candidate& best) const {
    const std::vector<Vector2f> points = GetReferencePoints();
    ForEachLine([&](const ViewLine& line) {
        const Vector2f d = line.b - line.a;
        const float squaredLength = d.x * d.x + d.y * d.y;
        for (const Vector2f point : points) {
            const Vector2f from = point - line.a;
            // Where the foot of the perpendicular lies, in lengths of the line. It isn't held
            // between 0 and 1, because lines have no end. For a line from (0, 0) to (2, 0) and the
            // point (3, 0.1) it is 1.5, the foot is (3, 0) and the offset (0, -0.1).
            const float along = squaredLength != 0 ? (from.x * d.x + from.y * d.y) / squaredLength : 0;
            const Vector2f closest = line.a + d * along;
            const float distance = GetDistance(closest, point);
            if (distance >= tolerance_ || distance + Better >= best.score) continue;
            best.kind = Kind::Line;
            best.score = distance;
            best.offset = closest - point;
            best.line = line;
        }
    });
}

/// Where the line that was found crosses another.
void SnapOrchestrator::FindIntersection(Candidate& best) const {
    const std::vector<Vector2f> points = GetReferencePoints();
    const ViewLine found = best.line;
    const Vector2f d = found.b - found.a;
    ForEachLine([&](const ViewLine& line) {
        const Vector2f e = line.b - line.a, from = line.a - found.a;
        const float denominator = d.x * e.y - d.y * e.x;
        // Parallel lines don't cross. This also skips the found line itself, which is visited
        // again here.
        if (denominator == 0) return;
        // For a found line from (0, 0) to (2, 0) and another from (1, -1) to (1, 1), the
        // denominator is 4 and the factor 2 / 4, which gives (1, 0).
        const Vector2f crossing = found.a + d * ((from.x * e.y - from.y * e.x) / denominator);
        for (const Vector2f point : points) {
            const float distance = GetDistance(crossing, point);
            if (distance >= tolerance_) continue;
            // The first crossing within the tolerance replaces the single line even if that was
            // nearer. After that, only nearer crossings count.
            if (best.kind == Kind::Intersection && distance + Better >= best.score) continue;
            best.kind = Kind::Intersection;
            best.score = distance;
            best.offset = crossing - point;
            best.crossLine = line;
        }
    });
}

// --- connections in the scene ---

static bool IsNone(const Vector3f& direction) {
    return direction == Vector3f();
}

/// Right-handed, which Matrix4f::RotationAxis isn't.
static Matrix4f Turn(const Vector3f& axis, float angle) {
    return IsNone(axis) || angle == 0 ? Matrix4f() : Matrix4f::RotationAxis(axis.Normalized(), -angle);
}

/// The shortest way. Half a turn goes about the upright axis if it can, so that nothing ends upside down.
static Matrix4f TurnOnto(const Vector3f& from, const Vector3f& to) {
    const float angle = Vector3f::AngleBetween(from, to);
    Vector3f axis = Cross(from, to);
    // The cross product fades when the directions are parallel or opposite, and then gives no
    // usable axis. Scaled by both lengths, the limit applies to the sine of the angle.
    if (axis.GetLength() < 1e-4f * from.GetLength() * to.GetLength()) {
        const Vector3f direction = from.Normalized();
        const Vector3f up = std::abs(direction.y) < 0.9f ? Vector3f{0, 1, 0} : Vector3f{1, 0, 0};
        // What is left of up at right angles to the direction. From (1, 0, 0) to (-1, 0, 0) the
        // axis becomes (0, 1, 0).
        axis = up - direction * Dot(up, direction);
    }
    return Turn(axis, angle);
}

/// Turns what hangs on a rail: its first direction away from the rail, its second one along or across.
static Matrix4f AlignWithRail(const SnapOrchestrator::Rail& rail, const SnapOrchestrator::Connection& moving) {
    constexpr float Tolerance = Pi / 200;
    const Vector3f &first = moving.direction, &second = moving.secondDirection;
    const Vector3f along = (rail.b - rail.a).Normalized();
    if (IsNone(first) || IsNone(second) || IsNone(along)) return {};
    const float angle = Vector3f::AngleBetween(along, first);
    const bool isAlong = angle < Tolerance || angle > Pi - Tolerance;
    // Brings the first direction to a right angle with the rail: from 60 degrees it turns by 30
    // more. If it runs along the rail, their cross product is no axis, so the second direction
    // helps to find one.
    const Matrix4f upright = Turn(isAlong ? Cross(second, first) : Cross(along, first), Pi / 2 - angle);

    const Vector3f turned = Vector3f::RotateBy(second, upright);
    const float now = Vector3f::AngleBetween(along, turned);
    if (now <= Tolerance || now >= Pi - Tolerance) return upright;
    // The nearest of along, across and against: 30 degrees go to 0, 100 to 90 and 170 to 180.
    const float wanted = now < Pi / 4 ? 0 : now < 3 * Pi / 4 ? Pi / 2 : Pi;
    // If both directions stand at right angles, this axis runs along the first one, which
    // therefore keeps its place.
    return upright * Turn(Cross(along, turned), wanted - now);
}

void SnapOrchestrator::FindRail(Candidate& best) const {
    for (const Rail& rail : rails_) {
        const Vector2f seenA = ToView(rail.a), seenB = ToView(rail.b);
        for (const Connection& moving : moving_) {
            if (moving.tag != rail.tag) continue;
            auto getClosest = [](const Vector3f& point, const Vector3f& a, const Vector3f& b) {
                // A tube seen along its length shrinks to a point in a flat view, so both ends can
                // be equal.
                return a == b ? a : Vector3f::ClosestPointOnSegment(point, a, b);
            };
            const Vector3f closest = getClosest(moving.position, rail.a, rail.b);
            if (isPerspective_) {
                if (!AreSeenTogether(closest, moving.position)) continue;
            } else {
                // Flat views tell nothing of depth, so it may hang anywhere on a tube that they show there.
                const Vector2f seen = ToView(moving.position);
                const Vector3f seenClosest =
                    getClosest({seen.x, seen.y, 0}, {seenA.x, seenA.y, 0}, {seenB.x, seenB.y, 0});
                if (GetDistance({seenClosest.x, seenClosest.y}, seen) >= tolerance_) continue;
            }
            const Vector3f way = closest - moving.position;
            // Of equally distant tubes, always the same one.
            const float score = way.GetLength() + 0.0001f * (way.y - way.x - way.z);
            // The first rail replaces any line, then rails compete by score. Of two tubes 0.3 m
            // straight above and below, the lower one wins with 0.29997 against 0.30003.
            if (best.kind == Kind::WorldLine && score >= best.score) continue;
            best.kind = Kind::WorldLine;
            best.score = score;
            best.point = closest;
            // Applied from left to right: the connection goes to the origin, turns there and then
            // goes to the rail, so that the turn doesn't move the meeting point.
            best.transformation =
                Matrix4f::Translation(-moving.position) * AlignWithRail(rail, moving) * Matrix4f::Translation(closest);
        }
    }
}

/// Face to face, and then turned so that the second directions agree.
static Matrix4f AlignWithTarget(const SnapOrchestrator::Connection& target,
                                const SnapOrchestrator::Connection& moving) {
    if (IsNone(moving.direction) || IsNone(target.direction)) return {};
    const Matrix4f facing = TurnOnto(moving.direction, -target.direction);
    if (IsNone(moving.secondDirection) || IsNone(target.secondDirection)) return facing;
    const Vector3f turned = Vector3f::RotateBy(moving.secondDirection, facing);
    // The moving direction already lies on this axis, so the second turn keeps the faces together.
    return facing * Turn(target.direction, Vector3f::SignedAngle(turned, target.secondDirection, target.direction));
}

static bool AreOpposite(const SnapOrchestrator::Connection& a, const SnapOrchestrator::Connection& b) {
    return a.tag == b.tag && Vector3f::AngleBetween(a.direction, b.direction) > 3 * Pi / 4;
}

/// Within a run of trusses.
static bool IsDocked(const SnapOrchestrator::Connection& end, std::span<const SnapOrchestrator::Connection> all) {
    return std::ranges::any_of(all, [&](const auto& other) {
        // The end is compared with itself too, but at an angle of 0 that doesn't count.
        return (end.position - other.position).GetLength() < 0.001f && AreOpposite(end, other);
    });
}

/// What would have to turn round has an end that fits as it is. Trusses one behind the other don't mean to meet.
bool SnapOrchestrator::FitsByOtherEnd(const Connection& target, const Connection& moving) const {
    // If the target points to +x and a truss has ends towards +x and -x, the first end is passed
    // over and the second one docks.
    return !IsNone(target.direction) && Vector3f::AngleBetween(target.direction, moving.direction) < Pi / 4 &&
           std::ranges::any_of(moving_, [&](const Connection& other) { return AreOpposite(moving, other); });
}

void SnapOrchestrator::FindTarget(Candidate& best) const {
    for (const Connection& target : targets_) {
        for (const Connection& moving : moving_) {
            if (moving.tag != target.tag) continue;
            if (!AreSeenTogether(target.position, moving.position)) continue;
            const float distance = (target.position - moving.position).GetLength();
            // A rail has to be beaten by distance, whereas lines give way at once.
            const bool isInScene = best.kind == Kind::Vector || best.kind == Kind::WorldLine;
            if (isInScene && distance >= best.score) continue;
            if (FitsByOtherEnd(target, moving) || IsDocked(target, targets_) || IsDocked(moving, moving_)) continue;
            best.kind = Kind::Vector;
            best.score = distance;
            best.point = target.position;
            best.transformation = Matrix4f::Translation(-moving.position) * AlignWithTarget(target, moving) *
                                  Matrix4f::Translation(target.position);
        }
    }
}

// --- the choice ---

/// Connections win over lines, and crossings over single lines.
std::optional<Snap> SnapOrchestrator::Find() const {
    Candidate best;
    // The order matters: FindIntersection starts from the line in best, and FindTarget compares
    // with what FindRail left there.
    FindLine(best);
    if (best.kind) FindIntersection(best);
    FindRail(best);
    FindTarget(best);
    Matrix4f toScene = view_;
    // Invert works in place, so from here on the matrix leads from the camera to the scene.
    if (!best.kind || !toScene.Invert()) return std::nullopt;
    Snap snap{.kind = *best.kind, .transformation = best.transformation, .point = best.point, .guides = {}};
    if (snap.kind == Kind::Vector || snap.kind == Kind::WorldLine) return snap;

    snap.transformation = Matrix4f::Translation(Vector3f::RotateBy({best.offset.x, best.offset.y, 0}, toScene));
    auto addGuide = [&](const ViewLine& line) {
        // The camera looks along -z, and the plane of the lines lies distance_ in front of it.
        const Vector3f a{line.a.x, line.a.y, -distance_}, b{line.b.x, line.b.y, -distance_};
        // Lengthened at both ends by the larger side of the view, so that a guide reaches well
        // past the outline it came from.
        const Vector3f reach = (b - a).Normalized() * std::max(size_.x, size_.y);
        snap.guides.push_back(Vector3f::TransformBy(a - reach, toScene));
        snap.guides.push_back(Vector3f::TransformBy(b + reach, toScene));
    };
    addGuide(best.line);
    if (snap.kind == Kind::Intersection) addGuide(best.crossLine);
    return snap;
}

} // namespace UI::Support
