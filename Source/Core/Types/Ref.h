#pragma once

#include "Core/Destructable.h"

#include <cstddef>
#include <type_traits>
#include <utility>

namespace Core::Types {

/// One reference to a shared object, or null. T may be incomplete where only the pointer is moved about.
template<class T>
class Ref {
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object)
        : object_(object) {
        TakeReference(object_);
    }
    Ref(const Ref& other)
        : Ref(other.object_) {}
    Ref(Ref&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)) {}
    template<class U>
    Ref(const Ref<U>& other) requires std::is_convertible_v<U*, T*> : Ref(other.Get()) {}
    ~Ref() { ReleaseReference(object_); }

    // The old object goes last, so assigning what is already held never deletes it.
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }

    friend bool operator==(const Ref& a, const Ref& b) { return a.object_ == b.object_; }
    friend bool operator==(const Ref& a, const T* b) { return a.object_ == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.object_ == nullptr; }

  private:
    T* object_ = nullptr;
};

} // namespace Core::Types

namespace Core {

/// Stores the source's object in the slot and returns one more handle to it.
template<class T>
Types::Ref<T> AssignReference(Types::Ref<T>& slot, std::type_identity_t<Types::Ref<T>> source) {
    slot = std::move(source);
    return slot;
}

} // namespace Core
