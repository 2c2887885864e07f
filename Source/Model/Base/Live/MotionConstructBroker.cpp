/*
 * Follows a tracked object by its name and keeps its latest place for whoever asks. Bind registers
 * this broker as a handler with the communication manager, the two callbacks store or clear the
 * place under the lock, and GetTracking returns a copy of it. The owner is told through changed_
 * after the lock is released.
 */
#include "Model/Base/Live/MotionConstructBroker.h"

#include "Communication/Base/CommunicationManager.h"

namespace Model::Base {

using Communication::Base::CommunicationManager;
using Communication::Base::MotionConstruct;
using Core::CriticalSectionGuard;
using Core::Types::String;
using Core::Types::Uuid;

void MotionConstructBroker::Bind(const MotionConstructBinding& binding) {
    // binding_ isn't covered by the lock, so calls of Bind must not overlap.
    if (binding_.name == binding.name) return;
    Unbind();
    binding_ = binding;
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    if (binding.name.IsEmpty() || !manager) return;
    {
        CriticalSectionGuard guard(lock_);
        isRemoved_ = false;
    }
    Uuid identifier;
    String name;
    if (!manager->AddMotionConstructHandler(binding.identifier, binding.name, this, identifier, name)) return;
    CriticalSectionGuard guard(lock_);
    // When it was removed while being added, bound_ stays nil and Unbind has nothing to take back.
    if (!isRemoved_) bound_ = identifier;
}

void MotionConstructBroker::Unbind() {
    Uuid bound;
    {
        CriticalSectionGuard guard(lock_);
        bound = std::exchange(bound_, Uuid());
    }
    CommunicationManager* manager = CommunicationManager::GetCurrent();
    if (bound.IsValid() && manager) manager->RemoveMotionConstructHandler(bound, this);
    CriticalSectionGuard guard(lock_);
    // Cleared after the handler is removed, so that a place delivered until then doesn't outlast
    // the binding.
    tracking_.reset();
}

std::optional<MotionConstructBroker::Tracking> MotionConstructBroker::GetTracking() const {
    CriticalSectionGuard guard(lock_);
    return tracking_;
}

void MotionConstructBroker::MotionConstructRemoved(MotionConstruct&) {
    {
        CriticalSectionGuard guard(lock_);
        isRemoved_ = true;
        bound_ = Uuid();
        tracking_.reset();
    }
    // Called without the lock, so the callback may ask for the tracking, which is already empty.
    changed_();
}

void MotionConstructBroker::MotionConstructChanged(MotionConstruct& construct, const Matrix4f& transformation) {
    {
        CriticalSectionGuard guard(lock_);
        tracking_ = {transformation, construct.IsAbsolute()};
    }
    changed_();
}

} // namespace Model::Base
