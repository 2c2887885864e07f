#include "Model/Base/ProjectDeserializationContext.h"

#include "Model/Base/BodyModelStore.h"
#include "Model/Base/ProjectContexts.h"

#include <algorithm>

namespace Model::Base {

ProjectDeserializationContext::ProjectDeserializationContext() = default;
ProjectDeserializationContext::~ProjectDeserializationContext() = default;

void ProjectDeserializationContext::AddMotionFixtureRef(const Uuid& identifier, Object* fixture) {
    motionFixtures_.push_back({identifier, fixture});
}

Object* ProjectDeserializationContext::FindMotionFixture(const Uuid& identifier) const {
    auto at = std::ranges::find(motionFixtures_, identifier, &MotionFixtureRef::identifier);
    return at == motionFixtures_.end() ? nullptr : at->fixture;
}

bool ProjectDeserializationContext::EnterObject() {
    if (depth_ == MaximumObjectDepth) {
        SetFailed();
        return false;
    }
    ++depth_;
    return true;
}

} // namespace Model::Base
