#include "Model/Operations/InsertObjectOperation.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/SelectingEdit.h"
#include "Model/Operations/Selection.h"

namespace Model::Operations {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

void InsertObjectOperation::Run(Base::Project& project, std::unique_ptr<Base::Object> object, const Vector3f& point) {
    Base::Document::WriteTransactionLock lock(&project);
    Base::Object* inserted = object.get();
    // Many objects have their origin in the middle.
    const float bottom = inserted->GetExtent({}).minimum.y;
    Matrix4f place = inserted->Transformation; // turned as its kind stands best
    place.SetTranslation(point - Vector3f{0, bottom, 0});
    inserted->Transformation.Load(place);
    inserted->Layer.Set(project.CurrentDrawingLayer.Get(), false);
    const Base::SelectingEdit selecting(project);
    project.Objects.Insert(std::move(object));
    Base::Selection::Clear(project);
    Base::Selection::SelectSubtree(inserted, true);
}

} // namespace Model::Operations
