#pragma once

#include "Core/Types/Composite.h"

namespace UI::Gx {

/// A corner of a projected picture, in clip space; the place in the picture comes with the weight that keeps its
/// straight lines straight.
struct VideoCorner {
    Core::Types::Composite::Vector2f position;
    Core::Types::Composite::Vector3f place; // x and y times the weight, then the weight
};
struct VideoCorners {
    VideoCorner corners[4]; // lower left, upper left, lower right, upper right: a strip
};

/// A projector's picture. The aspect is its width through its height.
VideoCorners PlaceProjectedVideo(const Core::Types::Composite::Vector2f& scale,
                                 const Core::Types::Composite::Vector2f& keystone, float aspect);
/// A video surface shows the picture through its crop rectangle.
VideoCorners PlaceSurfaceVideo(const Core::Types::Composite::Vector2f& corner,
                               const Core::Types::Composite::Vector2f& size);

} // namespace UI::Gx
