#pragma once

#include <string>

/// Writes a movie of grey pictures whose brightness tells their number: 10 for the first, then 10 more for each.
bool WriteMovie(const std::string& path, int frames, int framesPerSecond, int width, int height);
