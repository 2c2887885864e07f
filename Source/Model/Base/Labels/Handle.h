#pragma once

#include "Model/Base/Object.h"

namespace Model::Base {

/// A point that the user drags to shape the measure or snapper it belongs to. Placed in the scene itself, not relative
/// to its owner. The kinds share their class code: tell them apart by object type.
class Handle : public Object {
  public:
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t ClassCode = 0x3A0000;

    Object* GetOwner() const { return owner_; }
    Vector3f GetPosition() const { return Transformation.Get().GetTranslation(); }
    /// Records have no other place.
    void Transform(Placement placement, const Matrix4f& matrix, TransformMode mode, bool undoable) override {
        if (placement == Placement::Scene) Object::Transform(placement, matrix, mode, undoable);
    }
    void TakeLayer() { Layer.SetNode(owner_->Layer.GetNode(), false); }
    void Attach(DocumentNode* parent, bool restoring, bool silent) override {
        Object::Attach(parent, restoring, silent);
        if (!silent) TakeLayer();
    }

    /// The size of the mark that is drawn at a handle.
    static float GetMarkSize(const Plots::PlotStyle* style);
    /// The cube of a mark. With plot adjustments a view asks for the place alone.
    static BoundingBox GetMarkExtent(const ExtentView& view, const Matrix4f& transformation);

    // A handle is stored within its owner's record.
    void StreamFields(StreamArchive& archive) { TransformationField(archive); }
    void TreeFields(TreeArchive& archive, const String& key) { TransformationField(archive, key); }

  protected:
    Handle(ObjectType type, Object* owner)
        : Object(type, owner->GetProject(), ClassCode)
        , owner_(owner) {}

  private:
    Object* const owner_;
};

} // namespace Model::Base
