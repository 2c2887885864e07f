#pragma once

#include "Core/Types/String.h"

#include <unordered_map>

namespace Application {

/// The texts of one language. Its file has a line "Section NAME" before the lines "Phrase NAME TEXT" that belong to it;
/// "\n" in a text begins a new line. "Language", "ISO" and "Version" say which language that is.
class Translator {
  public:
    using String = Core::Types::String;

    /// False for what is no such file.
    bool Load(std::string_view file);
    /// Null when there is none.
    String GetText(const String& section, const String& phrase) const;

  private:
    static std::u16string GetKey(std::u16string_view section, std::u16string_view phrase);

    std::unordered_map<std::u16string, String> texts_; // by section and phrase
};

} // namespace Application
