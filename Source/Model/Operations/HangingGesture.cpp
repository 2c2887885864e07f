#include "Model/Operations/HangingGesture.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Operations/TransformOperation.h"
#include "Model/Operations/TrussLocator.h"

#include <set>

namespace Model::Operations {

using namespace Base;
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
static void SetShift(Object& piece, Object& lamp, Placement plot, const Matrix4f& shift, bool undoable) {
    Matrix4f change = GetShift(lamp, plot);
    if (!change.Invert()) return;
    TransformOperation::RunOnObject(&piece, plot, change * shift, StateFilter::All, undoable);
}

void HangingGesture::ArrangeWith(Truss& truss, Object& lamp) {
    for (Placement plot : PlotPlacements) {
        const Matrix4f shift = GetShift(truss, plot);
        if (shift != GetShift(lamp, plot)) SetShift(lamp, lamp, plot, shift, false);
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

HangingGesture::HangingGesture(Project& project, const ExtentView& view)
    : project_(project)
    , view_(view) {
    FunctionVisitor collect(
        [&](Object* object) {
            const bool isTruss = object->GetObjectType() == ObjectType::Truss;
            isTrussMoving_ |= isTruss;
            const auto* lamp = dynamic_cast<const LightingFixture*>(object);
            if (!isTruss && (!lamp || lamp->IsAccessory())) return;
            Object* piece = FindPiece(object);
            if (pieces_.empty() || pieces_.back().object != piece) pieces_.push_back({piece, object, {}});
        },
        StateFilter::Selected);
    project.VisitObjects(collect);
    const bool isOneTruss = pieces_.size() == 1 && pieces_[0].object->GetObjectType() == ObjectType::Truss;
    if (isTrussMoving_ && !isOneTruss) pieces_.clear(); // it takes its lamps along
    if (pieces_.empty()) return;
    const TrussLocator trusses(project, view);
    for (auto& [piece, lamp, isWithTruss] : pieces_) {
        Truss* truss = trusses.FindTruss(*lamp);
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
    TransformOperation::RunOnObject(piece, Placement::Scene, before * back, StateFilter::All, true, {}, true);
}

void HangingGesture::End(const std::optional<Vector3f>& joint) {
    if (isTrussMoving_ && !joint) return;
    const bool isOnPlot = view_.space == ModelSpace::Plot && view_.view <= PlotView::Section;
    const bool isPut = joint && pieces_.size() == 1; // of several, only one has snapped
    const TrussLocator trusses(project_, view_);
    // A lamp on a winch of its own keeps it.
    const std::set<Object*> carriers = joint && !isTrussMoving_ ? FindTrussCarriers(project_) : std::set<Object*>();
    for (const auto& [piece, lamp, isWithTruss] : pieces_) {
        Truss* truss = isPut ? trusses.FindTrussAt(*joint, *lamp) : trusses.FindTruss(*lamp);
        if (!truss) continue;
        if (carriers.contains(lamp->FindMotionFixture())) CarryWith(*truss, piece, *lamp, view_);
        std::vector<std::pair<Placement, Matrix4f>> shifts;
        Matrix4f onStage;
        for (size_t i = 0; i < std::size(PlotPlacements); ++i) {
            const Placement plot = PlotPlacements[i];
            const bool isSeen = isOnPlot && i == size_t(view_.view);
            // What was arranged by itself stays so, unless the user has hung it where he sees the truss.
            if (!isWithTruss[i] && !(isSeen && isPut)) continue;
            const Matrix4f shift = GetShift(*lamp, plot);
            Matrix4f wanted = GetShift(*truss, plot), back = wanted;
            if (!back.Invert()) continue;
            Matrix4f move = shift * back;
            if (!isWithTruss[i]) {
                // How the user has turned it by itself stays, too.
                const Vector3f place = lamp->Transformation.Get().GetTranslation();
                const Vector3f way = Vector3f::TransformBy(place, move) - place;
                move = Matrix4f::Translation(way);
                wanted = Matrix4f::Translation(-way) * shift;
            }
            if (AreAlike(shift, wanted)) continue;
            shifts.emplace_back(plot, wanted);
            if (isSeen) onStage = move;
        }
        // There it is drawn where the user has taken it.
        if (onStage != Matrix4f()) {
            TransformOperation::RunOnObject(piece, Placement::Scene, onStage, StateFilter::All, true, {}, true);
        }
        for (const auto& [plot, shift] : shifts) SetShift(*piece, *lamp, plot, shift, true);
    }
}

} // namespace Model::Operations
