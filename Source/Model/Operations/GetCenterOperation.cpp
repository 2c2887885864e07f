/*
 * Averages the positions of an object and what lies beneath it, as the given view places them.
 * Each object counts once, whatever its size.
 */
#include "Model/Operations/GetCenterOperation.h"

#include "Model/Base/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Visitor.h"

namespace Model::Operations {

std::optional<Core::Types::Composite::Vector3f> GetCenterOperation::Run(Base::Object* object,
                                                                        const Base::ExtentView& view) {
    Core::Types::Composite::Vector3f sum;
    uint32_t count = 0;
    Base::FunctionVisitor visitor([&](Base::Object* each) {
        if (each->GetObjectType() == Base::ObjectType::Annotation) return;
        sum += each->GetViewTransformation(view).GetTranslation();
        ++count;
    });
    Base::Project::VisitObject(visitor, object);
    // With nothing but annotations there is no mean, and the division would be by zero.
    if (!count) return std::nullopt;
    return sum / float(count);
}

} // namespace Model::Operations
