#pragma once

#include <cstdint>
#include <string>

namespace Model::RealTime {

/// A section of the ILDA format with one point, whose red tells the frame.
inline std::string MakeLaserFrame(uint8_t number) {
    std::string section("ILDA\0\0\0\5", 8);
    section.resize(24, ' ');
    section += std::string("\0\1\0\0\0\1\0\0", 8) + std::string("\0\0\0\0\x80\0\0", 7) + char(number);
    return section;
}

} // namespace Model::RealTime
