/*
 * Hands section and phrase to the function that was set, and returns the phrase itself where that
 * gives a null string.
 */
#include "Core/Translation.h"

namespace Core {

static TranslationSource translationSource = nullptr;

void SetTranslationSource(TranslationSource source) {
    translationSource = source;
}

Types::String Translate(const Types::String& section, const Types::String& phrase) {
    Types::String text = translationSource ? translationSource(section, phrase) : Types::String();
    return text.IsNull() ? phrase : text;
}

} // namespace Core
