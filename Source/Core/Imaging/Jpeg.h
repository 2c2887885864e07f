#pragma once

#include "Core/Imaging/Image.h"

namespace Core::Imaging::Jpeg {

bool IsJpeg(std::span<const std::byte> bytes);
Types::Ref<Image> Decode(const Types::Uuid& identifier, std::span<const std::byte> bytes,
                         IO::StreamingContext* memory = nullptr);
/// Appends the file, with Exif and ICC markers that say sRGB.
bool Encode(const Image& image, Types::Collections::ValBuffer<uint8_t>& output);

} // namespace Core::Imaging::Jpeg
