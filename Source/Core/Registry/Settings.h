#pragma once

#include "Core/Types/String.h"

namespace Core::Registry {

/// Named values of a company's product, kept for this user or for everybody on this machine. An object holds nothing
/// open and no copy: every call looks anew. Failures leave the outputs alone, so callers keep their defaults.
class Settings {
  public:
    using String = Types::String;

    Settings(const String& company, const String& product, bool currentUser, const String& section = String())
        : company_(company)
        , product_(product)
        , section_(section)
        , currentUser_(currentUser) {}

    /// The raw bytes; a text's are its units with a terminating 0.
    bool ReadData(const String& name, Types::Collections::ValBuffer<uint8_t>& bytes) const;
    bool ReadString(const String& name, String& value) const;
    /// False unless exactly four bytes are stored.
    template<class T>
    requires(sizeof(T) == 4 && std::is_trivially_copyable_v<T>) bool ReadValue(const String& name, T& value) const {
        return ReadFourBytes(name, &value);
    }

    bool WriteString(const String& name, const String& value) const;
    bool WriteValue(const String& name, const void* bytes, uint32_t size) const;

  private:
    bool ReadFourBytes(const String& name, void* value) const;

    String company_;
    String product_;
    String section_;
    bool currentUser_;
};

} // namespace Core::Registry
