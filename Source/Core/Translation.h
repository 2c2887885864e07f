#pragma once

#include "Core/Types/String.h"

namespace Core {

/// Texts for the user, by section and phrase. The program sets the source at start-up; without one, or where it has no
/// text, the phrase itself is shown, so that a gap can be seen.
using TranslationSource = Types::String (*)(const Types::String& section, const Types::String& phrase);
void SetTranslationSource(TranslationSource source);
Types::String Translate(const Types::String& section, const Types::String& phrase);

/// The texts of one section.
struct Phrases {
    const char16_t* section;
    Types::String operator()(const char16_t* phrase) const {
        return Translate(Types::String::FromLiteral(section), Types::String::FromLiteral(phrase));
    }
};

} // namespace Core
