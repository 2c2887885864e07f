#pragma once

#include "Core/Types/Composite.h"
#include "Core/Types/Uuid.h"

namespace Core::Types {

/// A 32-bit hash chained through a running value that the caller owns. Values end up in files, names of shader
/// variants and image keys, so what goes in and in which order is a format.
class Hash {
  public:
    /// Where most chains start.
    static constexpr uint32_t Seed = 0x5E81C8ED;

    static uint32_t Bytes(const void* bytes, int64_t length, uint32_t seed);
    static void AddBytes(uint32_t& hash, const void* bytes, int64_t length) { hash = Bytes(bytes, length, hash); }
    /// The UTF-8 form with its terminating 0.
    static void Add(uint32_t& hash, const String& text);
    /// Three chained hashes, one a component.
    static void Point(uint32_t& hash, const Composite::Vector3f& point);
    static void Uuid(uint32_t& hash, const Types::Uuid& id);

    /// A number by its bytes in memory.
    template<class T>
    requires std::is_arithmetic_v<T>
    static void Value(uint32_t& hash, T value) { AddBytes(hash, &value, sizeof value); }
};

} // namespace Core::Types
