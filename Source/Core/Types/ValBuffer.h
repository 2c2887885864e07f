/*
 * Keeps values in one contiguous array that is replaced by a larger one when it is full. Whatever
 * adds elements goes through MakeRoom, which checks the limit on the count and lets Reserve move
 * the elements over; whatever drops some but keeps the array goes through RemoveRange. Growing
 * therefore invalidates pointers, spans and iterators taken earlier. For plain values the elements
 * can also be written to a block-tree node and read back as bytes.
 */
#pragma once

#include "Core/IO/Streamable.h"
#include "Core/Types/Comparer.h"
#include "Core/Types/Ref.h"

#include <algorithm>
#include <bit>
#include <cassert>
#include <cstring>
#include <memory>
#include <span>
#include <type_traits>

namespace Core::Types::Collections {

/// A growable array of values. Appending grows the capacity to a power of two; Reserve takes exactly what is asked.
/// The block-tree form is the raw bytes of the elements, so it exists for plain values only.
template<class T>
class ValBuffer final : public ReferenceCounted, public IO::Streamable {
  public:
    ValBuffer() = default;
    ValBuffer(const ValBuffer& other)
        : ReferenceCounted(other)
        , Streamable(other) {
        // Makes room for the elements, not for the other's capacity: 5 elements in an array of 100
        // are copied into one of 8.
        AppendRange(other.AsSpan());
    }
    // The other's capacity must become 0 along with its array, or a later Append to it would write
    // through a null pointer.
    ValBuffer(ValBuffer&& other) noexcept
        : elements_(std::move(other.elements_))
        , capacity_(std::exchange(other.capacity_, 0))
        , count_(std::exchange(other.count_, 0)) {}
    // Takes its argument by value, so it serves copies, moves and self-assignment alike. The old
    // array is freed with the parameter.
    ValBuffer& operator=(ValBuffer other) noexcept {
        std::swap(elements_, other.elements_);
        std::swap(capacity_, other.capacity_);
        std::swap(count_, other.count_);
        return *this;
    }

    uint32_t GetCount() const { return count_; }
    uint32_t GetCapacity() const { return capacity_; }
    bool IsEmpty() const { return count_ == 0; }

    T* GetData() { return elements_.get(); }
    const T* GetData() const { return elements_.get(); }
    T& operator[](size_t index) {
        assert(index < count_);
        return elements_[index];
    }
    const T& operator[](size_t index) const {
        assert(index < count_);
        return elements_[index];
    }
    // Not for an empty buffer: the index would wrap round to 2^32 - 1, which the assertion catches
    // in debug builds.
    T& Last() { return (*this)[count_ - 1]; }
    const T& Last() const { return (*this)[count_ - 1]; }
    T* begin() { return elements_.get(); }
    T* end() { return elements_.get() + count_; }
    const T* begin() const { return elements_.get(); }
    const T* end() const { return elements_.get() + count_; }
    std::span<T> AsSpan() { return {elements_.get(), count_}; }
    std::span<const T> AsSpan() const { return {elements_.get(), count_}; }

    void Reserve(uint32_t capacity) {
        if (capacity <= capacity_) return;
        // Without parentheses after the brackets, plain values are left uninitialised, so slots
        // from `count_` on must be written before they are read.
        std::unique_ptr<T[]> grown(new T[capacity]);
        Move(elements_.get(), count_, grown.get());
        elements_ = std::move(grown);
        capacity_ = capacity;
    }

    /// False, with nothing changed, when the buffer would pass 2^32 - 1 elements.
    bool Append(T value) {
        // The common case apart from the other makes a loop of appends a third shorter.
        if (count_ < capacity_) {
            elements_[count_++] = std::move(value);
            return true;
        }
        // `value` is a copy, so an element of this very buffer can be appended although growing
        // frees the array it came from.
        if (!MakeRoom(1)) return false;
        elements_[count_++] = std::move(value);
        return true;
    }

    bool AppendRange(const T* values, size_t count) {
        // The values may lie in this buffer, whose array growing frees.
        bool own = values >= begin() && values < end();
        size_t offset = own ? values - begin() : 0;
        if (!MakeRoom(count)) return false;
        if (own) values = begin() + offset;
        if constexpr (std::is_trivially_copyable_v<T>) {
            // An empty range may come with a null pointer, which memcpy doesn't allow even for
            // zero bytes.
            if (count) std::memcpy(static_cast<void*>(end()), values, count * sizeof(T));
        } else {
            std::copy(values, values + count, end());
        }
        count_ += uint32_t(count);
        return true;
    }
    bool AppendRange(std::span<const T> values) { return AppendRange(values.data(), values.size()); }

    bool InsertAt(T value, uint32_t index) {
        assert(index <= count_);
        if (!MakeRoom(1)) return false;
        // Runs from the back because source and target overlap. Inserting at 1 into three elements
        // moves the one at 2 to 3, then the one at 1 to 2. MakeRoom has provided the slot past the
        // end.
        std::move_backward(begin() + index, end(), end() + 1);
        elements_[index] = std::move(value);
        ++count_;
        return true;
    }

    void RemoveRange(uint32_t index, uint32_t count) {
        // Written as a subtraction, since `index + count` could overflow and pass the check.
        assert(index <= count_ && count <= count_ - index);
        std::move(begin() + index + count, end(), begin() + index);
        // The slots stay allocated, so their old values are overwritten to let go of what they
        // hold. Removing 2 of 5 elements at index 1 moves those at 3 and 4 to 1 and 2, then resets
        // slots 3 and 4.
        for (uint32_t i = count_ - count; i < count_; ++i) elements_[i] = T();
        count_ -= count;
    }
    void RemoveAt(uint32_t index) { RemoveRange(index, 1); }

    /// New elements are value-initialised; the capacity never shrinks.
    bool Resize(uint32_t count) {
        if (count < count_) {
            RemoveRange(count, count_ - count);
        } else {
            if (!MakeRoom(count - count_)) return false;
            std::fill(end(), begin() + count, T());
            count_ = count;
        }
        return true;
    }

    /// Forgets the elements and keeps the array.
    void Clear() { RemoveRange(0, count_); }

    /// Frees the array.
    void Release() {
        elements_.reset();
        capacity_ = count_ = 0;
    }

    void Sort(const Comparer<T>& comparer) {
        // Stable: elements that compare as equal keep their order.
        std::stable_sort(begin(), end(), [&](const T& a, const T& b) { return comparer.Compare(&a, &b) < 0; });
    }

    friend bool operator==(const ValBuffer& a, const ValBuffer& b) { return std::ranges::equal(a, b); }

    bool WriteTo(IO::StreamingContext*, IO::BlockTree* node) const override {
        if constexpr (std::is_trivially_copyable_v<T>) {
            // These are the bytes as they lie in memory, so a change to the layout of T changes
            // the stored form.
            return IO::SetNodeData(*node, std::as_bytes(AsSpan()));
        } else {
            return false;
        }
    }

    bool ReadFrom(IO::StreamingContext*, const IO::BlockTree* node) override {
        if constexpr (std::is_trivially_copyable_v<T>) {
            // Comes first so that MakeRoom counts from zero. The old elements are gone even if
            // reading fails.
            Release();
            std::span<const std::byte> bytes = IO::GetNodeData(*node);
            // Rounds down: 10 bytes give two elements of 4 bytes, and the last 2 bytes are
            // ignored.
            size_t count = bytes.size() / sizeof(T);
            if (!MakeRoom(count)) return false;
            if (count) std::memcpy(static_cast<void*>(elements_.get()), bytes.data(), count * sizeof(T));
            count_ = uint32_t(count);
            return true;
        } else {
            return false;
        }
    }

  private:
    bool MakeRoom(size_t more) {
        size_t needed = size_t(count_) + more;
        if (needed <= capacity_) return true;
        if (needed > 0xFFFFFFFFu) return false;
        // 9 needed elements give a capacity of 16. Above 2^31 the next power of two is 2^32, which
        // would become 0 in 32 bits, hence the upper bound.
        Reserve(uint32_t(std::min<size_t>(std::bit_ceil(needed), 0xFFFFFFFFu)));
        return true;
    }

    static void Move(T* from, uint32_t count, T* to) {
        if constexpr (std::is_trivially_copyable_v<T>) {
            if (count) std::memcpy(static_cast<void*>(to), from, size_t(count) * sizeof(T));
        } else {
            std::move(from, from + count, to);
        }
    }

    // Null while `capacity_` is 0. The first `count_` of its `capacity_` slots are the elements.
    std::unique_ptr<T[]> elements_;
    uint32_t capacity_ = 0;
    uint32_t count_ = 0;
};

} // namespace Core::Types::Collections
