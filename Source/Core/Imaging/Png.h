#pragma once

#include "Core/Imaging/Image.h"

namespace Core::Imaging::Png {

bool IsPng(std::span<const std::byte> bytes);
/// 8 bits a channel whatever the file has; see Image::Decode. Without alpha the picture is laid on white.
Types::Ref<Image> Decode(const Types::Uuid& identifier, std::span<const std::byte> bytes, bool withAlpha,
                         IO::StreamingContext* memory = nullptr);
/// Appends the file; a failure may leave a part of it.
bool Encode(const Image& image, Types::Collections::ValBuffer<uint8_t>& output);

} // namespace Core::Imaging::Png
