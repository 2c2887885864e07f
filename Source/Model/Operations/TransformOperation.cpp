#include "Model/Operations/TransformOperation.h"

#include "Model/Base/Labels/Annotation.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/GetCenterOperation.h"

namespace Model::Operations {

using namespace Base;

namespace {

class Transformer final : public Visitor {
  public:
    Transformer(Placement placement, const Object::Matrix4f& matrix, TransformMode mode, StateFilter filter,
                bool undoable, const ExtentView* shown = nullptr)
        : Visitor(filter)
        , placement_(placement)
        , matrix_(matrix)
        , memberMatrix_(matrix)
        , mode_(mode)
        , filter_(filter)
        , undoable_(undoable)
        , shown_(shown) {}

    /// Groups are always entered, since their members may pass where they don't.
    bool Filter(Object* object) override {
        return object->GetObjectType() == ObjectType::Group || PassesFilter(filter_, *object);
    }

    void Visit(Object* object) override {
        bool isGroup = object->GetObjectType() == ObjectType::Group;
        if (isGroup && groupDepth_ == 0) memberMatrix_ = GetMemberMatrix(object);
        if (isGroup && !PassesFilter(filter_, *object)) return;
        if (mode_ == TransformMode::AboutOrigin) {
            return object->Transform(placement_, GetSceneMatrix(*object), mode_, undoable_);
        }
        bool isAlone = groupDepth_ == 0 && !isGroup;
        if (object->GetObjectType() == ObjectType::Annotation && filter_ != StateFilter::All) {
            // A label that is moved without its object moves by itself.
            const Object* anchor = static_cast<Annotation*>(object)->AnnotatedObject.Get();
            isAlone |= anchor && !PassesFilter(filter_, *anchor);
        }
        if (isAlone) {
            object->Transform(placement_, matrix_, mode_, undoable_);
        } else {
            object->Transform(placement_, memberMatrix_, TransformMode::AboutOrigin, undoable_);
        }
    }

  private:
    /// Motion fixtures and plots show objects elsewhere.
    Object::Matrix4f GetSceneMatrix(const Object& object) const {
        using Core::Types::Composite::Matrix4f;
        if (!shown_ || placement_ != Placement::Scene) return matrix_;
        const bool isLive = shown_->space == ModelSpace::Live;
        const Object* carrier = isLive ? object.FindMotionFixture() : nullptr;
        if (carrier && PassesFilter(filter_, *carrier)) return matrix_; // which takes it along
        const Matrix4f toShown = isLive ? object.MotionTransformation
                                        : Matrix4f::Translation(object.GetViewTransformation(*shown_).GetTranslation() -
                                                                object.Transformation.Get().GetTranslation());
        Matrix4f toScene = toShown;
        return toScene.Invert() ? toShown * matrix_ * toScene : matrix_;
    }

    Object::Matrix4f GetMemberMatrix(Object* group) const {
        using Core::Types::Composite::Matrix4f;
        using Core::Types::Composite::Vector3f;
        if (mode_ == TransformMode::AboutOrigin) return matrix_;
        Vector3f centre = GetCenterOperation::Run(group).value_or(Vector3f());
        if (mode_ == TransformMode::PositionOnly) {
            return Matrix4f::Translation(Vector3f::TransformBy(centre, matrix_) - centre);
        }
        return Matrix4f::Translation(-centre) * matrix_ * Matrix4f::Translation(centre);
    }

    const Placement placement_;
    const Object::Matrix4f& matrix_;
    Object::Matrix4f memberMatrix_;
    const TransformMode mode_;
    const StateFilter filter_;
    const bool undoable_;
    const ExtentView* const shown_;
};

} // namespace

void TransformOperation::Run(Project& project, Placement placement, const Matrix4f& matrix, TransformMode mode,
                             StateFilter filter, bool undoable, const ExtentView* shown) {
    Document::WriteTransactionLock lock(&project);
    Transformer transformer(placement, matrix, mode, filter, undoable, shown);
    project.VisitObjects(transformer);
}

void TransformOperation::RunOnObject(Object* object, Placement placement, const Matrix4f& matrix, StateFilter filter) {
    Document::WriteTransactionLock lock(object->GetDocument());
    Transformer transformer(placement, matrix, TransformMode::AboutOrigin, filter, true);
    Project::VisitObject(transformer, object);
}

} // namespace Model::Operations
