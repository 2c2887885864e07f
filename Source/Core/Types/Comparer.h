/*
 * Lets code order values through one interface, whether the order comes from operator< or from a
 * function chosen at run time.
 */
#pragma once

#include <functional>
#include <utility>

namespace Core {

/// An order of T: -1, 0 or 1.
template<class T>
class Comparer {
  public:
    virtual int Compare(const T* a, const T* b) const = 0;

  protected:
    // Protected and not virtual, so outside code can't delete a comparer through this base and has
    // to know its real type.
    ~Comparer() = default;
};

template<class T>
class NativeComparer final : public Comparer<T> {
  public:
    int Compare(const T* a, const T* b) const override { return *a < *b ? -1 : *b < *a ? 1 : 0; }
};

template<class T>
class FunctionComparer final : public Comparer<T> {
  public:
    explicit FunctionComparer(std::function<int(const T*, const T*)> function)
        : function_(std::move(function)) {}
    int Compare(const T* a, const T* b) const override { return function_(a, b); }

  private:
    std::function<int(const T*, const T*)> function_;
};

} // namespace Core
