/*
 * Visits the project's objects that pass the state filter, under a write lock, and has each
 * lighting fixture among them focus on the target. The feedback buffer and the direct flag are
 * handed on to the fixtures as they come.
 */
#include "Model/Operations/FocusOperation.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"

namespace Model::Operations {

using namespace Base;

void FocusOperation::Run(Project& project, StateFilter which, const Core::Types::Composite::Vector3f& target,
                         DmxUniverseFeedbackBuffer* feedback, bool direct) {
    Document::WriteTransactionLock lock(&project);
    FunctionVisitor visitor(
        [&](Object* object) {
            if (object->GetObjectType() != ObjectType::Fixture) return;
            auto* fixture = static_cast<Fixture*>(object);
            if (fixture->GetKind() != Fixture::Kinds::Lighting) return;
            // The type and the kind were both checked above, which is what makes these static
            // casts valid.
            static_cast<LightingFixture*>(fixture)->FocusOn(target, feedback, direct);
        },
        which);
    project.VisitObjects(visitor);
}

} // namespace Model::Operations
