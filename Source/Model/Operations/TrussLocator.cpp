/*
 * Gathers the tubes and joints of a project's trusses once, then answers geometric questions from
 * that snapshot. The constructor fills `lines_` with tubes and `ends_` with joints, already
 * transformed for the view, and the const methods search these lists without visiting the project
 * again. A truss that moves later is therefore still found at its old place until a new locator is
 * made. The entries hold plain pointers, so the trusses must outlive the locator.
 */
#include "Model/Operations/TrussLocator.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Base/Visitor.h"

#include <map>

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

TrussLocator::TrussLocator(Project& project, const ExtentView& view)
    : view_(view) {
    FunctionVisitor collector([this](Object* object) {
        auto* truss = As<Truss>(object);
        const BodyModel* model = truss ? truss->Body->GetModel() : nullptr;
        // Other objects, and trusses whose body has no model, add no entries, so a stored truss
        // pointer isn't null.
        if (!model) return;
        const Matrix4f placement = truss->GetViewTransformation(view_);
        for (const BodyModel::AssemblyLine& line : model->AssemblyLines) {
            lines_.push_back(
                {Vector3f::TransformBy(line.Start, placement), Vector3f::TransformBy(line.End, placement), truss});
        }
        for (const BodyModel::AssemblyPoint& point : model->AssemblyPoints) {
            const Vector3f end = Vector3f::TransformBy(point.Position, placement);
            ends_.push_back({end, end, truss});
        }
    });
    project.VisitObjects(collector);
}

Truss* TrussLocator::FindTruss(const Object& object) const {
    const Vector3f position = object.GetViewTransformation(view_).GetTranslation();
    // As far as the object itself reaches.
    float reach = 0.5f;
    auto extent = object.GetExtent({});
    if (extent.valid) reach = std::max(reach, extent.GetSize().GetLength());
    Truss* nearest = nullptr;
    for (const Line& line : lines_) {
        if (line.truss == &object) continue;
        float distance = (Vector3f::ClosestPointOnSegment(position, line.start, line.end) - position).GetLength();
        if (distance > reach) continue;
        reach = distance;
        nearest = line.truss;
    }
    return nearest;
}

void TrussLocator::SortLamps(std::vector<Object*>& lamps) const {
    auto getPlace = [](const Object* object) { return object->Transformation.Get().GetTranslation(); };
    auto isRound = [](const Truss& truss) {
        using enum Truss::Types; // angle pieces have straight legs
        return truss.CircleAngle != 0 && truss.Type != TriangularAngle && truss.Type != RectangularAngle;
    };
    auto findRow = [&](const Object* lamp) {
        // The truss found is represented by its first line. The row is then the first earlier line
        // that matches it, or this line itself, so that lamps on aligned pieces get the same
        // iterator as their key.
        const auto piece = std::ranges::find(lines_, FindTruss(*lamp), &Line::truss);
        if (piece == lines_.end()) return piece;
        // Pieces in a row are one truss, but not bars that hang side by side.
        return std::find_if(lines_.begin(), piece, [&](const Line& line) {
            const Vector3f between = getPlace(piece->truss) - getPlace(line.truss);
            // Pieces of a circle have one middle, through which bars may lead.
            if (isRound(*piece->truss) != isRound(*line.truss)) return false;
            if (isRound(*line.truss)) return between.GetLength() < 0.1f;
            const Vector3f along = (line.end - line.start).Normalized();
            // A direction may be 0.1 off, the way to another piece 0.1 m.
            auto isAlong = [&](const Vector3f& way) { return Cross(way, along).GetLength() < 0.1f; };
            return isAlong((piece->end - piece->start).Normalized()) && isAlong(between);
        });
    };
    // How often the next one hangs on the other side of the middle.
    auto countCrossings = [&](const std::vector<Object*>& objects, const Vector3f& middle) {
        size_t count = 0;
        for (size_t i = 1; i < objects.size(); ++i)
            count += Dot(getPlace(objects[i]) - middle, getPlace(objects[i - 1]) - middle) < 0;
        return count;
    };
    // Iterators sort by their place in `lines_`, so rows come in the order in which their trusses
    // were collected, and `end()`, the key of lamps without a truss, comes last.
    std::map<std::vector<Line>::const_iterator, std::vector<Object*>> rows;
    for (Object* lamp : lamps) rows[findRow(lamp)].push_back(lamp);
    lamps.clear();
    for (auto& [row, hanging] : rows) {
        Core::Types::Composite::BoundingBox box;
        for (const Object* lamp : hanging) box.Include(getPlace(lamp));
        const Vector3f size = box.GetSize();
        // Some lead to the front, or down.
        const Vector3f way = size.x >= std::max(size.y, size.z) ? Vector3f{1, 0, 0}
                             : size.z >= size.y                 ? Vector3f{0, 0, 1}
                                                                : Vector3f{0, -1, 0};
        auto getDistance = [&](const Object* lamp) { return Dot(getPlace(lamp), way); };
        if (row != lines_.end()) {
            const std::vector<Object*> given = hanging;
            std::ranges::stable_sort(hanging, {}, getDistance);
            // Round a circle that leads to and fro.
            const Vector3f middle = getPlace(row->truss);
            // Four lamps given in order round a horizontal circle, a quarter turn apart, have no
            // crossing. Sorted by x, the two at the front and back become neighbours and give one,
            // so the given order is kept. With equal counts the sorted order stays.
            if (isRound(*row->truss) && countCrossings(given, middle) < countCrossings(hanging, middle))
                hanging = given;
        }
        lamps.insert(lamps.end(), hanging.begin(), hanging.end());
    }
}

Truss* TrussLocator::FindTrussAt(const Vector3f& point, bool selected) const {
    constexpr float Tolerance = 0.001f; // m
    // Joints are searched before tubes, so a joint wins where both are within a millimetre of the
    // point. Whether a truss is selected is read now, not when the locator was made.
    for (const std::vector<Line>* places : {&ends_, &lines_}) {
        for (const auto& [start, end, truss] : *places) {
            if (truss->Selected != selected) continue;
            const Vector3f closest = start == end ? start : Vector3f::ClosestPointOnSegment(point, start, end);
            if ((closest - point).GetLength() < Tolerance) return truss;
        }
    }
    return nullptr;
}

Vector3f TrussLocator::FindOutermost(const Truss& truss, const Vector3f& point, bool isHighest) const {
    constexpr float LargestSection = 1.5f; // m
    Vector3f outermost = point;
    float best = 0;
    for (const Line& line : lines_) {
        if (line.truss != &truss) continue;
        const Vector3f place = Vector3f::ClosestPointOnSegment(point, line.start, line.end), way = place - point;
        // In arches, what continues a tube may lie further out, too.
        const float along = Dot(way, (line.end - line.start).Normalized());
        // `along` is near 0 where the point projects onto the tube, and grows as the point lies
        // beyond the tube's end. Less than 5 cm beyond still counts as beside it.
        const bool isBeside = way.GetLength() < LargestSection && std::abs(along) < ClampHeight;
        const float distance = isHighest ? way.y : -way.y;
        // Of two tubes 0.3 m further out, one straight below scores 0.3 - 0.003 = 0.297, and one
        // also 0.4 m to the side, 0.5 m away, 0.295, so the first wins.
        const float score = distance - 0.01f * way.GetLength(); // of two that lie as far out, the nearer
        if (!isBeside || distance < ClampHeight || score <= best) continue;
        best = score;
        outermost = place;
    }
    return outermost;
}

std::optional<Vector3f> TrussLocator::FindHook(const Truss& truss,
                                               const std::function<bool(const Vector3f&)>& isFree) const {
    constexpr float Step = 0.05f, MaximumReach = 50, Tolerance = 0.001f; // m
    const Line* lowest = nullptr;
    for (const Line& line : lines_) {
        if (line.truss == &truss && (!lowest || line.GetMiddle().y < lowest->GetMiddle().y)) lowest = &line;
    }
    if (!lowest) return std::nullopt;
    // The tubes of curved trusses are many short lines.
    std::vector<const Line*> tubes = {lowest};
    for (const Line& line : lines_) {
        const bool isLow = line.GetMiddle().y < lowest->GetMiddle().y + Tolerance;
        if (line.truss == &truss && isLow && &line != lowest) tubes.push_back(&line);
    }
    // From the middle of the tube to both sides.
    auto search = [&](const Line& tube, float reach, const auto& accepts) -> std::optional<Vector3f> {
        const Vector3f along = (tube.end - tube.start).Normalized();
        // Tries the middle, then 5 cm to each side, then 10 cm, and so on. The caller passes half
        // the tube's length as `reach`, so a tube of 2 m is searched up to 1 m either way.
        for (int32_t i = 0; float(i) * Step <= std::min(reach, MaximumReach); ++i) {
            for (float side : {Step, -Step}) {
                const Vector3f hook = tube.GetMiddle() + along * (float(i) * side);
                if (accepts(hook)) return hook;
            }
        }
        return std::nullopt;
    };
    for (const Line* tube : tubes) {
        if (const auto hook = search(*tube, (tube->end - tube->start).GetLength() / 2, isFree)) return hook;
    }
    // The last search goes up to 50 m along the lowest tube's direction, past its ends, so a place
    // counts only if some collected line passes within a millimetre of it.
    auto isFreeOnNeighbour = [&](const Vector3f& hook) {
        return isFree(hook) && std::ranges::any_of(lines_, [&](const Line& line) {
                   return (Vector3f::ClosestPointOnSegment(hook, line.start, line.end) - hook).GetLength() < Tolerance;
               });
    };
    return search(*lowest, MaximumReach, isFreeOnNeighbour).value_or(lowest->GetMiddle());
}

} // namespace Model::Operations
