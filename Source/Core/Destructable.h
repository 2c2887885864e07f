#pragma once

#include <atomic>
#include <cstdint>

namespace Core {

/// Root of every class that an owner deletes without knowing its full type.
class Destructable {
  public:
    Destructable() = default;
    Destructable(const Destructable&) = default;
    Destructable& operator=(const Destructable&) = default;
    virtual ~Destructable() = default;
};

/// A shared object, held through Types::Ref. The count starts at 0: an object that no handle ever took
/// belongs to its creator, and a handle made of `this` inside a constructor would delete the object again.
class ReferenceCounted : public Destructable {
  public:
    ReferenceCounted() = default;
    // The count belongs to the object, not to its value.
    ReferenceCounted(const ReferenceCounted& other)
        : Destructable(other) {}
    ReferenceCounted& operator=(const ReferenceCounted&) { return *this; }

    /// Gives back one reference without deleting; the caller deletes the object when the result is 0.
    int32_t RemoveReference() const { return references_.fetch_sub(1, std::memory_order_acq_rel) - 1; }

    int32_t GetReferenceCount() const { return references_.load(std::memory_order_relaxed); }

  private:
    template<class T>
    friend void TakeReference(const T* object);

    mutable std::atomic<int32_t> references_ = 0;
};

template<class T>
void TakeReference(const T* object) {
    if (object) static_cast<const ReferenceCounted*>(object)->references_.fetch_add(1, std::memory_order_relaxed);
}

template<class T>
void ReleaseReference(const T* object) {
    if (object && object->RemoveReference() == 0) delete object;
}

} // namespace Core
