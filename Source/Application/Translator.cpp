/*
 * Reads a language file into a map and looks texts up in it. Load walks through the file line by
 * line, cutting views off its front, and stores a phrase under the last section read; GetText
 * builds the same key to find it.
 */
#include "Application/Translator.h"

namespace Application {

using Core::Types::String;

std::u16string Translator::GetKey(std::u16string_view section, std::u16string_view phrase) {
    std::u16string key(section);
    return key.append(1, u'/').append(phrase);
}

/// Cuts the text at the first of the separators and returns what stood before it.
static std::string_view TakeUntil(std::string_view& text, char separator) {
    // Without a separator find gives npos, so the whole text is taken and the rest becomes empty.
    std::string_view taken = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

bool Translator::Load(std::string_view file) {
    texts_.clear();
    String section;
    while (!file.empty()) {
        std::string_view line = TakeUntil(file, '\n');
        if (line.ends_with('\r')) line.remove_suffix(1);
        std::string_view word = TakeUntil(line, ' ');
        if (word == "Section") {
            section = String::FromNative(line);
        } else if (word == "Phrase" && !section.IsNull()) {
            String phrase = String::FromNative(TakeUntil(line, ' '));
            // In section Common, "Phrase Close Close it" stores "Close it" under "Common/Close"; a
            // later line with the same key replaces it.
            texts_[GetKey(section.View(), phrase.View())] = String::FromNative(line).Replace(u"\\n", u"\n");
        } else if (!word.empty() && word != "Language" && word != "ISO" && word != "Version") {
            // A Phrase before the first Section ends here too; texts read so far remain.
            return false;
        }
    }
    return !texts_.empty();
}

String Translator::GetText(const String& section, const String& phrase) const {
    auto text = texts_.find(GetKey(section.View(), phrase.View()));
    return text == texts_.end() ? String() : text->second;
}

} // namespace Application
