#include "Model/Operations/HangingGesture.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/InsertFixtureOperation.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Operations/TrussLocator.h"

#include <algorithm>
#include <set>

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

/// From where the object stands to where the plot shows it: the same for all that was arranged in one piece.
static Matrix4f GetShift(Object& object, Placement plot) {
    const Vector3f place = object.Transformation.Get().GetTranslation();
    return Matrix4f::Translation(-place) * object.FindPlacement(plot)->Get() * Matrix4f::Translation(place);
}

static bool AreAlike(const Matrix4f& a, const Matrix4f& b) {
    constexpr float Tolerance = 1e-3f;
    for (size_t i = 0; i < 16; ++i) {
        if (std::abs(a[i] - b[i]) > Tolerance) return false;
    }
    return true;
}

/// Of the lamp, and of what is moved with it.
static void SetShift(std::span<Object* const> pieces, Object& lamp, Placement plot, const Matrix4f& shift,
                     bool undoable) {
    Matrix4f change = GetShift(lamp, plot);
    if (!change.Invert()) return;
    TransformOperation::RunOnObjects(pieces, plot, change * shift, StateFilter::All, undoable);
}

void HangingGesture::ArrangeWith(Truss& truss, Object& lamp) {
    Object* const pieces[] = {&lamp};
    for (Placement plot : PlotPlacements) {
        const Matrix4f shift = GetShift(truss, plot);
        if (shift != GetShift(lamp, plot)) SetShift(pieces, lamp, plot, shift, false);
    }
}

/// The lamp, or the outermost group that is moved with it.
static Object* FindPiece(Object* lamp) {
    Object* piece = lamp;
    while (auto* around = dynamic_cast<Object*>(piece->GetParent())) {
        if (!around->Selected) break;
        piece = around;
    }
    return piece;
}

/// The part with the clamp.
static const LightingFixture& GetHolder(const LightingFixture& lamp) {
    return lamp.Yoke ? *lamp.Yoke.Get() : lamp;
}

/// One that was let go below a truss is near it, but not yet on it.
static bool HoldsOn(const LightingFixture& lamp, const TrussLocator& trusses, const ExtentView& view) {
    const BoundingBox body = GetHolder(lamp).GetExtents({});
    const Vector3f middle = body.GetCentre();
    const float top = body.maximum.y + TrussLocator::ClampHeight;
    const Matrix4f placement = lamp.GetViewTransformation(view);
    auto isOnTruss = [&](const Vector3f& clamp) {
        // One that was turned over where it hangs stays so.
        return trusses.FindTrussAt(Vector3f::TransformBy(clamp, placement), false) ||
               trusses.FindTrussAt(placement.GetTranslation() + clamp, false);
    };
    // In a row that was turned over in one piece, each is as high as before and faces the front, unlike new lamps.
    const bool facesFront = lamp.Transformation.Get().GetAxis(2).Normalized().z > 0.5f;
    const Vector3f place = placement.GetTranslation();
    const float end = GetHolder(lamp).GetExtents(placement).maximum.y + TrussLocator::ClampHeight;
    // Mirrors that were dragged there hang by the middle of their housing.
    return isOnTruss({0, top, 0}) || isOnTruss({middle.x, top, middle.z}) ||
           (facesFront && trusses.FindTrussAt({place.x, end, place.z}, false));
}

/// The height at which a new lamp stands, with its clamp below it. None for one that holds on to a truss like that.
static std::optional<float> FindFloor(const LightingFixture& lamp, const TrussLocator& trusses,
                                      const ExtentView& view) {
    constexpr float Tolerance = 0.01f; // m
    // Exactly: what users turn by hand stays as it is.
    const bool isTurnedOver = lamp.Transformation.Get().GetAxis(1).Normalized().y < -0.999999f;
    const bool isTurnedToHang =
        InsertFixtureOperation::GetTurn(lamp, false) != InsertFixtureOperation::GetTurn(lamp, true);
    if (!isTurnedOver || !isTurnedToHang) return std::nullopt;
    const float bottom = lamp.GetExtents(lamp.Transformation).minimum.y;
    const bool isOnFloor = std::abs(bottom) < Tolerance; // perhaps beside a tower
    if (!isOnFloor && HoldsOn(lamp, trusses, view)) return std::nullopt;
    // Higher up, an earlier drag has left it in the air.
    return bottom < TrussLocator::HighestStage ? bottom : 0;
}

HangingGesture::HangingGesture(Project& project, const ExtentView& view)
    : project_(project)
    , view_(view) {
    std::vector<Piece> lamps;
    FunctionVisitor collect(
        [&](Object* object) {
            Object* piece = FindPiece(object);
            if (object->GetObjectType() == ObjectType::Truss) pieces_.push_back({piece, object, {}, false});
            const auto* lamp = dynamic_cast<const LightingFixture*>(object);
            const bool isNew = lamps.empty() || lamps.back().object != piece;
            if (lamp && !lamp->IsAccessory() && isNew) lamps.push_back({piece, object, {}, false});
            // Plots show measures where they stand.
            const bool isArranged = piece->GetObjectType() != ObjectType::Measure && !piece->IsLabelOrHandle();
            if (isArranged && (dragged_.empty() || dragged_.back() != piece)) dragged_.push_back(piece);
        },
        StateFilter::Selected);
    project.VisitObjects(collect);
    isTrussMoving_ = !pieces_.empty();
    if (!isTrussMoving_) pieces_ = std::move(lamps); // else it takes them along
    if (pieces_.empty()) return;
    const TrussLocator trusses(project, view);
    for (auto& [piece, lamp, isWithTruss, isHanging, floor] : pieces_) {
        Truss* truss = trusses.FindTruss(*lamp);
        isHanging = truss;
        if (!isTrussMoving_ && piece == lamp) floor = FindFloor(static_cast<LightingFixture&>(*lamp), trusses, view);
        for (size_t i = 0; i < std::size(PlotPlacements); ++i) {
            const Placement plot = PlotPlacements[i];
            isWithTruss[i] = AreAlike(GetShift(*lamp, plot), truss ? GetShift(*truss, plot) : Matrix4f());
        }
    }
}

/// With null for trusses that nothing carries.
static std::set<Object*> FindTrussCarriers(Project& project) {
    std::set<Object*> carriers = {nullptr};
    FunctionVisitor collect([&](const Object* object) {
        if (object->GetObjectType() == ObjectType::Truss) carriers.insert(object->FindMotionFixture());
    });
    project.VisitObjects(collect);
    return carriers;
}

/// Live views show it where they did.
static void CarryWith(const Truss& truss, Object* piece, const Object& lamp, const ExtentView& view) {
    Object *old = lamp.FindMotionFixture(), *carrier = truss.FindMotionFixture();
    if (carrier == old) return;
    const Matrix4f before = lamp.MotionTransformation;
    FunctionVisitor change([&](Object* each) {
        const bool isCarriedAlike = !each->IsLabelOrHandle() && each->FindMotionFixture() == old;
        if (isCarriedAlike) each->MotionFixture.SetNode(carrier, true);
    });
    Project::VisitObject(change, piece);
    Matrix4f back = lamp.MotionTransformation;
    if (view.space != ModelSpace::Live || back == before || !back.Invert()) return;
    TransformOperation::RunOnObject(piece, Placement::Scene, before * back, StateFilter::All);
}

/// What was dragged from the floor to a truss hangs as if it were inserted there, but what was put on top of it stands.
static void HangDown(LightingFixture& lamp, float floor, const TrussLocator& trusses, const Truss& truss,
                     const Vector3f& joint, const ExtentView& view) {
    const LightingFixture& holder = GetHolder(lamp);
    // Not of the symbols that plots show.
    auto measure = [&] { return holder.GetExtents(holder.GetViewTransformation(view)); };
    const Matrix4f placement = lamp.Transformation;
    const BoundingBox box = lamp.GetExtents(placement);
    // Else the truss lies on the floor, too, or only another lamp has snapped to one.
    const bool isLifted = box.minimum.y - floor > box.GetSize().y;
    const bool isUpright = placement.GetAxis(1).Normalized().y < -0.5f; // not on a tube that goes up
    const Vector3f lowest = trusses.FindOutermost(truss, joint, false);
    const Vector3f highest = trusses.FindOutermost(truss, joint, true);
    const bool standsOn = lowest != highest && measure().minimum.y > highest.y;
    if (!isLifted || !isUpright || standsOn) return;
    const Vector3f place = placement.GetTranslation();
    const Matrix4f turn = Matrix4f::RotationAxis(placement.GetAxis(0).Normalized(), Core::Types::Pi);
    auto move = [&](const Matrix4f& matrix) {
        TransformOperation::RunOnObject(&lamp, Placement::Scene, matrix, StateFilter::All);
    };
    move(Matrix4f::Translation(-place) * turn * Matrix4f::Translation(place));
    const float top = measure().maximum.y;
    const Vector3f way = lowest - joint;
    move(Matrix4f::Translation(way.x, lowest.y - TrussLocator::ClampHeight - top, way.z));
}

void HangingGesture::End(const std::optional<Vector3f>& joint) {
    if (pieces_.empty() || (isTrussMoving_ && !joint)) return;
    const TrussLocator trusses(project_, view_);
    Truss* const target = joint ? trusses.FindTrussAt(*joint, false) : nullptr;
    if (isTrussMoving_) {
        const auto joined = std::ranges::find(pieces_, trusses.FindTrussAt(*joint, true), &Piece::lamp);
        if (joined != pieces_.end() && target) Arrange(*joined, dragged_, *target, true);
        return;
    }
    const bool isPut = joint && pieces_.size() == 1; // of several, only one has snapped
    const std::set<Object*> carriers = joint ? FindTrussCarriers(project_) : std::set<Object*>();
    for (const Piece& piece : pieces_) {
        Truss* truss = isPut ? target : trusses.FindTruss(*piece.lamp);
        if (!truss) continue;
        if (target && piece.floor) {
            HangDown(static_cast<LightingFixture&>(*piece.lamp), *piece.floor, trusses, *target, *joint, view_);
        }
        // A lamp on a winch of its own keeps it.
        if (carriers.contains(piece.lamp->FindMotionFixture())) CarryWith(*truss, piece.object, *piece.lamp, view_);
        Arrange(piece, {&piece.object, 1}, *truss, isPut);
    }
}

/// Else lamps are drawn where they stand, whichever truss they get to.
static bool IsAnyTrussArranged(Project& project) {
    bool isAny = false;
    FunctionVisitor look([&](Object* object) {
        auto isArranged = [&](Placement plot) { return object->FindPlacement(plot)->Get() != Matrix4f(); };
        isAny |= object->GetObjectType() == ObjectType::Truss && std::ranges::any_of(PlotPlacements, isArranged);
    });
    project.VisitObjects(look);
    return isAny;
}

void HangingGesture::Run(Project& project, Placement placement, const Matrix4f& matrix, const ExtentView& view,
                         const std::function<void()>& move) {
    Document::WriteTransactionLock lock(&project);
    const bool isMove = placement == Placement::Scene && matrix == Matrix4f::Translation(matrix.GetTranslation());
    if (!isMove || !IsAnyTrussArranged(project)) return move();
    HangingGesture gesture(project, view);
    move();
    gesture.End({});
}

void HangingGesture::Arrange(const Piece& piece, std::span<Object* const> moved, Truss& truss, bool hasSnapped) const {
    std::vector<std::pair<Placement, Matrix4f>> shifts;
    Matrix4f onStage;
    for (size_t i = 0; i < std::size(PlotPlacements); ++i) {
        const Placement plot = PlotPlacements[i];
        const bool isSeen = view_.IsAlignedPlot() && i == size_t(view_.view);
        // What was arranged by itself stays so, unless the user has hung it where he sees the truss. What hung on none
        // may still be drawn as one was that has gone.
        if (!piece.isWithTruss[i] && !(hasSnapped && (isSeen || !piece.isHanging))) continue;
        const Matrix4f shift = GetShift(*piece.lamp, plot);
        Matrix4f wanted = GetShift(truss, plot), back = wanted;
        if (!back.Invert()) continue;
        Matrix4f move = shift * back;
        if (!piece.isWithTruss[i] && isSeen) {
            // How the user has turned it by itself stays, too.
            const Vector3f place = piece.lamp->Transformation.Get().GetTranslation();
            const Vector3f way = Vector3f::TransformBy(place, move) - place;
            move = Matrix4f::Translation(way);
            wanted = Matrix4f::Translation(-way) * shift;
        }
        if (AreAlike(shift, wanted)) continue;
        shifts.emplace_back(plot, wanted);
        if (isSeen) onStage = move;
    }
    // There it is drawn where the user has taken it.
    if (onStage != Matrix4f()) TransformOperation::RunOnObjects(moved, Placement::Scene, onStage, StateFilter::All);
    for (const auto& [plot, shift] : shifts) SetShift(moved, *piece.lamp, plot, shift, true);
}

} // namespace Model::Operations
