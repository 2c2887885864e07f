#pragma once

#include "Core/Types/Hash.h"

#include <vector>

namespace Model::Base {

/// The parameters that decide a generated model. The hash finds it, the parameters themselves make sure.
class GeometryKey {
  public:
    /// The seed says what kind of model it is.
    explicit GeometryKey(uint32_t seed)
        : hash_(seed) {
        Append(&seed, sizeof seed);
    }

    template<class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T> GeometryKey& Add(T value) {
        return AddBytes(&value, sizeof value);
    }
    /// Outlines and other lists of plain values.
    template<class T>
    GeometryKey& AddList(std::span<const T> values) {
        return AddBytes(values.data(), values.size_bytes());
    }
    GeometryKey& AddBytes(const void* bytes, size_t length) {
        Core::Types::Hash::AddBytes(hash_, bytes, int64_t(length));
        Append(bytes, length);
        return *this;
    }

    uint32_t GetHash() const { return hash_; }
    friend bool operator==(const GeometryKey&, const GeometryKey&) = default;

  private:
    void Append(const void* bytes, size_t length) {
        size_t end = parameters_.size();
        parameters_.resize(end + length);
        std::copy_n(static_cast<const std::byte*>(bytes), length, parameters_.begin() + end);
    }

    uint32_t hash_;
    std::vector<std::byte> parameters_;
};

} // namespace Model::Base
