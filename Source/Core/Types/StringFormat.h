#pragma once

#include "Core/Types/String.h"

#include <initializer_list>

namespace Core::Types {

/// Fills several placeholders at once, the lowest number first. Unlike with calls of Arg in a row, a text that users or
/// files supply may look like a placeholder itself.
String FillIn(const String& pattern, std::initializer_list<String> texts);

} // namespace Core::Types
