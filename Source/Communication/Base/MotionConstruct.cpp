/*
 * Keeps the newest transformation of a tracked object and passes changes on to the registered
 * handlers. They run with the lock held, so a set, read or removal on another thread waits until
 * they return.
 */
#include "Communication/Base/MotionConstruct.h"

#include <cstring>

namespace Communication::Base {

using Core::CriticalSectionGuard;
using Core::Types::Composite::Matrix4f;

Matrix4f MotionConstruct::GetTransformation() const {
    CriticalSectionGuard guard(lock_);
    return transformation_;
}

void MotionConstruct::SetTransformation(const Matrix4f& transformation) {
    CriticalSectionGuard guard(lock_);
    // Set before the comparison: a first delivery equal to the initial matrix calls nobody, yet
    // handlers added later must still get it.
    wasSeen_ = true;
    // Compares bytes, so 0.0 and -0.0 count as a change.
    if (!std::memcmp(&transformation_, &transformation, sizeof transformation)) return;
    transformation_ = transformation;
    handlers_.ForEach(
        [this](MotionConstructHandler* handler) { handler->MotionConstructChanged(*this, transformation_); });
}

void MotionConstruct::AddHandler(MotionConstructHandler* handler) {
    CriticalSectionGuard guard(lock_);
    handlers_.Add(handler);
    // One that stands still may not move for a long time.
    if (wasSeen_) handler->MotionConstructChanged(*this, transformation_);
}

void MotionConstruct::RemoveHandler(MotionConstructHandler* handler) {
    CriticalSectionGuard guard(lock_);
    handlers_.Remove(handler);
}

void MotionConstruct::Removed() {
    CriticalSectionGuard guard(lock_);
    handlers_.Drain([this](MotionConstructHandler* handler) { handler->MotionConstructRemoved(*this); });
}

} // namespace Communication::Base
