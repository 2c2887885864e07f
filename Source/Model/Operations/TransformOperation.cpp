#include "Model/Operations/TransformOperation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Selection.h"

#include <algorithm>

namespace Model::Operations {

using namespace Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// Finds where each object has to stand so that the view shows it moved by the matrix. What is carried keeps its
/// carrier, and what a plot shows beside its place keeps that arrangement: it goes as far on stage as in the picture.
/// Only where a rig is turned of which the plot shows a part elsewhere, that part turns with the rest on stage, and is
/// arranged anew.
class Transformer final : public Visitor {
  public:
    Transformer(Placement placement, const Matrix4f& matrix, TransformMode mode, StateFilter filter, bool undoable,
                const ExtentView& view, std::span<Object* const> whole = {})
        : Visitor(filter)
        , placement_(placement)
        , matrix_(matrix)
        , pieceMatrix_(matrix)
        , mode_(mode)
        , filter_(filter)
        , undoable_(undoable)
        , view_(view)
        , whole_(whole) {}

    /// Groups are always entered, since their members may pass where they don't.
    bool Filter(Object* object) override {
        return object->GetObjectType() == ObjectType::Group || PassesFilter(filter_, *object) || FollowsObject(*object);
    }

    void Visit(Object* object) override {
        const bool isLabel = object->GetObjectType() == ObjectType::Annotation;
        if (isLabel && !FollowsObject(*object))
            return object->Transform(view_.IsAlignedPlot() ? GetPlotPlacement() : placement_, matrix_, mode_,
                                     undoable_);
        if (!isLabel && groupDepth_ == 0) {
            if (mode_ != TransformMode::AboutOrigin) pieceMatrix_ = GetMatrixFor(*object);
            if (IsTurnedOnPlot() && (!shift_ || mode_ != TransformMode::AboutOrigin)) shift_ = FindShift(*object);
        }
        if (!isLabel && !PassesFilter(filter_, *object)) return;
        auto transform = [&] {
            constexpr auto mode = TransformMode::AboutOrigin;
            // Where the view shows things as they stand, no matrix is copied.
            const bool isPlain = placement_ != Placement::Scene || view_.space == ModelSpace::Screen;
            if (isPlain) return object->Transform(placement_, pieceMatrix_, mode, undoable_);
            object->Transform(placement_, GetSceneMatrix(*object, pieceMatrix_), mode, undoable_);
        };
        if (isLabel || !IsShiftedAlone(*object)) return transform();
        const Matrix4f shown = object->GetPlotTransformation(view_.view, view_.space, true) * pieceMatrix_;
        transform();
        TransformOperation::ShowOnPlot(*object, GetPlotPlacement(), shown, undoable_);
    }

  private:
    /// Labels go along with their object, and those of accessories with the lamp, whether they pass or not. One that is
    /// moved without its object moves by itself, and on plots alone.
    bool FollowsObject(const Object& object) const {
        if (object.GetObjectType() != ObjectType::Annotation) return false;
        const Object* owner = static_cast<const Annotation&>(object).GetOwner();
        return PassesFilter(filter_, *owner) || Selection::HangsOnPassing(filter_, *owner);
    }

    Placement GetPlotPlacement() const { return PlotPlacements[int(view_.view)]; }

    bool IsTurnedOnPlot() const {
        return placement_ == Placement::Scene && view_.IsAlignedPlot() &&
               !(pieceMatrix_ == Matrix4f::Translation(pieceMatrix_.GetTranslation()));
    }

    /// How far from its place the plot shows what is turned in one piece. What it shows there decides for the others.
    Vector3f FindShift(Object& object) const {
        const Vector3f own = object.GetArrangement(view_.view).GetTranslation();
        if (mode_ != TransformMode::AboutOrigin && object.GetObjectType() != ObjectType::Group) return own;
        std::optional<Vector3f> found;
        FunctionVisitor look(
            [&](Object* each) {
                const auto* lamp = dynamic_cast<const LightingFixture*>(each);
                const bool isPart = each->IsLabelOrHandle() || (lamp && lamp->IsAccessory());
                if (isPart || each->GetObjectType() == ObjectType::Group || IsMeasure(*each)) return;
                const Vector3f shift = each->GetArrangement(view_.view).GetTranslation();
                if (!found || shift == Vector3f()) found = shift;
            },
            filter_);
        if (mode_ != TransformMode::AboutOrigin) {
            Project::VisitObject(look, &object);
        } else if (whole_.empty()) {
            object.GetProject()->VisitObjects(look);
        } else {
            for (Object* each : whole_) Project::VisitObject(look, each);
        }
        return found.value_or(own);
    }

    /// Turned with others it keeps its place among them on the stage, and the plot arranges it anew.
    bool IsShiftedAlone(const Object& object) const {
        constexpr float Tolerance = 1e-4f; // metres
        return IsTurnedOnPlot() && !IsMeasure(object) &&
               (object.GetArrangement(view_.view).GetTranslation() - *shift_).GetLength() > Tolerance;
    }

    /// All views draw them between their handles, which stay where they stand.
    static bool IsMeasure(const Object& object) { return object.GetObjectType() == ObjectType::Measure; }

    Vector3f GetShownPlace(const Object& object) const { return object.GetViewTransformation(view_).GetTranslation(); }

    /// Of what is moved of a group.
    Vector3f GetCentre(Object& group) const {
        Vector3f sum;
        uint32_t count = 0;
        FunctionVisitor add(
            [&](Object* object) {
                const ObjectType type = object->GetObjectType();
                if (type == ObjectType::Group || type == ObjectType::Annotation || IsMeasure(*object)) return;
                sum += GetShownPlace(*object);
                ++count;
            },
            filter_);
        Project::VisitObject(add, &group);
        return count ? sum / float(count) : GetShownPlace(group);
    }

    /// For the picture: about the object itself. Groups are turned in one piece.
    Matrix4f GetMatrixFor(Object& object) const {
        const bool isGroup = object.GetObjectType() == ObjectType::Group;
        const Vector3f centre = isGroup ? GetCentre(object) : GetShownPlace(object);
        if (mode_ == TransformMode::PositionOnly) {
            return Matrix4f::Translation(Vector3f::TransformBy(centre, matrix_) - centre);
        }
        return Matrix4f::Translation(-centre) * matrix_ * Matrix4f::Translation(centre);
    }

    /// For where the object stands, what the matrix is for where a plot or a live view shows it.
    Matrix4f GetSceneMatrix(const Object& object, const Matrix4f& matrix) const {
        if (IsMeasure(object)) return matrix;
        Matrix4f toView, toScene;
        if (view_.space == ModelSpace::Live) {
            // Turned each about itself, nothing takes another one along.
            const bool isOneMove = mode_ == TransformMode::AboutOrigin;
            toView = isOneMove ? TransformOperation::GetMotion(object, filter_, whole_) : object.MotionTransformation;
            toScene = toView;
        } else if (IsShiftedAlone(object)) {
            toView = toScene = Matrix4f::Translation(*shift_);
        } else {
            // Plots arrange it about its own place, and do so again where it goes.
            const Vector3f shown = GetShownPlace(object), way = Vector3f::TransformBy(shown, matrix) - shown;
            const Vector3f place = object.Transformation.Get().GetTranslation();
            toView = GetShift(object, place);
            toScene = GetShift(object, place + way);
        }
        return toScene.Invert() ? toView * matrix * toScene : matrix;
    }

    /// From that place to where the plot shows the object when it stands there.
    Matrix4f GetShift(const Object& object, const Vector3f& place) const {
        return Matrix4f::Translation(-place) * object.GetArrangement(view_.view) * Matrix4f::Translation(place);
    }

    const Placement placement_;
    const Matrix4f& matrix_;
    Matrix4f pieceMatrix_;          ///< of the group or object at work, with all that belongs to it
    std::optional<Vector3f> shift_; ///< see FindShift; only what is turned on a plot needs it
    const TransformMode mode_;
    const StateFilter filter_;
    const bool undoable_;
    const ExtentView& view_;
    const std::span<Object* const> whole_; ///< if only what lies in these is moved
};

} // namespace

void TransformOperation::ForEachLabel(const Object& object, const std::function<void(Object&)>& visit) {
    object.ForEachPart([&](Object* part) {
        if (part && part->GetObjectType() == ObjectType::Annotation) visit(*part);
        if (part && part->GetObjectType() == ObjectType::Fixture) ForEachLabel(*part, visit);
    });
}

void TransformOperation::Arrange(Object& object, Placement plot, const Matrix4f& arrangement, bool undoable) {
    DocumentProperty<Matrix4f>& property = *object.FindPlacement(plot);
    const Vector3f before = property.Get().GetTranslation();
    property.Set(arrangement, undoable);
    const Matrix4f change = Matrix4f::Translation(property.Get().GetTranslation() - before);
    ForEachLabel(object, [&](Object& label) { label.Transform(plot, change, TransformMode::AboutOrigin, undoable); });
}

void TransformOperation::ShowOnPlot(Object& object, Placement plot, const Matrix4f& shown, bool undoable) {
    if (object.FindPlacement(plot)->Get() == Matrix4f()) return;
    Matrix4f turn = object.Transformation;
    const Vector3f place = turn.GetTranslation();
    turn.SetTranslation({});
    if (turn.Invert()) Arrange(object, plot, turn * shown * Matrix4f::Translation(-place), undoable);
}

Matrix4f TransformOperation::GetMotion(const Object& object, StateFilter moved, std::span<Object* const> whole) {
    Matrix4f motion;
    auto isMoved = [&](const Object& carrier) {
        auto isWhole = [&](const DocumentNode* node) { return std::ranges::find(whole, node) != whole.end(); };
        return PassesFilter(moved, carrier) && (whole.empty() || isWhole(&carrier) || carrier.FindAncestor(isWhole));
    };
    // They add nothing where they carry each other in a circle.
    if (object.MotionTransformation == Matrix4f()) return motion;
    for (const Object* carrier = object.FindMotionFixture(); carrier; carrier = carrier->FindMotionFixture()) {
        if (!isMoved(*carrier)) motion = motion * *carrier->GetTrackingMatrix();
    }
    return motion;
}

void TransformOperation::Run(Project& project, Placement placement, const Matrix4f& matrix, TransformMode mode,
                             StateFilter filter, bool undoable, const ExtentView& view) {
    Document::WriteTransactionLock lock(&project);
    Transformer transformer(placement, matrix, mode, filter, undoable, view);
    project.VisitObjects(transformer);
}

void TransformOperation::RunOnObjects(std::span<Object* const> objects, Placement placement, const Matrix4f& matrix,
                                      StateFilter filter, bool undoable, const ExtentView& view) {
    if (objects.empty()) return;
    Document::WriteTransactionLock lock(objects.front()->GetDocument());
    Transformer transformer(placement, matrix, TransformMode::AboutOrigin, filter, undoable, view, objects);
    for (Object* object : objects) Project::VisitObject(transformer, object);
}

} // namespace Model::Operations
