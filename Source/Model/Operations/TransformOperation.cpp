#include "Model/Operations/TransformOperation.h"

#include "Model/Base/Project.h"
#include "Model/Base/Visitor.h"

namespace Model::Operations {

using namespace Base;

namespace {

class Transformer final : public Visitor {
  public:
    Transformer(Placement placement, const Object::Matrix4f& matrix)
        : Visitor(StateFilter::Selected)
        , placement_(placement)
        , matrix_(matrix) {}
    void Visit(Object* object) override { object->Transform(placement_, matrix_, TransformMode::AboutOrigin, true); }

  private:
    Placement placement_;
    const Object::Matrix4f& matrix_;
};

} // namespace

void TransformOperation::Run(Project& project, Placement placement, const Object::Matrix4f& matrix) {
    Document::WriteTransactionLock lock(&project);
    Transformer transformer(placement, matrix);
    project.VisitObjects(transformer);
}

} // namespace Model::Operations
